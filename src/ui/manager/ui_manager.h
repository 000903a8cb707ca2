// Through which the scripts load, show and close their windows, and reach everything in them.
//
// One class, since the scripts see it as one, with a source file for each topic. Here is what C++
// calls. What only scripts call is in the sources, beside its part of the description. Operations
// that a script calls with a missing object log a line and answer a neutral value.
#pragma once

#include "core/coroutine_mgr.h"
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
class DropDown;
class EventTrigger;
class Graphic;
class Image;
class Label;
class LoopList;
class Material;
class ParticleRenderer;
class PointerEvent;
class Promise;
class RawImage;
class ScrollView;
class Sequence;
class StateMachine;
class TextInput;
class Texture2D;
class Texture;
class Toggle;
class Tween;
enum class FileMode;
enum class LoopKind;
enum class PathKind;
enum class RotateMode;
enum class TextAnchor;
}  // namespace engine

namespace kvrn {

using namespace engine;

class BalloonState;
class CFX;
class FileStream;
class HeadComp;
class LevelMgr;
class LoadCompletedHandler;
class LuckyBallRef;
class MotorActionDataBase;
class OutlineOpt;
class ParticleConverge;
class QGUIDragableControl;
class RectClipSync;
class ScaleButton;
class ThemeViewAutoBuilder;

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
  static inline int32_t referenceWidth = 1920;          // of the canvases
  static inline int32_t referenceHeight = 1080;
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
  static void SetVisible_s(int32_t nWidgetId, bool nVisible);
  void BringToLayerTop(int32_t id, int32_t type);
  static void BringWndToTop(int32_t nWidgetId, int32_t nWidgetType);
  static bool Visible();  // of everything
  static void setVisible(bool visible);

  static void ShowUICameraLayer(int32_t layer, bool bShow);
  void DoShowUICameraLayer(int32_t layer, bool bShow);
  static bool IsCameraShowLayer_s(int32_t layer);
  bool IsCameraShowLayer(int32_t layer);
  static Camera* Motor_GetMainCamera();

  // Also true for none. Numbers and tables of the scripts are never destroyed.
  static bool Motor_CheckGameObjectHasBeenDestoryed(const Value& o);
  static void UpdateCountDown(SceneObject* go, float leftTime, const Callback<void()>& endCb);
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
  static void UnLoadComponent(int32_t uniqueId, const std::string& selfOwner,
                              const std::string& parentOwner);
  static void BindComponentWithView(int32_t uniqueId, SceneObject* view);
  static void UnBindComponentWithView(int32_t uniqueId, const std::string& selfOwner);
  void CleanupRef(SceneObject* asset);

  // How a window is to be finished once its object is there.
  struct WindowFinish {
    int32_t id, type;
    bool hideOnClose, hideDisableMask2D;
  };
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
  static void Motor_SetSortingLayerAndOrder(SceneObject* go, const std::string& sortingLayerName,
                                            int32_t order);
  static void Motor_SkelanLayerAndOrder(SceneObject* go, const std::string& sortingLayerName,
                                        int32_t order);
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
  static void Motor_SetMaskUVOffsetAndTile(SceneObject* go);
  static void Motor_SetRectCliping(SceneObject* go);
  static void Motor_SetRectClipingWithRectClip(SceneObject* go, RectClipSync* clipSync);
  static void Motor_CheckNeedClipRect(SceneObject* go, bool needAdd);

  // --- Groups of widgets, component switches (ui_manager_groups.cpp) ---

  static bool Motor_SetChildrenMultiColorCtrlGroup(SceneObject* gameObject,
                                                   const std::string& groupName,
                                                   const std::string& colorName);
  static bool Motor_PlayChildrenMultiColorCtrlGroupAnimation(SceneObject* gameObject,
                                                             const std::string& groupName,
                                                             bool play,
                                                             const std::string& startColorName,
                                                             const std::string& endColorName);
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
  static OutlineOpt* Motor_AddQGUIOutlineOpt(SceneObject* go);
  static void Motor_AddIgnoreLayoutElemet(SceneObject* go);
  static void SetButtonEnableClickCd(Button* btn, bool enableClickCd);
  static void SetButtonClickCdTime(Button* btn, float clickCdTime);
  static LuckyBallRef* GetLuckyBallRef(SceneObject* obj);
  static ScriptTable GetAllScrollRect(SceneObject* go);
  static void RegisterEnhancedDropdownListShowAction(const Ref<SceneObject>& go,
                                                     const Callback<void(SceneObject*)>& action);
  static void DestroyChildren(SceneObject* go);
  static void EnableBloom(Camera* camera, bool bEnable);
  static void SetCameraBloom(Camera* camera, float _lumilimit, float _bloomfactor, float _threshold,
                             float _intensity, float _blurSize, int32_t _blurIterations);
  static void BoxNear(const Ref<SceneObject>& go, bool near);
  static void CopySkelanAsset(SceneObject* src, SceneObject* target,
                              const std::string& startingAnimation,
                              const Callback<void(Material*)>& matFunc);

