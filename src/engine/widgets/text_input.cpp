/*
 * Edits a text at its end while the control is selected, and shows it in a label with a blinking
 * caret. onSelect() opens the edit, onUpdateSelected() passes keys to write() and eraseLast(), and
 * both end in setText(), which raises changed. onLateUpdate() then cuts the label to the tail that
 * fits and puts the caret behind it. text_ stays whole throughout; deselecting or disabling goes
 * through stopEdit(), which puts it back into the label.
 */
#include "engine/widgets/text_input.h"

#include "engine/base/text.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/canvas/pointer_events.h"
#include "engine/device/input.h"
#include "engine/frame/clock.h"
#include "engine/render/window.h"

namespace engine {

static constexpr float kCaretWidth = 2;

void TextInput::setText(const std::string& text, bool notify) {
  if (text_ == text) return;
  text_ = text;
  // A tail chosen for the old text means nothing in the new one; showEnd() looks again from the
  // beginning.
  shownFrom_ = 0;
  if (label_) label_->setText(text);
  if (notify) changed->raise(text);
}

void TextInput::setLabel(Label* label) {
  label_ = label;
  if (label) label->setText(text_);
}

void TextInput::write(const std::string& text) {
  // Works in UTF-16 units, since the check is asked by unit. A character beyond U+FFFF has two; if
  // the check takes one and refuses the other, the text is cut back to where the character began.
  // The result is set once at the end, so a string of several characters raises changed at most
  // once.
  std::u16string written = utf16(text_);
  for (std::string_view rest = text; !rest.empty();) {
    std::string character;
    appendCharacter(character, takeCharacter(rest));
    const size_t before = written.size();
    for (char16_t unit : utf16(character)) {
      const int place = static_cast<int>(written.size());
      if (characterCheck) unit = characterCheck(utf8(written), place, unit);
      if (unit) written += unit;
    }
    // One half of a pair was refused.
    if (written.size() - before < utf16(character).size()) written.resize(before);
  }
  setText(utf8(written));
}

void TextInput::eraseLast() {
  std::u16string units = utf16(text_);
  if (units.empty()) return;
  // The upper six bits tell the halves of a pair: for U+1F600 the units are d83d and de00, which
  // mask to d800 and dc00. Both go together, as one alone is no character.
  const bool isPair = units.size() > 1 && (units.back() & 0xfc00) == 0xdc00 &&
                      (units[units.size() - 2] & 0xfc00) == 0xd800;
  units.resize(units.size() - (isPair ? 2 : 1));
  setText(utf8(units));
}

// --- Editing ---

void TextInput::onSelect(PointerEvent* event) {
  Control::onSelect(event);
  if (!isInteractable()) return;
  isEdited_ = true;
  // The blinking counts from here, so the caret is visible at the start of an edit.
  editedSince_ = clock().unscaledTime();
  Window::showKeyboard(true);
}

void TextInput::onDeselect(PointerEvent* event) {
  Control::onDeselect(event);
  stopEdit();
}

void TextInput::onDisabled() {
  Control::onDisabled();
  stopEdit();
}

void TextInput::stopEdit() {
  // Deselecting and disabling can follow one another; clearing the flag here lets endEdit be
  // raised once for an edit.
  if (!std::exchange(isEdited_, false)) return;
  if (caret_) caret_->object().setActive(false);
  if (label_) label_->setText(text_);
  Window::showKeyboard(false);
  endEdit->raise(text_);
}

void TextInput::onLateUpdate() {
  if (!isEdited_ || !label_ || !label_->font()) return;
  if (!caret_) {
    SceneObject* object = SceneObject::create("Caret", &label_->transform());
    caret_ = object->add<Image>();
    // The caret lies over the label and must not catch touches meant for the input.
    caret_->setRaycastTarget(false);
  }
  // The caret stands behind what the label shows, so the label has to be cut first.
  showEnd();
  placeCaret();
  constexpr float kBlink = 0.5f;  // seconds
  // One second for a whole turn: at 0.3 s it is seen, at 0.7 s hidden, at 1.2 s seen again.
  caret_->object().setActive(std::fmod(clock().unscaledTime() - editedSince_, 2 * kBlink) < kBlink);
}

bool TextInput::fits(const std::string& text) const {
  TextLayout& layout = label_->textLayout();
  const Vec2 size = label_->transform().rect()->size();
  layout.layout(text, label_->settingsFor(size));
  if (layout.visibleCount() < static_cast<int>(length16(text))) return false;
  const auto [left, right] = std::minmax_element(layout.carets().begin(), layout.carets().end());
  // Carets are in pixels of the layout, the label's size in units: 100 units at 2 pixels each
  // leave (100 - 2) * 2 = 196 pixels beside the caret. With wrapping, the count of visible units
  // decides alone.
  return label_->wrap() || *right - *left <= (size.x - kCaretWidth) * label_->pixelsPerUnit();
}

// What is written is in view: the beginning of a longer text goes out of it.
void TextInput::showEnd() {
  auto from = [&](size_t start) { return substring16(text_, start); };
  if (!fits(from(shownFrom_))) {
    // Halves the stretch between a start known not to fit and one that does; the empty tail counts
    // as fitting untried. If 4 of 10 units fit, the tries at 5, 7 and 6 end with 6.
    size_t tooEarly = shownFrom_, enough = length16(text_);
    while (tooEarly + 1 < enough) {
      const size_t middle = (tooEarly + enough) / 2;
      (fits(from(middle)) ? enough : tooEarly) = middle;
    }
    shownFrom_ = enough;
  }
  label_->setText(from(shownFrom_));
}

// Behind the last letter.
void TextInput::placeCaret() {
  const RectTransform& area = *label_->transform().rect();
  TextLayout& layout = label_->textLayout();
  // fits() lays out its trials in this same layout, and the last one may have been a different
  // tail.
  layout.layout(label_->text(), label_->settingsFor(area.size()));
  if (layout.lines().empty()) return;
  const TextLayout::Line& line = layout.lines().back();
  const float pixel = 1 / label_->pixelsPerUnit();
  RectTransform& rect = *caret_->transform().rect();
  // Anchored at the label's pivot, the caret's position counts from the origin that the label's
  // own rectangle uses.
  rect.setAnchorMin(area.pivot());
  rect.setAnchorMax(area.pivot());
  rect.setPivot({0, 1});
  rect.setSizeDelta(Vec2(kCaretWidth, line.height * pixel));
  // Blanks at the end of a line may stand out of it, but not the caret.
  const Rect inside = area.rectangle();
  // In a label from -50 to 50 the caret stays within -50..48. The inner max keeps the upper bound
  // from falling below the lower in a label narrower than the caret, which std::clamp doesn't
  // allow.
  const float x = std::clamp(layout.carets().back() * pixel, inside.x,
                             std::max(inside.max().x - kCaretWidth, inside.x));
  rect.setAnchoredPosition(Vec2(x, line.top * pixel));
  caret_->setColor(label_->color());
}

void TextInput::onUpdateSelected(PointerEvent*) {
  if (!isEdited_) return;
  // Letters come before Enter, so what is typed in the same frame is still part of the edit that
  // Enter ends.
  if (!Input::writtenText().empty()) write(Input::writtenText());
  if (Input::keyDown(Key::Backspace)) eraseLast();
  if (Input::keyDown(Key::Enter)) {
    if (auto* events = PointerEvents::current()) events->select(nullptr);
  }
}

void TextInput::describe(Class<TextInput>& c) {
  c.name("TextInput").base<Control>();
  c.property<&TextInput::text,
             [](TextInput& input, const std::string& text) { input.setText(text); }>("text")
      .stored();
  c.property<&TextInput::label, &TextInput::setLabel>().stored();
  c.field<&TextInput::characterCheck>();
  c.method<&TextInput::setText>().defaults({true});
  c.method<&TextInput::write>();
  describeEvent<&TextInput::changed>(c, "changed", "changedListeners");
  describeEvent<&TextInput::endEdit>(c, "endEdit", "endEditListeners");
}

}  // namespace engine
