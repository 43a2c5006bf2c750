// Light: one big window at the back left, a dim warm room. A small path tracer adds one sample a pixel and pass.

uniform vec2 size;
uniform int turnNumber;
out vec4 result;

#ifndef EYE
#define EYE vec3(0., 5.1, 7.2)
#endif
#ifndef AIM
#define AIM vec3(0., .42, 0.)
#endif
#ifndef ZOOM
#define ZOOM 4.95
#endif
#ifndef LENS
#define LENS .075
#endif
#ifndef SHARP
#define SHARP .75   // the plane in focus, this much nearer than the aim
#endif
#ifndef ROOM
#define ROOM vec3(1.75, 1.9, 1.75)  // half width, height, half depth of everything on the table
#endif
#ifndef STEP
#define STEP .85
#endif

const vec3 WINDOW = normalize(vec3(-.62, .72, -.5));
const float WINDOW_SIZE = .2;
const vec3 SUN = vec3(1., .91, .79) * 3.3;

uint seed;
uint scramble(uint v) {
  uint w = ((v >> ((v >> 28) + 4u)) ^ v) * 277803737u;
  return (w >> 22) ^ w;
}
float rnd() {
  seed = seed * 747796405u + 2891336453u;
  return float(scramble(seed)) / 4294967296.;
}
vec3 onBall() {
  float z = rnd() * 2. - 1., a = rnd() * 2. * PI, r = sqrt(1. - z * z);
  return vec3(r * cos(a), r * sin(a), z);
}

float map(vec3 p) {
  best = 1e3;
  what = 0;
  dish(p);
  return best;
}

// Distance to what the ray meets, or -1; `what` tells which thing it is.
float march(vec3 from, vec3 way, int most) {
  float ground = way.y < 0. ? -from.y / way.y : 1e3;
  vec3 a = (vec3(-ROOM.x, 0., -ROOM.z) - from) / way, b = (ROOM - from) / way;
  vec3 lo = min(a, b), hi = max(a, b);
  float t = max(max(max(lo.x, lo.y), lo.z), 0.), end = min(min(min(hi.x, hi.y), hi.z), ground);
  if (t < end) {
    for (int i = 0; i < most; i++) {
      float d = map(from + way * t);
      if (d < .0007 + .00025 * t) return t;
      t += d * STEP;
      if (t > end) break;
    }
  }
  what = TABLE;
  return ground < 60. ? ground : -1.;
}

vec3 normalAt(vec3 p, int id) {
  if (id == TABLE) return vec3(0, 1, 0);
  vec3 n = vec3(0);
  for (int i = min(turnNumber, 0); i < 4; i++) {
    vec3 e = .5773 * (2. * vec3(((i + 3) >> 1) & 1, (i >> 1) & 1, i & 1) - 1.);
    n += e * map(p + e * .003);
  }
  return normalize(n);
}
vec3 bumped(vec3 p, vec3 n, int id) {
  vec3 g = vec3(0);
  for (int i = min(turnNumber, 0); i < 4; i++) {
    vec3 e = .5773 * (2. * vec3(((i + 3) >> 1) & 1, (i >> 1) & 1, i & 1) - 1.);
    g += e * bump(p + e * .004, id);
  }
  g *= .75 / .004;
  return normalize(n - (g - n * dot(g, n)));
}

vec3 room(vec3 way, bool lamp) {
  vec3 c = mix(vec3(.34, .27, .21), vec3(.62, .62, .64), smoothstep(-.2, .9, way.y));
  c += vec3(.62, .57, .51) * smoothstep(.3, .95, dot(way, normalize(vec3(.55, .4, .75))));  // a pale wall at the front right
  if (lamp) {
    vec3 u = normalize(cross(WINDOW, vec3(0, 1, 0))), v = cross(u, WINDOW);
    vec2 q = abs(vec2(dot(way, u), dot(way, v)));
    float pane = fall(.27, .3, max(q.x, q.y)) * step(0., dot(way, WINDOW)) * smoothstep(.008, .02, min(q.x, q.y));
    c += SUN * 5. * pane;
  }
  return c;
}

