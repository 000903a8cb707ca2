// Through which the scripts load, show and close their windows, and reach everything in them.
//
// One class, since the scripts see it as one, with a source file for each topic. Here is what C++
// calls. What only scripts call is in the sources, beside its part of the description. Operations
// that a script calls with a missing object log a line and answer a neutral value.
#pragma once

#include "core/defines.h"
#include "core/time/coroutine_mgr.h"
#include "engine/canvas/ui_event.h"
#include "engine/frame/routine.h"
#include "engine/scene/scene_object.h"
#include "engine/script/script_env.h"
#include "ui/manager/ui_define.h"

namespace engine {
class Button;
class Camera;
class Canvas;
class Curve;
class EventTrigger;
class Graphic;
class Image;
class Label;
class Material;
class ParticleRenderer;
class PointerEvent;
class Promise;
class RawImage;
class Texture2D;
class Texture;
class Tween;
enum class FileMode;
enum class LoopKind;
enum class TextAnchor;
}  // namespace engine

namespace kvrn {

using namespace engine;

class FileStream;
class HeadComp;
class LoadCompletedHandler;
class MotorActionDataBase;
class RectClipSync;
class ThemeViewAutoBuilder;
class UICurvePath;

// The sorting layers of the UI, from back to front.
struct EnumSortingLayer {
  static void describe(Class<EnumSortingLayer>& c);

  static constexpr const char* eBG = "BG";
  static constexpr const char* eMainUI = "MainUI";
  static constexpr const char* eDialog = "Dialog";
  static constexpr const char* eMessage = "Message";
  static constexpr const char* eTop = "Top";
};

// Where a voice message belongs.
enum class EnumRecordContext : int32_t { Undefined, Chat, IM, LaBa, JingLing };

// Width / height of the screen, by the nearest of these.
enum class EnumResolutionType : int32_t {
  eRatio_5_4 = 1,
  eRatio_4_3,
  eRatio_3_2,
  eRatio_16_10,
  eRatio_16_9,
  eRatio_Iphx,  // and all that are wider
};

class UIManager final : public Component {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<UIManager>& c);
  UIManager();

  static inline Ref<UIManager> instance;

  // --- The manager itself (ui_manager.cpp) ---

  static constexpr int32_t ORDER_IN_LAYER_GAP = 10000;  // of a window's step in its layer
  static inline int32_t referenceWidth = Setting::eScreenStdWidth;  // of the canvases
  static inline int32_t referenceHeight = Setting::eScreenStdHeight;
  static inline float s_FixRatio = 1.88f;
  static inline bool s_FixRatioUseSafeArea = true;
  static inline bool isDoneFixOverlap = false;
  static inline float s_TimeScale = 1;  // the frame gives it to the clock

  // Who holds the assets that are loaded here.
  static constexpr const char* UI_MANAGER_OWNER_NAME = "UIManager";
  static constexpr const char* LOADSPRITE_OWNER_NAME = "LoadSprite";
  static constexpr const char* LOADMATERIALONPARTICLERENDER_OWNER_NAME =
      "LoadMaterialOnParticleRender";
  static constexpr const char* LOADMATERIALONMESHRENDERER_OWNER_NAME = "LoadMaterialOnMeshRender";

  // Set by the main object's template.
  Ref<Camera> MainCamera;  // of the UI; the scene's own is Motor_GetMainCamera()
  Ref<Camera> WorldCamera;
  Ref<Transform> CommonUIRoot;  // the windows are its children
  Ref<Transform> ResourceLoadRoot, DragUIRoot, CoinFlyManagerRoot;

  std::string mDebugInfoStr;
  int32_t renderObjectOrthographicCamsCount = 0;
  // Registrations of widget callbacks by handle.
  std::map<int32_t, Ref<MotorActionDataBase>> m_dicFuns;

  // Takes the functions that the manager calls from the scripts' globals.
  static void RegLuaGlobalFunctions(ScriptEnv* luaEnv);
  void ShowUI(int32_t wndId);
  void CloseUI(int32_t wndId);
  void ShowSimpleMessage(const std::string& msgName);
  void SendVoiceMsg(int32_t channelId, const std::string& msg);
  void SendIMVoiceMsg(EnumRecordContext context, uint64_t receiveId, const std::string& msg);
  void SetDebugInfoStr(const std::string& debugInfoStr);

