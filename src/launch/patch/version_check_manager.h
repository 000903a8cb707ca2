// Lets the scripts ask, in a running game, whether there is newer content.
#pragma once

#include "engine/scene/component.h"

namespace kvrn {

using namespace engine;

enum class EnumPatchResult : int32_t;

class VersionCheckManager : public Component {
 public:
  static void describe(Class<VersionCheckManager>& c);

  static inline Ref<VersionCheckManager> Inst;
  void onCreated() override;

  void Initialize() {}
  // The answer goes to the scripts' callback.
  void CheckMinEngineVersion();
  void OnVersionCheckFinish(EnumPatchResult result);
};

}  // namespace kvrn
