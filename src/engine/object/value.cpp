/*
 * Implements values whose type is known at run time only, and the bridge between them and typed
 * C++ memory. The readers of Value convert where they can and otherwise answer something neutral,
 * whereas fromValue() throws WrongValue for what doesn't fit. toValue() and fromValue() switch on
 * the kind in a TypeInfo and call themselves for elements, so nested lists, maps and optionals
 * need no code of their own. Dict keeps its entries in a vector, in order of insertion, and
 * dictOps lets it pass for a map.
 */
#include "engine/object/value.h"

#include <bit>

#include "engine/base/numbers.h"
#include "engine/object/call.h"
#include "engine/object/description.h"
#include "engine/object/local_call.h"

namespace engine {

// --- Dict ---

Dict::Dict() = default;
// Goes through set(), so a key given twice keeps its first position and its last value.
Dict::Dict(std::initializer_list<DictEntry> entries) {
  for (auto& entry : entries) set(entry.key, entry.value);
}
Dict::Dict(const Dict&) = default;
Dict::Dict(Dict&&) noexcept = default;
// The parameter is already a copy or a moved value, so the swap can't fail halfway and assigning a
// dictionary to itself is harmless.
Dict& Dict::operator=(Dict other) noexcept {
  entries_.swap(other.entries_);
  return *this;
}
Dict::~Dict() = default;

bool Dict::empty() const { return entries_.empty(); }
size_t Dict::size() const { return entries_.size(); }

// A linear search. The pointer is into the vector, so adding or removing an entry may invalidate
// it.
const Value* Dict::find(std::string_view key) const {
  for (auto& entry : entries_) {
    if (entry.key == key) return &entry.value;
  }
  return nullptr;
}
Value* Dict::find(std::string_view key) {
  return const_cast<Value*>(std::as_const(*this).find(key));
}
const Value& Dict::get(std::string_view key) const {
  // One shared none serves each missing key, so the reference stays valid after the call.
  static const Value none;
  const Value* found = find(key);
  return found ? *found : none;
}
Value& Dict::operator[](std::string_view key) {
  if (Value* found = find(key)) return *found;
  // New entries go to the end, which keeps the order of insertion. The reference holds only until
  // the vector grows or shrinks.
  return entries_.emplace_back(DictEntry{std::string(key), {}}).value;
}
// The value is taken by copy or move before the lookup, so one that comes from this same
// dictionary survives the vector's growth.
void Dict::set(std::string_view key, Value value) { (*this)[key] = std::move(value); }
bool Dict::remove(std::string_view key) {
  return std::erase_if(entries_, [&](auto& entry) { return entry.key == key; }) > 0;
}
void Dict::clear() { entries_.clear(); }
std::vector<DictEntry>::const_iterator Dict::begin() const { return entries_.begin(); }
std::vector<DictEntry>::const_iterator Dict::end() const { return entries_.end(); }

// The functions stand in the order of the fields of MapOps. Keys arrive as the std::string that
// typeOf<Dict>() names as its key type.
const MapOps types::dictOps = {
    [](const void* dict) { return static_cast<const Dict*>(dict)->size(); },
    [](void* dict, const void* key) -> void* {
      return static_cast<Dict*>(dict)->find(*static_cast<const std::string*>(key));
    },
    [](void* dict, const void* key) -> void* {
      return &(*static_cast<Dict*>(dict))[*static_cast<const std::string*>(key)];
    },
    [](void* dict, const void* key) {
      return static_cast<Dict*>(dict)->remove(*static_cast<const std::string*>(key));
    },
    [](void* dict) { static_cast<Dict*>(dict)->clear(); },
    [](void* dict, void* context, void (*visit)(void*, const void*, void*)) {
      for (auto& [key, value] : *static_cast<Dict*>(dict)) {
        // Iteration over a Dict is const only, but visitors get a writable value. The dictionary
        // itself came in as mutable, so the cast is allowed.
        visit(context, &key, const_cast<Value*>(&value));
      }
    }};

// Order doesn't count: {a: 1, b: 2} equals {b: 2, a: 1}. Since keys are unique and the sizes
// match, finding each entry of a in b is enough.
bool operator==(const Dict& a, const Dict& b) {
  if (a.size() != b.size()) return false;
  for (auto& [key, value] : a) {
    const Value* other = b.find(key);
    if (!other || !(*other == value)) return false;
  }
  return true;
}

// --- Value ---

// Written out here, since they are costly to compile.
Value::Value(const Value&) = default;
Value::Value(Value&&) noexcept = default;
Value& Value::operator=(const Value&) = default;
Value& Value::operator=(Value&&) noexcept = default;
Value::~Value() = default;

namespace {

// Joins several lambdas into one overloaded visitor for std::visit. A lambda that names the held
// type wins over a generic one.
template <class... F>
struct Cases : F... {
  using F::operator()...;
};
template <class... F>
Cases(F...) -> Cases<F...>;

// Booleans are no numbers here, so Value(true) and Value(1) are not equal, though number() reads
// true as 1.
template <class T>
constexpr bool isNumeric = std::is_arithmetic_v<T> && !std::is_same_v<T, bool>;

template <class T>
const T& heldOr(const T* held) {
  // One neutral value for each T, kept for the life of the program, so that readers can answer a
  // reference even when nothing of that type is held.
  static const T neutral{};
  return held ? *held : neutral;
}

}  // namespace

bool Value::isNone() const {
  // A reference to a destroyed object counts as none, although the value still holds the
  // reference.
  if (auto* object = as<Ref<Object>>()) return !object->get();
  return kind() == ValueKind::None;
}

bool Value::isNumber() const {
  return std::visit([](auto& v) { return isNumeric<std::decay_t<decltype(v)>>; }, data_);
}

bool Value::boolean() const {
  if (auto* held = as<bool>()) return *held;
  // Only booleans and numbers can be true. A text is false whatever it says, even "1".
  return isNumber() && number() != 0;
}

int64_t Value::integer() const {
  return std::visit(
      [](auto& v) -> int64_t {
        using T = std::decay_t<decltype(v)>;
        if constexpr (std::is_floating_point_v<T>) {
          // Beyond the range, or no number: the edges, 0. A plain cast would be undefined.
          if (std::isnan(v)) return 0;
          // 2^63 is exact as a double, whereas INT64_MAX would round up to it. Hence >= against
          // 2^63 catches the first value that no longer fits.
          if (v >= 9223372036854775808.0) return INT64_MAX;
          if (v <= -9223372036854775808.0) return INT64_MIN;
          return static_cast<int64_t>(v);
        } else if constexpr (std::is_arithmetic_v<T>) {
          // A uint64_t beyond INT64_MAX keeps its bits and turns negative: UINT64_MAX reads as -1.
          // Both operator== and setWholeNumber() count on the bits being kept.
          return static_cast<int64_t>(v);
        } else if constexpr (std::is_same_v<T, std::string>) {
          return parseInteger<int64_t>(v).value_or(0);
        } else {
          return 0;
        }
      },
      data_);
}

// Unlike isNumber(), this takes booleans as 1 and 0, and texts that hold a number. Integers beyond
// 2^53 may be rounded.
double Value::number() const {
  return std::visit(
      [](auto& v) -> double {
        using T = std::decay_t<decltype(v)>;
        if constexpr (std::is_arithmetic_v<T>)
          return static_cast<double>(v);
        else if constexpr (std::is_same_v<T, std::string>)
          return parseDouble(v).value_or(0);
        else
          return 0;
      },
      data_);
}

const std::string& Value::text() const { return heldOr(as<std::string>()); }
Object* Value::object() const {
  auto* held = as<Ref<Object>>();
  return held ? held->get() : nullptr;
}
const std::shared_ptr<Callable>& Value::callable() const {
  return heldOr(as<std::shared_ptr<Callable>>());
}
const Value::List& Value::list() const { return heldOr(as<List>()); }
const Dict& Value::dict() const { return heldOr(as<Dict>()); }

std::string Value::toText() const {
  // Types without a lambda of their own, such as the integers and vectors, reach the generic one
  // at the end; they don't convert to bool or double, because the generic one matches exactly.
  return std::visit(Cases{
                        [](std::monostate) { return std::string(); },
                        [](bool v) { return boolText(v); },
                        [](float v) { return numberText(v); },
                        [](double v) { return numberText(v); },
                        [](const std::string& v) { return v; },
                        [](const Bytes& v) { return std::string(v.begin(), v.end()); },
                        [](const DateTime& v) { return v.text(); },
                        [](const Ref<Object>& v) { return v ? v->toText() : std::string("null"); },
                        [](const std::shared_ptr<Callable>& v) {
                          // Script tables can sit in a Callable too. One without a script side is
                          // shown as a function.
                          bool isTable = v->script() && !v->script()->isFunction();
                          return std::string(isTable ? "table" : "function");
                        },
                        [](const List& v) {
                          std::string text = "[";
                          for (auto& item : v)
                            text += (text.size() > 1 ? ", " : "") + item.toText();
                          return text + "]";
                        },
                        [](const Dict& v) {
                          std::string text = "{";
                          for (auto& [key, item] : v) {
                            text += (text.size() > 1 ? ", " : "") + key + ": " + item.toText();
                          }
                          return text + "}";
                        },
                        [](const StructValue& v) {
                          // A struct speaks through its described ToString when it has one, and
                          // otherwise shows the name of its type. An answer that isn't a text
                          // reads as empty.
                          const MethodInfo* method = v.type->described().method("ToString");
                          if (!method) return std::string(v.type->described().name());
                          LocalCall call;
                          (*method)(const_cast<void*>(v.value.get()), call);
                          return call.results().at(0).text();
                        },
                        [](const auto& v) {
                          if constexpr (std::is_integral_v<std::decay_t<decltype(v)>>)
                            return std::to_string(v);
                          else
                            return engine::toText(v);
                        },
                    },
                    data_);
}

// Numbers compare across types, so an int32_t 1 equals a float 1.0. As soon as one side is
// floating both are compared as doubles, otherwise as 64-bit integers. There int64_t -1 and
// UINT64_MAX both read -1, and only isHuge() tells them apart.
bool operator==(const Value& a, const Value& b) {
  if (a.isNumber() && b.isNumber()) {
    bool floating = a.as<float>() || a.as<double>() || b.as<float>() || b.as<double>();
    if (floating) return a.number() == b.number();
    // Beyond the signed range, the same bits are different numbers.
    auto isHuge = [](const Value& v) { return v.as<uint64_t>() && *v.as<uint64_t>() > INT64_MAX; };
    return a.integer() == b.integer() && isHuge(a) == isHuge(b);
  }
  // Values of different types can still be equal as none: an empty value equals a reference whose
  // object is destroyed.
  if (a.data_.index() != b.data_.index()) return a.isNone() && b.isNone();
  return std::visit(
      [&](auto& left) {
        using T = std::decay_t<decltype(left)>;
        auto& right = std::get<T>(b.data_);
        if constexpr (std::is_same_v<T, Ref<Object>>) {
          // Ids outlast the object, so two references to the same destroyed object remain equal.
          return left.id() == right.id();
        } else if constexpr (std::is_same_v<T, StructValue>) {
          // Copies of a value share their struct, which makes this the quick way out. Types are
          // compared by address, as each has a single table.
          if (left.value == right.value) return true;
          if (left.type != right.type) return false;
          for (auto& field : left.type->described().fields()) {
            // Statics belong to no instance, and properties have no memory of their own to read at
            // an address.
            if (field.isStatic || field.isProperty()) continue;
            auto read = [&](const StructValue& v) {
              return toValue(*field.type, field.address(const_cast<void*>(v.value.get())));
            };
            if (!(read(left) == read(right))) return false;
          }
          return true;
        } else {
          return left == right;
        }
      },
      a.data_);
}

size_t Value::hash() const {
  // Equal numbers must hash alike whatever their type, so all go through double: 1 and 1.0 land in
  // the same place. Large integers that round to the same double merely collide, and operator==
  // separates them.
  if (isNumber()) return std::hash<double>()(number());
  return std::visit(
      [](auto& v) -> size_t {
        using T = std::decay_t<decltype(v)>;
        if constexpr (std::is_same_v<T, bool> || std::is_same_v<T, std::string> ||
                      std::is_same_v<T, std::shared_ptr<Callable>>) {
          return std::hash<T>()(v);
        } else if constexpr (std::is_same_v<T, Ref<Object>>) {
          return std::hash<ObjectId>()(v.id());
        } else if constexpr (std::is_same_v<T, List>) {
          size_t hash = v.size();
          // Multiplying by 31 at each step makes the order count, as it does for equality of
          // lists.
          for (auto& item : v) hash = hash * 31 + item.hash();
          return hash;
        } else {
          return 0;  // the rest is rarely a key
        }
      },
      data_);
}

// --- Typed places ---

Value toValue(const TypeInfo& type, const void* place) {
  // The caller vouches that place holds the type described. T can't be deduced from an argument,
  // hence the spelled-out operator() calls below.
  auto as = [&]<class T>() -> const T& { return *static_cast<const T*>(place); };
  switch (type.kind) {
    case TypeKind::Void:
      return {};
    case TypeKind::Bool:
      return as.operator()<bool>();
    case TypeKind::Integer:
    case TypeKind::Enum: {
      const int64_t number = wholeNumber(type, place);
      // Narrower integers widen to 32 bits and keep their signedness: a uint8_t 200 becomes a
      // uint32_t 200, an int16_t -5 an int32_t -5. Enums leave as their number.
      if (type.size == sizeof(int64_t)) {
        return type.isSigned ? Value(number) : Value(static_cast<uint64_t>(number));
      }
      return type.isSigned ? Value(static_cast<int32_t>(number))
                           : Value(static_cast<uint32_t>(number));
    }
    case TypeKind::Float:
      return as.operator()<float>();
    case TypeKind::Double:
      return as.operator()<double>();
    case TypeKind::Text:
      return as.operator()<std::string>();
    case TypeKind::Bytes:
      return as.operator()<Bytes>();
    case TypeKind::Value:
      return as.operator()<Value>();
    case TypeKind::Dict:
      return as.operator()<Dict>();
    case TypeKind::Object:
      return type.object().get(place);
    case TypeKind::Function:
      return type.function().get(place);
    case TypeKind::Class: {
      auto* kind = as.operator()<const ClassInfo*>();
      // A class travels as its full name, which fromValue() looks up again.
      return kind ? Value(kind->fullName()) : Value();
    }
    case TypeKind::Optional: {
      // The operations take mutable places for all uses. Here they only read, so casting const
      // away changes nothing.
      void* held = type.optional().get(const_cast<void*>(place));
      return held ? toValue(*type.element, held) : Value();
    }
    case TypeKind::List: {
      Value::List list;
      auto& ops = type.list();
      for (size_t i = 0, n = ops.size(place); i < n; ++i) {
        list.push_back(toValue(*type.element, ops.at(const_cast<void*>(place), i)));
      }
      return list;
    }
    case TypeKind::Map: {
      // each() takes a plain function pointer, so the lambda can't capture; the type and the
      // growing dictionary travel through the context pointer.
      struct Walk {
        const TypeInfo& type;
        Dict dict;
      } walk{type, {}};
      type.map().each(const_cast<void*>(place), &walk,
                      [](void* context, const void* key, void* value) {
                        auto& walk = *static_cast<Walk*>(context);
                        // Keys become text, so an integer key 7 is stored as "7", and fromValue()
                        // parses it back.
                        walk.dict.set(toValue(*walk.type.key, key).toText(),
                                      toValue(*walk.type.element, value));
                      });
      return std::move(walk.dict);
    }
    case TypeKind::Struct: {
      // Value holds these types directly. Other structs are copied into a StructValue.
      if (&type == &typeOf<Vec2>()) return as.operator()<Vec2>();
      if (&type == &typeOf<Vec3>()) return as.operator()<Vec3>();
      if (&type == &typeOf<Vec4>()) return as.operator()<Vec4>();
      if (&type == &typeOf<Quat>()) return as.operator()<Quat>();
      if (&type == &typeOf<Color>()) return as.operator()<Color>();
      if (&type == &typeOf<DateTime>()) return as.operator()<DateTime>();
      auto copy = std::make_shared<AnyPlace>(type);
      type.assign(copy->get(), place);
      // Points at the copied struct but owns the AnyPlace around it, so the last value to let go
      // runs the destructor and frees the memory.
      return StructValue{&type, std::shared_ptr<const void>(copy, copy->get())};
    }
  }
  return {};
}

namespace {

[[noreturn]] void refuse(const TypeInfo& type, const Value& value) {
  throw WrongValue("expected " + nameOf(type) + ", got \"" + value.toText() + "\"");
}

template <class T>
void store(void* place, T value) {
  *static_cast<T*>(place) = std::move(value);
}

// Numbers and booleans; a text counts when it holds a number.
void checkNumber(const TypeInfo& type, const Value& value) {
  // Leans on the order of ValueKind: a text must parse as a number, and the kinds listed after
  // Text are refused outright.
  if (value.kind() == ValueKind::Text && !parseDouble(value.text())) refuse(type, value);
  if (value.kind() > ValueKind::Text) refuse(type, value);
}

template <class T>
void storeHeld(const TypeInfo& type, void* place, const Value& value) {
  auto* held = value.as<T>();
  if (!held) refuse(type, value);
  store(place, *held);
}

}  // namespace

void fromValue(const TypeInfo& type, void* place, const Value& value) {
  // None resets a place to its default instead of being refused: an int becomes 0, a reference or
  // an optional becomes empty. A Value place is left to the switch, which stores the value as it
  // is.
  if (value.isNone() && type.kind != TypeKind::Value) {
    // Void has no functions to construct or assign with, so it must leave before AnyPlace.
    if (type.kind == TypeKind::Void) return;
    AnyPlace neutral(type);
    type.assign(place, neutral.get());
    return;
  }
  switch (type.kind) {
    case TypeKind::Void:
      return;
    case TypeKind::Bool:
      return store(place, value.boolean());
    case TypeKind::Integer:
    case TypeKind::Enum:
      checkNumber(type, value);
      return setWholeNumber(type, place, value.integer());
    case TypeKind::Float:
      checkNumber(type, value);
      return store(place, static_cast<float>(value.number()));
    case TypeKind::Double:
      checkNumber(type, value);
      return store(place, value.number());
    case TypeKind::Text:
      // Numbers are written out as text, but booleans are refused.
      if (value.kind() != ValueKind::Text && !value.isNumber()) refuse(type, value);
      return store(place, value.toText());
    case TypeKind::Bytes:
      if (value.kind() == ValueKind::Text) return store(place, ByteView(value.text()).copy());
      return storeHeld<Bytes>(type, place, value);
    case TypeKind::Value:
      return store(place, value);
    case TypeKind::Dict:
      return storeHeld<Dict>(type, place, value);
    case TypeKind::Object: {
      Object* object = value.object();
      if (!object) refuse(type, value);
      type.object().set(place, object);
      // set() stores none for an object of another kind, so reading the place back tells whether
      // it fitted. When it didn't, the old reference is already gone.
      if (!type.object().get(place)) refuse(type, value);
      return;
    }
    case TypeKind::Function:
      if (!value.callable()) refuse(type, value);
      return type.function().set(place, value.callable());
    case TypeKind::Class:
      return store(place, &ClassInfo::find(value.text()));
    case TypeKind::Optional:
      // None was dealt with above, so there is something to hold. If the element is refused, the
      // optional is left holding a default.
      return fromValue(*type.element, type.optional().emplace(place), value);
    case TypeKind::List: {
      if (!value.as<Value::List>()) refuse(type, value);
      auto& ops = type.list();
      ops.clear(place);
      for (auto& item : value.list()) {
        // Appends a default element and fills it in place. If the third item is refused, the list
        // keeps two filled elements and a default one; the former contents are lost.
        fromValue(*type.element, ops.insert(place, ops.size(place)), item);
      }
      return;
    }
    case TypeKind::Map: {
      if (!value.as<Dict>()) refuse(type, value);
      type.map().clear(place);
      // One key place serves all entries, since fromValue() overwrites it each time and the map
      // keeps a copy of its own.
      AnyPlace key(*type.key);
      for (auto& [name, item] : value.dict()) {
        fromValue(*type.key, key.get(), name);
        fromValue(*type.element, type.map().insert(place, key.get()), item);
      }
      return;
    }
    case TypeKind::Struct: {
      if (&type == &typeOf<Vec2>()) return storeHeld<Vec2>(type, place, value);
      if (&type == &typeOf<Vec3>()) return storeHeld<Vec3>(type, place, value);
      if (&type == &typeOf<Vec4>()) return storeHeld<Vec4>(type, place, value);
      if (&type == &typeOf<Quat>()) return storeHeld<Quat>(type, place, value);
      if (&type == &typeOf<Color>()) return storeHeld<Color>(type, place, value);
      if (&type == &typeOf<DateTime>()) return storeHeld<DateTime>(type, place, value);
      auto* held = value.as<StructValue>();
      // Only the very same type fits; there is no conversion between structs, even with equal
      // fields.
      if (!held || held->type != &type) refuse(type, value);
      return type.assign(place, held->value.get());
    }
  }
}

int64_t wholeNumber(const TypeInfo& type, const void* place) {
  static_assert(std::endian::native == std::endian::little);
  int64_t number = 0;
  // The value's bytes land in the low end of the zeroed number, which holds on little-endian
  // machines only. The size must not exceed 8.
  std::memcpy(&number, place, type.size);
  const auto unused = 64 - 8 * type.size;
  // An int8_t -3 is the byte 0xFD and reads as 253. With 56 unused bits, shifting left moves its
  // sign bit to the top, and the arithmetic shift back gives -3. Eight-byte types shift by 0.
  return type.isSigned ? number << unused >> unused : number;  // spreads the sign
}

void setWholeNumber(const TypeInfo& type, void* place, int64_t number) {
  // Stores the low bytes only, so 300 put into a uint8_t leaves 44.
  std::memcpy(place, &number, type.size);
}

// Names a type for the messages of refuse(). Containers build theirs from their elements, as in
// "map from text to list of int32".
std::string nameOf(const TypeInfo& type) {
  switch (type.kind) {
    case TypeKind::Void:
      return "nothing";
    case TypeKind::Bool:
      return "boolean";
    case TypeKind::Integer:
      return (type.isSigned ? "int" : "uint") + std::to_string(8 * type.size);
    case TypeKind::Float:
      return "float";
    case TypeKind::Double:
      return "double";
    case TypeKind::Text:
      return "text";
    case TypeKind::Bytes:
      return "bytes";
    case TypeKind::Enum:
      // An enum has a name of its own only once its constants have been described.
      return type.names ? std::string(type.names->fullName()) : "constant";
    case TypeKind::Value:
      return "value";
    case TypeKind::Dict:
      return "dictionary";
    case TypeKind::Object:
    case TypeKind::Struct:
      return std::string(type.described().fullName());
    case TypeKind::Optional:
      return "optional " + nameOf(*type.element);
    case TypeKind::List:
      return "list of " + nameOf(*type.element);
    case TypeKind::Map:
      return "map from " + nameOf(*type.key) + " to " + nameOf(*type.element);
    case TypeKind::Function:
      return "function";
    case TypeKind::Class:
      return "class";
  }
  return "";
}

}  // namespace engine
