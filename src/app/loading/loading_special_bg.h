// The background of a loading window, which the scripts may have chosen.
#pragma once

#include "engine/scene/component.h"

namespace engine {
class Image;
}

namespace kvrn {

using namespace engine;

// Sits on the picture of the background. While it shows, the camera of the UI draws above the rest.
class CLoadingSpecailBg final : public Component {
 public:
  static void describe(Class<CLoadingSpecailBg>& c);

  static constexpr const char* kLoadingLocalKey = "ClientSpecialBgMgr_LoadingLocalKey";
  static inline bool IsUseSpecialBg = false;

  // Of the chosen material; "" for none.
  static std::string GetSpecialBgPath();
  static void OnUseSpecialBg(bool special);
  void UpdateBg(bool loaded);

  Ref<Image> mBgImage;  // the one beside it unless the template says otherwise
  int32_t HIGH_DEPTH = 10, UI_DEPTH = 3;
  bool isDoneDepth = false;

  void onCreated() override;
  void onEnabled() override;
  void onUpdate() override;
  void onDisabled() override;
};

}  // namespace kvrn
