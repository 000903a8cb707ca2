// Has the developer's service look at texts that players write, before others see them.
#pragma once

#include "engine/scene/component.h"

namespace kvrn {

using namespace engine;

class EnvSDKManager final : public Component {
 public:
  static void describe(Class<EnvSDKManager>& c);

  static inline Ref<EnvSDKManager> Inst;

  void Init();  // on a thread of its own
  // The frame in which that was done; -1 when it failed, 0 until then.
  int32_t InitFinishFrame = 0;

  static std::string GetGameId() { return "kt4"; }
  static std::string GetSecretKey();
  static std::string GetHost();

  // The answers of the service. They don't wait for `Init`; failures reach the caller.
  static std::string reviewNickname(const std::string& nickname);
  static std::string reviewWords(const std::string& level, const std::string& channel,
                                 const std::string& content);
  // "***" for what the service refuses. What can't be reviewed passes.
  static std::string reviewAndReplaceWords(const std::string& content, const std::string& level,
                                           const std::string& channel);
  static void enableLog(bool enable);
  static void test();
  static void AurexSDKEnvironmentPerformance(int32_t, const std::string&) {}

  void onCreated() override;
  void onStarted() override { Init(); }
};

}  // namespace kvrn
