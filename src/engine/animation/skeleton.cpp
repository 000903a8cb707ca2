/*
 * Holds the present pose of a figure and turns it into the textured corners of its pictures. The
 * setup pose or an animation fills `bones`; corners() chains these local placements from parent to
 * child and lays each picture on its bone, anew at each call. The bones must match those of the
 * data in number and order, since both are read by the same index.
 */
#include "engine/animation/skeleton.h"

namespace engine {

namespace {

// Scales, then turns, then moves.
glm::mat3 placeOf(Vec2 position, float rotation, Vec2 scale) {
  const float turn = glm::radians(rotation), c = std::cos(turn), s = std::sin(turn);
  // The three vectors are columns. With a scale of (2, 1) and a turn of 90 degrees, the point (1,
  // 0) lands at (0, 2) from the position.
  return {Vec3(c, s, 0) * scale.x, Vec3(-s, c, 0) * scale.y, Vec3(position, 1)};
}

}  // namespace

Skeleton::Skeleton(SkeletonData* data) : data_(data) { setToSetupPose(); }

void Skeleton::setSkin(const std::string& name) {
  // Checked before skin_ changes, so a throw leaves the old skin. Without data, any name is taken.
  if (!name.empty() && data_ && !std::ranges::count(data_->skins, name)) {
    throw std::invalid_argument("the skeleton has no skin \"" + name + "\"");
  }
  skin_ = name;
}

void Skeleton::setToSetupPose() {
  bones.clear();
  if (!data_) return;
  for (auto& bone : data_->bones) bones.push_back({bone.position, bone.rotation, bone.scale});
}

// Only values that have a curve are replaced; the others keep what they had before, which need not
// be the setup pose.
void Skeleton::pose(const SkeletonAnimation& animation, float time) {
  for (auto& curve : animation.curves) {
    BonePose& bone = bones.at(curve.boneIndex);
    // In the order of BoneCurve::Value, which serves as the index.
    float* const values[] = {&bone.position.x, &bone.position.y, &bone.rotation, &bone.scale.x,
                             &bone.scale.y};
    const auto value = static_cast<size_t>(curve.value);
    if (value < std::size(values)) *values[value] = curve.curve.evaluate(time);
  }
}

const std::vector<Skeleton::Corner>& Skeleton::corners() {
  corners_.clear();
  if (!data_) return corners_;
  const glm::mat3 whole = placeOf(Vec2(0), 0, {scaleX, scaleY});
  places_.resize(bones.size());
  // One pass is enough because a parent stands before its children: SkeletonData::onLoaded() looks
  // for it only among the earlier bones.
  for (size_t i = 0; i < bones.size(); ++i) {
    const int parent = data_->bones[i].parentIndex;
    places_[i] = (parent < 0 ? whole : places_[parent]) *
                 placeOf(bones[i].position, bones[i].rotation, bones[i].scale);
  }
  for (auto& picture : data_->pictures) {
    if (!picture.skin.empty() && picture.skin != skin_) continue;
    const glm::mat3 place =
        places_[picture.boneIndex] * placeOf(picture.position, picture.rotation, picture.size);
    // Negative after an odd number of flips. The second and the fourth corner then change places:
    // (0,0), (1,0), (1,1), (0,1) instead of (0,0), (0,1), (1,1), (1,0).
    const bool isMirrored = glm::determinant(glm::mat2(place)) < 0;
    const Vec2 second = isMirrored ? Vec2(1, 0) : Vec2(0, 1);
    for (Vec2 corner : {Vec2(0, 0), second, Vec2(1, 1), 1.f - second}) {
      const Rect& area = picture.area;
      corners_.push_back({Vec2(place * Vec3(corner - 0.5f, 1)),
                          {area.x + corner.x * area.width, area.y + corner.y * area.height}});
    }
  }
  return corners_;
}

void Skeleton::describe(Class<Skeleton>& c) {
  c.name("Skeleton").base<Object>();
  c.property<&Skeleton::data>();
  c.fields<&Skeleton::scaleX, &Skeleton::scaleY>();
  c.property<&Skeleton::skin, &Skeleton::setSkin>();
  c.method<&Skeleton::setToSetupPose>();
}

}  // namespace engine
