// Where the cards of a hand are: a fan on a circle, seen from the player's side.
#pragma once

#include "engine/scene/transform.h"

namespace kvrn {

using namespace engine;

inline constexpr int32_t kMostCards = 1000;  // in a hand; further ones are where the last one is

// The shape of a fan. Angles are in degrees.
struct CardFan {
  float radius = 2, angleStep = 6, maxTheta = 30;

  // Card 0 is the leftmost one of `count`.
  Vec3 positionOf(int32_t card, int32_t count) const;
  // How far the fan opens to each side.
  float halfSpread(int32_t count) const;
  // How much further the next card is turned; `remaining` is left of half the spread.
  static float turnBetween(Vec3 card, Vec3 next, float remaining);
};

class CardTableUtil {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<CardTableUtil>& c);

  // A card of the hand makes room for the chosen one.
  static Vec3 GetSelectModePositionLeft(int32_t cardIdx, int32_t index, int32_t cardCount,
                                        Transform* childTransform);
  // Its position; the Euler angles come as well.
  static Vec3 GetTransformInfoByCardIndex(int32_t cardIdx, int32_t count, Vec3& rotation);

 private:
  static Vec3 GetPosByCardIdx(int32_t cardIdx, int32_t count);
  static Vec3 GetLocalRotationByIdx(int32_t idx, int32_t count);
  static float GetRoaByCardIdx(int32_t cardIdx, int32_t count);
  static float GetTotalAngle(int32_t count);
};

}  // namespace kvrn
