// Yoghurt so thick that the spoon stands, with roasted millet.
#define AIM vec3(0., .65, 0.)
#define ROOM vec3(1.6, 2.2, 1.6)
const int YOGURT = 10, MILLET = 11;

void dish(vec3 p) {
  put(plate(p, 1.45), CERAMIC);
  float pot = disc(p - vec3(0, 1., 0), 1.08, .92, .5);
  put(smax(abs(pot) - .04, p.y - 1.06, .05), GLAZE);
  float l = length(p.xz), swirl = .03 * sin(l * 13. + atan(p.z, p.x)) * smoothstep(0., .3, l) * fall(.8, 1., l);
  put(smax(pot + .02, over(p, Heap(1.05, .96, .2)) - swirl, .03) * .85, YOGURT);
  put(grainy(p - vec3(-.2, 0, .18), Heap(.44, 1.13, .16), MILLET_GRAIN), MILLET);
  put(diced(p, Heap(.85, 1.06, .13), 5., .2, MILLET_GRAIN, .03), MILLET);
  vec3 q = p - vec3(.42, 1.1, -.25);
  q.xy = turn(.3) * q.xy;
  put(smin(ball(q, vec3(.22, .3, .05)), box(q - vec3(0, .5, 0), vec3(.05 + .035 * q.y, .48, .028), .025), .08), BOARD);
}

float bump(vec3 p, int id) { return id == YOGURT ? .012 * noise(p * 7.) : 0.; }

Look food(vec3 p, vec3 n, int id) {
  if (id == MILLET) return millet(p);
  return Look(hex(0xf6efe0), .22, .04, .06);
}
