// The video that a new player sees first.
#pragma once

#include "engine/canvas/image.h"
#include "engine/frame/routine.h"
#include "engine/script/script_value.h"
#include "engine/widgets/control.h"

namespace kvrn {

using namespace engine;

// Tells the client's events how far a video is: "path" is its file's name, "time" the whole seconds
// since it began.
void reportVideo(const std::string& path, const std::string& action, float startTime,
                 const Dict& more);

class VideoIntroManager final : public Object {
 public:
  static void describe(Class<VideoIntroManager>& c);

  static VideoIntroManager* Instance();

  // Shows it in the container, once per device, until it ends or is skipped: a tap on `btnSkipTips`
  // shows `btnSkip`. The screen stays on from then on.
  Routine ShowIntro(Ref<SceneObject> containerGo, Ref<RawImage> rawImage, std::string path,
                    int32_t width, int32_t height, Ref<Button> btnSkip, Ref<Button> btnSkipTips);
  bool NeedPlayIntro();

  static constexpr const char* KEY_LAST_PLAY_INTRO_VERSION = "KEY_LAST_PLAY_INTRO_VERSION";

 private:
  // Two rules: the first one counts. The other asks for English, a new device, and luck.
  bool NeedPlayIntroCN();
  bool NeedPlayIntroOverSea();
  bool IsUUIDInRange();
  bool IsSystemLanguageEnglish();
  std::string GetLastPlayIntroVersion();  // of the client that has played it; "" for none
  void SetLastPlayIntroVersion(const std::string& version);
};

}  // namespace kvrn