  void SetVisible(int32_t id, bool bVisible);
  void BringToLayerTop(int32_t id, int32_t type);
  static bool Visible();  // of everything
  static void setVisible(bool visible);

  void DoShowUICameraLayer(int32_t layer, bool bShow);
  bool IsCameraShowLayer(int32_t layer);
  static Camera* Motor_GetMainCamera();

  // Also true for none. Numbers and tables of the scripts are never destroyed.
  static bool Motor_CheckGameObjectHasBeenDestoryed(const Value& o);
  static void Motor_SetCanvasEnable(SceneObject* go, bool enabled);
  static void Motor_SetRectMask2DEnable(SceneObject* go, bool enabled);

  // Of the player's record: whether the Tumult mode was never entered.
  bool FirstEnterTumult();
  void setFirstEnterTumult(bool first);
  // Whether a click is running that counts as recorded. The scripts hear of every assignment.
  static bool InInUIClickedRecording();
  static void setInInUIClickedRecording(bool recording);

  // --- Windows and sub-views (ui_manager_windows.cpp) ---

  std::map<int32_t, Ref<SceneObject>> m_dicLoaded;  // windows
  std::map<int32_t, Ref<CCoroutine>> m_dicLoading;  // filled by scripts that load on their own
  std::map<int32_t, Ref<UIWndInfo>> m_dicWndInfo;
  std::map<int32_t, Ref<SceneObject>> m_CompLoaded;  // sub-views
  std::map<int32_t, Ref<CCoroutine>> m_CompLoading;
  std::map<int32_t, Ref<UICompInfo>> m_CompInfoDic;

  static void LoadWidget(int32_t nWidgetId, int32_t nWidgetType,
                         const std::optional<std::string>& szVariableName, int32_t nTblIndex,
                         bool hideOnClose, bool hideDisableMask2D, bool instantiateSafeDelay);
  static void UnloadWidget(int32_t nWidgetId, const Value& ownerId);
  static bool IsLoaded(int32_t wndid);
  bool IsLoaded(int32_t wndid, Ref<SceneObject>& val);
  bool IsLoading();
  static void LoadComponent(int32_t uniqueId, int32_t compTypeId, SceneObject* parent,
                            const std::string& resPath, const Value& owner);
  static void BindComponentWithView(int32_t uniqueId, SceneObject* view);
  static void UnBindComponentWithView(int32_t uniqueId, const std::string& selfOwner);
  void CleanupRef(SceneObject* asset);

  void LoadViewNew(int32_t id, int32_t type, bool hideOnClose, bool hideDisableMask2D,
                   bool instantiateSafeDelay);
  void OnViewLoadFinish(int32_t id, int32_t type, SceneObject* view, bool hideOnClose,
                        bool hideDisableMask2D);
  void CloseViewNew(int32_t id, const Value& ownerId);
  void CloseAllViews();
  void StopLoadingUIs();
  void LoadComp(int32_t id, int32_t typeId, const std::string& resPath, const Value& owner);
  void OnCompLoadFinish(int32_t id, int32_t typeId, SceneObject* view, const std::string& resPath);
  void UnLoadComp(int32_t id, const std::string& selfOwner, const std::string& parentOwner);

  // --- The reference size of the canvases (ui_manager_adaptation.cpp) ---

  static void ModifyReferenceSize(int32_t newWidth, int32_t newHeight);
  static void ModifyCanvasRefResolution(int32_t newWidth, int32_t newHeight);
  static void ResetCanvasRefResolution();
  static void FixOverlap();
  static EnumResolutionType GetResolutionType();
  static bool CheckUIOverlap(RectTransform* rectTransform1, RectTransform* rectTransform2);
  static Canvas* GetWindowCanvas(Transform* child);

  // --- Sorting layers, orders and clipping (ui_manager_layers.cpp) ---

  static void AddCanvas(SceneObject* go, int32_t offset);
  static void RefreshCanvans(SceneObject* go, int32_t offset);
  static int32_t Motor_GetMaxOrderInLayer(SceneObject* go, const std::string& sortingLayerName);
  static bool Motor_GetMaxSortingLayerAndOrder(SceneObject* rootGameObject, bool calPs,
                                               bool findSkeleton, int32_t& maxLayerID,
                                               int32_t& maxOrder);
  static void Motor_SetParticleLayerOffset(SceneObject* go, int32_t offset);
  static void Motor_AddParticleLayerOffset(SceneObject* go, int32_t offset);
  static void Motor_SetParticleLayerOffsetFromOrigin(SceneObject* go, int32_t offset);
  static void Motor_SetParticleLayerOffsetWithCanvas(SceneObject* go, Canvas* canvas,
                                                     int32_t offset);
  static float Motor_GetParticleSystemLength(SceneObject* gameObject);
  static void Motor_SetRectCliping(SceneObject* go);
  static void Motor_SetRectClipingWithRectClip(SceneObject* go, RectClipSync* clipSync);

