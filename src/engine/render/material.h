// A shader with the values it draws with.
#pragma once

#include "engine/render/shader.h"
#include "engine/render/shader_values.h"

namespace engine {

// Writing to it is seen by everybody who uses it.
class Material final : public Asset, public ShaderValues {
 public:
  static void describe(Class<Material>& c);
  explicit Material(Shader* shader = nullptr) : shader_(shader) {}
  // A full copy, name included.
  explicit Material(const Material* source);

  // None draws with the default shader. The values survive the change.
  Shader* shader() const { return shader_; }
  void setShader(Shader* shader) { shader_ = shader; }

  // The shader's until it has been set.
  int queue() const;
  void setQueue(int queue) { queue_ = queue; }

  // Whether the shader declares the property. Others are kept and handed over all the same.
  bool has(ShaderProperty property) const;

  // An unset value is the one that the shader declares.
  float number(ShaderProperty property) const;
  Vec4 vector(ShaderProperty property) const;
  Color color(ShaderProperty property) const { return toColor(vector(property)); }

  // "_MainTex" and "_Color".
  Texture* mainTexture() const;
  void setMainTexture(Texture* texture);
  Color mainColor() const;
  void setMainColor(Color color);

  bool keyword(const std::string& name) const;
  void setKeyword(const std::string& name, bool on);
  const std::vector<std::string>& keywords() const { return keywords_; }

  // Values, keywords and queue; name and shader stay.
  void copyPropertiesFrom(const Material& other);

 private:
  void copyFrom(const Asset& source) override;

  Ref<Shader> shader_;
  int queue_ = -1;
  std::vector<std::string> keywords_;  // in alphabetical order
};

}  // namespace engine
