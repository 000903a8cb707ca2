#include "fx/main_camera.h"

namespace kvrn {

void CMainCamera::describe(Class<CMainCamera>& c) {
  c.name("CMainCamera").base<Component>();
  c.field<&CMainCamera::Inst>("Inst");
  c.property<&CMainCamera::CamGo>("CamGo");
}

void FastMobileBloom::describe(Class<FastMobileBloom>& c) {
  c.name("FastMobileBloom").base<ScreenEffect>();
}

void ColorCorrection::describe(Class<ColorCorrection>& c) {
  c.name("ColorCorrection").base<ScreenEffect>();
  c.field<&ColorCorrection::saturation>("saturation");
}

}  // namespace kvrn
