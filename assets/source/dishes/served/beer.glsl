// Cloudy wheat beer in a mug, under a head of foam.
#define EYE vec3(0., 4., 7.9)
#define AIM vec3(.15, 1.05, 0.)
#define ROOM vec3(1.6, 2.6, 1.2)
#define SHARP .5
const int BEER = 10, FOAM = 11, HANDLE = 12;

void dish(vec3 p) {
  tumbler(p, .74, .02, BEER);
  float head = smin(disc(p - vec3(0, 1.86, 0), .8, .24, .05), ball(p - vec3(0, 2.1, 0), vec3(.86, .24, .86)), .08);
  head = smin(head, rod(p, vec3(-.36, 2., .7), vec3(-.35, 1.35, .67), .075), .12);
  put(lumpy(head, p, 4., .13 * smoothstep(1.9, 2.1, p.y)) * .85, FOAM);
  vec3 q = p - vec3(.8, 1.05, 0);
  float loop = length(max(abs(q.xy) - vec2(.22, .24), 0.)) - .3;
  put(max(length(vec2(loop, q.z)) - .095, .75 - length(p.xz)), HANDLE);
}

float bump(vec3 p, int id) {
  if (id == BEER) return .012 * dew(p) + .022 * abs(sin(atan(p.z, p.x) * 6.)) * fall(1.3, 1.45, p.y);
  return id == FOAM ? .008 * noise(p * 35.) : 0.;
}

Look food(vec3 p, vec3 n, int id) {
  if (id == FOAM) return Look(hex(0xfaf2e0), .7, .03, .08);
  // Thick glass: the table's colour through it, and bright edges.
  float through = smoothstep(.35, .95, dot(n, normalize(EYE)));
  if (id == HANDLE) return Look(mix(hex(0xe6e2d8), hex(0x8f7058), through), .07, .12, 0.);
  Look beer = backlit(p, 0xc47c10, 0xf5bc34);
  beer.color = mix(beer.color, hex(0xfff0b8), .7 * grains(p, .07, .22, .3).x);
  return beer;
}
