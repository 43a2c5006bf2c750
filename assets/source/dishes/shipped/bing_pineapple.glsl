// A flaky pancake with grilled pineapple and honey.
const int BING = 10, FRUIT = 11;

// The ring of pineapple nearest to p, in its own coordinates.
vec3 nearest(vec3 p, out float d) {
  d = 1e3;
  vec3 found = p;
  for (int i = 0; i < 5; i++) {
    float k = float(i), a = k * 1.5708 + .35;
    vec3 q = p - (i == 4 ? vec3(.02, .66, .05) : vec3(cos(a) * .67, .5 + .03 * sin(k * 5.), sin(a) * .67));
    q *= .84;  // a little larger than drawn
    q.xz = turn(a + k) * q.xz;
    q.xy = turn(i == 4 ? .1 : .1 * sin(k * 4. + 1.)) * q.xy;
    float l = length(q.xz);
    vec2 e = vec2(abs(l - .285) - .175, abs(q.y) - .075) + .045;
    float e_ = min(max(e.x, e.y), 0.) + length(max(e, 0.)) - .045 + .014 * abs(sin(atan(q.z, q.x) * 10.)) * smoothstep(.3, .46, l);
    if (e_ < d) {
      d = e_;
      found = q;
    }
  }
  return found;
}

void dish(vec3 p) {
  put(plate(p, 1.62), CERAMIC);
  if (p.y > 1.1) {
    put(p.y - .95, BING);
    return;
  }
  put(coil(p - vec3(0, .27, 0), 1.26, .13) * .8, BING);
  float d;
  nearest(p, d);
  put(d, FRUIT);
  put(leaf(p, vec3(.16, .87, .1), .5, .27), HERB);
  put(leaf(p, vec3(-.16, .87, .02), -.3, .25), HERB);
  put(leaf(p, vec3(.04, .88, -.18), 1.5, .22), HERB);
}

float bump(vec3 p, int id) {
  if (id == BING) return flakes(p);
  if (id != FRUIT) return 0.;
  float d;
  vec3 q = nearest(p, d);
  return .03 * noise(vec3(atan(q.z, q.x) * 14., length(q.xz) * 5., q.y * 4.));
}

Look food(vec3 p, vec3 n, int id) {
  if (id == BING) return fried(p, n.y);
  float d;
  vec3 q = nearest(p, d);
  float l = length(q.xz), fibre = noise(vec3(atan(q.z, q.x) * 14., l * 5., q.y * 4.));
  vec3 c = mix(hex(0xf3c548), hex(0xcf7d14), smoothstep(.2, .8, fibre) * .75 + .2 * smoothstep(.3, .46, l));
  float grill = smoothstep(.55, .9, sin(q.x * 21.)) * smoothstep(.02, .06, q.y) * smoothstep(.25, .5, noise(q * 8.));
  float edge = smoothstep(.4, .47, l) * smoothstep(.3, .7, noise(q * 7.));
  return Look(mix(c, hex(0x8a3f0c), max(grill * .85, edge * .6)), .26, .05, .03);
}
