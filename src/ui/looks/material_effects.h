// Effects on widgets that work through their materials: grey, soft masks, and materials that come
// from the content when they are needed.
#pragma once

#include "engine/canvas/mesh_modifier.h"
#include "engine/render/material.h"

namespace engine {
class Graphic;
class Image;
}  // namespace engine

namespace kvrn {

using namespace engine;

// Greys a widget whose material can do so. The material is shared: it greys what stands before its
// canvas, and the widget is moved there.
class UseNegativeGreyOpt final : public Component {
 public:
  static void describe(Class<UseNegativeGreyOpt>& c);
  static constexpr const char* supportShaderName = "Unlit/Q88 Transparent Colored New";

  bool IsSupportedMaterial() const;
  void SetGrey();
  void UnSetGrey();

  void onEnabled() override;
  void onDestroyed() override;

 private:
  void release();
  Ref<Material> greyed_;    // none while it isn't grey
  bool isWaiting_ = false;  // to be shown in grey
  // The material may go before, and copies of a grey one are as grey.
  bool isMoved_ = false;
  float depth_ = 0;  // before that
};

class SoftMaskable;

// Its picture is a mask with soft edges for everything below it that is drawn with a shader for
// that.
class UseSoftMaskOpt final : public Component {
 public:
  static void describe(Class<UseSoftMaskOpt>& c);
  static constexpr const char* supportShaderNames[] = {
      "UI/Default(SoftMask)", "Unlit/Q88 Transparent Colored New(SoftMask)",
      "Skelan/SkeletonGraphic(SoftMask)"};

  bool IsSupportedMaterial(const Material* material) const;

  void onEnabled() override;
  void onDisabled() override;
  void onLateUpdate() override;

 private:
  void AddSoftMaskableComponentsForChildren();
  void InitMaskData();
  Vec4 slicesInMask() const;

  Ref<Graphic> graphicMask;
  Ref<Texture> maskTexure;
  Vec4 spriteUV{0, 0, 1, 1};
  bool isSlice = false;
  Vec4 sliceBorder{0};  // left, bottom, right, top
  Vec4 maskSlicedPre{0.5f};
  std::vector<Ref<SoftMaskable>> mChildrenSoftMaskableSet;
  uint32_t seenTree_ = 0;  // the version of the canvas's tree at which they were looked for
};

// Draws a graphic below a soft mask with a copy of its material, which knows the mask.
class SoftMaskable final : public Component, public MaterialModifier {
 public:
  static void describe(Class<SoftMaskable>& c);

  Material* modifyMaterial(Material* base) override;
  Material* ModifiedMaterial() const { return mModifiedMaterial; }

  void onDestroyed() override { DestroyMaterial(); }

 private:
  void DestroyMaterial();

  Ref<UseSoftMaskOpt> mParentUseSoftMaskOpt;
  Ref<Material> mLastBaseMaterial, mModifiedMaterial;
};

// Shows its picture once the material has come, and gives that back when it is hidden.
class OnStartLoadMaterial final : public Component {
 public:
  static void describe(Class<OnStartLoadMaterial>& c);

  std::string m_MaterialPath;

  void onCreated() override;
  void onEnabled() override;
  void onDisabled() override;

 private:
  Ref<Image> m_Image;
  bool activeTag = false;  // the material has been asked for
};

}  // namespace kvrn
