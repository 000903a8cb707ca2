// Effects that content puts on cameras.
#pragma once

#include "engine/render/glow.h"

namespace engine {

class BloomEffect final : public ScreenEffect {
 public:
  static void describe(Class<BloomEffect>& c);

  float threshold = 0.25f, intensity = 0.75f, blurSize = 1;
  int blurIterations = 1;

  void apply(Texture& source, TargetTexture* destination) override;
};

class ColorCorrection final : public ScreenEffect {
 public:
  static void describe(Class<ColorCorrection>& c);
  bool changesPicture() const override { return saturation != 1; }

  float saturation = 1;  // 0 is grey

  void apply(Texture& source, TargetTexture* destination) override;
};

// Its setting is kept; the picture stays as it is.
class AntiAliasing final : public ScreenEffect {
 public:
  static void describe(Class<AntiAliasing>& c);
  bool changesPicture() const override { return false; }

  bool standard = true;
};

// Light around everything on one layer.
class OutlineLight final : public ScreenEffect {
 public:
  static void describe(Class<OutlineLight>& c);

  // While it is off, no such effect can be enabled.
  static inline bool mIsOpen = false;
  void show() { setEnabled(mIsOpen); }
  void hide() { setEnabled(false); }

  std::string layer = "OutlineLight";
  Color color{1, 0.85f, 0.4f, 1};
  float intensity = 2, blurSize = 1;
  int blurIterations = 2;

  void apply(Texture& source, TargetTexture* destination) override;
  void onEnabled() override {
    if (!mIsOpen) hide();
  }
};

}  // namespace engine
