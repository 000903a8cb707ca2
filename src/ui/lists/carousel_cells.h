// A strip of pictures of which the player chooses one. The scripts count its cells from 1.
#pragma once

#include "engine/widgets/carousel.h"

namespace engine {
class Button;
class Image;
class Material;
class ScrollBar;
class StateMachine;
}  // namespace engine

namespace kvrn {

using namespace engine;

// What cells tell their strip. Here they count from 0.
struct CellContext {
  int32_t SelectedIndex = -1;  // none
  Callback<void(int32_t)> OnCellClicked;
  Callback<void(int32_t)> OnUnLockPlayBegin, OnUnLockPlayFinish;
  Callback<void(int32_t)> OnMysteryPlayBegin, OnMysteryPlayFinish, OnPlayMysteryBG;
  Callback<void(SceneObject*, int32_t)> OnCellUpdateContent;
};

// Sits beside its scroller.
class ClickScollerView final : public Carousel<int32_t, CellContext> {
 public:
  static void describe(Class<ClickScollerView>& c);

  Ref<SceneObject> _cellPrefab;
  Ref<ScrollBar> _scrollbar;

  // --- For the scripts ---
  Callback<void(int32_t)> onCellClicked;
  Callback<void(int32_t)> onSelectionChanged;
  Callback<void(int32_t)> onSelectionClick;  // the selected one was tapped
  Callback<void(int32_t)> onUnLockPlayBegin, onUnLockPlayFinish;
  Callback<void(int32_t)> onMysteryPlayBegin, onMysteryPlayFinish, onPlayMysteryBG;
  Callback<void(SceneObject*, int32_t)> onUpdateCellContent;  // the cell is to show its item
  Callback<void()> onScrollingEnd;

  void Fill(int32_t length);
  // Nothing happens for a cell that isn't there. 0 seconds jump.
  void SelectCell(int32_t luaIndex, float time);
  // As a tap would.
  void SelectCellNoTime(int32_t luaIndex);
  void SetSingleTweenTime(float time) { _singleTweenTime = time; }
  void SetDraggable(bool enable);
  CarouselScroller* GetScroller();

  SceneObject* cellTemplate() override { return _cellPrefab; }
  void initialize() override;

 private:
  void UpdateSelection(int32_t index);
  void SelectCellInternal(int32_t index, float time, bool manualClick);

  Ref<CarouselScroller> _scroller;
  float _singleTweenTime = 0.3f;
};

// Its look is a state of its state machine, which follows its place along the strip.
class CellItem final : public CarouselCell<int32_t, CellContext> {
 public:
  static void describe(Class<CellItem>& c);

  Ref<Button> _button;
  Ref<Material> _mysteryMaterial;
  std::vector<Ref<SceneObject>> _activeList, _inActiveList;

  // The names of the states, and of the triggers that lead to them.
  void SetupTriggerAction(const std::string& selectedType, const std::string& movingType);
  void TriggerUnLock();
  void TriggerMystery();
  void TriggerSelected(bool forceTrigger);
  void ResetUI();
  void ResetDefaultMoving();
  void SetToDefaultMovingState(float position);
  // The clips reveal the new picture below the one that the image shows.
  void SetupMysteryMaterial(const Ref<Image>& srcImage, const Ref<Material>& newMaterial);

  // --- Events of its clips ---
  void UnLockPlayBegin() { tell(&CellContext::OnUnLockPlayBegin); }
  void UnLockPlayFinish() { tell(&CellContext::OnUnLockPlayFinish); }
  void MysteryPlayBegin() { tell(&CellContext::OnMysteryPlayBegin); }
  void MysteryPlayFinish() { tell(&CellContext::OnMysteryPlayFinish); }
  void OnPlayMysteryBG() { tell(&CellContext::OnPlayMysteryBG); }

  void onCreated() override;
  void onEnabled() override;
  void onDisabled() override;
  void onDestroyed() override;
  void onLateUpdate() override;
  void initialize() override;
  void showItem(const int32_t& item) override;
  void updatePosition(float position) override;

 private:
  void tell(Callback<void(int32_t)> CellContext::*event) const;
  bool isReady() const;
  bool isIn(int32_t state) const;

  Ref<Material> _mysteryMaterialInst;
  Ref<StateMachine> _animator;
  std::string _selectedName, _movingName;
  int32_t _selectHash = 0, _movingHash = 0;
  bool _selectMovingTriggered = false;
  bool isLeavingSelected_ = false;  // from the trigger until the moving state is there
  float _currentPosition = 0;
  int selectedBefore_ = -1;  // its item, when it was hidden in its selected state
};

}  // namespace kvrn
