// A flaky pancake filled with durian cream, a slice of it pulled out, a rosette of cream on top.
const int BING = 10, CREAM = 11, DURIAN = 12;

// Below 0 in the slice that points to the viewer.
float slice(vec3 p) { return abs(p.x) * .82 - p.z * .57; }

void filled(vec3 p, float side) {  // side: 1 the slice, -1 the rest
  float cut = slice(p) * side;
  float crusts = min(coil(p - vec3(0, .25, 0), 1.24, .085), coil(p + vec3(0, .24, 0), 1.24, .085));
  put(smax(crusts, cut, .02) * .8, BING);
  float ooze = .09 * noise(vec3(p.x * 5., p.y * 4., p.z * 5.)) + .03;
  put(smax(disc(p, 1.2, .17, .13) - .02 * noise(p * 8.), cut - ooze, .09), CREAM);
}

void dish(vec3 p) {
  put(plate(p, 1.66), CERAMIC);
  if (p.y > 1.4) {
    put(p.y - 1.25, BING);
    return;
  }
  vec3 q = p - vec3(-.1, .5, -.16);
  q.xz = turn(-.45) * q.xz;
  filled(q, -1.);
  // A rosette of durian cream.
  vec3 m = q - vec3(-.08, .36, -.42);
  float up = clamp(m.y / .5, 0., 1.), ribs = cos(7. * (atan(m.z, m.x) + 3.2 * up));
  float wide = .42 * (1. - up) * (1. + .12 * ribs);
  put(max(smax(length(m.xz) - wide, m.y - .5, .03), -m.y) * .5, DURIAN);
  put(leaf(q, vec3(.3, .44, -.2), .7, .2), HERB);
  put(leaf(q, vec3(.36, .44, -.42), -.4, .17), HERB);
  q = p - vec3(.3, .47, .28);
  q.xz = turn(-.62) * q.xz;
  q.yz = turn(-.08) * q.yz;
  filled(q, 1.);
}

float bump(vec3 p, int id) {
  if (id == BING) return flakes(p);
  if (id == CREAM) return .02 * fbm(p * 9.);
  if (id == DURIAN) return .008 * noise(p * 20.);
  return 0.;
}

Look food(vec3 p, vec3 n, int id) {
  if (id == BING) return fried(p, n.y);
  if (id == DURIAN) return Look(mix(hex(0xf7dc8e), hex(0xe0a845), fbm(p * 6.)), .3, .045, .08);
  return Look(mix(hex(0xf8d67c), hex(0xe3a63a), fbm(p * 4.)), .22, .045, .08);
}