  // --- Groups of widgets, component switches (ui_manager_groups.cpp) ---

  static bool Motor_SetChildrenMultiColorCtrlGroup(SceneObject* gameObject,
                                                   const std::string& groupName,
                                                   const std::string& colorName);
  static bool Motor_SetChildrenMultiImageSourceCtrlGroup(SceneObject* gameObject,
                                                         const std::string& sourceGroupName,
                                                         const std::string& sourceName);
  static bool Motor_SetChildrenAutoCreateMaterialsHSB(SceneObject* gameObject, float h, float s,
                                                      float b);
  static bool Motor_SaveCustomPropertyResetterGroup(SceneObject* gameObject,
                                                    const std::string& groupName);
  static bool Motor_ResetCustomPropertyResetterGroup(SceneObject* gameObject,
                                                     const std::string& groupName,
                                                     int32_t propertySaveType);
  static bool Motor_QGUIIsGeneralButton(Object* o);
  static void SetButtonClickCdTime(Button* btn, float clickCdTime);
  static void EnableBloom(Camera* camera, bool bEnable);

  // --- Number counters, coordinates, pointer hits (ui_manager_counters.cpp) ---

  static void Motor_DoTextNumChange(Object* obj, int32_t startNum, int32_t endNum, float duration,
                                    const std::string& formatStr, const Callback<void()>& endCb);
  static void Motor_StopTextNumChange(Object* obj);
  static void Motor_StartUpdateNum(SceneObject* obj, int32_t startNum, int32_t endNum,
                                   float duration, const Callback<void(int32_t)>& updateCallback,
                                   const Callback<void()>& endCallback);
  static void Motor_StopNumJump(SceneObject* obj);
  static Vec3 BezierCore(const std::vector<Vec3>& posLst, float progress);
  static float GetAngleFromYAxis(Vec3 pos);
  static bool ScreenPosition2LocalPosition(RectTransform* parent, Vec2 screenPos, Vec2& localPos);
  static Vec4 GetUIRectTransformScreenPosition(const Ref<RectTransform>& rectTransform);
  static bool SetTargetToReferencePosition(const Ref<RectTransform>& transform,
                                           const Ref<RectTransform>& targetRectTransform);
  static Vec2 World2ScreenPosition(const Ref<Transform>& transform);
  static Vec3 SwitchToRectTransform(RectTransform* from, RectTransform* to);
  static bool Motor_InRaycastScope(SceneObject* go, PointerEvent* eventData);
  static SceneObject* Motor_GetFirstDragReleasedDropObject(SceneObject* go, PointerEvent* eventData,
                                                           int32_t raycastDropDepth);
  static void PlayQGUIAnimatorDeform(const Ref<SceneObject>& go,
                                     RectTransform* newStartRectTransform,
                                     RectTransform* newEndRectTransform);

  // --- Language, texts, time (ui_manager_texts.cpp) ---

  static void _DoApplyLanguageChange(Transform* transform);
  static void SetLocalLocalizeLayoutTextFix(const Ref<Label>& text, bool forceFix, bool autoRTLFix);
  static std::string GetSystemLanguage_FullLanguage();
  static std::string ConvertUTF8CodetoString(const std::string& utf8code);
  static int32_t GetTextContentLength(const std::string& txt);
  static void SetStr4TextByIdx(const Ref<Label>& txt, int32_t idx, const std::string& content);
  static std::string GetGameObjectFullPath(SceneObject* go);
  static void SetTimeScale(float scale);
  static float GetTimeScale();
  static void Motor_ModifyTimeLineTimeScale(SceneObject* obj, const std::string& trackName,
                                            const std::string& clipName, float initialTime,
                                            float timeScale);
  static void LoadBulletinInfo(int32_t eType, const Ref<LoadCompletedHandler>& handler,
                               const std::string& urlName);

