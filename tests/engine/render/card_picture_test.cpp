// One picture with everything in it: a lit, textured card that is bent half way, sparks, and a
// canvas above and one below them.
#include <gtest/gtest.h>

#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/frame/frame.h"
#include "engine/render/camera.h"
#include "engine/render/effect_renderers.h"
#include "engine/render/particle_system.h"
#include "support/screen.h"

namespace engine {
namespace {

// The comment at the start belongs to the text: it holds the shader's name, the defaults of its
// properties and its passes. Names like position, toWorld and result are not declared here and
// have to come from Shader. A point gets a quarter of light in any case, and more from each of the
// two places the more it faces them; with a side turned away, max() keeps a light from taking
// brightness off.
constexpr const char* kLitShader = R"(/* {"name": "Lit",
  "properties": {"_MainTex": "white", "_Color": [1, 1, 1, 1]}, "passes": [{"cull": "None"}]} */
uniform sampler2D _MainTex;
uniform vec4 _Color;
uniform vec4 _LightPlaces[2];
uniform vec4 _LightColors[2];
#ifdef VERTEX
out vec3 facing, place;
out vec2 uv;
void main() {
  facing = normalToWorld(normal);
  place = toWorld(position);
  uv = uv0;
  gl_Position = toClip(position);
}
#else
in vec3 facing, place;
in vec2 uv;
void main() {
  vec3 light = vec3(0.25);
  for (int i = 0; i < 2; ++i) {
    vec3 towards = normalize(_LightPlaces[i].xyz - place);
    light += _LightColors[i].rgb * max(dot(normalize(facing), towards), 0.0);
  }
  result = vec4(texture(_MainTex, uv).rgb * _Color.rgb * light, 1.0);
}
#endif
)";

// A sheet of 2 x 3 units. Its shape rolls it up about the vertical.
Ref<Mesh> cardMesh() {
  // Makes 25 x 3 vertices for 24 x 2 squares. The columns have to be many, as only they can follow
  // the bend.
  constexpr int kColumns = 24, kRows = 2;
  auto mesh = make<Mesh>();
  BlendShape bend{"bend", {}, {}};
  std::vector<uint32_t> corners;
  for (int row = 0; row <= kRows; ++row) {
    for (int column = 0; column <= kColumns; ++column) {
      Vec2 uv(column / float(kColumns), row / float(kRows));
      Vec3 flat((uv - 0.5f) * Vec2(2, 3), 0);
      // The sheet lies on a circle with a radius of 1/2, so turning by twice the distance keeps
      // its width. The edge at x = 1 turns by 2 radians and comes to x = 0.45, z = -0.71, towards
      // the camera.
      float turn = flat.x * 2;
      Vec3 rolled(std::sin(turn) / 2, flat.y, (std::cos(turn) - 1) / 2);
      mesh->geometry.vertices.push_back({.position = flat, .uv0 = uv});
      mesh->geometry.normals.push_back({0, 0, -1});
      // A shape holds differences from the flat sheet, for places and normals alike, so that a
      // weight of 0 leaves the sheet as it is.
      bend.positions.push_back(rolled - flat);
      bend.normals.push_back(Vec3(-std::sin(turn), 0, -std::cos(turn)) - Vec3(0, 0, -1));
      // The last vertex of a row or column begins no square, but is needed by the squares before
      // it.
      if (row == kRows || column == kColumns) continue;
      // A row has one vertex more than it has squares, so the vertex above is 25 further on. The
      // two triangles share the diagonal from first to above + 1.
      uint32_t first = row * (kColumns + 1) + column, above = first + kColumns + 1;
      for (uint32_t corner : {first, above, above + 1, above + 1, first + 1, first}) {
        corners.push_back(corner);
      }
    }
  }
  mesh->blendShapes = {std::move(bend)};
  mesh->addPart(corners);
  mesh->changed();
  return mesh;
}

Ref<Texture2D> cardFace() {
  constexpr int kWidth = 200, kHeight = 300;
  auto texture = make<Texture2D>(kWidth, kHeight);
  std::vector<Color> pixels;
  for (int y = 0; y < kHeight; ++y) {
    for (int x = 0; x < kWidth; ++x) {
      Vec2 p(x - kWidth / 2, y - kHeight / 2);
      // How far the pixel is from the nearest border, in each direction. At (12, 150) this is (12,
      // 150), and the smaller one, 12, lies within the frame of 10 to 16.
      Vec2 edge = Vec2(kWidth, kHeight) / 2.f - glm::abs(p);
      bool isFrame = std::min(edge.x, edge.y) > 10 && std::min(edge.x, edge.y) < 16;
      // A diamond reaching 45 pixels to the sides and 65 up and down from the middle.
      bool isDiamond = std::abs(p.x) / 45 + std::abs(p.y) / 65 < 1;
      pixels.push_back(isFrame || isDiamond ? Color{0.75f, 0.1f, 0.12f, 1}
                                            : Color{0.98f, 0.96f, 0.9f, 1});
    }
  }
  texture->setPixels(pixels);
  texture->filter = TextureFilter::Trilinear;
  texture->wrap = TextureWrap::Clamp;
  texture->apply();
  return texture;
}

