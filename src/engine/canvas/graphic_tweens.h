// Tweens of what a canvas shows.
#pragma once

#include "engine/canvas/fade_group.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/frame/tween.h"

namespace engine {

inline Ref<Tween> tweenColor(Graphic& graphic, Color end, float duration) {
  return tween<&Graphic::color, &Graphic::setColor>(graphic, end, duration);
}
// The rest of the colour is free for others to change.
Ref<Tween> tweenAlpha(Graphic& graphic, float end, float duration);
inline Ref<Tween> tweenAlpha(FadeGroup& group, float end, float duration) {
  return tween<&FadeGroup::alpha, &FadeGroup::setAlpha>(group, end, duration);
}
inline Ref<Tween> tweenFillAmount(Image& image, float end, float duration) {
  return tween<&Image::fillAmount, &Image::setFillAmount>(image, end, duration);
}
// Types the text letter by letter, in place of what stands there.
Ref<Tween> tweenText(Label& label, const std::string& text, float duration);

}  // namespace engine
