#include "core/util/containers.h"

#include <gtest/gtest.h>

#include <thread>

#include "core/coroutine_starter.h"
#include "core/util/simple_object_pool.h"
#include "core/util/singleton.h"
#include "engine/frame/promise.h"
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

TEST(SimpleObjectPool, ReusesResetObjects) {
  struct Item {
    void ResetObject() { value = 0; }
    int value = 0;
  };
  int made = 0;
  SimpleObjectPool<std::unique_ptr<Item>> pool([&] { return ++made, std::make_unique<Item>(); });
  pool.WarmUp(3);
  std::vector<std::unique_ptr<Item>> taken;
  for (int i = 0; i < 4; ++i) taken.push_back(pool.Get());
  EXPECT_EQ(made, 4);
  taken[0]->value = 5;
  pool.Return(std::move(taken[0]));
  EXPECT_EQ(pool.Get()->value, 0);
  EXPECT_EQ(made, 4);
  EXPECT_THROW(SimpleObjectPool<std::unique_ptr<Item>>(nullptr), std::invalid_argument);
}

TEST(SimpleObjectPool, LeavesOutWhatCantBeReset) {
  SimpleObjectPool<Ref<Promise>> pool([] { return make<Promise>(); },
                                      [](Ref<Promise>& promise) { promise->Reset(); });
  Ref<Promise> promise = pool.Get();
  EXPECT_ANY_THROW(pool.Return(promise));
  EXPECT_NE(pool.Get(), promise);
  promise->Resolve();
  pool.Return(promise);
  EXPECT_EQ(pool.Get(), promise);
  EXPECT_EQ(promise->state(), PromiseState::Pending);
}

TEST(ReadOnlyDictionary, ShowsAMapAndKeepsIt) {
  std::map<int, std::string> map{{1, "one"}};
  ReadOnlyDictionary view(map);
  EXPECT_THROW(view.Set(1, "two"), std::logic_error);
  EXPECT_THROW(view.Clear(), std::logic_error);
  map[2] = "two";
  EXPECT_EQ(view.Count(), 2);
  EXPECT_EQ(view[1], "one");
  EXPECT_EQ(view.TryGetValue(3), nullptr);
  EXPECT_TRUE(view.Contains({2, "two"}));
  EXPECT_FALSE(view.Contains({2, "one"}) || view.Contains({3, ""}));
  EXPECT_EQ(view.Keys(), (std::vector{1, 2}));
  EXPECT_EQ(view.Values(), (std::vector<std::string>{"one", "two"}));
  std::vector<Pair<int, std::string>> copy(3);
  view.CopyTo(copy, 1);
  EXPECT_EQ(copy[2].second, "two");
  EXPECT_THROW(view.CopyTo(copy, 2), std::out_of_range);
}

}  // namespace
}  // namespace kvrn
