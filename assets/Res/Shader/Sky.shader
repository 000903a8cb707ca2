/* {"name": "Scene/Sky", "queue": 1000,
    "properties": {"_Lerp1": 0, "_Lerp2": 0, "_DeltaV": 0,
      "_Low1": [0.78, 0.9, 0.95, 1], "_High1": [0.3, 0.58, 0.82, 1],
      "_Low2": [0.97, 0.7, 0.5, 1], "_High2": [0.45, 0.36, 0.56, 1],
      "_Low3": [0.16, 0.19, 0.34, 1], "_High3": [0.04, 0.05, 0.13, 1]},
    "passes": [{"cull": "None", "depthWrite": false}]} */
// Three times of day, from the horizon up, and clouds that drift round the dome.
uniform vec4 _Low1, _High1, _Low2, _High2, _Low3, _High3;
uniform float _Lerp1, _Lerp2, _DeltaV;
#ifdef VERTEX
out vec2 uv;
void main() {
  uv = uv0;
  gl_Position = toClip(position);
}
#else
in vec2 uv;
// Random heights on a grid that repeats after `columns`.
float height(vec2 cell, float columns) {
  cell.x = mod(cell.x, columns);
  return fract(sin(dot(cell, vec2(12.9898, 78.233))) * 43758.5453);
}
float waves(vec2 place, float columns) {
  vec2 cell = floor(place), share = smoothstep(0.0, 1.0, place - cell);
  vec2 low = vec2(height(cell, columns), height(cell + vec2(1.0, 0.0), columns));
  vec2 high = vec2(height(cell + vec2(0.0, 1.0), columns), height(cell + 1.0, columns));
  vec2 both = mix(low, high, share.y);
  return mix(both.x, both.y, share.x);
}
void main() {
  vec4 low = mix(mix(_Low1, _Low2, _Lerp1), _Low3, _Lerp2);
  vec4 high = mix(mix(_High1, _High2, _Lerp1), _High3, _Lerp2);
  result = mix(low, high, uv.y * (2.0 - uv.y));
  vec2 place = vec2((uv.x + _DeltaV * 0.5) * 24.0, uv.y * 14.0);
  float cloud = waves(place, 24.0) * 0.6 + waves(place * 2.0, 48.0) * 0.3 +
                waves(place * 4.0, 96.0) * 0.1;
  float seen = smoothstep(0.5, 0.8, cloud) * smoothstep(0.02, 0.2, uv.y) * (1.0 - uv.y);
  result.rgb = mix(result.rgb, mix(low.rgb, vec3(1.0), 0.55 - 0.4 * _Lerp2), seen * 0.8);
}
#endif
