/*
 * Rewrites a text so that the colour of a link stands inside of it, then finds where its links are
 * shown. setText does the rewriting, and markVerticesDirty only notes that the known places are
 * stale. The next question about links lays the text out and rents a record from the shared pools
 * for each line of a link. Clicks, underlines and debug areas all go through one running index
 * over the rectangles of these records. The records go back to the pools when the links are found
 * anew or the label is destroyed.
 */
#include "ui/text/rich_text_link.h"

#include "core/logger.h"
#include "core/script/lua_host_manager.h"
#include "engine/base/numbers.h"
#include "engine/base/pattern.h"
#include "engine/base/text.h"
#include "engine/canvas/image.h"
#include "engine/canvas/screen_space.h"
#include "ui/text/link_boxes.h"

namespace kvrn {

namespace {

constexpr std::string_view kColor = "<color=", kColorEnd = "</color>", kLinkEnd = "</a>";

// The run of hex digits after the first "#": "<color='#ff8800'>" gives "ff8800", as the quote ends
// it. Without a "#" the whole tag is removed and the result is empty.
std::string_view hexDigits(std::string_view tag) {
  tag.remove_prefix(std::min(tag.find('#'), tag.size() - 1) + 1);
  return tag.substr(0, tag.find_first_not_of("0123456789abcdefABCDEF"));
}
// What isn't known as a colour is ordinary text. Those that are have got their eight digits.
bool isColor(std::string_view piece) {
  return piece.starts_with(kColor) && hexDigits(piece).size() == 8;
}
bool isLink(std::string_view piece) { return piece.starts_with("<a href="); }

// Tags and what stands between them.
std::vector<std::string> piecesOf(const std::string& text) {
  // The pieces joined together give the text again, so whatever isn't rewritten comes out as it
  // went in.
  std::vector<std::string> pieces;
  size_t place = 0;
  auto addUpTo = [&](size_t end) {
    if (end > place) pieces.push_back(text.substr(place, end - place));
    place = end;
  };
  size_t start = 0;  // no tag begins before it
  for (size_t end = text.find('>'); end != text.npos; end = text.find('>', start)) {
    // The last "<" before the ">" opens the tag, so "a < b <b>x" becomes "a < b ", "<b>" and "x".
    // The result counts from start, which is why its old value is added below.
    const size_t begin = std::string_view(text).substr(start, end - start).rfind('<');
    const size_t from = std::exchange(start, end + 1);
    if (begin == text.npos) continue;
    addUpTo(from + begin);
    addUpTo(end + 1);
  }
  addUpTo(text.size());
  return pieces;
}

// With eight digits; none for a colour that isn't known.
std::optional<std::string> fullColor(const std::string& tag) {
  std::string name = tag.substr(kColor.size(), tag.size() - kColor.size() - 1);
  // Quotes are optional around names and digits alike, so 'red' and red are the same.
  std::erase_if(name, [](char c) { return c == '\'' || c == '"'; });
  if (const auto color = parseColor(name); color && !name.starts_with('#')) {
    return "<color='" + toText(*color) + "'>";
  }
  std::string digits(hexDigits(tag));
  // Returned as it is, quotes included, so that a text that was rewritten before doesn't change
  // again.
  if (digits.size() == 8) return tag;
  if (digits.size() == 3) {
    // Each digit is doubled: "f80" becomes "ff8800", and the last line makes it "ff8800ff", which
    // is opaque.
    digits = {digits[0], digits[0], digits[1], digits[1], digits[2], digits[2]};
  }
  if (digits.size() != 6) return {};
  return "<color=\"#" + digits + "ff\">";
}

// Every link gets a colour of its own, inside of it: the one around it, or white. What was
// rewritten stays as it is.
std::string withColorsInLinks(const std::string& text) {
  if (!contains(text, "<a href=")) return text;
  std::vector<std::string> pieces = piecesOf(text);
  // An unknown colour throws only if some link in the text is directly followed by the end of a
  // colour. Otherwise its tag stays as ordinary text.
  const bool surroundsLink = contains(text, "</a></color>");
  for (std::string& piece : pieces) {
    if (!piece.starts_with(kColor)) continue;
    const auto color = fullColor(piece);
    if (!color && surroundsLink) throw std::runtime_error("invalid color: " + piece);
    piece = color.value_or(piece);
  }
  // Past the end it answers with an empty piece, so the code below can look ahead without
  // checking. The views point into pieces, which must not grow or shrink from here on.
  auto at = [&](size_t i) -> std::string_view {
    return i < pieces.size() ? std::string_view(pieces[i]) : "";
  };
  std::vector<std::string> around;  // the colours that are open
  std::string result;
  for (size_t i = 0; i < pieces.size(); ++i) {
    const std::string& piece = pieces[i];
    if (isColor(piece)) around.push_back(piece);
    if (piece == kColorEnd && !around.empty()) around.pop_back();
    // A colour directly before a link that has none inside. Both are handled in one step then, as
    // the colour may have to be dropped from its old place.
    const bool isAlone = isColor(piece) && isLink(at(i + 1)) && !isColor(at(i + 2));
    const size_t link = isAlone ? i + 1 : i;
    // A link that already starts with a colour is copied piece by piece, which is what keeps
    // rewritten text stable.
    if (!isLink(at(link)) || isColor(at(link + 1))) {
      result += piece;
      continue;
    }
    // The search also stops at the next link, so that one without an end doesn't swallow its
    // neighbour.
    size_t end = link + 1;
    while (end < pieces.size() && pieces[end] != kLinkEnd && !isLink(pieces[end])) ++end;
    if (at(end) != kLinkEnd) {  // it has no end of its own, and is no link
      result += piece;
      continue;
    }
    // A colour around nothing but the link moves into it.
    const bool moves = isAlone && at(end + 1) == kColorEnd;
    // The colour holds more than the link, so it stays and the link gets a copy in the next round.
    // In "<color=#f00><a href='x'>in</a> now</color>" both "in" and " now" remain red.
    if (isAlone && !moves) {
      result += piece;
      continue;  // the link itself comes next
    }
    // If the colour moves, it is the one that was just pushed. "<color=#f80><a
    // href='x'>in</a></color>" becomes "<a href='x'><color="#ff8800ff">in</color></a>".
    result += pieces[link] + (around.empty() ? "<color='#ffffffff'>" : around.back());
    for (size_t inner = link + 1; inner < end; ++inner) result += pieces[inner];
    result += std::string(kColorEnd) + std::string(kLinkEnd);
    i = end;
    if (moves) {
      // The closing tag is skipped by the next line and can't take its colour off the stack
      // itself. Left there, the colour would tint later links.
      around.pop_back();
      ++i;
    }
  }
  return result;
}

}  // namespace

// --- The pools ---

RichTextLinkCacheManager::RichTextLinkCacheManager()
    : _hrefInfoPool([] { return make<HrefInfo>(); },
                    [](const Ref<HrefInfo>& info) {
                      // Empties a record between two uses. lineBottom isn't among these, as
                      // findLinks sets it on each record that it rents.
                      info->hrefUrl.clear();
                      info->color = kWhite;
                      info->hrefRectList.clear();
                      info->hrefToLua.clear();
                    }),
      _anchorInfoPool([] { return make<AnchorInfo>(); },
                      [](const Ref<AnchorInfo>& info) { info->hrefList.clear(); }) {}

// --- The text ---

RichTextLink::RichTextLink() {
  if (auto& fix = constructorHotfix<RichTextLink>) fix(this);
}

void RichTextLink::onCreated() {
  // Has to come before the setText below, which would otherwise hand the text on without rewriting
  // it.
  isCreated_ = true;
  _underlineImageList = foundBelow<Image>(*this, "Image_Underline");
  _debugRectTransformList = foundBelow<Image>(*this, "Image_Area");
  // What it got while it had never been shown.
  D::guarded([this] { setText(std::string(text())); });
  meshRebuilt.add([self = Ref(this)] {
    if (self) self->showImages();
  });
}

void RichTextLink::onDestroyed() {
  if (!_anchorInfo) return;
  // The links go back first, since returnLinks needs the anchor record that the next line gives
  // away.
  returnLinks();
  RichTextLinkCacheManager::Instance()->ReturnAnchorInfo(std::exchange(_anchorInfo, {}));
}

void RichTextLink::setText(const std::string& value) {
  if (!isCreated_) return Label::setText(value);  // as the template holds it
  // Compared with what was last asked for, not with text(), which holds the rewritten form and
  // would differ for the same value.
  if (value == _lastText) return;
  // This can throw. Nothing has been stored yet, so the old text and _lastText still belong
  // together.
  const std::string rewritten = withColorsInLinks(value);
  _lastText = value;
  Label::setText(rewritten);
}

void RichTextLink::markVerticesDirty() {
  // Set before the base class is called, so that whoever asks for links during that call gets them
  // found anew.
  isStale_ = true;
  Label::markVerticesDirty();
}

// --- The links ---

void RichTextLink::returnLinks() {
  // The list is emptied before its records are handed back, so the anchor record holds none that
  // somebody else may rent.
  for (auto& link : std::exchange(_anchorInfo->hrefList, {})) {
    RichTextLinkCacheManager::Instance()->ReturnHrefInfo(link);
  }
}

void RichTextLink::findLinks() {
  // Matches only the form that setText produces, with the address in quotes. In "<a
  // href='shop'><color='#ff8800ff'>in</color></a>" group 2 is "shop", group 4 "ff8800ff" and group
  // 5 "in".
  static const Pattern s_AnchorColorRegex(
      R"((<a href=["'](.+?)["']>)(<color=["']?#([^"'>]+?)["']?>)([\s\S]*?)</color></a>)");
  if (!isStale_) return;
  const Vec2 size = pixelAdjustedRect().size();
  if (!textLayout().layout(text(), settingsFor(size))) return;  // without a font
  // Cleared only after the layout has worked. Until then each question tries again.
  isStale_ = false;
  if (!_anchorInfo) _anchorInfo = RichTextLinkCacheManager::Instance()->RentAnchorInfo();
  // Comes before the check for links, so a text that has lost its links gives the old records back
  // as well.
  returnLinks();
  if (!contains(text(), "</color></a>")) return;
  const std::u16string source = utf16(text());
  std::vector<PatternMatch> links;
  s_AnchorColorRegex.findAll(source, links);
  for (const PatternMatch& link : links) {
    const auto& label = link.groups[5];
    // The places count 16-bit units of the whole text with its tags, because that is what was laid
    // out above. A link that wraps gives one box for each line, and each box gets a record with
    // one rectangle.
    for (const LetterBox& box : boxesOfLetters(*this, label.start, label.end())) {
      const Vec2 corner = GetPositionShiftAnchor(box.ink.min());
      Ref<HrefInfo> info = RichTextLinkCacheManager::Instance()->RentHrefInfo();
      info->hrefUrl = utf8(link.text(2));
      info->color = colorOfDigits(utf8(link.text(4))).value_or(kWhite);
      info->hrefToLua = "href='" + info->hrefUrl + "'";
      info->hrefRectList = {{corner.x, corner.y, box.ink.width, box.ink.height}};
      info->lineBottom = GetPositionShiftAnchor({0, box.lineBottom}).y;
      _anchorInfo->hrefList.push_back(std::move(info));
    }
  }
}

