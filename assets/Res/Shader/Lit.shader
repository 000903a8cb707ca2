/* {"name": "Scene/Lit",
    "properties": {"_MainTex": "white", "_Color": [1, 1, 1, 1], "_Lamp": 0},
    "passes": [{"cull": "None"}]} */
// Flat faces in the light of the day and of the lamps. The ground bends away from the camera.
uniform vec4 _Color, _MainTex_ST;
uniform sampler2D _MainTex;
uniform float _Lamp;  // how much of the lamps' colour shines out of it
uniform vec4 _GlobalEnv, _PointColor, _Points[20];
uniform int _Points_Num;
uniform float _TerrainXDownPercent, _TerrainZDownPercent, _TerrainStartDownOffset;
#ifdef VERTEX
out vec2 uv;
out vec3 place;
void main() {
  uv = uv0 * _MainTex_ST.xy + _MainTex_ST.zw;
  place = toWorld(position);
  vec2 way = max(_Eye.xz - place.xz - vec2(0.0, _TerrainStartDownOffset), 0.0);
  vec2 rise = way * way * vec2(_TerrainXDownPercent, _TerrainZDownPercent) * 0.004;
  place.y += smoothstep(0.0, 1.0, -rise.y) * (rise.x + rise.y);
  gl_Position = _WorldToClip * vec4(place, 1.0);
}
#else
in vec2 uv;
in vec3 place;
void main() {
  vec3 normal = normalize(cross(dFdx(place), dFdy(place)));
  normal *= sign(dot(normal, _Eye.xyz - place));
  float sun = 0.62 + 0.38 * dot(normal, normalize(vec3(-0.5, 0.8, 0.35)));
  vec3 light = (1.0 + _GlobalEnv.rgb) * sun;
  for (int i = 0; i < _Points_Num; ++i) {
    vec3 way = _Points[i].xyz - place;
    float facing = 0.5 + 0.5 * dot(normal, normalize(way));
    light += _PointColor.rgb * facing / (1.0 + 0.7 * dot(way, way));
  }
  vec4 paint = texture(_MainTex, uv) * _Color;
  result = withFog(vec4(paint.rgb * light + _PointColor.rgb * _Lamp, paint.a), place);
}
#endif
