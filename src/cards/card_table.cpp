/*
 * Lays out hands, finds the points by which two cards pass each other, changes the pile's back and
 * waits for card actions. A card's rotation is the sum of the turns up to it, each worked out from
 * two neighbouring positions, and the results are kept for all tables. Waiting is a routine that
 * asks notifyHandler frame by frame and calls back when no action is busy. CardResManager lists
 * texture names, finds added textures by name and copies new tables from a prefab.
 */
#include "cards/card_table.h"

#include "cards/card_table_util.h"
#include "cards/new_card_resource_manager.h"
#include "core/logger.h"
#include "core/script/lua_host_manager.h"
#include "core/singleton.h"
#include "engine/base/hash.h"
#include "engine/frame/clock.h"
#include "engine/render/renderer.h"
#include "engine/scene/scene_object.h"
#include "platform/event_post_manager.h"
#include "resources/pools/resource_mgr.h"

namespace kvrn {

// --- Hands ---

namespace {

// By number of cards and card.
template <class T>
using PerCard = std::map<std::pair<int32_t, int32_t>, T>;
// radius, angleStep and maxTheta are not part of the key, so they have to be settled before the
// first question about a hand size; kept values do not follow a later change.
PerCard<Vec3> localPosBuffDic;
PerCard<float> localRoaBuffDic;  // from the card before
std::map<int32_t, float> publicRoaBuffDic;

}  // namespace

Vec3 CardTable::getPosByCardIdx(int32_t cardIdx, int32_t count) {
  auto [place, isNew] = localPosBuffDic.try_emplace({count, cardIdx});
  if (isNew) place->second = CardFan{radius, angleStep, maxTheta}.positionOf(cardIdx, count);
  return place->second;
}

// Were the half spread 20 and each turn 10, a hand of five would stand at -20, -10, 0, 10 and 20.
Vec3 CardTable::getLocalRotationByIdx(int32_t idx, int32_t count) {
  return {0, getRoaByCardIdx(idx, count) + getPublicRoa(count), 0};
}

// How far the first card is turned.
float CardTable::getPublicRoa(int32_t count) {
  auto [turn, isNew] = publicRoaBuffDic.try_emplace(count);
  if (isNew) turn->second = -CardFan{radius, angleStep, maxTheta}.halfSpread(count);
  return turn->second;
}

// Adds up the turns from card 1 to cardIdx; card 0 gives 0, and past kMostCards nothing more is
// added. A new turn is worked out from both positions and the half spread less the turns so far,
// for example 20 - 10 = 10 at card 2. That remainder does not depend on cardIdx, so a turn can be
// kept per card.
float CardTable::getRoaByCardIdx(int32_t cardIdx, int32_t count) {
  float turned = 0;
  for (int32_t card = 1; card <= std::min(cardIdx, kMostCards); ++card) {
    auto [turn, isNew] = localRoaBuffDic.try_emplace({count, card});
    if (isNew) {
      turn->second =
          CardFan::turnBetween(getPosByCardIdx(card - 1, count), getPosByCardIdx(card, count),
                               -getPublicRoa(count) - turned);
    }
    turned += turn->second;
  }
  return turned;
}

// --- Changing places ---

namespace {

// From `middle` towards `point`, so far; towards `otherwise` when they are one.
Vec2 arcTo(Vec2 point, Vec2 middle, Vec2 otherwise, float distance) {
  const Vec2 way = point - middle;
  return glm::length(way) > 0 ? glm::normalize(way) * distance : otherwise * distance;
}

float sign(float number) { return static_cast<float>((number > 0) - (number < 0)); }

}  // namespace

// Leads the cards past each other on opposite sides of the middle, each at planeRadious from it.
// From (1, 0) to (3, 2) the middle is (2, 1), c is 6 and `point` is (0, 3), so the arc runs along
// (-1, 1). The local positions are compared directly, so both cards need the same parent space.
void CardTable::GetSwap7MidPoint(Transform* card1, Transform* card2, float planeRadious,
                                 Vec2& midPSrc, Vec2& midPTarget) {
  if (!card1 || !card2) throw MissingObject("there is no card");
  const Vec2 from(card1->localPosition()), way = Vec2(card2->localPosition()) - from;
  const Vec2 middle = from + 0.5f * way;
  // A point that is as far from the one as from the other.
  const float c = glm::dot(way, middle);
  const Vec2 point = way.y > 0.001f   ? Vec2(0, c / way.y)
                     : way.x > 0.001f ? Vec2(c / way.x, 0)
                                      : Vec2(0);
  // Needed when `point` is the middle itself, as from (0, 0) to (0, 2), where both are (0, 1). The
  // arc then runs square to the line, along (-1, 0).
  const Vec2 aside = glm::length(way) > 0 ? glm::normalize(Vec2(-way.y, way.x)) : Vec2(0);
  const Vec2 arc = arcTo(point, middle, aside, planeRadious);
  midPSrc = middle + arc;
  midPTarget = middle - arc;
}

// Gives each point in the own space of its card, by way of the world. The middle is taken as a
// point in the space of target's parent, so both cards have to share it.
void CardTable::GetSwap7MidPointTransform(Transform* src, Transform* target, float planeRadious,
                                          Vec3& localMidSrcPos, Vec3& localMidTargetPos) {
  if (!src || !target) throw MissingObject("there is no card");
  const Vec3 from = src->localPosition(), way = target->localPosition() - from;
  const Vec2 middle = Vec2(from) + 0.5f * Vec2(way);
  Vec2 arc(0);
  if (way.y != 0) {
    const float c = glm::dot(Vec2(way), middle);
    // With middle.x at 0 the point on the y axis would be the middle itself, so one at x 1 is
    // taken. From (-1, 0) to (1, 2), c is 2 and the point is (1, 0), which gives the direction (1,
    // -1).
    const Vec2 point = middle.x > 0.001f ? Vec2(0, c / way.y) : Vec2(1, (c - way.x) / way.y);
    arc = arcTo(point, middle, Vec2(0), planeRadious);
  } else {  // at one height, they pass above and below each other
    // From (1, 0) to (3, 0) the source passes above and the target below; from (3, 0) to (1, 0) it
    // is the other way round. With no distance between them sign gives 0, and both points are the
    // middle.
    arc = Vec2(0, middle.x > 0.001f ? sign(way.x) : -sign(way.x)) * planeRadious;
  }
  const float z = from.z + 0.5f * way.z;
  auto toWorld = [parent = target->parent()](Vec3 point) {
    return parent ? parent->pointToWorld(point) : point;
  };
  localMidSrcPos = src->pointToLocal(toWorld(Vec3(middle + arc, z)));
  localMidTargetPos = target->pointToLocal(toWorld(Vec3(middle - arc, z)));
}

// --- The pile ---

void CardTable::SetCustomCardBack(int32_t texId) {
  bgPath = "custom_card_pile_" + std::to_string(texId);
  // The new identifier makes answers to earlier calls stale, even if this call stops at the
  // missing manager.
  _cardBackGuid = newGuid();
  auto* textures = NewCardResourceManager::Instance();
  if (!textures) return D::LogError("there is no NewCardResourceManager for " + bgPath);
  textures->GetTextureAsync(
      bgPath, _cardBackGuid,
      [self = Ref<CardTable>(this)](const std::string& guid, const Ref<Texture>& texture) {
        if (!self || guid != self->_cardBackGuid || !self->cardBack) return;
        // A new material, so others that use the shared one keep their texture.
        const auto material = make<Material>(self->cardBack->sharedMaterial());
        material->setTexture("_MainTex", texture);
        self->cardBack->setMaterial(material);
      });
}

// --- Waiting for card actions ---

namespace {

using Actions = std::vector<int32_t>;

// Whether any of them goes on; none when there is nobody to tell.
std::optional<bool> isBusy(const CardTable& table, const Actions& actions) {
  const Ref<CCardTableHandler> handler = table.notifyHandler;
  if (!handler || !handler->OnGetStatus) return std::nullopt;
  const auto ask = handler->OnGetStatus;
  // Stops at the first busy action. An empty list counts as not busy, so its wait ends at once.
  return std::any_of(actions.begin(), actions.end(), [&](int32_t action) { return ask(action); });
}

// "3:True,7:False,"
Value dumpOf(const CardTable& table, const Actions& actions) {
  const Ref<CCardTableHandler> handler = table.notifyHandler;
  if (!handler || !handler->OnGetStatus) return {};
  const auto ask = handler->OnGetStatus;
  std::string text;
  for (int32_t action : actions) {
    text += std::to_string(action) + (ask(action) ? ":True," : ":False,");
  }
  return text;
}

// The arguments are values, because the routine outlives the call that started it. Without a
// handler or a table it ends and does not call back. A wait that reaches MAX_WAIT_TIME is reported
// once and then goes on.
Routine waitForActions(Ref<CardTable> table, Callback<void()> callBack, Actions actions,
                       std::string trace) {
  float passed = 0;
  bool isReported = false;
  while (true) {
    const std::optional<bool> busy = isBusy(*table, actions);
    // Asking runs code from outside that may end the table, so the table is tested again after the
    // question.
    if (!busy || !table) co_return;
    if (!*busy) break;
    co_await endOfFrame();
    passed += engine::clock().frameTime();
    if (isReported || passed < CardTable::MAX_WAIT_TIME) continue;
    isReported = true;
    EventPostManager::post("client_app_coroutine_func_max_time",
                           {{"status", dumpOf(*table, actions)}, {"trace", trace}});
  }
  callBack();
}

}  // namespace

void CardTable::StartContinueForLuaFunction(const Callback<void()>& callBack,
                                            const ScriptTable& cardActionStatus,
                                            int32_t statusNum) {
  Actions actions;
  const int32_t count = cardActionStatus ? std::min(statusNum, 10000) : 0;
  for (int32_t key = 1; key <= count; ++key) {
    actions.push_back(cardActionStatus.get<int32_t>(key));
  }
  // The stack is taken now, because by the time of a report the calling script has moved on.
  startRoutine(*this, waitForActions(this, callBack, actions, LuaHostManager::PrintLuaStack()));
}

// Waiting routines are stopped first, so their callbacks do not come for a table that is being
// taken down.
void CardTable::Destroy() {
  stopRoutines(*this);
  CResourceMgr::Inst().Destroy(&object());
}

// --- The templates ---

CardResManager* CardResManager::Inst() { return Singleton<CardResManager>::Instance(); }

CardResManager::CardResManager() {
  for (int i = 0; i < 10; ++i) TexNames.push_back(std::to_string(i));
  for (int i = 0; i < 18; ++i) {
    // Leaves 16 numbers with three names each, so there are no backs or piles 4 and 5 in the list.
    if (i == 4 || i == 5) continue;
    for (const char* kind : {"back_face_", "empty_back_", "pile_"}) {
      TexNames.push_back("custom_card_" + std::string(kind) + std::to_string(i));
    }
  }
  for (int i = 0; i < 10; ++i) TexNames.push_back("card_" + std::to_string(i));
  for (const char* name :
       {"card_front_Bg_R", "card_front_Bg_B", "card_front_Bg_G", "card_front_Bg_Y",
        "card_front_Bg_Black", "card_function_add2", "card_function_add4",
        "card_function_anticlockwise", "card_function_balloon_bombs", "card_function_superreverse",
        "card_function_stop", "card_function_trap", "card_function_trasformcorlor",
        "card_function_discardall"}) {
    TexNames.push_back(name);
  }
  // The ordered pairs of four colours, without a colour paired with itself: 4 * 3 = 12.
  for (const char* colors :
       {"R_G", "R_B", "R_Y", "G_R", "G_B", "G_Y", "B_R", "B_G", "B_Y", "Y_R", "Y_G", "Y_B"}) {
    TexNames.push_back("card_function_double_discardall_" + std::string(colors));
  }
}

CardTable* CardResManager::CreateCardTable() {
  const Ref<SceneObject> table = copy(CardTablePrefabNew.get());
  return table->get<CardTable>();
}

// A second try with the same name throws and leaves the first entry as it was.
void CardResManager::addTex(const std::string& texName,
                            const Ref<WaitForResourceLoad>& waitForResource) {
  if (!txtDic.emplace(texName, waitForResource).second) {
    throw std::invalid_argument("there is a texture \"" + texName + "\" already");
  }
}

// An unknown name or an empty entry gives null silently, while an entry without a resource is also
// logged.
Texture* CardResManager::GetTexture(const std::string& texName) {
  auto found = txtDic.find(texName);
  if (found == txtDic.end() || !found->second) return nullptr;
  Object* resource = found->second->Resource;
  if (!resource) {
    D::LogErrorFormat(
        "Get texture({0}) failed in  CardResManager.GetTexture, WaitForResourceLoad.Resource is "
        "null!!!",
        texName);
  }
  return cast<Texture>(resource);
}

// The entry in txtDic stays, so addTex still refuses its name.
void CardResManager::Destroy(Texture* tex) { destroy(tex); }

// --- Descriptions ---

void CCardTableHandler::describe(Class<CCardTableHandler>& c) {
  c.name("Kvrn.Engine.CCardTableHandler").base<Object>().constructor();
  c.field<&CCardTableHandler::OnGetStatus>();
}

void CardTable::describe(Class<CardTable>& c) {
  using T = CardTable;
  c.name("Kvrn.Engine.CardTable").base<Component>();
  c.fields<&T::MAX_WAIT_TIME, &T::myCardAre, &T::frontCardAre, &T::leftCardAre, &T::rightCardAre,
           &T::centerCardAre, &T::createCardAre, &T::pileCardAre, &T::discardAre,
           &T::frontCardAre2V2, &T::calcScoreAre, &T::centerDrawCardAre, &T::giveAwayCardAre,
           &T::myBetSrcArea, &T::myBetTempArea, &T::myBetTargetArea, &T::leftBetSrcArea,
           &T::leftBetTempArea, &T::leftBetTargetArea, &T::frontBetSrcArea, &T::frontBetTempArea,
           &T::frontBetTargetArea, &T::rightBetSrcArea, &T::rightBetTempArea,
           &T::rightBetTargetArea, &T::allBetTargetArea, &T::poolBetArea, &T::cardBack, &T::bgPath,
           &T::notifyHandler, &T::radius, &T::maxTheta, &T::angleStep>();
  // getLocalRotationByIdx already joins getPublicRoa and getRoaByCardIdx, which are not listed
  // themselves.
  c.methods<&T::getPosByCardIdx, &T::getLocalPositionByIdx, &T::getLocalRotationByIdx,
            &T::GetSwap7MidPoint, &T::GetSwap7MidPointTransform, &T::SetCustomCardBack,
            &T::StartContinueForLuaFunction, &T::Destroy>();
}

void CardResManager::describe(Class<CardResManager>& c) {
  using M = CardResManager;
  c.name("Kvrn.Engine.CardResManager").base<Object>();
  c.method<&M::Inst>();
  c.field<&M::CardTablePrefabNew>();
  c.method<&M::CreateCardTable>();
  c.field<&M::TexNames>();
  c.methods<&M::addTex, &M::GetTexture, &M::Destroy>();
}

}  // namespace kvrn
