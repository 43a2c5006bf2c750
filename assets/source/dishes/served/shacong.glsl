// Soft curds of egg, fried with thin wild onions.
const int EGG = 10, ONION = 11;
const Heap CURDS = Heap(1.02, .24, .4);

void dish(vec3 p) {
  put(plate(p, 1.62), CERAMIC);
  float near = mound(p, CURDS);
  if (near > .55) {
    put(near - .4, EGG);
    return;
  }
  float d = near + .04;
  for (int i = 1; i < 3; i++) d = min(d, diced(p, CURDS, float(i), 1., vec3(.24, .13, .18), .12));
  put(lumpy(d, p, 7., .13) * .75, EGG);
  for (int i = 3; i < 9; i++) {
    Piece stalk = pieceOn(p, Heap(1.1, .3, .48), .56, float(i), .85);
    stalk.p.z += (stalk.luck.y - .5) * 1.6 * stalk.p.x * stalk.p.x;
    put(among(stalk, rod(stalk.p, vec3(-.23, 0, 0), vec3(.23, 0, 0), .027) * .9), ONION);
  }
}

float bump(vec3 p, int id) { return id == EGG ? .025 * fbm(p * 13.) : 0.; }

Look food(vec3 p, vec3 n, int id) {
  if (id == ONION) return moist(p, 0x1f5214, 0x4f8c26);
  vec3 c = mix(hex(0xe6a81e), hex(0xf7d868), smoothstep(.3, .7, fbm(p * 5.)));
  return Look(mix(c, hex(0xb8701c), .6 * smoothstep(.6, .78, fbm(p * 7. + 3.))), .32, .045, .04);
}
