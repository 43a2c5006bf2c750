// Iced milk in a tall glass.
#define EYE vec3(0., 4.2, 7.8)
#define AIM vec3(0., .95, 0.)
#define ROOM vec3(1.2, 2.6, 1.2)
#define SHARP .5
const int MILK = 10, ICE = 11;

void dish(vec3 p) {
  tumbler(p, .64, .1, MILK);
  for (int i = 0; i < 5; i++) {
    float k = float(i);
    vec3 q = p - vec3(.36 * cos(k * 1.26 + .6), 1.7 + .07 * sin(k * 3.), .36 * sin(k * 1.26 + .6));
    q.xz = turn(k * 1.1 + .4) * q.xz;
    q.xy = turn(.35 + k * .4) * q.xy;
    put(box(q, vec3(.2), .05), ICE);
  }
}

float bump(vec3 p, int id) {
  if (id == MILK && p.y < 1.6) return .016 * dew(p);
  if (id == ICE) return .015 * noise(p * 7.);
  return 0.;
}

Look food(vec3 p, vec3 n, int id) {
  if (id == ICE) return Look(mix(hex(0x9dbfca), hex(0xe6f3f6), smoothstep(.3, .7, noise(p * 7.))), .07, .08, .05);
  if (p.y > 1.6) return Look(hex(0xf8f3e8), .25, .04, .06);
  return Look(hex(0xfffaf0) * 1.22, .1, .045, .1);  // the window behind shines through
}