int32_t RichTextLink::GetUnderlineCount() {
  if (auto& fix = hotfix<&RichTextLink::GetUnderlineCount>) return fix(this);
  findLinks();
  int32_t count = 0;
  if (!_anchorInfo) return 0;
  for (auto& link : _anchorInfo->hrefList) count += static_cast<int32_t>(link->hrefRectList.size());
  return count;
}

// The index runs through the rectangles of all links. With lists of 2 and 1 rectangles, index 2
// leaves a rest of 0 at the second link, which is its first rectangle. The link is a plain pointer
// to a pooled record, so don't keep it beyond the next change of the text.
RichTextLink::Place RichTextLink::at(int32_t index) {
  findLinks();
  int32_t rest = index;
  if (_anchorInfo && index >= 0) {
    for (auto& link : _anchorInfo->hrefList) {
      const auto count = static_cast<int32_t>(link->hrefRectList.size());
      if (rest < count) return {link, link->hrefRectList[rest]};
      rest -= count;
    }
  }
  throw std::out_of_range(formatText("!!! invalid index: {0}", {index}));
}

HrefInfo* RichTextLink::GetHrefInfoAtUnderlineIndex(int32_t index) {
  if (auto& fix = hotfix<&RichTextLink::GetHrefInfoAtUnderlineIndex>) return fix(this, index);
  return at(index).link;
}

