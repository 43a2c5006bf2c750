const int BUN = 10, MEAT = 11, CHEESE = 12, LETTUCE = 13, TOMATO = 14;

void dish(vec3 p) {
  put(board(p, 1.62, 1.3), BOARD);
  p.y -= .12;
  float near = length(p - vec3(0, .75, 0)) - 1.35;
  if (near > .3) {
    put(near, BUN);
    return;
  }
  put(disc(p - vec3(0, .16, 0), 1., .15, .13), BUN);
  put(frill(p, 1.14, .37, 0.), LETTUCE);
  vec3 q = p - vec3(.1, .43, .12);
  put(disc(q, .92, .04, .025), TOMATO);
  put(lumpy(disc(p - vec3(0, .62, 0), 1.03, .14, .11), p, 5., .06), MEAT);
  q = p - vec3(0, .79, 0);
  q.xz = turn(.6) * q.xz;
  float l = length(q.xz);
  q.y += .42 * pow(max(l - .9, 0.), 1.3) + .0;
  put(box(q, vec3(.93, .028, .93), .025) * .7, CHEESE);
  put(frill(p, 1.08, .87, 2.), LETTUCE);
  q = p - vec3(0, .9, 0);
  float top = crown(q, 1.04, .68);
  put(top, BUN);
  if (top < .12) put(strewn(q - vec3(0, .08, 0), vec3(1.04, .605, 1.04), .145, .86, vec3(.048, .018, .03), .8), SEED);
}

float bump(vec3 p, int id) {
  if (id == MEAT) return .03 * fbm(p * 16.);
  if (id == BUN) return .004 * noise(p * 30.);
  if (id == LETTUCE) return .012 * noise(p * 14.);
  return 0.;
}

Look food(vec3 p, vec3 n, int id) {
  p.y -= .12;
  if (id == BUN) return crust(p, p.y > .8 ? (p.y - .95) / .6 : .28 - abs(p.y - .12) * .8);
  if (id == MEAT) return roast(p);
  if (id == CHEESE) return Look(hex(0xf7a81c), .28, .045, .06);
  if (id == TOMATO) return Look(mix(hex(0xc3210f), hex(0xe2583a), noise(p * 8.)), .18, .05, .04);
  return lettuce(p);
}
