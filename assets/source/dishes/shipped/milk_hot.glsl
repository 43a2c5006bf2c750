// Hot milk in a mug, its skin just forming.
// steam 1.2
#define EYE vec3(0., 4.6, 7.5)
#define AIM vec3(.1, .62, 0.)
#define ROOM vec3(1.75, 1.8, 1.5)
const int MILK = 10;

void dish(vec3 p) {
  put(plate(p, 1.45), CERAMIC);
  p.y -= .1;
  float l = length(p.xz), r = .86 + .06 * sin(p.y * 1.6);
  float cup = smax(smax(l - r, abs(p.y - .68) - .68, .12), -smax(l - r + .07, .1 - p.y, .1), .05);
  vec3 q = p - vec3(1., .72, .25);
  q.xz = turn(-.25) * q.xz;
  float ear = length(vec2(length(q.xy * vec2(1., .85)) - .33, q.z)) - .075;
  put(smin(cup, max(ear, r - .03 - l), .08), GLAZE);
  put(smax(l - r + .06, abs(p.y - .6) - .6, .02), MILK);
}

float bump(vec3 p, int id) {
  if (id != MILK) return 0.;
  float fold = fbm(vec3(p.xz * 3. + 2. * fbm(vec3(p.xz * 2., 2.)), 1.));
  return .03 * smoothstep(.4, .6, fold) + .01 * grains(vec3(p.x, 0., p.z), .09, .4, .25).x;
}

Look food(vec3 p, vec3 n, int id) {
  float fold = fbm(vec3(p.xz * 3. + 2. * fbm(vec3(p.xz * 2., 2.)), 1.));
  return Look(mix(hex(0xfffaf0), hex(0xf7e6c2), smoothstep(.35, .7, fold)), .25, .04, .09);
}
