/* {"name": "Card/Outline", "queue": 2999, "properties": {"_OutlineColor": [0, 0, 0, 0.2]},
    "passes": [{"blend": "Alpha", "cull": "None", "depthWrite": false}]} */
// A soft shadow around the card, on the sheet that is larger than it.
uniform vec4 _OutlineColor;
#ifdef VERTEX
out vec2 uv;
void main() {
  uv = uv0;
  gl_Position = toClip(position);
}
#else
in vec2 uv;
const vec2 size = vec2(1.0, 1.4);
const float margin = 0.16, corner = 0.075;
void main() {
  vec2 place = abs(uv - 0.5) * size * (1.0 + margin);
  float outside = length(max(place - size / 2.0 + corner, 0.0)) - corner;
  result = _OutlineColor;
  result.a *= 2.0 * pow(1.0 - clamp(outside / 0.08, 0.0, 1.0), 2.0);
}
#endif
