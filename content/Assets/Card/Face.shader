/* {"name": "Card/Face", "queue": 3000,
    "properties": {"_BackGroundTex": "white", "_DecoTex1": "white", "_DecoColor": [1, 1, 1, 0],
                   "_ColorFactor": 1},
    "passes": [{"blend": "Alpha", "cull": "Back", "depthWrite": false}]} */
#ifdef PILE  // lies on the table; nobody has printed on it
#define _BackGroundTex _MainTex
#endif
uniform sampler2D _BackGroundTex;
uniform sampler2D _DecoTex1;
uniform vec4 _DecoColor;
uniform float _ColorFactor;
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
const vec3 lamp = normalize(vec3(-0.2, 0.7, -0.7));  // also lights a card that stands upright
void main() {
  vec3 paper = texture(_BackGroundTex, uv).rgb;
  vec4 deco = texture(_DecoTex1, uv) * _DecoColor;
  paper = mix(paper, deco.rgb, deco.a);
  float light = dot(normalize(side), lamp);
  // Round corners and smooth edges: how far the point lies outside, in pixels.
  vec2 beyond = max(abs(uv - 0.5) * size - size / 2.0 + corner, 0.0);
  float outside = length(beyond) - corner;
  float pixels = outside / max(fwidth(outside), 1e-4);
  result = vec4(paper * clamp(0.65 + 0.55 * light, 0.8, 1.0) * _ColorFactor, clamp(-pixels, 0.0, 1.0));
}
#endif
