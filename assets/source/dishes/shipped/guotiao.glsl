// 果条: strips of dough, twisted in pairs and fried, stacked like firewood.
#define ROOM vec3(1.75, 1.7, 1.75)
const int DOUGH = 10;

float layer(vec3 p, float k, float most, float long_) {
  p.xz = turn(k * 1.25 + .3) * p.xz;
  float i = clamp(floor(p.z / .39 + .5), -most, most);
  vec3 h = hash3(vec2(i, k));
  p -= vec3((h.x - .5) * .2, .04 * (h.y - .5) - .04 * p.x * p.x, i * .39);
  float taper = 1. - .45 * smoothstep(long_ * .6, long_, abs(p.x));
  p.yz = turn(p.x * 6.5 + h.z * 6.) * p.yz;
  float strands = length(vec2(abs(p.y) - .082 * taper, p.z)) - .105 * taper;
  return smax(strands, abs(p.x) - long_, .09) * .72;
}

void dish(vec3 p) {
  put(plate(p, 1.62), CERAMIC);
  if (p.y > 1.5) {
    put(p.y - 1.35, DOUGH);
    return;
  }
  float d = layer(p - vec3(0, .26, 0), 0., 2., 1.12);
  d = min(d, layer(p - vec3(0, .58, 0), 1., 1., 1.04));
  d = min(d, layer(p - vec3(0, .89, 0), 2., 0., .95));
  put(d - .02 * (noise(p * 8.) - .4), DOUGH);
}

float bump(vec3 p, int id) {
  if (id != DOUGH) return 0.;
  return .014 * noise(p * 17.) + .012 * smoothstep(.6, .8, noise(p * 16.)) + .006 * noise(p * 42.);
}

Look food(vec3 p, vec3 n, int id) {
  float c = fbm(p * 3.5), blister = smoothstep(.6, .8, noise(p * 16.));
  vec3 dough = mix(hex(0xdc9c4c), hex(0xa65c1e), smoothstep(.3, .62, c));
  dough = mix(dough, hex(0x7c3a0d), .8 * smoothstep(.55, .82, fbm(p * 6. + 8.)));
  return Look(mix(dough, hex(0xe8b96c), blister * .4), .42, .045, .015);
}