  // --- Number counters, coordinates, pointer hits (ui_manager_counters.cpp) ---

  static void Motor_DoTextNumChange(Object* obj, int32_t startNum, int32_t endNum, float duration,
                                    const std::string& formatStr, const Callback<void()>& endCb);
  static void Motor_StopTextNumChange(Object* obj);
  static void Motor_StartUpdateNum(SceneObject* obj, int32_t startNum, int32_t endNum,
                                   float duration, const Callback<void(int32_t)>& updateCallback,
                                   const Callback<void()>& endCallback);
  static void Motor_UpdateNumJump(SceneObject* obj, int32_t startNum);
  static void Motor_StopNumJump(SceneObject* obj);
  static Vec3 BezierCore(const std::vector<Vec3>& posLst, float progress);
  static float GetAngleFromYAxis(Vec3 pos);
  static void InverseQuaterion(SceneObject* inverseGo, SceneObject* originGo);
  static void NorimalizeRectTransform(SceneObject* go);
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
  static void PlayQGUIAnimatorDeformTriggerName(const Ref<SceneObject>& go,
                                                const std::string& triggerName,
                                                RectTransform* newStartRectTransform,
                                                RectTransform* newEndRectTransform);
  static Vec2 Motor_GetTextPreferredSize(Label* obj, const std::string& str, float preferredWidth);

  // --- Language, texts, time (ui_manager_texts.cpp) ---

  static void ApplyLanguageChange();
  static void _DoApplyLanguageChange(Transform* transform);
  static void SetLocalLocalizeLayoutTextFix(const Ref<Label>& text, bool forceFix, bool autoRTLFix);
  static std::string GetSystemLanguage_FullLanguage();
  static std::string ConvertUTF8CodetoString(const std::string& utf8code);
  static int32_t GetTextContentLength(const std::string& txt);
  static void SetStr4TextByIdx(const Ref<Label>& txt, int32_t idx, const std::string& content);
  static std::string GetGameObjectFullPath(SceneObject* go);
  static std::string GetRandomStr();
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

  static bool CheckSpriteExist(const std::string& spriteName);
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
  static void Motor_WarmMaterialAsync(const std::string& path, const Value& owner,
                                      const Callback<void(bool)>& onLoadComplete);
  void WarmMaterialAsync(const std::string& materialPath, const Value& owner,
                         const Callback<void(bool)>& onLoadComplete);
  static void Motor_CleanImage(Image* img);
  static void Motor_QGUIImageClearMaterial(Object* o);
  static void Motor_QGUIClearMaterial(Object* o);
  static void Motor_QGUIImageUnloadUIMaterial(Object* o);

  // --- Loads of a kind, copies for the scripts (ui_manager_loads.cpp) ---

  // The scripts know it by the kind of the asset: "Motor_LoadSprite". Calls back with none after a
  // failure, and not at all when the owner has given the asset back before.
  template <class T>
  static void LoadResourceInternal(const std::string& path, const Value& owner,
                                   const Callback<void(const Ref<T>&)>& callback);
  static void Motor_UnLoadResource(const std::string& path, const Value& owner);
  static void Motor_UnLoadResourceAll(const Value& owner);
  // Remembers one asset that was taken for the object.
  static void AddGameObjectAsset(SceneObject* gameObject, const std::string& path,
                                 const Value& ownerId);
  static void RemoveGameObjectAsset(SceneObject* gameObject);
  static void LoadAssetPrefab(const std::string& prefabPath, const Value& owner, bool instantiate,
                              const Callback<void(SceneObject*)>& onPrefabLoadFinish);
  // Loads what the views of a theme will show first, and adds its paths to the tables.
  static void LoadAssetPrefabWithViewBuilderResource(
      const std::string& prefabPath, const Value& prefabOwner,
      const Callback<void(SceneObject*)>& onPrefabLoadFinish, const std::string& resThemePrefix,
      const Value& wndOwnerId, const ScriptTable& matTable, const ScriptTable& spriteTable);
  static void Motor_LoadPlayModeUIPrefabAsync(SceneObject* parentGo,
                                              const std::string& playModeResPath,
                                              const Value& owner, const ScriptFunction& f,
                                              const ScriptTable& luaObj);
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
  static void Motor_QGUIImageLoadUIMaterialByURLCache(Object* o, const std::string& url,
                                                      const OnTexture& callBack);
  void LoadMateralByURL(const std::string& url, Graphic* grap, const OnTexture& action);
  void LoadMateralByURLCache(const std::string& url, Graphic* grap, const OnTexture& action);
  static void Motor_DestroyWebTexture(Object* o);
  static void Motor_QGUIRawImageSetTexture(Object* o, Texture* tex);

