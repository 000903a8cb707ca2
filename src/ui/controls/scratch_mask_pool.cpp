/*
 * Clones the template once, keeps the inactive copies in a free list and lends them out from its
 * end. A mask on loan isn't tracked here and comes back only through ReturnObjectToPool.
 */
#include "ui/controls/scratch_mask_pool.h"

namespace kvrn {

void ScratchMaskPool::InitPool() {
  // Without a template the test stops before the flag is set, so a later call can still fill the
  // pool.
  if (!m_ScratchMaskGo || std::exchange(m_bInited, true)) return;
  for (int32_t i = 0; i < MAX_COUNT_IN_POOL; ++i) {
    const Ref<SceneObject> mask = copy(m_ScratchMaskGo, &transform());
    mask->setActive(false);
    mask->transform().setLocalPosition(Vec3(0));
    mask->transform().setLocalEuler(Vec3(0));
    mask->transform().setLocalScale({200, 200, 1});
    free_.push_back(mask);
  }
}

SceneObject* ScratchMaskPool::GetNextAvailableObject(bool autoActive) {
  // Doomed masks are dropped before the end of the list is taken, so none of them is handed out.
  std::erase_if(free_, [](auto& mask) { return isDoomed(mask); });
  if (free_.empty()) return nullptr;
  const Ref<SceneObject> mask = free_.back();
  free_.pop_back();
  mask->setActive(autoActive);
  return mask;
}

void ScratchMaskPool::ReturnObjectToPool(SceneObject* go) {
  // When the list is full or already holds the mask, it stays as it is: active or not, and under
  // its old parent.
  if (!go || std::ssize(free_) >= MAX_COUNT_IN_POOL) return;
  if (std::find(free_.begin(), free_.end(), go) != free_.end()) return;
  free_.emplace_back(go);
  go->setActive(false);
  go->transform().setParent(&transform(), false);
}

void ScratchMaskPool::describe(Class<ScratchMaskPool>& c) {
  c.name("ScratchMaskPool").base<Component>();
  c.fields<&ScratchMaskPool::MAX_COUNT_IN_POOL, &ScratchMaskPool::m_ScratchMaskGo>();
  c.methods<&ScratchMaskPool::InitPool, &ScratchMaskPool::GetNextAvailableObject,
            &ScratchMaskPool::ReturnObjectToPool>();
}

}  // namespace kvrn
