/*
 * Starts a Java service that reviews texts and asks it about nicknames and chat. Init does the
 * slow setup on a worker and leaves its result in InitFinishFrame; the reviews call Java directly
 * and wait for the answer. Most methods let a Java failure reach the caller, whereas
 * reviewAndReplaceWords handles it itself.
 */
#include "platform/env_sdk_manager.h"

#include "core/helpers/utilities.h"
#include "core/logger.h"
#include "core/service_keys.h"
#include "engine/base/json.h"
#include "engine/frame/clock.h"
#include "engine/frame/workers.h"
#include "engine/scene/scene_object.h"
#include "platform/android_utility.h"

namespace kvrn {

namespace {

constexpr const char* kService = "com.halcyra.tools.EnvSDKManager";
constexpr const char *kVerdict = "code", *kPasses = "200";

template <class T = void>
T ask(const char* method, const JavaArguments& arguments = {}) {
  return PlatformAndroidPlugins::CallStaticResult<T>(kService, method, arguments);
}

}  // namespace

void EnvSDKManager::onCreated() {
  // Must come before the assignment, which overwrites the earlier instance that the check is
  // given.
  Utilities::CheckMultipleInst(Inst);
  Inst = this;
  object().surviveSceneChanges();
}

std::string EnvSDKManager::GetSecretKey() { return serviceKey("EnvSDKManager.secretKey_CN"); }
std::string EnvSDKManager::GetHost() { return serviceKey("EnvSDKManager.host_CN"); }

void EnvSDKManager::Init() {
  // The keys are gathered on the calling thread, before the worker starts.
  workers().runThen(
      [keys = JavaArguments{GetGameId(), GetSecretKey(), GetHost()}] {
        // A native thread must be attached to the Java machine before it calls Java, so this
        // stands before ask and lasts until the worker's part ends.
        const JavaThreadScope known;
        bool isReady = false;
        D::guarded([&] {
          ask("initSDKInMotor", keys);
          // Reached only when ask didn't throw.
          isReady = true;
        });
        return isReady;
      },
      [self = Ref<EnvSDKManager>(this)](bool isReady) {
        // The component may be gone by the time the worker has finished; the result is then
        // dropped.
        if (!self) return;
        // Holds the frame in which success was noted, or -1 after a failure.
        self->InitFinishFrame = isReady ? static_cast<int32_t>(engine::clock().frame()) : -1;
      });
}

std::string EnvSDKManager::reviewNickname(const std::string& nickname) {
  return ask<std::string>("reviewNicknameInMotor", {nickname});
}

std::string EnvSDKManager::reviewWords(const std::string& level, const std::string& channel,
                                       const std::string& content) {
  return ask<std::string>("reviewWordsInMotor", {level, channel, content});
}

// The content comes first here but last in reviewWords, and all three are strings.
std::string EnvSDKManager::reviewAndReplaceWords(const std::string& content,
                                                 const std::string& level,
                                                 const std::string& channel) {
  std::string shown = content;
  D::guarded([&] {
    const Json answer = parseJson(reviewWords(level, channel, content));
    auto verdict = answer.find(kVerdict);
    // Just a code other than "200" hides the text, and then all of it becomes "***". An answer
    // without a code, or a call or parse that throws, leaves the content as written.
    if (verdict != answer.end() && jsonPlainText(*verdict) != kPasses) shown = "***";
  });
  return shown;
}

void EnvSDKManager::enableLog(bool enable) { ask("enableLogInMotor", {enable}); }
void EnvSDKManager::test() { ask("test"); }

void EnvSDKManager::describe(Class<EnvSDKManager>& c) {
  using M = EnvSDKManager;
  c.name("EnvSDKManager").base<Component>();
  c.fields<&M::Inst, &M::InitFinishFrame>();
  // GetSecretKey isn't listed, although GetGameId and GetHost are.
  c.methods<&M::Init, &M::GetGameId, &M::GetHost, &M::reviewNickname, &M::reviewWords,
            &M::reviewAndReplaceWords, &M::enableLog, &M::test,
            &M::AurexSDKEnvironmentPerformance>();
}

}  // namespace kvrn
