// Effects to spawn: scene objects with a canvas, each in a bundle of its own.
#pragma once

#include "engine/frame/promise.h"
#include "engine/scene/scene_object.h"
#include "resources/bundles_fixture.h"
#include "resources/resource_manager.h"

namespace kvrn {

// On every effect: tells a test of its hooks.
struct Spark : Component {
  static void describe(Class<Spark>& c) { c.name("Spark").base<Component>(); }
  static inline std::function<void(Spark&)> created, disabled;
  void onCreated() override { call(created); }
  void onDisabled() override { call(disabled); }
  void call(std::function<void(Spark&)>& hook) {
    if (hook) std::exchange(hook, {})(*this);  // once
  }
};

struct EffectBundles : Bundles {
  EffectBundles() { ResourceManager::Instance()->Initialize(true); }

  static std::string path(int effect) { return "fx/" + std::to_string(effect) + ".prefab"; }
  void packEffects(int count) {
    Json list = Json::object();
    for (int i = 0; i < count; ++i) {
      const std::string name = "assets/res/" + path(i);
      list[name + ".assetbundle"]["assets"][0] = {
          {"name", name},
          {"content", {{"components", {{{"type", "Canvas"}}, {{"type", "Spark"}}}}}}};
    }
    pack(list);
  }
  // How often the effect's bundle is held.
  size_t held(int effect) {
    return loader.GetReferenceDict()["assets/res/" + path(effect) + ".assetbundle"].size();
  }

  // What the promise brings within a few frames.
  Ref<SceneObject> wait(const Ref<Promise>& promise) {
    auto brought = std::make_shared<Ref<SceneObject>>();
    promise->OnPromiseEvent(
        [=](const Value& object) { *brought = cast<SceneObject>(object.object()); });
    step(8);
    return *brought;
  }
};

}  // namespace kvrn
