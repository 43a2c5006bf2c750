// A set meal: three scenes on one table, seen from further away. The meal gives PLACES: x, z and size of each.
#define EYE vec3(0., 7.6, 9.8)
#define AIM vec3(0., .4, .2)
#define ZOOM 5.25
#define SHARP .3
#define ROOM vec3(2.9, 2., 2.7)

const int COURSE = 100;  // each scene numbers its things from FOOD, so they are told apart by hundreds

vec3 seenFrom(int course, vec3 p) { return (p - vec3(PLACES[course].x, 0., PLACES[course].y)) / PLACES[course].z; }

void dish(vec3 p) {
  float nearest = best;
  int thing = what;
  for (int course = 0; course < 3; course++) {
    vec3 q = seenFrom(course, p);
    best = length(q.xz) - 2.2;
    if (best < .2) {
      best = 1e3;
      if (course == 0) dish0(q);
      else if (course == 1) dish1(q);
      else dish2(q);
    }
    if (best * PLACES[course].z > nearest) continue;
    nearest = best * PLACES[course].z;
    thing = what < FOOD ? what : what + course * COURSE;
  }
  best = nearest;
  what = thing;
}

float bump(vec3 p, int id) {
  int course = id / COURSE, own = id % COURSE;
  vec3 q = seenFrom(course, p);
  return PLACES[course].z * (course == 0 ? bump0(q, own) : course == 1 ? bump1(q, own) : bump2(q, own));
}

Look food(vec3 p, vec3 n, int id) {
  int course = id / COURSE, own = id % COURSE;
  vec3 q = seenFrom(course, p);
  if (course == 0) return food0(q, n, own);
  if (course == 1) return food1(q, n, own);
  return food2(q, n, own);
}
