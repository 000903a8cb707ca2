/*
 * Answers what a material draws with: a number or vector set on it wins, otherwise the one its
 * shader declares is taken. Keywords live in a sorted list without doubles, which the lookups
 * search by halves. Copying comes in two depths: copyFrom takes the shader and then calls
 * copyPropertiesFrom for the rest. The description at the end opens all this to scripts and
 * storage, with the accessors that take a property offered both by name and by number.
 */
#include "engine/render/material.h"

#include "engine/content/asset_kind.h"
#include "engine/render/textures/texture.h"

namespace engine {

static const ShaderProperty kMainTexture("_MainTex"), kMainColor("_Color");

// A null source leaves an empty material: no shader, no keywords, queue unset. The name is set
// here because copyFrom doesn't carry it over.
Material::Material(const Material* source) {
  if (source) {
    setName(source->name());
    copyFrom(*source);
  }
}

// Any negative queue counts as unset, so setQueue(-1) goes back to following the shader, while 0
// is a real setting. Without a shader the answer is Geometry.
int Material::queue() const {
  if (queue_ >= 0) return queue_;
  return shader_ ? shader_->queue() : render_queue::Geometry;
}

bool Material::has(ShaderProperty property) const { return shader_ && shader_->property(property); }

// Past the first line the shader exists and declares the property, because `has` has checked both;
// the second line relies on that. A property that is neither set nor declared gets whatever
// ShaderValues answers for it.
Vec4 Material::vector(ShaderProperty property) const {
  if (isSet(property) || !has(property)) return ShaderValues::vector(property);
  return shader_->property(property)->value;
}

// The shader keeps its declared value as a vector even for a number, which is then the x of it.
float Material::number(ShaderProperty property) const {
  if (isSet(property) || !has(property)) return ShaderValues::number(property);
  return shader_->property(property)->value.x;
}

// The texture comes straight from the set values, without a look at the shader's declaration. The
// main color goes through `vector` and so does fall back on it.
Texture* Material::mainTexture() const { return texture(kMainTexture); }
void Material::setMainTexture(Texture* texture) { setTexture(kMainTexture, texture); }
Color Material::mainColor() const { return color(kMainColor); }
void Material::setMainColor(Color color) { setColor(kMainColor, color); }

bool Material::keyword(const std::string& name) const {
  return std::binary_search(keywords_.begin(), keywords_.end(), name);
}

// After the early return the name is missing if it is to be added and present if it is to go. So
// lower_bound finds either the gap that keeps the order or the very entry to erase: "B" goes into
// {"A", "C"} at index 1.
void Material::setKeyword(const std::string& name, bool on) {
  if (keyword(name) == on) return;
  auto place = std::lower_bound(keywords_.begin(), keywords_.end(), name);
  if (on)
    keywords_.insert(place, name);
  else
    keywords_.erase(place);
}

void Material::copyPropertiesFrom(const Material& other) {
  // The cast limits the assignment to the values. Assigning the whole material would take the
  // shader along.
  static_cast<ShaderValues&>(*this) = other;
  keywords_ = other.keywords_;
  // Copied as it is, so an unset queue stays unset and follows the shader of the receiver.
  queue_ = other.queue_;
}

void Material::copyFrom(const Asset& asset) {
  auto& source = static_cast<const Material&>(asset);
  shader_ = source.shader_;
  copyPropertiesFrom(source);
}

// --- Description ---

static const bool known = AssetKind::add({.kind = &classOf<Material>, .extensions = {"mat"}});

namespace {

// Scripts give a property by its name or its number.
template <auto M, class T>
struct ByProperty;
// Takes the type of a method apart to learn its result and the arguments after the property. Both
// lambdas get the same script name and differ in their first argument, from which a ShaderProperty
// is made. C is a parameter because methods inherited from ShaderValues have that class in their
// type, not Material.
template <auto M, class C, class R, class... A>
struct ByProperty<M, R (C::*)(ShaderProperty, A...)> {
  static void describe(Class<Material>& c, const char* name) {
    c.method<[](Material& self, const std::string& property, A... a) -> R {
      return (self.*M)(property, a...);
    }>(name);
    c.method<[](Material& self, int property, A... a) -> R { return (self.*M)(property, a...); }>(
        name);
  }
};
// A const method has a type of its own, which the form above doesn't match; this one drops the
// const and reuses it.
template <auto M, class C, class R, class... A>
struct ByProperty<M, R (C::*)(ShaderProperty, A...) const>
    : ByProperty<M, R (C::*)(ShaderProperty, A...)> {};

template <auto M>
void byProperty(Class<Material>& c, const char* name) {
  ByProperty<M, decltype(M)>::describe(c, name);
}

// One kind of the values, by name, as materials are stored.
template <class T>
void storedValues(Class<Material>& c, const char* name) {
  // The whole map of one value type is read and written at once, so storage holds what was set and
  // not the shader's defaults.
  c.property<[](const Material& self) { return self.stored<T>(); },
             [](Material& self, const std::map<std::string, T>& values) { self.store(values); }>(
       name)
      .stored();
}

}  // namespace

void Material::describe(Class<Material>& c) {
  c.name("Material").base<Asset>();
  c.constructor<Shader*>();
  c.constructor<const Material*>();
  // Scripts can fetch the number once and then pass it to the number forms of the methods below.
  c.function<[](const std::string& name) { return ShaderProperty(name).id; }>("propertyId");

  c.property<&Material::shader, &Material::setShader>().stored();
  c.property<&Material::queue, &Material::setQueue>().stored();
  c.field<&Material::keywords_>("keywords");
  storedValues<float>(c, "numbers");
  storedValues<Vec4>(c, "vectors");
  storedValues<TextureValue>(c, "textures");

  c.property<&Material::mainTexture, &Material::setMainTexture>();
  c.property<&Material::mainColor, &Material::setMainColor>("color");
  c.methods<&Material::keyword, &Material::setKeyword>();
  // Scripts may pass null, which changes nothing; the method itself takes a reference and couldn't
  // express that.
  c.method<[](Material& self, const Material* other) {
    if (other) self.copyPropertiesFrom(*other);
  }>("copyPropertiesFrom");

  byProperty<&Material::has>(c, "has");
  byProperty<&Material::number>(c, "getNumber");
  byProperty<&Material::setNumber>(c, "setNumber");
  byProperty<&Material::vector>(c, "getVector");
  byProperty<&Material::setVector>(c, "setVector");
  byProperty<&Material::color>(c, "getColor");
  byProperty<&Material::setColor>(c, "setColor");
  byProperty<&Material::texture>(c, "getTexture");
  byProperty<&Material::setTexture>(c, "setTexture");
  byProperty<&Material::textureScale>(c, "getTextureScale");
  byProperty<&Material::setTextureScale>(c, "setTextureScale");
  byProperty<&Material::textureOffset>(c, "getTextureOffset");
  byProperty<&Material::setTextureOffset>(c, "setTextureOffset");
  byProperty<&Material::numbers>(c, "getNumbers");
  byProperty<&Material::setNumbers>(c, "setNumbers");
  byProperty<&Material::vectors>(c, "getVectors");
  byProperty<&Material::setVectors>(c, "setVectors");
}

}  // namespace engine
