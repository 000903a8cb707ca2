// Finding widgets.
#include "app/level_mgr.h"
#include "cards/balloon_state.h"
#include "cards/card_position_deform.h"
#include "core/logger.h"
#include "core/script/lua_host_manager.h"
#include "engine/animation/clip_player.h"
#include "engine/animation/state_machine.h"
#include "engine/animation/world_skeleton.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/child_layout.h"
#include "engine/canvas/clip_rect.h"
#include "engine/canvas/fade_group.h"
#include "engine/canvas/fit_to_content.h"
#include "engine/canvas/label.h"
#include "engine/canvas/shadow.h"
#include "engine/render/camera.h"
#include "engine/render/effect_renderers.h"
#include "engine/widgets/drop_down.h"
#include "engine/widgets/scroll_marks.h"
#include "engine/widgets/scroll_view.h"
#include "engine/widgets/slider.h"
#include "engine/widgets/text_input.h"
#include "engine/widgets/toggle.h"
#include "fx/coin_fly_effect_mgr.h"
#include "fx/parts/acceleration_rotate.h"
#include "fx/parts/curve_motion.h"
#include "fx/parts/image_materials.h"
#include "fx/parts/named_presets.h"
#include "fx/parts/particle_parts.h"
#include "fx/scene/story_camera_control.h"
#include "media/timeline/timeline_hub.h"
#include "screens/pull_lists.h"
#include "screens/spectator_window.h"
#include "ui/controls/buttons.h"
#include "ui/controls/custom_dropdown.h"
#include "ui/controls/drag_and_drop.h"
#include "ui/controls/live_texts.h"
#include "ui/controls/progress_bars.h"
#include "ui/controls/ui_eraser_texture.h"
#include "ui/layout/auto_layouts.h"
#include "ui/lists/better_lists.h"
#include "ui/lists/carousel_cells.h"
#include "ui/lists/list_views.h"
#include "ui/lists/loop_lists.h"
#include "ui/lists/rect_clip_sync.h"
#include "ui/lists/scroll_helpers.h"
#include "ui/looks/outlines.h"
#include "ui/manager/elements.h"
#include "ui/manager/ui_helpers.h"
#include "ui/manager/ui_manager.h"
#include "ui/motion/frame_animations.h"
#include "ui/motion/property_resetter.h"
#include "ui/text/letterfall.h"
#include "ui/text/localize.h"
#include "ui/text/rich_text_link.h"