  // All who show an address share its texture. The second word of the action is whether the
  // material at the default path is there instead.
  static void ClearLRUWebTexture();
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
  static void GetCardTexture(const std::string& path, const OnTexture& action);
  static void GetCardTextureWithCheck(const std::string& path, const OnTexture& action);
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
  static void LoadMaterialOnSkinnedMeshRender(SceneObject* obj, const std::string& materialPath);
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
  // Of the child "ModelNode".
  static void Motor_SetTextureByGameObjectName(SceneObject* go, const std::string& mainTexturePath,
                                               const Value& owner);
  static SceneObject* Motor_FindGameObjectInChildrenByName(SceneObject* go,
                                                           const std::string& goName);
  // Takes the controller from the animator of a template.
  static void Motor_LoadAnimator(Object* o, const std::string& path, const Value& owner,
                                 const Callback<void(bool)>& completeCb);
  static void Motor_ClearAnimatorEvents(Object* o);
  static bool Motor_CheckAnimatorPlaying(Object* go, int32_t layer);
  static void Motor_ClearAllAnimator(SceneObject* go, bool bEnable);
  static void Motor_ClearAllShadow(SceneObject* go);
  static void Motor_LoadCanvasGroup(Object* o, float alpha);

  // --- Player heads, toggles and others (ui_manager_heads.cpp) ---

  // Heads that are there get the new owner alone.
  static HeadComp* Motor_AddHeadCompWithCanvas(const Value& ownerId, SceneObject* go,
                                               SceneObject* wnd, RectClipSync* clipSync,
                                               int32_t mask, bool weakRef);
  static HeadComp* Motor_AddHeadComp(const Value& ownerId, SceneObject* go, int32_t mask);
  static HeadComp* Motor_GetHeadComp(SceneObject* go, const std::string& path);
  static void DestroyHeadComp(Object* obj);
  static void Motor_SetQGUIToggleValue(Toggle* toggle, bool value, bool sendCallback);
  static void Motor_QGUIRotate(Transform* transform, Vec3 eulerAngles);
  // Shows a code that the player is to type: a picture file of `len` bytes.
  static void UpdateTexture2DData(Texture2D* tex_ref, const Bytes& strbuf, int32_t len);
  void Traceback(const std::string& msg);

  // --- Finding widgets (ui_manager_finders.cpp) ---

  // Each kind of component has a finder of its own, such as "Motor_GetQGUIText". C++ calls the
  // templates of elements.h, which also say what is logged.
  template <class T>
  static Component* FindAt(SceneObject* go, const std::string& path, bool bNotFoundLogError);
  template <class T>
  static Component* FindPart(SceneObject* go, const std::string& path);
  template <class T>
  static Component* FindBelow(SceneObject* go, const std::string& path, bool bNotFoundLogError);
  template <class T>
  static SceneObject* FindRow(SceneObject* go, int32_t idx);
  static ParticleConverge* Motor_GetParticleConvergeInChild(SceneObject* obj,
                                                            const std::string& path);
  static LevelMgr* Motor_GetQGUILevelMgrInChild(SceneObject* go, bool bNotFoundLogError);
  static BalloonState* Motor_GetQGUIBalloonState(SceneObject* go);
  static Canvas* Motor_GetQGUICanvasInParent(SceneObject* go);  // its own one counts

  // From a scene object or any component on it.
  static SceneObject* Motor_FindQGUIGameObject(Object* obj, const std::string& path);
  static SceneObject* Motor_TryFindQGUIGameObject(Object* obj, const std::string& path,
                                                  bool& isFind);  // without a log
  static SceneObject* Motor_GetParentGameObject(Object* obj);

  static Vec3 Motor_GetQGUIRectTransformSize(SceneObject* go, const std::string& path,
                                             bool bNotFoundLogError);
  static void Motor_SetOutlineOptEnable(SceneObject* go, const std::string& path, bool enabled,
                                        bool bNotFoundLogError);
  static void Motor_SetShadowEnable(SceneObject* go, const std::string& path, bool enabled,
                                    bool bNotFoundLogError);
  static void Motor_SetOutlineOptShadowEnable(SceneObject* go, const std::string& path,
                                              int32_t index, bool enabled);
  static void Motor_SetAnimatorTrigger(StateMachine* ani, const std::string& stateName, bool state);
  // Of what plays now; 0 and "" when nothing does.
  static float Motor_GetAnimatorFirstClipLenth(SceneObject* obj, const std::string& path);
  static std::string Motor_GetAnimatorFirstClipName(SceneObject* obj, const std::string& path);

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

