#include "cards/choose_color_model_click.h"

#include "engine/base/log.h"

namespace kvrn {

void ChooseColorModelClick::PlayClickAnim(int32_t idx) {
  if (std::exchange(ChoosingColor, true)) return;
  const std::string index = std::to_string(idx);
  if (idx < 0 || idx > 3) log::error("illegal index:" + index);
  // The models aren't there yet.
  log::error("renderObject is null! index:" + index);
}

void ChooseColorModelClick::describe(Class<ChooseColorModelClick>& c) {
  c.name("ChooseColorModelClick").base<Component>();
  c.field<&ChooseColorModelClick::ChoosingColor>();
  c.method<&ChooseColorModelClick::PlayClickAnim>();
  c.method<&ChooseColorModelClick::HideEffect>();
}

}  // namespace kvrn
