/*
 * Shows a text on the object's label one letter after another. Starting a text writes its first
 * letter at once; each update then lowers the waiting time and writes more letters while none is
 * left. When the last letter's delay is over, a looping text starts again, and listeners are told
 * of the completion either way.
 */
#include "ui/text/letterfall.h"

#include "engine/frame/clock.h"
#include "engine/scene/renewal.h"
#include "engine/text/tags.h"

namespace kvrn {

Label* Letterfall::TextComponent() {
  if (!textComponent) textComponent = object().get<Label>();
  return textComponent;
}

void Letterfall::TypeText(const std::string& text, bool isLoop, float printDelay) {
  TypeTextWithPre("", text, isLoop, printDelay);
}

void Letterfall::TypeTextWithPre(const std::string& prefix, const std::string& text, bool isLoop,
                                 float printDelay) {
  prefixText = prefix;
  isLoop_ = isLoop;
  TypeText(text, printDelay);
}

void Letterfall::TypeText(const std::string& text, float printDelay) {
  Cleanup();
  // A negative rest is kept, so a text that a listener begins during onUpdate goes on with the
  // time the frame still has.
  wait_ = std::min(wait_, 0.f);  // a pause of the text before ends with it
  // The lower bound, by which 0.0002 becomes 0.001, keeps every step's wait above zero, so the
  // loop in onUpdate comes to an end.
  defaultPrintDelay = printDelay > 0 ? std::max(printDelay, 0.001f) : PrintDelaySetting;
  printingText = text;
  if (!text.empty()) return restart();
  if (Label* label = TextComponent()) label->setText("");
  printCompleted->raise();
}

void Letterfall::restart() {
  isTyping_ = true;
  printed_ = 0;
  printNext();
}

void Letterfall::Cleanup() { isTyping_ = false; }

static const ListenerId renewing = onRenewed<Letterfall>([](Letterfall& self) { self.Cleanup(); });

void Letterfall::printNext() {
  const TypedText step = typedText(printingText, printed_++);
  // Adding instead of assigning takes overrun time off the next wait: from -0.01, a delay of 0.02
  // leaves 0.01.
  wait_ += step.delay > 0 ? step.delay : GetPrintDelayForCharacter(step.character);
  isComplete_ = step.complete;
  if (Label* label = TextComponent()) label->setText(prefixText + step.text);
  characterPrinted->raise(step.character);
}

void Letterfall::onUpdate() {
  if (!isTyping_) return;
  wait_ -= engine::clock().frameTime();
  // Listeners may destroy this component, so the loop asks this reference before it reads a member
  // again.
  const Ref<Letterfall> self = this;
  // What listeners begin or end counts at once; a long frame writes several letters.
  while (self && isTyping_ && wait_ <= 0) {
    if (!isComplete_) {
      printNext();
    } else {
      isTyping_ = false;
      OnTypewritingComplete();
    }
  }
  // Without this, time left over from a finished text would make the next one write extra letters
  // at its start.
  if (self && !isTyping_) wait_ = 0;
}

void Letterfall::OnTypewritingComplete() {
  // Restarting comes first, so a listener of the completion can still stop the new round. The
  // restart itself calls listeners that may destroy the component, hence the check.
  if (isLoop_) restart();
  if (!isDoomed(this)) printCompleted->raise();
}

void Letterfall::Skip() {
  Cleanup();
  if (Label* label = TextComponent()) label->setText(prefixText + printingText);
  // Loop and prefix are cleared before the event, so a text that a listener starts there keeps its
  // own settings.
  isLoop_ = false;
  prefixText.clear();
  printCompleted->raise();
}

float Letterfall::GetPrintDelayForCharacter(const std::string& character) const {
  const bool isPause = character == "," || character == "!" || character == "?";
  return defaultPrintDelay * (isPause ? 8 : 1);
}

void Letterfall::describe(Class<Letterfall>& c) {
  using L = Letterfall;
  c.name("Letterfall").base<Component>();
  c.field<&L::PrintDelaySetting>();
  describeEvent<&L::printCompleted>(c, "PrintCompleted", "printCompletedListeners");
  describeEvent<&L::characterPrinted>(c, "CharacterPrinted", "characterPrintedListeners");
  c.method<overload<void(const std::string&, bool, float)>(&L::TypeText)>();
  c.method<overload<void(const std::string&, float)>(&L::TypeText)>();
  c.methods<&L::TypeTextWithPre, &L::Skip, &L::IsSkippable, &L::Cleanup,
            &L::GetPrintDelayForCharacter>();
}

}  // namespace kvrn
