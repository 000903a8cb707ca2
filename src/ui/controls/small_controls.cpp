/*
 * Three components that don't depend on each other: one installs a check for each typed character,
 * one copies its parent's name into a panel on a click, and one passes speed changes on to
 * components of its own object. They gather what they need when created or started, and skip what
 * wasn't found.
 */
#include "ui/controls/small_controls.h"

#include "core/logger.h"
#include "engine/canvas/label.h"
#include "fx/parts/speed_switches.h"

namespace kvrn {

// --- ValidateInputDetector ---

char16_t ValidateInputDetector::EmojiFilter(const std::string&, int32_t, char16_t addedChar) {
  // In UTF-16 a character beyond U+FFFF takes two units, both in this range, so each half is
  // refused: U+1F600 is D83D and DE00. Emoji below that, such as U+2764, pass.
  const bool isSurrogate = addedChar >= 0xD800 && addedChar <= 0xDFFF;
  return isSurrogate ? 0 : addedChar;
}

void ValidateInputDetector::onStarted() {
  // A filter type that isn't in the map leaves the field's check as it was.
  const auto filter = filterDic.find(filterType);
  if (targetInputField && filter != filterDic.end()) {
    targetInputField->characterCheck = filter->second;
  }
}

// --- PointClick ---

void PointClick::onCreated() {
  m_Panel = findObject("UICanvas/TipsPanel");
  Transform* text = m_Panel ? m_Panel->transform().find("Text") : nullptr;
  if (text) m_Text = text->object().get<Label>();
}

void PointClick::onPointerClick(PointerEvent*) {
  if (m_Panel) m_Panel->setActive(true);
  const Transform* parent = transform().parent();
  if (m_Text && parent) m_Text->setText(parent->object().name());
}

// --- CSceneSpeedUp ---

void CSceneSpeedUp::onCreated() {
  Inst = this;
  // Components added to the object after this moment get no speed changes, as the list is filled
  // only here.
  for (Component* component : object().getAll(classOf<ISceneSpeedUp>())) {
    speedsUp.emplace_back(component);
  }
}

void CSceneSpeedUp::SpeedFast() {
  // The loop runs over a copy, so a call that changes the list can't invalidate it.
  for (auto& component : std::vector(speedsUp)) {
    if (component) D::guarded([&] { cast<ISceneSpeedUp>(component.get())->SpeedFast(); });
  }
}
void CSceneSpeedUp::SpeedReset() {
  for (auto& component : std::vector(speedsUp)) {
    if (component) D::guarded([&] { cast<ISceneSpeedUp>(component.get())->SpeedReset(); });
  }
}

// --- Descriptions ---

static const Enumeration filters("ValidateInputDetector.FilterType",
                                 constants<ValidateInputDetector::FilterType::EmojiFilter>);

void ValidateInputDetector::describe(Class<ValidateInputDetector>& c) {
  c.name("ValidateInputDetector").base<Component>();
  c.fields<&ValidateInputDetector::targetInputField, &ValidateInputDetector::filterType>();
  c.method<&ValidateInputDetector::EmojiFilter>();
}

void PointClick::describe(Class<PointClick>& c) {
  c.name("PointClick").base<Component>().implements<PointerHandler>();
  c.fields<&PointClick::m_Panel, &PointClick::m_Text>();
}

void CSceneSpeedUp::describe(Class<CSceneSpeedUp>& c) {
  c.name("CSceneSpeedUp").base<Component>();
  c.field<&CSceneSpeedUp::Inst>();
  c.methods<&CSceneSpeedUp::SpeedFast, &CSceneSpeedUp::SpeedReset>();
}

}  // namespace kvrn
