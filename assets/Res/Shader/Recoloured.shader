/* {"name": "Zolo/UI/HSBSpaceTransparent", "queue": 3000,
    "properties": {"_MainTex": "white", "_Color": [1, 1, 1, 1],
                   "_HAmount": 0, "_SAmount": 0, "_BAmount": 0,
                   "_MoveMaskTex": "white", "_MoveMaskFactor": 0},
    "passes": [{"blend": "Alpha", "cull": "None", "depthWrite": false}]} */
// A picture in other colours: the hue turns by its amount (1 is all the way round), saturation and
// brightness grow by theirs. A second picture may move over it and says where it can be seen.
uniform vec4 _Color;
uniform vec4 _MainTex_ST;
uniform vec4 _MoveMaskTex_ST;
uniform sampler2D _MainTex;
uniform sampler2D _MoveMaskTex;
uniform float _HAmount;
uniform float _SAmount;
uniform float _BAmount;
uniform float _MoveMaskFactor;
#ifdef VERTEX
out vec4 tint;
out vec2 uv;
out vec2 maskUv;
void main() {
  tint = color * _Color;
  uv = uv0 * _MainTex_ST.xy + _MainTex_ST.zw;
  maskUv = uv0 * _MoveMaskTex_ST.xy + _MoveMaskTex_ST.zw;
  gl_Position = toClip(position);
}
#else
in vec4 tint;
in vec2 uv;
in vec2 maskUv;
void main() {
  result = texture(_MainTex, uv) * tint;
  // The hue turns about the axis of greys.
  float angle = 6.2831853 * _HAmount;
  vec3 axis = vec3(0.57735027);
  vec3 turned = result.rgb * cos(angle) + cross(axis, result.rgb) * sin(angle) +
                axis * dot(axis, result.rgb) * (1.0 - cos(angle));
  float grey = dot(turned, vec3(0.299, 0.587, 0.114));
  result.rgb = clamp(mix(vec3(grey), turned, 1.0 + _SAmount) * (1.0 + _BAmount), 0.0, 1.0);
  result.a *= mix(1.0, texture(_MoveMaskTex, maskUv).a, _MoveMaskFactor);
}
#endif
