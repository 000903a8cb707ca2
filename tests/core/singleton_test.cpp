#include "core/singleton.h"

#include <gtest/gtest.h>

#include <thread>

#include "core/time/coroutine_starter.h"
#include "engine/scene/scene.h"

namespace kvrn {
namespace {

struct Lone : Object {
  static void describe(Class<Lone>& c) { c.name("Lone"); }
  Lone() { ++made; }
  static inline std::atomic<int> made = 0;
};

TEST(Singleton, IsMadeOnceByWhoeverComesFirst) {
  Lone* seen[4];
  {
    std::vector<std::jthread> threads;
    for (auto& place : seen) threads.emplace_back([&] { place = Singleton<Lone>::Instance(); });
  }
  for (Lone* lone : seen) EXPECT_EQ(lone, seen[0]);
  EXPECT_EQ(Lone::made, 1);
}

struct Recorder : SingletonBehaviour<Recorder> {
  static void describe(Class<Recorder>& c) { c.name("Kvrn.Recorder").base<Component>(); }
};

TEST(SingletonBehaviour, IsTheFirstOfTheScenesOrANewOne) {
  Recorder* made = Recorder::Instance();
  EXPECT_EQ(made->name(), "Kvrn.Recorder");
  auto other = SceneObject::create();
  other->add<Recorder>();
  EXPECT_EQ(Recorder::Instance(), made);
  EXPECT_NE(made->object().scene(), other->scene());

  destroyNow(&made->object());
  EXPECT_EQ(Recorder::Instance(), other->get<Recorder>());
}

TEST(CoroutineStarter, IsLookedForOnce) {
  EXPECT_FALSE(CoroutineStarter::IsExist());
  auto object = SceneObject::create();
  auto* starter = object->add<CoroutineStarter>();
  EXPECT_NE(object->scene(), &Scene::active());
  EXPECT_EQ(CoroutineStarter::Instance(), starter);
  destroyNow(object);
  EXPECT_FALSE(CoroutineStarter::IsExist());
  SceneObject::create()->add<CoroutineStarter>();
  EXPECT_EQ(CoroutineStarter::Instance(), nullptr);
}

}  // namespace
}  // namespace kvrn
