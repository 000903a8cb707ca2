/* {"name": "Launch/Backdrop", "queue": 3000,
    "passes": [{"blend": "Alpha", "cull": "None", "depthWrite": false}]} */
#ifdef VERTEX
out vec2 place;
void main() {
  place = uv0;
  gl_Position = toClip(position);
}
#else
in vec2 place;
void main() {
  vec2 aside = (place - vec2(0.5, 0.62)) * vec2(9.4, 6.0);
  float light = 1.0 / (1.0 + dot(aside, aside) / 11.0);
  // A little grain keeps the soft light free of steps.
  float grain = fract(52.98 * fract(dot(gl_FragCoord.xy, vec2(0.0671, 0.00584)))) - 0.5;
  result = vec4(vec3(0.72, 0.36, 0.26) * (0.3 + 0.7 * light) + grain * 0.015, 1.0);
}
#endif
