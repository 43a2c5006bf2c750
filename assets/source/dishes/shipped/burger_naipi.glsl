// 奶皮堡: beef under three sheets of 奶皮 (the thick skin of slowly boiled milk).
const int BUN = 10, MEAT = 11, SKIN = 12, LETTUCE = 13;

// One soft, wavy sheet; lower ones reach out further.
float sheet(vec3 p, float y, float reach, float phase) {
  float a = atan(p.z, p.x), l = length(p.xz), rim = smoothstep(.6, 1.1, l);
  float wave = rim * (.055 * sin(a * 8. + phase) + .025 * sin(a * 13. + phase * 2.)) - .5 * pow(max(l - .92, 0.), 1.3);
  vec2 d = vec2(l - reach - .05 * sin(a * 3. + phase), abs(p.y - y - wave) - .036) + .034;
  return (min(max(d.x, d.y), 0.) + length(max(d, 0.)) - .034) * .6;
}

void dish(vec3 p) {
  put(board(p, 1.62, 1.3), BOARD);
  p.y -= .12;
  float near = length(p - vec3(0, .75, 0)) - 1.35;
  if (near > .3) {
    put(near, BUN);
    return;
  }
  put(disc(p - vec3(0, .16, 0), 1., .15, .13), BUN);
  put(frill(p, 1.12, .37, 1.), LETTUCE);
  put(lumpy(disc(p - vec3(0, .56, 0), 1.09, .17, .13), p, 5., .06), MEAT);
  put(sheet(p, .79, 1.16, 0.), SKIN);
  put(sheet(p, .87, 1.1, 2.), SKIN);
  put(sheet(p, .95, 1.06, 4.4), SKIN);
  float top = crown(p - vec3(0, .97, 0), 1.03, .68);
  put(top, BUN);
  if (top < .12) put(strewn(p - vec3(0, 1.05, 0), vec3(1.03, .605, 1.03), .17, .6, vec3(.046, .017, .029), .75), SEED);
}

float bump(vec3 p, int id) {
  if (id == MEAT) return .03 * fbm(p * 16.);
  if (id == SKIN) return .012 * noise(p * 11.) + .006 * noise(p * 30.);
  if (id == LETTUCE) return .012 * noise(p * 14.);
  return id == BUN ? .003 * noise(p * 30.) : 0.;
}

Look food(vec3 p, vec3 n, int id) {
  p.y -= .12;
  if (id == BUN) return crust(p, p.y > .8 ? (p.y - .98) / .6 : .28 - abs(p.y - .12) * .8);
  if (id == MEAT) return roast(p);
  if (id == SKIN) return Look(mix(hex(0xfaeccb), hex(0xf0cf8c), smoothstep(.4, .75, fbm(p * 7.))), .24, .045, .07);
  return lettuce(p);
}
