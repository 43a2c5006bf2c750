// From summed light to a picture: exposure, a gentle film curve, steam and a soft dark edge.

uniform vec2 size;
uniform sampler2D film;
uniform float steam;
uniform float passes;
out vec4 result;

vec3 curve(vec3 x) { return clamp((x * (2.51 * x + .03)) / (x * (2.43 * x + .59) + .14), 0., 1.); }

vec4 pixel(ivec2 at) {  // colour, and the variance of its grey
  vec4 c = texelFetch(film, clamp(at, ivec2(0), ivec2(size) - 1), 0) / passes;
  float grey = dot(c.rgb, vec3(.3, .59, .11));
  return vec4(c.rgb, max(c.a - grey * grey, 0.) / passes);
}

// Averages a pixel with those neighbours that differ from it by no more than their grain.
vec3 clean(ivec2 at) {
  float grain = 0.;
  vec3 here = vec3(0);
  for (int i = 0; i < 9; i++) {
    vec4 c = pixel(at + ivec2(i % 3 - 1, i / 3 - 1));
    grain += c.a / 9.;
    here += c.rgb * (i == 4 ? .28 : .09);
  }
  vec3 sum = vec3(0);
  float weight = 0.;
  for (int y = -4; y <= 4; y++) {
    for (int x = -4; x <= 4; x++) {
      vec4 c = pixel(at + ivec2(x, y));
      vec3 d = c.rgb - here;
      float w = exp(-dot(d, d) / (3. * grain + .5 * c.a + 1e-5) - float(x * x + y * y) / 14.);
      sum += w * c.rgb;
      weight += w;
    }
  }
  return sum / weight;
}

void main() {
  vec3 c = clean(ivec2(gl_FragCoord.xy));
  vec2 uv = gl_FragCoord.xy / size;
  for (int i = 0; i < 4; i++) {
    float k = float(i), rise = (uv.y - .56) / .42;
    float x = .5 + (k - 1.5) * .075 + .03 * sin(uv.y * 10. + k * 2.3) + .09 * (noise(vec3(uv.y * 5., k * 9., 1.)) - .5);
    float wide = mix(.012, .06, clamp(rise, 0., 1.)) * (.7 + .6 * noise(vec3(uv.y * 7., k, 5.)));
    float thick = smoothstep(0., .3, rise) * (1. - smoothstep(.45, 1., rise)) * (.45 + fbm(vec3(uv * 9., k)));
    c += steam * .22 * thick * exp(-pow((uv.x - x) / wide, 2.)) * vec3(1., .97, .92);
  }
  c *= 1. - .3 * pow(length(uv - .5) * 1.35, 3.);
  c = curve(c * .76);
  c = mix(vec3(dot(c, vec3(.3, .59, .11))), c, 1.02);
  result = vec4(pow(clamp(c, 0., 1.), vec3(1. / 2.2)), 1.);
}
