// Long lists whose rows the scripts fill, and what stands on and beside them.
#pragma once

#include "engine/widgets/loop_list.h"

namespace kvrn {

using namespace engine;

class QGUILoopListView final : public LoopList {
 public:
  static void describe(Class<QGUILoopListView>& c) { c.name("QGUILoopListView").base<LoopList>(); }
};

// On a row: which item it shows.
class ScrollID final : public Component {
 public:
  static void describe(Class<ScrollID>& c);

  int32_t id = -1;           // -1 while it shows none
  int32_t templateType = 0;  // which kind of row it is, for the scripts
};

// Tells when the player lets go of a list that he has pulled beyond its end.
class LoopScrollRectBottomRefresh final : public Component {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<LoopScrollRectBottomRefresh>& c);
  LoopScrollRectBottomRefresh();

  static inline float BOTTOM_OFFSET = 0.0001f;
  const Ref<UiEvent<>> onRefreshAction = make<UiEvent<>>();

  void onCreated() override;
  void onUpdate() override;

 private:
  Ref<LoopList> _loopScrollRect;
  float _previousPos = 0;
  bool _leavedBottom = false;
};

}  // namespace kvrn
