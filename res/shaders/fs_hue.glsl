// The picture with its hues turned, brightness and saturation kept.
uniform sampler2D picture;
uniform float hueAdjust;  // radians
varying lowp vec4 color;
varying vec2 at;

void main() {
  vec4 pixel = texture2D(picture, at);
  float y = dot(pixel.rgb, vec3(0.299, 0.587, 0.114));
  float i = dot(pixel.rgb, vec3(0.595716, -0.274453, -0.321263));
  float q = dot(pixel.rgb, vec3(0.211456, -0.522591, 0.31135));
  float chroma = sqrt(i * i + q * q);
  float hue = (chroma > 0.0 ? atan(q, i) : 0.0) - hueAdjust;
  i = chroma * cos(hue);
  q = chroma * sin(hue);
  vec3 turned = vec3(y + 0.9563 * i + 0.6210 * q, y - 0.2721 * i - 0.6474 * q, y - 1.1070 * i + 1.7046 * q);
  gl_FragColor = vec4(clamp(turned, 0.0, pixel.a), pixel.a) * color;
}
