// The fan of the player's own hand, and the spread of a whole hand that is discarded. The cards lie
// in the x-y plane.
#pragma once

#include "engine/base/vectors.h"
#include "engine/object/class_info.h"

namespace kvrn {

using namespace engine;

class CardAlgorithm {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<CardAlgorithm>& c);

  // Degrees between neighbours, degrees at most altogether, radius.
  static inline Vec3 eMyCardPileStruct{1.2f, 10, 8.5f};
  static inline Vec3 eOtherCardPileStruct{1.2f, 8, 8};
  static inline Vec3 eDiscardAllArea_Struct{12, 30, 1};
  static inline float OffsetTheta_my = 90;  // the middle of the fan
  // For the scripts: how a chosen card stands out, and how far cards lie apart in each area.
  static inline float EnumCardBasicConfig_SelectCardOffsetY = 0.3f;
  static inline float EnumCardBasicConfig_SelectStep = 3;
  static inline float m_CardZStep_EnumCardSpace_Center = 0.003f;
  static inline float m_CardZStep_EnumCardSpace_My = -0.003f;
  static inline float m_CardZStep_EnumCardSpace_Front2V2 = -0.003f;
  static inline float m_CardZStep_EnumCardSpace_Left = -0.003f;
  static inline float m_CardZStep_EnumCardSpace_Right = -0.003f;

  static void GetTransformInfoByCardIndex(int32_t cardIdx, int32_t count, Vec3& position,
                                          Vec3& rotation);
  static void GetDiscardAllRotateInfo(int32_t cardIndex, int32_t cardCount, float cardZStep,
                                      Vec3& position, Vec3& rotation);

 private:
  static void GetMyTransformInfoByCardIndex(int32_t cardIdx, int32_t count, Vec3& position,
                                            Vec3& rotation);
};

}  // namespace kvrn
