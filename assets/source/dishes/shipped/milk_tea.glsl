// Salted milk tea in a bowl, with roasted millet and a piece of butter.
// steam 1
#define ROOM vec3(1.75, 1.5, 1.75)
const int TEA = 10, MILLET = 11, BUTTER = 12;

void dish(vec3 p) {
  put(bowl(p, 1.4, .9), GLAZE);
  put(poured(p, 1.4, .9, .8), TEA);
  vec3 q = p - vec3(-.2, .8, .12);
  float heap = .1 * exp(-3.2 * dot(q.xz, q.xz));
  for (int i = 0; i < 2; i++) {
    float size = .088;
    vec2 at = q.xz + float(i) * size * .5, cell = floor(at / size);
    vec3 h = hash3(cell + float(i) * 50.);
    vec2 c = (cell + .5 + (h.xy - .5) * .5) * size - float(i) * size * .5;
    float there = fall(.15, .78, length(c) + .3 * (noise(vec3(c * 4., 1.)) - .5));
    vec3 g = q - vec3(c.x, heap + .01 * h.z, c.y);
    float edge = .5 * size - max(abs(at.x - (cell.x + .5) * size), abs(at.y - (cell.y + .5) * size)) + .02;
    if (h.z < there) put(min(ball(g, vec3(.04, .029, .033)), edge), MILLET);
    else put(max(edge, abs(q.y) - .2), MILLET);
  }
  put(smax(ball(q + vec3(0, .03, 0), vec3(.5, .1, .5)), -q.y - .02, .02), MILLET);
  q = p - vec3(.55, .82, -.2);
  q.xz = turn(.5) * q.xz;
  put(box(q, vec3(.17, .07, .13), .04), BUTTER);
}

float bump(vec3 p, int id) {
  return id == TEA ? .004 * noise(p * 5.) : 0.;
}

Look food(vec3 p, vec3 n, int id) {
  if (id == MILLET) return Look(mix(hex(0xd9a659), hex(0x8f5a26), hash(floor(p / .07))), .6, .035, 0.);
  if (id == BUTTER) return Look(hex(0xf4d583), .2, .045, .08);
  float swirl = fbm(vec3(p.xz * 2. + 1.5 * fbm(vec3(p.xz * 1.5, 1.)), 3.));
  float melt = fall(.2, .34, length(p.xz - vec2(.55, -.2)) + .1 * noise(p * 6.));
  vec3 tea = mix(hex(0x9d6f50), hex(0xc59b7b), swirl);
  return Look(mix(tea, hex(0xe8b766), melt * .6), .1, .04, .05);
}
