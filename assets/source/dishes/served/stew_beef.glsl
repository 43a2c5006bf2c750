// Beef and potatoes in their gravy, a bowl of rice behind.
// steam .6
#define ROOM vec3(1.9, 1.5, 1.9)
const int GRAVY = 10, BEEF = 11, POTATO = 12, RICE = 13;

void dish(vec3 p) {
  vec3 q = p - vec3(.98, 0, -1.05);
  put(bowl(q, .74, .66), CERAMIC);
  put(grainy(q, Heap(.66, .7, .36), RICE_GRAIN), RICE);
  p -= vec3(-.35, 0, .45);
  put(bowl(p, 1.28, .66), GLAZE);
  put(poured(p, 1.28, .66, .58), GRAVY);
  Heap stew = Heap(.92, .6, .2);
  float near = mound(p, stew);
  if (near > .5) {
    put(near - .35, BEEF);
    return;
  }
  put(lumpy(diced(p, stew, 1., 1., vec3(.2, .17, .18), .07), p, 6., .07), BEEF);
  put(diced(p, stew, 3., .9, vec3(.22, .17, .19), .1), POTATO);
  put(chopped(p, Heap(.6, .9, .1), .5), HERB);
}

float bump(vec3 p, int id) { return id == BEEF ? fibres(p) : id == POTATO || id == GRAVY ? .018 * fbm(p * 8.) : 0.; }

Look food(vec3 p, vec3 n, int id) {
  if (id == GRAVY) return moist(p, 0x5c260c, 0x96501a);
  if (id == POTATO) return moist(p, 0xc07c28, 0xf0c466);
  if (id == BEEF) return braised(p);
  return Look(hex(0xf6f0e2), .35, .04, 0.);
}
