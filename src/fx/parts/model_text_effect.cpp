/*
 * Draws two labels into a texture through a camera of their own and puts that texture on a model's
 * material. onCreated joins texture, camera and material; afterwards each setter changes the text
 * and ends in ForceRender, which has the camera's object active for that one drawing only.
 */
#include "fx/parts/model_text_effect.h"

#include "engine/base/log.h"
#include "engine/scene/renewal.h"

namespace kvrn {

// Hands found back, so that callers can use it as a guard; a missing part is logged with the names
// of the parent and the object.
bool ModelTextEffect::isThere(bool found, const char* part) {
  if (found) return true;
  const Transform* parent = transform().parent();
  log::error("ModelTextEffect_" + (parent ? parent->name() : "Root") + "_" + object().name() +
                 " ： " + part + " 为空 ！！！",
             this);
  return false;
}

// The checks stop at the first missing part, so one error is logged and nothing is set up.
void ModelTextEffect::onCreated() {
  if (!isThere(rtCamera.get(), "rtCamera") || !isThere(textRenderer.get(), "textRenderer") ||
      !isThere(canvasScaler.get(), "canvasScaler") || !isThere(text1 && text2, "text")) {
    return;
  }
  // The limits are written back to the fields: 0 becomes 1 and 5000 becomes 4096. The canvas then
  // gets the same size as the texture.
  maxTextureWidth = std::clamp(maxTextureWidth, 1, 4096);
  maxTextureHeight = std::clamp(maxTextureHeight, 1, 4096);
  canvasScaler->setReferenceSize(Vec2(maxTextureWidth, maxTextureHeight));
  rtBuffer = make<TargetTexture>(maxTextureWidth, maxTextureHeight, 0, PixelFormat::Argb32,
                                 "ModelTextEffect_RT");
  rtCamera->setTargetTexture(rtBuffer);
  if (Material* material = textRenderer->sharedMaterial()) material->setMainTexture(rtBuffer);
}

static const ListenerId renewing =
    onRenewed<ModelTextEffect>([](ModelTextEffect& self) { self.onCreated(); });

void ModelTextEffect::ForceRender() {
  if (!isThere(rtCamera.get(), "rtCamera")) return;
  rtCamera->object().setActive(true);
  // There is no buffer if onCreated gave up early.
  if (rtBuffer) rtBuffer->discard();
  rtCamera->render();
  rtCamera->object().setActive(false);
}

void ModelTextEffect::SetText1(const std::string& str) {
  if (!isThere(text1.get(), "text")) return;
  text1->setText(str);
  ForceRender();
}

void ModelTextEffect::SetText2(const std::string& str) {
  if (!isThere(text2.get(), "text")) return;
  text2->setText(str);
  ForceRender();
}

// Both texts are set before a single drawing, where SetText1 and SetText2 in turn would draw
// twice. If either label is missing, neither changes.
void ModelTextEffect::SetText(const std::string& str1, const std::string& str2) {
  if (!isThere(text1 && text2, "text")) return;
  text1->setText(str1);
  text2->setText(str2);
  ForceRender();
}

void ModelTextEffect::onDestroyed() {
  // The camera lets go of the texture before it is destroyed.
  if (rtCamera) rtCamera->setTargetTexture(nullptr);
  destroy(rtBuffer.get());
}

void ModelTextEffect::describe(Class<ModelTextEffect>& c) {
  c.name("ModelTextEffect").base<Component>();
  c.fields<&ModelTextEffect::maxTextureWidth, &ModelTextEffect::maxTextureHeight,
           &ModelTextEffect::textRenderer, &ModelTextEffect::canvasScaler, &ModelTextEffect::text1,
           &ModelTextEffect::text2, &ModelTextEffect::rtCamera>();
  c.methods<&ModelTextEffect::SetText1, &ModelTextEffect::SetText2, &ModelTextEffect::SetText,
            &ModelTextEffect::ForceRender>();
}

}  // namespace kvrn
