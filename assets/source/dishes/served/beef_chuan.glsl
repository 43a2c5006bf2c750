// 牛肉串: five bamboo skewers of beef, marked by the grill and pink where the cubes touch.
#define ROOM vec3(2.3, 1., 2.)
const int BEEF = 10, BAMBOO = 11;

// The cube nearest to p: its own coordinates, and which it is.
vec3 cube(vec3 p, out vec2 id) {
  p.xz = turn(-.42) * (p.xz - vec2(-.05, -.1));
  id.y = clamp(floor(p.z / .55 + .5), -2., 2.);
  p.z -= id.y * .55;
  p.x -= .17 * id.y - .2;
  id.x = clamp(floor(p.x / .41 + .5), -2., 2.);
  return p - vec3(id.x * .41, .32, 0);
}

void dish(vec3 p) {
  put(board(p, 1.72, 1.55), BOARD);
  vec2 id;
  vec3 q = cube(p, id), h = hash3(id + 8.);
  put(rod(vec3(q.x + id.x * .41, q.yz), vec3(-1.22, 0, 0), vec3(1.75, 0, 0), .026), BAMBOO);
  q.yz = turn((h.x - .5) * .7) * q.yz;
  q.xz = turn((h.y - .5) * .35) * q.xz;
  put(lumpy(box(q, vec3(.17, .17 + .03 * h.y, .17 + .025 * h.z), .07), p, 6., .08) * .8, BEEF);
  put(chopped(p, Heap(1., .53, .01), .22), HERB);
}

float bump(vec3 p, int id) { return id == BEEF ? .022 * fbm(p * 17.) : 0.; }

Look food(vec3 p, vec3 n, int id) {
  if (id == BAMBOO) return Look(hex(0xe2c48c), .5, .035, 0.);
  vec2 which;
  vec3 q = cube(p, which);
  vec3 meat = mix(hex(0x3c1d0e), hex(0x88502a), fbm(p * 8.));
  meat = mix(meat, hex(0x1c0c06), .85 * smoothstep(.3, .8, sin((q.x + q.z) * 27.)) * smoothstep(.5, .9, n.y));
  meat = mix(meat, hex(0xa85444), smoothstep(.13, .17, abs(q.x)) * fall(.09, .16, length(q.yz)));
  return Look(spiced(meat, p, .3), .27, .05, .01);
}
