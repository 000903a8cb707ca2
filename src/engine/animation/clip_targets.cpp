#include "engine/animation/clip_targets.h"

#include "engine/base/log.h"

namespace engine {

namespace {

constexpr size_t kLargestValue = 64;

void storeNumber(const TypeInfo& type, void* place, float number) {
  switch (type.kind) {
    case TypeKind::Float:
      *static_cast<float*>(place) = number;
      return;
    case TypeKind::Bool:
      *static_cast<bool*>(place) = number >= 0.5f;
      return;
    case TypeKind::Double:
      *static_cast<double*>(place) = number;
      return;
    default:
      fromValue(type, place, std::llround(number));
  }
}

bool isNumber(const TypeInfo& type) {
  return (type.kind >= TypeKind::Bool && type.kind <= TypeKind::Double) ||
         type.kind == TypeKind::Enum;
}

// Hands a property's accessors a value in its place, without any detour.
class PropertyCall final : public Call {
 public:
  PropertyCall(const TypeInfo& type, void* value) : type_(type), value_(value) {}

  int count() const override { return 1; }
  bool isNone(int) override { return false; }
  bool boolean(int) override { return *static_cast<bool*>(value_); }
  int64_t integer(int) override { return toValue(type_, value_).integer(); }
  double number(int) override {
    if (type_.kind == TypeKind::Float) return *static_cast<float*>(value_);
    return toValue(type_, value_).number();
  }
  std::string_view text(int) override { return {}; }
  Object* object(int, const ClassInfo&) override { return nullptr; }
  void read(int, const TypeInfo& type, void* place) override {
    if (&type != &type_) throw WrongValue("the property is written as another type than read");
    type.assign(place, value_);
  }

  void putNone() override {}
  void put(bool value) override { fromValue(type_, value_, value); }
  void put(int64_t value) override { fromValue(type_, value_, value); }
  void put(double value) override { storeNumber(type_, value_, static_cast<float>(value)); }
  void put(std::string_view) override {}
  void put(Object*) override {}
  void write(const TypeInfo& type, const void* place) override { type.assign(value_, place); }