  // --- Assets in images (ui_manager_images.cpp) ---
  // Targets are widgets or their scene objects. The owner has asked for the asset, and gives it
  // back by Motor_UnLoadResource; taking it off a widget doesn't.

  static void Motor_QGUIImageLoadSpriteNew(Object* o, const std::string& spriteName,
                                           const Value& owner,
                                           const Callback<void(bool)>& onLoadComplete);
  static void Motor_QGUIImageLoadSpriteNewFullPath(Object* o, const std::string& spriteFullPath,
                                                   const Value& owner,
                                                   const Callback<void(bool)>& onLoadComplete);
  static void Motor_QGUIImageLoadUIMaterial(Object* o, const std::string& path, const Value& owner);
  // Also notes the material on the image's object.
  static void Motor_QGUIImageLoadUIMaterial(Object* o, const std::string& path, const Value& owner,
                                            const Callback<void(bool)>& onLoadComplete);
  static void Motor_QGUIImageLoadUIMaterialAsync(Object* o, const std::string& path,
                                                 const Value& owner,
                                                 const Callback<void(bool)>& onLoadComplete);
  static void Motor_QGUIRawImageLoadUIMaterial(Object* o, const std::string& path,
                                               const Value& owner);
  static void Motor_QGUIRawImageLoadUITexture(Object* o, const std::string& path,
                                              const Value& owner);
  void LoadMateral(const std::string& materialPath, Image* img, const Value& owner);
  void LoadMateral(const std::string& materialPath, Image* img, const Value& owner,
                   const Callback<void(bool)>& onLoadComplete);
  void LoadMateral(const std::string& materialPath, Graphic* gra, const Value& owner,
                   const Callback<void(bool)>& onLoadComplete);
  void LoadMateral(const std::string& materialPath, RawImage* img, const Value& owner);
  void LoadMateralTexture(const std::string& texturePath, RawImage* rawImg, const Value& owner);
  // Writes the main texture of that material into the image's own one.
  static void ReplaceMainTex(Image* img, const std::string& materialPath,
                             const std::string& tex_name, const Value& owner,
                             const Callback<void(bool)>& callback);
  void WarmMaterialAsync(const std::string& materialPath, const Value& owner,
                         const Callback<void(bool)>& onLoadComplete);
  static void Motor_QGUIImageUnloadUIMaterial(Object* o);

  // --- Loads of a kind, copies for the scripts (ui_manager_loads.cpp) ---

  static void Motor_UnLoadResource(const std::string& path, const Value& owner);
  // Remembers one asset that was taken for the object.
  static void AddGameObjectAsset(SceneObject* gameObject, const std::string& path,
                                 const Value& ownerId);
  static void RemoveGameObjectAsset(SceneObject* gameObject);
  // Loads what the views of a theme will show first, and adds its paths to the tables.
  static void LoadAssetPrefabWithViewBuilderResource(
      const std::string& prefabPath, const Value& prefabOwner,
      const Callback<void(SceneObject*)>& onPrefabLoadFinish, const std::string& resThemePrefix,
      const Value& wndOwnerId, const ScriptTable& matTable, const ScriptTable& spriteTable);
  Routine WaitForSomeFrame(int32_t num, const Callback<void()>& OnWaitFinish);

  // --- How well the storage takes many small files (ui_manager_small_files.cpp) ---
  // Writes them over some frames and logs when each was done. `size` is in bytes.
  static void StartWriteSmallFilesTest(int32_t size, int32_t fileNum);

  // --- Pictures from the web and of cards (ui_manager_web_textures.cpp) ---

  using OnTexture = Callback<void(const Ref<Texture>& texture)>;  // none when there is none

  // Each widget has its own download, and destroys it. One that comes late tells nobody.
  static void Motor_QGUIImageLoadUIMaterialByURL(Object* o, const std::string& url,
                                                 const std::string& defaultPath, const Value& owner,
                                                 const OnTexture& callBack);
  void LoadMateralByURL(const std::string& url, Graphic* grap, const OnTexture& action);
  void LoadMateralByURLCache(const std::string& url, Graphic* grap, const OnTexture& action);
  static void Motor_DestroyWebTexture(Object* o);
  static void Motor_QGUIRawImageSetTexture(Object* o, Texture* tex);

