/*
 * Converts described values to JSON and back, led by their TypeInfo. Writing recurses through
 * toJson() and fieldsToJson(); reading goes through JsonReader, where read() picks the conversion,
 * readFields() matches members to fields, and readPart() keeps the path to the current place. Only
 * stored, non-static fields take part. Input of the wrong form raises JsonError, which
 * wrongField() passes on with the field's name in front.
 */
#include "engine/object/described_json.h"

#include <set>

#include "engine/base/date_time.h"
#include "engine/base/hash.h"
#include "engine/base/numbers.h"
#include "engine/object/local_call.h"

namespace engine {

namespace {

// The cast is unchecked: the caller must have tested the type's kind.
template <class T>
const T& as(const void* place) {
  return *static_cast<const T*>(place);
}

// Fields of the base come first. This order gives the positions when a struct is read from a list,
// so a new field in a base shifts those below it.
template <class F>
void eachStoredField(const ClassInfo& kind, F&& visit) {
  if (kind.base()) eachStoredField(*kind.base(), visit);
  for (auto& field : kind.fields()) {
    if (field.isStored && !field.isStatic) visit(field);
  }
}

// Objects and functions have no form in JSON and become null, just like none.
Json valueToJson(const Value& value) {
  switch (value.kind()) {
    case ValueKind::None:
    case ValueKind::Object:
    case ValueKind::Callable:
      return nullptr;
    case ValueKind::Bool:
      return value.boolean();
    // Kept apart from the other integers because integer() is signed and couldn't hold the upper
    // half of the range.
    case ValueKind::Uint64:
      return *value.as<uint64_t>();
    case ValueKind::Int32:
    case ValueKind::Uint32:
    case ValueKind::Int64:
      return value.integer();
    case ValueKind::Float:
      // Widening a float directly would show its rounding: 0.1f as a double is about 0.1000000015.
      return decimalValue(*value.as<float>());
    case ValueKind::Double:
      return value.number();
    case ValueKind::Text:
      return value.text();
    case ValueKind::Bytes:
      return base64(*value.as<Bytes>());
    case ValueKind::Vec2:
      return toJson(*value.as<Vec2>());
    case ValueKind::Vec3:
      return toJson(*value.as<Vec3>());
    case ValueKind::Vec4:
      return toJson(*value.as<Vec4>());
    case ValueKind::Quat:
      return toJson(*value.as<Quat>());
    case ValueKind::Color:
      return toJson(*value.as<Color>());
    case ValueKind::DateTime:
      return value.as<DateTime>()->isoText();
    case ValueKind::List: {
      Json json = Json::array();
      for (auto& item : value.list()) json.push_back(valueToJson(item));
      return json;
    }
    case ValueKind::Dict: {
      Json json = Json::object();
      for (auto& [key, item] : value.dict()) json[key] = valueToJson(item);
      return json;
    }
    case ValueKind::Struct:
      return toJson(*value.as<StructValue>()->type, value.as<StructValue>()->value.get());
  }
  return nullptr;
}

// Goes by the JSON alone, so what was written from bytes or a date comes back as a text.
Value valueFromJson(const Json& json) {
  if (json.is_boolean()) return json.get<bool>();
  if (json.is_string()) return json.get<std::string>();
  if (json.is_number_float()) return json.get<double>();
  if (json.is_number_integer()) {
    // Numbers become int64_t where they fit: 7 does, while 9223372036854775808 is one too many and
    // stays unsigned.
    if (json.is_number_unsigned() && json.get<uint64_t>() > INT64_MAX) return json.get<uint64_t>();
    return json.get<int64_t>();
  }
  if (json.is_array()) {
    Value::List list;
    for (auto& item : json) list.push_back(valueFromJson(item));
    return list;
  }
  if (json.is_object()) {
    Dict dict;
    for (auto& [key, item] : json.items()) dict.set(key, valueFromJson(item));
    return dict;
  }
  return {};
}

[[noreturn]] void refuse(const char* wanted, const Json& json) {
  std::string found = jsonText(json);
  // Keeps the message short when a whole list or object is in the wrong place.
  if (found.size() > 40) found = found.substr(0, 40) + "...";
  throw JsonError(std::string("expected ") + wanted + ", found " + found);
}

template <class T>
void store(void* place, T value) {
  *static_cast<T*>(place) = std::move(value);
}

void storeInteger(const TypeInfo& type, void* place, const Json& json) {
  const double real = json.is_number_float() ? json.get<double>() : 0;
  // 3.0 passes as 3 and 3.5 doesn't. From 2^53 on, a double can't hold each whole number, so such
  // values are refused. For integers `real` is 0 and passes.
  const bool isWhole = json.is_number() && real == std::trunc(real) && std::abs(real) < 0x1p53;
  const int64_t number = isWhole ? json.get<int64_t>() : 0;
  // For one signed byte the shift is 64 - 8 + 1 = 57, which leaves 127, and the lowest is -128.
  // One unsigned byte shifts by 56 and leaves 255.
  const uint64_t highest = UINT64_MAX >> (64 - 8 * type.size + type.isSigned);
  const int64_t lowest = type.isSigned ? -static_cast<int64_t>(highest) - 1 : 0;
  // Beyond the signed range, the same bits are a negative number.
  const bool isHuge = json.is_number_unsigned() && number < 0;
  // A huge number fits only where the highest is UINT64_MAX, in an unsigned type of eight bytes.
  // Elsewhere cmp_less_equal keeps a negative number from being compared as a large unsigned one.
  const bool fits =
      isHuge ? highest == UINT64_MAX : number >= lowest && std::cmp_less_equal(number, highest);
  if (!isWhole || !fits) refuse("a whole number in range", json);
  setWholeNumber(type, place, number);
}

// The reference points into `json` and is valid only as long as that is unchanged.
const std::string& text(const Json& json, const char* wanted) {
  if (!json.is_string()) refuse(wanted, json);
  return json.get_ref<const std::string&>();
}

// Flags go together to numbers without a name. Constants that are numbered in a row are no flags.
bool isCombination(const Enumeration& names, int64_t number) {
  int64_t flags = 0;
  std::set<int64_t> known;
  for (auto& [name, constant] : names.values()) {
    known.insert(constant);
    // Only constants with a single bit count as flags; 0 and ready-made combinations add none.
    if (std::has_single_bit(static_cast<uint64_t>(constant))) flags |= constant;
  }
  // 0, 1, 2 is a row, as 2 - 0 + 1 equals the three constants. 0, 1, 2, 4 is none, as 5 is not 4:
  // there 6 passes as 2 and 4 together, and 8 is refused.
  const bool isRow = known.empty() || *known.rbegin() - *known.begin() + 1 == std::ssize(known);
  // A constant with a bit that no flag has, such as 5 beside 0 and 1, shows that these are no
  // flags.
  return !isRow && !(number & ~flags) &&
         std::ranges::none_of(known, [&](int64_t constant) { return constant & ~flags; });
}

void storeConstant(const TypeInfo& type, void* place, const Json& json) {
  if (json.is_number_integer()) {
    const auto number = json.get<int64_t>();
    // Without an enumeration to ask, each whole number is accepted. A name is then refused below,
    // as nothing can look it up.
    const bool isKnown =
        !type.names || !type.names->name(number).empty() || isCombination(*type.names, number);
    if (!isKnown) refuse("a constant", json);
    return setWholeNumber(type, place, number);
  }
  auto number =
      type.names ? type.names->number(text(json, "the name of a constant")) : std::nullopt;
  if (!number) refuse("the name of a constant", json);
  setWholeNumber(type, place, *number);
}

// Keys of maps are texts in JSON, whatever they are here.
void readKey(const TypeInfo& type, void* place, const std::string& key) {
  if (type.kind == TypeKind::Enum) return storeConstant(type, place, key);
  // Refused before the conversion, so that the error quotes the key.
  if (type.kind != TypeKind::Text && !parseDouble(key)) refuse("a number as key", key);
  fromValue(type, place, key);
}

}  // namespace

// --- Writing ---

Json fieldsToJson(const ClassInfo& kind, const void* self) {
  Json json = Json::object();
  eachStoredField(kind, [&](const FieldInfo& field) {
    // A field that has the name of one in a base overwrites its member, which agrees with
    // ClassInfo::field() finding the lower one.
    Json& member = json[std::string(field.name)];
    if (field.isProperty()) {
      LocalCall call;
      (*field.get)(const_cast<void*>(self), call);
      AnyPlace value(*field.type);
      // Back into the field's own type, so that toJson() can treat it by that type and write, say,
      // the name of a constant.
      fromValue(*field.type, value.get(), call.results().at(0));
      member = toJson(*field.type, value.get());
    } else {
      member = toJson(*field.type, field.address(const_cast<void*>(self)));
    }
  });
  return json;
}

Json toJson(const TypeInfo& type, const void* place) {
  switch (type.kind) {
    case TypeKind::Value:
      return valueToJson(as<Value>(place));
    case TypeKind::Enum: {
      int64_t number = wholeNumber(type, place);
      std::string_view name = type.names ? type.names->name(number) : "";
      return name.empty() ? Json(number) : Json(name);
    }
    case TypeKind::Optional: {
      void* held = type.optional().get(const_cast<void*>(place));
      return held ? toJson(*type.element, held) : Json(nullptr);
    }
    case TypeKind::List: {
      Json json = Json::array();
      auto& ops = type.list();
      for (size_t i = 0, n = ops.size(place); i < n; ++i) {
        json.push_back(toJson(*type.element, ops.at(const_cast<void*>(place), i)));
      }
      return json;
    }
    case TypeKind::Map: {
      // each() takes a plain function and a context, so the lambda can't capture and gets its
      // state through this struct.
      struct Walk {
        const TypeInfo& type;
        Json json;
      } walk{type, Json::object()};
      type.map().each(const_cast<void*>(place), &walk,
                      [](void* context, const void* key, void* value) {
                        auto& walk = *static_cast<Walk*>(context);
                        Json name = toJson(*walk.type.key, key);
                        walk.json[jsonPlainText(name)] = toJson(*walk.type.element, value);
                      });
      // A member of a local isn't moved by itself on return; without the move the whole object
      // would be copied.
      return std::move(walk.json);
    }
    case TypeKind::Struct:
      // Compared by the identity of the type, before its fields are considered: a date is one
      // text.
      if (&type == &typeOf<DateTime>()) return as<DateTime>(place).isoText();
      return fieldsToJson(type.described(), place);
    default:
      return valueToJson(toValue(type, place));
  }
}

// --- Reading ---

void JsonReader::read(const TypeInfo& type, void* place, const Json& json) {
  // Must precede the test for null, which is a proper content for a Value.
  if (type.kind == TypeKind::Value) return store(place, valueFromJson(json));
  // For the other types null means the none value, so the cases below never see it.
  if (json.is_null()) return fromValue(type, place, {});
  switch (type.kind) {
    case TypeKind::Void:
    case TypeKind::Value:
    case TypeKind::Function:
      return;
    case TypeKind::Bool:
      if (!json.is_boolean()) refuse("true or false", json);
      return store(place, json.get<bool>());
    case TypeKind::Integer:
      return storeInteger(type, place, json);
    case TypeKind::Float:
      if (!json.is_number()) refuse("a number", json);
      return store(place, json.get<float>());
    case TypeKind::Double:
      if (!json.is_number()) refuse("a number", json);
      return store(place, json.get<double>());
    case TypeKind::Text:
      return store(place, text(json, "a text"));
    case TypeKind::Bytes:
      // Malformed Base64 arrives as std::invalid_argument and leaves as JsonError, the only kind
      // that readFields() catches.
      try {
        return store(place, fromBase64(text(json, "a text in Base64")));
      } catch (const std::invalid_argument&) {
        refuse("a text in Base64", json);
      }
    case TypeKind::Enum:
      return storeConstant(type, place, json);
    case TypeKind::Dict:
      if (!json.is_object()) refuse("an object", json);
      return store(place, valueFromJson(json).dict());
    case TypeKind::Class:
      // An unknown class name is no error: it stores null.
      return store(place, ClassInfo::tryFind(text(json, "the name of a class")));
    case TypeKind::Object:
      return reference(type, place, json);
    case TypeKind::Optional:
      return read(*type.element, type.optional().emplace(place), json);
    case TypeKind::List: {
      if (!json.is_array()) refuse("a list", json);
      auto& ops = type.list();
      // The list is replaced, not merged. Each element is inserted first and read in place, so
      // after an error the list holds the elements up to and including the refused one.
      ops.clear(place);
      for (auto& item : json) {
        size_t index = ops.size(place);
        readPart(std::to_string(index), *type.element, ops.insert(place, index), item);
      }
      return;
    }
    case TypeKind::Map: {
      if (!json.is_object()) refuse("an object", json);
      type.map().clear(place);
      // One place serves for the keys of all entries; readKey() overwrites it each time.
      AnyPlace key(*type.key);
      for (auto& [name, item] : json.items()) {
        readKey(*type.key, key.get(), name);
        readPart(name, *type.element, type.map().insert(place, key.get()), item);
      }
      return;
    }
    case TypeKind::Struct: {
      if (&type == &typeOf<DateTime>()) {
        auto time = DateTime::parseIso(text(json, "a date"));
        if (!time) refuse("a date", json);
        return store(place, *time);
      }
      return readFields(type.described(), place, json);
    }
  }
}

void JsonReader::readFields(const ClassInfo& kind, void* self, const Json& json) {
  // A list fills the fields by position. For x, y, z, [1, 2] sets x and y and leaves z alone; a
  // fourth value is refused, after the first three were stored.
  if (json.is_array()) {
    size_t next = 0;
    eachStoredField(kind, [&](const FieldInfo& field) {
      if (next < json.size()) readField(field, self, json[next++]);
    });
    if (next < json.size()) refuse("fewer values", json);
    return;
  }
  // A single number counts as a list of one and sets the first stored field.
  if (json.is_number()) return readFields(kind, self, Json::array({json}));
  if (!json.is_object()) refuse("an object", json);
  for (auto& [name, item] : json.items()) {
    const FieldInfo* field = kind.field(name);
    // Fields that aren't stored are treated like unknown names. Fields that the JSON doesn't
    // mention keep their values.
    if (!field || !field->isStored || field->isStatic) {
      unknownField(kind, name);
      continue;
    }
    try {
      readField(*field, self, item);
    } catch (const JsonError& error) {
      // If this returns instead of throwing, reading goes on with the next member.
      wrongField(kind, *field, error);
    }
  }
}

void JsonReader::readField(const FieldInfo& field, void* self, const Json& json) {
  if (!field.isProperty()) return readPart(field.name, *field.type, field.address(self), json);
  if (!field.set) return;
  // Starts from a fresh value without asking the getter, so parts that the JSON leaves out don't
  // come from the object. A property without a setter was skipped above.
  AnyPlace value(*field.type);
  readPart(field.name, *field.type, value.get(), json);
  LocalCall call({toValue(*field.type, value.get())});
  (*field.set)(self, call);
}

void JsonReader::readPart(std::string_view name, const TypeInfo& type, void* place,
                          const Json& json) {
  struct Part {
    std::string& path;
    size_t length = path.size();
    // Cuts the path back on errors too, so unknownField() and wrongField() find it at the
    // enclosing value.
    ~Part() { path.resize(length); }
  } part{path_};
  // "materials" and then "2" give "materials.2"; at the outermost level there is no dot.
  if (!path_.empty()) path_ += '.';
  path_ += name;
  read(type, place, json);
}

// Leaves the place as it is, so an object field keeps what it held.
void JsonReader::reference(const TypeInfo&, void*, const Json&) {}

void JsonReader::unknownField(const ClassInfo&, std::string_view) {}

// Each level puts its name in front while the error travels outwards: a bad x in a position reads
// "position": "x": expected a number, and so on.
void JsonReader::wrongField(const ClassInfo&, const FieldInfo& field, const JsonError& error) {
  throw JsonError("\"" + std::string(field.name) + "\": " + error.what());
}

}  // namespace engine
