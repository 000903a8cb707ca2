// Parts of single screens.
#pragma once

#include "engine/frame/routine.h"
#include "engine/render/camera.h"
#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

// Tells the scripts what is touched on the card table's deck.
class GameDeckWnd final : public Component {
 public:
  static void describe(Class<GameDeckWnd>& c);

  static inline Ref<GameDeckWnd> Inst;

  void OnHeadImageClick(int32_t index);
  void OnCardPilePointerDown();
  void OnCardPilePointerClick();

  void onCreated() override;
};

// A tip that a touch beside it hides. The scripts show it.
class TipPanelWnd final : public Component {
 public:
  static void describe(Class<TipPanelWnd>& c);
  void onCreated() override;
};

// Shows a picture that a camera draws only once there is something on it.
class CreateRoleWndRtCtrl final : public Component {
 public:
  static void describe(Class<CreateRoleWndRtCtrl>& c);

  Ref<Camera> RtCamera;
  Ref<SceneObject> RtTragetObj;

  void RomovePostCallback();

  void onEnabled() override;
  void onDisabled() override;

 private:
  bool m_RmPostCallback = true;  // nobody listens to the cameras
  ListenerId listener_ = 0;
  RoutineHandle activation_;
};

}  // namespace kvrn