  // All who show an address share its texture. The second word of the action is whether the
  // material at the default path is there instead.
  static void ReplaceMainTextureByURL_New(Object* o, const std::string& url, const Value& owner,
                                          bool addToLRU, bool cacheToDisk,
                                          const std::string& playfabKey,
                                          const Callback<void(bool)>& action);
  static void LoadWebTextureByURL_New(Object* o, const std::string& url,
                                      const std::string& defaultPath, const Value& owner,
                                      bool addToLRU, bool cacheToDisk,
                                      const std::string& playfabKey,
                                      const Callback<void(bool, bool)>& action);
  static void DestroyWebTexture_New(Object* o);
  static void LoadWebTextureByURL(const std::string& url, const Value& owner, bool cacheToDisk,
                                  const Callback<void(bool, const Ref<Texture>&)>& action);
  static void DestroyWebTexture(const std::string& url, const Value& owner);

  static inline std::string _cardFrontBgGuid, _cardFrontContentGuid;  // of the newest request
  static void UpdateCardTexture(RawImage* imgBg, RawImage* imgContext,
                                const std::string& cardFrontBg, const std::string& cardFrontContent,
                                const std::string& cardFrontColor);
  static void UpdateMat4Card(Image* img, const std::string& cardFrontBg,
                             const std::string& cardFrontContent);

  // --- Materials, animators (ui_manager_materials.cpp) ---

  static void LoadMaterialOnParticleRender(ParticleRenderer* renderer,
                                           const std::string& materialPath,
                                           const Callback<void()>& onLoadComplete);
  static std::string LoadMaterialOnMeshRender(SceneObject* obj, const std::string& materialPath,
                                              const Value& ownerId);
  // A material of the model's own with two textures. Its root shows once the CAsyncLoadTag there
  // has counted them.
  static void Motor_LoadMaterialOnMeshRender(SceneObject* root, SceneObject* go,
                                             const std::string& materialPath,
                                             const std::string& mainTexturePath,
                                             const std::string& secTexturePath,
                                             const std::string& decalCol, float power,
                                             Vec4 repeatAndOffset, const Value& owner);
  static void DoSetSecTextureNew(SceneObject* root, Material* mat, const std::string& texturePath,
                                 const std::string& prop, const std::string& col, float power,
                                 Vec4 repeatAndOffset, const Value& owner);
  static void AddAsyncLoadTag(SceneObject* root, int32_t count);
  static SceneObject* Motor_FindGameObjectInChildrenByName(SceneObject* go,
                                                           const std::string& goName);
  // Takes the controller from the animator of a template.
  static void Motor_LoadAnimator(Object* o, const std::string& path, const Value& owner,
                                 const Callback<void(bool)>& completeCb);

  // --- Player heads, toggles and others (ui_manager_heads.cpp) ---

  // Heads that are there get the new owner alone.
  static HeadComp* Motor_AddHeadCompWithCanvas(const Value& ownerId, SceneObject* go,
                                               SceneObject* wnd, RectClipSync* clipSync,
                                               int32_t mask, bool weakRef);
  static HeadComp* Motor_AddHeadComp(const Value& ownerId, SceneObject* go, int32_t mask);
  static HeadComp* Motor_GetHeadComp(SceneObject* go, const std::string& path);
  static void DestroyHeadComp(Object* obj);
  // Shows a code that the player is to type: a picture file of `len` bytes.
  static void UpdateTexture2DData(Texture2D* tex_ref, const Bytes& strbuf, int32_t len);
  void Traceback(const std::string& msg);

  // --- Finding widgets (ui_manager_finders.cpp) ---

  // From a scene object or any component on it.
  static SceneObject* Motor_FindQGUIGameObject(Object* obj, const std::string& path);

  // --- Functions on events of widgets (ui_manager_callbacks.cpp) ---

  // Each answers a handle, which takes the function off again. Handles count from 1 and never come
  // back. `recordClickedState` has the scripts told that a click is running.
  int32_t RegMotorAction(const Ref<UiEvent<>>& objEvent, const Callback<void()>& action,
                         bool recordClickedState);
  int32_t RegMotorAction(const Ref<UiEvent<std::string>>& objEvent,
                         const Callback<void(std::string)>& action);
  int32_t RegMotorAction(const Ref<UiEvent<int>>& objEvent, const Callback<void(int)>& action);
  int32_t RegMotorActionBool(const Ref<UiEvent<bool>>& objEvent,
                             const Callback<void(bool)>& action);
  int32_t RegMotorActionVector2(const Ref<UiEvent<Vec2>>& objEvent,
                                const Callback<void(Vec2)>& action);
  int32_t RegisterQGUIEventTrigger(EventTrigger* eventTrigger, int32_t eventTriggerType,
                                   const Ref<UiEvent<PointerEvent*>>& event);

