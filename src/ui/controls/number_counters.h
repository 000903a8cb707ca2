// Numbers that run to their goal.
#pragma once

#include "engine/base/event.h"
#include "engine/scene/component.h"

namespace engine {
class Image;
class Label;
class Sprite;
}  // namespace engine

namespace kvrn {

using namespace engine;

// In the text beside it.
class QGUINumJump final : public Component {
 public:
  static void describe(Class<QGUINumJump>& c);

  int32_t startNum = 0, endNum = 0;
  float duration = 0, elapseTime = 0;
  bool ignoreTimeScale = false;
  Ref<Label> textLabel;
  std::string formatStr;  // with {0}; "" shows the number alone
  Callback<void()> endCb;

  void Play(int32_t startNum, int32_t endNum, float duration, const std::string& formatStr,
            const Callback<void()>& endCb);
  void Reset();

  void onUpdate() override;

 private:
  void show(int32_t number);
};

// With a picture for each digit; the pictures are on its object and below.
class NumJumpChange final : public Component {
 public:
  static void describe(Class<NumJumpChange>& c);

  std::vector<Ref<Sprite>> m_SpNumArr;  // 0 to 9
  float m_ChangeSpeed = 10;             // numbers in a second

  // The end is reached at once when it lies below the start.
  void StartUpdateNum(int32_t startNum, int32_t endNum, float duration,
                      const Callback<void(int32_t)>& updateCallback,
                      const Callback<void()>& callback);
  void UpdateNumView(int32_t num);  // nothing for 0 and below
  void JumpToEnd(bool bComplete);   // with `bComplete`, the callback hears of it
  void Execute();                   // once more, without callbacks

  static std::vector<int32_t> GetNumLst(int32_t num);
  static int32_t GetNumDigit(int32_t num);

  void onCreated() override;
  void onUpdate() override;

 private:
  void start();

  std::vector<Ref<Image>> m_ImgNumArr;
  double m_StartTime = 0;
  int32_t m_StartNum = 0, m_EndNum = 0, m_LastNum = 0;
  int32_t jump_ = 0;  // counts them
  std::optional<int32_t> shown_;
  Callback<void()> m_Callback;
  Callback<void(int32_t)> m_UpdateCallback;
  static const ListenerId renewing_;
};

}  // namespace kvrn
