// 炒米: roasted millet in a linen sack with its rim rolled down, and a wooden spoonful.
#define AIM vec3(0., .62, 0.)
const int MILLET = 10, SACK = 11;
const vec3 STANDS = vec3(-.25, 0, -.25);

void dish(vec3 p) {
  vec3 q = p - STANDS;
  float a = atan(q.z, q.x), folds = .035 * sin(a * 9. + 2. * sin(q.y * 3. + a * 2.)) * smoothstep(0., .8, q.y);
  float sack = disc(q - vec3(0, .5, 0), 1.14 - .14 * q.y + folds, .52, .3);
  put(smin(sack, torus(q - vec3(0, .98 + .035 * sin(a * 3.), 0), 1. + .02 * sin(a * 7.), .13), .03) * .8, SACK);
  put(grainy(q, Heap(.92, 1.04, .42), MILLET_GRAIN), MILLET);
  q = p - vec3(.6, 0, 1.15);
  put(smin(bowl(q, .4, .2), rod(q, vec3(.38, .22, -.1), vec3(1.05, .08, -.6), .055), .05), BOARD);
  put(grainy(q, Heap(.33, .25, .14), MILLET_GRAIN), MILLET);
  put(diced(p - vec3(-.2, 0, 1.15), Heap(.55, .03, 0.), 5., .35, MILLET_GRAIN, .03), MILLET);
}

float weave(vec3 p) { return sin(atan(p.z - STANDS.z, p.x - STANDS.x) * 110.) * sin(p.y * 100.); }
float bump(vec3 p, int id) { return id == SACK ? .003 * weave(p) + .02 * fbm(p * 5.) : 0.; }

Look food(vec3 p, vec3 n, int id) {
  if (id == MILLET) return millet(p);
  float stripe = fall(.05, .06, abs(p.y - .5)) + fall(.012, .02, abs(abs(p.y - .5) - .13));
  return Look(mix(hex(0xc9b896), hex(0x3f5a4a), stripe * .85) * (.85 + .12 * weave(p) + .2 * noise(p * 30.)), .95, .02, 0.);
}
