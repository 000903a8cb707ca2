/*
 * Has the UI manager refresh the particle host above this object when the component starts and
 * when it is destroyed; a switch turns both off, while a direct call of the refresh ignores it.
 */
#include "ui/motion/ui_particle_render_dynamic_binding.h"

#include "ui/manager/ui_manager.h"

namespace kvrn {

void UIParticleRenderDynamicBinding::RefreshUIParticle() {
  UIManager::RefreshParentUIParticle(&object());
}

void UIParticleRenderDynamicBinding::onStarted() {
  if (AutoRefreshParentUIParticle) RefreshUIParticle();
}
void UIParticleRenderDynamicBinding::onDestroyed() { onStarted(); }

void UIParticleRenderDynamicBinding::describe(Class<UIParticleRenderDynamicBinding>& c) {
  c.name("UIParticleRenderDynamicBinding").base<Component>();
  c.field<&UIParticleRenderDynamicBinding::AutoRefreshParentUIParticle>();
  c.method<&UIParticleRenderDynamicBinding::RefreshUIParticle>();
}

}  // namespace kvrn
