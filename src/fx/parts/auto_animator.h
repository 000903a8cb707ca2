// Tells when an animation has ended.
#pragma once

#include "engine/animation/clip.h"
#include "engine/scene/component.h"

namespace kvrn {

using namespace engine;

// Beside a state machine. The notices stand in the clips, which all their players share.
class AutoAnimator final : public Component {
 public:
  static void describe(Class<AutoAnimator>& c);

  static inline bool DELAY_OnAnimationEnd_ONE_FRAME = true;

  // In place of an earlier function for the clip.
  void AddEndEvent(const std::string& clipName, const Callback<void()>& endCb);
  void ClearEvents() { OnEndCbDic.clear(); }
  void OnAnimationEnd(const std::string& clipName);

 private:
  Clip* findClip(const std::string& clipName) const;
  void callEnd(const std::string& clipName);

  std::map<std::string, Callback<void()>> OnEndCbDic;
};

}  // namespace kvrn
