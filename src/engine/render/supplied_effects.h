// Effects that content puts on cameras. Their settings are kept; the picture stays as it is.
#pragma once

#include "engine/render/screen_effect.h"

namespace engine {

class BloomEffect final : public ScreenEffect {
 public:
  static void describe(Class<BloomEffect>& c);
  bool changesPicture() const override { return false; }

  float threshold = 0.25f, intensity = 0.75f, blurSize = 1;
  int blurIterations = 1;
};

class ColorCorrection final : public ScreenEffect {
 public:
  static void describe(Class<ColorCorrection>& c);
  bool changesPicture() const override { return false; }

  float saturation = 1;
};

class AntiAliasing final : public ScreenEffect {
 public:
  static void describe(Class<AntiAliasing>& c);
  bool changesPicture() const override { return false; }

  bool standard = true;
};

// Glows around things that ask for it.
class OutlineLight final : public ScreenEffect {
 public:
  static void describe(Class<OutlineLight>& c);
  bool changesPicture() const override { return false; }

  // While it is off, no such effect can be enabled.
  static inline bool mIsOpen = false;
  void show() { setEnabled(mIsOpen); }
  void hide() { setEnabled(false); }
  void onEnabled() override {
    if (!mIsOpen) hide();
  }
};

// Takes note of the shakes that it is asked for.
class CameraShaker final : public Component {
 public:
  static void describe(Class<CameraShaker>& c);

  struct Shake {
    static void describe(Class<Shake>& c);
    float magnitude = 0, roughness = 0, fadeIn = 0, fadeOut = 0;
    Vec3 positionInfluence, rotationInfluence;
  };
  // Of all shakers.
  static inline std::vector<Shake> shakes;
  void shake(const Shake& shake) { shakes.push_back(shake); }
};

}  // namespace engine
