// Flat figures made of bones, with pictures on them and animations that move them.
#pragma once

#include "engine/base/curve.h"
#include "engine/object/asset.h"
#include "engine/render/material.h"

namespace engine {

struct SkeletonBone {
  static void describe(Class<SkeletonBone>& c);

  std::string name;
  std::string parent;  // one before it in the list; "" for none
  Vec2 position{0};    // below the parent, like all that follows
  float rotation = 0;  // degrees
  Vec2 scale{1};

  int parentIndex = -1;
};

struct SkeletonPicture {
  static void describe(Class<SkeletonPicture>& c);

  std::string bone;
  std::string skin;  // "" is seen with every skin
  Vec2 position{0};  // of its middle
  float rotation = 0;
  Vec2 size{1};
  Rect area{0, 0, 1, 1};  // in the texture, 0..1

  int boneIndex = 0;
};

struct SkeletonEvent {
  static void describe(Class<SkeletonEvent>& c);

  float time = 0;
  std::string name;
};

// What a curve says takes the place of the bone's own value.
struct BoneCurve {
  enum class Value { X, Y, Rotation, ScaleX, ScaleY };
  static void describe(Class<BoneCurve>& c);

  std::string bone;
  Value value = Value::Rotation;
  Curve curve;

  int boneIndex = 0;
};

struct SkeletonAnimation {
  static void describe(Class<SkeletonAnimation>& c);

  std::string name;
  float duration = 0;  // seconds
  std::vector<SkeletonEvent> events;
  std::vector<BoneCurve> curves;
};

struct SkeletonAtlas {
  static void describe(Class<SkeletonAtlas>& c);

  Ref<Material> primaryMaterial;
};

class SkeletonData final : public Asset {
 public:
  static void describe(Class<SkeletonData>& c);

  std::vector<SkeletonBone> bones;
  std::vector<SkeletonPicture> pictures;  // the later one in front
  std::vector<SkeletonAnimation> animations;
  std::vector<std::string> events, skins;
  std::vector<SkeletonAtlas> atlases;

  // None when there is no such animation.
  const SkeletonAnimation* animation(std::string_view name) const;
  // Of the first atlas.
  Material* primaryMaterial() const;

  // Finds the bones by their names; who makes the data in code calls it himself.
  void onLoaded() override;
};

}  // namespace engine
