/* {"name": "Gallery/Reveal", "queue": 3000,
    "properties": {"_MainTex": "white", "_UnderTex": "white", "_Color": [1, 1, 1, 1],
                   "_RampColor": [0, 0, 0, 1], "_Clip": 0},
    "passes": [{"blend": "Alpha", "cull": "None", "depthWrite": false}]} */
// The picture below shows from the bottom up, with a soft edge in the colour of the ramp.
uniform vec4 _Color;
uniform vec4 _RampColor;
uniform float _Clip;
uniform sampler2D _MainTex;
uniform sampler2D _UnderTex;
#ifdef VERTEX
out vec4 tint;
out vec2 uv;
void main() {
  tint = color * _Color;
  uv = uv0;
  gl_Position = toClip(position);
}
#else
in vec4 tint;
in vec2 uv;
void main() {
  float edge = _Clip * 1.2 - uv.y;
  result = mix(texture(_MainTex, uv), texture(_UnderTex, uv), step(0.1, edge)) * tint;
  result.rgb = mix(result.rgb, _RampColor.rgb, smoothstep(0.1, 0.0, abs(edge - 0.1)) * 0.6);
}
#endif
