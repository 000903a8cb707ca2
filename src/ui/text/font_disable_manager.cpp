/*
 * Greys out the texts of buttons that can't be pressed and gives them their colours back later.
 * Disabling records a text's colours under the widget's id and the object's id, then paints its
 * label, outlines and shadows in fixed colours; restoring takes the record out and applies it. The
 * records sit in one static table shared by all callers, so a widget that ends without restoring
 * its texts has to be cleaned from it, or its entries stay.
 */
#include "ui/text/font_disable_manager.h"

#include "core/logger.h"
#include "engine/base/numbers.h"
#include "engine/canvas/label.h"
#include "engine/canvas/shadow.h"
#include "engine/widgets/control.h"
#include "ui/looks/outlines.h"

namespace kvrn {

namespace {

// Outlines are shadows, too.
std::vector<Shadow*> plainShadows(const SceneObject& go) {
  std::vector<Shadow*> shadows = go.getAll<Shadow>();
  std::erase_if(shadows, [](Shadow* shadow) { return cast<Outline>(shadow) != nullptr; });
  return shadows;
}

// A part without a recorded colour keeps the one it has, and a recorded colour whose part is gone
// is passed over.
void restore(const ColorItem& item, auto* part, auto set) {
  if (item.m_bExist && part) (part->*set)(item.m_Color);
}

}  // namespace

std::string ColorItem::toText() const {
  // A missing colour is written as "(null)", so its placeholder of -1 doesn't show up in the log.
  // Alpha is left out for the others.
  if (!m_bExist) return "(null)";
  return formatText("({0},{1},{2})", {m_Color.r, m_Color.g, m_Color.b});
}

std::string FontTextColorAttr::toText() const {
  return formatText("TextColor: {0}, OutlineColor: {1}, ShadowColor: {2}, NewOutlineColor: {3}",
                    {m_TextColorItem->toText(), m_OutlineColorItem->toText(),
                     m_ShadowColorItem->toText(), m_NewOutlineColor->toText()});
}

std::map<int32_t, FontDisableManager::Records>& FontDisableManager::records() {
  // Created at the first call and never freed, so the table can still be used while other statics
  // are destroyed at the program's end.
  static auto& m_FontOrgColorDic = *new std::map<int32_t, Records>();
  return m_FontOrgColorDic;
}

Ref<FontTextColorAttr> FontDisableManager::GenFontTextAttr(SceneObject* go) {
  if (!go) return nullptr;
  // All four items start out as missing ones, and only those whose part is found are replaced. The
  // restoring code can therefore dereference each of them without a check.
  auto attr = make<FontTextColorAttr>();
  auto keep = [](Ref<ColorItem>& item, Color color) { item = make<ColorItem>(true, color); };
  if (auto* text = go->get<Label>()) keep(attr->m_TextColorItem, text->color());
  if (auto* outline = go->get<Outline>()) keep(attr->m_OutlineColorItem, outline->effectColor());
  if (auto* outline = go->get<OutlineOpt>()) keep(attr->m_NewOutlineColor, outline->effectColor());
  for (Shadow* shadow : plainShadows(*go)) {
    // The first plain shadow goes into the item and later ones into the list, in the order found:
    // of three shadows, the third ends at index 1 of the list.
    if (attr->m_ShadowColorItem->m_bExist) {
      attr->furtherShadows.push_back(shadow->effectColor());
    } else {
      keep(attr->m_ShadowColorItem, shadow->effectColor());
    }
  }
  return attr;
}

void FontDisableManager::SetTextDisableStateImpl(SceneObject* go) {
  if (!go) return;
  if (auto* text = go->get<Label>()) text->setColor(FONT_DISABLE_COLOR);
  if (auto* outline = go->get<Outline>()) outline->setEffectColor(OUTLINE_DISABLE_COLOR);
  for (Shadow* shadow : plainShadows(*go)) shadow->setEffectColor(SHADOW_DISABLE_COLOR);
  for (auto* outline : go->getAll<OutlineOpt>()) outline->setEffectColor(OUTLINE_DISABLE_COLOR);
}

void FontDisableManager::RestoreFontTextStateByAttr(SceneObject* go,
                                                    const Ref<FontTextColorAttr>& attr) {
  if (!go || !attr) return;
  restore(*attr->m_TextColorItem, go->get<Label>(), &Label::setColor);
  restore(*attr->m_OutlineColorItem, go->get<Outline>(), &Outline::setEffectColor);
  restore(*attr->m_NewOutlineColor, go->get<OutlineOpt>(), &OutlineOpt::setEffectColor);
  const auto shadows = plainShadows(*go);
  if (shadows.empty()) return;
  restore(*attr->m_ShadowColorItem, shadows[0], &Shadow::setEffectColor);
  // Shadow i belongs to list entry i - 1. Both bounds are needed because shadows may have come or
  // gone since the recording: with three shadows now and one entry, shadow 1 is set and shadow 2
  // is left alone.
  for (size_t i = 1; i < shadows.size() && i <= attr->furtherShadows.size(); ++i) {
    shadows[i]->setEffectColor(attr->furtherShadows[i - 1]);
  }
}

void FontDisableManager::SetTextDisableState(int32_t widgetId, SceneObject* go) {
  if (!go) return;
  // Recording has to come before painting. An existing record is kept by try_emplace, so disabling
  // a text twice doesn't store the grey as its own colour.
  records()[widgetId].try_emplace(go->id(), go, GenFontTextAttr(go));
  SetTextDisableStateImpl(go);
}

void FontDisableManager::RestoreTextDisableState(int32_t widgetId, SceneObject* go) {
  auto widget = records().find(widgetId);
  if (!go || widget == records().end()) return;
  // Taking the record out makes a second restore do nothing and lets the next disabling record
  // afresh. The extracted node owns its data, so it outlives the widget's emptied map, which is
  // erased next.
  const auto record = widget->second.extract(go->id());
  if (widget->second.empty()) records().erase(widget);
  if (record) RestoreFontTextStateByAttr(go, record.mapped().second);
}

void FontDisableManager::SetButtonDisableState(SceneObject* go) {
  if (auto* button = go ? go->get<Button>() : nullptr) button->setInteractable(false);
}
void FontDisableManager::RestoreButtonDisableState(SceneObject* go) {
  if (auto* button = go ? go->get<Button>() : nullptr) button->setInteractable(true);
}

void FontDisableManager::UpdateTextState(int32_t widgetId, Button* button) {
  if (!button) return;
  const bool isUsable = button->interactable();
  SceneObject& root = button->object();
  // A text that was never disabled has no record, so running this for a usable button leaves its
  // colours alone.
  for (Label* text : root.getAllBelow<Label>()) {
    (isUsable ? RestoreTextDisableState : SetTextDisableState)(widgetId, &text->object());
  }
  // Unlike the colours, the earlier state of these buttons isn't remembered; it is overwritten in
  // both directions.
  for (Button* below : root.getAllBelow<Button>()) below->setInteractable(isUsable);
}

void FontDisableManager::CleanTextDisableState(int32_t widgetId) { records().erase(widgetId); }

void FontDisableManager::DumpFontTextDisableDicInfo() {
  for (auto& [widgetId, texts] : records()) {
    D::LogFormat("WidgetId is ======: {0}", widgetId);
    for (auto& [id, record] : texts) {
      // A record whose object is gone is still listed, with "null" for the name.
      const std::string name = record.first ? record.first->name() : "null";
      D::LogFormat("GameObjectInfo is: {0}, {1}", name, record.second->toText());
    }
    D::Log("==============\n");
  }
}

// --- Descriptions ---

void ColorItem::describe(Class<ColorItem>& c) {
  c.name("ColorItem").base<Object>();
  c.constructor<>();
  c.constructor<bool, Color>();
  c.field<&ColorItem::m_bExist>("Exist");
  c.field<&ColorItem::m_Color>("ColorValue");
}

void FontTextColorAttr::describe(Class<FontTextColorAttr>& c) {
  c.name("FontTextColorAttr").base<Object>();
  c.constructor<>();
  c.constructor<Ref<ColorItem>, Ref<ColorItem>, Ref<ColorItem>, Ref<ColorItem>>();
  // The described names differ from those of the members. The list of further shadows isn't
  // described, so whoever goes by the description sees the first shadow alone.
  c.field<&FontTextColorAttr::m_TextColorItem>("TextColor");
  c.field<&FontTextColorAttr::m_OutlineColorItem>("OutlineColor");
  c.field<&FontTextColorAttr::m_ShadowColorItem>("ShadowColor");
  c.field<&FontTextColorAttr::m_NewOutlineColor>("NewOutlineColor");
}

void FontDisableManager::describe(Class<FontDisableManager>& c) {
  using M = FontDisableManager;
  c.name("FontDisableManager");
  c.fields<&M::FONT_DISABLE_COLOR, &M::OUTLINE_DISABLE_COLOR, &M::SHADOW_DISABLE_COLOR>();
  c.methods<&M::GenFontTextAttr, &M::SetTextDisableStateImpl, &M::RestoreFontTextStateByAttr,
            &M::SetTextDisableState, &M::RestoreTextDisableState, &M::SetButtonDisableState,
            &M::RestoreButtonDisableState, &M::UpdateTextState, &M::CleanTextDisableState,
            &M::DumpFontTextDisableDicInfo>();
}

}  // namespace kvrn
