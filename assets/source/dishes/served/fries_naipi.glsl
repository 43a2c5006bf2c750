// A pile of fries under torn, melting 奶皮.
const int FRY = 10, SKIN = 11;
const Heap PILE = Heap(1.25, .24, .62);

float fries(vec3 p, float k) {
  p.y -= .17 + .115 * k;
  if (abs(p.y) > .36) return abs(p.y) - .25;
  p.xz = turn(k * 1.07 + .3) * p.xz;
  float reach = 1.25 - .125 * k, most = floor(reach / .34 - .3);
  float lane = clamp(floor(p.z / .34 + .5), -most, most);
  vec3 h = hash3(vec2(lane, k + 3.));
  float long_ = sqrt(reach * reach - lane * lane * .11) * (.85 + .15 * h.z);
  p -= vec3((h.x - .5) * .3, (h.y - .5) * .25 * p.x - .05 * p.x * p.x, lane * .34 + (h.z - .5) * .16 * p.x);
  p.yz = turn(h.x * 3.) * p.yz;
  return box(p, vec3(long_, .072, .072), .022) * .8;
}

void dish(vec3 p) {
  put(plate(p, 1.62), GLAZE);
  if (p.y > 1.4) {
    put(p.y - 1.25, FRY);
    return;
  }
  for (int k = 0; k < 6; k++) put(fries(p, float(k)), FRY);
  float drape = over(p, PILE) - .07 - .05 * sin(p.x * 8. + 2. * sin(p.z * 5.)) * sin(p.z * 7.);
  float torn = max((.36 + .16 * dot(p.xz, p.xz) - noise(vec3(p.xz * 4.2, 7.))) * .2, length(p.xz) - 1.);
  put(smax(abs(drape) - .04, torn, .05) * .65, SKIN);
  put(chopped(p, Heap(.6, .87, .14), .55), HERB);
}

float bump(vec3 p, int id) { return id == FRY ? .014 * fbm(p * 14.) : id == SKIN ? .012 * noise(p * 14.) : 0.; }

Look food(vec3 p, vec3 n, int id) {
  if (id == SKIN) return moist(p, 0xe8cc90, 0xf7ebcc);
  return potatoFry(p);
}