  // The scripts' way there: "Motor_RegisterQGUIButtonOnClick" and others, each for one event of one
  // widget. A missing widget is an error of the caller.
  template <class Widget, auto event, bool isRecorded, class... Args>
  static int32_t RegisterOn(const Ref<Widget>& widget, const Callback<void(Args...)>& callback);
  static int32_t Motor_RegisterScrollOnDragEnd(const Ref<ScrollView>& scrollRect,
                                               const Callback<void(Vec2)>& callback);
  static int32_t Motor_RegisterLoopScollRectOnRefresh(const Ref<LoopList>& scrollRect,
                                                      const Callback<void()>& callback);
  static int32_t Motor_RegisterQGUIEventTrigger(const Ref<SceneObject>& go,
                                                int32_t eventTriggerType,
                                                const Callback<void(PointerEvent*)>& callback);
  static void Motor_UnRegisterLuaFun(int32_t n);
  static void Motor_UnRegisterQGUIEventTrigger(int32_t handle);
  static void Motor_ClearClickCallback(Button* button);

  // Without a handle.
  static void Motor_RegisterQGUIDragableBeginDrag(const Ref<QGUIDragableControl>& control,
                                                  const Callback<void()>& callback);
  static void Motor_RegisterQGUIDragableEndDrag(const Ref<QGUIDragableControl>& control,
                                                const Callback<void(float, float)>& callback);
  static void Motor_RegisterQGUIDragableOnDrag(const Ref<QGUIDragableControl>& control,
                                               const Callback<void(float, float)>& callback);
  static void Motor_RegisterTweenCompleted(const Ref<Tween>& tweener,
                                           const Callback<void()>& callback);
  static void Motor_RegisterTweenUpdate(const Ref<Tween>& tweener,
                                        const Callback<void()>& callback);
  static void Motor_AddAnimatorEndEvent(Object* o, const std::string& clipName,
                                        const Callback<void()>& func);

  // --- Texts, places and values of widgets (ui_manager_setters.cpp) ---

  static void Motor_SetTextLineSpacing(Label* text, float lineSpacing);
  static void Motor_SetTextAlignment(Label* text, TextAnchor alignment);
  static void Motor_SetTextEnableAnchorFix(Label* text, bool enable);
  static void Motor_SetAllTextEnableAnchorFix(SceneObject* go, bool enable);  // below, too
  static void Motor_SetInputFieldRTL(const Ref<TextInput>& inputField, bool isRTL);
  // The same row at the side where reading begins; the middle stays. Throws for an unknown anchor.
  static int32_t GetTextAnchor(int32_t textAlignment, bool isRTL);

  // Takes a rectangle or its object. The first fills the parent, the second only turns and scales.
  static void NormalizeRectTransform(Object* obj);
  static void NormalizeRectTransform2(Object* obj);
  // Stays in its place, as long as the parent has the reference size.
  static void Motor_SetRectAnchor(Object* obj, int32_t anchorType);
  static void Motor_AddRectTransform(SceneObject* obj);
  static void Motor_NoramlizeTrasnform(SceneObject* obj);
  static void Motor_SetLocalPosition(SceneObject* obj, float x, float y, float z);
  static void Motor_SetLocalEulerAngles(SceneObject* obj, float x, float y, float z);
  static void Motor_SetLocalScale(SceneObject* obj, float x, float y, float z);
  static void Motor_SetParentTransform(SceneObject* child, SceneObject* parent);
  // Left, bottom, right and top in the world.
  static Vec4 Motor_GetUIWorldCorner(SceneObject* gameObject);
  static void Motor_GetUILeftBottomAndRightTopWorldCorner(SceneObject* gameObject, Vec3& lbWorldPos,
                                                          Vec3& rtWorldPos);
  static void Motor_RecaculHorizontalLayout(SceneObject* go);
  static void Motor_SetRaycastTargrtHierarchy(SceneObject* rootGo, bool isActive);

