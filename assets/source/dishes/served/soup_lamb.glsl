// Clear lamb soup with radish, wolfberries and coriander.
// steam .5
const int BROTH = 10, LAMB = 11, RADISH = 12, BERRY = 13, BONE = 14;
const float LEVEL = .8;

void dish(vec3 p) {
  put(bowl(p, 1.48, .92), GLAZE);
  put(poured(p, 1.48, .92, LEVEL), BROTH);
  if (p.y > 1.5) {
    put(p.y - 1.35, LAMB);
    return;
  }
  put(lumpy(diced(p, Heap(.95, LEVEL + .02, .14), 4., 1., vec3(.27, .16, .2), .1), p, 5., .09), LAMB);
  put(rod(p, vec3(.1, .9, -.1), vec3(.8, 1.2, -.6), .07), BONE);
  put(diced(p, Heap(1.05, LEVEL - .02, .04), 2., .45, vec3(.2, .09, .17), .05), RADISH);
  put(diced(p, Heap(1.2, LEVEL + .01, 0.), 6., .09, vec3(.075, .036, .04), .04), BERRY);
  put(chopped(p, Heap(1.2, LEVEL + .01, 0.), .35), HERB);
  for (int i = 0; i < 3; i++) {
    float a = float(i) * 2.1;
    put(leaf(p, vec3(-.1 + .15 * cos(a), 1.1, .1 + .15 * sin(a)), -a, .17), HERB);
  }
}

float bump(vec3 p, int id) { return id == LAMB ? fibres(p) : id == BROTH ? .004 * noise(p * 5.) : 0.; }

Look food(vec3 p, vec3 n, int id) {
  if (id == LAMB) return boiled(p, smoothstep(.58, .66, fbm(p * vec3(2., 7., 3.))));
  if (id == RADISH) return moist(p, 0xd0bc90, 0xe8dcbc);
  if (id == BERRY) return moist(p, 0xb8200c, 0xe2481c);
  if (id == BONE) return bareBone(p);
  float fat = grains(vec3(p.x, .08, p.z), .16, .3, .6).x;
  return Look(mix(mix(hex(0xa58660), hex(0xc4aa86), fbm(p * 2.)), hex(0xd0a850), fat * .7), .08, .04, .05);
}
