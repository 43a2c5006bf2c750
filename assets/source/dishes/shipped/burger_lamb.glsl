// Sliced roast lamb, red onion and coriander in a bun.
const int BUN = 10, LAMB = 11, ONION = 12, LETTUCE = 13, SAUCE = 14;

// Thin slices, folded and heaped.
float slices(vec3 p) {
  float d = abs(p.y - .68) - .42;
  if (d > .15) return d;
  d = 1e3;
  for (int i = 0; i < 13; i++) {
    float k = float(i), a = k * 2.4;
    vec3 h = hash3(vec2(k, 5.));
    float r = .35 + .5 * sqrt(fract(k * .618));
    vec3 q = p - vec3(cos(a) * r, .56 + .24 * h.x, sin(a) * r);
    q.xz = turn(a + h.y) * q.xz;
    q.xy = turn((h.z - .5) * .9) * q.xy;
    q.y += .12 * sin(q.x * 7. + h.x * 6.) + .05 * sin(q.z * 9.);
    d = min(d, box(q, vec3(.36, .035, .3), .034));
  }
  return d * .65;
}

void dish(vec3 p) {
  put(board(p, 1.62, 1.3), BOARD);
  p.y -= .12;
  float near = length(p - vec3(0, .75, 0)) - 1.4;
  if (near > .3) {
    put(near, BUN);
    return;
  }
  put(disc(p - vec3(0, .16, 0), 1., .15, .13), BUN);
  put(frill(p, 1.12, .38, 4.), LETTUCE);
  put(disc(p - vec3(0, .55, 0), .86, .17, .1), LAMB);
  put(slices(p), LAMB);
  vec3 q = p - vec3(.08, .89, .1);
  q.y += .03 * sin(q.x * 5.);
  put(min(torus(q, .95, .035), torus(q - vec3(-.2, .03, .12), .78, .032)), ONION);
  float top = crown(p - vec3(0, .93, 0), 1.03, .66);
  put(top, BUN);
  if (top < .12) put(strewn(p - vec3(0, 1.01, 0), vec3(1.03, .585, 1.03), .12, .84, vec3(.042, .016, .026), .85), SEED);
}

float bump(vec3 p, int id) {
  if (id == LAMB) return .02 * fbm(p * vec3(22., 12., 8.));
  if (id == LETTUCE) return .012 * noise(p * 14.);
  return id == BUN ? .003 * noise(p * 30.) : 0.;
}

Look food(vec3 p, vec3 n, int id) {
  p.y -= .12;
  if (id == BUN) return crust(p + 2., p.y > .8 ? (p.y - .9) / .55 : .28 - abs(p.y - .12) * .8);
  if (id == LAMB) {
    float c = fbm(p * 5.);
    vec3 meat = mix(hex(0x5c2a15), hex(0xc07a48), smoothstep(.25, .7, c));
    meat = mix(meat, hex(0xeccb96), smoothstep(.63, .72, fbm(p * vec3(4., 9., 3.) + 7.)) * .7);
    vec2 spice = grains(p, .07, .34, .3);
    return Look(mix(meat, spice.y > .5 ? hex(0xa3200c) : hex(0x6b4a1c), spice.x), .28, .05, .015);
  }
  if (id == ONION) return Look(mix(hex(0x8c2a63), hex(0xf0d3e0), smoothstep(.15, .95, n.y + .3 * noise(p * 7.))), .22, .045, .04);
  return lettuce(p);
}
