// 烤全羊: a whole lamb on the spit, over a pan of embers.
#define EYE vec3(0., 4., 8.6)
#define AIM vec3(0., .8, 0.)
#define SHARP .3
#define ROOM vec3(2.1, 2.2, 1.3)
const int LAMB = 10, BONE = 11, IRON = 12, COAL = 13, SILK = 14;

// A limb that tapers from radius ra to rb.
float limb(vec3 p, vec3 a, vec3 b, float ra, float rb) {
  float along = clamp(dot(p - a, b - a) / dot(b - a, b - a), 0., 1.);
  return length(p - mix(a, b, along)) - mix(ra, rb, along);
}

void lamb(vec3 p) {
  p.z = abs(p.z);
  float ribs = .016 * sin(p.x * 30. + p.y * 5.) * fall(.25, .5, abs(p.x - .05)) * fall(.15, .35, p.y);
  float d = ball(p - vec3(.05, 0, 0), vec3(.95, .43, .4)) - ribs;
  d = smin(d, limb(p, vec3(.78, .06, .16), vec3(.78, -.42, .42), .34, .12), .1);
  d = smin(d, limb(p, vec3(.78, -.42, .42), vec3(1.18, -.6, .45), .12, .06), .06);
  d = smin(d, limb(p, vec3(-.52, .04, .2), vec3(-.5, -.42, .42), .26, .1), .08);
  d = smin(d, limb(p, vec3(-.5, -.42, .42), vec3(-.9, -.58, .45), .1, .055), .06);
  d = smin(d, limb(p, vec3(-.6, .08, 0), vec3(-1.05, .42, 0), .27, .17), .1);
  d = smin(d, limb(p, vec3(-1.1, .48, 0), vec3(-1.45, .33, 0), .21, .11), .06);
  d = smin(d, limb(p, vec3(1.02, .2, 0), vec3(1.22, .16, 0), .1, .05), .06);
  put(lumpy(d, p, 4., .06) * .8, LAMB);
  put(rod(p, vec3(1.18, -.6, .45), vec3(1.38, -.66, .46), .045), BONE);
  put(rod(p, vec3(-.9, -.58, .45), vec3(-1.1, -.63, .46), .045), BONE);
  vec3 q = p - vec3(-1., .55, .2);
  float around = fract(atan(q.y, -q.x) / (2. * PI));  // the horn curls back from the brow and thins
  put((length(vec2(length(q.xy) - .19 + .07 * around, q.z - .1 * around)) - .075 + .05 * around) * .7, BONE);
  q = p - vec3(-.8, .23, 0);
  q.xy = turn(.65) * q.xy;
  put(disc(q.yxz, .285, .06, .03), SILK);
}

void dish(vec3 p) {
  put(tray(p * vec3(1., 1., 1.3)) / 1.3, IRON);
  float pan = box(p, vec3(1.58, .4, .88), .05);
  for (int i = 1; i < 3; i++) put(max(diced(p, Heap(1.9, .16, .04), float(i), 1., vec3(.13, .09, .11), .05), pan), COAL);
  put(box(p - vec3(0, .1, 0), vec3(1.55, .04, .85), .03), COAL);
  vec3 post = vec3(abs(p.x) - 1.62, p.y, abs(p.z));
  put(min(rod(post, vec3(0), vec3(0, 1.1, 0), .04), rod(post, vec3(0, 1.1, 0), vec3(0, 1.4, .14), .035)), IRON);
  put(rod(p, vec3(-1.85, 1.22, 0), vec3(1.85, 1.22, 0), .035), METAL);
  p -= vec3(.08, 1.22, 0);
  float near = box(p, vec3(1.65, .85, .65), .2);
  if (near > .15) put(near, LAMB);
  else lamb(p);
}

float bump(vec3 p, int id) { return id == LAMB || id == COAL ? .025 * fbm(p * 12.) : 0.; }

Look food(vec3 p, vec3 n, int id) {
  if (id == BONE) return bareBone(p);
  if (id == IRON) return Look(hex(0x2a2624), .45, .05, 0.);
  if (id == SILK) return Look(hex(0xc4160e), .4, .04, 0.);
  if (id == COAL) {
    float glow = fall(.12, .24, p.y + .2 * (fbm(p * 6.) - .5));
    return Look(mix(hex(0x38302c), hex(0xff4a10) * 1.7, glow), .9, .02, 0.);
  }
  vec3 skin = mix(hex(0x6c280c), hex(0xb8621e), fbm(p * 4.));
  return Look(spiced(mix(skin, hex(0x30130a), .7 * smoothstep(.52, .75, fbm(p * 3. + 3.))), p, .25), .24, .055, 0.);
}