// Each panel gets a canvas of its own, since the order belongs to the canvas.
void addPanel(Camera* camera, int order, Vec2 place, Vec2 size, Color color) {
  auto* canvas = SceneObject::create("canvas")->add<Canvas>();
  canvas->setMode(CanvasMode::Camera);
  canvas->setCamera(camera);
  canvas->setPlaneDistance(2);
  canvas->setSortingOrder(order);
  auto* image = SceneObject::create("image", &canvas->transform())->add<Image>();
  image->transform().rect()->setSizeDelta(size);
  image->transform().rect()->setAnchoredPosition(place);
  image->setColor(color);
}

TEST(CardPicture, ShowsEverythingInItsPlace) {
  Screen screen(640, 480);
  auto* camera = SceneObject::create("camera")->add<Camera>();
  camera->clearKind = ClearKind::Color;
  camera->clearColor = {0.12f, 0.2f, 0.17f, 1};
  camera->fieldOfView = 40;
  camera->transform().setPosition({0, 0, -6});
  globalShaderValues.setVectors("_LightPlaces", {{-3, 3, -4, 0}, {4, -1, -3, 0}});
  globalShaderValues.setVectors("_LightColors", {{0.8f, 0.75f, 0.7f, 0}, {0.15f, 0.2f, 0.3f, 0}});

  auto shader = make<Shader>(kLitShader);
  auto face = make<Material>(shader.get());
  face->setMainTexture(cardFace());
  auto mesh = cardMesh();
  SkinnedMeshRenderer* cards[2];
  for (int i = 0; i < 2; ++i) {
    cards[i] = SceneObject::create("card")->add<SkinnedMeshRenderer>();
    cards[i]->setSharedMesh(mesh);
    // Both cards share the mesh and the material; the weight of the shape is set for one renderer
    // alone.
    cards[i]->setMaterial(face);
    cards[i]->transform().setPosition({i * 2.6f - 1.3f, 0, 0});
    cards[i]->transform().setEuler({10, 20, i * 6.f});
  }
  cards[1]->setBlendShapeWeight(0, 50);

  addPanel(camera, 1, {0, -170}, {560, 90}, {0.1f, 0.12f, 0.2f, 0.8f});
  addPanel(camera, 3, {160, -170}, {120, 50}, {0.95f, 0.7f, 0.25f, 1});
  auto* sparks = SceneObject::create("sparks")->add<ParticleSystem>();
  // Stopped, so that the picture has just the 60 particles placed here; their lifetime of 99
  // outlasts the single step.
  sparks->stop();
  std::vector<Particle> particles;
  for (int i = 0; i < 60; ++i) {
    // A spiral: the root makes the distance grow from 0.11 to 0.85 in such a way that the sparks
    // lie equally dense everywhere.
    float turn = i * 2.4f, way = 0.11f * std::sqrt(i + 1.f);
    particles.push_back(
        {.position = {1.2f + way * 1.6f * std::cos(turn), -1.45f + way * std::sin(turn), -1},
         .lifetime = 99,
         .color = {1, 0.9f - i * 0.01f, 0.4f, 0.9f},
         .size = 0.09f});
  }
  sparks->setParticles(particles);
  // Between the panels of order 1 and 3. By distance the sparks would be behind both, as the
  // canvases are 2 units from the camera and the sparks 5.
  sparks->object().get<ParticleRenderer>()->sortingOrder = 2;
  FrameLoop::step(0.02);

  // The mean of the three channels, from 0 to 255.
  auto brightness = [&](int x, int y) {
    Color32 pixel = screen.pixel(x, y);
    return (pixel.r + pixel.g + pixel.b) / 3;
  };
  // The flat card is lit evenly, the bent one is darker where it turns away from the light.
  EXPECT_NEAR(brightness(150, 330), brightness(230, 330), 25);
  EXPECT_GT(brightness(470, 360), brightness(384, 360) + 25);
}

}  // namespace
}  // namespace engine
