/* {"name": "Gallery/Level", "queue": 3000,
    "properties": {"_Color": [1, 1, 1, 1], "_Energy": 0},
    "passes": [{"blend": "Alpha", "cull": "None", "depthWrite": false}]} */
// Twelve lamps, lit from the left as far as the energy goes.
uniform vec4 _Color;
uniform float _Energy;
#ifdef VERTEX
out vec4 tint;
out vec2 place;
void main() {
  tint = color * _Color;
  place = uv0;
  gl_Position = toClip(position);
}
#else
in vec4 tint;
in vec2 place;
void main() {
  float lamp = place.x * 12.0;
  float lit = step((floor(lamp) + 0.5) / 12.0, _Energy);
  float shape = 1.0 - smoothstep(0.34, 0.38, abs(fract(lamp) - 0.5));
  result = vec4(tint.rgb, tint.a * shape * mix(0.2, 1.0, lit));
}
#endif
