// The look of texts on buttons that can't be pressed, and the way back from it.
#pragma once

#include <map>

#include "engine/base/color.h"
#include "engine/scene/scene_object.h"

namespace engine {
class Button;
}

namespace kvrn {

using namespace engine;

// A colour that may be missing.
struct ColorItem final : Object {
  static void describe(Class<ColorItem>& c);
  ColorItem() = default;
  ColorItem(bool bExsit, Color color) : m_bExist(bExsit), m_Color(color) {}

  bool m_bExist = false;
  Color m_Color{-1, -1, -1, 1};

  std::string toText() const override;  // "(red,green,blue)" or "(null)"
};

// What a text, its outlines and its shadows look like.
struct FontTextColorAttr final : Object {
  static void describe(Class<FontTextColorAttr>& c);
  FontTextColorAttr() = default;
  FontTextColorAttr(const Ref<ColorItem>& text, const Ref<ColorItem>& outline,
                    const Ref<ColorItem>& shadow, const Ref<ColorItem>& newOutline)
      : m_TextColorItem(text),
        m_OutlineColorItem(outline),
        m_ShadowColorItem(shadow),
        m_NewOutlineColor(newOutline) {}

  Ref<ColorItem> m_TextColorItem = make<ColorItem>(), m_OutlineColorItem = make<ColorItem>();
  Ref<ColorItem> m_ShadowColorItem = make<ColorItem>(), m_NewOutlineColor = make<ColorItem>();
  std::vector<Color> furtherShadows;  // behind the first one

  std::string toText() const override;
};

// Remembers, for each widget and text, how it was.
struct FontDisableManager {
  static void describe(Class<FontDisableManager>& c);
  static constexpr Color FONT_DISABLE_COLOR{0.921f, 0.921f, 0.921f, 1};
  static constexpr Color OUTLINE_DISABLE_COLOR{0.3882353f, 0.3882353f, 0.3882353f, 1};
  static constexpr Color SHADOW_DISABLE_COLOR{0, 0, 0, 1};

  static Ref<FontTextColorAttr> GenFontTextAttr(SceneObject* go);
  static void SetTextDisableStateImpl(SceneObject* go);
  static void RestoreFontTextStateByAttr(SceneObject* go, const Ref<FontTextColorAttr>& attr);

  // The first record counts until the text is restored.
  static void SetTextDisableState(int32_t widgetId, SceneObject* go);
  static void RestoreTextDisableState(int32_t widgetId, SceneObject* go);
  static void SetButtonDisableState(SceneObject* go);
  static void RestoreButtonDisableState(SceneObject* go);
  // All texts and buttons at and below the button, as the button itself is.
  static void UpdateTextState(int32_t widgetId, Button* button);
  static void CleanTextDisableState(int32_t widgetId);  // forgets, and restores nothing
  static void DumpFontTextDisableDicInfo();

 private:
  using Records = std::map<ObjectId, std::pair<Ref<SceneObject>, Ref<FontTextColorAttr>>>;
  static std::map<int32_t, Records>& records();
};

}  // namespace kvrn
