/*
 * Lends out copies of a template window and takes them back into free_ for later use. A copy is
 * made only when none is free, and returned ones are hidden but not destroyed.
 */
#include "ui/layout/mask_bg_manager.h"

#include "engine/canvas/canvas.h"

namespace kvrn {

namespace {

void show(SceneObject& window, bool shown) {
  // Only the canvas is switched, so the object itself stays active.
  if (auto* canvas = window.get<Canvas>()) canvas->setEnabled(shown);
}

}  // namespace

MaskBgManager* MaskBgManager::Instance() {
  static Ref<MaskBgManager> instance;
  // The search is repeated until a manager is found.
  if (!instance) instance = findComponent<MaskBgManager>();
  return instance;
}

SceneObject* MaskBgManager::RentMaskBgWnd() {
  // Some may have gone with their parent.
  std::erase_if(free_, [](auto& window) { return isDoomed(window); });
  Ref<SceneObject> window;
  if (free_.empty()) {
    if (!_MaskBgWnd) return nullptr;
    window = copy(_MaskBgWnd, _CommonUIRoot);
  } else {
    window = free_.back();
    free_.pop_back();
  }
  if (window) show(*window, true);
  return window;
}

void MaskBgManager::ReturnMaskBgWnd(SceneObject* maskBgWnd) {
  // A window listed twice could be lent to two borrowers at once.
  if (!maskBgWnd || std::find(free_.begin(), free_.end(), maskBgWnd) != free_.end()) return;
  free_.emplace_back(maskBgWnd);
  show(*maskBgWnd, false);
}

void MaskBgManager::describe(Class<MaskBgManager>& c) {
  c.name("MaskBgManager").base<Component>();
  c.property<&MaskBgManager::Instance>();
  c.fields<&MaskBgManager::_MaskBgWnd, &MaskBgManager::_CommonUIRoot>();
  c.methods<&MaskBgManager::RentMaskBgWnd, &MaskBgManager::ReturnMaskBgWnd>();
}

}  // namespace kvrn
