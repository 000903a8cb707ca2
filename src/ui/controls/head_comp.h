// The picture of a player with all that belongs to it: frame, medal, badge, title.
#pragma once

#include "engine/scene/scene_object.h"

namespace engine {
class Canvas;
}

namespace kvrn {

using namespace engine;

class RectClipSync;

// Brings what all players' heads are made of.
class HeadCompManager final : public Component {
 public:
  static void describe(Class<HeadCompManager>& c);

  static inline Ref<HeadCompManager> Inst;
  Ref<SceneObject> Template;

  void onCreated() override { Inst = this; }
};

class HeadComp final : public Component {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<HeadComp>& c);
  HeadComp();

  Value OwnerId;  // of the assets shown here, and of nothing else
  Ref<engine::Canvas> Canvas;
  bool VisiableInMask = false;
  Ref<RectClipSync> ClipSync;

  // The assets of an earlier owner are given back.
  void SetOwnerId(const Value& wndOwnerId);
  void SetWndCanvas(engine::Canvas* canvas);
  void SetVisableInMask(bool mask);
  void SetRectClipSync(RectClipSync* clipSync);
  void InitComponent();
  // Gives back what is loaded for it, as a row does that goes back to its pool.
  void ResetResources();
  // Gone at once for whoever asks IsMarkDestroy.
  void DestroySelf();
  bool IsMarkDestroy();

  void onDestroyed() override;

 private:
  Ref<SceneObject> view;
  bool isMarkDestroy = false;
};

}  // namespace kvrn
