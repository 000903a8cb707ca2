// Effects by their paths, whose templates a test hands out when it wants.
#pragma once

#include <gmock/gmock.h>

#include "app/game_main.h"
#include "core/script/lua_host_manager.h"
#include "fx/effect_elements.h"
#include "fx/effect_kinds.h"
#include "fx/effect_mgr.h"
#include "fx/effect_table.h"
#include "fx/render_object.h"
#include "resources/pools/effect_pool_manager.h"
#include "support/captured_log.h"
#include "support/test_clock.h"
#include "ui/manager/held_loads.h"

namespace kvrn {

// An element that notes what happens to it.
struct Glow : CEffect {
  // The two described fields are those that tests set on a template and expect in its copies. The
  // counters are left out and belong to a single object.
  static void describe(Class<Glow>& c) {
    c.name("Glow").base<CEffect>();
    c.field<&Glow::seconds>();
    c.field<&Glow::isImportant>();
  }
  float seconds = 1;
  bool isImportant = true;
  int applied = 0, unloaded = 0;
  static inline std::function<void()> onApply;

  void Apply(CBaseFX*) override {
    ++applied;
    // The listener is taken out before it is called. It therefore runs once, even if it starts
    // another effect whose Glow is applied meanwhile.
    if (onApply) std::exchange(onApply, {})();
  }
  void Unload() override { ++unloaded; }
  float Duration() override { return seconds; }
  bool IsImportant() override { return isImportant; }
};

// Nothing loads by itself here: add() leaves a request in loads, and the test answers the oldest
// one with bring() or fail(). ended and arrived count the callbacks of the effects that add()
// starts.
struct EffectStage : testing::Test {
  TestClock clock;
  CapturedLog log;
  SceneObject* main = SceneObject::create("Main", nullptr, {&classOf<GameMain>()});
  HeldLoads loads;
  CEffectMgr* effects = CEffectMgr::Inst();
  Ref<CRenderObject> ro =
      CRenderObject::CreateRenderObject(EnumROType::eEffect3D, nullptr, "Holder", 1);
  int ended = 0, arrived = 0;
  const CEffectMgr::EndCallback end = [this] { ++ended; };
  const CEffectMgr::LoadCallback arrive = [this](SceneObject*) { ++arrived; };

  EffectStage() {
    auto table = make<CGlobalFxInfo>();
    for (const char* path : {"fx/glow.prefab", "fx/other.prefab", "fx/world.prefab"}) {
      table->m_FxInfos.push_back({.Path = path});
    }
    // The table has to be there before paths are known. Its own load and release are then wiped
    // from the records, so tests count only theirs.
    auto started = effects->StartUpNew();
    loads.of("Assets/Res/Fx/GlobalFxData.asset").Resolve(table);
    EXPECT_EQ(started->state(), PromiseState::Resolved);
    loads.all.clear();
    loads.released.clear();
  }
  ~EffectStage() override {
    // The listener is static and may refer to locals of the test that set it, so it must not
    // outlive that test.
    Glow::onApply = nullptr;
    LuaHostManager::DisposeLuaEnv();
  }

  template <class Kind = CObjectFX>
  static Ref<SceneObject> effect(float seconds = 1) {
    // Kind is the type of the effect on the root. Glow gives the length in seconds, and a negative
    // one stands for no end.
    Ref<SceneObject> source = SceneObject::createTemplate("Effect");
    source->add<Kind>();
    source->add<Glow>()->seconds = seconds;
    return source;
  }
  Ref<IFX> add(const char* path = "fx/glow.prefab", uint32_t delay = 0) {
    return effects->AddObjectFXByPath(path, ro, delay, 1, 1, -1, arrive, end);
  }
  // The one that is still to come.
  void bring(const Ref<Object>& source) {
    // Answering may run callbacks that ask for further loads and so change the list. The promise
    // is therefore held here and taken off the list first. At least one request has to be waiting.
    const Ref<Promise> next = loads.all.front().promise;
    loads.all.erase(loads.all.begin());
    next->Resolve(source);
  }
  void fail() {
    const Ref<Promise> next = loads.all.front().promise;
    loads.all.erase(loads.all.begin());
    next->Reject(std::runtime_error("no such effect"));
  }
};

}  // namespace kvrn
