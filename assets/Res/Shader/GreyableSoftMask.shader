/* {
  "name": "Unlit/Q88 Transparent Colored New(SoftMask)",
  "queue": 3000,
  "properties": {"_MainTex": "white", "_Color": [1, 1, 1, 1], "_Grey": 0, "_SoftMaskToggle": 0, "_MaskTex": "white"},
  "passes": [{"blend": "Alpha", "cull": "None", "depthWrite": false}]
} */
// Widgets below a mask with soft edges. They can be grey.
uniform vec4 _Color;
uniform vec4 _MainTex_ST;
uniform sampler2D _MainTex;
uniform float _SoftMaskToggle;
uniform sampler2D _MaskTex;
uniform vec4 _SpriteUV;             // the mask's part of its texture: left, bottom, right, top
uniform mat4 _WorldToLocalMatrix;   // of the mask
uniform vec4 _MaskRectPos;          // two of its corners in the world
uniform float _isSlice;
uniform vec4 _MaskSlicedPre;        // lines between border and middle, in the sprite:
uniform vec4 _MaskSlicedPost;       // left, lower, right, upper; and in the mask, both from the top
#ifdef VERTEX
out vec4 tint;
out vec2 uv;
flat out float grey;
out vec3 place;
void main() {
  tint = color * _Color;
  uv = uv0 * _MainTex_ST.xy + _MainTex_ST.zw;
  grey = position.z < -0.5 ? 1.0 : 0.0;
  place = toWorld(position).xyz;
  gl_Position = toClip(position);
}
#else
in vec4 tint;
in vec2 uv;
flat in float grey;
in vec3 place;

// From a place in the mask to that in its sprite, with borders that keep their size.
float sliced(float at, float first, float last, float spriteFirst, float spriteLast) {
  if (at < first) return at / first * spriteFirst;
  if (at > last) return mix(spriteLast, 1.0, (at - last) / (1.0 - last));
  return mix(spriteFirst, spriteLast, (at - first) / max(last - first, 0.0001));
}

float maskAlpha() {
  vec2 low = (_WorldToLocalMatrix * vec4(_MaskRectPos.xy, place.z, 1.0)).xy;
  vec2 high = (_WorldToLocalMatrix * vec4(_MaskRectPos.zw, place.z, 1.0)).xy;
  vec2 at = ((_WorldToLocalMatrix * vec4(place, 1.0)).xy - low) / (high - low);
  vec2 inside = step(vec2(0.0), at) * step(at, vec2(1.0));
  if (_isSlice > 0.5) {
    vec4 pre = _MaskSlicedPre, post = _MaskSlicedPost;
    at.x = sliced(at.x, post.x, post.z, pre.x, pre.z);
    at.y = 1.0 - sliced(1.0 - at.y, post.w, post.y, pre.w, pre.y);
  }
  return texture(_MaskTex, mix(_SpriteUV.xy, _SpriteUV.zw, at)).a * inside.x * inside.y;
}

void main() {
  result = texture(_MainTex, uv) * tint;
#ifdef _GREY_ON
  result.rgb = mix(result.rgb, vec3(dot(result.rgb, vec3(0.299, 0.587, 0.114))), grey);
#endif
  if (_SoftMaskToggle > 0.5) result.a *= maskAlpha();
}
#endif
