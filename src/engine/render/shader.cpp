/*
 * Turns shader texts into Shader assets and makes them known to the asset system. The constructor
 * reads name, queue, properties and passes from the JSON comment at the head of the text and keeps
 * the whole text as source; no GLSL is translated here. The entry for AssetKind tells how to read
 * a shader file, how to get its title and where built-in shaders are found, and Shader::find()
 * searches by way of findAsset(). The descriptions at the end name the fields that the JSON of a
 * pass may set.
 */
#include "engine/render/shader.h"

#include "engine/base/files.h"
#include "engine/base/text.h"
#include "engine/content/asset_kind.h"
#include "engine/content/bundle.h"
#include "engine/object/described_json.h"
#include "engine/render/built_in_shaders.h"
#include "engine/render/gpu.h"

namespace engine {

namespace {

// The JSON in the comment at the beginning.
Json headOf(const std::string& source) {
  size_t start = source.find("/*"), end = source.find("*/");
  if (start == std::string::npos || end == std::string::npos) {
    throw std::runtime_error("a shader begins with a comment that describes it");
  }
  return parseJson(std::string_view(source).substr(start + 2, end - start - 2));
}

// The form of the default value decides the kind: "white" makes a texture, [1, 1, 1, 1] a vector,
// and 0.5 a number, kept as (0.5, 0, 0, 0).
ShaderPropertyInfo readProperty(const std::string& name, const Json& value) {
  if (value.is_string()) return {name, PropertyKind::Texture, Vec4(0), value.get<std::string>()};
  if (value.is_array()) return {name, PropertyKind::Vector, fromJson<Vec4>(value)};
  return {name, PropertyKind::Number, Vec4(fromJson<float>(value), 0, 0, 0)};
}

Object* findBuiltIn(std::string_view name) {
  // The array is never freed, so no shader is destroyed through it when the program ends.
  static auto* const all = new Ref<Shader>[std::size(builtInShaders)];
  for (size_t i = 0; i < std::size(builtInShaders); ++i) {
    // A name can be read only from a finished shader, so the search makes each one it passes; an
    // unknown name makes them all.
    if (!all[i]) all[i] = make<Shader>(builtInShaders[i]);  // at first, or a script destroyed it
    if (equalIgnoringCase(all[i]->name(), name)) return all[i];
  }
  return nullptr;
}

}  // namespace

Shader::Shader(const std::string& source) : source_(source) {
  Json head = headOf(source);
  shaderName_ = jsonGet<std::string>(head, "name");
  queue_ = head.value("queue", queue_);
  const Json properties = head.value("properties", Json::object());
  for (auto& [name, value] : properties.items()) {
    // Has to come before push_back, while the size is still the index of the new property.
    propertyPlaces_.emplace(ShaderProperty(name).id, properties_.size());
    properties_.push_back(readProperty(name, value));
  }
  // Without "passes" there is one pass with the defaults of ShaderPass: no blending, back faces
  // culled, depth tested and written. An empty list gives no pass at all.
  passes_ = fromJson<std::vector<ShaderPass>>(head.value("passes", Json::array({Json::object()})));
}

// Stands here because destroying programs_ needs the full GpuProgram, which the header only
// declares.
Shader::~Shader() = default;

std::string Shader::nameIn(const std::string& source) {
  return jsonGet<std::string>(headOf(source), "name");
}

Shader* Shader::find(const std::string& name) {
  return findAsset<Shader>(name);  // content may bring its own for a built-in name
}

// The result points into the shader's own list and must not outlive the shader.
const ShaderPropertyInfo* Shader::property(ShaderProperty property) const {
  auto found = propertyPlaces_.find(property.id);
  return found == propertyPlaces_.end() ? nullptr : &properties_[found->second];
}

// --- Description ---

static const bool known =
    AssetKind::add({.kind = &classOf<Shader>,
                    .extensions = {"shader"},
                    .read = [](AssetFile file) -> AssetKind::Make {
                      // The maker holds its own copy of the text, so it can run when the file's
                      // content is gone.
                      return [source = std::string(withoutMark(ByteView(file.content).text()))] {
                        return make<Shader>(source);
                      };
                    },
                    .title =
                        [](const AssetFile& file) {
                          // Reads just the head, without making a shader. A mark before the
                          // comment does no harm, as headOf() searches for the comment's start.
                          return Shader::nameIn(std::string(ByteView(file.content).text()));
                        },
                    .builtIn = &findBuiltIn});

// The names by which a pass gives its blend and cull in JSON. A new constant has to be listed here
// too.
static const Enumeration blends(
    "Blend",
    constants<Blend::None, Blend::Alpha, Blend::Premultiplied, Blend::Add, Blend::Multiply>);
static const Enumeration culls("Cull", constants<Cull::None, Cull::Front, Cull::Back>);

void ShaderPass::describe(Class<ShaderPass>& c) {
  c.name("ShaderPass");
  c.fields<&ShaderPass::blend, &ShaderPass::cull, &ShaderPass::depthTest, &ShaderPass::depthWrite,
           &ShaderPass::plainAlpha>();
}

void Shader::describe(Class<Shader>& c) {
  c.name("Shader").base<Asset>();
  c.function<[](const std::string& name) { return Shader::find(name); }>("Find");
  c.property<&Shader::queue>();

  // What every shader gets.
  c.function<[](const std::string& name, float value) {
    // Replaces whatever the name held before, even a value of another kind.
    globalShaderValues.setNumber(name, value);
  }>("setGlobalNumber");
  c.function<[](const std::string& name, Color value) {
    globalShaderValues.setColor(name, value);
  }>("setGlobalColor");
  c.function<[](const std::string& name, const std::vector<Vec4>& values) {
    globalShaderValues.setVectors(name, values);
  }>("setGlobalVectors");
}

void Fog::describe(Class<Fog>& c) {
  c.name("Fog");
  c.fields<&Fog::enabled, &Fog::color, &Fog::start, &Fog::end>();
}

}  // namespace engine
