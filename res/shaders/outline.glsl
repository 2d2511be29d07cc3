// A red outline around the picture, which grows and shrinks.
uniform sampler2D picture;
uniform vec4 area;  // the picture's place on its texture: left, top, right, bottom
uniform float time;  // seconds
varying lowp vec4 color;
varying vec2 at;

const vec2 size = vec2(215.0, 299.0);  // what the outline's width is measured by

float alphaAt(vec2 place) {
  if (place != clamp(place, 0.0, 1.0)) return 0.0;  // a neighbour on the texture
  return texture2D(picture, mix(area.xy, area.zw, place)).a;
}

void main() {
  vec2 place = (at - area.xy) / (area.zw - area.xy);
  vec4 pixel = texture2D(picture, at);
  if (pixel.a < 0.5) {
    float width = 10.0 * sin(2.0 * time);
    bool near = false;
    for (int i = 0; i < 12; i++) {
      float angle = radians(30.0 * float(i));
      near = near || alphaAt(place + width * vec2(cos(angle), sin(angle)) / size) >= 0.01;
    }
    if (near) {
      vec2 middle = place - 0.5;
      pixel = vec4(abs(sin(width / 10.0)), 0.0, 0.0, pow(dot(middle, middle), 4.0));
    }
  }
  gl_FragColor = pixel * color;
}
