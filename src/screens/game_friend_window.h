// The window of friends. The scripts fill its lists themselves; other windows' rows reach the
// scripts through it.
#pragma once

#include "engine/object/callback.h"
#include "engine/scene/scene_object.h"
#include "engine/widgets/loop_list.h"

namespace kvrn {

using namespace engine;

// What the scripts bring for the window.
class GameFriendWndMainHandler final : public Object {
 public:
  static void describe(Class<GameFriendWndMainHandler>& c);

  Callback<void(int32_t iType, int32_t idx)> OnHeadClick;
  Callback<void(int32_t idx)> OnAddFriend, OnAcceptFriend, OnRefuseFriend;
  Callback<void(Value ownerId, SceneObject* go, int32_t headMedalId)> UpdateHeadMedalById;
  Callback<void(Value ownerId, SceneObject* go, int32_t VipLevel, int32_t VipHideFlag)>
      UpdateVipLevelById;
  Callback<void(SceneObject* go, std::string FacebookId)> UpdateFBIconById;
};

class GameFriendWndMain final : public Component {
 public:
  static void describe(Class<GameFriendWndMain>& c);

  static inline Ref<GameFriendWndMain> Inst;
  Ref<LoopList> nearByFriendScrollRect, requestFriendScrollRect;
  Ref<GameFriendWndMainHandler> notifyHandler;
  Value m_WndOwner;  // for whom pictures of players are loaded

  void UpdateWndOwner(const Value& owner) { m_WndOwner = owner; }
  void OnDestory() {}  // the scripts call it on every window of a list

  // Through the scripts' handler; nothing happens without the window or its function.
  static void UpdateHeadMedal(SceneObject* go, int32_t id);
  static void UpdateVipLevel(SceneObject* go, int32_t id, int32_t VipHideFlag);
  static void UpdateFBIcon(SceneObject* go, const std::string& id);
  static Value owner() { return Inst ? Inst->m_WndOwner : Value(); }

  void onCreated() override;
  void onDestroyed() override;
};

}  // namespace kvrn