vec3 trace(vec3 from, vec3 way) {
  vec3 light = vec3(0), carry = vec3(1);
  bool lamp = true;
  clearGlass = false;
  int panes = 0;
  for (int b = 0; b < 4; b++) {
    float t = march(from, way, b == 0 ? 160 : 70);
    if (t < 0.) {
      light += carry * room(way, lamp);
      break;
    }
    int id = what;
    vec3 p = from + way * t;
    vec3 plain = normalAt(p, id), n = bumped(p, plain, id);
    if (dot(n, way) > 0.) n = normalize(n - way * dot(n, way) * 1.01);
    float facing = clamp(dot(n, -way), 0., 1.);
    if (id == GLASS) {  // mirrors the room a little, and lets the rest through
      float f = panes == 0 ? .04 + .96 * pow(1. - facing, 5.) : .04;
      light += carry * f * room(reflect(way, n), true);
      carry *= (1. - f) * vec3(.965, .98, .975);
      clearGlass = ++panes > 3;
      from = p + way * .07;
      b--;
      continue;
    }
    Look look;
    if (id < FOOD) look = shared(p, id);
    else look = food(p, n, id);
    float f = look.shine + (1. - look.shine) * pow(1. - facing, 5.) * (1. - look.rough) * .9;
    float a = look.rough * look.rough;

    // Straight from the window, as a gloss.
    vec3 l = normalize(WINDOW + onBall() * WINDOW_SIZE * sqrt(rnd()));
    vec3 start = p + plain * .006;
    bool through = clearGlass;
    clearGlass = true;
    vec3 h = normalize(l - way);
    float nh = max(dot(n, h), 0.), nl = max(dot(n, l), 0.);
    float a2 = max(a * a, .0004), k = nh * nh * (a2 - 1.) + 1.;
    float gloss = look.rough < .12 ? 0. : min(a2 / (k * k) * f * .25 / max(max(nl, facing), .1), 6.);

    // Under the skin light leaves elsewhere than it came in.
    vec3 q = p, m = n;
    if (look.soft > 0. && id != TABLE) {
      vec3 off = onBall();
      q = p + (off - plain * dot(off, plain)) * look.soft * -log(max(rnd(), .05));
      q -= plain * map(q);
      m = normalize(mix(normalAt(q, id), n, .35));
      q += m * .008;
    } else q = start;
    float ml = look.soft > 0. ? max((dot(m, l) + .25) / 1.25, 0.) : nl;
    if (max(ml, nl) > 0.) {
      float s = march(q, l, 48);
      if (s < 0.) light += carry * SUN * (look.color * (1. - f) * ml + gloss * nl);
    }
    clearGlass = through;

    float mirror = clamp(f * 1.5, .08, .9);
    if (rnd() < mirror) {
      carry *= f / mirror * mix(vec3(1.), look.color, look.shine > .3 ? 1. : 0.);
      way = normalize(reflect(way, n) + onBall() * a * .9);
      if (dot(way, plain) < 0.) way = reflect(way, plain);
      lamp = look.rough < .12;
      from = start;
    } else {
      carry *= look.color * (1. - f) / (1. - mirror);
      way = normalize(m + onBall() * .999);
      lamp = false;
      clearGlass = true;
      from = q;
    }
    if (b > 1 && max(carry.x, max(carry.y, carry.z)) < .05) break;
  }
  return min(light, vec3(6.));
}

void main() {
  // Scrambled step by step: a plain sum would repeat among neighbours and show as a weave.
  seed = uint(turnNumber) + 1u;
  rnd();
  seed = scramble(seed) + uint(gl_FragCoord.y);
  rnd();
  seed = scramble(seed) + uint(gl_FragCoord.x);
  rnd();
#ifdef PREPARE
  prepare();
#endif
  vec2 px = gl_FragCoord.xy + vec2(rnd() + rnd(), rnd() + rnd()) - 1.;
  vec2 uv = (2. * px - size) / size.y;
  vec3 ahead = normalize(AIM - EYE), side = normalize(cross(ahead, vec3(0, 1, 0))), up = cross(side, ahead);
  vec3 way = normalize(uv.x * side + uv.y * up + ZOOM * ahead);
  float depth = length(AIM - EYE) - SHARP;
  vec3 at = EYE + way * depth / dot(way, ahead);
  float a = rnd() * 2. * PI, r = sqrt(rnd()) * LENS;
  vec3 eye = EYE + (side * cos(a) + up * sin(a)) * r;
  vec3 c = trace(eye, normalize(at - eye));
  if (!(dot(c, c) < 1e3)) c = vec3(0);  // one lost sample must not blacken the sum
  float grey = dot(c, vec3(.3, .59, .11));
  result = vec4(c, grey * grey);  // the sum of squares tells how grainy a pixel still is
}
