#include "ui/manager/ui_manager.h"

#include "core/script/lua_notify_handler.h"
#include "engine/canvas/canvas.h"
#include "engine/scene/scene_object.h"

namespace kvrn {

void UIManager::setInInUIClickedRecording(bool recording) {
  _InInUIClickedRecording = recording;
  notify<&LuaNotifyHandler::GameMainWindow_OnButtonFunctioning>(recording);
}

void UIManager::Motor_SetCanvasEnable(SceneObject* object, bool enable) {
  for (Canvas* canvas : object->getAllBelow<Canvas>(Search::InactiveToo)) {
    if (!canvas->destroyed()) canvas->setEnabled(enable);
  }
}

}  // namespace kvrn
