// 莜面窝窝: thin rolls of oat dough standing in a steamer like a honeycomb, and lamb soup to dip them in.
// steam .7
#define ROOM vec3(1.9, 1.1, 1.8)
const int OAT = 10, BAMBOO = 11, SOUP = 12, LAMB = 13;

float rolls(vec3 p) {
  const vec2 COMB = vec2(.33, .5716);
  vec2 a = (floor(p.xz / COMB) + .5) * COMB, b = floor(p.xz / COMB + .5) * COMB;
  vec2 middle = distance(p.xz, a) < distance(p.xz, b) ? a : b, q = p.xz - middle;
  if (length(middle) > 1.05) return max(.19 - length(q), .03);
  vec3 h = hash3(floor(middle * 20. + .5));
  float around = atan(q.y, q.x) + h.x * 6.3;
  float wall = abs(length(q) - .142 - .011 * sin(around * 2.)) - .016;
  return smax(wall, p.y - .66 - .07 * h.y - .025 * sin(around), .02) * .8;
}

void dish(vec3 p) {
  vec3 q = p - vec3(.98, 0, 1.22);
  dip(q, .58, GLAZE, SOUP);
  put(diced(q, Heap(.36, .33, .02), 2., .9, vec3(.07, .05, .06), .025), LAMB);
  put(chopped(q, Heap(.38, .37, .02), .6), HERB);
  p -= vec3(-.28, 0, -.3);
  float l = length(p.xz), hoop = .025 * smoothstep(.13, .15, abs(p.y - .28));
  put(min(smax(abs(l - 1.29) - .045 - hoop, p.y - .56, .03) * .8, disc(p, 1.29, .3, .01)), BAMBOO);
  float near = max(l - 1.24, p.y - .78);
  put(near > .05 ? near : max(rolls(p), near), OAT);
}

float bump(vec3 p, int id) { return id == OAT ? .006 * noise(p * 22.) : 0.; }

Look food(vec3 p, vec3 n, int id) {
  if (id == SOUP) return moist(p, 0x8a3410, 0xc06a20);
  if (id == LAMB) return braised(p);
  if (id == BAMBOO) return Look(mix(hex(0xa87838), hex(0xdcb470), noise(p * vec3(1.5, 45., 1.5))), .5, .035, 0.);
  return Look(mix(hex(0xb08f62), hex(0xd2b88c), fbm(p * 5.)), .38, .04, 0.);
}
