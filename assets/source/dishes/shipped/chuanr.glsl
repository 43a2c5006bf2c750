// 羊肉串: five skewers of lamb with cumin and chilli, lean and fat in turn.
#define ROOM vec3(2.3, 1., 1.75)
const int LAMB = 10, FAT = 11;

// The piece of meat nearest to p: its own coordinates, and which it is.
vec3 piece(vec3 p, out vec2 id) {
  p.xz = turn(.42) * p.xz;
  id.y = clamp(floor(p.z / .47 + .5), -2., 2.);
  p.z -= id.y * .47;
  p.x += .09 * sin(id.y * 4.);
  id.x = clamp(floor(p.x / .335 + .5), -3., 3.);
  return p - vec3(id.x * .335, .36 + .02 * sin(id.y * 9.), 0);
}

void dish(vec3 p) {
  put(tray(p), GLAZE);
  vec2 id;
  vec3 q = piece(p, id);
  vec3 stick = vec3(q.x + id.x * .335, q.yz);
  put(rod(stick, vec3(-1.95, 0, 0), vec3(1.42, 0, 0), .02), METAL);
  vec3 h = hash3(id + 3.);
  q.yz = turn(h.x * 6.) * q.yz;
  q.xz = turn((h.y - .5) * .5) * q.xz;
  vec3 size = vec3(.158, .17 + .04 * h.y, .18 + .04 * h.z) * (h.z > .78 ? .88 : 1.);
  put(lumpy(box(q, size, .08), p, 6., .1) * .8, h.z > .78 ? FAT : LAMB);
}

float bump(vec3 p, int id) {
  if (id == LAMB || id == FAT) return .022 * fbm(p * 17.) + .012 * grains(p, .07, .33, .45).x;
  return 0.;
}

Look food(vec3 p, vec3 n, int id) {
  float c = fbm(p * 7.), burnt = smoothstep(.44, .7, fbm(p * 4.5 + 3.) + .1 * n.y);
  vec3 meat = id == FAT ? mix(hex(0xcf9050), hex(0x84441c), c) : mix(hex(0x6b2c13), hex(0xa85a2c), c);
  meat = mix(meat, hex(0x2a120a), burnt * (id == FAT ? .7 : .8));
  return Look(spiced(meat, p, .45), id == FAT ? .2 : .27, .05, id == FAT ? .04 : .01);
}
