#include "engine/canvas/graphic_tweens.h"

namespace engine {

Ref<Tween> tweenAlpha(Graphic& graphic, float end, float duration) {
  return tween<[](Graphic& g) { return g.color().a; },
               [](Graphic& g, float alpha) {
                 Color color = g.color();
                 color.a = alpha;
                 g.setColor(color);
               }>(graphic, end, duration);
}

}  // namespace engine
