/*
 * Turns skeleton data whose parts refer to bones by name into data that refers to them by index.
 * onLoaded() has to run before a skeleton uses the data: it resolves the names, drops pictures and
 * curves whose bone is missing, and puts events in the order of time. The indices are not among
 * the described fields, as they follow from the names.
 */
#include "engine/animation/skeleton_data.h"

#include "engine/base/log.h"

namespace engine {

namespace {

constexpr float kShortestAnimation = 0.001f;  // seconds; anything below is a single pose

}  // namespace

// Gives the first one of that name. The pointer goes into `animations`, so it holds only until
// that list changes.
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
      // Of bones with the same name, the first one is taken.
      if (bones[i].name == bone) return static_cast<int>(i);
    }
    log::error("The skeleton " + name() + " has no bone \"" + bone + "\" there", this);
    return -1;
  };
  // For bone i only bones 0 to i - 1 are searched, so parentIndex stays below i and no bone can be
  // its own ancestor. One that names itself or a later bone is logged and becomes a root with -1.
  for (size_t i = 0; i < bones.size(); ++i) {
    if (!bones[i].parent.empty()) bones[i].parentIndex = find(bones[i].parent, i);
  }
  // The test stores the index as well, so each picture that stays has one that Skeleton::corners()
  // can use without a check.
  std::erase_if(pictures, [&](SkeletonPicture& picture) {
    return (picture.boneIndex = find(picture.bone, bones.size())) < 0;
  });
  for (auto& animation : animations) {
    // The negated test also catches NaN. A duration of 0.0005 becomes 0, while 0.001 stays.
    if (!(animation.duration >= kShortestAnimation)) animation.duration = 0;
    // Stable, so that events at the same time are told in the order in which the data lists them.
    std::ranges::stable_sort(animation.events, {}, &SkeletonEvent::time);
    std::erase_if(animation.curves, [&](BoneCurve& curve) {
      return (curve.boneIndex = find(curve.bone, bones.size())) < 0;
    });
  }
}

static const Enumeration values("BoneCurve.Value", {{"x", BoneCurve::Value::X},
                                                    {"y", BoneCurve::Value::Y},
                                                    {"rotation", BoneCurve::Value::Rotation},
                                                    {"scaleX", BoneCurve::Value::ScaleX},
                                                    {"scaleY", BoneCurve::Value::ScaleY}});

void SkeletonBone::describe(Class<SkeletonBone>& c) {
  c.name("SkeletonBone");
  c.fields<&SkeletonBone::name, &SkeletonBone::parent, &SkeletonBone::position,
           &SkeletonBone::rotation, &SkeletonBone::scale>();
}

void SkeletonPicture::describe(Class<SkeletonPicture>& c) {
  c.name("SkeletonPicture");
  c.fields<&SkeletonPicture::bone, &SkeletonPicture::skin, &SkeletonPicture::position,
           &SkeletonPicture::rotation, &SkeletonPicture::size, &SkeletonPicture::area>();
}

void SkeletonEvent::describe(Class<SkeletonEvent>& c) {
  c.name("SkeletonEvent");
  c.fields<&SkeletonEvent::time, &SkeletonEvent::name>();
}

void BoneCurve::describe(Class<BoneCurve>& c) {
  c.name("BoneCurve");
  c.fields<&BoneCurve::bone, &BoneCurve::value, &BoneCurve::curve>();
}

void SkeletonAnimation::describe(Class<SkeletonAnimation>& c) {
  c.name("SkeletonAnimation");
  c.fields<&SkeletonAnimation::name, &SkeletonAnimation::duration, &SkeletonAnimation::events,
           &SkeletonAnimation::curves>();
}

void SkeletonAtlas::describe(Class<SkeletonAtlas>& c) {
  c.name("SkeletonAtlas");
  c.field<&SkeletonAtlas::primaryMaterial>();
}

void SkeletonData::describe(Class<SkeletonData>& c) {
  c.name("SkeletonData").base<Asset>();
  c.fields<&SkeletonData::bones, &SkeletonData::pictures, &SkeletonData::animations,
           &SkeletonData::events, &SkeletonData::skins, &SkeletonData::atlases>();
  c.property<&SkeletonData::primaryMaterial>();
}

}  // namespace engine
