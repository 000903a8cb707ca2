/*
 * Works out where the cards of a hand lie and how far each is turned, on a fan that is part of a
 * circle. CardFan holds the plain geometry; the CardTableUtil methods put it to use with the
 * default fan and call one another, so a replacement for one of them also takes effect in those
 * that build on it. A card's turn is a sum over the cards before it, which makes it depend on
 * their positions too. Nothing is kept between calls.
 */
#include "cards/card_table_util.h"

#include "engine/object/description.h"

namespace kvrn {

namespace {

constexpr float kPi = 3.1415927f, kMiddle = 90, kHalfCardWidth = 0.23355076f;

float toRadians(float degrees) { return degrees * kPi / 180; }
float toDegrees(float radians) { return radians * 180 / kPi; }

}  // namespace

// --- The fan ---
// Scripts compare its numbers, so each is reckoned in this order.

Vec3 CardFan::positionOf(int32_t card, int32_t count) const {
  // With fewer than two cards the angle stays at 90 degrees, which puts the card at the origin and
  // avoids dividing by zero gaps.
  float theta = kMiddle;
  if (count >= 2) {
    const auto gaps = static_cast<float>(count - 1);
    const float spread = std::min(angleStep * gaps, maxTheta);
    // Five cards have 4 gaps and a spread of 24, so card 0 is at 102 degrees and card 4 at 78.
    // Eleven cards would need 60, are held to 30, and lie 3 degrees apart.
    theta = kMiddle + spread * 0.5f - spread / gaps * static_cast<float>(card);
  }
  const float angle = toRadians(theta);
  // Taking the radius off puts the top of the circle at z = 0; the other cards lie at a lower z.
  return {radius * std::cos(angle), 0, radius * std::sin(angle) - radius};
}

float CardFan::halfSpread(int32_t count) const {
  if (count < 2) return 0;
  return std::min(angleStep * static_cast<float>(count - 1), maxTheta) * 0.5f;
}

float CardFan::turnBetween(Vec3 card, Vec3 next, float remaining) {
  const Vec3 way = next - card;
  const float angle = toRadians(remaining);
  // The sine takes the next card's distance from a line through this card, sloped by `remaining`,
  // over half a card's width. With no angle left, or a ratio beyond 1, the result is NaN.
  const float turn =
      toDegrees(std::asin(std::sin(angle) * (way.x - way.z / std::tan(angle)) / kHalfCardWidth));
  return std::isnan(turn) ? 0 : turn;  // without a spread there is nothing to turn
}

// --- For the scripts ---

Vec3 CardTableUtil::GetSelectModePositionLeft(int32_t cardIdx, int32_t index, int32_t cardCount,
                                              Transform* childTransform) {
  if (auto& fix = hotfix<&CardTableUtil::GetSelectModePositionLeft>) {
    return fix(cardIdx, index, cardCount, childTransform);
  }
  if (!childTransform) throw MissingObject("there is no card");
  // Widened first, so that the difference of two extreme indices can't overflow.
  const int64_t distance = std::abs(int64_t{cardIdx} - index);
  // The lift is 0.3 for the chosen card, 0.2 and 0.1 for the next two, and 0 from a distance of 3
  // on.
  const float lift = std::max(0.3f - 0.1f * static_cast<float>(distance), 0.f);
  const Vec3 aside(cardIdx < index ? 0.2f : 0.f, lift, 0);
  const Vec3 place = GetPosByCardIdx(index, cardCount);
  const Vec3 way = childTransform->rotation() * aside;  // in units of the world
  const Transform* parent = childTransform->parent();
  // The place is local to the parent but the shift is not, so they are added in world space and
  // taken back; a scaled parent doesn't stretch the shift.
  return parent ? parent->pointToLocal(parent->pointToWorld(place) + way) : place + way;
}

Vec3 CardTableUtil::GetTransformInfoByCardIndex(int32_t cardIdx, int32_t count, Vec3& rotation) {
  if (auto& fix = hotfix<&CardTableUtil::GetTransformInfoByCardIndex>) {
    return fix(cardIdx, count, rotation);
  }
  rotation = GetLocalRotationByIdx(cardIdx, count);
  return GetPosByCardIdx(cardIdx, count);
}

Vec3 CardTableUtil::GetPosByCardIdx(int32_t cardIdx, int32_t count) {
  if (auto& fix = hotfix<&CardTableUtil::GetPosByCardIdx>) return fix(cardIdx, count);
  return CardFan().positionOf(cardIdx, count);
}

Vec3 CardTableUtil::GetLocalRotationByIdx(int32_t idx, int32_t count) {
  if (auto& fix = hotfix<&CardTableUtil::GetLocalRotationByIdx>) return fix(idx, count);
  // Card 0 of five has turned by 0, giving -12 degrees; card 1 has turned by about 2.69, giving
  // -9.31.
  return {0, GetRoaByCardIdx(idx, count) - GetTotalAngle(count), 0};
}

float CardTableUtil::GetRoaByCardIdx(int32_t cardIdx, int32_t count) {
  if (auto& fix = hotfix<&CardTableUtil::GetRoaByCardIdx>) return fix(cardIdx, count);
  const CardFan fan;
  float turned = 0;
  for (int32_t card = 1; card <= std::min(cardIdx, kMostCards); ++card) {
    // Each step needs the turn summed so far, so the cards must be taken in order from the left.
    turned += CardFan::turnBetween(fan.positionOf(card - 1, count), fan.positionOf(card, count),
                                   fan.halfSpread(count) - turned);
  }
  return turned;
}

float CardTableUtil::GetTotalAngle(int32_t count) {
  if (auto& fix = hotfix<&CardTableUtil::GetTotalAngle>) return fix(count);
  return CardFan().halfSpread(count);
}

void CardTableUtil::describe(Class<CardTableUtil>& c) {
  c.name("CardTableUtil");
  c.methods<&CardTableUtil::GetSelectModePositionLeft, &CardTableUtil::GetTransformInfoByCardIndex,
            &CardTableUtil::GetPosByCardIdx, &CardTableUtil::GetLocalRotationByIdx,
            &CardTableUtil::GetRoaByCardIdx, &CardTableUtil::GetTotalAngle>();
}

}  // namespace kvrn