  static void Motor_QGUIDropdownSetOptions(DropDown* dropdown, const ScriptTable& optionList);
  static void Motor_QGUISetImageAlpha(Image* obj, float alpha);
  static void Motor_QGUISetGraphicAlpha(Object* obj, float alpha);
  static void Motor_QGUISetImageSpriteGrey(Image* obj, bool b);  // with all that share its material
  static void Motor_PlayAnimatorBool(StateMachine* ani, const std::string& stateName, bool state);
  static void Motor_AddKeyframe(InOut<std::optional<Curve>> curve, float time, float value,
                                float inTangent, float outTangent, float inWeight, float outWeight);
  static void Motor_ModifySkelanAnimationLst(
      SceneObject* rootGo, const std::optional<std::vector<std::string>>& animationLst);
  static void ChangeThemeViewAutoBuilder(SceneObject* go, const std::string& postfix,
                                         const Value& ownerId);

  // --- Making and setting up widgets (ui_manager_widgets.cpp) ---

  // Each makes an object of that name below the parent. Touches go through all but the buttons.
  static Image* Motor_QGUIAddImageComp(SceneObject* parent, const std::string& goName);
  static Label* Motor_QGUIAddTextComp(SceneObject* parent, const std::string& goName);
  // Isn't seen, but clips what is below it.
  static RawImage* Motor_QGUIAddRawImageComp(SceneObject* parent, const std::string& goName);
  static Button* Motor_QGUIAddGeneralButtonComp(SceneObject* parent, const std::string& goName);
  // Its content goes into the child "ScalePivot".
  static ScaleButton* Motor_QGUICreateButton(SceneObject* root, const std::string& name);

  static Image* Motor_QGUIAttachImage(SceneObject* attachGo);
  static void Motor_QGUISetImageSliced(Image* img);
  static Label* Motor_QGUIInitText(SceneObject* go, const std::string& fontName, int32_t size);
  static void Motor_SetSpecialButton(SceneObject* go, const Value& owner,
                                     const std::string& btnImgPath, float btnW,
                                     const std::string& fontName, int32_t fontSize,
                                     int32_t OutlineW, const std::string& OutlineCol,
                                     const std::string& iconPath, float iconW, float iconH,
                                     const std::string& txt1, const std::string& txt2);
  // From rows with "Index", "ID" and "NextChildId", which is the parent's ID or 0.
  static void Motor_SetAutoTreeLayoutData(SceneObject* go, const ScriptTable& data);

  static void PlayChooseColorModelClickAnim(SceneObject* parent, int32_t index);
  static void SetChooseColorModelChoosingColor(SceneObject* parent, bool value);
  static void DestoryChooseColorModel(SceneObject* parent);

  // --- Colours and effects of widgets (ui_manager_colors.cpp) ---

  // Of all such effects on the object. Outlines of the toolkit are shadows, too.
  static void Motor_QGUIModifyShadowColor(SceneObject* go, Color col);
  static void Motor_QGUIModifyShadowDistance(SceneObject* go, int32_t x, int32_t y);
  static void Motor_QGUIModifyOutlineOptColor(SceneObject* go, Color col);
  static void Motor_QGUIModifyOutlineOptWidth(SceneObject* go, int32_t width);

  // Colours as texts are those of `parseColor`.
  static void Motor_QGUIModifyOutlineOptColor2(SceneObject* go, const std::string& colStr);
  static void Motor_QGUIModifyTextColor(Object* obj, const std::string& colStr);
  static void Motor_QGUIModifyImageColor(Object* obj, const std::string& colStr);

  // Adds what is missing.
  static void Motor_QGUIModifyTextOutLine(SceneObject* go, const std::string& type);
  static void Motor_QGUIModifyTextGradientColor(SceneObject* go, Color topColor, Color bottomColor,
                                                Color leftColor, Color rightColor,
                                                float offsetVertical, float offsetHorizontal);
  static void Motor_QGUIModifyVertexGradientColor(SceneObject* go, Color topLeftColor,
                                                  Color bottomLeftColor, Color bottomRightColor,
                                                  Color topRightColor, float offsetVertical,
                                                  float offsetHorizontal);
  static void Motor_QGUIModifyGradientColor(SceneObject* go, const std::string& topColor,
                                            const std::string& bottomColor,
                                            const std::string& leftColor,
                                            const std::string& rightColor, float offsetVertical,
                                            float offsetHorizontal);
  static void Motor_QGUIModifyTextFontStyle(SceneObject* go, bool useBold, bool useItalic);

  // --- Scene objects and UI effects (ui_manager_objects.cpp) ---

  // Of a scene object or the one that a component belongs to; nothing for anything else.
  static void Motor_SafeSetActive(Object* o, bool active);
  static void Motor_EnableGoCollider(Object* o, bool bEnable);
  static void Motor_GetGoPosition(Object* o, float& x, float& y, float& z);
  static void Motor_SetGoLocalPosition(Object* o, float x, float y, float z);
  static void Motor_SetGoLocalPositionX(Object* o, float x);
  static void Motor_SetGoLocalRotation(Object* o, float x, float y, float z);
  static void Motor_SetGoLocalScale(Object* o, float x, float y, float z);
  static void Motor_GetUIPos(SceneObject* go, float& x, float& y);

