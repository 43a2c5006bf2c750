// 铜锅奶茶: a hammered copper pot on its burner, with millet, dried beef and 奶皮 in the tea, and a ladle.
// steam .6
#define AIM vec3(0., .7, 0.)
#define ROOM vec3(1.9, 2.1, 1.7)
const int COPPER = 10, TEA = 11, MILLET = 12, BEEF = 13, SKIN = 14, BRASS = 15;
const float LEVEL = 1.16;

void dish(vec3 p) {
  float l = length(p.xz), belly = disc(p - vec3(0, 1.1, 0), 1.3, .72, .5);
  put(smin(max(abs(belly) - .025, p.y - 1.32), torus(p - vec3(0, 1.32, 0), 1.33, .045), .05), COPPER);
  put(min(disc(p - vec3(0, .25, 0), .78, .25, .03), disc(p - vec3(0, .04, 0), .95, .04, .03)), BRASS);
  vec3 ear = vec3(abs(p.x) - 1.36, p.y - 1.2, p.z);
  ear.xy = turn(-.45) * ear.xy;
  put(max(torus(ear, .32, .045), 1.3 - l), BRASS);
  put(max(belly, p.y - LEVEL), TEA);
  put(grainy(p - vec3(-.4, 0, .25), Heap(.44, LEVEL, .08), MILLET_GRAIN), MILLET);
  put(diced(p, Heap(1.1, LEVEL, 0.), 5., .3, MILLET_GRAIN, .03), MILLET);
  put(diced(p - vec3(.45, 0, .3), Heap(.55, LEVEL + .01, .03), 1., 1., vec3(.15, .06, .07), .03), BEEF);
  put(diced(p - vec3(-.15, 0, -.55), Heap(.55, LEVEL + .01, .03), 2., 1., vec3(.17, .035, .14), .03), SKIN);
  put(rod(p, vec3(.55, 1.1, -.45), vec3(1.2, 1.8, -1.15), .055), BOARD);
}

float bump(vec3 p, int id) {
  if (id == COPPER) return .012 * noise(p * 13.);
  if (id == TEA) return .015 * noise(p * 6.);
  return id == BEEF ? fibres(p) : 0.;
}

Look food(vec3 p, vec3 n, int id) {
  if (id == COPPER) {
    // The room is too plain to be mirrored: the lights and darks that tell metal from clay are painted on.
    float gleam = fall(0., .24, abs(n.x + .38)) + .6 * fall(0., .14, abs(n.x - .62)) + smoothstep(.3, .9, n.y);
    vec3 c = mix(hex(0x6c2c12), hex(0xc06c38), .5 + .5 * cos(n.x * 6.3 + 2.4));
    return Look(mix(c, hex(0xffc896) * 1.5, .75 * min(gleam, 1.) * gleam), .24, .45, 0.);
  }
  if (id == BRASS) return Look(hex(0xc79a48), .32, .6, 0.);
  if (id == MILLET) return millet(p);
  if (id == BEEF) return braised(p);
  if (id == SKIN) return moist(p, 0xe6c47c, 0xf5e4b8);
  return Look(mix(hex(0x9d6f50), hex(0xc59b7b), fbm(vec3(p.xz * 2. + 1.5 * noise(p * 2.), 3.))), .1, .04, .05);
}
