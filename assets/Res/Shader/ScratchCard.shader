/* {"name": "Kvrn/UI/ScratchCard", "queue": 3000,
    "properties": {"_MainTex": "white", "_Color": [1, 1, 1, 1],
                   "_ScratchPointNum": 0, "_AutoScratchPointNum": 0, "_ScratchAlpha": 1,
                   "_ScratchRadius": 40},
    "passes": [{"blend": "Alpha", "cull": "None", "depthWrite": false}]} */
// A picture that is gone along the scratches. Points and radius are in units of the world; each
// vector packs two points that lie beside each other.
uniform vec4 _Color;
uniform vec4 _MainTex_ST;
uniform sampler2D _MainTex;
uniform vec4 _ScratchPoints[20];
uniform vec4 _AutoScratchPoints[20];
uniform float _ScratchPointNum;
uniform float _AutoScratchPointNum;
uniform float _ScratchAlpha;
uniform float _ScratchRadius;
#ifdef VERTEX
out vec4 tint;
out vec2 uv;
out vec2 place;
void main() {
  tint = color * _Color;
  uv = uv0 * _MainTex_ST.xy + _MainTex_ST.zw;
  place = toWorld(position).xy;
  gl_Position = toClip(position);
}
#else
in vec4 tint;
in vec2 uv;
in vec2 place;

float distanceTo(vec4 pair) {
  if (pair.zw == vec2(0.0)) return distance(place, pair.xy);  // the second one is still to come
  vec2 way = pair.zw - pair.xy;
  float share = clamp(dot(place - pair.xy, way) / max(dot(way, way), 1e-6), 0.0, 1.0);
  return distance(place, pair.xy + way * share);
}

void main() {
  float nearest = 1e9;
  for (int i = 0; i < 20; ++i) {
    if (float(i) < _ScratchPointNum) nearest = min(nearest, distanceTo(_ScratchPoints[i]));
    if (float(i) < _AutoScratchPointNum) nearest = min(nearest, distanceTo(_AutoScratchPoints[i]));
  }
  result = texture(_MainTex, uv) * tint;
  result.a *= _ScratchAlpha * smoothstep(0.85, 1.0, nearest / _ScratchRadius);
}
#endif
