/*
 * Checks how components write their animated values into the material of an image or renderer, and
 * whose material they touch. The fixture gives an image one known material; take reads a property
 * and overwrites it with -1, so a value that comes back as -1 was not written in between. Most
 * checks therefore go in the order change, step, take. Other tests cover materials that are
 * created, loaded, swapped or given back, and a light shared between objects.
 */
#include "fx/parts/material_parts.h"

#include <gmock/gmock.h>

#include "engine/render/effect_renderers.h"
#include "engine/scene/renewal.h"
#include "engine/scene/scene_object.h"
#include "fx/parts/auto_create_material.h"
#include "fx/parts/image_materials.h"
#include "support/captured_log.h"
#include "support/test_clock.h"
#include "ui/manager/held_loads.h"

namespace kvrn {
namespace {

struct MaterialPartsTest : testing::Test {
  CapturedLog log;
  TestClock clock;
  SceneObject* object = SceneObject::create("Object");
  Image* image = object->add<Image>();
  Ref<Material> material = make<Material>();

  MaterialPartsTest() { image->setMaterial(material); }
  // Takes it away, so that the next write shows.
  float take(const char* property) {
    const float value = material->number(property);
    material->setNumber(property, -1);
    return value;
  }
};

TEST_F(MaterialPartsTest, ValuesAreWrittenWhenTheyChange) {
  auto* hsb = object->add<AnimateImageMateriaHSB>();
  EXPECT_EQ(take("_MoveMaskFactor"), 1);
  // No value has changed since the component was added, so a 0 here proves that the first frame
  // writes them all.
  material->setNumber("_SAmount", -1);
  clock.step(0.1);
  EXPECT_EQ(take("_SAmount"), 0);  // all of them once
  hsb->HAmount = 0.5f;
  hsb->MoveTexureOffset = {0.25f, 0};
  clock.step(0.1);
  EXPECT_EQ(take("_HAmount"), 0.5f);
  // Only the changed amount was written; this one still holds the mark from the last take.
  EXPECT_EQ(take("_SAmount"), -1);
  EXPECT_EQ(material->textureOffset("_MoveMaskTex"), Vec2(0.25f, 0));
  clock.step(0.1);
  EXPECT_EQ(take("_HAmount"), -1);
  hsb->setEnabled(false);
  EXPECT_EQ(take("_MoveMaskFactor"), 0);
  hsb->setEnabled(true);
  EXPECT_EQ(take("_MoveMaskFactor"), 1);
}

TEST_F(MaterialPartsTest, AnyPropertyByItsName) {
  // The names are set while the object is hidden, so that the parts find them when they are
  // switched on.
  object->setActive(false);
  auto* number = object->add<AnimateImageMaterialFloat>();
  auto* color = object->add<AnimateImageMaterialColor>();
  auto* vector = object->add<AnimateImageMaterialVector>();
  auto* caught = object->add<AnimationMaterialFloatCatch>();
  number->_propertyName = "_Number";
  color->_propertyName = "_Tint";
  color->_value = {0, 0, 0, 0};
  vector->_propertyName = "_Vector";
  caught->propertyName = "_Caught";
  material->setNumber("_Number", -1);
  material->setColor("_Tint", kWhite);
  object->setActive(true);
  clock.step(0.1);
  EXPECT_EQ(take("_Number"), 0);
  EXPECT_EQ(material->color("_Tint"), kWhite);  // nothing to see yet
  // A vector that is still zero is not written at first, whereas the float above writes its 0.
  EXPECT_FALSE(material->isSet("_Vector"));
  EXPECT_EQ(take("_Caught"), 0);
  color->_value = {1, 0, 0, 1};
  vector->_value = {1, 2, 3, 4};
  clock.step(0.1);
  EXPECT_EQ(take("_Number"), -1);
  EXPECT_EQ(material->color("_Tint"), (Color{1, 0, 0, 1}));
  EXPECT_EQ(material->vector("_Vector"), Vec4(1, 2, 3, 4));
  EXPECT_EQ(take("_Caught"), 0);  // in every frame

  auto other = make<Material>();
  image->setMaterial(other);
  // The vector's value has not changed, so without this the new material would not be sure to get
  // it.
  vector->Refresh();
  clock.step(0.1);
  EXPECT_EQ(other->vector("_Vector"), Vec4(1, 2, 3, 4));
}

TEST_F(MaterialPartsTest, ValuesReachTheMaterialOfTheNextUse) {
  const Ref<SceneObject> source = SceneObject::createTemplate("Effect");
  source->add<Image>();
  source->add<AutoCreateMaterial>()->MatTempl = material;
  source->add<AnimateImageMaterialFloat>()->_propertyName = "_Number";
  SceneObject* used = copy(source);
  clock.step(0.1);
  used->setActive(false);
  // Renewing puts the used copy back to the state of its template while it is hidden. The float
  // must then write to the material the image has now, not to one remembered from the first use.
  ASSERT_TRUE(renew(*used, *source));
  used->setActive(true);
  used->get<AnimateImageMaterialFloat>()->_value = 0.5f;
  clock.step(0.1);
  EXPECT_EQ(used->get<Image>()->material()->number("_Number"), 0.5f);
  used->get<AutoCreateMaterial>()->DestroyMaterialIns();
  clock.step(0.1, 2);
  // Without its own material the image falls back to the default one, which other graphics share;
  // the 0.5 must not end up there.
  EXPECT_EQ(Graphic::defaultMaterial()->number("_Number"), 0);
}

TEST_F(MaterialPartsTest, AFlashGivesTheMaterialBack) {
  image->setMaterial(nullptr);
  auto* toggle = object->add<ImageWhiteToggle>();
  toggle->WhiteTrigger();
  // The reference keeps the flashing material alive, so it can still be read after the image has
  // let go of it.
  const Ref<Material> flashing = image->material();
  EXPECT_NE(flashing, Graphic::defaultMaterial());
  EXPECT_EQ(flashing->number("_WhiteToggle"), 1);
  toggle->setEnabled(false);
  toggle->WhiteTrigger();
  EXPECT_EQ(flashing->number("_WhiteToggle"), 0);
  EXPECT_EQ(image->material(), Graphic::defaultMaterial());

  image->setMaterial(material);
  toggle->mode = WhiteMode::CustomMat;
  toggle->WhiteTrigger();
  // In this mode the image keeps the material it was given.
  EXPECT_EQ(image->material(), material.get());
}

TEST_F(MaterialPartsTest, AMaskLiesOverItsRectangle) {
  RectTransform& rect = object->transform().makeRect();
  rect.setPivot({0, 0});
  rect.setSize({4, 2});
  rect.setLocalScale({2, 1, 1});
  rect.setPosition({10, 20, 0});  // it covers 10..18 and 20..22
  // The empty entry must be passed over.
  object->add<SimpleMask>()->mats = {material, nullptr};
  clock.step(0.1);
  auto uv = [&](Vec2 place) {
    return place * material->textureScale("_AlphaTex") + material->textureOffset("_AlphaTex");
  };
  // The rectangle is 4 * 2 = 8 wide and 2 high, so the scale is (1/8, 1/2) and the offset (-1.25,
  // -10): 10 / 8 - 1.25 = 0 and 18 / 8 - 1.25 = 1.
  EXPECT_LT(glm::distance(uv({10, 20}), {0, 0}), 1e-4f);
  EXPECT_LT(glm::distance(uv({18, 22}), {1, 1}), 1e-4f);
}

TEST_F(MaterialPartsTest, ParticlesHideUntilTheirMaterialHasCome) {
  HeldLoads loads;
  object->add<AutoLoadMaterial>()->m_MaterialPath = "fx/spark.mat";
  clock.step(0.1);
  // This object has an image but no particle renderer to take the material.
  log.expect("LoadParticleMaterial error, m_Particle == null, path:fx/spark.mat");
  auto* spark = SceneObject::create("Spark");
  auto* renderer = spark->add<ParticleRenderer>();
  spark->add<AutoLoadMaterial>()->m_MaterialPath = "fx/spark.mat";
  clock.step(0.1);
  EXPECT_FALSE(spark->activeSelf());
  loads.of("fx/spark.mat").Resolve(material);
  // The answer shows the object at once, without another frame.
  EXPECT_TRUE(spark->activeSelf());
  EXPECT_EQ(renderer->sharedMaterial(), material.get());
}

TEST_F(MaterialPartsTest, LightShinesForItsLayerWhileItMay) {
  auto* light =
      SceneObject::create(
          "Camera",
          &SceneObject::create("UIManager", &SceneObject::create("Main")->transform())->transform())
          ->add<OutlineLight>();
  auto* child = SceneObject::create("Child", &object->transform());
  object->setLayer(nameLayer(20, "UIFX"));
  auto* part = object->add<CObjectOutlineLight>();
  EXPECT_FALSE(light->enabled());
  OutlineLight::mIsOpen = true;
  // The permission is looked at when the part is switched on, so setting it needs this off and on
  // to take effect.
  part->setEnabled(false);
  part->setEnabled(true);
  EXPECT_TRUE(light->enabled());
  // The child was made on another layer and is moved along with its parent.
  EXPECT_EQ(child->layer(), 20);
  part->setEnabled(false);
  EXPECT_FALSE(light->enabled());
  // The permission is static and would otherwise stay open for later tests.
  OutlineLight::mIsOpen = false;
}

}  // namespace
}  // namespace kvrn