namespace kvrn {

// --- By the kind of the component ---
// Each kind has hooks of its own.

// Each kind of component has a finder of its own, such as "Motor_GetQGUIText". C++ calls the
// templates of elements.h, which also say what is logged.
template <class T>
static Component* FindAt(SceneObject* go, const std::string& path, bool bNotFoundLogError) {
  // Returns Component* and not T*, so that all the finders made from this template have one
  // signature. The real type is given back in describeFinders. The flag goes through as it came,
  // and a script that leaves it out gets the default true set there.
  return _Motor_GetQGUIElement<T>(go, path, bNotFoundLogError);
}

// For kinds whose script method takes no log flag. The template is called without one, so its own
// default settles what happens with the log when nothing is found.
template <class T>
static Component* FindPart(SceneObject* go, const std::string& path) {
  return _Motor_GetQGUIElement<T>(go, path);
}

// Looks through the children too, where FindAt takes the part at the path itself. The result is
// Component* for the same reason as there, and the flag is also true unless the script says
// otherwise.
template <class T>
static Component* FindBelow(SceneObject* go, const std::string& path, bool bNotFoundLogError) {
  return _Motor_GetQGUIElementInChildren<T>(go, path, bNotFoundLogError);
}

// An idx of 1 asks the template for row 0, and an idx of 3 for row 2. The range isn't checked
// here, so an idx below 1 reaches the template as a negative number.
template <class T>
static SceneObject* FindRow(SceneObject* go, int32_t idx) {
  return FindLoopScrollRectTemplate<T>(go, idx - 1);  // the scripts count from 1
}

// Has its true type as the result, so describeFinders can register it directly, without putting
// the type right afterwards as it does for the templated finders.
static ParticleConverge* Motor_GetParticleConvergeInChild(SceneObject* obj,
                                                          const std::string& path) {
  return _Motor_GetQGUIElementInChildren<ParticleConverge>(obj, path);
}

// The script gives no path, just the object to start from. The log flag can be left out and is
// then true.
static LevelMgr* Motor_GetQGUILevelMgrInChild(SceneObject* go, bool bNotFoundLogError) {
  return _Motor_GetQGUIElementInChildren<LevelMgr>(go, "", bNotFoundLogError);
}

// Takes the object alone: neither a path nor a log flag is open to the script. A null go isn't
// caught here but handed on to the template.
static BalloonState* Motor_GetQGUIBalloonState(SceneObject* go) {
  return _Motor_GetQGUIElement<BalloonState>(go, "");
}

// A null go gives null without a log, so a script can't tell it from an object with no canvas
// above.
static Canvas* Motor_GetQGUICanvasInParent(SceneObject* go) {  // its own one counts
  return go ? go->getAbove<Canvas>() : nullptr;
}

// --- Objects ---

SceneObject* UIManager::Motor_FindQGUIGameObject(Object* obj, const std::string& path) {
  // When a replacement is set for this method, it takes over the whole call: nothing below runs,
  // the logs included, and its result is returned as it is. The other methods that begin this way
  // follow the same rule.
  if (auto& fix = hotfix<&UIManager::Motor_FindQGUIGameObject>) return fix(obj, path);
  // The script may hand in an Object of a more general type; sceneObjectOf gives the scene object
  // for it, or null.
  SceneObject* go = sceneObjectOf(obj);
  // The two failures have logs of their own: here there is no object to search, while further down
  // the object is there but has nothing at the path. Both add the Lua stack, which shows the
  // script that made the call.
  if (!go) {
    D::LogError("gameobject in Motor_FindQGUIGameObject is null, path: " + path +
                ", trace: " + LuaHostManager::PrintLuaStack(false));
    return nullptr;
  }
  // The search is by transform, so the object that owns the found one has to be taken from it
  // before returning.
  Transform* child = go->transform().find(path);
  if (child) return &child->object();
  // The object's name can be put in this log because go is known to be there by now.
  D::LogError(go->name() + " no this sub transform, path: " + path +
              ", trace: " + LuaHostManager::PrintLuaStack(false));
  return nullptr;
}

// The quiet twin of Motor_FindQGUIGameObject, for objects that may well be missing. A null obj and
// an unknown path give the same answer, null and false, so use the other one when the difference
// matters.
static SceneObject* Motor_TryFindQGUIGameObject(Object* obj, const std::string& path,
                                                bool& isFind) {  // without a log
  SceneObject* go = sceneObjectOf(obj);
  Transform* child = go ? go->transform().find(path) : nullptr;
  // Written on each call, found or not, so no older value of the caller's variable is left in it.
  isFind = child != nullptr;
  return child ? &child->object() : nullptr;
}

// Casts obj straight to a SceneObject where the finders above go through sceneObjectOf, so obj has
// to be the object itself. Anything else is logged like a null.
static SceneObject* Motor_GetParentGameObject(Object* obj) {
  auto* go = cast<SceneObject>(obj);
  if (!go) {
    D::LogError("Motor_GetParentGameObject obj is null or cant as a gameObject, trace: " +
                LuaHostManager::PrintLuaStack(false));
    return nullptr;
  }
  Transform* parent = go->transform().parent();
  // An object at the top has no parent. That is a normal answer, so it gives null without a log.
  return parent ? &parent->object() : nullptr;
}

// --- What is found is read or changed at once ---

static Vec3 Motor_GetQGUIRectTransformSize(SceneObject* go, const std::string& path,
                                           bool bNotFoundLogError) {
  // A rect of 200 by 50 comes back as (200, 50, 0). When nothing is found the answer is (0, 0, 0),
  // which looks the same as a rect with no size; the log, if asked for, tells them apart.
  auto* rect = _Motor_GetQGUIElement<RectTransform>(go, path, bNotFoundLogError);
  return rect ? Vec3(rect->size(), 0) : Vec3(0);
}

// What the lookup gives goes straight to the helper, null included, so the case of a missing
// outline is left to UIHelper.
static void Motor_SetOutlineOptEnable(SceneObject* go, const std::string& path, bool enabled,
                                      bool bNotFoundLogError) {
  UIHelper::SetUICompoentEnable(_Motor_GetQGUIElement<OutlineOpt>(go, path, bNotFoundLogError),
                                enabled);
}

// Works on the one Shadow that the lookup gives. Where an object carries several OutlineOptShadow
// parts, Motor_SetOutlineOptShadowEnable picks one by its index.
static void Motor_SetShadowEnable(SceneObject* go, const std::string& path, bool enabled,
                                  bool bNotFoundLogError) {
  UIHelper::SetUICompoentEnable(_Motor_GetQGUIElement<Shadow>(go, path, bNotFoundLogError),
                                enabled);
}

// Searches by itself and not through the templates, since it needs all the shadows on the object
// and not just one. A missing object, path or shadow is passed over without a log.
static void Motor_SetOutlineOptShadowEnable(SceneObject* go, const std::string& path, int32_t index,
                                            bool enabled) {
  Transform* child = go ? go->transform().find(path) : nullptr;
  if (!child) return;
  auto shadows = child->object().getAll<OutlineOptShadow>();
  // The index counts from 0 here, unlike the rows of FindRow. With two shadows 0 and 1 are taken,
  // while -1 and 2 change nothing. The order is the one in which getAll lists them.
  if (index >= 0 && index < std::ssize(shadows)) shadows[index]->setEnabled(enabled);
}

// The text in stateName is used as the name of a trigger. With state false the trigger is taken
// back, not fired, so a script can cancel one it set before.
static void Motor_SetAnimatorTrigger(StateMachine* ani, const std::string& stateName, bool state) {
  if (!ani) return;
  if (state) {
    ani->setTrigger(stateName);
  } else {
    ani->resetTrigger(stateName);
  }
}

namespace {
// Shared by the two methods below, which differ in whether a missing state machine is logged. The
// result is an empty Ref both when there is no machine and when it has no clips, so callers need
// just one check.
Ref<Clip> firstClip(SceneObject* obj, const std::string& path, bool log) {
  auto* machine = _Motor_GetQGUIElementInChildren<StateMachine>(obj, path, log);
  // An empty list stands in for a missing machine, so the next line covers both cases.
  const auto clips = machine ? machine->clips() : std::vector<Ref<Clip>>();
  // Calling front() on an empty vector is undefined, so the test for empty has to come first.
  return clips.empty() ? nullptr : clips.front();
}
}  // namespace

// Of what plays now; 0 and "" when nothing does.
static float Motor_GetAnimatorFirstClipLenth(SceneObject* obj, const std::string& path) {
  // Asks for the log when no state machine is found, while Motor_GetAnimatorFirstClipName stays
  // quiet. A length of 0 can thus be followed up in the log.
  const Ref<Clip> clip = firstClip(obj, path, true);
  return clip ? clip->length() : 0;
}

// The same clip as for the length, but with the log turned off. An empty name is the only sign
// that nothing was found.
static std::string Motor_GetAnimatorFirstClipName(SceneObject* obj, const std::string& path) {
  const Ref<Clip> clip = firstClip(obj, path, false);
  return clip ? clip->name() : "";
}

// Makes the finders known to the scripts. Each entry below ties a script name to one instance of a
// template, so a new kind of component needs just a line here and the header of its type.
void UIManager::describeFinders(Class<UIManager>& c) {
  // They share the code of one signature, and say what they find.
  auto finds = []<class T>(MethodInfo& method) {
    // From its C++ signature a finder would be known as giving a Component. This replaces that
    // with a Ref to the kind it really looks for. It is a function, so typeOf runs when the result
    // type is asked for and not while registering.
    method.result = []() -> const TypeInfo& { return typeOf<Ref<T>>(); };
  };
  // The default true fills the last parameter, bNotFoundLogError. The object and the path have to
  // be given by the script.
  auto find = [&]<class T>(const char* name) {
    finds.operator()<T>(c.method<&FindAt<T>>(name).defaults({true}));
  };
  // T appears in no argument, so it can't be deduced and has to be written out through operator().
  // The type and the name aren't checked against each other: a wrong pair compiles and gives
  // scripts a different kind of component under that name.
  find.operator()<Canvas>("Motor_GetQGUICanvas");
  find.operator()<FadeGroup>("Motor_GetQGUICanvasGroup");
  find.operator()<Label>("Motor_GetQGUIText");
  find.operator()<Image>("Motor_GetQGUIImage");
  find.operator()<RawImage>("Motor_GetQGUIRawImage");
  find.operator()<SpriteRenderer>("Motor_GetQGUISpriteRenderer");
  find.operator()<ShapeMask>("Motor_GetQGUIMask");
  find.operator()<Button>("Motor_GetQGUIButton");
  find.operator()<Toggle>("Motor_GetQGUIToggle");
  find.operator()<ToggleGroup>("Motor_GetQGUIToggleGroup");
  find.operator()<Slider>("Motor_GetQGUISlider");
  find.operator()<ScrollBar>("Motor_GetQGUIScrollbar");
  find.operator()<DropDown>("Motor_GetQGUIDropdown");
  find.operator()<TextInput>("Motor_GetQGUIInputField");
  find.operator()<ScrollView>("Motor_GetQGUIScrollRect");
  // The script names often differ from the C++ types: ColumnLayout is found as a
  // VerticalLayoutGroup, ClipPlayer as an Animation. Scripts depend on the text alone, so a type
  // can be renamed here without touching them, but the text can't.
  find.operator()<ColumnLayout>("Motor_GetQGUIVerticalLayoutGroup");
  find.operator()<RowLayout>("Motor_GetQGUIHorizontalLayoutGroup");
  find.operator()<GridLayout>("Motor_GetQGUIGridLayoutGroup");
  find.operator()<LayoutHints>("Motor_GetQGUILayoutElement");
  find.operator()<FitToContent>("Motor_GetQGUIContentSizeFitter");
  find.operator()<Outline>("Motor_GetQGUIOutline");
  find.operator()<Shadow>("Motor_GetQGUIShadow");
  find.operator()<RectTransform>("Motor_GetQGUIRectTransform");
  // StateMachine is registered twice: here for the object at the path, and further down with
  // InChildren in its name for a search that includes the children.
  find.operator()<StateMachine>("Motor_GetQGUIAnimator");
  find.operator()<ClipPlayer>("Motor_GetQGUIAnimation");
  find.operator()<Camera>("Motor_GetQGUICamera");
  find.operator()<RightToLeftLabel>("Motor_GetQGUIRtlText");
  find.operator()<SideGradient>("Motor_GetQGUIGradientColor");
  find.operator()<PullToRefreshBehaviour>("Motor_GetQGUIPullToRefreshBehaviour");
  find.operator()<CircularScrollView>("Motor_GetQGUICircularScrollView");
  find.operator()<LoopList>("Motor_GetLoopScrollRect");
  find.operator()<WorldSkeleton>("Motor_GetSkeletonAnimation");
  find.operator()<ButtonEx>("Motor_GetQGUIButtonEx");
  find.operator()<ScaleButtonOpt>("Motor_GetQGUIScaleButtonOpt");
  find.operator()<TabButton>("Motor_GetQGUITabButton");
  find.operator()<TabButtonGroup>("Motor_GetQGUITabButtonGroup");
  find.operator()<CustomDropdown>("Motor_GetCustomDropdown");
  find.operator()<ScrollRectCenter>("Motor_GetQGUIScrollRectCenter");
  find.operator()<QGUIProgressBar>("Motor_GetQGUIProgressBar");
  find.operator()<QGUIListView>("Motor_GetQGUIListView");
  find.operator()<ItemAnimatorControllerBase>("Motor_GetItemAnimatorControllerBase");
  find.operator()<QGUIListItemAnimatorController>("Motor_GetQGUIListItemAnimatorController");
  find.operator()<ItemAnimatorControllerVertical>("Motor_GetQGUIItemAnimatorControllerVertical");
  find.operator()<QGUILoopListView>("Motor_GetQGUILoopListView");
  find.operator()<BetterListView>("Motor_GetQGUIBetterListView");
  find.operator()<MutableBetterListView>("Motor_GetQGUIMutableBetterListView");
  find.operator()<NestedListScrollView>("Motor_GetQGUINestedListScrollView");
  find.operator()<NestedListScrollViewChildList>("Motor_GetQGUINestedListScrollViewChildList");
  find.operator()<BetterGridView>("Motor_GetQGUIBetterGridView");
  find.operator()<ListViewPositionValue>("Motor_GetQGUIListViewPositionValue");
  find.operator()<ScrollID>("Motor_GetScrollID");
  find.operator()<QGUIDragableControl>("Motor_GetQGUIDragableControl");
  find.operator()<QGUISpriteAnimation>("Motor_GetQGUISpriteAnimation");
  find.operator()<QGUIMaterialAnimation>("Motor_GetQGUIMaterialAnimation");
  find.operator()<PromoteAniWnd_ItemTemplate>("Motor_GetPromoteAniWnd_ItemTemplate");
  find.operator()<RichTextLink>("Motor_GetQGUIRichTextLink");
  find.operator()<VoiceEnergyImg>("Motor_GetVoiceEnergyImg");
  find.operator()<OutlineOpt>("Motor_GetOutlineOpt");
  find.operator()<OutlineOptShadow>("Motor_GetOutlineOptShadow");
  find.operator()<ThickOutlineOpt>("Motor_GetThickOutlineOpt");
  find.operator()<QGUIContentSizeFitterImmediate>("Motor_GetQGUIContentSizeFitterImmediate");
  find.operator()<Letterfall>("Motor_GetQGUILetterfall");
  find.operator()<SimpleTextTyper>("Motor_GetQGUISimpleTextTyper");
  find.operator()<QGUIButtonWithCD>("Motor_GetQGUIButtonWithCD");
  find.operator()<UIEraserTexture>("Motor_GetQGUIEraserTexture");
  find.operator()<UIEraserTextureAutoOpt>("Motor_GetQGUIEraserTextureAutoOpt");
  find.operator()<ParticleMask>("Motor_GetQGUIParticleMask");
  find.operator()<QGUISlicedProgressBar>("Motor_GetQGUISlicedProgressBar");
  find.operator()<QGUIAdvancedSlicedProgressBar>("Motor_GetQGUIAdvancedSlicedProgressBar");
  find.operator()<QGUIAdpterSlicedProgressBar>("Motor_GetQGUIAdpterSlicedProgressBar");
  find.operator()<AccelerationRotate>("Motor_GetAccelerationRotate");
  find.operator()<LocalizeText>("Motor_GetQGUILocalizeText");
  find.operator()<StoryCameraControl>("Motor_GetQGUIStoryCameraControl");
  find.operator()<CustomBezierMove>("Motor_GetQGUIBezierMove");
  find.operator()<RectClipSync>("Motor_GetRectClipSync");
  find.operator()<CoinFlyEffectMgr>("Motor_GetCoinFlyEffectMgr");
  find.operator()<ClickScollerView>("Motor_GetClickScollerView");
  find.operator()<CellItem>("Motor_GetCellItem");
  find.operator()<SimpleCountdownTime>("Motor_GetSimpleCountdownTime");
  find.operator()<AnimateImageMateriaHSB>("Motor_GetAnimateImageMateriaHSB");
  find.operator()<MultiColorCtrl>("Motor_GetMultiColorCtrl");
  find.operator()<MultiImageSourceCtrl>("Motor_GetMultiImageSourceCtrl");
  find.operator()<AnimateImageMateriaMove>("Motor_GetAnimateImageMateriaMove");
  find.operator()<PropertyResetter>("Motor_GetPropertyResetter");
  find.operator()<QGUIDragable>("Motor_GetQGUIDragable");
  find.operator()<QGUIDropable>("Motor_GetQGUIDropable");

  // No defaults here, because FindPart has no log flag to fill.
  auto findPart = [&]<class T>(const char* name) {
    finds.operator()<T>(c.method<&FindPart<T>>(name));
  };
  findPart.operator()<AutoCalcSizeDelta>("Motor_GetQGUIAutoCalcSizeDelta");
  findPart.operator()<AutoLayoutBackground>("Motor_GetQGUIAutoLayoutBackground");
  findPart.operator()<TimelineHub>("Motor_GetTimelineHub");
  findPart.operator()<TimelineHubQGUI>("Motor_GetTimelineHubQGUI");
  findPart.operator()<CardPositionDeform>("Motor_GetCardPositionDeform");
  findPart.operator()<LocalizeFont>("Motor_GetLocalizeFont");

  // As with find, the single default goes to the log flag at the end.
  auto findBelow = [&]<class T>(const char* name) {
    finds.operator()<T>(c.method<&FindBelow<T>>(name).defaults({true}));
  };
  findBelow.operator()<StateMachine>("Motor_GetQGUIAnimatorInChildren");
  findBelow.operator()<RawImage>("Motor_GetQGUIRawImageInChildren");
  findBelow.operator()<Label>("Motor_GetQGUITextInChildren");
  // This one searches the children as well, although its name doesn't end in InChildren like the
  // three before it.
  findBelow.operator()<ParticleCollisionNotify>("Motor_GetParticleCollisionNotify");

  // Rows come back as a SceneObject whatever the template type is, so the result type is already
  // right and finds isn't needed.
  c.method<&FindRow<SpectatorWnd_FriendItemTemplate>>("FindSpectatorTemplate_FriendItemTemplate");
  c.method<&FindRow<SpectatorWnd_HighEndPlayerItemTemplate>>(
      "FindSpectatorTemplate_HighEndPlayerItemTemplate");

  c.method<&Motor_GetParticleConvergeInChild>();
  c.method<&Motor_GetQGUILevelMgrInChild>().defaults({true});
  // Nothing in this group has a default, so scripts have to pass all the arguments.
  c.methods<&Motor_GetQGUIBalloonState, &Motor_GetQGUICanvasInParent,
            &UIManager::Motor_FindQGUIGameObject, &Motor_TryFindQGUIGameObject,
            &Motor_GetParentGameObject>();
  // In these three the default again belongs to the log flag at the end. For the two setters that
  // means enabled must still be given.
  c.method<&Motor_GetQGUIRectTransformSize>().defaults({true});
  c.method<&Motor_SetOutlineOptEnable>().defaults({true});
  c.method<&Motor_SetShadowEnable>().defaults({true});
  c.methods<&Motor_SetOutlineOptShadowEnable, &Motor_SetAnimatorTrigger,
            &Motor_GetAnimatorFirstClipLenth, &Motor_GetAnimatorFirstClipName>();
}

}  // namespace kvrn