  static void Motor_UnRegisterLuaFun(int32_t n);

  // --- Texts, places and values of widgets (ui_manager_setters.cpp) ---

  static void Motor_SetTextLineSpacing(Label* text, float lineSpacing);
  static void Motor_SetTextAlignment(Label* text, TextAnchor alignment);
  static void Motor_SetTextEnableAnchorFix(Label* text, bool enable);
  // The same row at the side where reading begins; the middle stays. Throws for an unknown anchor.
  static int32_t GetTextAnchor(int32_t textAlignment, bool isRTL);

  // --- Making and setting up widgets (ui_manager_widgets.cpp) ---

  static Label* Motor_QGUIInitText(SceneObject* go, const std::string& fontName, int32_t size);

  // --- Colours and effects of widgets (ui_manager_colors.cpp) ---

  // Of all such effects on the object. Outlines of the toolkit are shadows, too.
  static void Motor_QGUIModifyShadowColor(SceneObject* go, Color col);
  static void Motor_QGUIModifyOutlineOptWidth(SceneObject* go, int32_t width);

  // Colours as texts are those of `parseColor`.
  static void Motor_QGUIModifyOutlineOptColor2(SceneObject* go, const std::string& colStr);

  // Adds what is missing.
  static void Motor_QGUIModifyTextOutLine(SceneObject* go, const std::string& type);

  // --- Tweens (ui_manager_tweens.cpp) ---
  // Those that differ only in what they change are templates there, described under each name.

  static Ref<Tween> Motor_TweenKitMoveNoStartValue(Object* obj, Vec3 endValue, float duration,
                                                   int32_t ease, bool isAutoKill, bool isAutoPlay,
                                                   float delay);
  static Ref<Tween> Motor_TweenKitFloat(const Callback<void(float)>& setter, float from, float to,
                                        float duration, float delay);
  static Ref<Tween> Motor_TweenKitFloat2(const Callback<void(float)>& action, float startValue,
                                         float endValue, float duration, const Curve& curve,
                                         int32_t ease, int32_t loop, bool isAutoKill,
                                         bool isAutoPlay);
  static void Motor_KillTweener(Tween* obj, bool bComplete);
  // All changes of colours and alphas that end in a call go through these.
  static Ref<Tween> _Motor_TweenKitColor(const Ref<Graphic>& graphic, Color startValue,
                                         Color endValue, float duration,
                                         const Callback<void()>& callback, float delay,
                                         const Curve& curve, int32_t ease, int32_t loop,
                                         bool isAutoKill, bool isAutoPlay);
  static Ref<Tween> _Motor_TweenKitAlpha(const Ref<Graphic>& graphic, float startValue,
                                         float endValue, float duration,
                                         const Callback<void()>& callback, float delay,
                                         const Curve& curve, int32_t ease, int32_t loop,
                                         LoopKind loopType, bool isAutoKill, bool isAutoPlay);

  // --- Moves along paths and curves (ui_manager_paths.cpp) ---

  // Places along the way from one object to the other: their height follows the curve.
  static std::vector<Vec3> CalCurvePath(SceneObject* moveGo, SceneObject* targetGo,
                                        UICurvePath* curvePath);
  static Ref<Tween> Motor_AddBezierTweener(SceneObject* go, Vec3 p0, Vec3 p1, Vec3 p2,
                                           float duration, bool autoPlay, const Curve& curve);

  // --- Models in images (ui_manager_model_views.cpp) ---
  // A second "create" for a live view only takes its models out.

  static void Motor_QGUICreate3DHeadImageTexture(const std::string& identifier, Image* targetImage,
                                                 float modelRotation, const Value& owner,
                                                 const ScriptFunction& f,
                                                 const ScriptTable& luaObj);
  static void Motor_QGUIDestroy3DHeadImageTexture(const std::string& identifier,
                                                  Image* targetImage);
  static void Motor_QGUICreateEarthModelTexture(const std::string& identifier,
                                                RawImage* targetRawImage, float modelRotation,
                                                const ScriptFunction& f, const ScriptTable& luaObj);
  static void Motor_QGUIDestroyEarthModelTexture(const std::string& identifier,
                                                 RawImage* targetRawImage);
  static void Motor_QGUICreatePlayModeUnLockFxTexture(const std::string& identifier,
                                                      RawImage* targetRawImage,
                                                      const std::string& playModeResPath,
                                                      const Value& owner, const ScriptFunction& f,
                                                      const ScriptTable& luaObj);

