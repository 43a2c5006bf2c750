// 拉丝饼: two flaky pancakes, a quarter of the upper one pulled away.
const int BING = 10;

void dish(vec3 p) {
  put(plate(p, 1.62), CERAMIC);
  if (p.y > 1.1) {
    put(p.y - .95, BING);
    return;
  }
  put(coil(p - vec3(.03, .24, 0), 1.2, .11) * .8, BING);
  vec3 q = p - vec3(-.04, .5, -.03);
  q.xz = turn(.5) * q.xz;
  float whole = coil(q, 1.16, .12);
  float cut = max(q.x, q.z);  // the quarter with x > 0 and z > 0
  float wedge = min(q.x, q.z);
  put(smax(whole, wedge, .03) * .8, BING);
  q -= vec3(.27, .1, .22);
  q.xy = turn(-.12) * q.xy;
  put(smax(coil(q, 1.16, .12), -min(q.x, q.z), .03) * .8, BING);
}

float bump(vec3 p, int id) {
  if (id == BING) return flakes(p);
  return 0.;
}

Look food(vec3 p, vec3 n, int id) {
  Look l = fried(p, n.y);
  float layers = .5 + .5 * sin(p.y * 95. + 3. * noise(p * 5.));
  float side = fall(.2, .55, n.y);
  l.color = mix(l.color, mix(hex(0xe9c27c), hex(0xfff0cd), layers), side * .75);
  return l;
}
