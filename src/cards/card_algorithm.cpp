/*
 * Places a card on an arc from its index and the number of cards, and gives the tilt that belongs
 * to that place. Both public entries end in fan: one with the struct of the player's own hand and
 * its fixed z step, the other with the discard struct and a z step from the caller. The three
 * placing methods first give way to a hotfix if one is set.
 */
#include "cards/card_algorithm.h"

#include "engine/object/description.h"

namespace kvrn {

static void fan(Vec3 shape, int32_t card, int32_t count, float zStep, Vec3& position,
                Vec3& rotation) {
  const float middle = CardAlgorithm::OffsetTheta_my;
  float theta = middle;
  // With 1.2 and 10 in shape, five cards span 4.8 degrees, from 92.4 down to 87.6; eleven would
  // need 12, are held to 10 and lie 1 apart. A single card stays in the middle, which also avoids
  // dividing by zero gaps.
  if (count >= 2) {
    const auto gaps = static_cast<float>(count - 1);
    const float spread = std::min(shape.x * gaps, shape.y);
    theta = middle + spread * 0.5f - spread / gaps * static_cast<float>(card);
  }
  const float angle = theta * 0.017453292f, radius = shape.z;
  // Taking off the radius puts a card at 90 degrees at the origin and its neighbours slightly
  // lower: at 95 degrees and radius 8.5, x is about -0.74 and y about -0.03.
  position = {radius * std::cos(angle), radius * std::sin(angle) - radius,
              zStep * static_cast<float>(card)};
  rotation = {0, 0, theta - middle};
}

void CardAlgorithm::GetTransformInfoByCardIndex(int32_t cardIdx, int32_t count, Vec3& position,
                                                Vec3& rotation) {
  if (auto& fix = hotfix<&CardAlgorithm::GetTransformInfoByCardIndex>) {
    return fix(cardIdx, count, position, rotation);
  }
  GetMyTransformInfoByCardIndex(cardIdx, count, position, rotation);
}

void CardAlgorithm::GetMyTransformInfoByCardIndex(int32_t cardIdx, int32_t count, Vec3& position,
                                                  Vec3& rotation) {
  if (auto& fix = hotfix<&CardAlgorithm::GetMyTransformInfoByCardIndex>) {
    return fix(cardIdx, count, position, rotation);
  }
  fan(eMyCardPileStruct, cardIdx, count, m_CardZStep_EnumCardSpace_My, position, rotation);
}

void CardAlgorithm::GetDiscardAllRotateInfo(int32_t cardIndex, int32_t cardCount, float cardZStep,
                                            Vec3& position, Vec3& rotation) {
  if (auto& fix = hotfix<&CardAlgorithm::GetDiscardAllRotateInfo>) {
    return fix(cardIndex, cardCount, cardZStep, position, rotation);
  }
  fan(eDiscardAllArea_Struct, cardIndex, cardCount, cardZStep, position, rotation);
}

void CardAlgorithm::describe(Class<CardAlgorithm>& c) {
  using A = CardAlgorithm;
  c.name("Algorithm.CardAlgorithm");
  c.fields<&A::eMyCardPileStruct, &A::eOtherCardPileStruct, &A::eDiscardAllArea_Struct,
           &A::OffsetTheta_my, &A::EnumCardBasicConfig_SelectCardOffsetY,
           &A::EnumCardBasicConfig_SelectStep, &A::m_CardZStep_EnumCardSpace_Center,
           &A::m_CardZStep_EnumCardSpace_My, &A::m_CardZStep_EnumCardSpace_Front2V2,
           &A::m_CardZStep_EnumCardSpace_Left, &A::m_CardZStep_EnumCardSpace_Right>();
  c.methods<&A::GetTransformInfoByCardIndex, &A::GetMyTransformInfoByCardIndex,
            &A::GetDiscardAllRotateInfo>();
}

}  // namespace kvrn