  // --- Model views of the scripts' making (ui_manager_custom_views.cpp) ---
  // A second "create" for a live view gives it a new model.

  static void Motor_QGUICreateCustomModelTexture(float cameraOffset, const std::string& identifier,
                                                 Image* bgImg, Image* targetImage,
                                                 const ScriptFunction& f, const ScriptTable& luaObj,
                                                 const ScriptTable& arg);
  static void Motor_QGUICreateUIFXCustomModelTexture(float cameraOffset,
                                                     const std::string& identifier, Image* bgImg,
                                                     Image* targetImage, const ScriptFunction& f,
                                                     const ScriptTable& luaObj,
                                                     const ScriptTable& arg,
                                                     float orthographicSize);
  static void Motor_QGUICreateUIFXCustomModelTexture2(
      float cameraOffset, const std::string& identifier, const std::string& bgImgPath,
      Image* targetImage, const Value& owner, const ScriptFunction& f, const ScriptTable& luaObj,
      const ScriptTable& arg, float orthographicSize);
  static void Motor_QGUIDestroyCustomModelTexture(const std::string& identifier,
                                                  Image* targetImage);

  // --- What the scripts' cameras draw to (ui_manager_targets.cpp) ---

  static void Motor_CreateRandomTouziRenderTexture(SceneObject* camObj, RawImage* targetRawImage,
                                                   int32_t width, int32_t height);
  static void Motor_QGUICreateDiceModelTexture(RawImage* targetRawImage, SceneObject* CameraGo);
  static void Motor_QGUIClearDiceModelTexture(RawImage* targetRawImage, SceneObject* cameraGo);
  // The point of the screen, seen by the camera of the canvas.
  static Vec3 WorldToScreenPointInWheelCamera(Vec3 pos, SceneObject* billBoard);

  // --- Places of effects, small helpers (ui_manager_effects.cpp) ---

  static void Motor_SetFxMovePosition(SceneObject* go, Vec3 startPos, Vec3 endPos);
  static void Motor_FxPlay(SceneObject* go);
  static void RefreshParentUIParticle(SceneObject* go);
  static void Motor_RefreshLayoutGroupsImmediateAndRecursive(SceneObject* root);

  // --- Hooks ---
  void onCreated() override;
  void onStarted() override;
  void onDestroyed() override;

 private:
  static void describeWindows(Class<UIManager>& c);
  static void describeAdaptation(Class<UIManager>& c);
  static void describeLayers(Class<UIManager>& c);
  static void describeGroups(Class<UIManager>& c);
  static void describeCounters(Class<UIManager>& c);
  static void describeTexts(Class<UIManager>& c);
  static void describeImages(Class<UIManager>& c);
  static void describeLoads(Class<UIManager>& c);
  static void describeSmallFiles(Class<UIManager>& c);
  static void describeWebTextures(Class<UIManager>& c);
  static void describeMaterials(Class<UIManager>& c);
  static void describeHeads(Class<UIManager>& c);
  static void describeFinders(Class<UIManager>& c);
  static void describeCallbacks(Class<UIManager>& c);
  static void describeSetters(Class<UIManager>& c);
  static void describeWidgets(Class<UIManager>& c);
  static void describeColors(Class<UIManager>& c);
  static void describeObjects(Class<UIManager>& c);
  static void describeTweens(Class<UIManager>& c);
  static void describePaths(Class<UIManager>& c);
  static void describeModelViews(Class<UIManager>& c);
  static void describeCustomViews(Class<UIManager>& c);
  static void describeTargets(Class<UIManager>& c);
  static void describeEffects(Class<UIManager>& c);

  void ClearAllLuaUIEventRefrence();

  // ui_manager_small_files.cpp
  static Routine writeSmallFiles(int32_t size, int32_t fileNum);
  static bool WriteAllBytes(const std::string& path, const Bytes& data, int32_t start,
                            int32_t count);
  static void CreateDirIfNotExist(const std::string& dir);
  // None when it can't be opened, which is logged.
  static Ref<FileStream> CreateOrOpenFile(const std::string& path, FileMode fileAccess);

