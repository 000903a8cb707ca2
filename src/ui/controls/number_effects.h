// Numbers that change with some show.
#pragma once

#include "engine/base/curve.h"
#include "engine/frame/routine.h"
#include "engine/frame/tween.h"
#include "engine/scene/scene_object.h"
#include "engine/script/script_value.h"

namespace engine {
class Label;
}

namespace kvrn {

using namespace engine;

// Counts one by one; each number rises and fades: "+1", "+2", "+3".
class NumAddEffect final : public Component {
 public:
  static void describe(Class<NumAddEffect>& c);

  float Time = 0.067f;  // seconds for each number
  float OffsetY = 71;
  int32_t StartNum = 0, AddNum = 0;

  // In place of what still runs. The object has the text; the callback comes once, at the end.
  // While its object is hidden, it waits; being hidden ends it at its last number.
  void Play(SceneObject* obj, int32_t startNum, int32_t addNum, const ScriptFunction& callBack);

  void onEnabled() override;
  void onDisabled() override;

 private:
  static Routine run(Ref<NumAddEffect> self);
  void show(int64_t number);
  void putBack();

  ScriptFunction m_CallBack;
  RoutineHandle running_;
  bool isWaiting_ = false;
  Ref<Label> text_;
  Vec3 place_{0};  // where the text belongs
  Ref<Tween> rising_, fading_;
};

// Runs along a curve from one sum of money to another. The scripts write the sums.
class NumberScroll final : public Component {
 public:
  static void describe(Class<NumberScroll>& c);

  Curve AniCurve = Curve::straight();
  Ref<Label> ScrollText;  // its own unless set
  bool FormatMoneyString = true, ShowThousandSeparator = false;

  void StartScroll(int32_t startVal, int32_t endVal, float scrollTime);
  std::string GetMoneyAfterFormatStr(int32_t moneyCount);
  bool IsScrolling() const { return mIsScrolling; }
  void setIsScrolling(bool scrolling) { mIsScrolling = scrolling; }

  void onUpdate() override;

 private:
  int32_t mStartVal = 0, mEndVal = 0;
  float mScrollTime = 0, mUpdateScrollTime = 0;
  bool mIsScrolling = false;
};

}  // namespace kvrn
