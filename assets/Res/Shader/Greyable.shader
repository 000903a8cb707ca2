/* {
  "name": "Unlit/Q88 Transparent Colored New",
  "queue": 3000,
  "properties": {"_MainTex": "white", "_Color": [1, 1, 1, 1], "_Grey": 0},
  "passes": [{"blend": "Alpha", "cull": "None", "depthWrite": false, "plainAlpha": true}]
} */
// Widgets that can be grey: those that stand before their canvas are.
uniform vec4 _Color;
uniform vec4 _MainTex_ST;
uniform sampler2D _MainTex;
#ifdef VERTEX
out vec4 tint;
out vec2 uv;
flat out float grey;
void main() {
  tint = color * _Color;
  uv = uv0 * _MainTex_ST.xy + _MainTex_ST.zw;
  grey = position.z < -0.5 ? 1.0 : 0.0;
  gl_Position = toClip(position);
}
#else
in vec4 tint;
in vec2 uv;
flat in float grey;

void main() {
  result = texture(_MainTex, uv) * tint;
#ifdef _GREY_ON
  result.rgb = mix(result.rgb, vec3(dot(result.rgb, vec3(0.299, 0.587, 0.114))), grey);
#endif
}
#endif
