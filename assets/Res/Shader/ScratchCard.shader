/* {"name": "Kvrn/UI/ScratchCard", "queue": 3000,
    "properties": {"_MainTex": "white", "_Color": [1, 1, 1, 1],
                   "_ScratchPointNum": 0, "_AutoScratchPointNum": 0, "_ScratchAlpha": 1,
                   "_ScratchRadius": 40},
    "passes": [{"blend": "Alpha", "cull": "None", "depthWrite": false}]} */
// A picture that is gone along the scratches. Points and radius are in units of the world; each
// vector packs two points of a stroke, and (0, 0) is one that is still to come.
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

// From the way between two points. Far ones belong to different strokes: only the second counts.
float distanceTo(vec2 from, vec2 to) {
  vec2 way = to - from;
  float back = clamp(dot(to - place, way) / max(dot(way, way), 1e-6), 0.0, 1.0);
  return distance(place, to - way * (length(way) < 5.0 * _ScratchRadius ? back : 0.0));
}
float distanceTo(vec2 before, vec4 pair) {
  float first = distanceTo(before, pair.xy);
  return pair.zw == vec2(0.0) ? first : min(first, distanceTo(pair.xy, pair.zw));
}

void main() {
  float nearest = 1e9;
  vec2 before = _ScratchPoints[0].xy, autoBefore = _AutoScratchPoints[0].xy;
  for (int i = 0; i < 20; ++i) {
    vec4 pair = _ScratchPoints[i], autoPair = _AutoScratchPoints[i];
    if (float(i) < _ScratchPointNum) nearest = min(nearest, distanceTo(before, pair));
    if (float(i) < _AutoScratchPointNum) nearest = min(nearest, distanceTo(autoBefore, autoPair));
    before = pair.zw;
    autoBefore = autoPair.zw;
  }
  result = texture(_MainTex, uv) * tint;
  result.a *= _ScratchAlpha * smoothstep(0.85, 1.0, nearest / _ScratchRadius);
}
#endif
