/*
 * Starts PatchMgr's check of the engine version as a routine on this component when the scripts
 * ask for it, and passes the result on to their callback as a plain number.
 */
#include "launch/patch/version_check_manager.h"

#include "app/launcher.h"
#include "core/script/lua_notify_handler.h"
#include "engine/frame/routine.h"
#include "launch/patch/patch_mgr.h"

namespace kvrn {

void VersionCheckManager::onCreated() { Inst = this; }

void VersionCheckManager::CheckMinEngineVersion() {
  // Without a check, the callback still gets its answer, here before this call returns.
  if (Launcher::Inst().SkipCodePath) return OnVersionCheckFinish(EnumPatchResult::Succeeded);
  startRoutine(*this, PatchMgr::Inst()->CheckMinEngineVersion(this));
}

void VersionCheckManager::OnVersionCheckFinish(EnumPatchResult result) {
  notify<&LuaNotifyHandler::VersionCheckManager_OnVersionCheckCallback>(
      static_cast<int32_t>(result));
}

void VersionCheckManager::describe(Class<VersionCheckManager>& c) {
  c.name("VersionCheckManager").base<Component>();
  c.field<&VersionCheckManager::Inst>();
  c.methods<&VersionCheckManager::Initialize, &VersionCheckManager::CheckMinEngineVersion,
            &VersionCheckManager::OnVersionCheckFinish>();
}

}  // namespace kvrn
