#include "ui/manager/ui_manager.h"

#include "core/script/lua_notify_handler.h"

namespace kvrn {

void UIManager::setInInUIClickedRecording(bool recording) {
  _InInUIClickedRecording = recording;
  notify<&LuaNotifyHandler::GameMainWindow_OnButtonFunctioning>(recording);
}

}  // namespace kvrn
