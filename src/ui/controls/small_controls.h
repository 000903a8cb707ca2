// Small parts of windows and scenes: what may be written, a tip, and the scene's speed.
#pragma once

#include <map>

#include "engine/canvas/pointer_event.h"
#include "engine/widgets/text_input.h"

namespace engine {
class Label;
}

namespace kvrn {

using namespace engine;

// Keeps emoji out of a text field.
class ValidateInputDetector final : public Component {
 public:
  static void describe(Class<ValidateInputDetector>& c);

  enum class FilterType : int32_t { EmojiFilter = 1 };

  Ref<TextInput> targetInputField;
  FilterType filterType = FilterType::EmojiFilter;

  // 0 for a half of a character beyond the first 65,536, else the unit itself.
  static char16_t EmojiFilter(const std::string& text, int32_t charIndex, char16_t addedChar);

  void onStarted() override;

 private:
  std::map<FilterType, TextInput::CharacterCheck> filterDic{
      {FilterType::EmojiFilter, &ValidateInputDetector::EmojiFilter}};
};

// Shows the name of the parent in a panel when it is clicked.
class PointClick final : public Component, public PointerHandler {
 public:
  static void describe(Class<PointClick>& c);

  Ref<SceneObject> m_Panel;
  Ref<Label> m_Text;

  void onCreated() override;
  void onPointerClick(PointerEvent*) override;
};

// Speeds up everything beside it that can be sped up.
class CSceneSpeedUp final : public Component {
 public:
  static void describe(Class<CSceneSpeedUp>& c);

  static inline Ref<CSceneSpeedUp> Inst;

  void SpeedFast();
  void SpeedReset();

  void onCreated() override;

 private:
  std::vector<Ref<Component>> speedsUp;
};

}  // namespace kvrn
