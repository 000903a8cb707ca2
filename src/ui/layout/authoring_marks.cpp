/*
 * Keeps a list of marks, each tying a widget and a property type to a member name and a path, and
 * describes the enumerations and components that go with them. Adding, modifying and refreshing
 * all lead to SetPropertyInfo, which fills one mark, climbs the parents for its path and sorts the
 * whole list again. Because of that sort, a pointer or reference into the list may stand for
 * another mark afterwards, so callers look the mark up again or walk over a copy. Removing a mark
 * leaves the order of the others as it was.
 */
#include "ui/layout/authoring_marks.h"

#include "engine/canvas/image.h"

namespace kvrn {

namespace {

// As dictionaries order names: signs before digits before letters, whatever their case.
bool comesBefore(const UIPropertyType& a, const UIPropertyType& b) {
  auto isLess = [](char x, char y) {
    auto keyOf = [](char c) {
      const auto letter = static_cast<unsigned char>(c);
      // The pair puts signs first, since false sorts before true: '_' comes before '1' although
      // its code is higher. Bytes from 0x80 up, as in UTF-8 names, count as letters. The cast to
      // unsigned matters because the character functions are undefined for negative values other
      // than EOF.
      return std::pair(letter >= 0x80 || std::isalnum(letter), std::tolower(letter));
    };
    return keyOf(x) < keyOf(y);
  };
  // Names that differ only in case are equal here, so the order between them is left to the stable
  // sort.
  return std::lexicographical_compare(a.UIResName.begin(), a.UIResName.end(), b.UIResName.begin(),
                                      b.UIResName.end(), isLess);
}

}  // namespace

// --- UIPropertyItems ---

UIPropertyType* UIPropertyItems::find(SceneObject* object, EnumUIProperty type) {
  // The answer points into the list itself and holds only until the list grows, shrinks or is
  // sorted.
  for (auto& mark : propList) {
    if (mark.UIObj == object && mark.propType == type) return &mark;
  }
  return nullptr;
}

UIPropertyType UIPropertyItems::AddItem(SceneObject* selectObj, EnumUIProperty propType) {
  // Without an object the list stays untouched and the caller gets a default mark, whose object is
  // null.
  if (!selectObj) return {};
  UIPropertyType* mark = find(selectObj, propType);
  // The new mark is appended before it is filled, and the sort in SetPropertyInfo then moves it to
  // its place. A mark that already exists is used again, but its name is worked out anew.
  if (!mark) mark = &propList.emplace_back();
  SetPropertyInfo(&object(), selectObj, propType, *mark, true);
  return *find(selectObj, propType);  // it stands elsewhere now
}

// Fills the given mark and sorts the list. A mark from outside the list is filled but not added.
// With isInit the name is made as well; otherwise only object, type and path are written.
void UIPropertyItems::SetPropertyInfo(SceneObject* root, SceneObject* selectObj,
                                      EnumUIProperty propType, InOut<UIPropertyType> newProp,
                                      bool isInit) {
  if (!selectObj) return;
  UIPropertyType& mark = newProp.value;
  // Has to be set before the search for a free name, which leaves out marks of the same object and
  // thereby this one too.
  mark.UIObj = selectObj;
  mark.propType = propType;
  if (isInit) {
    // A Button on an object called "Close" gives "m_UIBtn_Close".
    const std::string base =
        "m_UI" + UIPropertyNameShort::UIPropertyNameHash[propType] + "_" + selectObj->name();
    // Marks of the same object need no comparison, because their types have different short names
    // and so lead to different member names.
    auto isTaken = [&](const UIPropertyType& other) {
      return other.UIObj != selectObj && other.UIResName == mark.UIResName;
    };
    mark.UIResName = base;
    // The number is tried upwards until no other object has the name: if "m_UIBtn_Close" and
    // "m_UIBtn_Close1" are taken, the result is "m_UIBtn_Close2".
    for (int i = 1; std::any_of(propList.begin(), propList.end(), isTaken); ++i) {
      mark.UIResName = base + std::to_string(i);
    }
  }
  // The path is built by putting names in front, so what is left of an old one must go first.
  mark.UIResPath.clear();
  Transform* top = root ? &root->transform() : nullptr;
  // For Close in Panel below the root, the path grows from "Close" to "Panel/Close" and the climb
  // ends at the root, whose name is left out. Without a root, or for an object that is not below
  // it, the climb goes on to the topmost parent. The root itself gets an empty path.
  for (Transform* place = &selectObj->transform(); place && place != top;) {
    place = FindUpParentName(top, place, mark.UIResPath);
  }
  // This may put another mark behind the reference `mark`, so nothing may read or write through it
  // after this line.
  std::stable_sort(propList.begin(), propList.end(), comesBefore);
}

void UIPropertyItems::Modify(SceneObject* root, SceneObject* selectObj, EnumUIProperty propType) {
  // An object without a mark of this type is passed over; none is added for it.
  if (auto* mark = find(selectObj, propType)) {
    SetPropertyInfo(root, selectObj, propType, *mark, false);
  }
}

void UIPropertyItems::Refresh(SceneObject* root, SceneObject* selectObj) {
  std::vector<Ref<Transform>> below;
  // The object itself is not among those below it, so marks on it are dropped too. With a null
  // object nothing is collected and the list ends up empty.
  if (selectObj) GetAllChild(&selectObj->transform(), below);
  std::erase_if(propList, [&](const UIPropertyType& mark) {
    // The test for null must stay first, since the search goes through the object to its
    // transform.
    return !mark.UIObj ||
           std::find(below.begin(), below.end(), &mark.UIObj->transform()) == below.end();
  });
  // A copy is walked because each Modify sorts propList; walking the list itself could skip some
  // marks and meet others twice.
  const auto marks = propList;
  for (auto& mark : marks) Modify(root, mark.UIObj, mark.propType);
}

bool UIPropertyItems::RemoveAll(SceneObject* selectObj) {
  // Takes the marks of every type from the object and answers whether there was at least one.
  return std::erase_if(propList, [=](auto& mark) { return mark.UIObj == selectObj; }) > 0;
}

bool UIPropertyItems::RemoveSigleMark(SceneObject* selectObj, EnumUIProperty property) {
  const UIPropertyType* mark = find(selectObj, property);
  // The distance from the start of the vector turns the pointer into an index. After the erase the
  // pointer no longer stands for the removed mark, and only its not being null is used for the
  // answer.
  if (mark) propList.erase(propList.begin() + (mark - propList.data()));
  return mark;
}

bool UIPropertyItems::CheckPropertyDuplicateName() {
  // The names seen so far are collected anew in each call. For A, B, A the list ends as A, B and
  // DuplicateName becomes A.
  checkNameList.clear();
  for (auto& mark : propList) {
    auto& names = checkNameList;
    // Compares exactly, so "Close" and "close" are two names here although the sort treats them as
    // equal.
    if (std::find(names.begin(), names.end(), mark.UIResName) != names.end()) {
      DuplicateName = mark.UIResName;
      return true;
    }
    names.push_back(mark.UIResName);
  }
  // DuplicateName keeps what an earlier call left in it, so callers must go by the answer.
  return false;
}

void UIPropertyItems::GetAllChild(Transform* transform, InOut<std::vector<Ref<Transform>>> childs) {
  // Walks depth first, each child before its own children, and appends to what the vector already
  // holds. A null place adds nothing.
  for (int i = 0; transform && i < transform->childCount(); ++i) {
    childs.value.emplace_back(transform->child(i));
    GetAllChild(transform->child(i), childs);
  }
}

Transform* UIPropertyItems::FindUpParentName(Transform* root, Transform* obj,
                                             InOut<std::string> parentPath) {
  // Null ends the climb of the caller, and the path stays as it was.
  if (!obj || obj == root) return nullptr;
  std::string& path = parentPath.value;
  // The first name stands alone, so the path has no slash at its end.
  path = path.empty() ? obj->name() : obj->name() + "/" + path;
  return obj->parent();
}

void CustomActionForUITemp::Default() {
  // The empty braces give the zero value, which is Empty in all four enumerations.
  selectedTextOption = {};
  selectedImgOption = {};
  selectedButtonOption = {};
  selectedClickOption = {};
  TextValue = ImageValue = ClickValue = "";
  CompId = 0;
}

// --- Names ---

using P = EnumUIProperty;
// The short name goes into the member name. A new type needs an entry here, since looking it up
// with brackets would add an empty one and give names such as "m_UI_Close".
std::map<P, std::string> UIPropertyNameShort::UIPropertyNameHash = {
    {P::GameObject, "Go"},       {P::Text, "Text"},
    {P::Image, "Img"},           {P::RawImage, "RawImg"},
    {P::Button, "Btn"},          {P::Toggle, "Toggle"},
    {P::ToggleGroup, "TgGroup"}, {P::Slider, "Slider"},
    {P::Scrollbar, "Scrlbar"},   {P::Dropdown, "Dropdown"},
    {P::InputField, "InField"},  {P::ScrollRect, "ScrlRect"},
    {P::Canvas, "Canvas"},       {P::SpriteRenderer, "SpRend"},
    {P::Mask, "Mask"},           {P::LayoutGroup, "LyGroup"},
};

using G = EnumUIGeneralType;
// A map is walked in the order of its keys, so these texts come as the enumeration declares its
// values, not as the numbers in their names would suggest.
std::map<G, std::string> UIPropertyItems::OnUIExampleSelectDropDown = {
    {G::UI_C61_PopupWndL_Green, "大弹窗-绿色标题"},
    {G::UI_C64_PopupWndL_Red, "大弹窗-红色标题"},
    {G::UI_C62_PopupWndM_Green, "中弹窗-绿色标题"},
    {G::UI_C65_PopupWndM_Red, "中弹窗-红色标题"},
    {G::UI_C63_PopupWndS_Green, "小弹窗-绿色标题"},
    {G::UI_C66_PopupWndS_Red, "小弹窗-红色标题"},
    {G::UI_C68_PopupWndFace, "拍脸"},
    {G::UI_C67_FullScreenWnd, "全屏场景"},
    {G::UI_C69_Comp, "组件"},
    {G::UI_C71_Comp_NoPrefab, "组件（不生成prefab）"},
};

namespace {

// The values are listed by hand, here and in the enumerations below, so one that is added to an
// enum has to be added to its list too.
static const Enumeration properties(
    "Pellux.Engine.EnumUIProperty",
    constants<P::GameObject, P::Text, P::Image, P::RawImage, P::Button, P::Toggle, P::ToggleGroup,
              P::Slider, P::Scrollbar, P::Dropdown, P::InputField, P::ScrollRect, P::Canvas,
              P::SpriteRenderer, P::Mask, P::LayoutGroup>);
static const Enumeration generalTypes(
    "Pellux.Engine.EnumUIGeneralType",
    constants<G::UI_C61_PopupWndL_Green, G::UI_C64_PopupWndL_Red, G::UI_C62_PopupWndM_Green,
              G::UI_C65_PopupWndM_Red, G::UI_C63_PopupWndS_Green, G::UI_C66_PopupWndS_Red,
              G::UI_C68_PopupWndFace, G::UI_C67_FullScreenWnd, G::UI_C69_Comp,
              G::UI_C70_Activity_Comp, G::UI_C71_Comp_NoPrefab>);

using T = CustomActionsText;
using I = CustomActionsImg;
using B = ButtonType;
using C = CustomActionsClick;
static const Enumeration texts(
    "CustomActionsText",
    constants<T::Empty, T::GetUITemplatePara1, T::GetAwardCount, T::GetAwardCountNoMultiSign,
              T::GetLanguageText, T::GetEventTitle, T::GetEventTime, T::GetUITemplatePara2,
              T::GetVipPts>);
static const Enumeration images(
    "CustomActionsImg",
    constants<I::Empty, I::GetAwardResPath, I::GetDynamicEffectRes, I::GetPlayerHead>);
static const Enumeration buttons(
    "ButtonType", constants<B::Empty, B::BattlePass, B::DollarPrice, B::ItemBuy, B::NewShop>);
static const Enumeration clicks("CustomActionsClick", constants<C::Empty, C::OnPreviewClick>);

// Names that are counted on from a first number.
struct Run {
  int first;
  std::vector<const char*> names;
};
// Gives each name the first number of its run plus its position: the run from 141 with two names
// yields 141 and 142.
template <class E>
std::vector<Enumeration::Constant> counted(std::initializer_list<Run> runs) {
  std::vector<Enumeration::Constant> result;
  for (auto& [first, names] : runs) {
    for (size_t i = 0; i < names.size(); ++i) {
      // The enums declare no values of their own, but their fixed underlying type int32_t makes
      // the cast valid for all these numbers.
      result.emplace_back(names[i], static_cast<E>(first + i));
    }
  }
  return result;
}

// The first run covers 0 to 13. New names belong at the end of a run, because one put in the
// middle would shift the numbers of those after it.
static const Enumeration compTypes("Pellux.Engine.EnumPrefabCompType",
                                   counted<EnumPrefabCompType>({
                                       {0,
                                        {"未定义", "无图标按钮", "图文混排按钮", "CheckBox",
                                         "页签相关", "Dropdown", "通用圆形按钮", "关闭按钮",
                                         "进度条", "红点", "字效", "窗口相关", "窗口标题", "拍脸"}},
                                       {99, {"其他组合组件"}},
                                       {999, {"所有"}},
                                   }));
// Runs must not grow into each other. The first ends at 23 and the next starts at 101, while the
// one from 161 ends at 163 and leaves room up to 170.
static const Enumeration compIds(
    "Pellux.Engine.EnumPrefabCompID",
    counted<EnumPrefabCompID>({
        {0,
         {"未定义",
          "大号无图标绿色按钮",
          "大号无图标黄色按钮",
          "大号无图标红色按钮",
          "中号无图标绿色按钮",
          "中号无图标黄色按钮",
          "中号无图标红色按钮",
          "小号无图标绿色按钮",
          "小号无图标黄色按钮",
          "小号无图标红色按钮",
          "大号有图标绿色按钮",
          "大号有图标黄色按钮",
          "大号有图标红色按钮",
          "中号有图标绿色按钮",
          "中号有图标黄色按钮",
          "中号有图标红色按钮",
          "小号有图标绿色按钮",
          "小号有图标黄色按钮",
          "小号有图标红色按钮",
          "新版绿色按钮",
          "新版蓝色按钮",
          "新版绿色红点按钮",
          "新版绿色价格按钮",
          "新版返回按钮"}},
        {101, {"CheckBox"}},
        {111, {"一级页签页卡"}},
        {121, {"二级页签页卡"}},
        {131, {"Dropdown"}},
        {141, {"圆形按钮", "圆形大按钮"}},
        {151, {"关闭按钮_蓝色底", "关闭按钮_无底"}},
        {161, {"进度条组件", "进度条组件_大", "进度条组件_中"}},
        {171, {"红点组件"}},
        {181, {"白色字效", "黄色字效", "淡蓝色字效", "蓝色字效", "棕色字效"}},
        {10000,
         {"大窗口背景_仅窗口使用", "中窗口背景_仅窗口使用", "小窗口背景_仅窗口使用",
          "窗口绿色标题_仅窗口使用", "窗口红色标题_仅窗口使用", "拍脸背景_仅窗口使用",
          "拍脸标题_仅窗口使用", "全屏界面背景_仅窗口使用"}},
        {100001,
         {"组合_大道具框组件", "组合_小道具框组件", "组合_带购买的道具框", "组合_头像框组件",
          "组合_代币组件", "组合_一级页签组", "组合_二级页签组", "组合_时间组件",
          "组合_绿色标题大窗口", "组合_绿色标题中窗口", "组合_绿色标题小窗口",
          "组合_红色标题大窗口", "组合_红色标题中窗口", "组合_红色标题小窗口", "组合_全屏界面",
          "组合_拍脸界面"}},
        {100069, {"组合_组件"}},
        {1000000,
         {"组合_绿色标题大窗口布局", "组合_绿色标题中窗口布局", "组合_绿色标题小窗口布局",
          "组合_红色标题大窗口布局", "组合_红色标题中窗口布局", "组合_红色标题小窗口布局",
          "组合_拍脸布局"}},
    }));

}  // namespace

// --- Descriptions ---

void UIPropertyNameShort::describe(Class<UIPropertyNameShort>& c) {
  c.name("Pellux.Engine.UIPropertyNameShort");
  c.field<&UIPropertyNameShort::UIPropertyNameHash>();
}

void UIPropertyType::describe(Class<UIPropertyType>& c) {
  c.name("Pellux.Engine.UIPropertyType").constructor<>();
  c.fields<&UIPropertyType::UIObj, &UIPropertyType::UIResName, &UIPropertyType::propType,
           &UIPropertyType::UIResPath>();
}

void UIPropertyItems::describe(Class<UIPropertyItems>& c) {
  c.name("Pellux.Engine.UIPropertyItems").base<Component>();
  c.fields<&UIPropertyItems::uiGeneralType, &UIPropertyItems::propList>();
  // Not stored, as the check for duplicates clears and fills it in each call.
  c.field<&UIPropertyItems::checkNameList>().stored(false);
  c.fields<&UIPropertyItems::DuplicateName, &UIPropertyItems::OnUIExampleSelectDropDown>();
  c.methods<&UIPropertyItems::AddItem, &UIPropertyItems::SetPropertyInfo, &UIPropertyItems::Modify,
            &UIPropertyItems::Refresh, &UIPropertyItems::RemoveAll,
            &UIPropertyItems::RemoveSigleMark, &UIPropertyItems::Clear,
            &UIPropertyItems::CheckPropertyDuplicateName, &UIPropertyItems::GetAllChild,
            &UIPropertyItems::FindUpParentName, &UIPropertyItems::CompareProp>();
}

void UIPrefabCompItems::describe(Class<UIPrefabCompItems>& c) {
  c.name("Pellux.Engine.UIPrefabCompItems").base<Component>();
  c.fields<&UIPrefabCompItems::compID, &UIPrefabCompItems::compType>();
}

void UICompClassBinder::describe(Class<UICompClassBinder>& c) {
  c.name("Pellux.Engine.UICompClassBinder").base<Component>();
  c.field<&UICompClassBinder::CompClassName>();
}

void UIBasicCompTest::describe(Class<UIBasicCompTest>& c) {
  c.name("Pellux.Engine.UIBasicCompTest").base<Component>();
}

void CustomActionForUITemp::describe(Class<CustomActionForUITemp>& c) {
  c.name("CustomActionForUITemp").base<Component>();
  c.fields<&CustomActionForUITemp::selectedTextOption, &CustomActionForUITemp::TextValue,
           &CustomActionForUITemp::selectedImgOption, &CustomActionForUITemp::ImageValue,
           &CustomActionForUITemp::selectedButtonOption,
           &CustomActionForUITemp::selectedClickOption, &CustomActionForUITemp::ClickValue,
           &CustomActionForUITemp::CompId>();
  c.method<&CustomActionForUITemp::Default>();
}

void MaskRect::describe(Class<MaskRect>& c) {
  c.name("MaskRect").base<Component>();
  c.field<&MaskRect::rect>();
}

void ForceEmptyImage::describe(Class<ForceEmptyImage>& c) {
  c.name("ForceEmptyImage").base<Component>();
  c.fields<&ForceEmptyImage::m_Img, &ForceEmptyImage::m_MeshRender>();
  c.method<&ForceEmptyImage::Revert2EmptyImage>();
}

void InspectorObserverAttribute::describe(Class<InspectorObserverAttribute>& c) {
  c.name("InspectorObserverAttribute").constructor<>();
  c.field<&InspectorObserverAttribute::callbackNames>();
}

void UIUtils::describe(Class<UIUtils>& c) { c.name("UIUtils"); }

}  // namespace kvrn
