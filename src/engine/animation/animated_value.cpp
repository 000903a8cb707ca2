/*
 * Finds a value by its path once and keeps what is needed to reach it in each frame. The
 * constructor picks one of three ways, by the first name in the path: a described field or
 * property, a shader value, or a blend shape. A plain field is written at its address; the others
 * get a pair of functions in get_ and set_, which receive the AnimatedValue itself and so need no
 * state of their own. The number functions convert between float and the type at a place.
 */
#include "engine/animation/animated_value.h"

#include "engine/base/numbers.h"
#include "engine/render/renderer.h"

namespace engine {

// --- Numbers ---

bool isNumber(const TypeInfo& type) {
  // Relies on the order of TypeKind: whatever stands between Bool and Double counts as a number.
  return (type.kind >= TypeKind::Bool && type.kind <= TypeKind::Double) ||
         type.kind == TypeKind::Enum;
}

float readNumber(const TypeInfo& type, const void* place) {
  if (type.kind == TypeKind::Float) return *static_cast<const float*>(place);
  return static_cast<float>(toValue(type, place).number());
}

void storeNumber(const TypeInfo& type, void* place, float number) {
  switch (type.kind) {
    case TypeKind::Float:
      *static_cast<float*>(place) = number;
      return;
    case TypeKind::Double:
      *static_cast<double*>(place) = number;
      return;
    case TypeKind::Bool:
      *static_cast<bool*>(place) = number >= 0.5f;
      return;
    default:
      // Whole numbers and enumerations are rounded to the nearest, halves away from zero: 2.5 is
      // stored as 3, -2.5 as -3.
      fromValue(type, place, std::llround(number));
  }
}

// --- Properties ---

namespace {

// Hands a property's accessors a value in its place, without any detour.
class PropertyCall final : public Call {
 public:
  // The value serves both directions: a getter puts its result there, and a setter takes its
  // argument from it.
  PropertyCall(const TypeInfo& type, void* value) : type_(type), value_(value) {}

  int count() const override { return 1; }
  bool isNone(int) override { return false; }
  bool boolean(int) override { return readNumber(type_, value_) != 0; }
  int64_t integer(int) override { return toValue(type_, value_).integer(); }
  double number(int) override { return readNumber(type_, value_); }
  std::string_view text(int) override { return {}; }
  Object* object(int, const ClassInfo&) override { return nullptr; }
  void read(int, const TypeInfo& type, void* place) override {
    // Types are compared by address. Without this test, assign would treat the bytes as a value of
    // another type.
    if (&type != &type_) throw WrongValue("the property is written as another type than read");
    type.assign(place, value_);
  }

  void putNone() override {}
  void put(bool value) override { fromValue(type_, value_, value); }
  void put(int64_t value) override { fromValue(type_, value_, value); }
  void put(double value) override { fromValue(type_, value_, value); }
  void put(std::string_view) override {}
  void put(Object* object) override { type_.object().set(value_, object); }
  void write(const TypeInfo& type, const void* place) override { type.assign(value_, place); }

 private:
  const TypeInfo& type_;
  void* value_;
};

// Cuts the first name off the path: "material._Clip.x" gives "material" and leaves "_Clip.x". For
// a last name such as "x" there is no dot to skip, and min keeps the cut within the path.
std::string_view firstName(std::string_view& path) {
  const std::string_view name = path.substr(0, path.find('.'));
  path.remove_prefix(std::min(name.size() + 1, path.size()));
  return name;
}

}  // namespace

// --- Values by name ---

AnimatedValue::AnimatedValue(Object& object, std::string_view& path) : object_(&object) {
  const std::string_view name = firstName(path);
  // Without a further name, both words are looked up as ordinary fields.
  if (name == "material" && !path.empty())
    useMaterial(path);
  else if (name == "blendShapeWeights" && !path.empty())
    useBlendShape(path);
  else
    useField(name);
  // The size limit lets a buffer of kLargest bytes hold whatever get() writes.
  if (!type_->isPlain || type_->size > kLargest) throw std::invalid_argument("it is no number");
}

// Comparing set_ keeps shader property 3 and blend shape 3 of one renderer apart, as both have no
// field_ there. The part left in the path isn't compared: x and y of one position are the same
// value.
bool AnimatedValue::isSame(const AnimatedValue& other) const {
  return object_ == other.object_ && field_ == other.field_ && number_ == other.number_ &&
         set_ == other.set_;
}

void AnimatedValue::useField(std::string_view name) {
  field_ = object_->classInfo().field(name);
  if (!field_ || field_->isStatic || (field_->isProperty() && !field_->set)) {
    throw std::invalid_argument("there is nothing to drive");
  }
  type_ = field_->type;
  // For a plain field get_ and set_ stay null, so it must be reached through place(), not get() or
  // set().
  if (!field_->isProperty()) return;
  get_ = [](const AnimatedValue& self, void* value) {
    PropertyCall call(*self.type_, value);
    (*self.field_->get)(self.object_.get(), call);
  };
  set_ = [](const AnimatedValue& self, void* value) {
    PropertyCall call(*self.type_, value);
    (*self.field_->set)(self.object_.get(), call);
  };
}

// A renderer has values of its own, which win over the material that it may share. Others share
// theirs on purpose, and may get another one at any time.
struct AnimatedValue::OfMaterial {
  static Renderer* renderer(const AnimatedValue& self) {
    // A missing field_ marks a renderer; useMaterial sets it for other objects only.
    return self.field_ ? nullptr : static_cast<Renderer*>(self.object_.get());
  }
  static Ref<Material> material(const AnimatedValue& self) {
    if (auto* owner = renderer(self)) return owner->sharedMaterial();
    Ref<Material> material;
    PropertyCall call(*self.field_->type, &material);
    (*self.field_->get)(self.object_.get(), call);
    return material;
  }

