// What the engine knows of a C++ value type at run time: enough for scripts, stored templates and
// animations to read, write and copy a value without knowing its type. One table for each type.
#pragma once

#include <cstddef>
#include <cstdint>
#include <map>
#include <memory>
#include <new>
#include <optional>
#include <string>
#include <type_traits>
#include <unordered_map>
#include <vector>

#include "engine/base/bytes.h"
#include "engine/object/ref.h"

namespace engine {

class Call;
class Callable;
class ClassInfo;
class Enumeration;
class Value;
class Dict;
struct CallShape;
template <class T>
const ClassInfo& classOf();

enum class TypeKind : uint8_t {
  Void,
  Bool,
  Integer,  // of any width
  Float,
  Double,
  Text,
  Bytes,
  Enum,
  Value,
  Dict,
  Object,    // Ref<T>
  Struct,    // a described plain type, held by value
  Optional,  // std::optional<element>
  List,      // std::vector<element>
  Map,       // std::map or std::unordered_map
  Function,  // Callback
  Class,     // const ClassInfo*
};

struct ListOps {
  size_t (*size)(const void* list);
  void* (*at)(void* list, size_t index);
  void* (*insert)(void* list, size_t index);  // a new default element; answers its place
  void (*erase)(void* list, size_t index);
  void (*clear)(void* list);
};

struct MapOps {
  size_t (*size)(const void* map);
  void* (*find)(void* map, const void* key);    // null when absent
  void* (*insert)(void* map, const void* key);  // the value's place, made when absent
  bool (*erase)(void* map, const void* key);
  void (*clear)(void* map);
  // Calls visit for every entry, in the map's own order.
  void (*each)(void* map, void* context,
               void (*visit)(void* context, const void* key, void* value));
};

struct ObjectOps {
  Object* (*get)(const void* ref);         // none when destroyed
  void (*set)(void* ref, Object* object);  // none when it is of another kind
};

struct OptionalOps {
  void* (*get)(void* optional);      // null when it holds nothing
  void* (*emplace)(void* optional);  // the place of a default value
  void (*reset)(void* optional);
};

struct FunctionOps {
  const std::shared_ptr<Callable>& (*get)(const void* callback);
  void (*set)(void* callback, std::shared_ptr<Callable> callable);
  bool takesTable;         // holds a table of the scripts, not a function
  const CallShape* shape;  // its parameters and result; none when it takes anything
};

struct TypeInfo {
  TypeKind kind;
  uint32_t size;
  void (*construct)(void* place);
  void (*destruct)(void* place);
  void (*assign)(void* to, const void* from);
  const ClassInfo& (*described)() = nullptr;  // Object, Struct
  const TypeInfo* element = nullptr;          // Optional, List, Map, Dict
  const TypeInfo* key = nullptr;              // Map, Dict
  const void* ops = nullptr;
  mutable const Enumeration* names = nullptr;  // Enum, once somebody has named its constants
  bool isPlain = false;                        // copied by copying its bytes
  bool isSigned = false;                       // Integer, Enum

  const ListOps& list() const { return *static_cast<const ListOps*>(ops); }
  const MapOps& map() const { return *static_cast<const MapOps*>(ops); }
  const ObjectOps& object() const { return *static_cast<const ObjectOps*>(ops); }
  const OptionalOps& optional() const { return *static_cast<const OptionalOps*>(ops); }
  const FunctionOps& function() const { return *static_cast<const FunctionOps*>(ops); }
};

// A value of a type that is known at run time only.
class AnyPlace {
 public:
  explicit AnyPlace(const TypeInfo& type)
      : type_(type), place_(::operator new(type.size, std::align_val_t(16))) {
    type_.construct(place_);
  }
  ~AnyPlace() {
    type_.destruct(place_);
    ::operator delete(place_, std::align_val_t(16));
  }
  AnyPlace(const AnyPlace&) = delete;
  AnyPlace& operator=(const AnyPlace&) = delete;
  void* get() const { return place_; }

