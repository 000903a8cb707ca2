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
const vec2 middle = vec2(0.0, 1.0);
void main() {
  float away = distance(place, middle);
  float light = 0.34 + 0.66 * exp(-away * away / 14.0);
  float line = smoothstep(0.035, 0.02, abs(away - 1.25));
  // A little grain keeps the soft light free of steps.
  float grain = fract(sin(dot(gl_FragCoord.xy, vec2(12.9898, 78.233))) * 43758.5453) - 0.5;
  result = vec4(_Color.rgb * (light + 0.12 * line) + grain * 0.015, 1.0);
}
#endif
