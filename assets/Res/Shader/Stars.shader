/* {"name": "Scene/Stars", "queue": 1001,
    "properties": {"_RSplashSwitch": 0, "_GSplashSwitch": 0, "_BSplashSwitch": 0},
    "passes": [{"blend": "Add", "cull": "None", "depthWrite": false}]} */
// Reddish, greenish and bluish stars, each third with a switch that lets it flash. They come out
// as the day's light goes.
uniform vec4 _GlobalEnv;
uniform float _RSplashSwitch, _GSplashSwitch, _BSplashSwitch;
#ifdef VERTEX
out vec2 uv;
void main() {
  uv = uv0;
  gl_Position = toClip(position);
}
#else
in vec2 uv;
vec3 random(vec2 cell) {
  return fract(sin(vec3(dot(cell, vec2(127.1, 311.7)), dot(cell, vec2(269.5, 183.3)),
                        dot(cell, vec2(419.2, 371.9)))) * 43758.5453);
}
void main() {
  vec2 grid = vec2(110.0, 34.0), cell = floor(uv * grid);
  vec3 star = random(cell);
  vec2 aside = (fract(uv * grid) - 0.3 - 0.4 * star.xy) * vec2(1.0, 0.8);
  float kind = fract(star.z * 7.0);
  vec3 color = kind < 0.33 ? vec3(1.0, 0.7, 0.6) : kind < 0.66 ? vec3(0.75, 1.0, 0.85)
                                                              : vec3(0.7, 0.8, 1.0);
  float flash = kind < 0.33 ? _RSplashSwitch : kind < 0.66 ? _GSplashSwitch : _BSplashSwitch;
  float size = (0.05 + 0.07 * star.x) * (1.0 + flash);
  float light = step(0.72, star.z) * smoothstep(size, 0.0, length(aside)) * (0.7 + flash);
  result = vec4(color, light * smoothstep(0.45, 0.8, -_GlobalEnv.g));
}
#endif
