/*
 * Checks where a material's values come from and who shares them. Numbers, colours, texture
 * settings, keywords and the queue live in the material, while its shader supplies defaults and
 * says which properties are declared. Renderers hold materials in slots and make a private copy
 * only on request; tweens write to the same values over time. Bundles bring in both materials and
 * shaders, and an opened bundle's shader hides a built-in one of the same name until the bundle is
 * closed.
 */
#include "engine/render/material.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/content/bundle.h"
#include "engine/content/packer.h"
#include "engine/render/material_tweens.h"
#include "engine/render/renderer.h"
#include "engine/render/textures/texture.h"
#include "engine/scene/scene_object.h"
#include "support/captured_log.h"
#include "support/test_clock.h"

namespace engine {
namespace {

using testing::ElementsAre;

TEST(Material, RendererSlotsKeepSharedAndOwnMaterialsApart) {
  auto shared = make<Material>(Shader::find("Textured"));
  shared->setName("Face");
  auto* a = SceneObject::create("a")->add<MeshRenderer>();
  auto* b = SceneObject::create("b")->add<MeshRenderer>();
  a->setMaterials({shared, shared});
  b->setMaterials({shared});

  // The first call puts a copy into slot 0 and later calls return that copy. From then on
  // sharedMaterial() of this renderer gives the copy too, while slot 1 and the other renderer keep
  // the original.
  Ref<Material> own = a->ownMaterial();
  EXPECT_EQ(a->ownMaterial(), own);
  own->setNumber("_Gloss", 3);
  EXPECT_NE(own, shared);
  EXPECT_EQ(own->name(), "Face");
  EXPECT_EQ(shared->number("_Gloss"), 0);
  EXPECT_EQ(b->sharedMaterial(), shared);
  EXPECT_EQ(a->sharedMaterial()->number("_Gloss"), 3);
  EXPECT_EQ(a->sharedMaterials()[1], shared);

  // A copy of the object shares them until it asks for its own.
  auto* copied = copy(&a->object())->get<MeshRenderer>();
  EXPECT_EQ(copied->sharedMaterial(), own);
  // Being private is a matter of each renderer: the copied one finds a material that belongs to
  // another, so it makes a new one.
  EXPECT_NE(copied->ownMaterial(), own);

  // Assigned ones go in as they are.
  auto given = make<Material>();
  a->setMaterial(given);
  b->setMaterials({given});
  // Changed only after both assignments, so the texture shows up in both renderers only if neither
  // setter made a copy.
  given->setMainTexture(whiteTexture());
  EXPECT_EQ(a->sharedMaterial()->mainTexture(), whiteTexture());
  EXPECT_EQ(b->sharedMaterial()->mainTexture(), whiteTexture());
}

TEST(Material, TweensDriveItsValues) {
  TestClock clock;
  auto material = make<Material>();
  material->setNumber("_Energy", 2);
  tweenNumber(*material, "_Energy", 4, 1)->setEase(ease::Linear);
  tweenColor(*material, {0, 0, 0, 0}, 1)->setEase(ease::Linear);
  // This colour was not set before, and 2 halfway to 4 means that it starts from 0.
  tweenColor(*material, {4, 0, 0, 0}, 1, "_EmissionColor")->setEase(ease::Linear);
  auto slide = tweenTextureOffset(*material, {1, 2}, 1);
  slide->setEase(ease::Linear);
  // With AddUp each round goes on from where the last one ended: after 1.5 seconds the offset is
  // 1.5 * (1, 2) = (1.5, 3).
  slide->setLoops(-1, LoopKind::AddUp);
  // Set after the tween was made, and 0.5 halfway to zero needs this white as the start.
  material->setMainColor(kWhite);
  clock.step(0.5);
  EXPECT_EQ(material->number("_Energy"), 3);
  EXPECT_EQ(material->mainColor(), (Color{0.5, 0.5, 0.5, 0.5}));
  EXPECT_EQ(material->color("_EmissionColor"), (Color{2, 0, 0, 0}));
  clock.step(1);
  EXPECT_EQ(material->textureOffset("_MainTex"), Vec2(1.5, 3));
  // This loop has no last round, so it must be stopped by hand.
  slide->kill();
}

TEST(Material, KeepsWhatTheShaderDoesNotDeclare) {
  // The shader's name, queue and defaults are read from the JSON in its leading comment.
  auto shader =
      make<Shader>(R"(/* {"name": "Test", "queue": 2450, "properties": {"_Cut": 0.5}} */)");
  auto material = make<Material>(shader.get());
  EXPECT_TRUE(material->has("_Cut"));
  EXPECT_EQ(material->number("_Cut"), 0.5f);
  EXPECT_FALSE(material->has("_CustomAlphaFactor"));
  // Setting a value does not declare it: has() asks the shader, number() finds the stored value
  // all the same.
  material->setNumber(ShaderProperty("_CustomAlphaFactor").id, 2);
  EXPECT_FALSE(material->has("_CustomAlphaFactor"));
  EXPECT_EQ(material->number("_CustomAlphaFactor"), 2);

  EXPECT_EQ(material->queue(), 2450);
  material->setQueue(3001);
  material->setKeyword("GREY", true);
  material->setTextureOffset("_MainTex", {0.5f, 0});
  // The values must survive the loss of the shader, since they are copied from here below.
  material->setShader(nullptr);

  auto other = make<Material>(shader.get());
  other->setName("Other");
  other->setNumber("_Old", 1);
  // Copying replaces the whole set of values, so "_Old" vanishes, but the name and the shader
  // stay.
  other->copyPropertiesFrom(*material);
  EXPECT_EQ(other->name(), "Other");
  EXPECT_EQ(other->shader(), shader);
  EXPECT_EQ(other->queue(), 3001);
  EXPECT_THAT(other->keywords(), ElementsAre("GREY"));
  EXPECT_EQ(other->textureScale("_MainTex"), Vec2(1));
  EXPECT_EQ(other->textureOffset("_MainTex"), Vec2(0.5f, 0));
  EXPECT_FALSE(other->isSet("_Old"));
}

TEST(Material, BuiltInShadersComeBack) {
  // A built-in shader is made again when next asked for, whereas an unknown name gives null.
  destroyNow(Shader::find("Textured"));
  EXPECT_FALSE(Shader::find("Unknown"));
  EXPECT_TRUE(Shader::find("Textured"));
}

TEST(Material, LoadsFromBundlesAndFindsShadersByTheirName) {
  EXPECT_FALSE(Shader::find("Cards/Gold"));
  Shader* builtIn = Shader::find("Textured");
  auto packed = packBundles(parseJson(R"({
      "shaders": {"assets": [{"name": "Assets/gold.shader", "content": "/* {\"name\": \"Cards/Gold\"} */"},
                             {"name": "Assets/own.shader", "content": "/* {\"name\": \"Textured\"} */"}]},
      "cards": {"assets": [{"name": "Assets/Gold.mat", "content": {
          "shader": {"asset": "Cards/Gold"}, "queue": 3100, "keywords": ["SHINY"],
          "numbers": {"_Gloss": 0.25}, "vectors": {"_Color": [1, 0.5, 0, 1]},
          "textures": {"_MainTex": {"texture": {"asset": "a.png"}, "scale": [2, 2]}}}}]},
      "textures": {"assets": [{"name": "a.png", "content": "", "kinds": {"Texture": {}}}]}})"));
  // Opening is enough to make the shaders findable by name; none is loaded explicitly.
  Bundle* shaders = Bundle::open(packed["shaders"]);
  EXPECT_EQ(Shader::find("Cards/Gold")->name(), "Cards/Gold");
  EXPECT_NE(Shader::find("Textured"), builtIn);  // content has one of its own
  // The path is matched without regard to case, yet the name keeps the case of the packed file.
  auto* gold = Bundle::open(packed["cards"])->load<Material>("assets/gold.mat");
  ASSERT_TRUE(gold);
  EXPECT_EQ(gold->name(), "Gold");
  EXPECT_EQ(gold->shader(), Shader::find("Cards/Gold"));
  EXPECT_EQ(gold->queue(), 3100);
  EXPECT_TRUE(gold->keyword("SHINY"));
  EXPECT_EQ(gold->number("_Gloss"), 0.25f);
  EXPECT_EQ(gold->mainColor(), (Color{1, 0.5f, 0, 1}));
  EXPECT_EQ(gold->textureScale("_MainTex"), Vec2(2));
  // Closing with true also destroys what came from the bundle, so the material, still alive, is
  // left without a shader.
  shaders->close(true);
  EXPECT_FALSE(gold->shader());
  EXPECT_FALSE(Shader::find("Cards/Gold"));
  EXPECT_EQ(Shader::find("Textured"), builtIn);
}

}  // namespace
}  // namespace engine
