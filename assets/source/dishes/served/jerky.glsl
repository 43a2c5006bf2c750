// Sticks of wind-dried beef, a bundle tied with twine and a few loose.
#define ROOM vec3(1.9, 1.3, 1.6)
const int BEEF = 10, TWINE = 11;

vec3 alongBundle(vec3 p) {
  p -= vec3(0, .26, -.15);
  p.xz = turn(.38) * p.xz;
  return p;
}

float stick(vec3 p, vec3 h, float long_) {
  p -= vec3((h.x - .5) * .35, .02 * sin(p.x * 3. + h.y * 6.), .025 * sin(p.x * 2.5 + h.z * 6.));
  p.yz = turn(h.y * 3. + p.x * (h.z - .5)) * p.yz;
  return box(p, vec3(long_, .125, .115), .05);
}

void dish(vec3 p) {
  put(board(p, 1.72, 1.35), BOARD);
  vec3 q = alongBundle(p);
  float d = 1e3;
  for (int row = 0; row < 3; row++) {
    float k = float(row), first = k * .5 - 1.5, lane = clamp(floor(q.z / .3 - first + .5), 0., 3. - k);
    d = min(d, stick(q - vec3(0, k * .25, (lane + first) * .3), hash3(vec2(lane, k + 2.)), 1.15));
  }
  d = min(d, stick(vec3(turn(.2) * (p.xz - vec2(.55, .78)), p.y - .25).xzy, vec3(.5, .2, .8), .8));
  d = min(d, stick(vec3(turn(-.3) * (p.xz - vec2(-.5, 1.)), p.y - .25).xzy, vec3(.5, .7, .3), .3));
  put(lumpy(d, q * vec3(.3, 1., 1.), 11., .09) * .75, BEEF);
  float girth = smax(smax(abs(q.z) * .86 + q.y * .5 - .56, q.y - .66, .15), -q.y - .15, .1);
  put(length(vec2(girth, abs(abs(q.x) - .05) - .025)) - .026, TWINE);
}

float bump(vec3 p, int id) {
  if (id == BEEF) return .03 * fbm(alongBundle(p) * vec3(3., 28., 28.));
  return id == TWINE ? .01 * noise(p * 50.) : 0.;
}

Look food(vec3 p, vec3 n, int id) {
  if (id == TWINE) return Look(hex(0xdcc79a), .9, .02, 0.);
  float fibre = smoothstep(.3, .75, fbm(alongBundle(p) * vec3(2., 20., 20.)));
  return Look(spiced(mix(hex(0x36140b), hex(0x8a4226), fibre), p, .12), .45, .04, 0.);
}
