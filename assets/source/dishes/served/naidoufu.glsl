// 奶豆腐: a block of pressed curd with its mould's flower on top, and slices cut from it.
const int CURD = 10;

vec3 onBlock(vec3 p) {
  p -= vec3(-.55, .47, -.1);
  p.xz = turn(.15) * p.xz;
  return p;
}

// 1 where the mould has left a ridge: a flower in a frame.
float moulded(vec2 at) {
  float l = length(at), petals = .27 + .24 * abs(cos(atan(at.y, at.x) * 4.));
  float flower = fall(petals - .05, petals, l) * smoothstep(.015, .05, abs(l - .14));
  return max(flower, fall(.02, .055, abs(max(abs(at.x), abs(at.y)) - .66)));
}

void dish(vec3 p) {
  put(board(p, 1.72, 1.35), BOARD);
  vec3 q = onBlock(p);
  float block = box(q, vec3(.84, .35, .84), .07);
  put(block > .15 ? block - .06 : (block - .055 * moulded(q.xz) * step(0., q.y)) * .55, CURD);
  for (int i = 0; i < 3; i++) {
    float k = float(i);
    vec3 s = q - vec3(1.1 + .27 * k, -.06 - .035 * k, .12 + .1 * k);
    s.xy = turn(-.5 - .2 * k) * s.xy;
    put(box(s, vec3(.07, .33, .76), .03), CURD);
  }
  put(box(vec3(turn(.9) * (p.xz - vec2(-.3, 1.1)), p.y - .26), vec3(.15), .03), CURD);
  put(box(vec3(turn(.2) * (p.xz - vec2(.15, 1.14)), p.y - .25), vec3(.14), .03), CURD);
  put(leaf(p, vec3(-.7, .16, 1.05), .5, .2), HERB);
}

float bump(vec3 p, int id) { return id == CURD ? .008 * fbm(p * 18.) - .008 * grains(p, .09, .3, .2).x : 0.; }

Look food(vec3 p, vec3 n, int id) {
  vec3 q = onBlock(p), c = mix(hex(0xe8d4a4), hex(0xd8b878), smoothstep(.35, .75, fbm(p * 4.)));
  float hollow = step(.33, q.y) * fall(.7, .8, max(abs(q.x), abs(q.z))) * (1. - moulded(q.xz));
  return Look(mix(c, hex(0xb88c48), hollow * .6), .45, .04, .02);
}
