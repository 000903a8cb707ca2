// The root of every 3-D object that the game shows by itself: cards, players' figures, prizes.
#pragma once

#include <unordered_map>

#include "core/time/waitables.h"
#include "engine/scene/scene_object.h"

namespace engine {
class ClipPlayer;
class ClipState;
class Material;
class Renderer;
class SkinnedMeshRenderer;
class Texture;
}  // namespace engine

namespace kvrn {

class IFX;

// What a render object is made as.
enum class EnumROType : int32_t {
  eCard,
  eCardAction,
  eChangeColorModel,
  eGameHallMode,
  ePlayerModel,
  eLuckWheel,
  eTreasureBox,
  eCalcScore,
  eEarthFx,
  eEffect3D,
  eTrapModel,
  eColourReboundModel,
  eCustomModel,
  eTornado,
  eBlackHole,
};

// A kind whose objects are copies of a template. Made known by a static object beside its class:
//   static const bool known = RenderObjectKind::add({{EnumROType::eCard,
//                                                     &classOf<CCardRenderObject>}});
struct RenderObjectKind {
  EnumROType type;                  // scripts may use a number that has no name
  const ClassInfo& (*component)();  // on the template's root: a render object
  // What the template is loaded from, with the textures of cards; others set it themselves.
  const char* path = nullptr;
  Ref<SceneObject>* source = new Ref<SceneObject>;  // the template; none until it is loaded
  bool isPooled = true;

  static bool add(std::initializer_list<RenderObjectKind> kinds);
  static const RenderObjectKind* find(EnumROType type);
  static const std::vector<RenderObjectKind>& all();
};

// Holds one loaded model and the effects on it.
class CRenderObject : public Component {
 public:
  static void describe(Class<CRenderObject>& c);

  // Cards and their effects come from their pool, without parent and name. All others are empty,
  // and wait below CClientObjectRoot when no parent is given. None while its template isn't loaded.
  static CRenderObject* CreateRenderObject(EnumROType type, SceneObject* parent,
                                           const std::string& name, const Value& batch);
  static bool IsROTypeValid(EnumROType type);

  // Templates, set by those who load them.
  static inline Ref<SceneObject> CCardROResourceNew, CCardActionROResourceNew;
  static inline Ref<SceneObject> AssetTornado, AssetBlackHole;
  // The same to wait for; they are always ready.
  static WaitForResourceLoad* CRenderObjectResource();  // of the empty ones
  static WaitForResourceLoad* CCardROResource();
  static WaitForResourceLoad* CCardActionROResource();

  // Effects, model and object go back to where they came from.
  virtual void Destroy();

  // --- The model (render_object_model.cpp) ---
  // The latest request wins. Nobody gives the asset back but its owner, a text without one.
  void LoadMain(const std::optional<std::string>& path, const Value& owner);
  void UnloadMainAndChildren();
  SceneObject* MainObject() { return m_MainObject; }
  void setMainObject(SceneObject* object) { m_MainObject = object; }

  using RenderObjectLoadAction = Callback<void(CRenderObject*)>;
  RenderObjectLoadAction onMainLoaded;  // in every load
  // Once, after the load that is under way; at once when there is none.
  void AddLoadAllFinishedListener(const RenderObjectLoadAction& action);
  void AddLoadMatFinishedListener(const RenderObjectLoadAction& action);

  Ref<SceneObject> m_LocalTransform;  // holds the model; not of cards
  Ref<SceneObject> m_MainObject;      // the model
  std::vector<Ref<Renderer>> m_Renderers;
  std::string FxSuffix;         // the scripts' own
  uint32_t EngineObjectId = 0;  // the object of the game that it draws

  // --- Its clips (render_object_clips.cpp) ---
  // Names count in lower case; of several with ";" between them, the first that exists is played.
  void InitAnimation(SceneObject* go, const std::string& path);
  // A start time below 0 is the clip's end. `ignoreSame` lets a clip that plays like that go on.
  void DoAni(const std::optional<std::string>& InAni, bool loop, float fadeTime, float startTime,
             float speed, bool ignoreSame, int32_t layer);
  void StopAni();
  bool IsAniExist(const std::string& ani);                           // letter case counts
  float GetAniFrameTime(const std::optional<std::string>& aniName);  // its length in seconds
  float GetCurAniTime();
  float GetCurAniPlayedTime();
  std::string GetCurAniName() { return m_CurAni ? m_CurAni->aniName : ""; }
  void SetCurAniName(const std::string& name);  // once a clip has been played
  static constexpr float DEFAULT_FADE_TIME = 0.15f;

