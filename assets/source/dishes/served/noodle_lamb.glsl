// 焖面: noodles browned by the sauce, with green beans and lamb.
// steam .3
const int NOODLE = 10, BEAN = 11, LAMB = 12;
const Heap NEST = Heap(1.25, .62, .45);

// One layer of noodles that wind side by side over the heap.
float strands(vec3 p, float k) {
  vec2 at = turn(k * 1.9) * p.xz;
  at.y += .24 * sin(at.x * 2.6 + k * 2.) + .07 * sin(at.x * 5.5 + at.y * 2. + k);
  float lane = floor(at.y / .17 + .5);
  float lift = .075 * sin(at.x * 3. + lane * .9 + k * 4.) + .03 * sin(lane * 7.);
  return (length(vec2(at.y - lane * .17, over(p, NEST) - lift)) - .043) * .6;
}

void dish(vec3 p) {
  put(bowl(p, 1.45, .74), CERAMIC);
  float near = max(over(p, NEST), length(p.xz) - 1.4);
  if (near > .45) {
    put(near - .3, NOODLE);
    return;
  }
  float d = over(p, NEST) + .1;
  for (int k = 0; k < 3; k++) d = min(d, strands(p, float(k)));
  put(max(d, inBowl(p, 1.45, .74) + .03), NOODLE);
  for (int i = 1; i < 3; i++) put(diced(p, Heap(1.15, .79, .39), float(i), .85, vec3(.24, .055, .065), .06), BEAN);
  put(lumpy(diced(p, Heap(1.05, .86, .34), 3., .65, vec3(.17, .1, .13), .06), p, 7., .06), LAMB);
}

float bump(vec3 p, int id) { return id == LAMB ? fibres(p) : id == BEAN ? .02 * noise(p * 12.) : 0.; }

Look food(vec3 p, vec3 n, int id) {
  if (id == BEAN) return moist(p, 0x2c4c14, 0x5c8226);
  if (id == LAMB) return braised(p);
  return Look(mix(hex(0x94541e), hex(0xcc9446), fbm(p * 3.)), .27, .045, 0.);
}