  static void Motor_SetGoShaderParamFloat(SceneObject* go,
                                          const std::optional<std::string>& paramName,
                                          float paramValue);
  static void Motor_SetUIFxShaderParamFloat(CFX* ifx, const std::optional<std::string>& paramName,
                                            float paramValue, bool recursive);
  static void Motor_SetUIFxPosition(CFX* ifx, float x, float y, float z);  // NaN: stays
  static void Motor_SetUIFxVisible(CFX* ifx, bool bVisible);
  static bool Motor_GetUIFxVisible(CFX* ifx);
  static void Motor_SetRectPos(CFX* ifx, Vec2 sizeDelta, Vec2 anchoredPos);
  static void Motor_SetFxRefActive_Child(SceneObject* go, bool active);
  static void Motor_QGUIImageClear(Object* o);

  // The lights of a shader that all widgets share.
  static void Motor_ConstructVectors(int32_t maxNum);
  static void Motor_SetLotteryPointlightWithReset(SceneObject* go, int32_t index, float intensity,
                                                  float range, float offsetY);
  static void Motor_SetLotteryPointlight(SceneObject* go, int32_t index, float intensity,
                                         float range, float offsetY);

  static void Motor_QGUIClickGameObject(SceneObject* go);
  static void Motor_OpenURLResult(const std::string& url);
  static void SetQGUISoundEffectUnitSoundEnable(SceneObject* go, bool enable);
  static void EventBroadCast(int32_t eventType, float a);

  // --- Tweens (ui_manager_tweens.cpp) ---
  // Those that differ only in what they change are templates there, described under each name.

