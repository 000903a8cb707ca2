/* {"name": "Kvrn/UI/Hollow", "queue": 3000,
    "properties": {"_MainTex": "white", "_Color": [1, 1, 1, 1],
                   "_HollowedCurvePower": 0, "_HollowedScale": 0, "_HollowedPosSize": [0, 0, 1, 1]},
    "passes": [{"blend": "Alpha", "cull": "None", "depthWrite": false}]} */
// Darkens everything but a hole: its middle and size are in units of the world, the power makes it
// round (2) or square (24), and the scale of 1 closes it.
uniform vec4 _Color, _MainTex_ST, _HollowedPosSize;
uniform sampler2D _MainTex;
uniform float _HollowedCurvePower, _HollowedScale;
#ifdef VERTEX
out vec4 tint;
out vec2 uv, place;
void main() {
  tint = color * _Color;
  uv = uv0 * _MainTex_ST.xy + _MainTex_ST.zw;
  place = toWorld(position).xy;
  gl_Position = toClip(position);
}
#else
in vec4 tint;
in vec2 uv, place;
void main() {
  vec2 way = abs(place - _HollowedPosSize.xy) / max(_HollowedPosSize.zw * 0.5, 1e-6);
  vec2 parts = pow(max(way, 1e-6), vec2(_HollowedCurvePower));
  float distance = parts.x + parts.y;
  // Soft by a pixel.
  float outside = smoothstep(1.0 - fwidth(distance), 1.0, distance);
  result = texture(_MainTex, uv) * tint;
  result.a *= max(outside, _HollowedScale);
}
#endif
