// What every dish is made of: shapes, noise, ingredients, tableware. Units: a dinner plate is about 2.6 across.

struct Look {
  vec3 color;   // linear
  float rough;  // 0 wet, 1 chalk
  float shine;  // reflectance seen straight on
  float soft;   // how far light wanders below the surface (milk, fat, dough)
};

const float PI = 3.14159265;

vec3 hex(int c) {
  return pow(vec3(float((c >> 16) & 255), float((c >> 8) & 255), float(c & 255)) / 255., vec3(2.2));
}

// ---- noise

float hash(vec3 p) {
  p = fract(p * .1031);
  p += dot(p, p.zyx + 31.32);
  return fract((p.x + p.y) * p.z);
}
vec3 hash3(vec2 p) {
  vec3 q = fract(vec3(p.xyx) * vec3(.1031, .1030, .0973));
  q += dot(q, q.yxz + 33.33);
  return fract((q.xxy + q.yzz) * q.zyx);
}
float noise(vec3 x) {
  vec3 i = floor(x), f = fract(x);
  f = f * f * (3. - 2. * f);
  return mix(mix(mix(hash(i), hash(i + vec3(1, 0, 0)), f.x), mix(hash(i + vec3(0, 1, 0)), hash(i + vec3(1, 1, 0)), f.x), f.y),
             mix(mix(hash(i + vec3(0, 0, 1)), hash(i + vec3(1, 0, 1)), f.x), mix(hash(i + vec3(0, 1, 1)), hash(i + vec3(1, 1, 1)), f.x), f.y), f.z);
}
float fbm(vec3 p) {
  float sum = 0., gain = .5;
  for (int i = 0; i < 4; i++) {
    sum += gain * noise(p);
    p = p * 2.03 + 17.1;
    gain *= .5;
  }
  return sum / .9375;
}

// ---- shapes

// 1 below a, 0 above b.
float fall(float a, float b, float x) { return 1. - smoothstep(a, b, x); }
mat2 turn(float a) {
  float c = cos(a), s = sin(a);
  return mat2(c, s, -s, c);
}
float smin(float a, float b, float k) {
  float h = max(k - abs(a - b), 0.) / k;
  return min(a, b) - h * h * k * .25;
}
float smax(float a, float b, float k) { return -smin(-a, -b, k); }
float box(vec3 p, vec3 b, float r) {
  vec3 q = abs(p) - b + r;
  return length(max(q, 0.)) + min(max(q.x, max(q.y, q.z)), 0.) - r;
}
float ball(vec3 p, vec3 r) {
  float k = length(p / r);
  return k * (k - 1.) / max(length(p / (r * r)), 1e-4);
}
float disc(vec3 p, float r, float h, float edge) {
  vec2 d = vec2(length(p.xz) - r, abs(p.y) - h) + edge;
  return min(max(d.x, d.y), 0.) + length(max(d, 0.)) - edge;
}
float rod(vec3 p, vec3 a, vec3 b, float r) {
  vec3 pa = p - a, ba = b - a;
  return length(pa - ba * clamp(dot(pa, ba) / dot(ba, ba), 0., 1.)) - r;
}
float torus(vec3 p, float r, float t) { return length(vec2(length(p.xz) - r, p.y)) - t; }

// An uneven surface; the costly noise is only worked out close to it.
float lumpy(float d, vec3 p, float scale, float amount) {
  return d > .15 ? d - amount * .5 : d - amount * (fbm(p * scale) - .5);
}

// ---- the scene's nearest thing

float best;
int what;
bool clearGlass;  // set while looking through glass
void put(float d, int id) {
  if (d < best) {
    best = d;
    what = id;
  }
}

const int TABLE = 1, CERAMIC = 2, BOARD = 3, GLASS = 4, GLAZE = 5, HERB = 6, SEED = 7, METAL = 8;
const int FOOD = 10;  // a dish numbers its own things from here

// A shallow round plate whose foot stands on the table: thin, with a lifted rim.
float plate(vec3 p, float r) {
  float l = length(p.xz);
  float lift = .05 + .17 * pow(smoothstep(.62 * r, r * 1.02, l), 1.5);
  return smax(abs(p.y - lift) * .85 - .035, l - r, .06) * .85;
}
// The ball that a bowl of radius r and depth h is cut from; below 0 inside it.
float inBowl(vec3 p, float r, float h) {
  float big = (r * r + h * h) / (2. * h);
  return length(p - vec3(0, big + .06, 0)) - big;
}
// A bowl standing on the table, with a foot.
float bowl(vec3 p, float r, float h) {
  float wall = abs(inBowl(p, r, h)) - .035;
  return min(smax(wall, p.y - h - .06, .05), disc(p - vec3(0, .05, 0), r * .45, .06, .02));
}

