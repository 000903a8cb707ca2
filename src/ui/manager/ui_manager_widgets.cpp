// Making and setting up widgets.
#include "cards/choose_color_model_click.h"
#include "core/logger.h"
#include "core/script/lua_host_manager.h"
#include "engine/canvas/clip_rect.h"
#include "engine/canvas/empty_4_raycast.h"
#include "engine/canvas/image.h"
#include "ui/controls/button_units.h"
#include "ui/controls/buttons.h"
#include "ui/controls/special_button_adapted_centered.h"
#include "ui/layout/auto_layouts.h"
#include "ui/layout/auto_tree_layout_group.h"
#include "ui/manager/elements.h"
#include "ui/manager/ui_helpers.h"
#include "ui/manager/ui_manager.h"
#include "ui/text/localize.h"
#include "ui/text/right_to_left.h"

namespace kvrn {
namespace {

// None, with an error line, without a parent.
SceneObject* createBelow(SceneObject* parent, const std::string& name) {
  if (!parent) {
    D::LogError("parent is null " + LuaHostManager::PrintLuaStack(false));
    return nullptr;
  }
  SceneObject* made = SceneObject::create(name, &parent->transform());
  // Gives the transform its rect, on which placeInMiddle relies.
  made->transform().makeRect();
  return made;
}

// Without a size.
void placeInMiddle(SceneObject& go) {
  // The stretching comes first, so that the anchors set after it are the ones that stay. Both lie
  // at 0.5, so the object hangs on the middle point of its parent and doesn't follow the parent's
  // size.
  stretchOverParent(&go);
  go.transform().rect()->setAnchorMin(Vec2(0.5f));
  go.transform().rect()->setAnchorMax(Vec2(0.5f));
}

template <class T>
T* addUntouched(SceneObject& go) {
  T* graphic = go.add<T>();
  graphic->setRaycastTarget(false);
  return graphic;
}

// The unit goes on the button's own object and is told which button it belongs to.
void addClickSound(Button* button) {
  auto* sound = button->object().add<QGUISoundEffectUnit>();
  sound->DestButton = button;
  sound->SoundType = "ButtonClick_Common";
}

}  // namespace

// --- New ones ---

// Each makes an object of that name below the parent. Touches go through all but the buttons.
static Image* Motor_QGUIAddImageComp(SceneObject* parent, const std::string& goName) {
  SceneObject* go = createBelow(parent, goName);
  return go ? addUntouched<Image>(*go) : nullptr;
}

// The three localizing components belong to a label made here; Motor_QGUIInitText later looks for
// the LocalizeFont among them.
static Label* Motor_QGUIAddTextComp(SceneObject* parent, const std::string& goName) {
  SceneObject* go = createBelow(parent, goName);
  if (!go) return nullptr;
  auto* text = addUntouched<Label>(*go);
  go->getOrAdd<LocalizeText>();
  go->getOrAdd<LocalizeFont>();
  go->getOrAdd<LocalizeLayoutText>();
  return text;
}

// Isn't seen, but clips what is below it.
static RawImage* Motor_QGUIAddRawImageComp(SceneObject* parent, const std::string& goName) {
  SceneObject* go = createBelow(parent, goName);
  if (!go) return nullptr;
  auto* image = addUntouched<RawImage>(*go);
  go->add<ShapeMask>()->setShowsGraphic(false);
  return image;
}

static Button* Motor_QGUIAddGeneralButtonComp(SceneObject* parent, const std::string& goName) {
  SceneObject* go = createBelow(parent, goName);
  if (!go) return nullptr;
  auto* button = go->add<Button>();
  button->setTransition(Transition::Tint);
  // This Image is added directly and not through addUntouched, so its raycast setting isn't
  // switched off and the button can be touched.
  button->setTargetGraphic(go->add<Image>());
  placeInMiddle(*go);
  addClickSound(button);
  return button;
}

// Its content goes into the child "ScalePivot".
static ScaleButton* Motor_QGUICreateButton(SceneObject* root, const std::string& name) {
  // Tested here, so createBelow can't meet a missing parent and its results are used below without
  // another test.
  if (!root) {
    D::LogError("root is null");
    return nullptr;
  }
  SceneObject* go = createBelow(root, name);
  auto* button = go->add<ScaleButton>();
  button->setTransition(Transition::None);
  button->InitDefaultCurve();
  // The area for touches sits on the outer object, while the pivot below is what the button gets
  // for scaling.
  button->setTargetGraphic(go->add<Empty4Raycast>());
  placeInMiddle(*go);
  addClickSound(button);

  SceneObject* pivot = createBelow(go, "ScalePivot");
  button->SetScaleTran(&pivot->transform());
  stretchOverParent(pivot);
  // Centres the content and leaves its size alone: the children are neither resized nor spread
  // over the free space.
  auto* layout = pivot->add<AutoHorizontalLayoutGroup>();
  layout->setChildAlignment(TextAnchor::MiddleCenter);
  layout->setControlsWidth(false);
  layout->setControlsHeight(false);
  layout->setExpandsWidth(false);
  layout->setExpandsHeight(false);
  return button;
}

// --- Those that are there ---

static Image* Motor_QGUIAttachImage(SceneObject* attachGo) {
  if (attachGo) return addUntouched<Image>(*attachGo);
  D::LogError("attchGo is null");
  return nullptr;
}

static void Motor_QGUISetImageSliced(Image* img) {
  if (img) img->setType(ImageType::Sliced);
}

// Sets font and size of a label that is there already. It needs both a LocalizeFont and a Label;
// if something is missing, the first gap in the order go, font, text is logged and nothing is
// changed.
Label* UIManager::Motor_QGUIInitText(SceneObject* go, const std::string& fontName, int32_t size) {
  if (auto& fix = hotfix<&UIManager::Motor_QGUIInitText>) return fix(go, fontName, size);
  auto* font = go ? _Motor_GetQGUIElement<LocalizeFont>(go, "") : nullptr;
  auto* text = go ? go->get<Label>() : nullptr;
  if (!font || !text) {
    D::LogErrorFormat("no {0} comp!!! {1}",
                      !go     ? "go"
                      : !font ? "font"
                              : "text",
                      go ? go->toText() : "null");
    return nullptr;
  }
  font->ForceChangeFont(fontName);
  text->setFontSize(size);
  // The largest size is set to the same value, so the text can't grow beyond the size asked for.
  text->setMaxSize(size);
  return text;
}

// A missing object is logged, but an object without the special button is passed over quietly.
static void Motor_SetSpecialButton(SceneObject* go, const Value& owner,
                                   const std::string& btnImgPath, float btnW,
                                   const std::string& fontName, int32_t fontSize, int32_t OutlineW,
                                   const std::string& OutlineCol, const std::string& iconPath,
                                   float iconW, float iconH, const std::string& txt1,
                                   const std::string& txt2) {
  if (!go) return D::LogError("go is null " + LuaHostManager::PrintLuaStack(false));
  if (auto* button = go->get<SpecialButtonAdaptedCentered>()) {
    button->SetButtonSetting(btnImgPath, owner, btnW, fontName, fontSize, OutlineW, OutlineCol,
                             iconPath, iconW, iconH, txt1, txt2);
  }
}

// --- The tree ---

namespace {

using Node = AutoTreeLayoutGroup::NodeData;

// Turns the script's table into loose nodes, not yet linked. Entries whose key isn't a number are
// skipped; a row with a missing or non-numeric field throws and ends the whole reading.
std::vector<Ref<Node>> readRows(const ScriptTable& data) {
  std::vector<Ref<Node>> nodes;
  std::set<int32_t> ids;
  for (auto& [key, row] : data.entries()) {
    if (!key.isNumber()) continue;
    const ScriptTable fields(row.callable());
    auto read = [&](const char* field) {
      const Value value = fields.get(field);
      if (!value.isNumber()) throw NativeError(std::string("a row without ") + field);
      return static_cast<int32_t>(value.integer());
    };
    auto node = make<Node>();
    node->Index = read("Index");
    node->Id = read("ID");
    node->ParentId = read("NextChildId");
    // IDs have to be unique because children find their parent by ID: with two rows of ID 5, a row
    // below 5 would be added to both.
    if (!ids.insert(node->Id).second) {
      throw NativeError("two rows with the ID " + std::to_string(node->Id));
    }
    nodes.push_back(node);
  }
  return nodes;
}

// A row that is its own ancestor is never reached from the root.
void addChildren(Node& parent, const std::vector<Ref<Node>>& nodes) {
  for (auto& node : nodes) {
    // Zero means "no parent", so it can't match a row whose own ID happens to be 0.
    if (node->ParentId != 0 && node->ParentId == parent.Id) parent.AddChild(node);
  }
  // The descent ends, because a row has one parent with a unique ID and the root, whose parent is
  // 0, can't turn up as a child.
  for (auto& child : parent.ChildNodes) addChildren(*child, nodes);
}

}  // namespace

// From rows with "Index", "ID" and "NextChildId", which is the parent's ID or 0.
static void Motor_SetAutoTreeLayoutData(SceneObject* go, const ScriptTable& data) {
  if (!go) return D::LogError("go is null " + LuaHostManager::PrintLuaStack(false));
  auto* layout = go->get<AutoTreeLayoutGroup>();
  if (!layout) {
    return D::LogError("no AutoTreeLayout Component" + LuaHostManager::PrintLuaStack(false));
  }
  // Read completely before the layout is touched, so a bad row throws and leaves the old tree in
  // place.
  const std::vector<Ref<Node>> nodes = readRows(data);
  // The first row without a parent is the root, and further ones are ignored. From the pairs of ID
  // and parent 1-0, 2-1, 3-1 and 4-2, row 1 gets 2 and 3, and row 2 gets 4.
  auto root = std::ranges::find(nodes, 0, &Node::ParentId);
  // An empty table, or one without a root, leaves the layout as it is.
  if (root == nodes.end()) return;
  addChildren(**root, nodes);
  // The links have to be complete by now, and the refresh comes after the new data is in.
  layout->SetTreeData(*root);
  layout->Refresh();
}

// --- The choice of a colour ---

namespace {
// A missing parent is logged under the name of the calling operation; a parent without the
// component just gives null.
ChooseColorModelClick* colorChoice(SceneObject* parent, const char* operation) {
  if (parent) return parent->get<ChooseColorModelClick>();
  D::LogErrorFormat("{0} parent has been destoryed!", operation);
  return nullptr;
}
}  // namespace

static void PlayChooseColorModelClickAnim(SceneObject* parent, int32_t index) {
  if (auto* choice = colorChoice(parent, "PlayChooseColorModelClickAnim")) {
    choice->PlayClickAnim(index);
  }
}

// Looks the component up itself, so a missing parent causes no error line here, unlike in the two
// neighbours.
static void SetChooseColorModelChoosingColor(SceneObject* parent, bool value) {
  auto* choice = parent ? parent->get<ChooseColorModelClick>() : nullptr;
  if (choice) choice->ChoosingColor = value;
}

// Calls HideEffect on the component and destroys nothing itself.
static void DestoryChooseColorModel(SceneObject* parent) {
  if (auto* choice = colorChoice(parent, "DestoryChooseColorModel")) choice->HideEffect();
}

void UIManager::describeWidgets(Class<UIManager>& c) {
  using M = UIManager;
  c.methods<&Motor_QGUIAddImageComp, &Motor_QGUIAddTextComp, &Motor_QGUIAddRawImageComp,
            &Motor_QGUIAddGeneralButtonComp, &Motor_QGUICreateButton, &Motor_QGUIAttachImage,
            &Motor_QGUISetImageSliced, &M::Motor_QGUIInitText, &Motor_SetSpecialButton,
            &Motor_SetAutoTreeLayoutData, &PlayChooseColorModelClickAnim,
            &SetChooseColorModelChoosingColor, &DestoryChooseColorModel>();
}

}  // namespace kvrn
