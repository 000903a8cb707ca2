/* {"name": "Kvrn/UI/Clipped", "queue": 3000,
    "properties": {"_MainTex": "white", "_Color": [1, 1, 1, 1],
                   "_CustomClipRect": [0, 0, 0, 0], "_UseCustomClipRect": 0,
                   "_CustomAlphaFactor": 1},
    "passes": [{"blend": "Alpha", "cull": "None", "depthWrite": false}]} */
// Widgets and particles that a scroll view clips though no mask reaches them. The rectangle is
// left, bottom, right and top in the world.
uniform vec4 _Color;
uniform vec4 _MainTex_ST;
uniform sampler2D _MainTex;
uniform vec4 _CustomClipRect;
uniform float _UseCustomClipRect;
uniform float _CustomAlphaFactor;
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
void main() {
  vec2 inside = step(_CustomClipRect.xy, place) * step(place, _CustomClipRect.zw);
  result = texture(_MainTex, uv) * tint;
  result.a *= _CustomAlphaFactor * max(1.0 - _UseCustomClipRect, inside.x * inside.y);
}
#endif
