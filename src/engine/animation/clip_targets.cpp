/*
 * Resolves a clip's curves to values of the objects below a root and writes numbers into them. The
 * constructor finds the object and component of each curve, and add turns the field's name into a
 * byte offset within a value. Neighbouring curves of one value share a target, so that it is read,
 * written and set as a whole. For a fade keepPose has to come first: pose then mixes the numbers
 * kept there with those of the curves.
 */
#include "engine/animation/clip_targets.h"

#include "engine/base/log.h"

namespace engine {

ClipTargets::ClipTargets(const Clip& clip, SceneObject& root)
    : clip_(&clip), curveCount_(clip.curves().size()) {
  for (size_t i = 0; i < curveCount_; ++i) {
    const ClipCurve& curve = clip.curves()[i];
    try {
      Transform* place = root.transform().find(curve.path);
      if (!place) throw std::invalid_argument("there is no object \"" + curve.path + "\"");
      const ClassInfo& kind = ClassInfo::find(curve.component);
      Object* object = &place->object();
      // A name that fits the object itself is taken as that; otherwise it has to be one of its
      // components.
      if (!object->isA(kind)) object = place->object().get(kind);
      if (!object) throw std::invalid_argument("there is no " + curve.component);
      add(static_cast<int>(i), *object, curve.field);
    } catch (const std::exception& error) {
      // This makes isUpToDate false for good, so the next start of the clip searches again and
      // finds what has been added since.
      isComplete_ = false;
      if (std::exchange(curve.isMissed, true)) continue;
      log::warning("The clip " + clip.name() + " can't drive \"" + curve.field + "\" of \"" +
                       curve.path + "\" below " + root.name() + ": " + error.what(),
                   root);
    }
  }
}

void ClipTargets::add(int curve, Object& object, std::string_view path) {
  const bool isAngles = path.starts_with("localEuler") || path.starts_with("euler");
  const AnimatedValue value(object, path);
  const Turn turn = isAngles                           ? Turn::Angles
                    : &value.type() == &typeOf<Quat>() ? Turn::Rotation
                                                       : Turn::None;

  // The way to a part of it.
  const TypeInfo* type = &value.type();
  ptrdiff_t offset = 0;
  // Each round goes one field deeper and adds its offset, so a nested part ends as one distance
  // from the beginning of the value. With nothing left of the path the value itself has to be the
  // number.
  while (!path.empty()) {
    const std::string_view part = path.substr(0, path.find('.'));
    const FieldInfo* inner =
        type->kind == TypeKind::Struct ? type->described().field(part) : nullptr;
    if (!inner || inner->isProperty() || inner->isStatic) {
      throw std::invalid_argument("it has no part \"" + std::string(part) + "\"");
    }
    offset += inner->offset;
    type = inner->type;
    // The extra 1 skips the dot. The last part has none, hence the minimum: for "x" it is 1, not
    // 2.
    path.remove_prefix(std::min(part.size() + 1, path.size()));
  }
  if (!isNumber(*type)) throw std::invalid_argument("it is no number");

  const int end = static_cast<int>(channels_.size()) + 1;
  // Only the last target is compared, so curves of one value share it when they follow each other.
  // A rotation needs this to be normalized once, with all its parts.
  if (targets_.empty() || !targets_.back().value.isSame(value)) {
    targets_.push_back({value, turn, end - 1, end});
  }
  channels_.push_back({curve, static_cast<int>(offset), type});
  Target& target = targets_.back();
  target.end = end;
  // Three floats fill a value of 12 bytes, so it is whole; two cover 8, and the rest must be read
  // before writing.
  target.isWhole = (end - target.begin) * type->size == value.type().size;
}

bool ClipTargets::isUpToDate() const {
  return isComplete_ && clip_ && clip_->curves().size() == curveCount_ &&
         std::ranges::all_of(targets_, [](const Target& target) { return target.value.object(); });
}

void ClipTargets::keepPose() {
  alignas(16) std::byte buffer[AnimatedValue::kLargest];
  for (const Target& target : targets_) {
    if (!target.value.object()) continue;
    void* value = target.value.place();
    // A value without a place in memory is read through its getter into the buffer.
    if (!value) target.value.get(value = buffer);
    for (int i = target.begin; i < target.end; ++i) {
      Channel& channel = channels_[i];
      channel.kept = readNumber(*channel.type, static_cast<std::byte*>(value) + channel.offset);
    }
  }
}

void ClipTargets::pose(float time, float share) {
  const Clip* clip = clip_;
  if (!clip) return;
  for (Target& target : targets_) {
    if (!target.value.object() || target.isGivenUp) continue;
    try {
      write(*clip, target, time, share);
    } catch (...) {
      log::currentException(target.value.object());
      // It stays so as long as these targets live, which keeps a failing one from filling the log
      // each frame.
      target.isGivenUp = true;
    }
  }
}

// What a channel of the kept pose is, told so that the way to the pose at that time is the short
// one.
float ClipTargets::kept(const Clip& clip, const Target& target, const Channel& channel,
                        float time) const {
  auto now = [&](const Channel& channel) {
    return clip.curves()[channel.curve].curve.evaluate(time);
  };
  if (target.turn == Turn::Angles) {
    // Whole turns are added to the kept angle. From 350 to 10 the difference of -340 rounds to one
    // turn back, so it starts at -10 and goes 20 degrees instead of 340.
    return channel.kept + 360 * std::round((now(channel) - channel.kept) / 360);
  }
  // A rotation and its negative are the same.
  float dot = 0;
  if (target.turn == Turn::Rotation) {
    for (int i = target.begin; i < target.end; ++i) dot += channels_[i].kept * now(channels_[i]);
  }
  // All channels of the target get the same sign, since each computes the same sum.
  return dot < 0 ? -channel.kept : channel.kept;
}

void ClipTargets::write(const Clip& clip, const Target& target, float time, float share) {
  alignas(16) std::byte buffer[AnimatedValue::kLargest];
  void* const place = target.value.place();
  void* const value = place ? place : buffer;
  // The setter takes the whole value, so the parts that no curve drives must hold what they had.
  if (!place && !target.isWhole) target.value.get(value);

  for (int i = target.begin; i < target.end; ++i) {
    const Channel& channel = channels_[i];
    float number = clip.curves()[channel.curve].curve.evaluate(time);
    if (share < 1) number = glm::mix(kept(clip, target, channel, time), number, share);
    storeNumber(*channel.type, static_cast<std::byte*>(value) + channel.offset, number);
  }
  if (target.turn == Turn::Rotation) {
    auto& rotation = *static_cast<Quat*>(value);
    // The parts are evaluated and mixed one by one, which doesn't keep the length at 1.
    rotation = glm::normalize(rotation);
  }
  // Set once after the last channel, so the setter never sees a half-written value.
  if (!place) target.value.set(value);
}

}  // namespace engine
