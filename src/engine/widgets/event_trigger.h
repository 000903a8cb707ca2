// Pointer events as events that anybody can listen to.
#pragma once

#include "engine/canvas/pointer_event.h"
#include "engine/canvas/ui_event.h"

namespace engine {

// Handles only the kinds that it has entries for: the others go on to the objects above.
class EventTrigger final : public Component, public PointerHandler {
 public:
  static void describe(Class<EventTrigger>& c);

  using Event = UiEvent<PointerEvent*>;
  struct Entry {
    PointerKind kind;
    Ref<Event> event;
    bool isStored = false;  // comes from content, and goes into copies
  };
  // May change at any time.
  std::vector<Entry> entries;

  // A new entry at the end.
  Event* add(PointerKind kind);
  void remove(const Event* event);

  bool handles(PointerKind kind) const override;

  void onPointerEnter(PointerEvent* event) override { raise(PointerKind::Enter, event); }
  void onPointerExit(PointerEvent* event) override { raise(PointerKind::Exit, event); }
  void onPointerDown(PointerEvent* event) override { raise(PointerKind::Down, event); }
  void onPointerUp(PointerEvent* event) override { raise(PointerKind::Up, event); }
  void onPointerClick(PointerEvent* event) override { raise(PointerKind::Click, event); }
  void onDrag(PointerEvent* event) override { raise(PointerKind::Drag, event); }
  void onDrop(PointerEvent* event) override { raise(PointerKind::Drop, event); }
  void onScroll(PointerEvent* event) override { raise(PointerKind::Scroll, event); }
  void onUpdateSelected(PointerEvent* event) override { raise(PointerKind::UpdateSelected, event); }
  void onSelect(PointerEvent* event) override { raise(PointerKind::Select, event); }
  void onDeselect(PointerEvent* event) override { raise(PointerKind::Deselect, event); }
  void onMove(PointerEvent* event) override { raise(PointerKind::Move, event); }
  void onPrepareDrag(PointerEvent* event) override { raise(PointerKind::PrepareDrag, event); }
  void onBeginDrag(PointerEvent* event) override { raise(PointerKind::BeginDrag, event); }
  void onEndDrag(PointerEvent* event) override { raise(PointerKind::EndDrag, event); }
  void onSubmit(PointerEvent* event) override { raise(PointerKind::Submit, event); }
  void onCancel(PointerEvent* event) override { raise(PointerKind::Cancel, event); }

 private:
  void raise(PointerKind kind, PointerEvent* event);
};

}  // namespace engine
