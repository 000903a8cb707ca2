/*
 * Sets up a button in two steps. SetButtonSetting chooses picture, icon and texts, and fit, called
 * whenever a watched label has rebuilt its mesh, measures the active texts together and either
 * gives them their preferred widths or lowers their font sizes. BtnWidth and IconWidth carry the
 * measures from the first step to the second.
 */
#include "ui/controls/special_button_adapted_centered.h"

#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

void SpecialButtonAdaptedCentered::SetButtonSetting(
    const std::string& btnImgPath, const Value& owner, float btnW, const std::string& fontName,
    int32_t fontSize, int32_t OutlineW, const std::string& OutlineCol, const std::string& iconPath,
    float iconW, float iconH, const std::string& txt1, const std::string& txt2) {
  BtnWidth = btnW;
  SelfRect->setSize(0, btnW);
  UIManager::Motor_QGUIImageLoadSpriteNew(BtnImg, btnImgPath, owner, nullptr);

  IconWidth = iconW;
  const bool hasIcon = !iconPath.empty() && iconW > 0;
  Icon->object().setActive(hasIcon);
  if (hasIcon) {
    Icon->transform().rect()->setSize({iconW, iconH});
    // A path with a slash is loaded as a material, a bare name as a sprite.
    if (iconPath.find('/') != std::string::npos) {
      UIManager::Motor_QGUIImageLoadUIMaterialAsync(Icon, iconPath, owner, nullptr);
    } else {
      UIManager::Motor_QGUIImageLoadSpriteNew(Icon, iconPath, owner, nullptr);
    }
  }

  const std::string* texts[] = {&txt1, &txt2};
  // Labels past the second keep what they had.
  for (size_t i = 0; i < std::size(texts) && i < TextComps.size(); ++i) {
    if (!TextComps[i]) continue;
    SceneObject* go = &TextComps[i]->object();
    go->setActive(!texts[i]->empty());
    if (texts[i]->empty()) continue;
    UIManager::Motor_QGUIInitText(go, fontName, fontSize);
    UIManager::Motor_QGUIModifyOutlineOptWidth(go, OutlineW);
    UIManager::Motor_QGUIModifyOutlineOptColor2(go, OutlineCol);
    if (TextComps[i]) TextComps[i]->setText(*texts[i]);
  }
}

// A new size has the text built again, until all fit.
void SpecialButtonAdaptedCentered::fit() {
  float wanted = 0;
  int items = IconWidth > 0;
  for (auto& text : TextComps) {
    if (!text || !text->object().isActive()) continue;
    wanted += text->preferredWidth();
    ++items;
  }
  const float gaps = IntervalWidth * static_cast<float>(std::max(items - 1, 0));
  // With the default widths, an icon and two texts there are two gaps: 400 - 2 * 20 - 90 - 40 =
  // 230.
  const float room = BtnWidth - 2 * EdgeWidth - IconWidth - gaps;
  for (auto& text : TextComps) {
    if (!text) continue;
    const auto size = static_cast<float>(text->fontSize());
    // Texts that fill the room exactly still shrink. With nothing to measure this branch also
    // avoids a division by zero.
    if (wanted < room || wanted <= 0) {
      text->transform().rect()->setSize(0, text->preferredWidth());
    } else if (text->object().isActive()) {
      // One font size is taken off the room, so that the new width lands below it: with room 230,
      // width 300 and size 30, (230 - 30) / 300 * 30 gives 20. The size never drops below 1.
      text->setFontSize(static_cast<int>(std::max((room - size) / wanted * size, 1.f)));
    }
  }
}

void SpecialButtonAdaptedCentered::onCreated() {
  for (auto& text : TextComps) {
    // The listener holds a bare this, so it has to be removed before the component goes. Its id is
    // kept with the label, which makes the removal independent of later changes to TextComps.
    if (text) watched_.emplace_back(text, text->meshRebuilt.add([this] { fit(); }));
  }
}

void SpecialButtonAdaptedCentered::onDestroyed() {
  for (auto& [text, listener] : watched_) {
    if (text) text->meshRebuilt.remove(listener);
  }
}

void SpecialButtonAdaptedCentered::describe(Class<SpecialButtonAdaptedCentered>& c) {
  using B = SpecialButtonAdaptedCentered;
  c.name("SpecialButtonAdaptedCentered").base<Component>();
  c.fields<&B::SelfRect, &B::BtnImg, &B::TextComps, &B::Icon, &B::EdgeWidth, &B::IntervalWidth,
           &B::BtnWidth, &B::IconWidth>();
  c.method<&B::SetButtonSetting>();
}

}  // namespace kvrn
