/*
 * Hands out copies of loaded templates by path and reuses those that come back. Instantiate notes
 * each instance's id with its path in m_ActivedPool; Destroy takes the note out and uses the path
 * to choose between the idle list and destruction. StartUp has to come first, since Destroy does
 * nothing without m_Root. Apart from that, the class starts the routines that release unused
 * assets.
 */
#include "resources/pools/resource_mgr.h"

#include "app/app_client.h"
#include "app/game_main.h"
#include "core/performance_mgr.h"
#include "core/time/coroutine_starter.h"
#include "core/time/tick_mgr.h"
#include "engine/content/bundle.h"

namespace kvrn {

namespace {

// In milliseconds, the unit in which it is compared with CTickMgr::Now().
constexpr uint64_t kUnloadInterval = 30000;

Routine unloadUnused() { co_await releaseUnusedAssets(); }

}  // namespace

CResourceMgr& CResourceMgr::Inst() {
  static auto& instance = *new CResourceMgr;
  return instance;
}

void CResourceMgr::StartUp() {
  m_Root = SceneObject::create("ResourcePool");
  m_Root->transform().setPosition(Vec3(10000));
  m_Root->surviveSceneChanges();
}

SceneObject* CResourceMgr::takeIdle(const std::string& path) {
  auto& idle = m_DeactivedPool[path];
  while (!idle.empty()) {
    Ref<SceneObject> instance = std::move(idle.back());
    idle.pop_back();
    // Idle instances that are gone or doomed are dropped on the way.
    if (instance && !isDoomed(instance)) return instance;
  }
  return nullptr;
}

SceneObject* CResourceMgr::Instantiate(const WaitForResourceLoad& res, bool active, int32_t batch) {
  const Ref<SceneObject> source = res.Resource.as<SceneObject>();
  if (!source) return nullptr;
  const std::string path = res.Path;
  auto& budget = CPerformanceMgr::Inst();

  Ref<SceneObject> instance = takeIdle(path);
  const bool isNew = !instance;
  if (isNew) {
    instance = copy(source);
    // Only a real copy costs this much; reusing an idle instance costs at most the activation
    // below.
    budget.Consume(EPerformanceConsume::BIG);
  }
  // From here on, a hook of the instance may have destroyed it.
  if (instance) instance->transform().setLocalPosition(Vec3(0));
  if (instance && active) {
    instance->setActive(true);
    budget.Consume(EPerformanceConsume::MEDIUM);
  }
  if (!instance) return nullptr;
  m_ActivedPool[instance.id()] = path;
  if (!isNew) return instance;

  std::vector<Ref<SceneObject>> others;
  // Counting starts at 1 because the first is made already: a batch of 5 adds 4, and a batch of
  // 100 is cut to 32 and adds 31. The loop also ends when a hook has destroyed the first.
  for (int32_t i = 1; i < std::min(batch, m_MaxBatchCount) && instance; ++i) {
    Ref<SceneObject> other = copy(instance);
    if (!other || !instance) continue;
    other->setName(instance->name());
    m_ActivedPool[other.id()] = path;
    others.push_back(other);
  }
  // The spares go the way of any returned instance, so the path's limit holds: with a limit of 3
  // and 4 spares, three become idle and one is destroyed.
  for (auto& other : others) Destroy(other);
  return instance;
}

void CResourceMgr::Destroy(SceneObject* object) {
  if (!CAppClient::IsRunning() || !m_Root || !object) return;
  const Ref<SceneObject> instance = object;
  // Taking the entry out marks the instance as no longer in use. An object without an entry goes
  // straight to destroy().
  if (auto used = m_ActivedPool.extract(instance.id())) {
    instance->setActive(false);
    // Deactivating and moving can run hooks that destroy the instance, so it is tested after each.
    if (!instance) return;
    instance->transform().setParent(&m_Root->transform(), false);
    if (!instance) return;
    instance->transform().setLocalPosition(Vec3(0));

    const std::string& path = used.mapped();
    auto limit = s_MaxPoolSize.find(path);
    auto& idle = m_DeactivedPool[path];
    // A path without a limit keeps nothing. With a limit of 2 and two idle already, the third is
    // destroyed.
    if (limit != s_MaxPoolSize.end() && idle.size() < limit->second && !isDoomed(instance)) {
      return idle.push_back(instance);
    }
  }
  destroy(instance);
}

void CResourceMgr::UnloadUnusedResource(bool force) {
  const bool isRunning = m_UnloadCoroutine && !m_UnloadCoroutine->ended();
  const uint64_t now = CTickMgr::Now();
  // After an unload at 100000, an unforced call at 129999 returns and one at 130000 goes ahead,
  // provided the last routine has ended.
  if (!force && (isRunning || now - m_LastUnloadTime < kUnloadInterval)) return;
  // A forced call may meet a routine still running; it is stopped so that the handle stands for
  // the only one.
  stopRoutine(m_UnloadCoroutine);
  m_LastUnloadTime = now;
  m_UnloadCoroutine = startRoutine(*GameMain::Inst, unloadUnused());
}

void CResourceMgr::UnloadUnusedAssets() {
  // Leaves the handle and the time above untouched, so it neither waits for UnloadUnusedResource
  // nor delays it.
  startRoutine(*Ref(CoroutineStarter::Instance()), unloadUnused());
}

}  // namespace kvrn
