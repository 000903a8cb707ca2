/*
 * Gives each property name a number and keeps shader values in lists sorted by these numbers.
 * Setters reach their entry through at(), which inserts it where it is missing; getters use find()
 * and fall back to an empty value. Numbers depend on the order in which names first turn up in a
 * run, so stored() and store() translate to and from names for anything that is kept longer.
 */
#include "engine/render/shader_values.h"

#include <deque>

#include "engine/render/textures/texture.h"

namespace engine {

namespace {

struct Names {
  // A deque, because its strings stay where they are when it grows at the end. The keys of ids
  // look into them, so no name may be removed or changed.
  std::deque<std::string> names;
  std::unordered_map<std::string_view, int> ids;
};
Names& names() {
  static Names all;
  return all;
}

// Returns a reference, so a missing value, or one of another kind, needs an empty object that
// lasts: one for each type.
template <class T>
const T& heldOr(const ShaderValues::Value* value) {
  static const T none{};
  const T* held = value ? std::get_if<T>(value) : nullptr;
  return held ? *held : none;
}

}  // namespace

ShaderProperty::ShaderProperty(std::string_view name) {
  auto& [texts, ids] = names();
  if (auto found = ids.find(name); found != ids.end()) {
    id = found->second;
    return;
  }
  // The number is the index in the deque: the first name gets 0, the next 1. It must be taken
  // before the name is added.
  id = static_cast<int>(texts.size());
  // The key has to view the string in the deque, not the caller's text, which may be gone after
  // the call.
  ids.emplace(texts.emplace_back(name), id);
}

// Throws for a number that was never given to a name.
const std::string& ShaderProperty::name() const { return names().names.at(id); }

// --- Values ---

const ShaderValues::Value* ShaderValues::find(int id) const {
  auto found = std::lower_bound(values_.begin(), values_.end(), id,
                                [](auto& entry, int id) { return entry.first < id; });
  return found != values_.end() && found->first == id ? &found->second : nullptr;
}

// With entries 2 and 7, asking for 5 inserts between them, which keeps the order that the binary
// search relies on. A new entry starts as the number 0. The reference holds only until the next
// insertion or clear().
ShaderValues::Value& ShaderValues::at(int id) {
  auto place = std::lower_bound(values_.begin(), values_.end(), id,
                                [](auto& entry, int id) { return entry.first < id; });
  if (place == values_.end() || place->first != id) place = values_.emplace(place, id, Value{});
  return place->second;
}

TextureValue& ShaderValues::textureAt(ShaderProperty property) {
  Value& value = at(property.id);
  // A value of another kind gives way to a plain texture value: no texture, scale 1, offset 0. So
  // the scale may be set before the texture.
  if (!std::holds_alternative<TextureValue>(value)) value = TextureValue();
  return std::get<TextureValue>(value);
}

void ShaderValues::setTexture(ShaderProperty property, Texture* texture) {
  textureAt(property).texture = texture;
}
void ShaderValues::setTextureScale(ShaderProperty property, Vec2 scale) {
  textureAt(property).scale = scale;
}
void ShaderValues::setTextureOffset(ShaderProperty property, Vec2 offset) {
  textureAt(property).offset = offset;
}

// The reference looks into this object and does not survive a change to its values.
const std::vector<float>& ShaderValues::numbers(ShaderProperty property) const {
  return heldOr<std::vector<float>>(find(property.id));
}
void ShaderValues::setNumbers(ShaderProperty property, std::vector<float> values) {
  set(property, std::move(values));
}
const std::vector<Vec4>& ShaderValues::vectors(ShaderProperty property) const {
  return heldOr<std::vector<Vec4>>(find(property.id));
}
void ShaderValues::setVectors(ShaderProperty property, std::vector<Vec4> values) {
  set(property, std::move(values));
}

template <class T>
std::map<std::string, T> ShaderValues::stored() const {
  std::map<std::string, T> byName;
  for (auto& [id, value] : values_) {
    // Values of other kinds are left out; it takes one call per type to get them all.
    if (auto* held = std::get_if<T>(&value)) byName[ShaderProperty(id).name()] = *held;
  }
  return byName;
}

template <class T>
void ShaderValues::store(const std::map<std::string, T>& values) {
  // Adds and overwrites, but removes nothing: names that are not in the map keep their values.
  for (auto& [name, value] : values) set(ShaderProperty(name), value);
}

// The bodies of both templates stand in this source file, so other files can use them only for the
// types listed here.
template std::map<std::string, float> ShaderValues::stored() const;
template std::map<std::string, Vec4> ShaderValues::stored() const;
template std::map<std::string, TextureValue> ShaderValues::stored() const;
template void ShaderValues::store(const std::map<std::string, float>&);
template void ShaderValues::store(const std::map<std::string, Vec4>&);
template void ShaderValues::store(const std::map<std::string, TextureValue>&);

ShaderValues globalShaderValues;

void TextureValue::describe(Class<TextureValue>& c) {
  c.name("TextureValue");
  c.fields<&TextureValue::texture, &TextureValue::scale, &TextureValue::offset>();
}

}  // namespace engine
