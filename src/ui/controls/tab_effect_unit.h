// Lets a tab come into view.
#pragma once

#include "ui/controls/button_units.h"

namespace engine {
class FadeGroup;
}

namespace kvrn {

using namespace engine;

class QGUITabEffectUnit final : public PressAnimation {
 public:
  static void describe(Class<QGUITabEffectUnit>& c);

  static constexpr const char* OPEN = "Open";

  Ref<Clip> OpenAnim;

  // Both hide what it shows until the tab is opened.
  void Scale2Zero();
  void Alpha2Zero();
  void OnTabOpen();
  void ResetTabOpenState();

  void onCreated() override;
  void onPointerDown(PointerEvent* event) override;
  void onPointerUp(PointerEvent* event) override;

 private:
  Ref<FadeGroup> _canvasGroup;
};

}  // namespace kvrn
