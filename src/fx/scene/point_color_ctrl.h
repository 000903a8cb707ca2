// Colours the points of a map, which is one image, and lets them unlock.
#pragma once

#include "engine/base/color.h"
#include "engine/scene/scene_object.h"

namespace engine {
class Image;
class Material;
}  // namespace engine

namespace kvrn {

using namespace engine;

class PointColorCtrl final : public Component {
 public:
  static void describe(Class<PointColorCtrl>& c);

  static constexpr int32_t kMaxColorArrayCount = 32;
  static constexpr float kUnlocked = 1.1f;

  // A part of the way on which a point unlocks, in the units of the material.
  struct PointColorItemRect {
    static void describe(Class<PointColorItemRect>& c);
    float MinX = 0, MaxX = 0;
  };
  // The whole way of one point: part after part.
  struct PointColorItemRectList {
    static void describe(Class<PointColorItemRectList>& c);
    int32_t Idx = -1;  // of the point
    std::vector<PointColorItemRect> ItemRectList;
    int32_t mAreaRangeIdx = 0;
    float mUnlockProgress = 0;
  };

  Ref<Image> _attachImage;  // the one beside it, unless set
  Ref<Material> mMat;
  // By point.
  std::vector<Color> mColorList = std::vector(kMaxColorArrayCount, kWhite);
  std::vector<float> mUnlockUProgressList = std::vector(kMaxColorArrayCount, kUnlocked);
  std::vector<PointColorItemRectList> ItemRectList;

  int32_t UnlockIdx = -1;  // the point that unlocks, or did last
  bool IsUnlocking = false;
  float UnlockAniSpeed = 0.5f;
  PointColorItemRectList CrtUnlockItemRect;
  Callback<void(int32_t)> OnFinishPlayUnlockAni;  // gets the point

  void InitArrays();
  // A wrong index changes nothing.
  void SetColorIndex(int32_t idx, Color color, bool immediatelyUpdateMat);
  void SetUnlockProgressAtIndex(int32_t idx, float value, bool immediatelyUpdateMat);
  // Send the lists to the material.
  void UpdateColorArray();
  void UpdateUnlockProgressArray();
  // In place of one that runs. Nothing for a point without a way.
  void StartPlayUnlockAni(int32_t idx, float unlockSpeed,
                          const Callback<void(int32_t)>& onFinishPlayUnlockAni);
  void InvokeOnFinishAction();

  void onCreated() override;
  void onUpdate() override;

 private:
  void enterPart(int32_t part);
};

}  // namespace kvrn
