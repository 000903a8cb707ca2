// The shaders that are always there, and what all shaders have in common.
#pragma once

namespace engine {

// Stands before every shader. Colours and texture coordinates that a mesh lacks are white and 0.
inline constexpr const char* shaderPrelude = R"(
precision highp float;
precision highp int;

layout(std140) uniform ViewValues {
  mat4 _WorldToClip;
  vec4 _Eye;         // where the camera is
  vec4 _ScreenSize;  // in pixels, and their reciprocals
  vec4 _Time;        // seconds of game time
  vec4 _FogColor;
  vec4 _FogRange;    // 1 when there is fog, its start and its end
};
uniform mat4 _ObjectToWorld;

#ifdef VERTEX
layout(location = 0) in vec3 position;
layout(location = 1) in vec4 color;
layout(location = 2) in vec2 uv0;
layout(location = 3) in vec3 normal;
layout(location = 4) in vec2 uv1;
layout(location = 5) in vec2 uv2;
layout(location = 6) in vec2 uv3;

vec3 toWorld(vec3 point) { return (_ObjectToWorld * vec4(point, 1.0)).xyz; }
vec4 toClip(vec3 point) { return _WorldToClip * (_ObjectToWorld * vec4(point, 1.0)); }
vec3 normalToWorld(vec3 direction) {
  return normalize(transpose(inverse(mat3(_ObjectToWorld))) * direction);
}
#else
layout(location = 0) out vec4 result;

vec4 withFog(vec4 seen, vec3 place) {
  float share = (distance(_Eye.xyz, place) - _FogRange.y) / (_FogRange.z - _FogRange.y);
  return vec4(mix(seen.rgb, _FogColor.rgb, _FogRange.x * clamp(share, 0.0, 1.0)), seen.a);
}
#ifdef MASK
#define main shade
#endif
#endif
)";

// Stands after every shader. A mask has the shape of what can be seen of it.
inline constexpr const char* shaderEnd = R"(
#if defined(MASK) && defined(FRAGMENT)
#undef main
void main() {
  shade();
  if (result.a < 0.002) discard;
}
#endif
)";

// Each text opens with a JSON head inside a comment and goes on with GLSL for both stages, told
// apart by VERTEX. A fragment half must write to `result` and call its entry point main: under
// MASK the prelude renames that to shade, and the main in shaderEnd calls it before it discards.
// The number of entries in "passes" has to match the PASS branches. Glow has five: 0 picks out the
// light, 1 and 2 run the same blur, 3 adds the blurred light and 4 tints around the shapes. With
// _Saturation at 0.5 a colour goes halfway to its grey.
inline constexpr const char* builtInShaders[] = {
    // Widgets, sprites and particles.
    R"(/* {"name": "UI/Default", "queue": 3000,
    "properties": {"_MainTex": "white", "_Color": [1, 1, 1, 1]},
    "passes": [{"blend": "Alpha", "cull": "None", "depthWrite": false, "plainAlpha": true}]} */
uniform vec4 _Color;
uniform vec4 _MainTex_ST;
uniform sampler2D _MainTex;
#ifdef VERTEX
out vec4 tint;
out vec2 uv;
void main() {
  tint = color * _Color;
  uv = uv0 * _MainTex_ST.xy + _MainTex_ST.zw;
  gl_Position = toClip(position);
}
#else
in vec4 tint;
in vec2 uv;
void main() { result = texture(_MainTex, uv) * tint; }
#endif
)",
    // Solid things. The default.
    R"(/* {"name": "Textured",
    "properties": {"_MainTex": "white", "_Color": [1, 1, 1, 1]}} */
uniform vec4 _Color;
uniform vec4 _MainTex_ST;
uniform sampler2D _MainTex;
#ifdef VERTEX
out vec4 tint;
out vec2 uv;
out vec3 place;
void main() {
  tint = color * _Color;
  uv = uv0 * _MainTex_ST.xy + _MainTex_ST.zw;
  place = toWorld(position);
  gl_Position = toClip(position);
}
#else
in vec4 tint;
in vec2 uv;
in vec3 place;
void main() { result = withFog(texture(_MainTex, uv) * tint, place); }
#endif
)",
    // Passes a picture on as it is.
    R"(/* {"name": "Copy", "properties": {"_MainTex": "white"},
    "passes": [{"cull": "None", "depthTest": false, "depthWrite": false}]} */
