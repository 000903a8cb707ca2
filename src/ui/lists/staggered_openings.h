// Lets groups of widgets come into view one after another.
#pragma once

#include "engine/frame/routine.h"
#include "engine/scene/scene_object.h"

namespace engine {
class ScrollView;
class StateMachine;
}  // namespace engine

namespace kvrn {

using namespace engine;

class QGUITabEffectUnit;

// Told with the index of a cell.
using AniCallBack = Callback<void(int32_t)>;

// Plays the cells of a strip in turn and turns its pages meanwhile. Only then can it be scrolled.
class TaskDisplayScrollView final : public Component {
 public:
  static void describe(Class<TaskDisplayScrollView>& c);

  Ref<ScrollView> scrollRect;
  Ref<RectTransform> viewPointTransform;
  Ref<RectTransform> contentTransform;  // its children are the cells
  Ref<SceneObject> cellGo;              // as wide as all of them
  float moveCellTime = 0.2f;            // seconds for the width of a cell
  int32_t pageCount = 3;                // that many are seen at once

  // Takes the place of a run that goes on. The callback comes once, after the last cell; never when
  // a cell has nothing to play.
  void PlayAutoDisplayEffect(const Callback<void()>& callback);
  // Calls back when the state has ended that the animator is in.
  void AniPlay(const Ref<StateMachine>& animator, const AniCallBack& aniCallBack, int32_t index);

  void onStarted() override;
  void onEnabled() override;

 private:
  static Routine display(Ref<TaskDisplayScrollView> self);
  float turnPage(int32_t index);
  void end();

  int32_t m_CurrentIndex = 0, m_TotalCount = 0;
  int32_t m_CurrentDisplayNum = 0;  // that many have come into view
  Callback<void()> m_Callback;
  RoutineHandle running_;
  bool isPlaying_ = false;  // also while it is hidden
};

// Opens the tabs below it, one every few moments.
class StaggeredTabs : public Component {
 public:
  float switchtime = 0;                                 // seconds between two of them
  bool autoScale2Zero = false, autoAlpha2Zero = false;  // hide them until it is their turn
  std::vector<Ref<QGUITabEffectUnit>> qguiTabEffectUnits;

  void StartOpenAnim();

  // Being hidden has stopped those whose turn had not come.
  void onEnabled() override { openOthers(); }

 protected:
  template <class T>
  static void describeTabs(Class<T>& c);

 private:
  static Routine openLater(Ref<StaggeredTabs> self, Ref<QGUITabEffectUnit> unit, float delay);
  void openOthers();

  size_t opened_ = 0;
};

class TestGridEffect final : public StaggeredTabs {
 public:
  static void describe(Class<TestGridEffect>& c);
  static inline Ref<TestGridEffect> Inst;  // the last one
  void onCreated() override { Inst = this; }
};

class TestListEffect final : public StaggeredTabs {
 public:
  static void describe(Class<TestListEffect>& c);
  static inline Ref<TestListEffect> Inst;
  void onCreated() override { Inst = this; }
};

}  // namespace kvrn
