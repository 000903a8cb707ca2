/* {"name": "Cloth", "queue": 2000, "properties": {"_Color": [1, 1, 1, 1]}} */
uniform vec4 _Color;
#ifdef VERTEX
out vec2 place;
void main() {
  place = toWorld(position).xz;
  gl_Position = toClip(position);
}
#else
in vec2 place;
// The middle of the light, and of the circle to which cards are played.
const vec2 middle = vec2(0.0, 0.47);
void main() {
  vec2 aside = place - middle;
  float square = dot(aside, aside);
  float light = 1.0 / (1.0 + square / 2.4);
  float line = clamp(2.4 - abs(square - 0.34) * 115.0, 0.0, 1.0);
  // A little grain keeps the soft light free of steps.
  float grain = fract(52.98 * fract(dot(gl_FragCoord.xy, vec2(0.0671, 0.00584)))) - 0.5;
  result = vec4(_Color.rgb * (0.3 + 0.7 * light + 0.12 * line) + grain * 0.015, 1.0);
}
#endif
