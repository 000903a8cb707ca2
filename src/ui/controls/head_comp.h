// The picture of a player with all that belongs to it: frame, medal, badge, title.
#pragma once

#include <map>

#include "engine/object/callback.h"
#include "engine/scene/scene_object.h"

namespace engine {
class Canvas;
class Image;
class Material;
class Texture;
}  // namespace engine

namespace kvrn {

using namespace engine;

class RectClipSync;

// Brings what all players' heads are made of.
class HeadCompManager final : public Component {
 public:
  static void describe(Class<HeadCompManager>& c);

  static inline Ref<HeadCompManager> Inst;
  Ref<SceneObject> Template;
  Ref<Material> MaterialEmpty, MaterialPlayerHead;  // of heads that show nobody

  void onCreated() override { Inst = this; }
};

// Builds the template below its object. What each part shows, the scripts decide: they are asked
// part by part, and load it for this head's own owner.
class HeadComp final : public Component {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<HeadComp>& c);
  HeadComp();

  static inline bool ENABLE_CLEAN_UP = true;
  static inline bool ENABLE_CLEAN_UP_OWNERID = true;

  // --- Its parts ---
  // Those that the template lacks are none.
  Ref<Image> ImgHead, ImgHeadFrame, ImgMedal, ImgVip, Barrier, HighLight;
  Ref<SceneObject> OrnamentRootGo, MedalGo, VipGo, TitleGo, ScrollRootGo;
  Ref<SceneObject> HeadFrameFxPivot, WTAFXPoint, WTAOutFXPoint, DynamicHeadRoot;

  // --- What they show ---
  int32_t HeadImage = 0;
  std::string ImageUrl;
  int32_t MedalId = -1;
  int32_t VipLevel = 0, VipHideFlag = 0;
  int32_t HeadFrameId = 0, HeadFrameEffectId = 0, TitleId = 0;

  // --- Only noted for the scripts ---
  int32_t MedalLayerOffset = -1, VipLayerOffset = -1, TitleLayerOffset = -1;
  Value VisiableInMask = false;  // a truth value or a number
  Ref<engine::Canvas> Canvas;
  Callback<void(SceneObject*)> TitleLoadCallback;
  Callback<void(Texture*)> HeadImageLoadCallback;
  bool LoadinHeadTexFinish = false;

  Ref<RectClipSync> ClipSync;
  Value OwnerId;  // of the assets shown here, and of nothing else

  // --- Setting up ---
  // The assets of an earlier owner are given back.
  void SetOwnerId(const Value& wndOwnerId);
  void SetWndCanvas(engine::Canvas* canvas);
  void SetVisableInMask(const Value& mask);
  void SetRectClipSync(RectClipSync* clipSync);
  void InitComponent();

  // --- Setting what it shows ---
  void SetLoadCallback(const Callback<void()>& callback);
  void SetTitleLoadCallback(const Callback<void(SceneObject*)>& callback);
  void SetHeadImage(int32_t headImage, const std::string& imageUrl);
  void SetMedal(int32_t medalId);
  void SetVip(int32_t vipLevel, int32_t vipHideFlag);
  void SetHeadFrame(int32_t headFrameId);
  void SetHeadFrameEffect(int32_t headFrameEffectId);
  void SetTitleId(int32_t titleId);
  void SetMedalLayerOffset(int32_t offset);
  void SetVipLayerOffset(int32_t offset);
  void SetTitleLayerOffset(int32_t offset);

  // --- Having the scripts show it ---
  void UpdateHeadMedal();
  void UpdateHeadImage();
  void UpdateVip();
  void UpdateHeadFrame();
  void UpdateHeadFrameEffect();
  void UpdateTitleInfo();

  // --- Both ---
  void ReplaceHeadImage(int32_t headImage, const std::string& imageUrl);
  void ReplaceMedal(int32_t medalId);
  void ReplaceVip(int32_t vipLevel, int32_t vipHideFlag);
  void ReplaceHeadFrame(int32_t headFrameId);
  void ReplaceHeadFrameEffect(int32_t headFrameEffectId);
  void ReplaceTitleInfo(int32_t titleId);
  void ReplaceTitleInfo_Ex(int32_t titleId, const Callback<void(SceneObject*)>& callback);
  // Calls back once the scripts have told of every part that has something to load.
  void LoadWithCallback(int32_t medalId, int32_t headImage, const std::string& imageUrl,
                        int32_t vipLevel, int32_t vipHideFlag, int32_t headFrameId,
                        int32_t headFrameEffectId, int32_t titleId,
                        const Callback<void()>& loadSucc);
  void OneLoadSucc(int32_t part);

  void CompSetActive(bool active);
  void SetOrnamentRootActive(bool active);
  Image* GetImageHead();

  // --- Letting go ---
  // Gives back what is loaded for it, as a row does that goes back to its pool.
  void ResetResources();
  void CleanHeadMedal();
  // Gone at once for whoever asks IsMarkDestroy.
  void DestroySelf();
  bool IsMarkDestroy();

  void onReleased() override;

 private:
  enum Part : int32_t { Medal, Head, Frame, FrameEffect, Vip, Title };

  void layOut();
  void findParts();
  void updateAll();
  template <auto notification>
  void update(bool isOn);
  void CleanUpResources();
  void releaseAssets();
  void ClearFxHandler();

  Ref<SceneObject> view;
  std::map<int32_t, bool> loadState;
  Callback<void()> headLoadCallback;
  bool isMarkDestroy = false;
};

}  // namespace kvrn
