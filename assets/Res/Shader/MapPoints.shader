/* {"name": "Map/Points", "queue": 3000,
    "properties": {"_MainTex": "white", "_Color": [1, 1, 1, 1], "_Locked": [0.72, 0.66, 0.6, 1]},
    "passes": [{"blend": "Alpha", "cull": "None", "depthWrite": false}]} */
// A map whose picture tells, for each place, its point (red, 8 steps each) and how far on its way
// it lies (green). It shows the point's colour as far as that is unlocked.
uniform vec4 _Color, _Locked, _ColorArray[32];
uniform float _UnlockProgressArray[32];
uniform sampler2D _MainTex;
#ifdef VERTEX
out vec2 uv;
out vec4 tint;
void main() {
  uv = uv0;
  tint = color * _Color;
  gl_Position = toClip(position);
}
#else
in vec2 uv;
in vec4 tint;
void main() {
  vec4 map = texture(_MainTex, uv);
  int point = clamp(int(map.r * 255.0 / 8.0), 0, 31);
  result = mix(_Locked, _ColorArray[point], step(map.g, _UnlockProgressArray[point])) * tint;
  result.a *= map.a;
}
#endif
