// How surfaces are drawn.
#pragma once

#include <string>
#include <vector>

#include "engine/base/vectors.h"
#include "engine/object/asset.h"
#include "engine/render/shader_values.h"

namespace engine {

class GpuProgram;

// Where a material stands in the order of drawing.
namespace render_queue {
enum {
  Background = 1000,
  Geometry = 2000,
  AlphaTest = 2450,
  LastOpaque = 2500,  // up to here near things are drawn first, and hide what is behind them
  Transparent = 3000,
  Overlay = 4000,
};
}

enum class Blend { None, Alpha, Premultiplied, Add, Multiply };
enum class Cull { None, Front, Back };

// One way over the triangles.
struct ShaderPass {
  static void describe(Class<ShaderPass>& c);

  Blend blend = Blend::None;
  Cull cull = Cull::Back;
  bool depthTest = true;
  bool depthWrite = true;
  // Its alpha is that of _MainTex, of the triangles and of _Color, multiplied: where all of them
  // are opaque, it is drawn without blending.
  bool plainAlpha = false;

  bool operator==(const ShaderPass&) const = default;
};

enum class PropertyKind { Number, Vector, Texture };

struct ShaderPropertyInfo {
  std::string name;
  PropertyKind kind = PropertyKind::Number;
  Vec4 value{0};        // of a number: x
  std::string texture;  // "white", "black", "gray" or "bump"
};

// A shader is one text in GLSL ES 3.00. It begins with a comment that holds JSON:
//   /* {"name": "Cards/Face", "queue": 2000,
//       "properties": {"_MainTex": "white", "_Color": [1, 1, 1, 1], "_Gloss": 0.5},
//       "passes": [{"blend": "Alpha", "cull": "Back", "depthWrite": false}]} */
// Vertex and fragment stage stand in `#ifdef VERTEX` and `#ifdef FRAGMENT`; further passes see
// PASS 1, 2 and so on, keywords of the material are defined as macros. What every shader has
// (attributes, matrices, fog) is declared in shader_prelude.h.
class Shader final : public Asset {
 public:
  static void describe(Class<Shader>& c);
  // Throws for a text without a proper beginning.
  explicit Shader(const std::string& source);
  ~Shader();

  // By the name in its text: built-in ones, then those of open bundles. None when unknown.
  static Shader* find(const std::string& name);
  static std::string nameIn(const std::string& source);

  int queue() const { return queue_; }
  const std::vector<ShaderPass>& passes() const { return passes_; }
  const std::vector<ShaderPropertyInfo>& properties() const { return properties_; }
  const ShaderPropertyInfo* property(ShaderProperty property) const;
  const std::string& source() const { return source_; }

  // The name in the text stays, whatever the file is called.
  const std::string& name() const override { return shaderName_; }
  void setName(const std::string&) override {}

 private:
  friend class GpuProgram;
  std::string source_, shaderName_;
  int queue_ = render_queue::Geometry;
  std::vector<ShaderPass> passes_;
  std::vector<ShaderPropertyInfo> properties_;
  std::unordered_map<int, size_t> propertyPlaces_;
  std::vector<std::unique_ptr<GpuProgram>> programs_;
};

}  // namespace engine
