// Marrow bones split lengthwise, roasted golden, with herbs and coarse salt.
#define ROOM vec3(1.85, 1.2, 1.75)
const int BONE = 10, MARROW = 11;

void dish(vec3 p) {
  put(board(p, 1.72, 1.35), BOARD);
  p.xz = turn(-.95) * p.xz;
  float i = p.x < 0. ? -1. : 1.;
  p.x -= i * .56;
  p.z = (p.z + .1 * i) * i;
  p.y -= .53;
  vec3 k = vec3(abs(p.x), p.y, p.z);
  float flare = smoothstep(.55, 1.25, abs(p.z));
  float shaft = length(p.xy) - .33 - .1 * flare * flare - .025 * noise(p * 3. + i);
  float joint = min(length(k - vec3(.2, -.06, 1.2)) - .24, length(k - vec3(.13, -.08, -1.24)) - .23);
  float bone = smin(smax(shaft, abs(p.z) - 1.27, .16), joint, .25);
  float wide = .275 * sqrt(max(1. - pow(abs(p.z) / 1.16, 6.), 0.)) + .015 * sin(p.z * 7. + i);
  float canal = max(length(p.xy * vec2(1., .9) - vec2(0, .02)) - wide, abs(p.z) - 1.12);
  float split = p.y - .05 - .05 * noise(p * 4.);
  put(smax(smax(bone, split, .05), -canal, .04) * .85, BONE);
  put(smax(canal - .015, p.y - .01 - .12 * fbm(vec3(p.xz * 6., i)), .05) * .85, MARROW);
  for (int j = 0; j < 6; j++) {
    vec3 h = hash3(vec2(j, i + 4.));
    put(leaf(p, vec3((h.x - .5) * .26, .11, (float(j) - 2.5) * .38 + h.y * .2), h.z * 6., .1), HERB);
  }
}

float bump(vec3 p, int id) {
  if (id == MARROW) return .035 * fbm(p * 11.) + .015 * grains(p, .08, .35, .25).x;
  if (id == BONE) return .012 * fbm(p * 14.);
  return 0.;
}

Look food(vec3 p, vec3 n, int id) {
  if (id == BONE) {
    float toast = smoothstep(.36, .75, fbm(p * 3.) + .12 * (1. - n.y));
    return Look(mix(hex(0xcfae80), hex(0x6d3a18), toast), .36, .045, .03);
  }
  float c = fbm(p * 10.);
  vec3 fat = mix(hex(0xd08c3a), hex(0x95501c), smoothstep(.3, .6, c));
  fat = mix(fat, hex(0x54200a), smoothstep(.58, .8, fbm(p * 7. + 4.)));
  vec2 salt = grains(p, .08, .35, .25);
  return Look(mix(fat, salt.y > .4 ? hex(0xfffaf0) : hex(0x3f7a1e), salt.x), .16, .06, .04);
}
