#include "screens/lucky_ball_ref.h"

#include "core/logger.h"
#include "engine/canvas/image.h"
#include "engine/render/texture.h"

namespace kvrn {

namespace {

SceneObject* at(const std::vector<Ref<SceneObject>>& balls, int32_t index) {
  return index >= 0 && index < std::ssize(balls) ? balls[index].get() : nullptr;
}

}  // namespace

SceneObject* LuckyBallRef::GetStaticLuckyBall(int32_t index) { return at(staticLuckyBall, index); }
SceneObject* LuckyBallRef::GetDynamicLuckyBall(int32_t index) {
  return at(dynamicLuckyBall, index);
}

void LuckyBallRef::SetImageTexture(RawImage* image, Texture* texture) {
  if (!image || !texture) D::LogError("!!! SetImageTexture null");
  if (image) image->setTexture(texture);
}

void LuckyBallRef::describe(Class<LuckyBallRef>& c) {
  c.name("LuckyBallRef").base<Component>();
  c.field<&LuckyBallRef::staticLuckyBall>();
  c.field<&LuckyBallRef::dynamicLuckyBall>();
  c.field<&LuckyBallRef::red>();
  c.field<&LuckyBallRef::white>();
  c.field<&LuckyBallRef::yellow>();
  c.field<&LuckyBallRef::green>();
  c.field<&LuckyBallRef::blue>();
  c.method<&LuckyBallRef::GetStaticLuckyBallCount>();
  c.method<&LuckyBallRef::GetDynamicLuckyBallCount>();
  c.method<&LuckyBallRef::GetStaticLuckyBall>();
  c.method<&LuckyBallRef::GetDynamicLuckyBall>();
  c.method<&LuckyBallRef::SetImageTexture>();
}

}  // namespace kvrn
