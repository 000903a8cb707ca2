// What a finger does to the objects under it, and how components hear of it.
#pragma once

#include "engine/render/camera.h"
#include "engine/scene/scene_object.h"

namespace engine {

// The numbers are known to scripts and content.
enum class PointerKind {
  Enter,
  Exit,
  Down,
  Up,
  Click,
  Drag,
  Drop,
  Scroll,
  UpdateSelected,  // in every frame, for the selected object
  Select,
  Deselect,
  Move,
  PrepareDrag,
  BeginDrag,
  EndDrag,
  Submit,
  Cancel,
};

enum class PointerButton { Left, Right, Middle };

// Something under a point of the screen.
struct PointerHit {
  static void describe(Class<PointerHit>& c);

  Ref<SceneObject> object;
  Ref<Component> caster;  // who has found it: a PointerCaster or a SceneCaster
  float distance = 0;     // from the camera; 0 on overlays
  Vec3 worldPosition{0};
  Vec2 screenPosition{0};

  bool isValid() const { return object && caster; }
  // None on overlays.
  Camera* camera() const;
};

// One for each finger, from its way down to its way up. Handlers may change what they like: the
// next events of the finger go by it.
class PointerEvent final : public Object {
 public:
  static void describe(Class<PointerEvent>& c);

  int pointerId = 0;  // the finger
  PointerButton button = PointerButton::Left;
  Vec2 position{0}, delta{0}, pressPosition{0}, scrollDelta{0};
  float clickTime = 0;  // unscaled time of the last press
  int clickCount = 0;   // 2 for the second of two quick clicks
  bool dragging = false;

  Ref<SceneObject> hovered;      // the object under the pointer
  Ref<SceneObject> pressTarget;  // has heard "down" and will hear "up"
  Ref<SceneObject> dragTarget;   // hears of the drag
  Ref<Camera> pressCamera;       // none on overlays
  PointerHit pressHit, currentHit;

  std::string toText() const override;
};

// An interface of components. Override what is needed, publicly; only overridden operations are
// ever called. Code may call them, too, and the event may be none then.
class PointerHandler {
 public:
  static void describe(Class<PointerHandler>& c);

  // A component may decline a kind that its class handles; then the next object above is asked.
  virtual bool handles(PointerKind) const { return true; }

  virtual void onPointerEnter(PointerEvent*) {}
  virtual void onPointerExit(PointerEvent*) {}
  virtual void onPointerDown(PointerEvent*) {}
  virtual void onPointerUp(PointerEvent*) {}
  virtual void onPointerClick(PointerEvent*) {}
  virtual void onDrag(PointerEvent*) {}
  virtual void onDrop(PointerEvent*) {}
  virtual void onScroll(PointerEvent*) {}
  virtual void onUpdateSelected(PointerEvent*) {}
  virtual void onSelect(PointerEvent*) {}
  virtual void onDeselect(PointerEvent*) {}
  virtual void onMove(PointerEvent*) {}
  virtual void onPrepareDrag(PointerEvent*) {}
  virtual void onBeginDrag(PointerEvent*) {}
  virtual void onEndDrag(PointerEvent*) {}
  virtual void onSubmit(PointerEvent*) {}
  virtual void onCancel(PointerEvent*) {}

  // Which of them a class overrides: a bit for each kind.
  struct InterfaceHooks {
    template <class T>
    static constexpr uint32_t of() {
      using Plain = void (PointerHandler::*)(PointerEvent*);
      uint32_t hooks = 0, bit = 1;
      auto look = [&](auto method) {
        if (!std::is_same_v<decltype(method), Plain>) hooks |= bit;
        bit <<= 1;
      };
      look(&T::onPointerEnter);
      look(&T::onPointerExit);
      look(&T::onPointerDown);
      look(&T::onPointerUp);
      look(&T::onPointerClick);
      look(&T::onDrag);
      look(&T::onDrop);
      look(&T::onScroll);
      look(&T::onUpdateSelected);
      look(&T::onSelect);
      look(&T::onDeselect);
      look(&T::onMove);
      look(&T::onPrepareDrag);
      look(&T::onBeginDrag);
      look(&T::onEndDrag);
      look(&T::onSubmit);
      look(&T::onCancel);
      return hooks;
    }
  };

 protected:
  ~PointerHandler() = default;
};

// Calls all enabled handlers of the kind on the object. False when there are none.
bool execute(SceneObject* object, PointerKind kind, PointerEvent* event);
// On the nearest object at or above that has some; answers which one, or none.
SceneObject* executeUp(SceneObject* object, PointerKind kind, PointerEvent* event);
// Only finds it.
SceneObject* handlerAbove(SceneObject* object, PointerKind kind);

}  // namespace engine
