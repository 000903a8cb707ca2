/*
 * Stores the graphics level and has the registered modules refresh themselves, all of them after
 * SetLevel and a new one as it registers.
 */
#include "core/graphic_level_mgr.h"

namespace kvrn {

void GraphicLevelMgr::SetLevel(int32_t level) {
  Level = level;
  // A copy, because a refresh may register or unregister modules and so change the list under the
  // loop. Level is already set, so modules that read it see the new one.
  auto now = modules_;
  for (auto& module : now) {
    if (module) module->RefreshModule();
  }
}

void GraphicLevelMgr::RegisterMoudle(IGraphicLevelModule* module) {
  if (!module) return D::LogError("moudule is nil");
  if (std::find(modules_.begin(), modules_.end(), module) != modules_.end()) {
    return D::LogError("moudule multi add");
  }
  modules_.push_back(module);
  module->RefreshModule();
}

void GraphicLevelMgr::UnRegisterMoudle(IGraphicLevelModule* module) {
  std::erase(modules_, module);
}

void IGraphicLevelModule::describe(Class<IGraphicLevelModule>& c) {
  c.name("IGraphicLevelModule");
  c.method<&IGraphicLevelModule::RefreshModule>();
}

void GraphicLevelMgr::describe(Class<GraphicLevelMgr>& c) {
  c.name("GraphicLevelMgr").base<Object>();
  c.property<&GraphicLevelMgr::Instance>();
  c.field<&GraphicLevelMgr::Level>();
  c.methods<&GraphicLevelMgr::SetLevel, &GraphicLevelMgr::RegisterMoudle,
            &GraphicLevelMgr::UnRegisterMoudle>();
}

}  // namespace kvrn
