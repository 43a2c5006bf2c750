// Food that comes in heaps and pieces, and the looks of what several dishes are cooked from.

// ---- heaps

struct Heap {
  float reach;  // its radius
  float foot;   // its height at the rim
  float rise;   // how much higher the middle is
};
float topOf(Heap heap, vec2 at) { return heap.foot + heap.rise * (1. - dot(at, at) / (heap.reach * heap.reach)); }
// Near enough the distance to the heap's surface, below 0 under it.
float over(vec3 p, Heap heap) {
  float slope = 2. * heap.rise * length(p.xz) / (heap.reach * heap.reach);
  return (p.y - topOf(heap, p.xz)) / sqrt(1. + slope * slope);
}
float mound(vec3 p, Heap heap) { return max(over(p, heap), max(length(p.xz) - heap.reach, heap.foot - .06 - p.y)); }

// Pieces lie on a heap one to a cell of a grid, so that a ray asks only for one, however many there are.
// Each layer has a grid of its own, turned against the others; a few layers hide the grids.
struct Piece {
  vec3 p;      // the point, as seen from the piece
  vec3 luck;   // three random numbers of its own
  float free;  // how far a ray may go before another cell's piece matters
  bool there;
};
Piece pieceOn(vec3 p, Heap heap, float cell, float layer, float share) {
  vec2 at = turn(layer * 1.13) * p.xz, shift = fract(layer * vec2(.37, .61));
  vec2 id = floor(at / cell + shift), middle = (id + .5 - shift) * cell, off = abs(at - middle);
  vec3 luck = hash3(id + layer * 17. + 40.);
  middle += (luck.yz - .5) * cell * .16;
  vec3 q = vec3(at.x - middle.x, p.y - topOf(heap, middle), at.y - middle.y);
  vec2 downhill = 2. * heap.rise * middle / (heap.reach * heap.reach);
  vec3 up = normalize(vec3(downhill.x, 1., downhill.y) + (luck.zxy - .5) * .7);
  vec3 along = normalize(cross(up, vec3(cos(luck.x * 19.), 0., sin(luck.x * 19.))));
  float free = max(.62 * cell - max(off.x, off.y), max(abs(over(p, heap)), length(p.xz) - heap.reach) - .5 * cell);
  bool there = length(middle) < heap.reach && fract(luck.z * 7.3) < share;
  return Piece(vec3(dot(q, along), dot(q, up), dot(q, cross(up, along))), luck, free, there);
}
// The distance to a layer, given that to its nearest piece.
float among(Piece piece, float d) { return piece.there ? min(d, piece.free) : piece.free; }

// One layer of cut pieces with the half sizes `size`.
float diced(vec3 p, Heap heap, float layer, float share, vec3 size, float edge) {
  Piece piece = pieceOn(p, heap, 2.15 * length(size.xz) - edge * .6, layer, share);
  return among(piece, box(piece.p, size * (.85 + .2 * piece.luck), edge * .85));
}
// A heap covered with grains of the radii `size`.
float grainy(vec3 p, Heap heap, vec3 size) {
  float d = mound(p, heap);
  if (d > size.x * 3.) return d - size.x * 1.5;
  d += size.y;
  for (int i = 0; i < 4; i++) {
    Piece grain = pieceOn(p, heap, size.x * 2.3, float(i), 1.);
    d = min(d, among(grain, ball(grain.p - vec3(0, (grain.luck.y - .3) * size.y * 1.5, 0), size)));
  }
  return d;
}
const vec3 RICE_GRAIN = vec3(.068, .026, .028), MILLET_GRAIN = vec3(.04, .029, .033);

// Spring onion or coriander, cut small.
float chopped(vec3 p, Heap heap, float share) {
  Piece bit = pieceOn(p, heap, .22, 9., share);
  return among(bit, box(bit.p, vec3(.05 + .03 * bit.luck.y, .018, .036), .016));
}

// ---- looks

float fibres(vec3 p) { return .02 * fbm(p * vec3(7., 24., 24.)) + .012 * noise(p * 14.); }
Look braised(vec3 p) { return Look(mix(hex(0x40190b), hex(0x96502a), fbm(p * vec3(6., 13., 13.))), .26, .05, .01); }
Look boiled(vec3 p, float fat) {  // lamb from the pot; fat: 0 lean, 1 all fat
  vec3 lean = mix(hex(0x62371f), hex(0xa87048), fbm(p * vec3(5., 16., 16.)));
  return Look(mix(lean, mix(hex(0xe2c494), hex(0xc4945c), fbm(p * 6.)), fat), .28, .05, .015);
}
Look bareBone(vec3 p) { return Look(mix(hex(0xeedcb8), hex(0xb08a5c), smoothstep(.4, .8, fbm(p * 4.))), .4, .045, .02); }
Look millet(vec3 p) { return Look(mix(hex(0xe3b25c), hex(0xa86a26), noise(p * 19.)), .55, .035, 0.); }
Look potatoFry(vec3 p) {
  vec3 c = mix(hex(0xefc05a), hex(0xd48f2c), smoothstep(.3, .7, fbm(p * 3.5)));
  c = mix(c, hex(0x9c5518), .7 * smoothstep(.58, .8, fbm(p * 6. + 5.)));
  return Look(mix(c, hex(0xfffaf0), grains(p, .06, .24, .12).x), .4, .04, .02);
}
// Wet and of one colour, give or take: sauces, vegetables, fruit.
Look moist(vec3 p, int dark, int light) { return Look(mix(hex(dark), hex(light), fbm(p * 6.)), .22, .045, .03); }
// A drink in a tumbler, brighter where the window shines through.
Look backlit(vec3 p, int dark, int light) {
  float through = fall(.0, .75, abs(p.x - .08)) * (.45 + .55 * fall(.2, 1.7, p.y));
  return Look(mix(hex(dark), hex(light) * 1.3, through), .1, .045, .08);
}
