// Text on a model: a camera of its own draws it into a texture.
#pragma once

#include "engine/canvas/canvas_fit.h"
#include "engine/canvas/label.h"
#include "engine/render/camera.h"
#include "engine/render/renderer.h"

namespace kvrn {

using namespace engine;

// The camera draws only when the text has changed.
class ModelTextEffect final : public Component {
 public:
  static void describe(Class<ModelTextEffect>& c);

  int32_t maxTextureWidth = 650, maxTextureHeight = 128;
  Ref<Renderer> textRenderer;  // of the model
  Ref<CanvasFit> canvasScaler;
  Ref<Label> text1, text2;
  Ref<Camera> rtCamera;

  void SetText1(const std::string& str);
  void SetText2(const std::string& str);
  void SetText(const std::string& str1, const std::string& str2);
  void ForceRender();

  void onCreated() override;
  void onStarted() override { ForceRender(); }
  void onDestroyed() override;

 private:
  bool isThere(bool found, const char* part);

  Ref<TargetTexture> rtBuffer;
};

}  // namespace kvrn
