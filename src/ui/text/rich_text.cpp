/*
 * Cuts the link tags out of a text and makes the links touchable and underlined. When the vertices
 * are marked dirty, a changed text is read anew, which gives both the letters to show and the
 * range of each link in them. Laying out these letters turns the ranges into boxes, and once the
 * mesh is rebuilt, labels full of "_" are placed by the boxes. Clicks are tested against the same
 * boxes. Ranges and letters have to come from the same reading, or the boxes fall on the wrong
 * letters.
 */
#include "ui/text/rich_text.h"

#include "core/logger.h"
#include "core/script/lua_host_manager.h"
#include "engine/base/pattern.h"
#include "engine/base/text.h"
#include "engine/canvas/fit_to_content.h"
#include "engine/canvas/screen_space.h"
#include "ui/looks/outlines.h"
#include "ui/manager/ui_manager.h"
#include "ui/text/link_boxes.h"

namespace kvrn {

void RichText::onCreated() {
  // Labels of this name that are already there are taken over, so showUnderlines makes only those
  // that are lacking.
  m_UnderlineTextLst = foundBelow<Label>(*this, "underline");
  meshRebuilt.add([self = Ref(this)] {
    if (self) self->showUnderlines();
  });
}

void RichText::markVerticesDirty() {
  if (text() != source_) m_OutputText = GetOutputText(source_ = text());
  Label::markVerticesDirty();
}

std::string RichText::GetOutputText(const std::string& outputText) {
  static const Pattern s_HrefRegex_Opt("<a([^>]+?)>(.*?)</a>", Pattern::DotMatchesNewline);
  static const Pattern s_HrefColorRegex_Opt("<color='#([^>]+)'><a ([^>]+?)>.*?</a></color>",
                                            Pattern::DotMatchesNewline);
  static const Pattern s_Tags("</?(b|i|size|color)\\b[^>]*>"), s_SpaceRegex("\\s+");
  // Cleared before the early return, so a text without links doesn't keep those of the text before
  // it.
  m_HrefInfos.clear();
  if (!contains(outputText, "</a>")) return outputText;

  const std::u16string source = utf16(outputText);
  std::vector<PatternMatch> links, colors;
  s_HrefRegex_Opt.findAll(source, links);
  s_HrefColorRegex_Opt.findAll(source, colors);
  std::u16string shown;
  size_t place = 0;
  for (const PatternMatch& match : links) {
    shown += source.substr(place, match.start() - place);
    HrefInfo link;
    // "Go <a href=shop>in</a>!" has 3 units before the link, so it gets 3 to 5 in "Go in!", and
    // its name is "href=shop".
    link.startIndex = static_cast<int32_t>(shown.size());
    shown += match.text(2);
    link.endIndex = static_cast<int32_t>(shown.size());
    link.name = s_SpaceRegex.replaced(utf8(match.text(1)), "");
    link.content = s_SpaceRegex.replaced(s_Tags.replaced(utf8(match.text(2)), ""), "");
    for (const PatternMatch& color : colors) {
      // One colour can reach over several links: in "<color='#ff8800'><a x>one</a> <a
      // y>two</a></color>" the match ends at the second link, and both get the colour.
      if (match.start() < color.start() || match.start() >= color.end()) continue;
      const std::string digits = utf8(color.text(1));
      const auto value = colorOfDigits(digits);
      if (!value) D::LogError("!!! ConvertColorHex2Color invalid: " + digits);
      link.color = value.value_or(kWhite);
    }
    m_HrefInfos.push_back(std::move(link));
    place = match.end();
  }
  return utf8(shown + source.substr(place));
}

void RichText::populate(MeshBuilder& builder) {
  if (!font()) return;
  if (!textLayout().layout(m_OutputText, settingsFor(pixelAdjustedRect().size()))) return;
  addQuads(builder, textLayout().vertices());
  for (HrefInfo& link : m_HrefInfos) {
    // The mesh can be rebuilt without the links being read again, and the boxes would pile up.
    link.boxes.clear();
    for (const LetterBox& box : boxesOfLetters(*this, link.startIndex, link.endIndex)) {
      if (link.boxes.empty()) link.lineMiddle = box.lineBottom + box.lineHeight / 2;
      link.boxes.push_back(box.ink);
    }
  }
}

void RichText::showUnderlines() {
  if (_DisableUnderline) return;
  const std::vector<HrefInfo> links = m_HrefInfos;  // their objects may call for new ones
  while (m_UnderlineTextLst.size() < links.size()) {
    SceneObject& made = addBelow(*this, "underline");
    m_UnderlineTextLst.emplace_back(made.add<Label>());
    made.add<OutlineOpt>();
    auto* fit = made.add<FitToContent>();
    fit->setHorizontal(FitMode::Preferred);
    fit->setVertical(FitMode::Preferred);
  }
  for (size_t i = 0; i < m_UnderlineTextLst.size(); ++i) {
    const Ref<Label> underline = m_UnderlineTextLst[i];
    if (!underline) continue;
    // A link without letters has no box. Its label stays hidden, as updateUnderline reads the
    // first box.
    const bool isShown = i < links.size() && !links[i].boxes.empty();
    underline->object().setActive(isShown);
    // Tested again, since setActive can run code that destroys the label.
    if (isShown && underline) updateUnderline(*underline, links[i]);
  }
}

void RichText::updateUnderline(Label& underline, const HrefInfo& link) {
  RectTransform& rect = *underline.transform().rect();
  rect.setAnchorMin(Vec2(0.5f));
  rect.setAnchorMax(Vec2(0.5f));
  rect.setLocalPosition({link.boxes[0].center().x, link.lineMiddle - 2, 0});
  underline.setFont(font());
  underline.setFontSize(fontSize());
  underline.setRaycastTarget(false);
  UIManager::Motor_SetTextAlignment(&underline, TextAnchor::MiddleCenter);
  auto* outline = underline.object().get<OutlineOpt>();
  if (auto* own = object().get<OutlineOpt>(); own && outline) {
    outline->setEffectColor(own->effectColor());
    outline->setEffectWidth(own->effectWidth());
  }
  underline.setColor(link.color);
  // Font and size must be set by now, as they decide how wide one "_" is. A box 96 wide over a "_"
  // of 10 gives 9.6, so 10 of them. A width of 0 gives one, and a link of 3 letters gets at most
  // 30.
  const auto settings = underline.settingsFor(Vec2(0));
  const float line = underline.textLayout().preferredWidth("_", settings) / settings.scaleFactor;
  const float count = line > 0 ? link.boxes[0].width / line : 0;
  // Any player can write letters as wide as a town, or a thousand links to them.
  const float most = 10 * static_cast<float>(link.endIndex - link.startIndex);
  underline.setText(std::string(std::lrint(std::clamp(count, 1.f, most)), '_'));
}

void RichText::onPointerClick(PointerEvent* event) {
  Vec2 point;
  if (!event ||
      !screenToLocalPoint(*transform().rect(), event->position, event->pressCamera, point)) {
    return;
  }
  for (const HrefInfo& link : m_HrefInfos) {
    for (const Rect& box : link.boxes) {
      if (box.contains(point)) {
        // The name is copied because a handler may set a new text, which clears the list that is
        // being walked here. For the same reason the loop ends with the call.
        return notify<&LuaNotifyHandler::RichText_OnRichTextHrefClick>(std::string(link.name));
      }
    }
  }
}

void RichText::HrefInfo::describe(Class<HrefInfo>& c) {
  c.name("RichText.HrefInfo");
  c.fields<&HrefInfo::name, &HrefInfo::content, &HrefInfo::color, &HrefInfo::startIndex,
           &HrefInfo::endIndex, &HrefInfo::boxes>();
}

void RichText::describe(Class<RichText>& c) {
  c.name("RichText").base<Label>().implements<PointerHandler>();
  c.field<&RichText::_DisableUnderline>();
  // The lambda returns by value, so what is read is a copy of the list.
  c.property<[](const RichText& self) { return self.m_HrefInfos; }>("hrefInfos");
}

}  // namespace kvrn
