/* {"name": "Kvrn/UI/Dissolving", "queue": 3000,
    "properties": {"_MainTex": "white", "_Color": [1, 1, 1, 1],
                   "_Clip": 0, "_RampColor": [1, 1, 1, 1]},
    "passes": [{"blend": "Alpha", "cull": "None", "depthWrite": false}]} */
// A picture that falls to pieces, from 0 to 1. The edges of the holes glow.
uniform vec4 _Color;
uniform vec4 _MainTex_ST;
uniform sampler2D _MainTex;
uniform float _Clip;
uniform vec4 _RampColor;
#ifdef VERTEX
out vec4 tint;
out vec2 uv;
void main() {
  tint = color * _Color;
  uv = uv0 * _MainTex_ST.xy + _MainTex_ST.zw;
  gl_Position = toClip(position);
}
#else
in vec4 tint;
in vec2 uv;
float grain(vec2 cell) { return fract(sin(dot(cell, vec2(12.9898, 78.233))) * 43758.5453); }
float clouds(vec2 place) {
  vec2 cell = floor(place), share = smoothstep(0.0, 1.0, fract(place));
  return mix(mix(grain(cell), grain(cell + vec2(1, 0)), share.x),
             mix(grain(cell + vec2(0, 1)), grain(cell + vec2(1, 1)), share.x), share.y);
}
void main() {
  result = texture(_MainTex, uv) * tint;
  const float edge = 0.08;
  float left = 0.7 * clouds(uv * 9.0) + 0.3 * clouds(uv * 27.0) + edge - _Clip * (1.0 + edge);
  result.rgb = mix(result.rgb, _RampColor.rgb, step(left, edge) * step(0.001, _Clip));
  result.a *= step(0.0, left);
}
#endif
