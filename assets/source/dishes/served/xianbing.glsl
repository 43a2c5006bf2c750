// 馅饼: pan-fried pies, one cut open on its beef and spring onion.
const int DOUGH = 10, FILLING = 11;

float pie(vec3 p) { return smin(disc(p, .86, .13, .13), ball(p, vec3(.8, .2, .8)), .06) - .035 * (noise(p * 3.5) - .5); }

// The pie nearest to p in its own coordinates; the halves are cut at z = 0.
vec3 nearest(vec3 p, out float d, out bool halved) {
  vec3 a = p - vec3(-.45, .27, -.2), b = p - vec3(.5, .45, -.25);
  vec3 c = p - vec3(-.1, .36, 1.08), e = p - vec3(.1, .72, .84);
  b.xy = turn(-.25) * b.xy;
  c.xz = turn(.1) * c.xz;
  c.yz = turn(-.12) * c.yz;
  e.xz = turn(-.2) * e.xz;
  e.yz = turn(-.25) * e.yz;
  vec3[4] at = vec3[](a, b, c, e);
  vec3 found = a;
  d = 1e3;
  for (int i = 0; i < 4; i++) {
    float whole = length(at[i]) > 1.2 ? length(at[i]) - .95 : pie(at[i]);
    float here = i < 2 ? whole : smax(whole, at[i].z, .02);
    if (here > d) continue;
    d = here;
    found = at[i];
    halved = i > 1;
  }
  return found;
}

void dish(vec3 p) {
  put(plate(p, 1.62), GLAZE);
  float d;
  bool halved;
  vec3 q = nearest(p, d, halved);
  put(d * .9, DOUGH);
  if (halved && d < .2) put(smax(pie(q) + .045, q.z - .09 * noise(p * 13.), .03) * .7, FILLING);
}

float bump(vec3 p, int id) { return id == FILLING ? .03 * noise(p * 26.) : id == DOUGH ? .018 * fbm(p * 9.) : 0.; }

Look food(vec3 p, vec3 n, int id) {
  if (id == FILLING) {
    Look meat = braised(p);
    meat.color = mix(meat.color * 1.3, hex(0x6fa334), smoothstep(.7, .76, noise(p * 15.)));
    return meat;
  }
  float d;
  bool halved;
  vec3 q = nearest(p, d, halved);
  float pan = fall(.6, .92, length(q.xz)) * smoothstep(.06, .13, abs(q.y)) * (.1 + 1.3 * fbm(p * 6.));
  vec3 c = mix(hex(0xdcb87c), hex(0xc07c30), smoothstep(.1, .55, pan));
  return Look(mix(c, hex(0x7c3f14), smoothstep(.6, 1., pan)), .3, .045, .03);
}
