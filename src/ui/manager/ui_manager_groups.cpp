// Switching ready-made parts of widgets, alone or by the names of their groups.
#include "core/helpers/extensions.h"
#include "core/logger.h"
#include "core/script/lua_host_manager.h"
#include "engine/animation/canvas_skeleton.h"
#include "engine/animation/world_skeleton.h"
#include "engine/canvas/layout_element.h"
#include "engine/render/camera.h"
#include "engine/render/shader.h"
#include "engine/widgets/loop_list.h"
#include "engine/widgets/scroll_view.h"
#include "fx/parts/auto_create_material.h"
#include "fx/parts/named_presets.h"
#include "fx/parts/speed_switches.h"
#include "fx/scene/fast_mobile_bloom.h"
#include "screens/lucky_ball_ref.h"
#include "ui/controls/buttons.h"
#include "ui/controls/enhanced_dropdown.h"
#include "ui/looks/outlines.h"
#include "ui/manager/elements.h"
#include "ui/manager/ui_manager.h"
#include "ui/motion/property_resetter.h"

namespace kvrn {

namespace {

// Tests for null and nothing more, although the log speaks of a destroyed object. The operation is
// the text the caller passes, and it is what tells the log lines apart, since no Lua stack is
// added here.
bool isThere(SceneObject* object, const char* operation) {
  if (object) return true;
  D::LogErrorFormat("{0} CheckGameObjectHasBeenDestoryed !!!", operation);
  return false;
}

// Changes all parts of a kind at and below an object that the change concerns; it answers whether
// it did. True when there was one.
template <class T, class Change>
bool changeAll(SceneObject* object, const char* operation, Change change) {
  // A null object is logged and counts as nothing changed, so the callers don't check for it
  // themselves.
  if (!isThere(object, operation)) return false;
  std::vector<Ref<T>> parts;  // a change may end others
  // The list is complete before the first change, so a change that adds or removes parts can't
  // disturb the search. Parts on inactive objects are taken too.
  for (T* part : object->getAllBelow<T>(Search::InactiveToo)) parts.emplace_back(part);
  bool any = false;
  for (auto& part : parts) {
    // The Ref is tested when its turn comes, as an earlier change may have ended that part. The
    // loop goes on after a success, so with three matching parts all three are changed and the
    // answer is a single true.
    if (part && change(*part)) any = true;
  }
  return any;
}

// An empty wanted name stands for all groups. With "a" wanted, "a" belongs and "b" doesn't; with
// nothing wanted, both do.
bool belongs(const std::string& group, const std::string& wanted) {
  return wanted.empty() || group == wanted;
}

void logWithStack(const char* text) { D::LogError(text + LuaHostManager::PrintLuaStack(false)); }

// Gives null for a missing camera and for a camera without the effect, each with a log of its own,
// so callers just test the result. The text for the second case comes from the caller. The effect
// has to be on the camera's own object.
FastMobileBloom* bloomOf(Camera* camera, const char* missing) {
  if (!camera) {
    logWithStack("camera is null");
    return nullptr;
  }
  auto* bloom = camera->object().get<FastMobileBloom>();
  if (!bloom) logWithStack(missing);
  return bloom;
}

}  // namespace

// --- Groups below an object ---

bool UIManager::Motor_SetChildrenMultiColorCtrlGroup(SceneObject* gameObject,
                                                     const std::string& groupName,
                                                     const std::string& colorName) {
  // The replacement gets the same arguments and has to answer the same question: whether some part
  // was changed.
  if (auto& fix = hotfix<&UIManager::Motor_SetChildrenMultiColorCtrlGroup>) {
    return fix(gameObject, groupName, colorName);
  }
  return changeAll<MultiColorCtrl>(gameObject, "Motor_SetChildrenMultiColorCtrlGroup",
                                   [&](MultiColorCtrl& colors) {
                                     // Compares the names directly and not through belongs, so an
                                     // empty groupName doesn't mean all groups here: it matches
                                     // just the parts whose own group name is empty.
                                     if (colors.ColorGroupName != groupName) return false;
                                     colors.setColorName(colorName);
                                     return true;
                                   });
}

static bool Motor_PlayChildrenMultiColorCtrlGroupAnimation(SceneObject* gameObject,
                                                           const std::string& groupName, bool play,
                                                           const std::string& startColorName,
                                                           const std::string& endColorName) {
  return changeAll<MultiColorCtrl>(gameObject, "Motor_PlayChildrenMultiColorCtrlGroupAnimation",
                                   [&](MultiColorCtrl& colors) {
                                     // The same exact match as in
                                     // Motor_SetChildrenMultiColorCtrlGroup.
                                     if (colors.ColorGroupName != groupName) return false;
                                     // Both names are stored before PlayAni, so the flag isn't
                                     // turned on while the old colours are still there. They are
                                     // overwritten when play is false too: a script that stops the
                                     // animation and leaves out the names empties both.
                                     colors.StartColorName = startColorName;
                                     colors.EndColorName = endColorName;
                                     colors.PlayAni = play;
                                     return true;
                                   });
}

bool UIManager::Motor_SetChildrenMultiImageSourceCtrlGroup(SceneObject* gameObject,
                                                           const std::string& sourceGroupName,
                                                           const std::string& sourceName) {
  if (auto& fix = hotfix<&UIManager::Motor_SetChildrenMultiImageSourceCtrlGroup>) {
    return fix(gameObject, sourceGroupName, sourceName);
  }
  return changeAll<MultiImageSourceCtrl>(gameObject, "Motor_SetChildrenMultiImageSourceCtrlGroup",
                                         [&](MultiImageSourceCtrl& images) {
                                           // Unlike the colour groups, this goes through belongs,
                                           // so an empty sourceGroupName switches the images of
                                           // all groups below the object.
                                           if (!belongs(images.SourceGroupName, sourceGroupName)) {
                                             return false;
                                           }
                                           images.setSourceName(sourceName);
                                           return true;
                                         });
}

bool UIManager::Motor_SetChildrenAutoCreateMaterialsHSB(SceneObject* gameObject, float h, float s,
                                                        float b) {
  if (auto& fix = hotfix<&UIManager::Motor_SetChildrenAutoCreateMaterialsHSB>) {
    return fix(gameObject, h, s, b);
  }
  return changeAll<AutoCreateMaterial>(
      gameObject, "Motor_SetChildrenHSB", [&](AutoCreateMaterial& part) {
        Material* material = part.mMaterialIns;
        // Either the material or its shader may be missing; both cases end up as a null shader and
        // the part is skipped.
        const Shader* shader = material ? material->shader() : nullptr;
        // The three numbers are set just on materials with this very shader, found by its full
        // name. If the shader is renamed, nothing matches any more and the method answers false
        // without a log.
        if (!shader || shader->name() != "Zolo/UI/HSBSpaceTransparent") return false;
        material->setNumber("_HAmount", h);
        material->setNumber("_SAmount", s);
        material->setNumber("_BAmount", b);
        return true;
      });
}

bool UIManager::Motor_SaveCustomPropertyResetterGroup(SceneObject* gameObject,
                                                      const std::string& groupName) {
  if (auto& fix = hotfix<&UIManager::Motor_SaveCustomPropertyResetterGroup>) {
    return fix(gameObject, groupName);
  }
  return changeAll<PropertyResetter>(gameObject, "Motor_SetCustomPropertyResetterGroup",
                                     [&](PropertyResetter& resetter) {
                                       // An empty groupName saves all the resetters below the
                                       // object, and inactive ones are included.
                                       if (!belongs(resetter.GroupName, groupName)) return false;
                                       resetter.SaveAllCustomDefaultData();
                                       return true;
                                     });
}

bool UIManager::Motor_ResetCustomPropertyResetterGroup(SceneObject* gameObject,
                                                       const std::string& groupName,
                                                       int32_t propertySaveType) {
  if (auto& fix = hotfix<&UIManager::Motor_ResetCustomPropertyResetterGroup>) {
    return fix(gameObject, groupName, propertySaveType);
  }
  // The answer of changeAll is turned round here: the change reports true when a resetter of the
  // group fails. If the second of three fails, the third is still reset and the result is false.
  const bool anyFailed = changeAll<PropertyResetter>(
      gameObject, "Motor_SetCustomPropertyResetterGroup", [&](PropertyResetter& resetter) {
        return belongs(resetter.GroupName, groupName) &&
               !resetter.ResetPropertyData(propertySaveType);
      });
  // For a null object changeAll answers false, which would read as no failure, so the object is
  // tested again. An object with no resetter of the group gives true, as nothing failed.
  return gameObject && !anyFailed;
}

// --- Buttons and other widgets ---

bool UIManager::Motor_QGUIIsGeneralButton(Object* o) {
  if (auto& fix = hotfix<&UIManager::Motor_QGUIIsGeneralButton>) return fix(o);
  // Called with null just for its log and its false.
  if (!o) return isThere(nullptr, "Motor_QGUIIsGeneralButton");
  // Takes either the object that carries the button or the button component itself. An object is
  // asked for the component; anything else has to be one.
  auto* object = cast<SceneObject>(o);
  return object ? object->get<GeneralButtonComp>() : cast<GeneralButtonComp>(o);
}

static OutlineOpt* Motor_AddQGUIOutlineOpt(SceneObject* go) {
  return _Motor_AddQGUIElement<OutlineOpt>(go);
}

// Marks the part so that layouts pass over this object. If the template gives no part, nothing is
// done.
static void Motor_AddIgnoreLayoutElemet(SceneObject* go) {
  if (auto* element = _Motor_AddQGUIElement<LayoutHints>(go)) element->setIgnored(true);
}

// A Button of another kind has no such setting and is passed over without a log.
static void SetButtonEnableClickCd(Button* btn, bool enableClickCd) {
  if (auto* button = cast<ButtonClickCd>(btn)) button->EnableClickCd = enableClickCd;
}

// Changes the time alone. Whether it is used is a separate setting, made by
// SetButtonEnableClickCd.
void UIManager::SetButtonClickCdTime(Button* btn, float clickCdTime) {
  if (auto& fix = hotfix<&UIManager::SetButtonClickCdTime>) return fix(btn, clickCdTime);
  if (auto* button = cast<ButtonClickCd>(btn)) button->ClickCdTime = clickCdTime;
}

static LuckyBallRef* GetLuckyBallRef(SceneObject* obj) {
  return obj ? obj->get<LuckyBallRef>() : nullptr;
}

// Records which scrolling widgets are on, with the widget as the key and its enabled state as the
// value, so a script can turn them off and later put each one back as it was.
static ScriptTable GetAllScrollRect(SceneObject* go) {
  if (!go) return {};
  ScriptTable states = ScriptTable::create();
  // Searches without the InactiveToo that changeAll passes, so don't count on inactive objects
  // being in the table.
  for (auto* view : go->getAllBelow<ScrollView>()) states.set(view, view->enabled());
  for (auto* list : go->getAllBelow<LoopList>()) states.set(list, list->enabled());
  return states;
}

static void RegisterEnhancedDropdownListShowAction(const Ref<SceneObject>& go,
                                                   const Callback<void(SceneObject*)>& action) {
  auto* dropDown = go->get<EnhancedDropdown>();
  if (!dropDown) {
    return D::LogError("!!! RegisterEnhancedDropdownListShowAction not found EnhancedDropdown");
  }
  // Assigned, not added: a second registration takes the place of the first.
  dropDown->mAfterCreateBlockerAction = action;
}

static void DestroyChildren(SceneObject* go) {
  if (go) Extensions::DestroyChildren(&go->transform());
}

// --- In the scene ---

void UIManager::EnableBloom(Camera* camera, bool bEnable) {
  if (auto& fix = hotfix<&UIManager::EnableBloom>) return fix(camera, bEnable);
  // A missing camera or effect has been logged by bloomOf, so there is nothing left to do for
  // null.
  if (auto* bloom = bloomOf(camera, "bloom is null")) bloom->setEnabled(bEnable);
}

static void SetCameraBloom(Camera* camera, float _lumilimit, float _bloomfactor, float _threshold,
                           float _intensity, float _blurSize, int32_t _blurIterations) {
  if (auto* bloom = bloomOf(camera, "FastMobileBloom is null")) {
    // The six values are passed on in the order they came, and no range is checked on this side.
    bloom->SetConfig(_lumilimit, _bloomfactor, _threshold, _intensity, _blurSize, _blurIterations);
  }
}

static void BoxNear(const Ref<SceneObject>& go, bool near) {
  auto* box = go->get<QuellBoxChange>();
  if (!box) return logWithStack("quellBoxChange is null");
  // One method serves both directions: near as true calls BoxNear, and as false BoxFar.
  near ? box->BoxNear() : box->BoxFar();
}

static void CopySkelanAsset(SceneObject* src, SceneObject* target,
                            const std::string& startingAnimation,
                            const Callback<void(Material*)>& matFunc) {
  if (!src || !target) return;
  Ref<SkeletonData> data;
  // The canvas skeleton is looked for first, so it wins when src has both kinds. With neither,
  // data stays empty.
  if (auto* flat = src->getBelow<CanvasSkeleton>()) {
    data = flat->data();
  } else if (auto* model = src->getBelow<WorldSkeleton>()) {
    data = model->data();
  }
  // For the target the order is the other way round: a world skeleton comes first. It is held in a
  // Ref because matFunc runs script code, which may end the model while it is being worked on.
  if (const Ref<WorldSkeleton> model = target->getBelow<WorldSkeleton>()) {
    if (Material* material = data ? data->primaryMaterial() : nullptr) {
      // The script gets a new material made from the one in the data, so its changes stay with
      // this model and don't reach others that share the data.
      const auto own = make<Material>(material);
      matFunc(own);
      // Tested again after the callback; if the model is gone, there is nothing left to set.
      if (!model) return;
      // Tells the model to use its own material wherever the data names the shared one.
      model->replaceMaterial(material, own);
    }
    model->setAnimation(startingAnimation);
    model->setData(data);
  } else if (auto* flat = target->getBelow<CanvasSkeleton>()) {
    // The canvas skeleton gets the animation and the data but no material of its own, so matFunc
    // isn't called on this path.
    flat->setStartingAnimation(startingAnimation);
    flat->setData(data);
  }
}

void UIManager::describeGroups(Class<UIManager>& c) {
  c.method<&UIManager::Motor_SetChildrenMultiColorCtrlGroup>();
  // The two defaults are for the colour names at the end; play has to be given.
  c.method<&Motor_PlayChildrenMultiColorCtrlGroupAnimation>().defaults({"", ""});
  c.methods<&UIManager::Motor_SetChildrenMultiImageSourceCtrlGroup,
            &UIManager::Motor_SetChildrenAutoCreateMaterialsHSB,
            &UIManager::Motor_SaveCustomPropertyResetterGroup,
            &UIManager::Motor_ResetCustomPropertyResetterGroup,
            &UIManager::Motor_QGUIIsGeneralButton, &Motor_AddQGUIOutlineOpt,
            &Motor_AddIgnoreLayoutElemet, &SetButtonEnableClickCd, &UIManager::SetButtonClickCdTime,
            &GetLuckyBallRef, &GetAllScrollRect, &RegisterEnhancedDropdownListShowAction,
            &DestroyChildren, &UIManager::EnableBloom, &SetCameraBloom, &BoxNear,
            &CopySkelanAsset>();
}

}  // namespace kvrn
