// What the tools that windows are made with note on their widgets. The game only carries it along.
#pragma once

#include "engine/scene/scene_object.h"

namespace engine {
class Graphic;
class Image;
}  // namespace engine

namespace kvrn {

using namespace engine;

// --- Widgets that the script of a window is bound to ---

enum class EnumUIProperty {
  GameObject = 1,
  Text,
  Image,
  RawImage,
  Button,
  Toggle,
  ToggleGroup,
  Slider,
  Scrollbar,
  Dropdown,
  InputField,
  ScrollRect,
  Canvas,
  SpriteRenderer,
  Mask,
  LayoutGroup,
};

struct UIPropertyNameShort {
  static void describe(Class<UIPropertyNameShort>& c);
  static std::map<EnumUIProperty, std::string> UIPropertyNameHash;
};

enum class EnumUIGeneralType {
  UI_C61_PopupWndL_Green,
  UI_C64_PopupWndL_Red,
  UI_C62_PopupWndM_Green,
  UI_C65_PopupWndM_Red,
  UI_C63_PopupWndS_Green,
  UI_C66_PopupWndS_Red,
  UI_C68_PopupWndFace,
  UI_C67_FullScreenWnd,
  UI_C69_Comp,
  UI_C70_Activity_Comp,
  UI_C71_Comp_NoPrefab,
};

struct UIPropertyType {
  static void describe(Class<UIPropertyType>& c);

  Ref<SceneObject> UIObj;
  std::string UIResName;  // of the member in the script
  EnumUIProperty propType = EnumUIProperty::GameObject;
  std::string UIResPath;  // from below the root
};

// The marks of a window or component, in the order of their names.
class UIPropertyItems final : public Component {
 public:
  static void describe(Class<UIPropertyItems>& c);

  EnumUIGeneralType uiGeneralType = EnumUIGeneralType::UI_C61_PopupWndL_Green;
  std::vector<UIPropertyType> propList;
  std::vector<std::string> checkNameList;
  std::string DuplicateName;
  static std::map<EnumUIGeneralType, std::string> OnUIExampleSelectDropDown;  // what authors read

  // An object has one mark of each type. It gets a name that no other object has.
  UIPropertyType AddItem(SceneObject* selectObj, EnumUIProperty propType);
  void SetPropertyInfo(SceneObject* root, SceneObject* selectObj, EnumUIProperty propType,
                       InOut<UIPropertyType> newProp, bool isInit);
  // After the object has moved: its name stays.
  void Modify(SceneObject* root, SceneObject* selectObj, EnumUIProperty propType);
  // Of all below the object; the marks of others go.
  void Refresh(SceneObject* root, SceneObject* selectObj);
  bool RemoveAll(SceneObject* selectObj);
  bool RemoveSigleMark(SceneObject* selectObj, EnumUIProperty property);
  void Clear() { propList.clear(); }
  // Leaves the first name that is there twice in `DuplicateName`.
  bool CheckPropertyDuplicateName();

  // Adds all below the place.
  static void GetAllChild(Transform* transform, InOut<std::vector<Ref<Transform>>> childs);
  // Puts the object's name before the path and answers its parent; none at the root.
  static Transform* FindUpParentName(Transform* root, Transform* obj,
                                     InOut<std::string> parentPath);
  int32_t CompareProp() { return 0; }

 private:
  UIPropertyType* find(SceneObject* object, EnumUIProperty type);
};

// --- Standard components ---

enum class EnumPrefabCompType : int32_t {};
enum class EnumPrefabCompID : int32_t {};

class UIPrefabCompItems final : public Component {
 public:
  static void describe(Class<UIPrefabCompItems>& c);

  EnumPrefabCompID compID{};
  EnumPrefabCompType compType{};
};

class UICompClassBinder final : public Component {
 public:
  static void describe(Class<UICompClassBinder>& c);

  std::string CompClassName;  // of the scripts
};

class UIBasicCompTest final : public Component {
 public:
  static void describe(Class<UIBasicCompTest>& c);
};

// --- What a template of a list shows ---

enum class CustomActionsText {
  Empty,
  GetUITemplatePara1,
  GetAwardCount,
  GetAwardCountNoMultiSign,
  GetLanguageText,
  GetEventTitle,
  GetEventTime,
  GetUITemplatePara2,
  GetVipPts,
};
enum class CustomActionsImg { Empty, GetAwardResPath, GetDynamicEffectRes, GetPlayerHead };
enum class ButtonType { Empty, BattlePass, DollarPrice, ItemBuy, NewShop };
enum class CustomActionsClick { Empty, OnPreviewClick };

class CustomActionForUITemp final : public Component {
 public:
  static void describe(Class<CustomActionForUITemp>& c);

  CustomActionsText selectedTextOption{};
  std::string TextValue;
  CustomActionsImg selectedImgOption{};
  std::string ImageValue;
  ButtonType selectedButtonOption{};
  CustomActionsClick selectedClickOption{};
  std::string ClickValue;
  int32_t CompId = 0;

  void Default();
};

// --- Others ---

class MaskRect final : public Component {
 public:
  static void describe(Class<MaskRect>& c);

  Vec4 rect{0};
};

class ForceEmptyImage final : public Component {
 public:
  static void describe(Class<ForceEmptyImage>& c);

  Ref<Image> m_Img;
  Ref<Component> m_MeshRender;

  void Revert2EmptyImage() {}
};

struct InspectorObserverAttribute {
  static void describe(Class<InspectorObserverAttribute>& c);

  std::vector<std::string> callbackNames;
};

struct UIUtils {
  static void describe(Class<UIUtils>& c);
};

}  // namespace kvrn
