// Texts, fonts and directions of writing that follow the player's language.
#pragma once

#include "engine/canvas/label.h"

namespace kvrn {

using namespace engine;

// The text under a key of the scripts' table.
class LocalizeText final : public Component {
 public:
  static void describe(Class<LocalizeText>& c);

  std::string LocalizeKey;
};

// The font that the language needs.
class LocalizeFont final : public Component {
 public:
  static void describe(Class<LocalizeFont>& c) { c.name("Kvrn.UI.LocalizeFont").base<Component>(); }
};

// Keeps how the text is laid out where people read from left to right; the others get its mirror.
class LocalizeLayoutText final : public Component {
 public:
  static void describe(Class<LocalizeLayoutText>& c);

  void SetLineSpacing(float lineSpacing) { mLineSpacing = lineSpacing; }
  void SetAlignment(TextAnchor textAnchor) { mTextAnchor = textAnchor; }
  void SetEnableAnchorFix(bool enable) { mEnableAnchorFix = enable; }

  float mLineSpacing = 1;
  TextAnchor mTextAnchor = TextAnchor::UpperLeft;
  bool mEnableAnchorFix = true;

  void onCreated() override;
};

}  // namespace kvrn