  static Ref<Tween> Motor_TweenKitMove(const Ref<SceneObject>& moveGo,
                                       const Ref<SceneObject>& targetGo, float duration,
                                       const Callback<void()>& callback, float delay,
                                       const Curve& curve, int32_t ease, int32_t loop,
                                       bool isAutoKill, bool isAutoPlay);
  static Ref<Tween> Motor_TweenKitMoveNoStartValue(Object* obj, Vec3 endValue, float duration,
                                                   int32_t ease, bool isAutoKill, bool isAutoPlay,
                                                   float delay);
  static Ref<Tween> Motor_TweenKitMoveNoStartValueWithCallBack(Object* obj, Vec3 endValue,
                                                               float duration,
                                                               const Callback<void()>& callback,
                                                               int32_t ease, bool isAutoKill,
                                                               bool isAutoPlay, float delay);
  static Ref<Tween> Motor_TweenKitSizeDeltaWithDelay(Object* obj, float width, float height,
                                                     float duration, float delay,
                                                     const Curve& curve, int32_t ease, int32_t loop,
                                                     bool isAutoKill, bool isAutoPlay);
  static Ref<Tween> Motor_TweenKitScale(const Ref<SceneObject>& go, float scale, float duration,
                                        const Callback<void()>& callback, float delay,
                                        const Curve& curve, int32_t ease, int32_t loop,
                                        bool isAutoKill, bool isAutoPlay);
  static Ref<Tween> Motor_TweenKitAnchorMoveX(Object* obj, float x, float duration, float delay,
                                              int32_t ease);
  static Ref<Tween> Motor_TweenKitAnchorMoveY(Object* obj, float y, float duration, float delay);
  static Ref<Tween> Motor_TweenKitAnchorMoveYLoop(Object* obj, float y, float duration,
                                                  int32_t loop, LoopKind loopType);
  static Ref<Tween> Motor_TweenKitPunchScale(Object* obj, Vec3 punch, float duration, int32_t count,
                                             float ratio);
  static Ref<Tween> Motor_TweenKitLocalRotWithDelay(Object* obj, Vec3 startValue, Vec3 endValue,
                                                    float duration, float delay,
                                                    RotateMode rotateMode, int32_t ease,
                                                    int32_t loop, bool isAutoKill, bool isAutoPlay);
  static Ref<Tween> Motor_TweenKitLocalRotLoop(Object* obj, Vec3 endValue, float duration,
                                               int32_t loop, LoopKind loopType);
  static Ref<Tween> Motor_TweenKitRotation(const Ref<SceneObject>& moveGo, Vec3 endValue,
                                           float duration, const Callback<void()>& callback,
                                           float delay, const Curve& curve, int32_t ease,
                                           int32_t loop, bool isAutoKill, bool isAutoPlay);
  static Ref<Tween> Motor_TweenKitAlpha(Object* obj, float startValue, float endValue,
                                        float duration, float delay);
  static Ref<Tween> Motor_TweenKitColor(Object* obj, Color startValue, Color endValue,
                                        float duration, const Curve& curve, int32_t ease,
                                        int32_t loop, bool isAutoKill, bool isAutoPlay);
  static Ref<Tween> Motor_TweenKitFade(Object* obj, float startValue, float endValue,
                                       float duration, const Curve& curve, int32_t ease,
                                       int32_t loop, LoopKind loopType, bool isAutoKill,
                                       bool isAutoPlay);
  static Ref<Tween> Motor_TweenKitFadeWithDelay(Object* obj, float startValue, float endValue,
                                                float duration, float delay, int32_t ease,
                                                int32_t loop, bool isAutoKill, bool isAutoPlay);
  static Ref<Tween> Motor_TweenKitFade_CanvasGroup(Object* obj, float endValue, float duration,
                                                   float delay, bool isAutoPlay);
  static Ref<Tween> Motor_DoFillAmountTween(Object* obj, float startValue, float endValue,
                                            float duration, float delay, const Curve& curve,
                                            int32_t ease, int32_t loop, bool isAutoKill,
                                            bool isAutoPlay);
  static Ref<Tween> Motor_TweenKitFill(const Ref<SceneObject>& graphicGo, float startValue,
                                       float endValue, float duration,
                                       const Callback<void()>& callback,
                                       const Callback<void()>& updateCallback, float delay,
                                       const Curve& curve, int32_t ease, int32_t loop,
                                       bool isAutoKill, bool isAutoPlay);
  static Ref<Tween> Motor_TweenKitText(Object* obj, const std::string& text, float duration);
  static Ref<Tween> Motor_TweenKitFloat(const Callback<void(float)>& setter, float from, float to,
                                        float duration, float delay);
  static Ref<Tween> Motor_TweenKitFloat2(const Callback<void(float)>& action, float startValue,
                                         float endValue, float duration, const Curve& curve,
                                         int32_t ease, int32_t loop, bool isAutoKill,
                                         bool isAutoPlay);
  static Ref<Tween> Motor_TweenKitFloat2WithDelay(const Callback<void(float)>& action,
                                                  float startValue, float endValue, float duration,
                                                  float delay, const Curve& curve, int32_t ease,
                                                  int32_t loop, bool isAutoKill, bool isAutoPlay);
  static Ref<Tween> Motor_TweenKitLieaner01(float delay, float duration, int32_t loops,
                                            const Callback<void(float)>& onUpdate,
                                            const Callback<void()>& onComplete);
  static Ref<Tween> Motor_DoAnimatorSpeedTween(const Ref<StateMachine>& ani, float startValue,
                                               float endValue, float duration, const Curve& curve,
                                               int32_t ease, int32_t loop, bool isAutoKill,
                                               bool isAutoPlay);
  static void Motor_SetAnimatorSpeed(const Ref<StateMachine>& ani, float speed);
  static Ref<Tween> Motor_TweenKitShakeCarmera(float duration, float strengthX, float strengthY,
                                               float strengthZ, int32_t vibrato, float randomness);
  static Ref<Sequence> Motor_CreateSequence(const Callback<void()>& onComplete);
  static void Motor_Append2Sequence(const Ref<Sequence>& seq, Tween* tween);
  static void Motor_Insert2Sequence(const Ref<Sequence>& seq, float atPosition, Tween* tween);
  static void Motor_InsertCallBack2Sequence(const Ref<Sequence>& seq, float atPosition,
                                            const Callback<void()>& callback);
  static void Motor_KillSequence(Sequence* seq, bool bComplete);
  static void Motor_KillTweener(Tween* obj, bool bComplete);

  // --- Moves along paths and curves (ui_manager_paths.cpp) ---

