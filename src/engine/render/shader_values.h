// Values that go to shaders by name.
#pragma once

#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "engine/base/color.h"
#include "engine/object/description.h"

namespace engine {

class Texture;

// The name of a value, or the number that stands for it. Numbers stay the same as long as the
// program runs.
struct ShaderProperty {
  ShaderProperty(int known) : id(known) {}
  ShaderProperty(std::string_view name);
  ShaderProperty(const std::string& name) : ShaderProperty(std::string_view(name)) {}
  ShaderProperty(const char* name) : ShaderProperty(std::string_view(name)) {}

  const std::string& name() const;
  friend bool operator==(ShaderProperty, ShaderProperty) = default;

  int id;
};

// A texture and how it lies on the surface.
struct TextureValue {
  static void describe(Class<TextureValue>& c);

  Ref<Texture> texture;
  Vec2 scale{1};
  Vec2 offset{0};
};

// What materials, renderers and the whole picture hand to shaders. Whole numbers and others are one
// kind, so are colours and 4-vectors. A value that isn't there reads as 0, none or empty.
class ShaderValues {
 public:
  float number(ShaderProperty property) const { return get<float>(property); }
  void setNumber(ShaderProperty property, float value) { set(property, value); }
  Vec4 vector(ShaderProperty property) const { return get<Vec4>(property); }
  void setVector(ShaderProperty property, Vec4 value) { set(property, value); }
  Color color(ShaderProperty property) const { return toColor(vector(property)); }
  void setColor(ShaderProperty property, Color value) { set(property, toVec4(value)); }
  Mat4 matrix(ShaderProperty property) const { return get<Mat4>(property); }
  void setMatrix(ShaderProperty property, const Mat4& value) { set(property, value); }

  // Setting one of the three keeps the others.
  Texture* texture(ShaderProperty property) const { return get<TextureValue>(property).texture; }
  void setTexture(ShaderProperty property, Texture* texture);
  Vec2 textureScale(ShaderProperty property) const { return get<TextureValue>(property).scale; }
  void setTextureScale(ShaderProperty property, Vec2 scale);
  Vec2 textureOffset(ShaderProperty property) const { return get<TextureValue>(property).offset; }
  void setTextureOffset(ShaderProperty property, Vec2 offset);

  // As long as the last one that was set. The shader gets no more than it declares.
  const std::vector<float>& numbers(ShaderProperty property) const;
  void setNumbers(ShaderProperty property, std::vector<float> values);
  const std::vector<Vec4>& vectors(ShaderProperty property) const;
  void setVectors(ShaderProperty property, std::vector<Vec4> values);

  bool isSet(ShaderProperty property) const { return find(property.id) != nullptr; }
  bool empty() const { return values_.empty(); }
  void clear() { values_.clear(); }

  using Value =
      std::variant<float, Vec4, TextureValue, Mat4, std::vector<float>, std::vector<Vec4>>;
  const Value* find(int id) const;
  // Ordered by the numbers of the properties.
  const std::vector<std::pair<int, Value>>& all() const { return values_; }

  // The part that templates and materials store, by name.
  template <class T>
  std::map<std::string, T> stored() const;
  template <class T>
  void store(const std::map<std::string, T>& values);

 private:
  template <class T>
  T get(ShaderProperty property) const {
    const Value* value = find(property.id);
    const T* held = value ? std::get_if<T>(value) : nullptr;
    return held ? *held : T{};
  }
  Value& at(int id);
  template <class T>
  void set(ShaderProperty property, T value) {
    at(property.id) = std::move(value);
  }
  TextureValue& textureAt(ShaderProperty property);

  std::vector<std::pair<int, Value>> values_;
};

// What every shader gets unless its material says otherwise.
extern ShaderValues globalShaderValues;

// Distance fog, handed to all shaders as "_FogColor" and "_FogRange" (on or off, start, end).
struct Fog {
  static void describe(Class<Fog>& c);

  static inline bool enabled = false;
  static inline Color color{0.5f, 0.5f, 0.5f, 1};
  static inline float start = 0, end = 300;
};

}  // namespace engine
