/*
 * Follows a finger over a scratch card, has the eraser texture rub out along its way and marks the
 * cells it reaches. The cells are laid out once on creation, in the card's own space with the
 * origin in its middle. A press records the starting point, movements advance it from step to
 * step, and the release adds a last step and makes the eraser ready for the next press. The state
 * kept in the eraser decides which presses and releases count, so it has to return to eStart after
 * a stroke.
 */
#include "ui/controls/scratch_card_touch_state.h"

#include "core/logger.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/screen_space.h"
#include "engine/device/input.h"
#include "ui/controls/ui_eraser_texture.h"

namespace kvrn {

// --- The cells ---

void ScratchCardTouchState::onCreated() {
  const RectTransform* card = transform().parent() ? transform().parent()->rect() : nullptr;
  // Without a rectangle above it there are no cells, and the count of scratched ones stays 0.
  if (!card) return;
  m_CardWidth = card->size().x;
  m_CardHeight = card->size().y;
  InitScratchRectInfo();
}

void ScratchCardTouchState::InitScratchRectInfo() {
  // At least 1, so that the card's size is never divided by 0.
  const int columns = std::clamp(CARD_CELL_WIDTH_COUNT, 1, 100);
  const int rows = std::clamp(CARD_CELL_HEIGHT_COUNT, 1, 100);
  const float w = m_CardWidth / static_cast<float>(columns);
  const float h = m_CardHeight / static_cast<float>(rows);
  CARD_MAX_CELL_COUNT = columns * rows;
  for (int i = 0; i < CARD_MAX_CELL_COUNT; ++i) {
    // Cells run row by row from the top left, each given by its lower left corner. On a card of
    // 300 by 200 with 3 columns and 2 rows, cell 4 is in column 1 and row 1, at -50, -100. The
    // loop appends, so it counts on an empty list.
    scratchRectInfo.push_back({w * static_cast<float>(i % columns) - m_CardWidth / 2,
                               m_CardHeight / 2 - h - h * static_cast<float>(i / columns), w, h});
  }
  ResetScratchMarkInfo();
}

int32_t ScratchCardTouchState::GetScratchGridCount() {
  return static_cast<int32_t>(std::count(scratchMarkInfo.begin(), scratchMarkInfo.end(), true));
}

void ScratchCardTouchState::ResetScratchMarkInfo() {
  // Both lists must keep the same length, as OnMouseMove uses the index of a cell for its mark.
  scratchMarkInfo.assign(scratchRectInfo.size(), false);
}

void ScratchCardTouchState::DumpMarkInfo() {
  D::Log("******* Dump ScratchMarkInfo Begin *********");
  for (size_t i = 0; i < scratchMarkInfo.size(); ++i) {
    D::Log(formatText("Index: {0}, Mark: {1}", {i, scratchMarkInfo[i] ? "True" : "False"}));
  }
  D::Log("******* Dump ScratchMarkInfo End *********\n");
}

// --- The stroke ---

std::optional<Vec2> ScratchCardTouchState::onCard(Vec2 screenPoint) const {
  const RectTransform* rect = transform().rect();
  // m_WndCanvas goes before the canvas found above; its camera is needed to turn screen points
  // into the card's space.
  const Canvas* canvas = m_WndCanvas ? m_WndCanvas.get() : Canvas::above(transform());
  const Camera* camera = canvas ? canvas->eventCamera() : nullptr;
  Vec2 point;
  if (!rect || !screenToLocalPoint(*rect, screenPoint, camera, point)) return std::nullopt;
  return point;
}

bool ScratchCardTouchState::isInside(Vec2 point) const {
  return std::abs(point.x) <= m_CardWidth / 2 && std::abs(point.y) <= m_CardHeight / 2;
}

void ScratchCardTouchState::onPointerDown(PointerEvent* event) {
  const Ref<UIEraserTexture> eraser = eraserTextureComp;
  // While a stroke is erasing, the state is no longer eStart, so a second finger is ignored.
  if (!event || !eraser || eraser->EraseState() != EraserState::eStart || eraser->AutoMove())
    return;
  const Vec2 place = event->position;
  finger_ = event;
  start = onCard(place);
  eraser->setMoving(true);
  if (!start || !isInside(*start)) return;  // it may still come onto the card
  eraser->setEraseState(EraserState::eErasing);
  eraser->OnStateChanged(static_cast<int32_t>(EraserState::ePointerClicked));
  // Those who hear of the change may destroy the eraser or alter its state, so both are tested
  // again.
  if (eraser && eraser->EraseState() == EraserState::eErasing) eraser->GenerateMaskGo(place);
}

void ScratchCardTouchState::follow() {
  OnMouseMove(finger_ ? finger_->position : Input::mousePosition());
}

void ScratchCardTouchState::OnMouseMove(Vec2 screenPoint) {
  const std::optional<Vec2> end = onCard(screenPoint);
  if (!start || !end || !isInside(*end)) return;
  const Vec2 way = glm::abs(*end - *start);
  // The larger of the two directions counts: with a threshold of 10, a way of 6 by 8 measures 8
  // and is too short. start then stays where it is, so that slow movements add up.
  if (std::max(way.x, way.y) < MOVE_STEP_THRESHOLD) return;
  if (eraserTextureComp) eraserTextureComp->GenerateMaskGo(screenPoint);
  for (size_t i = 0; i < scratchRectInfo.size(); ++i) {
    // Marks the cell where the step ends, not those it crossed. The break lets a point on a shared
    // border mark one cell only.
    if (!scratchRectInfo[i].contains(*end)) continue;
    scratchMarkInfo[i] = true;
    break;
  }
  start = end;
}

void ScratchCardTouchState::onPointerUp(PointerEvent* event) {
  const Ref<UIEraserTexture> eraser = eraserTextureComp;
  if (!event || !eraser || eraser->AutoMove()) return;
  if (finger_ && finger_ != event) return;  // another finger goes on
  const EraserState state = eraser->EraseState();
  if (state != EraserState::eStart && state != EraserState::eErasing) return;
  eraser->setMoving(false);
  // Must come before start is reset, or the last piece of the stroke would be lost.
  OnMouseMove(event->position);
  start.reset();
  finger_ = nullptr;
  eraser->setEraseState(EraserState::eStart);
}

void ScratchCardTouchState::describe(Class<ScratchCardTouchState>& c) {
  using T = ScratchCardTouchState;
  c.name("ScratchCardTouchState").base<Component>().implements<PointerHandler>();
  // InitScratchRectInfo computes CARD_MAX_CELL_COUNT from the two counts before it, so those
  // decide the grid.
  c.fields<&T::CARD_CELL_WIDTH_COUNT, &T::CARD_CELL_HEIGHT_COUNT, &T::CARD_MAX_CELL_COUNT,
           &T::MOVE_STEP_THRESHOLD, &T::m_WndCanvas, &T::eraserTextureComp>();
  c.methods<&T::GetScratchGridCount, &T::ResetScratchMarkInfo, &T::DumpMarkInfo>();
}

}  // namespace kvrn
