// Sea buckthorn juice with a straw, and a handful of the berries.
#define EYE vec3(0., 4.2, 7.8)
#define AIM vec3(0., 1., 0.)
#define ROOM vec3(1.8, 2.7, 1.6)
#define SHARP .5
const int JUICE = 10, BERRY = 11, STRAW = 12, LEAF = 13;

void dish(vec3 p) {
  vec3 q = p - vec3(-.3, 0, -.1);
  tumbler(q, .6, .1, JUICE);
  put(rod(q, vec3(.15, 1.5, 0), vec3(.6, 2.36, .05), .05), STRAW);
  q = p - vec3(.78, 0, .6);
  for (int i = 0; i < 17; i++) {
    float k = float(i), r = .125 * sqrt(k);
    put(length(q - vec3(r * cos(k * 2.4), .4 - .018 * k, r * sin(k * 2.4))) - .115, BERRY);
  }
  for (int i = 0; i < 4; i++) {
    vec3 along = q - vec3(0, .14, 0);
    along.xz = turn(float(i) * .95 - 1.9) * along.xz;
    put(leaf(along * vec3(.4, 1., 1.), vec3(.25, 0, 0), 0., .15), LEAF);
  }
}

float bump(vec3 p, int id) { return id == JUICE && p.y < 1.6 ? .014 * dew(p - vec3(-.3, 0, -.1)) : 0.; }

Look food(vec3 p, vec3 n, int id) {
  if (id == BERRY) return moist(p, 0xec7c0c, 0xffac20);
  if (id == LEAF) return moist(p, 0x3f6a34, 0x7c9c62);
  if (id == STRAW) return Look(mix(hex(0xf6efe0), hex(0x3f6a54), step(.5, fract(p.y * 4. + p.z * 3.))), .5, .035, 0.);
  if (p.y > 1.64) return moist(p, 0xe07c12, 0xeb961e);
  return backlit(p + vec3(.3, 0, 0), 0xe0700c, 0xf7981a);
}
