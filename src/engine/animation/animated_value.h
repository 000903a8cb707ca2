// A value of an object that animations write in every frame: found by name once, then reached
// directly.
#pragma once

#include "engine/object/description.h"

namespace engine {

class AnimatedValue {
 public:
  static constexpr size_t kLargest = 64;  // bytes

  // The path begins with the name of a described field or property ("localPosition"), of a value of
  // the material ("material._Clip") or of a blend shape, by name or number
  // ("blendShapeWeights.Bend"). What is left of it names a part of the value: "x". Throws
  // std::invalid_argument when there is no such value, or none that consists of numbers.
  AnimatedValue(Object& object, std::string_view& path);

  Object* object() const { return object_; }  // none once it is gone
  const TypeInfo& type() const { return *type_; }
  bool isSame(const AnimatedValue& other) const;

  // Where it can be written in place; none when it has to be read and set.
  void* place() const { return set_ ? nullptr : field_->address(object_); }
  void get(void* value) const { get_(*this, value); }
  void set(void* value) const { set_(*this, value); }

 private:
  struct OfMaterial;
  void useField(std::string_view name);
  void useMaterial(std::string_view& path);
  void useBlendShape(std::string_view& path);

  Ref<Object> object_;
  const TypeInfo* type_ = nullptr;
  const FieldInfo* field_ = nullptr;
  int number_ = 0;  // of the shader property or blend shape
  void (*get_)(const AnimatedValue& self, void* value) = nullptr;
  void (*set_)(const AnimatedValue& self, void* value) = nullptr;
};

// Any number or truth value; a truth value is true from a half on.
bool isNumber(const TypeInfo& type);
float readNumber(const TypeInfo& type, const void* place);
void storeNumber(const TypeInfo& type, void* place, float number);

}  // namespace engine
