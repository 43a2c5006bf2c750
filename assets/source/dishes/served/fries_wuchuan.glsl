// Fries standing in a cup, and ketchup.
#define EYE vec3(0., 4.4, 7.7)
#define AIM vec3(0., .85, 0.)
#define ROOM vec3(1.8, 2.4, 1.6)
const int FRY = 10, KETCHUP = 11;

// A bundle of fries that opens upwards like a fan.
float bundle(vec3 p, float k, float tall) {
  float open = .62 + .36 * p.y, cell = .235;
  vec2 at = turn(k) * p.xz / open, id = floor(at / cell + .5), off = at - id * cell;
  vec3 h = hash3(id + 20. + k);
  float free = max((.6 * cell - max(abs(off.x), abs(off.y))) * open, length(p.xz) - .78 * open);
  if (length(id) > 2.9) return free;
  vec2 across = turn(h.z * 3.) * (off * open - (h.xy - .5) * .12 * (p.y - 1.2));
  float top = tall + .5 * h.y - .045 * dot(id, id) - .25 * p.z + across.x * (h.x - .5);
  return min(smax(box(vec3(across, 0.), vec3(.075, .075, 1.), .022), max(p.y - top, .6 - p.y), .03), free);
}

void dish(vec3 p) {
  dip(p - vec3(1.12, 0, .85), .48, CERAMIC, KETCHUP);
  p -= vec3(-.2, 0, -.1);
  float side = length(p.xz) - .66 - .2 * p.y;
  put(smax(smax(side, p.y - 1.05, .04), -max(side + .06, .6 - p.y), .04) * .95, GLAZE);
  float around = max(length(p.xz) - .5 - .3 * p.y, p.y - 2.3);
  put(around > .15 ? around * .9 : bundle(p, .4, 1.62) * .8, FRY);
  p -= vec3(-.45, .08, 1.12);
  put(box(vec3(turn(-.25) * p.xz, p.y), vec3(.55, .075, .075), .025), FRY);
  p -= vec3(.3, .09, .02);
  p.xz = turn(.45) * p.xz;
  p.xy = turn(.17) * p.xy;
  put(box(p, vec3(.48, .07, .075), .025), FRY);
}

float bump(vec3 p, int id) { return id == FRY ? .014 * fbm(p * 14.) : id == KETCHUP ? .04 * noise(p * 6.) : 0.; }

Look food(vec3 p, vec3 n, int id) {
  if (id == KETCHUP) return moist(p, 0x8f1208, 0xb8240e);
  return potatoFry(p);
}
