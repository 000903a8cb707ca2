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

enum class EnumEventType : int32_t {
  FPSLevelChanged = 1,
  RenderSceneInit,
  StartLoadScene,  // text: the level
  RealTimeShadowEnabledChanged,
  SceneRemainTimeUpdate,           // int32_t
  GamePlayRemainMonsterNumUpdate,  // int32_t, int32_t
  OnMainPlayerInGamePlayCopyInfoChange,
  TrackToDoTask,
  PlayerShakeDivece,
  RenderSceneDestroy,
  MainPlayerCreated,
  LoadingSceneFinished,
  UILoadingQueueFinish,
  Disconnect,
  NewVoiceTextReady,  // text: the voice message; text
  OnVoicePlayStart,   // text: the voice message
  OnVoicePlayFinish,  // text: the voice message
  OnVoiceRecordStart,
  OnVoiceRecordFinish,       // bool
  OnVoiceTranslateFinished,  // EnumRecordContext, text, text
  OnExtractABBProcess,       // this and the next seven: float, the progress from 0 to 1
  OnCopyResourceProcess,
  OnPatchStartUpProcess,
  OnLaunchGameProcess,
  OnLoginProcess,
  OnPlatformAuthProcess,
  OnConnectGasProcess,
  OnLoadingSceneProces,
  OnLoadingTextChange,  // text
  TotalCount,
};

// All operations throw std::invalid_argument for a number without a notice.
class EventManager {
 public:
  // Also throws when the notice has other arguments. A listener that is there already stays where
  // it is. During the notice's own broadcast, changes wait for its end.
  template <class... A>
  static void AddListener(EnumEventType type,
                          const std::type_identity_t<Callback<void(A...)>>& listener) {
    AddListenerInternal(type, listener.callable(), {&typeOf<A>()...});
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

  static Registry& find(EnumEventType type, const char* operation);
  static void AddListenerInternal(EnumEventType type, const Listener& listener,
                                  const Signature& signature);
  static void RemoveListenerInternal(EnumEventType type, const Listener& listener);
  static void BroadcastInternal(EnumEventType type,
                                const std::function<void(const Listener&)>& call);
};

}  // namespace kvrn
