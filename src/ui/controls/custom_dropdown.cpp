/*
 * Puts pictures into the rows of an opened drop-down list and fits the list's height to its
 * content. A script table becomes option data, which is stored here, while the base class gets the
 * texts alone. A click or a submit first lets the base class act and then runs AfterShow, which
 * pairs the active rows with the stored options by position. The sprites come later through
 * promises, so a row is shown without its picture at first.
 */
#include "ui/controls/custom_dropdown.h"

#include "core/logger.h"
#include "engine/canvas/layout_element.h"
#include "engine/widgets/scroll_view.h"
#include "resources/atlas_cache_manager.h"
#include "resources/resource_manager.h"

namespace kvrn {

namespace {

// The picture stays disabled until its sprite has come, so an empty path or a failed load leaves
// the row without one instead of showing an earlier picture.
void loadPicture(const Ref<Image>& picture, const std::string& path) {
  picture->setEnabled(false);
  if (path.empty()) return;
  ResourceManager::Instance()
      ->GetAsset<Sprite>(path, CustomDropdown::CustomDropdown_OWNER)
      ->OnPromiseEvent(
          [=](const Ref<Sprite>& sprite) {
            // The row can be gone by the time the sprite arrives, for instance because the list
            // has closed.
            if (!picture) return;
            picture->setSprite(sprite);
            picture->setEnabled(true);
          },
          [=](const Failure& failure) { D::LogException(failure); });
}

}  // namespace

void CustomDropdown::CustomOptionData::setImagePath(const std::string& nameOrPath) {
  // Without an atlas manager the given text is kept as it is and serves as the path later.
  const auto* atlases = AtlasCacheManager::Instance();
  m_ImgPath =
      nameOrPath.empty() || !atlases ? nameOrPath : atlases->GetSpritePath(nameOrPath, true);
}

// Replaces all options. The texts are built in the same order as the stored options, which
// AfterShow relies on when it uses a row's place as an index.
void CustomDropdown::setCustomOptions(std::vector<CustomOptionData> options) {
  m_CustomOptions.m_Options = std::move(options);
  std::vector<DropDownOption> texts;
  for (auto& option : m_CustomOptions.m_Options) texts.push_back({option.text, nullptr});
  setOptions(std::move(texts));
}

void CustomDropdown::ModifyOptionData(const ScriptTable& data) {
  std::vector<CustomOptionData> options;
  // Script tables count from 1, so the loop includes length() itself.
  for (int i = 1; i <= data.length(); ++i) {
    const auto entry = data.get<ScriptTable>(i);
    CustomOptionData& option = options.emplace_back();
    option.text = entry.get("text").toText();
    option.setImagePath(entry.get("spriteName").text());
  }
  setCustomOptions(std::move(options));
}

// Looks for the open list by the name of its object. Without one there is nothing to fill, and the
// call ends early.
void CustomDropdown::AfterShow() {
  Transform* list = transform().find("Dropdown List");
  auto* view = list ? list->object().getBelow<ScrollView>() : nullptr;
  if (!view || !view->content) return;
  int shown = 0;
  for (int i = 0; i < view->content->childCount(); ++i) {
    SceneObject& row = view->content->child(i)->object();
    // Inactive rows take no place: if child 0 is inactive, child 1 gets option 0.
    if (!row.activeSelf()) continue;
    const size_t place = shown++;
    auto* item = row.get<DropDownItem>();
    if (item && item->picture && place < customOptions().size()) {
      loadPicture(item->picture, customOptions()[place].m_ImgPath);
    }
  }

  // A list as high as its content with what surrounds the view.
  if (!list->rect() || !listTemplate) return;
  // With up to three rows the content is laid out before its height is read below; with more, the
  // layout follows once the list has its size.
  if (shown <= 3) rebuildNow(*view->content);
  const RectTransform& inner = view->view();
  // What the list adds below and above the view: offsets of 4 at the bottom and -6 at the top give
  // 4 - (-6) = 10. A view that is the list itself has nothing around it.
  const float around = &inner == list ? 0 : inner.offsetMin().y - inner.offsetMax().y;
  const float height = around + view->content->size().y;
  // The template's height is the upper limit. With 10 around and a template of 300, content of 100
  // gives 110 and content of 500 gives 300.
  list->rect()->setSize(1, std::min(height, listTemplate->size().y));
  if (shown > 3) rebuildNow(*view->content);
}

void CustomDropdown::onPointerClick(PointerEvent* event) {
  DropDown::onPointerClick(event);
  AfterShow();
}

void CustomDropdown::onSubmit(PointerEvent* event) {
  DropDown::onSubmit(event);
  AfterShow();
}

void CustomDropdown::CustomOptionData::describe(Class<CustomOptionData>& c) {
  c.name("CustomDropdown.CustomOptionData").base<DropDownOption>();
  c.constructor<>();
  c.field<&CustomOptionData::m_ImgPath>();
  c.property<&CustomOptionData::imagePath, &CustomOptionData::setImagePath>();
}

void CustomDropdown::CustomOptionDataList::describe(Class<CustomOptionDataList>& c) {
  c.name("CustomDropdown.CustomOptionDataList");
  c.constructor<>();
  c.field<&CustomOptionDataList::m_Options>();
  // The same vector under a second name; it is not stored, as the entry before already covers it.
  c.field<&CustomOptionDataList::m_Options>("options").stored(false);
  c.method<&CustomOptionDataList::Add>();
}

void CustomDropdown::describe(Class<CustomDropdown>& c) {
  c.name("CustomDropdown").base<DropDown>();
  c.fields<&CustomDropdown::CustomDropdown_OWNER, &CustomDropdown::m_CustomOptions>();
  c.property<&CustomDropdown::customOptions, &CustomDropdown::setCustomOptions>("options");
  c.methods<&CustomDropdown::ModifyOptionData, &CustomDropdown::AfterShow>();
}

}  // namespace kvrn
