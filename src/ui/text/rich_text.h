// A text with links that scripts write as they are: "<a href=shop>the shop</a>".
#pragma once

#include "engine/canvas/label.h"
#include "engine/canvas/pointer_event.h"

namespace kvrn {

using namespace engine;

// The scripts hear of touched links. Each has a line of "_" below it, in the colour of a tag around
// it: "<color='#ff8800'><a href=shop>the shop</a></color>".
class RichText : public Label, public PointerHandler {
 public:
  static void describe(Class<RichText>& c);

  struct HrefInfo {
    static void describe(Class<HrefInfo>& c);
    std::string name;     // what the scripts get, like "href=shop"
    std::string content;  // what is written, without tags and blanks
    Color color = kWhite;
    int32_t startIndex = 0, endIndex = 0;  // in 16-bit units of what is shown
    std::vector<Rect> boxes;               // around the pivot, one on each line
    float lineMiddle = 0;                  // of the first of these lines
  };
  bool _DisableUnderline = false;

  const std::vector<HrefInfo>& hrefInfos() const { return m_HrefInfos; }

  void markVerticesDirty() override;
  void onPointerClick(PointerEvent* event) override;
  void onCreated() override;

 protected:
  // Reads the links; answers the text without their tags.
  std::string GetOutputText(const std::string& outputText);
  void populate(MeshBuilder& builder) override;

 private:
  void showUnderlines();
  void updateUnderline(Label& underline, const HrefInfo& link);

  std::string source_, m_OutputText;
  std::vector<HrefInfo> m_HrefInfos;
  std::vector<Ref<Label>> m_UnderlineTextLst;  // those that are too many are hidden
};

}  // namespace kvrn
