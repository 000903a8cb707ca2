/*
 * Looks up balls by place in two separate lists, puts a texture on an image, and registers the
 * lists, the textures and the methods.
 */
#include "screens/lucky_ball_ref.h"

#include "core/logger.h"
#include "engine/canvas/image.h"
#include "engine/render/textures/texture.h"

namespace kvrn {

namespace {

// std::ssize is signed, so a negative index compares correctly. With 3 balls, 2 gives the last
// one, while -1 and 3 give nullptr.
SceneObject* at(const std::vector<Ref<SceneObject>>& balls, int32_t index) {
  return index >= 0 && index < std::ssize(balls) ? balls[index].get() : nullptr;
}

}  // namespace

SceneObject* LuckyBallRef::GetStaticLuckyBall(int32_t index) { return at(staticLuckyBall, index); }
SceneObject* LuckyBallRef::GetDynamicLuckyBall(int32_t index) {
  return at(dynamicLuckyBall, index);
}

void LuckyBallRef::SetImageTexture(RawImage* image, Texture* texture) {
  // The log does not end the call: a null texture is still set on an image that exists.
  if (!image || !texture) D::LogError("!!! SetImageTexture null");
  if (image) image->setTexture(texture);
}

void LuckyBallRef::describe(Class<LuckyBallRef>& c) {
  c.name("LuckyBallRef").base<Component>();
  c.fields<&LuckyBallRef::staticLuckyBall, &LuckyBallRef::dynamicLuckyBall, &LuckyBallRef::red,
           &LuckyBallRef::white, &LuckyBallRef::yellow, &LuckyBallRef::green,
           &LuckyBallRef::blue>();
  c.methods<&LuckyBallRef::GetStaticLuckyBallCount, &LuckyBallRef::GetDynamicLuckyBallCount,
            &LuckyBallRef::GetStaticLuckyBall, &LuckyBallRef::GetDynamicLuckyBall,
            &LuckyBallRef::SetImageTexture>();
}

}  // namespace kvrn
