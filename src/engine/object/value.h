// A value of any kind, and an ordered dictionary of them.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <memory>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "engine/base/color.h"
#include "engine/base/date_time.h"
#include "engine/base/vectors.h"
#include "engine/object/ref.h"
#include "engine/object/type_info.h"

namespace engine {

struct DictEntry;

// Text keys in the order in which they were first set.
class Dict {
 public:
  Dict();
  Dict(std::initializer_list<DictEntry> entries);
  Dict(const Dict&);
  Dict(Dict&&) noexcept;
  Dict& operator=(Dict other) noexcept;
  ~Dict();

  bool empty() const;
  size_t size() const;
  bool has(std::string_view key) const { return find(key) != nullptr; }
  // Null when absent.
  const Value* find(std::string_view key) const;
  Value* find(std::string_view key);
  // None when absent.
  const Value& get(std::string_view key) const;
  // Made when absent.
  Value& operator[](std::string_view key);
  void set(std::string_view key, Value value);
  bool remove(std::string_view key);
  void clear();

  std::vector<DictEntry>::const_iterator begin() const;
  std::vector<DictEntry>::const_iterator end() const;

  friend bool operator==(const Dict& a, const Dict& b);  // the order doesn't count

 private:
  std::vector<DictEntry> entries_;
};

// A described plain value (a rectangle, a table position) inside a Value. Never changed in place.
struct StructValue {
  const TypeInfo* type = nullptr;
  std::shared_ptr<const void> value;
};

enum class ValueKind : uint8_t {
  None,
  Bool,
  Int32,
  Uint32,
  Int64,
  Uint64,
  Float,
  Double,
  Text,
  Bytes,
  Vec2,
  Vec3,
  Vec4,
  Quat,
  Color,
  DateTime,
  Object,
  Callable,  // a C++ function or any value held for the scripts
  List,
  Dict,
  Struct,
};

class Value {
 public:
  using List = std::vector<Value>;

  Value() = default;
  Value(const Value&);
  Value(Value&&) noexcept;
  Value& operator=(const Value&);
  Value& operator=(Value&&) noexcept;
  ~Value();
  Value(std::nullptr_t) {}
  template <std::same_as<bool> B>  // and no pointers, which turn into one by themselves
  Value(B v) : data_(v) {}
  Value(int32_t v) : data_(v) {}
  Value(uint32_t v) : data_(v) {}
  Value(int64_t v) : data_(v) {}
  Value(uint64_t v) : data_(v) {}
  Value(long long v) : data_(static_cast<int64_t>(v)) {}
  Value(float v) : data_(v) {}
  Value(double v) : data_(v) {}
  Value(const char* v) : data_(std::string(v)) {}
  Value(std::string_view v) : data_(std::string(v)) {}
  Value(std::string v) : data_(std::move(v)) {}
  Value(Bytes v) : data_(std::move(v)) {}
  Value(Vec2 v) : data_(v) {}
  Value(Vec3 v) : data_(v) {}
  Value(Vec4 v) : data_(v) {}
  Value(Quat v) : data_(v) {}
  Value(Color v) : data_(v) {}
  Value(DateTime v) : data_(v) {}
  Value(Object* v) {
    if (v) data_ = Ref<Object>(v);
  }
  template <class T>
  Value(const Ref<T>& v) : Value(static_cast<Object*>(v.get())) {}
  Value(std::shared_ptr<Callable> v) {
    if (v) data_ = std::move(v);
  }
  Value(List v) : data_(std::move(v)) {}
  Value(Dict v) : data_(std::move(v)) {}
  Value(StructValue v) : data_(std::move(v)) {}

  ValueKind kind() const { return static_cast<ValueKind>(data_.index()); }
  // None, or an object that has been destroyed.
  bool isNone() const;
  bool isNumber() const;

  // What can't be read as the kind asked for gives the neutral value: false, 0, "", none.
  bool boolean() const;
  int64_t integer() const;          // cut towards zero
  double number() const;            // a text that holds a number counts
  const std::string& text() const;  // "" when it isn't a text
  Object* object() const;
  const std::shared_ptr<Callable>& callable() const;
  const List& list() const;
  const Dict& dict() const;

  // The held value, null when of another kind.
  template <class T>
  const T* as() const {
    return std::get_if<T>(&data_);
  }
  template <class T>
  T* as() {
    return std::get_if<T>(&data_);
  }

  // What logs and text conversions show: "True", "0.99", "Name (Type)"; none is "".
  std::string toText() const;

  // Texts, numbers and containers by content, whatever the width of the number; objects and script
  // values by identity, a destroyed one too.
  friend bool operator==(const Value& a, const Value& b);
  size_t hash() const;

 private:
  std::variant<std::monostate, bool, int32_t, uint32_t, int64_t, uint64_t, float, double,
               std::string, Bytes, Vec2, Vec3, Vec4, Quat, Color, DateTime, Ref<Object>,
               std::shared_ptr<Callable>, List, Dict, StructValue>
      data_;
};

struct DictEntry {
  std::string key;
  Value value;
};

struct ValueHash {
  size_t operator()(const Value& value) const { return value.hash(); }
};

// A typed place as a Value and back. fromValue throws WrongValue for a kind that doesn't fit; none
// gives the neutral value.
Value toValue(const TypeInfo& type, const void* place);
void fromValue(const TypeInfo& type, void* place, const Value& value);

// The place holds a whole number or an enumeration of any width. Large unsigned ones of 64 bits
// keep their bits.
int64_t wholeNumber(const TypeInfo& type, const void* place);
void setWholeNumber(const TypeInfo& type, void* place, int64_t number);

// What texts call a type: "Kvrn.Game.CardTable", "list of int32".
std::string nameOf(const TypeInfo& type);

template <class T>
T valueTo(const Value& value) {
  T result{};
  fromValue(typeOf<T>(), &result, value);
  return result;
}

}  // namespace engine
