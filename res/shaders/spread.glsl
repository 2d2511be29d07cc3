// Land that gives way to other land along a natural edge: the vertex alpha says how far the picture has spread here, and
// its own alpha, from a quarter on, where it comes first.
uniform sampler2D picture;
varying lowp vec4 color;
varying vec2 at;

void main() {
  vec4 pixel = texture2D(picture, at);
  float shown = clamp(8.0 * (color.a + 0.7 * pixel.a - 0.94) + 0.5, 0.0, 1.0);
  gl_FragColor = vec4(pixel.rgb / max(pixel.a, 0.1) * color.rgb / max(color.a, 0.004), 1.0) * shown;
}
