// Places a corner of a picture, and tints its colour.
uniform mat4 projection;
uniform vec3 tint;
attribute vec2 position;
attribute vec2 texturePosition;
attribute vec4 vertexColor;
varying lowp vec4 color;
varying vec2 at;

void main() {
  gl_Position = projection * vec4(position, 0.0, 1.0);
  color = vec4(vertexColor.rgb * tint, vertexColor.a);
  at = texturePosition;
}
