// Copies of a mask object, made in advance, for scratch cards alone.
#pragma once

#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

class ScratchMaskPool final : public Component {
 public:
  static void describe(Class<ScratchMaskPool>& c);

  static constexpr int32_t MAX_COUNT_IN_POOL = 100;
  Ref<SceneObject> m_ScratchMaskGo;  // the template

  void InitPool();  // once
  // Active or not, as asked for; none when all are out.
  SceneObject* GetNextAvailableObject(bool autoActive);
  void ReturnObjectToPool(SceneObject* go);

  void onStarted() override { InitPool(); }

 private:
  std::vector<Ref<SceneObject>> free_;
  bool m_bInited = false;
};

}  // namespace kvrn
