#include <benchmark/benchmark.h>

#include "engine/render/gpu_draw.h"
#include "engine/render/renderer.h"
#include "engine/render/window.h"
#include "engine/scene/life_cycle.h"
#include "engine/scene/scene_object.h"

namespace engine {
namespace {

// Cards share their meshes and shader and differ in their textures. The screen is tiny, so that
// what the processor does is measured, and not the drawing of pixels, which happens on it as well
// here.
void drawCards(benchmark::State& state) {
  if (!Window::open("", 16, 16, true)) return state.SkipWithError("there is nothing to draw on");
  auto* camera = SceneObject::create()->add<Camera>();
  camera->transform().setPosition({0, 0, -100});
  auto mesh = make<Mesh>();
  for (Vec2 corner : {Vec2(0, 0), Vec2(0, 1), Vec2(1, 1), Vec2(1, 0)}) {
    mesh->geometry.vertices.push_back({.position = Vec3(corner, 0), .uv0 = corner});
  }
  mesh->addPart({0, 1, 2, 2, 3, 0});
  mesh->changed();
  for (int i = 0; i < state.range(0); ++i) {
    auto* card = SceneObject::create()->add<MeshRenderer>();
    card->object().get<MeshHolder>()->mesh = mesh;
    card->transform().setPosition({i % 25 - 12, i / 25 - 10, i % 7});
    auto material = make<Material>(Shader::find("Textured"));
    material->setMainTexture(make<Texture2D>(4, 4));
    card->setMaterial(material);
  }
  drawFrame();
  for (auto _ : state) drawFrame();
  state.counters["calls"] = drawCounts.calls;
  state.counters["programs"] = drawCounts.programs;
  state.counters["textures"] = drawCounts.textures;
  state.counters["geometries"] = drawCounts.geometries;
  LifeCycle::destroyAll();
  Window::close();
}
BENCHMARK(drawCards)->Arg(500)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace engine