  // ui_manager_windows.cpp
  void SpawnGameWindow(int32_t id, int32_t type, bool hideOnClose, bool hideDisableMask2D,
                       SceneObject* asset, bool instantiateSafeDelay);
  void SpawnGameWindowOld(int32_t id, int32_t type, bool hideOnClose, bool hideDisableMask2D,
                          SceneObject* asset);
  Routine SpawnGameWindowDelayOneFrame(int32_t id, int32_t type, bool hideOnClose,
                                       bool hideDisableMask2D, SceneObject* asset);
  void DestroyOrCancelQGUIView(int32_t widgetId);
  void ResetAspectRatioFitterAnchorMax(SceneObject* view);
  void OnCompBindViewdFinish(int32_t id, SceneObject* view);
  void dropSubViewRequest(int32_t id, UICompInfo& info);

  // Sub-views whose templates are on their way, in the order of asking.
  struct SubViewRequest {
    int32_t id, typeId;
    std::string path;
    Value owner;
  };
  std::vector<std::shared_ptr<SubViewRequest>> subViewRequests_;
  void UnBindCompWithView(int32_t id, const std::string& selfOwner);
  void CleanupInstanceRef(SceneObject* asset);
  void CleanImage(SceneObject* asset);
  void CleanRawImage(SceneObject* asset);

  // ui_manager_images.cpp
  void LoadSprite(const std::string& spritePath, Image* img, const Value& owner,
                  const Callback<void(bool)>& onLoadComplete);

  // ui_manager_loads.cpp
  using ThemeViews = std::vector<Ref<ThemeViewAutoBuilder>>;
  static Ref<Promise> LoadViewBuilderResourceAll(const ThemeViews& views, const Value& wndOwnerId,
                                                 const std::string& resThemePrefix,
                                                 const ScriptTable& matTable,
                                                 const ScriptTable& spriteTable);
  static std::vector<Ref<Promise>> GenerateThemeViewPromise(const ThemeViews& views,
                                                            const Value& wndOwnerId,
                                                            const std::string& resThemePrefix,
                                                            const ScriptTable& matTable,
                                                            const ScriptTable& spriteTable);
  template <class T>
  static Ref<Promise> LoadViewBuilderResource(const std::string& path, const Value& owner);

  // ui_manager_web_textures.cpp
  static void SafeDestroyOldWebTexture(Graphic* grap);

  // ui_manager_custom_views.cpp
  static void CreateRTPivot(Transform* root, Camera* modelCamera, bool enableBgImg, Ref<Image>& img,
                            Ref<SceneObject>& pivot, Ref<SceneObject>& pivot2);

  // The scripts' functions; unbound ones do nothing.
  Callback<void(SceneObject*, int32_t, int32_t, bool, std::optional<std::string>, int32_t, bool)>
      m_loadWidgetOk;
  Callback<void(int32_t, int32_t, bool, std::optional<std::string>, int32_t)> m_loadWidgetFail;
  Callback<void(int32_t, bool)> m_ShowWndById;
  Callback<void(std::string)> m_ShowSimpleMessage;
  ScriptFunction m_SendVoiceMsg;
  ScriptFunction m_UpdateRecordPermission, m_GetResolutionType;  // bound, never called
  Callback<void(std::string)> m_Traceback;
  Callback<void(SceneObject*, int32_t, int32_t)> m_loadCompOk;
  Callback<void(int32_t, int32_t)> m_loadCompFail;

  // By id, all that have come; m_dicLoaded holds the first one of each. The type tells the
  // template.
  struct WindowCopy {
    Ref<SceneObject> window;
    int32_t type;
  };
  std::multimap<int32_t, WindowCopy> copies_;

  static inline bool _InInUIClickedRecording = false;
};

// References of the scripts to their widgets.
struct UIBinding {
  static void describe(Class<UIBinding>& c);

  // Makes the table in which the scripts keep their bindings; nothing lives because of it alone.
  static void InitBindingRegTable();
  static int32_t GenRef(int32_t nStkIdx);
  static void UnRef(int32_t) {}
  static void GetValueByRef(int32_t) {}

  static inline int32_t g_nRef = 1;
};

// How something moves along a curve; content sets it up.
class UICurvePath final : public Component {
 public:
  static void describe(Class<UICurvePath>& c);

  Curve pathCurve, scaleCurve;
  int32_t sampleNum = 10;
  float duration = 1;
  int32_t ease = 13;
};

}  // namespace kvrn
