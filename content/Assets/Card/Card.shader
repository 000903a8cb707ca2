/* {"name": "Card", "queue": 3000,
    "properties": {"_MainTex": "white", "_BackTex": "white"},
    "passes": [{"blend": "Alpha", "cull": "Back", "depthWrite": false},
               {"blend": "Alpha", "cull": "Front", "depthWrite": false}]} */
#if PASS == 0
uniform sampler2D _MainTex;
#else  // the other side
uniform sampler2D _BackTex;
#endif
#ifdef VERTEX
out vec2 uv;
out vec3 side;
void main() {
  uv = uv0;
  side = normalToWorld(normal);
#if PASS == 1
  side = -side;
#endif
  gl_Position = toClip(position);
}
#else
in vec2 uv;
in vec3 side;
const vec2 size = vec2(1.0, 1.4);
const float corner = 0.075;
const vec3 lamp = normalize(vec3(-0.25, 0.8, -0.55));
void main() {
#if PASS == 0
  vec3 paper = texture(_MainTex, uv).rgb;
#else
  vec3 paper = texture(_BackTex, vec2(1.0 - uv.x, uv.y)).rgb;
#endif
  float light = dot(normalize(side), lamp);
  // Round corners and smooth edges: how far the point lies outside, in pixels.
  vec2 beyond = max(abs(uv - 0.5) * size - size / 2.0 + corner, 0.0);
  float outside = length(beyond) - corner;
  float pixels = outside / max(fwidth(outside), 1e-4);
  result = vec4(paper * min(0.55 + 0.55 * light, 1.0), clamp(-pixels, 0.0, 1.0));
}
#endif