Rect RichTextLink::GetRectAtUnderlineIndex(int32_t index) {
  if (auto& fix = hotfix<&RichTextLink::GetRectAtUnderlineIndex>) return fix(this, index);
  return at(index).area;
}

Vec2 RichTextLink::GetPositionShiftAnchor(Vec2 localPoint) {
  if (auto& fix = hotfix<&RichTextLink::GetPositionShiftAnchor>) return fix(this, localPoint);
  const RectTransform& rect = *transform().rect();
  // With a width of 200 and a pivot at the left edge, 200 * (0 - 0.5) is -100: the left edge, 0 as
  // seen from the pivot, is -100 from the middle. A pivot in the middle changes nothing.
  return localPoint + rect.rectangle().size() * (rect.pivot() - 0.5f);
}

void RichTextLink::SetShowUnderline(bool showUnderline) {
  if (auto& fix = hotfix<&RichTextLink::SetShowUnderline>) return fix(this, showUnderline);
  // Only stored here. The images follow when the mesh is next rebuilt.
  _ShowUnderline = showUnderline;
}

void RichTextLink::onPointerClick(PointerEvent* event) {
  Vec2 point;
  if (!event ||
      !screenToLocalPoint(*transform().rect(), event->position, event->pressCamera, point)) {
    return;
  }
  // The rectangles are kept around the middle, while the point comes in around the pivot.
  point = GetPositionShiftAnchor(point);
  for (int32_t i = 0, count = GetUnderlineCount(); i < count; ++i) {
    const auto [link, area] = at(i);
    if (!area.contains(point)) continue;
    // The words are copied, since a handler may change the text and send the record back to the
    // pool. The first rectangle that is hit ends the search.
    return notify<&LuaNotifyHandler::RichText_OnRichTextHrefClick>(std::string(link->hrefToLua));
  }
}

