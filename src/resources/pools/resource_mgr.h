// Makes scene objects from templates that are in memory, and takes them back.
#pragma once

#include <unordered_map>

#include "core/time/waitables.h"
#include "engine/frame/routine.h"
#include "engine/scene/scene_object.h"

namespace kvrn {

class CResourceMgr {
 public:
  static CResourceMgr& Inst();

  // How many idle instances are kept, by the template's path. 0 for all others.
  static inline std::unordered_map<std::string, size_t> s_MaxPoolSize;

  // Makes the hidden root under which idle instances wait.
  void StartUp();

  // An idle instance, else a new one. Of a new one, up to `batch` are made at once, and all but the
  // first wait for the next calls as far as they may. None without a template that is a scene
  // object.
  SceneObject* Instantiate(const WaitForResourceLoad& res, bool active, int32_t batch = 1);
  // Keeps the instance, or destroys it. Does nothing once the application has ended.
  void Destroy(SceneObject* instance);

  // Lets the engine look for assets that nobody uses: not while it does, and at most every 30 s,
  // unless forced.
  void UnloadUnusedResource(bool force);
  void UnloadUnusedAssets();  // at once

 private:
  static constexpr int32_t m_MaxBatchCount = 32;

  SceneObject* takeIdle(const std::string& path);

  std::unordered_map<ObjectId, std::string> m_ActivedPool;  // the paths of those in use
  std::unordered_map<std::string, std::vector<Ref<SceneObject>>> m_DeactivedPool;
  Ref<SceneObject> m_Root;
  uint64_t m_LastUnloadTime = 0;
  RoutineHandle m_UnloadCoroutine;
};

}  // namespace kvrn
