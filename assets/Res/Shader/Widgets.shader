/* {"name": "UI/Default", "queue": 3000,
    "properties": {"_MainTex": "white", "_Color": [1, 1, 1, 1], "_WhiteToggle": 0},
    "passes": [{"blend": "Alpha", "cull": "None", "depthWrite": false, "plainAlpha": true}]} */
// Widgets, sprites and particles; what the engine brings itself can't flash white.
uniform vec4 _Color;
uniform vec4 _MainTex_ST;
uniform sampler2D _MainTex;
uniform float _WhiteToggle;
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
void main() {
  result = texture(_MainTex, uv) * tint;
  result.rgb = mix(result.rgb, vec3(1.0), _WhiteToggle);
}
#endif
