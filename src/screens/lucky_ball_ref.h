// The balls that are drawn in the lottery.
#pragma once

#include "engine/scene/scene_object.h"

namespace engine {
class RawImage;
class Texture;
}  // namespace engine

namespace kvrn {

using namespace engine;

class LuckyBallRef final : public Component {
 public:
  static void describe(Class<LuckyBallRef>& c);

  std::vector<Ref<SceneObject>> staticLuckyBall, dynamicLuckyBall;
  Ref<Texture> red, white, yellow, green, blue;

  int32_t GetStaticLuckyBallCount() { return static_cast<int32_t>(staticLuckyBall.size()); }
  int32_t GetDynamicLuckyBallCount() { return static_cast<int32_t>(dynamicLuckyBall.size()); }
  // Counted from 0; none outside the list.
  SceneObject* GetStaticLuckyBall(int32_t index);
  SceneObject* GetDynamicLuckyBall(int32_t index);
  void SetImageTexture(RawImage* image, Texture* texture);
};

}  // namespace kvrn
