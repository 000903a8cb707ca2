/*
 * Three components that don't depend on each other. The first passes touches on the deck to the
 * scripts, the second hides its own object at the start and on a touch of its background, and the
 * third waits for a camera's first picture before it shows an object.
 */
#include "screens/small_screens.h"

#include "core/helpers/extensions.h"
#include "core/script/lua_notify_handler.h"
#include "engine/widgets/control.h"
#include "screens/list_window.h"

namespace kvrn {

// --- GameDeckWnd ---

void GameDeckWnd::onCreated() { takeOver(Inst, this); }
void GameDeckWnd::OnHeadImageClick(int32_t index) {
  notify<&LuaNotifyHandler::GameMainDeckWnd_OnPlayerHeadImageClick>(index);
}
void GameDeckWnd::OnCardPilePointerDown() {
  notify<&LuaNotifyHandler::GameMainDeckWnd_OnCardPilePointerDown>();
}
void GameDeckWnd::OnCardPilePointerClick() {
  notify<&LuaNotifyHandler::GameMainDeckWnd_OnCardPilePointerClick>();
}

// --- TipPanelWnd ---

void TipPanelWnd::onCreated() {
  // The handler holds a reference that it tests, so a click after the panel's end does nothing.
  const Ref<SceneObject> panel = &object();
  Transform* background = object().transform().find("BgBtn");
  if (auto* button = background ? background->object().get<Button>() : nullptr) {
    Extensions::AddListenerExt(button->click, [panel] {
      if (panel) panel->setActive(false);
    });
  } else {
    // A missing button is only logged: the panel is still hidden below, but no touch will close
    // it.
    D::LogError("TipPanelWnd: there is no button at \"BgBtn\"", this);
  }
  panel->setActive(false);
}

// --- CreateRoleWndRtCtrl ---

// On the second frame after the camera's first.
static Routine showLater(Ref<CreateRoleWndRtCtrl> self, int32_t delayFrame) {
  // Runs over several frames. The parameters are copied into the routine, so self remains usable
  // after each wait.
  for (int32_t i = 0; i < delayFrame; ++i) co_await nextFrame();
  if (self->RtTragetObj) self->RtTragetObj->setActive(true);
}

void CreateRoleWndRtCtrl::onEnabled() {
  // Set before the listener is added: false means that there is one to remove.
  m_RmPostCallback = false;
  listener_ = Camera::rendered.add([self = Ref(this)](Camera* camera) {
    // The event comes for every camera, so pictures of other cameras are passed over.
    if (!self || !self->RtCamera || self->RtCamera != camera) return;
    const Ref<CreateRoleWndRtCtrl> screen = self;  // outlives the listener
    screen->activation_ = startRoutine(*screen, showLater(screen, 2));
    screen->RomovePostCallback();
  });
}

void CreateRoleWndRtCtrl::onDisabled() {
  // Without this, a screen disabled during the two frames of waiting would still show its object.
  stopRoutine(activation_);
  RomovePostCallback();
}

void CreateRoleWndRtCtrl::RomovePostCallback() {
  // Makes repeated calls harmless: the listener calls this after the first picture and
  // onDisabled() calls it again, but only the first call removes anything.
  if (std::exchange(m_RmPostCallback, true)) return;
  Camera::rendered.remove(listener_);
}

// --- Descriptions ---

void GameDeckWnd::describe(Class<GameDeckWnd>& c) {
  c.name("Kvrn.UI.GameDeckWnd").base<Component>();
  c.field<&GameDeckWnd::Inst>();
  c.methods<&GameDeckWnd::OnHeadImageClick, &GameDeckWnd::OnCardPilePointerDown,
            &GameDeckWnd::OnCardPilePointerClick>();
}

void TipPanelWnd::describe(Class<TipPanelWnd>& c) { c.name("TipPanelWnd").base<Component>(); }

void CreateRoleWndRtCtrl::describe(Class<CreateRoleWndRtCtrl>& c) {
  c.name("CreateRoleWndRtCtrl").base<Component>();
  c.fields<&CreateRoleWndRtCtrl::RtCamera, &CreateRoleWndRtCtrl::RtTragetObj>();
  c.field<&CreateRoleWndRtCtrl::m_RmPostCallback>().stored(false);
  c.method<&CreateRoleWndRtCtrl::RomovePostCallback>();
}

}  // namespace kvrn
