// 手把肉: boiled lamb on the bone, with chive-flower sauce and a knife.
// steam .35
#define ROOM vec3(2., 1.5, 1.8)
const int LAMB = 10, BONE = 11, SAUCE = 12, HANDLE = 13;

// The rib nearest to p in its own coordinates: four below, three across them.
vec3 rib(vec3 p, float layer) {
  p -= vec3(-.12, .33 + .36 * layer, -.2);
  p.xz = turn(.3 - .75 * layer) * p.xz;
  float first = layer * .5 - 1.5, lane = clamp(floor(p.z / .5 - first + .5), 0., 3. - layer);
  vec3 h = hash3(vec2(lane, layer + 5.));
  p -= vec3((h.x - .5) * .3, .08 - .14 * p.x * p.x, (lane + first) * .5);
  p.yz = turn((h.y - .5) * .6) * p.yz;
  return p;
}
float meatOn(vec3 q) { return box(q + vec3(.16, 0, 0), vec3(.85, .18 - .04 * q.x, .2 - .03 * q.x), .11); }

void dish(vec3 p) {
  put(tray(p), GLAZE);
  dip(p - vec3(1.17, .08, .8), .42, CERAMIC, SAUCE);
  for (int layer = 0; layer < 2; layer++) {
    vec3 q = rib(p, float(layer));
    put(lumpy(meatOn(q), p, 4.5, .13) * .7, LAMB);
    put(box(q - vec3(.1, -.04, 0), vec3(1.22, .05, .085), .04) * .8, BONE);
  }
  put(chopped(p, Heap(.6, .91, .06), .45), HERB);
  vec3 q = p - vec3(-.55, .24, 1.13);
  put(rod(q, vec3(-.8, 0, 0), vec3(-.15, 0, 0), .07), HANDLE);
  put(max(ball(q, vec3(1.05, .02, .11)), -q.x - .15), METAL);
}

float bump(vec3 p, int id) { return id == LAMB ? fibres(p) : id == SAUCE ? .03 * noise(p * 28.) : 0.; }

Look food(vec3 p, vec3 n, int id) {
  if (id == BONE) return bareBone(p);
  if (id == SAUCE) return moist(p * 4., 0x2c4a14, 0x6f8f2e);
  if (id == HANDLE) return wood(p, hex(0x3a1c0e), hex(0x7a4020), 2.);
  vec3 low = rib(p, 0.), high = rib(p, 1.), q = meatOn(low) < meatOn(high) ? low : high;
  float y = q.y + .22 * (fbm(p * 3.5) - .5) - .08 * q.x;
  return boiled(p, max(.8 * smoothstep(.19, .25, y), .45 * fall(.008, .03, abs(y - .06))));
}
