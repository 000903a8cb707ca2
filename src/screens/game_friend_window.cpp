/*
 * Passes requests to fill in a player's medal, level or icon on to functions that the scripts have
 * set. The calls are static and find their way through the current window to its handler, so rows
 * of other windows can use them without knowing it.
 */
#include "screens/game_friend_window.h"

#include "screens/list_window.h"

namespace kvrn {

static Ref<GameFriendWndMainHandler> handler() {
  // Callers hold the handler by a reference of their own, so it outlasts the call even if the
  // window is destroyed during it.
  return GameFriendWndMain::Inst ? GameFriendWndMain::Inst->notifyHandler : nullptr;
}

void GameFriendWndMain::UpdateHeadMedal(SceneObject* go, int32_t id) {
  if (const auto scripts = handler()) scripts->UpdateHeadMedalById(owner(), go, id);
}

void GameFriendWndMain::UpdateVipLevel(SceneObject* go, int32_t id, int32_t VipHideFlag) {
  if (const auto scripts = handler()) scripts->UpdateVipLevelById(owner(), go, id, VipHideFlag);
}

void GameFriendWndMain::UpdateFBIcon(SceneObject* go, const std::string& id) {
  if (const auto scripts = handler()) scripts->UpdateFBIconById(go, id);
}

void GameFriendWndMain::onCreated() { takeOver(Inst, this); }

void GameFriendWndMain::onDestroyed() {
  // From here on, calls that still reach this window find no handler and do nothing.
  m_WndOwner = nullptr;
  notifyHandler = nullptr;
}

void GameFriendWndMainHandler::describe(Class<GameFriendWndMainHandler>& c) {
  using Handler = GameFriendWndMainHandler;
  c.name("GameFriendWndMainHandler").base<Object>();
  c.constructor<>();
  c.fields<&Handler::OnHeadClick, &Handler::OnAddFriend, &Handler::OnAcceptFriend,
           &Handler::OnRefuseFriend, &Handler::UpdateHeadMedalById, &Handler::UpdateVipLevelById,
           &Handler::UpdateFBIconById>();
}

void GameFriendWndMain::describe(Class<GameFriendWndMain>& c) {
  using Window = GameFriendWndMain;
  c.name("GameFriendWndMain").base<Component>();
  c.fields<&Window::Inst, &Window::nearByFriendScrollRect, &Window::requestFriendScrollRect>();
  c.field<&Window::notifyHandler>().stored(false);
  c.field<&Window::m_WndOwner>().stored(false);
  // The same field under a second name, so both names reach one value.
  c.field<&Window::m_WndOwner>("WndOwner").stored(false);
  c.methods<&Window::UpdateWndOwner, &Window::OnDestory>();
}

}  // namespace kvrn
