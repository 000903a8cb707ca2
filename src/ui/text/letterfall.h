// Writes a text letter by letter.
#pragma once

#include "engine/canvas/label.h"
#include "engine/canvas/ui_event.h"

namespace kvrn {

using namespace engine;

class Letterfall final : public Component {
 public:
  static void describe(Class<Letterfall>& c);

  static constexpr float PrintDelaySetting = 0.02f;  // seconds for a letter
  const Ref<UiEvent<>> printCompleted = make<UiEvent<>>();
  const Ref<UiEvent<std::string>> characterPrinted = make<UiEvent<std::string>>();

  // Without a delay the usual one counts.
  void TypeText(const std::string& text, bool isLoop, float printDelay);
  void TypeText(const std::string& text, float printDelay);  // prefix and loop stay
  // The prefix is there from the beginning.
  void TypeTextWithPre(const std::string& prefix, const std::string& text, bool isLoop,
                       float printDelay);
  void Skip();  // to the end; a loop ends, too
  bool IsSkippable() const { return isTyping_; }
  void Cleanup();
  float GetPrintDelayForCharacter(const std::string& character) const;

  void onUpdate() override;

 private:
  void restart();
  void printNext();
  void OnTypewritingComplete();
  Label* TextComponent();

  Ref<Label> textComponent;
  std::string printingText, prefixText;
  float defaultPrintDelay = PrintDelaySetting;
  bool isLoop_ = false;

  bool isTyping_ = false, isComplete_ = false;
  int printed_ = 0;
  float wait_ = 0;  // seconds until the next step
};

}  // namespace kvrn
