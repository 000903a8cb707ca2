// Which parts of a scratch card the finger has touched.
#pragma once

#include "engine/canvas/pointer_event.h"

namespace engine {
class Canvas;
}

namespace kvrn {

using namespace engine;

class UIEraserTexture;

// Stands in the middle of the card, below the card's object, and takes the touches. The card is
// divided into cells, row by row from the top left.
class ScratchCardTouchState final : public Component, public PointerHandler {
 public:
  static void describe(Class<ScratchCardTouchState>& c);

  int32_t CARD_CELL_WIDTH_COUNT = 3, CARD_CELL_HEIGHT_COUNT = 4;
  static inline int32_t CARD_MAX_CELL_COUNT = 12;  // of the last card
  static inline double MOVE_STEP_THRESHOLD = 10;   // a shorter way is none
  Ref<Canvas> m_WndCanvas;                         // of the window; the nearest one unless set
  Ref<UIEraserTexture> eraserTextureComp;

  int32_t GetScratchGridCount();  // the cells that were touched
  void ResetScratchMarkInfo();
  void DumpMarkInfo();

  // The finger that scratches, or the mouse, is where it is now.
  void follow();

  void onCreated() override;
  void onPointerDown(PointerEvent* event) override;
  void onPointerUp(PointerEvent* event) override;

 private:
  void InitScratchRectInfo();
  void OnMouseMove(Vec2 screenPoint);
  std::optional<Vec2> onCard(Vec2 screenPoint) const;
  bool isInside(Vec2 point) const;

  float m_CardWidth = 0, m_CardHeight = 0;
  std::vector<Rect> scratchRectInfo;
  std::vector<bool> scratchMarkInfo;
  std::optional<Vec2> start;  // the last point of the stroke that counted
  Ref<PointerEvent> finger_;
};

}  // namespace kvrn
