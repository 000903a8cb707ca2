/*
 * Registers the camera component, its shared instance and the object it sits on.
 */
#include "fx/main_camera.h"

namespace kvrn {

void CMainCamera::describe(Class<CMainCamera>& c) {
  c.name("CMainCamera").base<Component>();
  c.field<&CMainCamera::Inst>();
  c.property<&CMainCamera::CamGo>();
}

}  // namespace kvrn
