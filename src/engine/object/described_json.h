// Described values as JSON, and back: local records, messages, templates, data assets.
// Costly to compile, like json.h: include it in source files only.
#pragma once

#include "engine/base/json.h"
#include "engine/object/description.h"

namespace engine {

// Structs and objects become {"field": value} with their stored fields as described, those of base
// classes first; maps become objects, dates ISO texts, bytes Base64, enumerations the name of the
// constant. References to objects and functions become null.
Json toJson(const TypeInfo& type, const void* place);
template <class T>
Json toJson(const T& value) {
  return toJson(typeOf<T>(), &value);
}
// Of an object or struct whose kind is known at run time only.
Json fieldsToJson(const ClassInfo& kind, const void* self);

// Reads what `toJson` writes. A struct may also be a list of its fields, [1, 0.5, 0], or a number
// that stands for the first one. A missing field keeps its value, null is the neutral value. This
// plain form suits records: it leaves out unknown fields and references, and throws JsonError for a
// value of another kind. Who reads more than records says so in a class of his own.
class JsonReader {
 public:
  virtual ~JsonReader() = default;

  void read(const TypeInfo& type, void* place, const Json& json);
  // Into an object or struct that exists.
  void readFields(const ClassInfo& kind, void* self, const Json& json);

 protected:
  virtual void reference(const TypeInfo& type, void* ref, const Json& json);
  virtual void unknownField(const ClassInfo& kind, std::string_view name);
  virtual void wrongField(const ClassInfo& kind, const FieldInfo& field, const JsonError& error);

  // The way from the object read last to the value that is being read: "materials.2".
  const std::string& path() const { return path_; }

 private:
  void readField(const FieldInfo& field, void* self, const Json& json);
  void readPart(std::string_view name, const TypeInfo& type, void* place, const Json& json);

  std::string path_;
};

// Throws JsonError for a value of another kind.
template <class T>
T fromJson(const Json& json) {
  T value{};
  JsonReader().read(typeOf<T>(), &value, json);
  return value;
}

}  // namespace engine