 private:
  const TypeInfo& type_;
  void* value_;
};

void get(const FieldInfo& field, Object& object, void* value) {
  PropertyCall call(*field.type, value);
  (*field.get)(&object, call);
}

// Turns a kept angle by whole turns, so that the way to the new one is the short one.
float nearestAngle(float kept, float angle) {
  return kept + 360 * std::round((angle - kept) / 360);
}

bool holdsAngles(const FieldInfo& field) {
  return field.name == "localEuler" || field.name == "euler";
}

}  // namespace

ClipTargets::ClipTargets(const Clip& clip, SceneObject& root)
    : clip_(&clip), curveCount_(clip.curves().size()) {
  for (size_t i = 0; i < curveCount_; ++i) {
    const ClipCurve& curve = clip.curves()[i];
    try {
      Transform* place = root.transform().find(curve.path);
      if (!place) throw std::invalid_argument("there is no object \"" + curve.path + "\"");
      const ClassInfo& kind = ClassInfo::find(curve.component);
      Object* object = &place->object();
      if (!object->isA(kind)) object = place->object().get(kind);
      if (!object) throw std::invalid_argument("there is no " + curve.component);
      add(static_cast<int>(i), *object, curve.field);
    } catch (const std::exception& error) {
      isComplete_ = false;
      if (std::exchange(curve.isMissed, true)) continue;
      log::warning("The clip " + clip.name() + " can't drive \"" + curve.field + "\" of \"" +
                       curve.path + "\" below " + root.name() + ": " + error.what(),
                   root);
    }
  }
}

void ClipTargets::add(int curve, Object& object, std::string_view path) {
  const std::string_view name = path.substr(0, path.find('.'));
  const FieldInfo* field = object.classInfo().field(name);
  if (!field || field->isStatic || (field->isProperty() && !field->set)) {
    throw std::invalid_argument("there is nothing to drive");
  }

  // The way to a part of the value.
  const TypeInfo* type = field->type;
  ptrdiff_t offset = 0;
  for (path.remove_prefix(name.size()); !path.empty();) {
    path.remove_prefix(1);
    const std::string_view part = path.substr(0, path.find('.'));
    const FieldInfo* inner =
        type->kind == TypeKind::Struct ? type->described().field(part) : nullptr;
    if (!inner || inner->isProperty() || inner->isStatic) {
      throw std::invalid_argument("it has no part \"" + std::string(part) + "\"");
    }
    offset += inner->offset;
    type = inner->type;
    path.remove_prefix(part.size());
  }
  if (!isNumber(*type) || !field->type->isPlain || field->type->size > kLargestValue) {
    throw std::invalid_argument("it is no number");
  }

  const int end = static_cast<int>(channels_.size()) + 1;
  if (targets_.empty() || targets_.back().object != &object || targets_.back().field != field) {
    targets_.push_back({&object, field, end - 1, end, false});
  }
  channels_.push_back({curve, static_cast<int>(offset), type});
  Target& target = targets_.back();
  target.end = end;
  target.isWhole = (end - target.begin) * type->size == field->type->size;
}

bool ClipTargets::isUpToDate() const {
  return isComplete_ && clip_ && clip_->curves().size() == curveCount_ &&
         std::ranges::all_of(targets_, [](const Target& target) { return target.object.get(); });
}

void ClipTargets::keepPose() {
  alignas(16) std::byte buffer[kLargestValue];
  for (const Target& target : targets_) {
    Object* object = target.object;
    if (!object) continue;
    void* value = buffer;
    if (target.field->isProperty())
      get(*target.field, *object, value);
    else
      value = target.field->address(object);
    for (int i = target.begin; i < target.end; ++i) {
      Channel& channel = channels_[i];
      void* place = static_cast<std::byte*>(value) + channel.offset;
      channel.kept = static_cast<float>(toValue(*channel.type, place).number());
    }
  }
}

void ClipTargets::pose(float time, float share) {
  const Clip* clip = clip_;
  if (!clip) return;
  for (Target& target : targets_) {
    if (!target.object) continue;
    try {
      write(*clip, target, time, share);
    } catch (...) {
      log::currentException(target.object);
      target.object = nullptr;
    }
  }
}

// A rotation and its negative are the same turn; between two of them lies the shorter way when they
// are on one side.
float ClipTargets::sideOfKept(const Clip& clip, const Target& target, float time) const {
  float dot = 0;
  for (int i = target.begin; i < target.end; ++i) {
    dot += channels_[i].kept * clip.curves()[channels_[i].curve].curve.evaluate(time);
  }
  return dot < 0 ? -1.f : 1.f;
}

void ClipTargets::write(const Clip& clip, const Target& target, float time, float share) {
  const FieldInfo& field = *target.field;
  Object& object = *target.object;
  alignas(16) std::byte buffer[kLargestValue];
  void* value = buffer;
  if (!field.isProperty())
    value = field.address(&object);
  else if (!target.isWhole)
    get(field, object, value);

  const bool isRotation = field.type == &typeOf<Quat>();
  const float side = isRotation && share < 1 ? sideOfKept(clip, target, time) : 1;
  for (int i = target.begin; i < target.end; ++i) {
    const Channel& channel = channels_[i];
    float number = clip.curves()[channel.curve].curve.evaluate(time);
    if (share < 1) {
      float kept = side * channel.kept;
      if (holdsAngles(field)) kept = nearestAngle(kept, number);
      number = kept + (number - kept) * share;
    }
    storeNumber(*channel.type, static_cast<std::byte*>(value) + channel.offset, number);
  }

  if (isRotation) {
    auto& rotation = *static_cast<Quat*>(value);
    rotation = glm::normalize(rotation);
  }
  if (field.isProperty()) {
    PropertyCall call(*field.type, value);
    (*field.set)(&object, call);
  }
}

}  // namespace engine
