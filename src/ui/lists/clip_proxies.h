// Masks for what isn't below them, and masks that stay within another rectangle.
#pragma once

#include "engine/canvas/clip_rect.h"
#include "engine/canvas/graphic.h"
#include "engine/canvas/ui_event.h"
#include "engine/scene/transform.h"

namespace kvrn {

using namespace engine;

// Is clipped like any graphic, draws nothing, and has others clipped the same way.
class ClipProxy final : public Graphic {
 public:
  static void describe(Class<ClipProxy>& c);

  std::vector<Ref<Graphic>> _manualMaskables;  // none: all that are active below it by then

  // With the rectangle, and whether it counts.
  const Ref<UiEvent<Rect, bool>> onCull = make<UiEvent<Rect, bool>>();
  const Ref<UiEvent<Rect, bool>> onSetClipRect = make<UiEvent<Rect, bool>>();

  void clip(const Rect& rectangle, bool valid) override;
  void cull(const Rect& rectangle, bool valid) override;
  void onCreated() override;
  void onLateUpdate() override;

 protected:
  void populate(MeshBuilder&) override {}

 private:
  struct Listed {
    Ref<Graphic> graphic;
    uint32_t placeVersion = 0;  // where it was culled last
  };
  void cull(Listed& listed);

  std::vector<Listed> _maskableList;
  std::pair<Rect, bool> culled_;  // what the mask has said last
};

// Shows nothing outside of a rectangle that it follows.
class DynamicRectMask2D final : public Component {
 public:
  static void describe(Class<DynamicRectMask2D>& c);

  Ref<RectTransform> ClipRefRectTransform;
  bool IgnoreYClip = true;  // only its left and right sides give way
  bool AutoFindRefRectTransform = false;

  void onCreated() override;
  void onStarted() override { follow(); }
  void onEnabled() override { follow(); }
  void onLateUpdate() override { follow(); }

 private:
  void follow();

  Ref<ClipRect> mask_;
};

// On the rectangle that masks below it find by themselves.
class DynamicRectMask2DFollowTarget final : public Component {
 public:
  static void describe(Class<DynamicRectMask2DFollowTarget>& c);

  RectTransform* RefRectTransform() const { return transform().rect(); }
};

}  // namespace kvrn