 private:
  const TypeInfo& type_;
  void* place_;
};

// The table of a type is laid out by the compiler; nothing runs to make it.
template <class T>
constexpr const TypeInfo& typeOf();

// --- How the tables are made ---

namespace types {

template <class T>
inline constexpr bool isRef = false;
template <class T>
inline constexpr bool isRef<Ref<T>> = true;
template <class T>
inline constexpr bool isOptional = false;
template <class T>
inline constexpr bool isOptional<std::optional<T>> = true;
template <class T>
inline constexpr bool isList = false;
template <class T>
inline constexpr bool isList<std::vector<T>> = true;
template <class T>
inline constexpr bool isMap = false;
template <class K, class V, class C>
inline constexpr bool isMap<std::map<K, V, C>> = true;
template <class K, class V, class H, class E>
inline constexpr bool isMap<std::unordered_map<K, V, H, E>> = true;
template <class T>
concept IsFunction = requires {
  typename T::IsCallback;
};
template <class T>
concept IsTable = requires {
  typename T::IsTable;
};

template <class T>
constexpr TypeKind kindOf() {
  if constexpr (std::is_void_v<T>)
    return TypeKind::Void;
  else if constexpr (std::is_same_v<T, bool>)
    return TypeKind::Bool;
  else if constexpr (std::is_enum_v<T>)
    return TypeKind::Enum;
  else if constexpr (std::is_same_v<T, float>)
    return TypeKind::Float;
  else if constexpr (std::is_same_v<T, double>)
    return TypeKind::Double;
  else if constexpr (std::is_integral_v<T>)
    return TypeKind::Integer;
  else if constexpr (std::is_same_v<T, std::string>)
    return TypeKind::Text;
  else if constexpr (std::is_same_v<T, Bytes>)
    return TypeKind::Bytes;
  else if constexpr (std::is_same_v<T, Value>)
    return TypeKind::Value;
  else if constexpr (std::is_same_v<T, Dict>)
    return TypeKind::Dict;
  else if constexpr (std::is_same_v<T, const ClassInfo*>)
    return TypeKind::Class;
  else if constexpr (isRef<T>)
    return TypeKind::Object;
  else if constexpr (isOptional<T>)
    return TypeKind::Optional;
  else if constexpr (isList<T>)
    return TypeKind::List;
  else if constexpr (isMap<T>)
    return TypeKind::Map;
  else if constexpr (IsFunction<T>)
    return TypeKind::Function;
  else
    return TypeKind::Struct;
}

template <class L>
inline constexpr ListOps listOps = {
    [](const void* list) { return static_cast<const L*>(list)->size(); },
    [](void* list, size_t i) -> void* { return &(*static_cast<L*>(list))[i]; },
    [](void* list, size_t i) -> void* {
      auto& items = *static_cast<L*>(list);
      return &*items.emplace(items.begin() + i);
    },
    [](void* list, size_t i) {
      auto& items = *static_cast<L*>(list);
      items.erase(items.begin() + i);
    },
    [](void* list) { static_cast<L*>(list)->clear(); }};

template <class M>
inline constexpr MapOps mapOps = {
    [](const void* map) { return static_cast<const M*>(map)->size(); },
    [](void* map, const void* key) -> void* {
      auto& entries = *static_cast<M*>(map);
      auto found = entries.find(*static_cast<const typename M::key_type*>(key));
      return found == entries.end() ? nullptr : &found->second;
    },
    [](void* map, const void* key) -> void* {
      return &(*static_cast<M*>(map))[*static_cast<const typename M::key_type*>(key)];
    },
    [](void* map, const void* key) {
      return static_cast<M*>(map)->erase(*static_cast<const typename M::key_type*>(key)) > 0;
    },
    [](void* map) { static_cast<M*>(map)->clear(); },
    [](void* map, void* context, void (*visit)(void*, const void*, void*)) {
      for (auto& [key, value] : *static_cast<M*>(map)) visit(context, &key, &value);
    }};

template <class T>
inline constexpr ObjectOps objectOps = {
    [](const void* ref) -> Object* {
      if constexpr (std::is_base_of_v<Object, T>)
        return static_cast<const Ref<T>*>(ref)->get();
      else
        return dynamic_cast<Object*>(static_cast<const Ref<T>*>(ref)->get());
    },
    [](void* ref, Object* object) {
      if constexpr (requires { T::from(object); })
        *static_cast<Ref<T>*>(ref) = T::from(object);
      else
        *static_cast<Ref<T>*>(ref) = cast<T>(object);
    }};

template <class O>
inline constexpr OptionalOps optionalOps = {
    [](void* optional) -> void* {
      auto& held = *static_cast<O*>(optional);
      return held ? &*held : nullptr;
    },
    [](void* optional) -> void* { return &static_cast<O*>(optional)->emplace(); },
    [](void* optional) { static_cast<O*>(optional)->reset(); }};

template <class F>
inline constexpr FunctionOps functionOps = {
    [](const void* callback) -> const std::shared_ptr<Callable>& {
      return static_cast<const F*>(callback)->callable();
    },
    [](void* callback, std::shared_ptr<Callable> callable) {
      *static_cast<F*>(callback) = F(std::move(callable));
    },
    IsTable<F>,
    [] {
      if constexpr (requires { F::shape; })
        return F::shape;
      else
        return nullptr;
    }()};

extern const MapOps dictOps;

template <class T>
constexpr TypeInfo make() {
  constexpr TypeKind kind = kindOf<T>();
  TypeInfo info{kind, 0, nullptr, nullptr, nullptr};
  if constexpr (kind != TypeKind::Void) {
    info.size = sizeof(T);
    // Vectors are, though their copy constructor is written out.
    info.isPlain = std::is_trivially_destructible_v<T>;
    info.construct = [](void* place) { new (place) T(); };
    info.destruct = [](void* place) { static_cast<T*>(place)->~T(); };
    info.assign = [](void* to, const void* from) {
      *static_cast<T*>(to) = *static_cast<const T*>(from);
    };
  }
  if constexpr (kind == TypeKind::Integer) {
    info.isSigned = std::is_signed_v<T>;
  } else if constexpr (kind == TypeKind::Enum) {
    info.isSigned = std::is_signed_v<std::underlying_type_t<T>>;
  } else if constexpr (kind == TypeKind::Struct) {
    static_assert(alignof(T) <= 16);  // the places that hold any type
    info.described = &classOf<T>;
  } else if constexpr (kind == TypeKind::Object) {
    using Kind = std::remove_reference_t<decltype(*std::declval<T>())>;
    info.described = &classOf<Kind>;
    info.ops = &objectOps<Kind>;
  } else if constexpr (kind == TypeKind::Optional) {
    info.element = &typeOf<typename T::value_type>();
    info.ops = &optionalOps<T>;
  } else if constexpr (kind == TypeKind::List) {
    info.element = &typeOf<typename T::value_type>();
    info.ops = &listOps<T>;
  } else if constexpr (kind == TypeKind::Map) {
    info.key = &typeOf<typename T::key_type>();
    info.element = &typeOf<typename T::mapped_type>();
    info.ops = &mapOps<T>;
  } else if constexpr (kind == TypeKind::Dict) {
    info.key = &typeOf<std::string>();
    info.element = &typeOf<Value>();
    info.ops = &dictOps;
  } else if constexpr (kind == TypeKind::Function) {
    info.ops = &functionOps<T>;
  }
  return info;
}

template <class T>
inline constinit const TypeInfo table = make<T>();

}  // namespace types

template <class T>
constexpr const TypeInfo& typeOf() {
  return types::table<T>;
}

}  // namespace engine
