// Shows how much time is left.
#pragma once

#include "engine/frame/routine.h"
#include "engine/scene/scene_object.h"

namespace engine {
class Label;
}

namespace kvrn {

using namespace engine;

class CountDownTimer final : public Component {
 public:
  static void describe(Class<CountDownTimer>& c);

  Ref<Label> m_TextTimer;
  Callback<void()> m_EndCb;

  // Takes the place of the countdown that runs. The callback comes once, at the end. While the
  // object is hidden, it waits; being hidden ends one that runs.
  void StartCountDown(float leftTime, const Callback<void()>& endCb);
  void Reset();  // without the callback
  void onEnabled() override;
  // "02:05:09", "05:09", "00:09".
  static std::string GetStandardTimeString(float seconds);

 private:
  static Routine countDown(Ref<CountDownTimer> self, float left);
  void show(float left);

  std::optional<float> waiting_;  // begins when the object is shown
};

}  // namespace kvrn
