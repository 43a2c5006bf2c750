// Iced milk in a tall glass.
#define EYE vec3(0., 4.2, 7.8)
#define AIM vec3(0., .95, 0.)
#define ROOM vec3(1.2, 2.6, 1.2)
#define SHARP .5
const int MILK = 10, ICE = 11;

void dish(vec3 p) {
  float l = length(p.xz), r = .64 + .1 * p.y;
  // Where milk touches the glass the two are one glossy surface; bare glass is only above it and in the foot.
  put(smax(l - r, abs(p.y - .9) - .76, .03) * .95, MILK);
  if (!clearGlass) {
    float wall = smax(abs(l - r) - .02, abs(p.y - 1.88) - .24, .03);
    put(min(wall, disc(p - vec3(0, .075, 0), .645, .07, .04)) * .95, GLASS);
  }
  for (int i = 0; i < 5; i++) {
    float k = float(i);
    vec3 q = p - vec3(.36 * cos(k * 1.26 + .6), 1.7 + .07 * sin(k * 3.), .36 * sin(k * 1.26 + .6));
    q.xz = turn(k * 1.1 + .4) * q.xz;
    q.xy = turn(.35 + k * .4) * q.xy;
    put(box(q, vec3(.2), .05), ICE);
  }
}

// Drops of dew on the cold side.
float dew(vec3 p) {
  vec2 q = vec2(atan(p.z, p.x) * .75, p.y) / .16, cell = floor(q);
  vec3 h = hash3(cell + 30.);
  q -= cell + .5 + (h.xy - .5) * .5;
  return sqrt(max(0., 1. - dot(q, q) / (.01 + .09 * h.z))) * step(h.z, .45);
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