// What is poured into such a bowl, up to the height `level`.
float poured(vec3 p, float r, float h, float level) { return smax(inBowl(p, r, h) + .02, p.y - level, .02); }
// A small bowl of sauce.
void dip(vec3 p, float r, int ware, int sauce) {
  put(bowl(p, r, r * .62), ware);
  put(poured(p, r, r * .62, r * .56), sauce);
}
float board(vec3 p, float wide, float deep) { return box(p - vec3(0, .06, 0), vec3(wide, .06, deep), .05); }
float tray(vec3 p) {
  p.y -= .1;
  return smax(box(p, vec3(1.72, .1, 1.3), .1), -box(p - vec3(0, .1, 0), vec3(1.64, .13, 1.22), .08), .04);
}
// A tall glass of radius r at its foot, filled up to 1.66. Where the drink touches the glass the two are one
// glossy surface; bare glass is only above it and in the foot.
void tumbler(vec3 p, float r, float flare, int drink) {
  float side = length(p.xz) - r - flare * p.y;
  put(smax(side, abs(p.y - .9) - .76, .03) * .95, drink);
  if (clearGlass) return;
  float wall = smax(abs(side) - .02, abs(p.y - 1.88) - .24, .03);
  put(min(wall, disc(p - vec3(0, .075, 0), r + .005, .07, .04)) * .95, GLASS);
}
// Drops of dew on the cold side.
float dew(vec3 p) {
  vec2 q = vec2(atan(p.z, p.x) * .75, p.y) / .16, cell = floor(q);
  vec3 h = hash3(cell + 30.);
  q -= cell + .5 + (h.xy - .5) * .5;
  return sqrt(max(0., 1. - dot(q, q) / (.01 + .09 * h.z))) * step(h.z, .45);
}

// Small green leaves lying about; `at` is their centre, `a` their heading.
float leaf(vec3 p, vec3 at, float a, float size) {
  p -= at;
  p.xz = turn(a) * p.xz;
  p /= size;
  p.y -= .2 * p.x * p.x + .35 * abs(p.z);
  float w = .42 * sqrt(max(0., 1. - p.x * p.x)) * (1. - .25 * p.x);
  float d = max(abs(p.z) - w, abs(p.x) - 1.);
  return max(d, abs(p.y) - .025) * size * .6;
}

// Seeds or flakes strewn over the top of an ellipsoid with the radii r around the origin.
float strewn(vec3 p, vec3 r, float cell, float reach, vec3 size, float share) {
  vec2 id = floor(p.xz / cell);
  vec3 h = hash3(id + 3.7);
  vec2 c = (id + .5 + (h.xy - .5) * .45) * cell;
  float k = 1. - dot(c / r.xz, c / r.xz);
  vec2 off = abs(p.xz - (id + .5) * cell);
  float safe = .5 * cell - max(off.x, off.y) + .3 * size.x;
  if (k < 1. - reach * reach || fract(h.z * 7.3) > share) return safe;
  vec3 q = p - vec3(c.x, r.y * sqrt(k), c.y);
  vec3 n = normalize(vec3(c.x / (r.x * r.x), sqrt(k) / r.y, c.y / (r.z * r.z)));
  vec3 u = normalize(cross(n, vec3(cos(h.z * 6.3), .1, sin(h.z * 6.3))));
  return min(ball(vec3(dot(q, u), dot(q, n), dot(q, cross(n, u))), size), safe);
}

// ---- the looks of shared things

Look wood(vec3 p, vec3 dark, vec3 light, float scale) {
  vec3 q = p * vec3(.5, 4., 4.) * scale;
  float warp = fbm(q * .6);
  float rings = .5 + .5 * sin((q.z + warp * 4.) * 4.);
  float fibre = noise(q * vec3(3., 14., 14.)), pores = smoothstep(.68, .8, noise(q * vec3(5., 22., 22.) + 40.));
  vec3 c = mix(dark, light, .22 + .32 * rings * (.4 + warp) + .4 * fibre);
  return Look(c * (1. - .35 * pores), .5, .035, 0.);
}

// Walnut planks, and a linen napkin lying at the back right.
Look table(vec3 p) {
  vec2 q = turn(.62) * (p.xz - vec2(2.5, -1.75));
  vec2 hem = vec2(1.55, 1.2) - abs(q);
  float inside = min(hem.x, hem.y) + .012 * sin(q.x * 5.) * sin(q.y * 4.);
  if (inside > 0.) {
    float weave = .5 + .25 * sin(q.x * 190.) + .25 * sin(q.y * 190.);
    float fold = fbm(vec3(q * 1.6, 3.)) - .5;
    float stripe = fall(.03, .035, abs(hem.x - .26)) + fall(.01, .015, abs(hem.x - .36));
    vec3 c = mix(hex(0xb3a58a), hex(0x3f5a4a), stripe * .85) * (.84 + .1 * weave + .45 * fold);
    return Look(c * (inside < .09 && inside > .075 ? .8 : 1.), .95, .02, 0.);
  }
  float plank = floor(p.z / 1.15);
  Look l = wood(vec3(p.x + plank * 7.3, 0., p.z + plank * 3.1), hex(0x332015), hex(0x73513a), .8);
  float gap = abs(fract(p.z / 1.15) - .5);
  l.color *= (.88 + .2 * hash(vec3(plank, 1., 2.))) * mix(.25, 1., fall(.488, .5, gap));
  l.color *= mix(.5, 1., smoothstep(0., .07, -inside));  // the napkin's shadow
  return l;
}