  static Ref<Tween> Motor_DoPathMoveWithDelay(Object* obj, Vec3 startValue,
                                              const std::vector<Vec3>& pathList, int32_t num,
                                              float duration, float delay, const Curve& curve,
                                              int32_t ease, int32_t loop, bool isAutoKill,
                                              bool isAutoPlay, PathKind pathType);
  static Ref<Tween> Motor_DoPathWorldMoveWithDelay(SceneObject* go, Vec3 startValue,
                                                   const std::vector<Vec3>& pathList, int32_t num,
                                                   float duration, float delay, const Curve& curve,
                                                   int32_t ease, int32_t loop, bool isAutoKill,
                                                   bool isAutoPlay, PathKind pathType);
  static Ref<Tween> Motor_TweenKitLocalMovePath(Object* obj, const std::vector<Vec3>& path,
                                                float duration, const Callback<void()>& onComplate,
                                                bool autoPlay);
  static Ref<Tween> Motor_TweenKitMoveWithCurve(const Ref<SceneObject>& moveGo,
                                                const Ref<SceneObject>& targetGo, float duration,
                                                const Callback<void()>& callback,
                                                bool useScaleCurve, float delay, const Curve& curve,
                                                int32_t ease, int32_t loop, bool isAutoKill,
                                                bool isAutoPlay, bool isReverse);
  static Ref<Tween> Motor_AddBezierTweener(SceneObject* go, Vec3 p0, Vec3 p1, Vec3 p2,
                                           float duration, bool autoPlay, const Curve& curve);
  static Ref<Tween> Motor_AddBezierTweenerByGo(const Ref<SceneObject>& root, SceneObject* source,
                                               const Ref<SceneObject>& target,
                                               float outsideIntensity, float duration,
                                               const Curve& curve);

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
  static void Motor_QGUIDestroyPlayModeUnLockFxTexture(const std::string& identifier,
                                                       RawImage* targetRawImage);
  static void Motor_QGUIClearWheelModelTexture(const std::string& identifier,
                                               RawImage* targetRawImage);
  static void Motor_QGUIDestroyWheelModelTexture(const std::string& identifier,
                                                 RawImage* targetRawImage);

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

  static void Motor_CreateMatchPlayerRenderTexture(Camera* cam, Image* targetImg, int32_t width,
                                                   int32_t height);
  static void Motor_ClearMatchPlayerRenderTexture(Camera* cam, Image* targetImg);
  static void Motor_CreateRandomTouziRenderTexture(SceneObject* camObj, RawImage* targetRawImage,
                                                   int32_t width, int32_t height);
  static void Motor_ClearRandomTouziRenderTexture(SceneObject* camObj, RawImage* targetRawImage);
  static void Motor_QGUICreateDiceModelTexture(RawImage* targetRawImage, SceneObject* CameraGo);
  static void Motor_QGUIClearDiceModelTexture(RawImage* targetRawImage, SceneObject* cameraGo);
  static void Motor_SetFogStatus(bool enable);
  // Both answer the point of the screen, seen by the camera of the canvas.
  static Vec3 ScreenToWorldPoint(Vec3 pos, SceneObject* billBoard);
  static Vec3 WorldToScreenPointInWheelCamera(Vec3 pos, SceneObject* billBoard);

  // --- Places of effects, small helpers (ui_manager_effects.cpp) ---

  static void Motor_SetFxMovePosition(SceneObject* go, Vec3 startPos, Vec3 endPos);
  static void Motor_SetFxLookAtPosition(SceneObject* go, Vec3 startPos, Vec3 endPos);
  static void Motor_SetFXRandomHitPosition(SceneObject* go, Vec3 targetPos);
  static void Motor_FxPlay(SceneObject* go);
  static void Motor_AddFXDelayActive(SceneObject* go, float delay);
  static void Motor_AddFXAlpha(SceneObject* go, int32_t syncCount);
  static void RefreshParentUIParticle(SceneObject* go);
  static void Motor_PlayCoinFlyEffect(int32_t coinNum, RectTransform* fromRect,
                                      RectTransform* targetRect, RectTransform* coinPrefab,
                                      const ScriptFunction& oneFinishCallback,
                                      const ScriptFunction& allFinishCallback, int32_t initialSize,
                                      int32_t flyStyle, float startDelay, float explodeOffset);
  static void Motor_ClearCoinFlyCoinPool();
  static float Motor_CalculateTextWidth(Label* text, const std::string& str);  // which it keeps
  static void Motor_RefreshLayoutGroupsImmediateAndRecursive(SceneObject* root);
  static void SceneSetRoundInfo(int32_t roundIndex);  // counted from 1
  static void StartPlayBillboard(float displayTime);
  static void SetEventSystemDragThreshold(int32_t threshold);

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
  void SpawnGameWindow(const WindowFinish& window, SceneObject* asset, bool instantiateSafeDelay);
  static Routine SpawnGameWindowDelayOneFrame(Ref<UIManager> self, WindowFinish window,
                                              Ref<SceneObject> asset);
  Ref<SceneObject> copyWindow(SceneObject* asset);
  void activateAndFinish(const WindowFinish& window, SceneObject* view,
                         const std::string& assetName);
  void DestroyOrCancelQGUIView(int32_t widgetId);
  void ResetAspectRatioFitterAnchorMax(SceneObject* view);
  void OnCompBindViewdFinish(int32_t id, SceneObject* view);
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

  // Copies of windows that were there already when they came, by id.
  std::multimap<int32_t, Ref<SceneObject>> surplusWindows_;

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
