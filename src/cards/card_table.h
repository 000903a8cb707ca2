// The table on which a match is shown: the places where cards and coins gather, and the shape of
// the hands.
#pragma once

#include "core/time/waitables.h"
#include "engine/frame/routine.h"
#include "engine/scene/transform.h"
#include "engine/script/script_value.h"

namespace engine {
class MeshRenderer;
class Texture;
}  // namespace engine

namespace kvrn {

// Through which the scripts tell whether the card action with that number goes on.
class CCardTableHandler final : public Object {
 public:
  static void describe(Class<CCardTableHandler>& c);
  using OnGetStatus_t = Callback<bool(int32_t status)>;
  OnGetStatus_t OnGetStatus;
};

class CardTable final : public Component {
 public:
  static void describe(Class<CardTable>& c);

  // When a wait that goes on is reported, in seconds.
  static inline float MAX_WAIT_TIME = 10;

  // Whose cards lie where; "front" is the player opposite.
  Ref<Transform> myCardAre, frontCardAre, leftCardAre, rightCardAre, centerCardAre;
  Ref<Transform> createCardAre, pileCardAre, discardAre;
  Ref<Transform> frontCardAre2V2, calcScoreAre, centerDrawCardAre, giveAwayCardAre;
  // The way of each player's bet.
  Ref<Transform> myBetSrcArea, myBetTempArea, myBetTargetArea;
  Ref<Transform> leftBetSrcArea, leftBetTempArea, leftBetTargetArea;
  Ref<Transform> frontBetSrcArea, frontBetTempArea, frontBetTargetArea;
  Ref<Transform> rightBetSrcArea, rightBetTempArea, rightBetTargetArea;
  Ref<Transform> allBetTargetArea, poolBetArea;

  // The fan of a hand. What has been reckoned once stays, for all tables.
  float radius = 2, maxTheta = 30, angleStep = 6;
  Vec3 getPosByCardIdx(int32_t cardIdx, int32_t count);
  Vec3 getLocalPositionByIdx(int32_t cardIdx, int32_t count) {
    return getPosByCardIdx(cardIdx, count);
  }
  Vec3 getLocalRotationByIdx(int32_t idx, int32_t count);  // Euler angles

  // Two cards that change places pass each other on an arc: the points half-way, below their common
  // parent, or each in the card's own space.
  void GetSwap7MidPoint(Transform* card1, Transform* card2, float planeRadious, Vec2& midPSrc,
                        Vec2& midPTarget);
  void GetSwap7MidPointTransform(Transform* src, Transform* target, float planeRadious,
                                 Vec3& localMidSrcPos, Vec3& localMidTargetPos);

  void SetCustomCardBack(int32_t texId);  // of the pile

  // Calls back once none of the first `statusNum` actions in the table goes on any more.
  void StartContinueForLuaFunction(const Callback<void()>& callBack,
                                   const ScriptTable& cardActionStatus, int32_t statusNum);
  Ref<CCardTableHandler> notifyHandler;

  void Destroy();

  static inline std::string bgPath = "custom_card_pile_0";  // asked for last, by any table

 private:
  float getRoaByCardIdx(int32_t cardIdx, int32_t count);
  float getPublicRoa(int32_t count);

  Ref<MeshRenderer> cardBack;  // of the pile
  std::string _cardBackGuid;
};

// The templates of tables, and the names of card textures.
class CardResManager final : public Object {
 public:
  static void describe(Class<CardResManager>& c);
  static CardResManager* Inst();

  static inline Ref<SceneObject> CardTablePrefabNew;
  CardTable* CreateCardTable();

  std::vector<std::string> TexNames;
  void addTex(const std::string& texName, const Ref<WaitForResourceLoad>& waitForResource);
  Texture* GetTexture(const std::string& texName);
  void Destroy(Texture* tex);

 private:
  template <class T, class... A>
  friend Ref<T> engine::make(A&&...);
  CardResManager();

  std::map<std::string, Ref<WaitForResourceLoad>> txtDic;
};

}  // namespace kvrn
