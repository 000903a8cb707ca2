// Rows of the windows' long lists.
#pragma once

#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

// A row that can be found by the place, counted from 0, that its list has given it.
class ILoopScrollRectGoIdx {
 public:
  virtual int32_t GetIndex() = 0;
  virtual SceneObject* GetGo() = 0;

 protected:
  ~ILoopScrollRectGoIdx() = default;
};

// What all rows have in common.
class RowTemplate : public Component, public ILoopScrollRectGoIdx {
 public:
  static void describe(Class<RowTemplate>& c);

  int32_t m_Index = 0;

  int32_t GetIndex() override { return m_Index; }
  SceneObject* GetGo() override { return &object(); }
};

class PromoteAniWnd_ItemTemplate final : public RowTemplate {
 public:
  static void describe(Class<PromoteAniWnd_ItemTemplate>& c) {
    c.name("PromoteAniWnd_ItemTemplate").base<RowTemplate>();
  }
};
class SpectatorWnd_FriendItemTemplate final : public RowTemplate {
 public:
  static void describe(Class<SpectatorWnd_FriendItemTemplate>& c) {
    c.name("SpectatorWnd_FriendItemTemplate").base<RowTemplate>();
  }
};
class SpectatorWnd_HighEndPlayerItemTemplate final : public RowTemplate {
 public:
  static void describe(Class<SpectatorWnd_HighEndPlayerItemTemplate>& c) {
    c.name("SpectatorWnd_HighEndPlayerItemTemplate").base<RowTemplate>();
  }
};

}  // namespace kvrn