Look shared(vec3 p, int id) {
  if (id == TABLE) return table(p);
  if (id == CERAMIC) {
    float speck = smoothstep(.8, .86, noise(p * 42.));
    return Look(mix(hex(0xe2d8c8), hex(0x8f7a62), speck * .55), .2, .05, 0.);
  }
  if (id == GLAZE) {
    float flow = fbm(p * vec3(3., 1.2, 3.));
    return Look(mix(hex(0x2f473c), hex(0x6f8d7c), flow), .2, .05, 0.);
  }
  if (id == BOARD) return wood(p.zyx + 4., hex(0x6f4525), hex(0xb5804c), .9);
  if (id == METAL) return Look(hex(0xb9b4ad), .25, .6, 0.);
  if (id == HERB) return Look(mix(hex(0x285a1a), hex(0x5f9632), noise(p * 9.)), .35, .04, .03);
  return Look(hex(0xf3dfb4), .4, .04, .02);  // SEED
}

// ---- buns

// The upper half of a bun of radius r and height h, lying on y = 0.
float crown(vec3 p, float r, float h) {
  return smax(ball(p - vec3(0, h * .12, 0), vec3(r, h * .88, r)), -p.y, .16) - .008 * sin(p.x * 3. + 1.) * sin(p.z * 4.);
}
Look crust(vec3 p, float height) {  // height: 0 at the cut, 1 at the top
  float blotch = fbm(p * 3.);
  vec3 c = mix(hex(0xf0c980), hex(0xd98a35), smoothstep(.0, .45, height + (blotch - .5) * .35));
  c = mix(c, hex(0xa8541a), smoothstep(.35, 1.05, height + (blotch - .5) * .5));
  return Look(c, .3, .045, .04);
}

// A leaf of lettuce under a bun: flat in the middle, waved at the rim.
float frill(vec3 p, float r, float y, float phase) {
  float a = atan(p.z, p.x), l = length(p.xz);
  float edge = smoothstep(r * .84, r * 1.02, l);
  float h = y + edge * (.075 * sin(a * 9. + phase) + .04 * sin(a * 23. + phase * 2.)) - .1 * edge;
  float reach = r + .05 * sin(a * 5. + phase);
  return max(abs(p.y - h) - .014, l - reach) * .5;
}
Look lettuce(vec3 p) {
  return Look(mix(hex(0x4f8f1f), hex(0xb5d65a), noise(p * 6.)), .35, .04, .03);
}
Look roast(vec3 p) {  // browned meat, darker where it touched the fire
  float c = fbm(p * 9.);
  return Look(mix(hex(0x35170c), hex(0x96502a), c), .3, .05, 0.);
}

// Grains in the surface: x says how much of a grain is here, y which one.
vec2 grains(vec3 p, float cell, float r, float share) {
  vec3 i = floor(p / cell);
  float h = hash(i + 9.1), g = hash(i + 31.7);
  if (h > share) return vec2(0);
  vec3 q = p / cell - i - .5 + (vec3(g, fract(g * 7.), fract(g * 13.)) - .5) * .4;
  q.x *= 1. + 1.2 * fract(g * 29.);
  return vec2(fall(r * .75, r, length(q)), g);
}

// Cumin, chilli and sesame stuck to grilled meat.
vec3 spiced(vec3 meat, vec3 p, float share) {
  vec2 g = grains(p, .07, .33, share);
  vec3 kind = g.y > .7 ? hex(0x9c2412) : g.y > .5 ? hex(0xe6cd9a) : g.y > .42 ? hex(0x55762a) : hex(0x7d5a28);
  return mix(meat, kind, g.x * .9);
}

// ---- flaky pancakes: a rope of pulled dough, coiled, pressed and fried

float coil(vec3 p, float r, float h) {
  float l = length(p.xz), a = atan(p.z, p.x), around = disc(p, r + .03, h, h * .75);
  if (around > .15) return around - .05;
  float wander = .9 * fbm(vec3(p.xz * 2.2, 1.));
  float strand = abs(sin(l * 21. - a * .5 + wander * 5.));
  float fine = abs(sin(l * 61. - a * 1.5 + wander * 16.));
  float puff = .05 * (noise(vec3(p.xz * 2.6, 4.)) - .5);
  return disc(p, r + .03 * noise(vec3(p.xz * 6., 2.)), h, h * .75) - puff - .035 * strand - .012 * fine + .02;
}
float flakes(vec3 p) { return .016 * noise(vec3(p.xz * 9., p.y * 60.)) + .006 * noise(p * 40.); }
Look fried(vec3 p, float height) {
  float heat = fbm(vec3(p.xz * 1.9, 5.)) * .7 + fbm(vec3(p.xz * 6.5, 1.)) * .3 + .08 * height;
  vec3 c = mix(hex(0xebcb90), hex(0xd69c4a), smoothstep(.24, .48, heat));
  c = mix(c, hex(0xa8672a), smoothstep(.5, .64, heat));
  c = mix(c, hex(0x6e3a14), smoothstep(.62, .78, heat));
  return Look(c, .38, .045, .03);
}
