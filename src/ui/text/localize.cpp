#include "ui/text/localize.h"

#include "engine/scene/scene_object.h"

namespace kvrn {

void LocalizeLayoutText::onCreated() {
  auto* text = object().get<Label>();
  if (!text) return;
  mLineSpacing = std::abs(text->lineSpacing());
  mTextAnchor = text->alignment();
}

void LocalizeText::describe(Class<LocalizeText>& c) {
  c.name("Kvrn.UI.LocalizeText").base<Component>();
  c.field<&LocalizeText::LocalizeKey>();
}

void LocalizeLayoutText::describe(Class<LocalizeLayoutText>& c) {
  c.name("Kvrn.UI.LocalizeLayoutText").base<Component>();
  c.method<&LocalizeLayoutText::SetLineSpacing>();
  c.method<&LocalizeLayoutText::SetAlignment>();
  c.method<&LocalizeLayoutText::SetEnableAnchorFix>();
}

}  // namespace kvrn
