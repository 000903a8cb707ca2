#include "fx/main_camera.h"

namespace kvrn {

void CMainCamera::describe(Class<CMainCamera>& c) {
  c.name("CMainCamera").base<Component>();
  c.field<&CMainCamera::Inst>("Inst");
  c.property<&CMainCamera::CamGo>("CamGo");
}

}  // namespace kvrn
