// The client's notices: each has a number and a fixed list of arguments.
//
//   EventManager::AddListener<float>(EnumEventType::OnLoadingSceneProces, progress_);
//   EventManager::Broadcast(EnumEventType::OnLoadingSceneProces, 0.5f);
//
// Equal listeners are copies of one Callback, or one script function. Main thread only.
#pragma once

#include "engine/object/callback.h"

namespace kvrn {

using namespace engine;

// The notices and what they bring, in the order of their numbers. `Unused` numbers have none.
// clang-format off
#define EVENT_TYPES(F, Unused)                                                                     \
  F(FPSLevelChanged)                                                                               \
  F(RenderSceneInit)                                                                               \
  F(StartLoadScene, std::string)  /* the level */                                                  \
  F(RealTimeShadowEnabledChanged)                                                                  \
  F(SceneRemainTimeUpdate, int32_t)                                                                \
  F(GamePlayRemainMonsterNumUpdate, int32_t, int32_t)                                              \
  Unused(OnMainPlayerInGamePlayCopyInfoChange)                                                     \
  Unused(TrackToDoTask)                                                                            \
  Unused(PlayerShakeDivece)                                                                        \
  F(RenderSceneDestroy)                                                                            \
  F(MainPlayerCreated)                                                                             \
  F(LoadingSceneFinished)                                                                          \
  F(UILoadingQueueFinish)                                                                          \
  F(Disconnect)                                                                                    \
  F(NewVoiceTextReady, std::string, std::string)  /* the voice message and its text */             \
  F(OnVoicePlayStart, std::string)  /* the voice message */                                        \
  F(OnVoicePlayFinish, std::string)  /* the voice message */                                       \
  F(OnVoiceRecordStart)                                                                            \
  F(OnVoiceRecordFinish, bool)                                                                     \
  F(OnVoiceTranslateFinished, EnumRecordContext, std::string, std::string)                         \
  F(OnExtractABBProcess, float)  /* this and the next seven: the progress from 0 to 1 */           \
  F(OnCopyResourceProcess, float)                                                                  \
  F(OnPatchStartUpProcess, float)                                                                  \
  F(OnLaunchGameProcess, float)                                                                    \
  F(OnLoginProcess, float)                                                                         \
  F(OnPlatformAuthProcess, float)                                                                  \
  F(OnConnectGasProcess, float)                                                                    \
  F(OnLoadingSceneProces, float)                                                                   \
  F(OnLoadingTextChange, std::string)
// clang-format on

#define NAME(name, ...) name,
enum class EnumEventType : int32_t { None, EVENT_TYPES(NAME, NAME) TotalCount };
#undef NAME

// All operations throw std::invalid_argument for a number without a notice.
class EventManager {
 public:
  // Also throws when the notice has other arguments. A listener that is there already stays where
  // it is. During the notice's own broadcast, changes wait for its end.
  template <class... A>
  static void AddListener(EnumEventType type,
                          const std::type_identity_t<Callback<void(A...)>>& listener) {
    AddListenerInternal(type, listener.callable(), signatureOf<A...>());
  }
  template <class... A>
  static void RemoveListener(EnumEventType type,
                             const std::type_identity_t<Callback<void(A...)>>& listener) {
    RemoveListenerInternal(type, listener.callable());
  }
  static void RemoveAllListener(EnumEventType type);

  // Calls the listeners one by one. What one throws is logged, other arguments than it takes too.
  // Throws when the same notice is being broadcast.
  template <class... A>
  static void Broadcast(EnumEventType type, const A&... arguments) {
    BroadcastInternal(type, [&](const Listener& listener) {
      Callback<void(Argument<A>...)>{listener}(arguments...);
    });
  }

 private:
  using Listener = std::shared_ptr<Callable>;
  using Signature = std::vector<const TypeInfo*>;
  struct Registry;
  template <class A>
  using Argument = std::conditional_t<std::is_convertible_v<A, std::string_view>, std::string, A>;

  template <class... A>
  static Signature signatureOf() {
    return {&typeOf<A>()...};
  }
  static Registry& find(EnumEventType type, const char* operation);
  static void AddListenerInternal(EnumEventType type, const Listener& listener,
                                  const Signature& signature);
  static void RemoveListenerInternal(EnumEventType type, const Listener& listener);
  static void BroadcastInternal(EnumEventType type,
                                const std::function<void(const Listener&)>& call);
};

}  // namespace kvrn
