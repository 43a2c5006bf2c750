// Leaves, tomatoes, cucumber and cubes of milk curd.
#define ROOM vec3(1.75, 1.7, 1.75)
const int LEAF = 10, TOMATO = 11, CUCUMBER = 12, CURD = 13;
const int LEAVES = 19;

// Thing k of n, spread over a mound.
vec3 place(float k, float n, float start, float spread, float y) {
  float a = k * 2.39996 + start, r = spread * sqrt((mod(k * 5., n) + .5) / n);
  return vec3(cos(a) * r, y + .4 * (1. - r * r), sin(a) * r);
}

float lettuceLeaf(vec3 q, float k) {
  float a = atan(q.z, q.x), l = length(q.xz * vec2(.85, 1.1));
  q.y -= .5 * l * l + .08 * smoothstep(.12, .42, l) * sin(a * 7. + k);
  return max(abs(q.y) - .013, l - .46 - .035 * sin(a * 11. + k)) * .5;
}

#define PREPARE
// Where things lie and how they are turned: worked out once, not at every step of every ray.
vec3 leafAt[LEAVES], bitAt[18];
mat2 leafTurn[LEAVES], leafTilt[LEAVES], bitTurn[18], bitTilt[18];
void prepare() {
  for (int i = 0; i < LEAVES; i++) {
    vec3 h = hash3(vec2(i, 2));
    leafAt[i] = place(float(i), float(LEAVES), 2.9, 1.1, .7);
    leafTurn[i] = turn(h.x * 6.3);
    leafTilt[i] = turn((h.y - .5) * 1.2);
  }
  for (int i = 0; i < 18; i++) {
    int kind = i % 3;
    vec3 h = hash3(vec2(i / 3, kind + 8));
    bitAt[i] = place(float(i / 3), 6., float(kind) * 2.1 + .4, .98, kind == 1 ? .93 : 1.);
    bitTurn[i] = turn((h.y - .5) * 1.1);
    bitTilt[i] = turn(-.35 - h.x * .5);
  }
}

vec3 cut;  // the point last asked for, as seen from the slice nearest to it

void dish(vec3 p) {
  put(bowl(p, 1.42, .8), GLAZE);
  float mound = ball(p - vec3(0, .85, 0), vec3(1.62, .72, 1.62));
  if (mound > .15) {
    put(mound * .8, LEAF);
    return;
  }
  float d = lumpy(ball(p - vec3(0, .5, 0), vec3(1.1, .36, 1.1)), p, 4., .2) * .7;
  for (int i = 0; i < LEAVES; i++) {
    vec3 q = p - leafAt[i];
    float far = length(q) - .55;
    if (far < .12) {
      q.xz = leafTurn[i] * q.xz;
      q.xy = leafTilt[i] * q.xy;
      far = lettuceLeaf(q, float(i));
    }
    d = min(d, far);
  }
  put(max(d, min(inBowl(p, 1.42, .8) + .03, 1. - p.y)), LEAF);  // nothing grows through the bowl
  for (int i = 0; i < 18; i++) {
    int kind = i % 3;
    vec3 q = p - bitAt[i];
    float far = length(q) - .28;
    if (far > .12) {
      put(far, CURD);
      continue;
    }
    q.xy = bitTurn[i] * q.xy;
    q.yz = bitTilt[i] * q.yz;
    if (length(q) < .3) cut = q;
    if (kind == 0) put(smax(length(q) - .26, q.y - .04, .04), TOMATO);
    else if (kind == 1) put(disc(q, .25, .03, .02), CUCUMBER);
    else put(box(q, vec3(.13), .025), CURD);
  }
}

float bump(vec3 p, int id) {
  if (id == LEAF) return .016 * noise(p * 15.);
  if (id == CURD) return .01 * noise(p * 22.);
  return 0.;
}

Look food(vec3 p, vec3 n, int id) {
  if (id == LEAF) {
    Look l = lettuce(p);
    l.color = mix(l.color, hex(0x2f6420), smoothstep(.45, .6, noise(p * 2.3 + 5.)) * .8) * smoothstep(.35, .95, p.y);
    return l;
  }
  if (id == CURD) return Look(mix(hex(0xfff8e6), hex(0xf2d9a4), smoothstep(.5, .8, fbm(p * 7.))), .4, .04, .05);
  float l = length(cut.xz), a = atan(cut.z, cut.x);
  if (id == CUCUMBER) {
    float seeds = smoothstep(.5, .9, cos(a * 9.)) * smoothstep(.05, .09, l) * (fall(.12, .15, l));
    vec3 c = mix(mix(hex(0xcfe59a), hex(0xe9f3cc), seeds), hex(0x2f6a22), smoothstep(.215, .24, l));
    return Look(c, .2, .045, .03);
  }
  float pulp = smoothstep(-.3, .3, cos(a * 3.)) * smoothstep(.05, .08, l) * (fall(.17, .2, l)) * step(0., cut.y);
  float pips = fall(.012, .019, length(vec2((fract(a / .42) - .5) * .052, (l - .125) * .6)));
  vec3 c = mix(mix(hex(0xd8301c), hex(0xb8200c), pulp), hex(0xf3c878), pulp * pips * .85);
  return Look(c, .17, .05, .03);
}