  struct AniPlayInfo {
    static void describe(Class<AniPlayInfo>& c);
    std::string aniName;
  };
  // For the scripts to note how they want a clip to play.
  struct AniParams {
    static void describe(Class<AniParams>& c);
    AniParams() = default;
    AniParams(const std::string& InAni, bool loop, float fadeTime, float startTime, float endTime,
              float speed, bool ignoreSame);

    std::string InAni;
    bool loop = false;
    float fadeTime = 0, startTime = 0, endTime = 0, speed = 0;
    bool ignoreSame = false;
    double reqPlayTimeStamp = 0;  // seconds of process time
  };

  // --- Places ---
  // A node of the model by name, or one of "Center", "head", "weapon01" and "weapon02"; its own
  // place when there is none.
  Transform* GetSlotTransform(const std::optional<std::string>& slot);
  Vec3 GetSlotPosition(const std::optional<std::string>& slot);  // in the world
  Quat GetSlotRotation(const std::optional<std::string>& slot);
  Vec3 GetAniRootPosition();  // below its parent
  void ClearLocalTransform();
  void LocalTranslate(float x, float y, float z);
  void SetPosition(float x, float y, float z) { transform().setLocalPosition({x, y, z}); }
  void SetScale(float x, float y, float z) { transform().setLocalScale({x, y, z}); }
  // With its placement reset, and kept.
  void setParent(SceneObject* parent);
  void SetParentOnly(SceneObject* parent);
  Vec3 GetScreenPos();  // zero without a main camera

  // --- What is seen ---
  bool Visible() { return m_visible; }  // of renderers and effects
  void setVisible(bool visible);
  bool IsVisible();
  void SetNeedRender(bool b);
  int32_t Layer() const { return m_Layer; }  // of itself and all below
  void setLayer(int32_t layer);

  // --- Effects on it ---
  void RefFX(IFX* fx);  // goes with the object from now on
  void UnRefFX(IFX* fx);
  bool IsFXExists(uint32_t fxId);
  void RemoveFX(IFX* key);  // and ends it
  void RemoveFXById(uint32_t fxId);
  void DestroyAllFX();
  void SetShadowType(bool bShow, const std::string& fxPath);

  // --- Materials of the model's skin (render_object_materials.cpp) ---
  void SetMaterialTexture(const std::string& materialPath);
  void SetMaterialTextureBySmrsName(const std::string& materialPath, const std::string& smrsName);
  // A copy of the material with other textures. `repeatAndOffset` places the decal.
  void SetMaterialTextureWithDecal(const std::string& materialPath,
                                   const std::string& mainTexturePath,
                                   const std::optional<std::string>& secTexturePath,
                                   const std::string& decalCol, float power, Vec4 repeatAndOffset);

 private:
  static void describeMaterials(Class<CRenderObject>& c);
  static void describeModel(Class<CRenderObject>& c);
  static void describeClips(Class<CRenderObject>& c);

  bool IsAllFinished() { return m_Finished && m_MainObject; }
  void showMain(const Ref<SceneObject>& asset);
  void dropMain();
  void findBones();
  void addRenderers();
  void showParts();
  void tellAllFinished();
  bool isHeld(const IFX* fx) const;
  std::string GetValidAniName(const std::optional<std::string>& names);
  ClipState* clipState(const std::string& name);

  SceneObject* findSkin(const std::string& part, const char* operation,
                        std::vector<Ref<SkinnedMeshRenderer>>& skin);

  Value _owner = "CRenderObject";
  bool m_visible = true;
  int32_t m_Layer = 0;
  std::string m_Path;     // of the latest request
  uint32_t request_ = 0;  // its number; everything that ends it raises it
  bool m_Finished = false;
  std::vector<RenderObjectLoadAction> m_onAllLoadFinished, m_OnMatLoadFinished;
  Ref<ClipPlayer> m_Animation;
  std::optional<AniPlayInfo> m_CurAni;  // since the first clip; also with the next model
  std::unordered_map<std::string, Ref<Transform>> m_TransformDict;
  std::unordered_map<std::string, std::string> m_SlotAlias;
  std::vector<Ref<IFX>> m_FXTable;
  Ref<IFX> m_ShadowFX;
};

}  // namespace kvrn
