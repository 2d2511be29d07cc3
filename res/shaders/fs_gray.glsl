// The picture in grey. Of the vertex colour only the opacity counts.
uniform sampler2D picture;
varying lowp vec4 color;
varying vec2 at;

void main() {
  vec4 pixel = texture2D(picture, at);
  float grey = dot(pixel.rgb, vec3(0.299, 0.587, 0.114));
  gl_FragColor = vec4(vec3(grey), pixel.a) * color.a;
}
