/*
 * Draws two labels through a camera into a texture on a model's material, and checks that this
 * happens when the text changes and not in every frame. The first half leaves all references empty
 * and expects log lines instead of a crash. The second half uses the camera's clear colour as a
 * tracer: a pixel takes a new colour only if the camera has drawn again.
 */
#include "fx/parts/model_text_effect.h"

#include <gtest/gtest.h>

#include "engine/canvas/canvas.h"
#include "engine/scene/scene_object.h"
#include "support/captured_log.h"
#include "support/screen.h"
#include "support/test_clock.h"

namespace kvrn {
namespace {

TEST(ModelText, IsDrawnWhenItChanges) {
  CapturedLog log;
  TestClock clock;
  Screen screen(32, 32);
  auto* model = SceneObject::create("Model");
  model->setActive(false);
  auto* text = model->add<ModelTextEffect>();
  model->setActive(true);
  log.expect("ModelTextEffect_Root_Model ： rtCamera 为空 ！！！");
  text->SetText1("a");
  log.expect(" ： text 为空 ！！！");
  clock.step(0.1);
  log.expect(" ： rtCamera 为空 ！！！");
  destroy(model);

  model = SceneObject::create("Model");
  // Switching the model on sets up the texture, so the references must be in place before that.
  model->setActive(false);
  text = model->add<ModelTextEffect>();
  auto* canvas = SceneObject::create("Canvas");
  canvas->add<Canvas>();
  auto* camera = SceneObject::create("Camera")->add<Camera>();
  camera->clearKind = ClearKind::Color;
  camera->clearColor = {1, 0, 0, 1};
  auto material = make<Material>();
  text->maxTextureWidth = 64;
  text->maxTextureHeight = 16;
  text->canvasScaler = canvas->add<CanvasFit>();
  text->text1 = SceneObject::create("1", &canvas->transform())->add<Label>();
  text->text2 = SceneObject::create("2", &canvas->transform())->add<Label>();
  text->rtCamera = camera;
  text->textRenderer = model->add<MeshRenderer>();
  text->textRenderer->setMaterial(material);
  model->setActive(true);
  auto* texture = cast<TargetTexture>(material->mainTexture());
  ASSERT_TRUE(texture);
  EXPECT_EQ(text->canvasScaler->referenceSize(), Vec2(64, 16));
  clock.step(0.1);
  // The camera's object is switched off after drawing, so it does not draw with the normal frames.
  EXPECT_FALSE(camera->object().activeSelf());
  EXPECT_EQ(pixelOf(*texture, 3, 3).r, 255);
  camera->clearColor = {0, 1, 0, 1};
  clock.step(0.1);
  // Still red, although the clear colour is green by now: nothing asked for a new drawing.
  EXPECT_EQ(pixelOf(*texture, 3, 3).r, 255);
  text->SetText("", "b");
  // SetText draws within the call, with no step in between.
  EXPECT_EQ(pixelOf(*texture, 3, 3).g, 255);
  EXPECT_EQ(text->text2->text(), "b");

  destroy(model);
  clock.step(0.1);
  // Camera and material outlive the model, so neither may keep its texture.
  EXPECT_FALSE(camera->targetTexture());
  EXPECT_FALSE(material->mainTexture());
}

}  // namespace
}  // namespace kvrn
