// A rack of roast lamb ribs, glazed, with its bones bare at the end.
#define ROOM vec3(2.1, 1.7, 1.8)
const int LAMB = 10, BONE = 11;

void dish(vec3 p) {
  put(board(p, 1.72, 1.35), BOARD);
  for (int k = 0; k < 5; k++) {
    vec3 h = hash3(vec2(k, 12.));
    put(leaf(p, vec3(-.55 + .42 * float(k) + .2 * h.x, .14, 1.1 + .12 * h.y), h.z * 6., .11), HERB);
  }
  p = (p - vec3(.12, .12, -.08)) * 1.08 + vec3(0, .12, 0);
  p.xz = turn(-.3) * p.xz;
  p -= vec3(0, .4, .22);
  float i = clamp(floor(p.x / .5 + .5), -3., 2.);
  vec3 h = hash3(vec2(i, 7.));
  float arch = .2 * (1. - p.x * p.x / 2.4);
  float swell = (.085 + .012 * sin(p.x * 3.)) * cos((p.x + .04 * sin(p.z * 4.)) * 6.2832 / .5);
  vec3 m = p - vec3(-.25, arch - .05, .14);
  m.y += .32 * m.z * m.z + .1 * m.z;
  put(lumpy(box(m, vec3(1.5, .29, .8), .28) - swell, p, 3.5, .11) * .5, LAMB);
  vec3 q = p - vec3(i * .5, arch, 0);
  vec3 end = vec3(.1 * (h.y - .5), .3 + .08 * h.z, -1.26 - .12 * h.x);
  float along = clamp((-q.z - .5) / .8, 0., 1.);
  float bone = rod(q, vec3(0, .04, -.4), end, .085 - .02 * sin(along * 3.));
  put(smin(bone, length(q - end - vec3(.03, 0, 0)) - .085, .08) - .012 * noise(p * 9.), BONE);
}

float bump(vec3 p, int id) {
  if (id == LAMB) return .04 * fbm(p * vec3(12., 12., 6.)) + .01 * grains(p, .07, .33, .35).x;
  if (id == BONE) return .014 * fbm(p * 16.);
  return 0.;
}

Look food(vec3 p, vec3 n, int id) {
  if (id == BONE) return Look(mix(hex(0xeedcb8), hex(0x9c6635), smoothstep(.35, .7, fbm(p * 4.))), .4, .045, .02);
  float c = fbm(p * 5.), burnt = smoothstep(.46, .72, fbm(p * 2.6 + 3.) + .1 * (fbm(p * 12.) - .5));
  vec3 meat = mix(mix(hex(0x5c220e), hex(0xa85c26), c), hex(0x210c06), burnt * .8);
  return Look(spiced(meat, p, .35), .23, .055, 0.);
}