  static void get(const AnimatedValue& self, void* value) {
    auto read = [&](const auto& values) {
      if (self.type_ == &typeOf<float>())
        *static_cast<float*>(value) = values.number(self.number_);
      else
        *static_cast<Color*>(value) = values.color(self.number_);
    };
    Renderer* owner = renderer(self);
    const Ref<Material> shared = material(self);
    // The renderer's own value comes first, then the material's. Without a material, a renderer's
    // overrides are read as they are, and other objects give the defaults of empty ShaderValues.
    if (shared && !(owner && owner->overrides.isSet(self.number_)))
      read(*shared);
    else
      read(owner ? owner->overrides : ShaderValues());
  }
  static void set(const AnimatedValue& self, void* value) {
    Renderer* owner = renderer(self);
    // A renderer's material is left alone, as the value goes to its overrides. For other objects
    // the material itself is changed, for everyone who shares it. It is asked for at each call,
    // since it may have been exchanged, and with none the value is dropped.
    const Ref<Material> shared = owner ? nullptr : material(self);
    ShaderValues* values = owner ? &owner->overrides : shared.get();
    if (!values) return;
    if (self.type_ == &typeOf<float>())
      values->setNumber(self.number_, *static_cast<float*>(value));
    else
      values->setColor(self.number_, *static_cast<Color*>(value));
  }
};

void AnimatedValue::useMaterial(std::string_view& path) {
  if (!object_->isA(classOf<Renderer>())) {
    field_ = object_->classInfo().field("material");
    if (!field_ || !field_->isProperty() || field_->type != &typeOf<Ref<Material>>()) {
      throw std::invalid_argument("it has no material");
    }
  }
  number_ = ShaderProperty(firstName(path)).id;
  // What follows the property's name decides the type: "_Clip" alone is a float, while "_Tint.r"
  // leaves "r" and makes it a colour.
  type_ = path.empty() ? &typeOf<float>() : &typeOf<Color>();
  get_ = &OfMaterial::get;
  set_ = &OfMaterial::set;
}

void AnimatedValue::useBlendShape(std::string_view& path) {
  auto* renderer = cast<SkinnedMeshRenderer>(object_.get());
  const std::string_view name = firstName(path);
  if (!renderer) throw std::invalid_argument("it has no blend shapes");
  // A number is taken as it stands, without a look at the mesh. A name is searched in the present
  // mesh and kept as an index, which doesn't follow a later change of mesh.
  if (auto index = parseInteger<int>(name)) {
    number_ = *index;
  } else {
    const Mesh* mesh = renderer->sharedMesh();
    const std::vector<BlendShape> none;
    auto& shapes = mesh ? mesh->blendShapes : none;
    auto found = std::ranges::find(shapes, name, &BlendShape::name);
    if (found == shapes.end()) throw std::invalid_argument("it has no such blend shape");
    number_ = static_cast<int>(found - shapes.begin());
  }
  type_ = &typeOf<float>();
  get_ = [](const AnimatedValue& self, void* value) {
    // The cast was checked at construction. The object must still exist, so object() has to be
    // tested before get() or set().
    auto& renderer = static_cast<SkinnedMeshRenderer&>(*self.object_);
    *static_cast<float*>(value) = renderer.blendShapeWeight(self.number_);
  };
  set_ = [](const AnimatedValue& self, void* value) {
    auto& renderer = static_cast<SkinnedMeshRenderer&>(*self.object_);
    renderer.setBlendShapeWeight(self.number_, *static_cast<float*>(value));
  };
}

}  // namespace engine