// --- Lines and areas ---

void RichTextLink::showImages() {
  showImages(_underlineImageList, "Image_Underline", _ShowUnderline);
  showImages(_debugRectTransformList, "Image_Area", s_DebugArea);
}

void RichTextLink::showImages(std::vector<Ref<Image>>& images, const char* name, bool areShown) {
  // A count of 0 hides all the images in the list without looking for links.
  const auto count = areShown ? static_cast<size_t>(GetUnderlineCount()) : 0;
  while (images.size() < count) {
    images.emplace_back(addBelow(*this, name).add<Image>());
    // Otherwise the image would lie in the way of touches that are meant for the label.
    images.back()->setRaycastTarget(false);
  }
  const bool isLine = &images == &_underlineImageList;
  for (size_t i = 0; i < images.size(); ++i) {
    const Ref<Image> image = images[i];
    if (!image) continue;
    image->object().setActive(i < count);
    // setActive can run code that destroys the image, hence the second test.
    if (i >= count || !image) continue;
    const auto [link, area] = at(static_cast<int32_t>(i));
    image->setColor(isLine ? link->color : Color(1, 1, 0, 0.25f));
    RectTransform& rect = *image->transform().rect();
    const Vec2 centre = area.center();
    // A line ending at -20 gets its underline at -25, 4 high. Areas cover the whole rectangle
    // instead.
    rect.setAnchoredPosition(isLine ? Vec2(centre.x, link->lineBottom) + s_UnderlineOffset
                                    : centre);
    rect.setSizeDelta({area.width, isLine ? s_UnderlineHeight : area.height});
  }
}

// --- Descriptions ---

void HrefInfo::describe(Class<HrefInfo>& c) {
  c.name("HrefInfo").base<Object>();
  c.fields<&HrefInfo::hrefUrl, &HrefInfo::color, &HrefInfo::hrefRectList, &HrefInfo::hrefToLua>();
}

void AnchorInfo::describe(Class<AnchorInfo>& c) {
  c.name("AnchorInfo").base<Object>();
  c.field<&AnchorInfo::hrefList>();
}

void RichTextLinkCacheManager::describe(Class<RichTextLinkCacheManager>& c) {
  using M = RichTextLinkCacheManager;
  c.name("RichTextLinkCacheManager").base<Object>();
  c.property<&M::Instance>();
  c.methods<&M::RentHrefInfo, &M::ReturnHrefInfo, &M::RentAnchorInfo, &M::ReturnAnchorInfo>();
}

void RichTextLink::describe(Class<RichTextLink>& c) {
  using L = RichTextLink;
  c.name("RichTextLink").base<Label>().implements<PointerHandler>();
  c.fields<&L::s_DebugArea, &L::_ShowUnderline>();
  c.methods<&L::SetShowUnderline, &L::GetUnderlineCount, &L::GetHrefInfoAtUnderlineIndex,
            &L::GetRectAtUnderlineIndex, &L::GetPositionShiftAnchor>();
  c.state<&RichTextLink::s_UnderlineHeight, &RichTextLink::s_UnderlineOffset,
          &RichTextLink::_anchorInfo, &RichTextLink::_debugRectTransformList,
          &RichTextLink::_underlineImageList, &RichTextLink::_lastText>();
}

}  // namespace kvrn
