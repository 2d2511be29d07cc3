// The picture in its own colours, times the vertex colour.
uniform sampler2D picture;
varying lowp vec4 color;
varying vec2 at;

void main() { gl_FragColor = texture2D(picture, at) * color; }