uniform sampler2D _MainTex;
#ifdef VERTEX
out vec2 uv;
void main() {
  uv = uv0;
  gl_Position = toClip(position);
}
#else
in vec2 uv;
void main() { result = texture(_MainTex, uv); }
#endif
)",
    // A saturation of 0 is grey.
    R"(/* {"name": "ColorCorrection", "properties": {"_MainTex": "white", "_Saturation": 1},
    "passes": [{"cull": "None", "depthTest": false, "depthWrite": false}]} */
uniform sampler2D _MainTex;
uniform float _Saturation;
#ifdef VERTEX
out vec2 uv;
void main() {
  uv = uv0;
  gl_Position = toClip(position);
}
#else
in vec2 uv;
void main() {
  result = texture(_MainTex, uv);
  result.rgb = mix(vec3(dot(result.rgb, vec3(0.3, 0.59, 0.11))), result.rgb, _Saturation);
}
#endif
)",
    // Light that shines over what lies around it; glow.h names the passes.
    R"(/* {"name": "Glow",
    "properties": {"_MainTex": "white", "_BloomTex": "black", "_ShapesTex": "black",
      "_ThresholdParams": [1, 0, 0, 0], "_Spread": 1, "_BloomIntensity": 1, "_Color": [1, 1, 1, 1],
      "_lumiLimit": 0, "_bloomfactor": 0},
    "passes": [{"cull": "None", "depthTest": false, "depthWrite": false},
               {"cull": "None", "depthTest": false, "depthWrite": false},
               {"cull": "None", "depthTest": false, "depthWrite": false},
               {"cull": "None", "depthTest": false, "depthWrite": false},
               {"cull": "None", "depthTest": false, "depthWrite": false}]} */
uniform sampler2D _MainTex, _BloomTex, _ShapesTex;
uniform vec4 _MainTex_TexelSize, _BloomTex_TexelSize, _ThresholdParams, _Color;
uniform float _Spread, _BloomIntensity, _lumiLimit, _bloomfactor;
#ifdef VERTEX
out vec2 uv;
void main() {
  uv = uv0;
  gl_Position = toClip(position);
}
#else
in vec2 uv;
vec4 around(sampler2D picture, vec2 aside) {
  return (texture(picture, uv + aside) + texture(picture, uv - aside) +
          texture(picture, uv + vec2(aside.x, -aside.y)) +
          texture(picture, uv + vec2(-aside.x, aside.y))) / 4.0;
}
vec4 blurred(sampler2D picture, vec4 size) {
  return (around(picture, size.xy * _Spread) + around(picture, size.xy * _Spread * 2.0)) / 2.0;
}
void main() {
#if PASS == 0
  // Above the threshold, and a share of all that is lighter than the limit.
  vec4 seen = around(_MainTex, _MainTex_TexelSize.xy);
  float light = dot(seen.rgb, vec3(0.3, 0.59, 0.11));
  vec3 bright = max(seen.rgb * _ThresholdParams.x + _ThresholdParams.y, 0.0);
  float share = _bloomfactor * smoothstep(_lumiLimit, _lumiLimit + 0.1, light);
  result = vec4(bright + seen.rgb * share, seen.a);
#elif PASS < 3
  result = blurred(_MainTex, _MainTex_TexelSize);
#elif PASS == 3
  result = texture(_MainTex, uv);
  result.rgb += blurred(_BloomTex, _BloomTex_TexelSize).rgb * _BloomIntensity;
#else
  // Around the shapes, not on them.
  float light = min(blurred(_BloomTex, _BloomTex_TexelSize).a * _BloomIntensity, 1.0);
  result = texture(_MainTex, uv);
  result.rgb = mix(result.rgb, _Color.rgb, _Color.a * light * (1.0 - texture(_ShapesTex, uv).a));
#endif
}
#endif
)"};

}  // namespace engine
