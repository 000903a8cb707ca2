/* {
  "name": "Zolo/UI/BetterOutlineOpt",
  "queue": 3000,
  "properties": {
    "_MainTex": "white", "_Color": [1, 1, 1, 1],
    "_FontTexelSize": [0, 0, 0, 0], "_ScreenSizeInfo": [1, 1, 0, 0]
  },
  "passes": [{"blend": "Alpha", "cull": "None", "depthWrite": false}]
} */
// Texts with an outline. The outline's own letters carry uv3.x = 1, the part of the font texture
// that belongs to the letter in uv1 and uv2, and their width in whole hundreds of uv2.x.
uniform sampler2D _MainTex;
uniform vec4 _Color;
uniform vec4 _FontTexelSize;   // reciprocals of the texture's width and height, then these
uniform vec4 _ScreenSizeInfo;  // pixels for a unit of the text

#ifdef VERTEX
out vec4 tint;
out vec2 uv;
flat out vec4 letter;
flat out float width;
void main() {
  tint = color * _Color;
  uv = uv0;
  width = uv3.x > 0.5 ? floor(uv2.x / 100.0) : 0.0;
  letter = vec4(uv1, uv2.x - width * 100.0, uv2.y);
  gl_Position = toClip(position);
}
#else
in vec4 tint;
in vec2 uv;
flat in vec4 letter;
flat in float width;

float coverage(vec2 place) {
  vec2 inside = step(letter.xy, place) * step(place, letter.zw);
  return texture(_MainTex, place).a * inside.x * inside.y;
}

void main() {
  float alpha = texture(_MainTex, uv).a;
  if (width > 0.0) {
    vec2 reach = width * _ScreenSizeInfo.xy * _FontTexelSize.xy;
    alpha = coverage(uv);
    for (int i = 0; i < 12; ++i) {
      float angle = float(i) * 0.5235988;
      alpha = max(alpha, coverage(uv + reach * vec2(cos(angle), sin(angle))));
    }
  }
  result = vec4(tint.rgb, tint.a * alpha);
}
#endif
