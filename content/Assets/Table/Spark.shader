/* {"name": "Spark", "queue": 3000, "properties": {"_MainTex": "white"},
    "passes": [{"blend": "Alpha", "cull": "None", "depthTest": false, "depthWrite": false}]} */
uniform sampler2D _MainTex;
#ifdef VERTEX
out vec4 tint;
out vec2 uv;
void main() {
  tint = color;
  uv = uv0;
  gl_Position = toClip(position);
}
#else
in vec4 tint;
in vec2 uv;
void main() { result = texture(_MainTex, uv) * tint; }
#endif
