/*
 * Supplies the game's number and signing key for each region, and describes four controllers with
 * their event names to the scripts. The voice and push controllers first ask for a hotfix, both
 * when they are constructed and when their instance is requested. The event names come from the
 * lists in the header, which are expanded here a second time.
 */
#include "platform/aurex_sdk_controller.h"

#include "core/service_keys.h"
#include "engine/object/description.h"
#include "engine/object/hotfix.h"

namespace kvrn {

// Both arguments are overwritten, whatever they held. Number and key belong together, so a request
// mustn't mix this pair with the overseas one.
void AUREXSDKController::GetGameIdKey(std::string& gameId, std::string& gameKey) {
  gameId = "1000017";
  gameKey = serviceKey("AUREXSDKController.GameKey");
}

void AUREXSDKController::GetGameIdKeyOverSea(std::string& gameId, std::string& gameKey) {
  gameId = "1000000";
  gameKey = serviceKey("AUREXSDKController.GameKeyOverSea");
}

AUREXVoiceController::AUREXVoiceController() {
  // Runs once the members are initialised. A fix set after the instance was made no longer reaches
  // it.
  if (auto& fix = constructorHotfix<AUREXVoiceController>) fix(this);
}
AUREXVoiceController* AUREXVoiceController::Instance() {
  // Looked up on each call, so a fix set later takes effect at the next one. It replaces the whole
  // method: the singleton isn't touched unless the fix does so.
  if (auto& fix = hotfix<&AUREXVoiceController::Instance>) return fix();
  return Singleton<AUREXVoiceController>::Instance();
}

AurexPushController::AurexPushController() {
  if (auto& fix = constructorHotfix<AurexPushController>) fix(this);
}
AurexPushController* AurexPushController::Instance() {
  if (auto& fix = hotfix<&AurexPushController::Instance>) return fix();
  // The qualified name is needed, since a plain Instance() would call this same method without
  // end.
  return Singleton<AurexPushController>::Instance();
}

// --- Descriptions ---

#define FIELD(name) c.field<&ConstantEvent::name>();

void AUREXSDKController::describe(Class<AUREXSDKController>& c) {
  c.name("AUREXSDKController").base<Object>();
  c.property<&AUREXSDKController::Instance>();
  c.field<&AUREXSDKController::EnableMainThreadCheck>();
  c.methods<&AUREXSDKController::GetGameIdKey, &AUREXSDKController::GetGameIdKeyCN,
            &AUREXSDKController::GetGameIdKeyOverSea>();
  c.field<&AUREXSDKController::_authTokenDic>();
}
void AUREXSDKController::ConstantEvent::describe(Class<ConstantEvent>& c) {
  c.name("AUREXSDKController.ConstantEvent");
  // Expands to one c.field for each name, so an event added to the list gets its constant and its
  // description together.
  AUREX_SDK_EVENTS(FIELD)
}

void AUREXVoiceController::describe(Class<AUREXVoiceController>& c) {
  c.name("AUREXVoiceController").base<Object>();
  // Takes the Instance declared by the class, not the inherited one, so scripts get the fixed
  // instance as well.
  c.property<&AUREXVoiceController::Instance>();
}
void AUREXVoiceController::ConstantEvent::describe(Class<ConstantEvent>& c) {
  c.name("AUREXVoiceController.ConstantEvent");
  AUREX_VOICE_EVENTS(FIELD)
}

void AurexPromotionManager::describe(Class<AurexPromotionManager>& c) {
  c.name("AurexPromotionManager").base<Object>();
  // This one is inherited from Singleton and asks for no hotfix.
  c.property<&AurexPromotionManager::Instance>();
}
void AurexPromotionManager::ConstantEvent::describe(Class<ConstantEvent>& c) {
  c.name("AurexPromotionManager.ConstantEvent");
  AUREX_PROMOTION_EVENTS(FIELD)
}

void AurexPushController::describe(Class<AurexPushController>& c) {
  c.name("AurexPushController").base<Object>();
  c.property<&AurexPushController::Instance>();
}
void AurexPushController::ConstantEvent::describe(Class<ConstantEvent>& c) {
  c.name("AurexPushController.ConstantEvent");
  AUREX_PUSH_EVENTS(FIELD)
}

#undef FIELD

}  // namespace kvrn
