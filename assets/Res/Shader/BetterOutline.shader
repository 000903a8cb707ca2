/* {
  "name": "Zolo/UI/BetterOutlineOpt",
  "queue": 3000,
  "properties": {
    "_MainTex": "white", "_Color": [1, 1, 1, 1], "_ScreenSizeInfo": [1, 1, 0, 0],
    "_CustomClipRect": [0, 0, 0, 0], "_UseCustomClipRect": 0, "_CustomAlphaFactor": 1
  },
  "passes": [{"blend": "Alpha", "cull": "None", "depthWrite": false}]
} */
// Texts with an outline. The outline's own letters carry uv3.x = 1, the part of the font texture
// that belongs to the letter in uv1 and uv2, and their width in whole hundreds of uv2.x.
uniform sampler2D _MainTex;
uniform vec4 _Color;
uniform vec4 _ScreenSizeInfo;  // pixels for a unit of the text
uniform vec4 _CustomClipRect;
uniform float _UseCustomClipRect;
uniform float _CustomAlphaFactor;

#ifdef VERTEX
out vec4 tint;
out vec2 uv;
out vec2 place;
flat out vec4 letter;
flat out float width;
void main() {
  tint = color * _Color;
  uv = uv0;
  width = uv3.x > 0.5 ? floor(uv2.x / 100.0) : 0.0;
  letter = vec4(uv1, uv2.x - width * 100.0, uv2.y);
  place = toWorld(position).xy;
  gl_Position = toClip(position);
}
#else
in vec4 tint;
in vec2 uv;
in vec2 place;
flat in vec4 letter;
flat in float width;

float coverage(vec2 at) {
  vec2 inside = step(letter.xy, at) * step(at, letter.zw);
  return texture(_MainTex, at).a * inside.x * inside.y;
}

void main() {
  float alpha = texture(_MainTex, uv).a;
  if (width > 0.0) {
    vec2 reach = width * _ScreenSizeInfo.xy / vec2(textureSize(_MainTex, 0));
    alpha = coverage(uv);
    for (int i = 0; i < 12; ++i) {
      float angle = float(i) * 0.5235988;
      alpha = max(alpha, coverage(uv + reach * vec2(cos(angle), sin(angle))));
    }
  }
  vec2 inside = step(_CustomClipRect.xy, place) * step(place, _CustomClipRect.zw);
  alpha *= _CustomAlphaFactor * max(1.0 - _UseCustomClipRect, inside.x * inside.y);
  result = vec4(tint.rgb, tint.a * alpha);
}
#endif
