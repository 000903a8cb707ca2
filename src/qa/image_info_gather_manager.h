// Tells testers which images are on the screen, and where.
#pragma once

#include "core/singleton.h"

namespace kvrn {

using namespace engine;

class ImageInfoGatherManager final : public Object, public Singleton<ImageInfoGatherManager> {
 public:
  static void describe(Class<ImageInfoGatherManager>& c);

  static constexpr const char* UI_ROOT_NAME = "CommonUIRoot";
  enum class ImageType : int32_t { Image, RawImage };

  // Lists what can be seen now, and calls back once a picture of the screen has been written.
  // Throws when a window can't be told above or below the others.
  using OnCollected = Callback<void(const std::string& picturePath, const std::string& json)>;
  void CollectImageInfo(const OnCollected& action);

  // --- The open windows ---
  using Windows = std::vector<Ref<SceneObject>>;
  Windows GetActiveGoList() const;  // as they lie in the tree
  // The topmost first, without the hall that lies below others.
  Windows GetVisiblePanelWithoutGameHall() const;
  // Of these, the ones that those above them don't cover.
  Windows GetVisiblePanel() const;

 private:
  Windows FindActiveGoList() const;
  static void CullGameHallWnd(Windows& windows);
};

}  // namespace kvrn
