// Heads that spin until one is left, and heads that are animated.
#pragma once

#include <map>

#include "engine/object/callback.h"
#include "engine/scene/scene_object.h"

namespace engine {
class CanvasSkeleton;
class FadeGroup;
class Image;
class Material;
class StateMachine;
class Texture;
}  // namespace engine

namespace kvrn {

using namespace engine;

// A strip of clear and blurred heads that a state machine spins. Each picture has a material of its
// own, which takes over the values of those that the scripts bring.
class ZoloHeadScrollCtrl final : public Component {
 public:
  static void describe(Class<ZoloHeadScrollCtrl>& c);

  Ref<Image> QuickenInitImage;  // at the start
  std::vector<Ref<Image>> ClearImageList, BlurImageList;
  Ref<Image> SlowFininalImage;  // on which it stops
  Ref<StateMachine> AniCtrl;
  Ref<Material> EmptyMaterial, TemplMaterial;
  Callback<void()> StopTexFinish;

  int32_t GetClearImageCount() { return static_cast<int32_t>(ClearImageList.size()); }
  int32_t GetBlurImageCount() { return static_cast<int32_t>(BlurImageList.size()); }

  void SetClearImageMaterial(Material* mat, bool openAlphaTexMask);
  void SetBlurImageMaterial(Material* mat, bool openAlphaTexMask);
  void SetQuickenInitMaterial(Material* mat, bool openAlphaTexMask);
  void SetImageListMaterials(const std::vector<Ref<Image>>& images, Material* mat,
                             bool openAlphaTexMask);
  Material* SetImageMaterial(Image* image, Material* mat, bool openAlphaTexMask);
  void ResetImageToEmpty(Image* image);
  void ResetAllImageToEmpty(const std::vector<Ref<Image>>& images);
  void ResetAllImages();

  bool IsScrolling();
  void StartQuickAni(const std::string& strParams);
  void StopScroll();
  void SetStopTexture(Texture* stopTex, bool openAlphaTexMask);
  void SetAnimatorParam(const std::string& paramName, bool value);
  void InvokeStopTexFinishAction() { StopTexFinish(); }
  SceneObject* GetAnimatorGameObject();

  void onCreated() override { StopScroll(); }
  void onDestroyed() override;

 private:
  std::map<ObjectId, Ref<Material>> mImageMatInsDic;
};

// Fades an animated head, whose picture doesn't follow fade groups, with the panels around it.
class AutoChangeDynamicHeadAlpha final : public Component {
 public:
  static void describe(Class<AutoChangeDynamicHeadAlpha>& c);

  float HideParam = 0.5f;  // of the alpha, as long as the panels aren't fully there

  void onCreated() override;
  void onStarted() override { onParentChanged(); }
  void onParentChanged() override;
  void onUpdate() override;

 private:
  Ref<CanvasSkeleton> _skeletonGraphic;
  std::vector<Ref<FadeGroup>> _canvasGroups;
};

}  // namespace kvrn
