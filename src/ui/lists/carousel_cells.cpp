/*
 * Drives a carousel strip and the animated cells in it. The strip gives its cells a shared
 * context; a cell reports events there by its index from 0, and the strip passes them to script
 * callbacks with 1 added. A selection is stored in the context, the cells are refreshed and the
 * script is told before the strip scrolls. Each cell turns its place on the strip into a time
 * within an animation state, and remembers while hidden what to show when it comes back.
 * SetupTriggerAction has to name a cell's selected and moving states before they are used.
 */
#include "ui/lists/carousel_cells.h"

#include <numeric>

#include "core/helpers/extensions.h"
#include "core/logger.h"
#include "engine/animation/state_machine.h"
#include "engine/canvas/image.h"
#include "engine/frame/ease.h"
#include "engine/render/material.h"
#include "engine/widgets/control.h"
#include "engine/widgets/slider.h"

namespace kvrn {

// --- ClickScollerView ---

CarouselScroller* ClickScollerView::GetScroller() {
  // Kept once found and searched for again while null. Callers test this result before they use
  // _scroller directly.
  if (!_scroller) _scroller = object().get<CarouselScroller>();
  return _scroller;
}

void ClickScollerView::initialize() {
  // The strip may be gone when a cell tells it something.
  const Ref<ClickScollerView> self = this;
  auto passOn = [&](Callback<void(int32_t)> ClickScollerView::*callback) {
    // Copies self and the member pointer, because it outlives initialize. The callback is read
    // only when an event comes, so a script can set or replace it later. Cell 0 reaches the script
    // as 1.
    return [self, callback](int32_t index) {
      if (self) ((*self).*callback)(index + 1);
    };
  };
  context.OnCellClicked = passOn(&ClickScollerView::onCellClicked);
  context.OnUnLockPlayBegin = passOn(&ClickScollerView::onUnLockPlayBegin);
  context.OnUnLockPlayFinish = passOn(&ClickScollerView::onUnLockPlayFinish);
  context.OnMysteryPlayBegin = passOn(&ClickScollerView::onMysteryPlayBegin);
  context.OnMysteryPlayFinish = passOn(&ClickScollerView::onMysteryPlayFinish);
  context.OnPlayMysteryBG = passOn(&ClickScollerView::onPlayMysteryBG);
  context.OnCellUpdateContent = [self](SceneObject* cell, int32_t index) {
    if (self) self->onUpdateCellContent(cell, index + 1);
  };

  // The context is complete by now, so cells can report even where there is no scroller.
  if (!GetScroller()) return;
  _scroller->positionChanged->add([self](float position) {
    if (self) self->setPosition(position);
  });
  _scroller->selectionChanged->add([self](int index) {
    if (self) self->UpdateSelection(index);
  });
  _scroller->ended->add([self] {
    if (self) self->onScrollingEnd();
  });
}

void ClickScollerView::Fill(int32_t length) {
  constexpr int32_t kMost = 100000;
  // Keeps the count within range: -5 becomes 0 and 250000 becomes 100000.
  length = std::clamp(length, 0, kMost);
  if (length > 0) {
    // Each item's value is its own index: Fill(3) gives 0, 1, 2.
    std::vector<int32_t> numbers(length);
    std::iota(numbers.begin(), numbers.end(), 0);
    setItems(std::move(numbers));
  }
  if (GetScroller()) _scroller->setCount(length);
}

void ClickScollerView::UpdateSelection(int32_t index) {
  // Stores the new index and compares the old one in one step. The scroller may report an index
  // that SelectCellInternal has already set, and the script is then not told twice. The index is
  // stored before refresh, so the cells see the new selection.
  if (std::exchange(context.SelectedIndex, index) == index) return;
  refresh();
  D::guarded([&] { onSelectionChanged(index + 1); }, this);
}

void ClickScollerView::SelectCellInternal(int32_t index, float time, bool manualClick) {
  if (index < 0 || index >= itemCount()) return;
  // A click on the selected cell is reported as such and neither changes the selection nor
  // scrolls.
  if (manualClick && index == context.SelectedIndex) return onSelectionClick(index + 1);
  UpdateSelection(index);
  if (GetScroller()) _scroller->scrollTo(index, time, ease::OutCubic);
}

void ClickScollerView::SelectCell(int32_t luaIndex, float time) {
  // A script's 1 becomes index 0, and its 0 becomes -1, which is ignored. Since this is no manual
  // click, choosing the selected cell scrolls to it again.
  SelectCellInternal(luaIndex - 1, time, false);
}

void ClickScollerView::SelectCellNoTime(int32_t luaIndex) {
  // Counts as a manual click and takes the strip's own tween time, so on the selected cell it
  // leads to onSelectionClick.
  SelectCellInternal(luaIndex - 1, _singleTweenTime, true);
}

void ClickScollerView::SetDraggable(bool enable) {
  if (GetScroller()) _scroller->draggable = enable;
}

// --- CellItem ---

static const int32_t kDefaultMoving = nameHash("DefaultMoving");

void CellItem::onCreated() {
  _animator = object().get<StateMachine>();
  // A copy for this cell alone, so what SetupMysteryMaterial sets does not show in other cells.
  // The cell owns it and destroys it in onDestroyed.
  if (_mysteryMaterial) _mysteryMaterialInst = make<Material>(_mysteryMaterial.get());
}

void CellItem::onDestroyed() { destroy(_mysteryMaterialInst); }

void CellItem::initialize() {
  if (!_button) return;
  Extensions::AddListenerExt(_button->click, [self = Ref(this)] {
    if (self) self->tell(&CellContext::OnCellClicked);
  });
}

// The template has no strip.
void CellItem::tell(Callback<void(int32_t)> CellContext::*event) const {
  if (context) ((*context).*event)(index);
}

void CellItem::showItem(const int32_t&) { context->OnCellUpdateContent(&object(), index); }

bool CellItem::isReady() const { return _animator && _animator->isActive(); }
// Reads _animator unchecked, so callers test it or isReady first.
bool CellItem::isIn(int32_t state) const { return _animator->state().nameHash == state; }

// Its state machine begins anew whenever it is shown.
void CellItem::onEnabled() {
  if (index < 0 || !_animator) return;
  // Time 1 is the end of the selected state, so a cell that was selected appears so without
  // playing the change again. A cell given another item in the meantime does not match and takes
  // its place on the strip instead.
  if (index == selectedBefore_)
    _animator->play(_selectHash, 0, 1);
  else
    _animator->play(kDefaultMoving, 0, _currentPosition);
}

// Only the selected state is remembered. -1 matches no item, because onEnabled leaves on a
// negative index.
void CellItem::onDisabled() { selectedBefore_ = _animator && isIn(_selectHash) ? index : -1; }

void CellItem::updatePosition(float position) {
  if (std::abs(position - _currentPosition) < 1e-6f) return;
  if (!isActive()) {  // it stands there when it is shown
    _currentPosition = position;
    // The strip has moved the hidden cell, so it must not come back as selected.
    selectedBefore_ = -1;
  }
  if (!isReady()) return;
  if (isIn(_selectHash)) {
    // Fires once for each selection; later movements while the change is still under way only
    // update _currentPosition. TriggerSelected arms it again.
    if (!std::exchange(_selectMovingTriggered, true)) {
      _animator->setTrigger(_movingHash);
      isLeavingSelected_ = true;
    }
  } else {
    // The position serves as the time within the state: 0.25 shows the pose a quarter of the way
    // through.
    _animator->play(isIn(_movingHash) ? _movingHash : kDefaultMoving, 0, position);
  }
  _currentPosition = position;
}

// The trigger leads to the beginning of the moving state, which is how a cell looks at the strip's
// end.
void CellItem::onLateUpdate() {
  // Waits, over several frames if need be, until the state machine has reached the moving state.
  if (!isLeavingSelected_ || !isReady() || !isIn(_movingHash)) return;
  isLeavingSelected_ = false;
  _animator->play(_movingHash, 0, _currentPosition);
  _animator->update(0);
}

void CellItem::SetupTriggerAction(const std::string& selectedType, const std::string& movingType) {
  _selectedName = selectedType;
  _movingName = movingType;
  // The same hash is used to fire the trigger and to recognise the state, so both must bear the
  // same name in the state machine.
  _selectHash = nameHash(selectedType);
  _movingHash = nameHash(movingType);
}

void CellItem::TriggerSelected(bool forceTrigger) {
  if (!isActive()) selectedBefore_ = index;  // it is in that state when it is shown
  // Unless forced, selection starts only from one of the two moving states, so a selected cell
  // does not start over.
  if (!isReady() || !(forceTrigger || isIn(kDefaultMoving) || isIn(_movingHash))) return;
  _animator->setTrigger(_selectHash);
  _selectMovingTriggered = false;
}

void CellItem::TriggerUnLock() {
  if (isReady() && isIn(kDefaultMoving)) _animator->setTrigger("UnLock");
}

void CellItem::TriggerMystery() {
  if (isReady()) _animator->setTrigger("Mystery");
}

void CellItem::ResetDefaultMoving() {
  // Keeps the position, so only the state changes and the cell does not jump along the strip.
  if (isReady() && isIn(_movingHash)) _animator->play(kDefaultMoving, 0, _currentPosition);
}

void CellItem::SetToDefaultMovingState(float position) {
  if (isReady()) _animator->play(kDefaultMoving, 0, position);
}

void CellItem::ResetUI() {
  for (SceneObject* part : _activeList) {
    if (part) part->setActive(true);
  }
  // Comes second, so a part in both lists ends up inactive. Empty entries are skipped in both.
  for (SceneObject* part : _inActiveList) {
    if (part) part->setActive(false);
  }
}

void CellItem::SetupMysteryMaterial(const Ref<Image>& srcImage, const Ref<Material>& newMaterial) {
  // Read before the image gets the mystery material, since its textures are copied from here. The
  // call needs an image, a new material and a _mysteryMaterial set on the cell, without which no
  // copy was made.
  const Ref<Material> shown = srcImage->material();
  Material& mystery = *_mysteryMaterialInst;
  mystery.setNumber("_Clip", 0);
  mystery.setColor("_RampColor", {0, 0, 0, 1});
  mystery.setTexture("_MainTex", shown->texture("_MainTex"));
  mystery.setTexture("_MainTexAlpha", shown->texture("_AlphaTex"));
  mystery.setTexture("_UnderTex", newMaterial->texture("_MainTex"));
  mystery.setTexture("_UnderTexAlpha", newMaterial->texture("_AlphaTex"));
  srcImage->setMaterial(_mysteryMaterialInst);
}

// --- Descriptions ---

void ClickScollerView::describe(Class<ClickScollerView>& c) {
  using View = ClickScollerView;
  c.name("ClickScollerView").base<CarouselBase>();
  c.fields<&View::_cellPrefab, &View::_scrollbar, &View::_singleTweenTime, &View::onCellClicked,
           &View::onSelectionChanged, &View::onSelectionClick, &View::onUnLockPlayBegin,
           &View::onUnLockPlayFinish, &View::onMysteryPlayBegin, &View::onMysteryPlayFinish,
           &View::onPlayMysteryBG, &View::onUpdateCellContent, &View::onScrollingEnd>();
  // SelectCellInternal and UpdateSelection, which count from 0, are not listed; scripts select
  // through the methods that count from 1.
  c.methods<&View::Fill, &View::SelectCell, &View::SelectCellNoTime, &View::SetSingleTweenTime,
            &View::SetDraggable, &View::GetScroller>();
}

void CellItem::describe(Class<CellItem>& c) {
  c.name("CellItem").base<CarouselCellBase>();
  c.fields<&CellItem::_button, &CellItem::_mysteryMaterial, &CellItem::_activeList,
           &CellItem::_inActiveList>();
  c.methods<&CellItem::SetupTriggerAction, &CellItem::TriggerUnLock, &CellItem::TriggerMystery,
            &CellItem::TriggerSelected, &CellItem::ResetUI, &CellItem::ResetDefaultMoving,
            &CellItem::SetToDefaultMovingState, &CellItem::SetupMysteryMaterial,
            &CellItem::UnLockPlayBegin, &CellItem::UnLockPlayFinish, &CellItem::MysteryPlayBegin,
            &CellItem::MysteryPlayFinish, &CellItem::OnPlayMysteryBG>();
}

}  // namespace kvrn
