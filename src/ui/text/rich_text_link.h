// A text with links that can be touched, each with a line below it.
//
//   label.text = "Visit <color=red><a href='shop'>the shop</a></color>!"
//
// Links may have a colour around or inside them, by name or with three, six or eight digits.
#pragma once

#include "core/singleton.h"
#include "engine/canvas/label.h"
#include "engine/canvas/pointer_event.h"
#include "engine/object/pool.h"

namespace engine {
class Image;
}

namespace kvrn {

using namespace engine;

// A link on one line; one that wraps has several.
struct HrefInfo final : Object {
  static void describe(Class<HrefInfo>& c);
  std::string hrefUrl;
  Color color = kWhite;
  std::vector<Rect> hrefRectList;  // around the middle of the text
  float lineBottom = 0;            // where its line ends, seen from there
  std::string hrefToLua;           // what the scripts are told: "href='shop'"
};

// The links of a text.
struct AnchorInfo final : Object {
  static void describe(Class<AnchorInfo>& c);
  std::vector<Ref<HrefInfo>> hrefList;
};

class RichTextLinkCacheManager final : public Object, public Singleton<RichTextLinkCacheManager> {
 public:
  static void describe(Class<RichTextLinkCacheManager>& c);
  RichTextLinkCacheManager();

  Ref<HrefInfo> RentHrefInfo() { return _hrefInfoPool.take(); }
  void ReturnHrefInfo(const Ref<HrefInfo>& hrefInfo) { _hrefInfoPool.giveBack(hrefInfo); }
  Ref<AnchorInfo> RentAnchorInfo() { return _anchorInfoPool.take(); }
  void ReturnAnchorInfo(const Ref<AnchorInfo>& info) { _anchorInfoPool.giveBack(info); }

 private:
  Pool<Ref<HrefInfo>> _hrefInfoPool;
  Pool<Ref<AnchorInfo>> _anchorInfoPool;
};

class RichTextLink final : public Label, public PointerHandler {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<RichTextLink>& c);
  RichTextLink();

  static inline bool s_DebugArea = false;  // shows what can be touched
  static constexpr float s_UnderlineHeight = 4;
  static constexpr Vec2 s_UnderlineOffset{0, -5};

  bool _ShowUnderline = true;
  void SetShowUnderline(bool showUnderline);

  // Reads as it was rewritten: the colour of a link stands inside of it, with eight digits. Where
  // colours stand around links, one that isn't known throws, and the old text stays.
  void setText(const std::string& value) override;

  int32_t GetUnderlineCount();
  HrefInfo* GetHrefInfoAtUnderlineIndex(int32_t index);
  Rect GetRectAtUnderlineIndex(int32_t index);
  // From around the pivot to around the middle.
  Vec2 GetPositionShiftAnchor(Vec2 localPoint);

  void markVerticesDirty() override;
  void onCreated() override;
  void onDestroyed() override;
  void onPointerClick(PointerEvent* event) override;

 private:
  struct Place {
    HrefInfo* link;
    Rect area;
  };
  Place at(int32_t index);
  void findLinks();
  void returnLinks();
  void showImages();
  void showImages(std::vector<Ref<Image>>& images, const char* name, bool areShown);

  Ref<AnchorInfo> _anchorInfo;
  std::vector<Ref<Image>> _debugRectTransformList, _underlineImageList;
  std::string _lastText;
  bool isCreated_ = false;
  bool isStale_ = true;  // the links are to be found anew
};

}  // namespace kvrn
