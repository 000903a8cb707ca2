#include "engine/animation/skeleton_data.h"

#include "engine/base/log.h"

namespace engine {

namespace {

constexpr float kShortestAnimation = 0.001f;  // seconds; anything below is a single pose

}  // namespace

const SkeletonAnimation* SkeletonData::animation(std::string_view name) const {
  auto found = std::ranges::find(animations, name, &SkeletonAnimation::name);
  return found == animations.end() ? nullptr : &*found;
}

Material* SkeletonData::primaryMaterial() const {
  return atlases.empty() ? nullptr : atlases[0].primaryMaterial.get();
}

void SkeletonData::onLoaded() {
  // Among the first `count` bones.
  auto find = [&](const std::string& bone, size_t count) {
    for (size_t i = 0; i < count; ++i) {
      if (bones[i].name == bone) return static_cast<int>(i);
    }
    log::error("The skeleton " + name() + " has no bone \"" + bone + "\" there", this);
    return -1;
  };
  for (size_t i = 0; i < bones.size(); ++i) {
    if (!bones[i].parent.empty()) bones[i].parentIndex = find(bones[i].parent, i);
  }
  std::erase_if(pictures, [&](SkeletonPicture& picture) {
    return (picture.boneIndex = find(picture.bone, bones.size())) < 0;
  });
  for (auto& animation : animations) {
    if (!(animation.duration >= kShortestAnimation)) animation.duration = 0;
    std::ranges::stable_sort(animation.events, {}, &SkeletonEvent::time);
    std::erase_if(animation.curves, [&](BoneCurve& curve) {
      return (curve.boneIndex = find(curve.bone, bones.size())) < 0;
    });
  }
}

namespace {

Enumeration values("BoneCurve.Value", {{"x", BoneCurve::Value::X},
                                       {"y", BoneCurve::Value::Y},
                                       {"rotation", BoneCurve::Value::Rotation},
                                       {"scaleX", BoneCurve::Value::ScaleX},
                                       {"scaleY", BoneCurve::Value::ScaleY}});

}  // namespace

void SkeletonBone::describe(Class<SkeletonBone>& c) {
  c.name("SkeletonBone");
  c.field<&SkeletonBone::name>();
  c.field<&SkeletonBone::parent>();
  c.field<&SkeletonBone::position>();
  c.field<&SkeletonBone::rotation>();
  c.field<&SkeletonBone::scale>();
}

void SkeletonPicture::describe(Class<SkeletonPicture>& c) {
  c.name("SkeletonPicture");
  c.field<&SkeletonPicture::bone>();
  c.field<&SkeletonPicture::skin>();
  c.field<&SkeletonPicture::position>();
  c.field<&SkeletonPicture::rotation>();
  c.field<&SkeletonPicture::size>();
  c.field<&SkeletonPicture::area>();
}

void SkeletonEvent::describe(Class<SkeletonEvent>& c) {
  c.name("SkeletonEvent");
  c.field<&SkeletonEvent::time>();
  c.field<&SkeletonEvent::name>();
}

void BoneCurve::describe(Class<BoneCurve>& c) {
  c.name("BoneCurve");
  c.field<&BoneCurve::bone>();
  c.field<&BoneCurve::value>();
  c.field<&BoneCurve::curve>();
}

void SkeletonAnimation::describe(Class<SkeletonAnimation>& c) {
  c.name("SkeletonAnimation");
  c.field<&SkeletonAnimation::name>();
  c.field<&SkeletonAnimation::duration>();
  c.field<&SkeletonAnimation::events>();
  c.field<&SkeletonAnimation::curves>();
}

void SkeletonAtlas::describe(Class<SkeletonAtlas>& c) {
  c.name("SkeletonAtlas");
  c.field<&SkeletonAtlas::primaryMaterial>();
}

void SkeletonData::describe(Class<SkeletonData>& c) {
  c.name("SkeletonData").base<Asset>();
  c.field<&SkeletonData::bones>();
  c.field<&SkeletonData::pictures>();
  c.field<&SkeletonData::animations>();
  c.field<&SkeletonData::events>();
  c.field<&SkeletonData::skins>();
  c.field<&SkeletonData::atlases>();
  c.property<&SkeletonData::primaryMaterial>();
}

}  // namespace engine
