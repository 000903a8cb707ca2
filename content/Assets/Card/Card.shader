/* {"name": "Card", "queue": 3000,
    "properties": {"_MainTex": "white", "_BackTex": "white"},
    "passes": [{"blend": "Alpha", "cull": "None", "depthWrite": false}]} */
uniform sampler2D _MainTex;
uniform sampler2D _BackTex;
#ifdef VERTEX
out vec2 uv;
out vec3 side;
void main() {
  uv = uv0;
  side = normalToWorld(normal);
  gl_Position = toClip(position);
}
#else
in vec2 uv;
in vec3 side;
const vec2 size = vec2(1.0, 1.4);
const float corner = 0.075;
const vec3 lamp = normalize(vec3(-0.25, 0.8, -0.55));
void main() {
  vec3 paper = gl_FrontFacing ? texture(_MainTex, uv).rgb
                              : texture(_BackTex, vec2(1.0 - uv.x, uv.y)).rgb;
  float light = dot(normalize(side), gl_FrontFacing ? lamp : -lamp);
  // Round corners and smooth edges: how far the point lies outside, in pixels.
  vec2 beyond = max(abs(uv - 0.5) * size - size / 2.0 + corner, 0.0);
  float outside = length(beyond) - corner;
  float pixels = outside / max(fwidth(outside), 1e-4);
  result = vec4(paper * min(0.55 + 0.55 * light, 1.0), clamp(-pixels, 0.0, 1.0));
}
#endif
