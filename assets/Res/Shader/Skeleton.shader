/* {"name": "Skelan/Skeleton", "queue": 3000,
    "properties": {"_MainTex": "white", "_Color": [1, 1, 1, 1], "_InheritedAlpha": 1},
    "passes": [{"blend": "Alpha", "cull": "None", "depthWrite": false}]} */
// Skeletons in the scene that fade with the widgets around them.
uniform vec4 _Color;
uniform sampler2D _MainTex;
uniform float _InheritedAlpha;
#ifdef VERTEX
out vec4 tint;
out vec2 uv;
void main() {
  tint = color * _Color;
  uv = uv0;
  gl_Position = toClip(position);
}
#else
in vec4 tint;
in vec2 uv;
void main() {
  result = texture(_MainTex, uv) * tint;
  result.a *= _InheritedAlpha;
}
#endif
