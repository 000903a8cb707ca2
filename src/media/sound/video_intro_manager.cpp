/*
 * Shows a video once and reports its beginning and its end as events. ShowIntro is a routine: it
 * asks NeedPlayIntro, stores the client's version, sets up the two buttons and then waits frame by
 * frame until the player has finished or the skip flag is set. The stored version is the only mark
 * that the video has been shown, and an empty one means that it hasn't.
 */
#include "media/sound/video_intro_manager.h"

#include "app/app_client.h"
#include "core/client_version.h"
#include "core/helpers/extensions.h"
#include "core/helpers/utilities.h"
#include "core/singleton.h"
#include "engine/base/settings.h"
#include "engine/device/device.h"
#include "engine/frame/clock.h"
#include "media/sound/full_screen_video_controller.h"
#include "platform/event_post_manager.h"

namespace kvrn {

void reportVideo(const std::string& path, const std::string& action, float startTime,
                 const Dict& more) {
  // Rounds up: a start at 10.0 and a clock at 12.1 are sent as 3.
  const float passed = std::ceil(engine::clock().time() - startTime);
  // Without a slash rfind gives npos, and npos + 1 is 0, so the whole path is kept.
  Dict body{{"path", path.substr(path.rfind('/') + 1)},
            {"action", action},
            {"time", std::to_string(static_cast<int64_t>(passed))}};
  for (auto& [key, value] : more) body.set(key, value);
  EventPostManager::post("client_app_play_video", body);
}

VideoIntroManager* VideoIntroManager::Instance() {
  return Singleton<VideoIntroManager>::Instance();
}

namespace {

// Plays until it goes, however the routine ends.
struct IntroVideo {
  const Ref<FullScreenVideoController> player = FullScreenVideoController::Instance();
  // Starts as false if there is no player, so that the wait in ShowIntro ends at once. It is
  // shared because the player's callback may outlive this object, and it must stay declared after
  // `player`, from which it is initialised.
  const std::shared_ptr<bool> isPlaying = std::make_shared<bool>(player != nullptr);

  IntroVideo(RawImage* rawImage, const std::string& path, int32_t width, int32_t height) {
    if (!player) {
      D::LogError("VideoIntroManager: no scene has brought the player");
      return;
    }
    auto finished = [isPlaying = isPlaying](bool) { *isPlaying = false; };
    player->Initialize(rawImage, path, width, height, {}, finished, "OpenScene");
    player->Play();
  }
  ~IntroVideo() {
    // An exception that left a destructor would end the program.
    D::guarded([this] {
      if (player) player->DestroyVideo();
    });
  }
};

}  // namespace

Routine VideoIntroManager::ShowIntro(Ref<SceneObject> containerGo, Ref<RawImage> rawImage,
                                     std::string path, int32_t width, int32_t height,
                                     Ref<Button> btnSkip, Ref<Button> btnSkipTips) {
  if (!NeedPlayIntro()) co_return;
  // Even when it is interrupted it doesn't come again.
  SetLastPlayIntroVersion(CClientVersion::VersionInfo());

  // Shared with the listener, which stays on the button after the routine has ended.
  auto skipVideo = std::make_shared<bool>(false);
  btnSkip->object().setActive(false);
  // Listeners of an earlier run would otherwise pile up on the same button.
  btnSkipTips->click->removeAll();
  Extensions::AddListenerExt(btnSkipTips->click, [=] { btnSkip->object().setActive(true); });
  btnSkip->click->removeAll();
  Extensions::AddListenerExt(btnSkip->click, [=] { *skipVideo = true; });
  Device::sleepTimeout = -1;

  containerGo->setActive(true);
  const float startTime = engine::clock().time();
  reportVideo(path, "Begin", startTime, {{"type", "OpenScene"}});
  {
    // The block makes the video go before the container is hidden and the end is reported.
    const IntroVideo video(rawImage, path, width, height);
    while (*video.isPlaying && !*skipVideo) co_await nextFrame();
  }
  // The container may have been destroyed during the frames spent waiting.
  if (containerGo) containerGo->setActive(false);
  // Follows "Begin" even if there was no player; skipVideo is "False" then.
  reportVideo(path, "End", startTime,
              {{"type", "OpenScene"}, {"skipVideo", *skipVideo ? "True" : "False"}});
}

bool VideoIntroManager::NeedPlayIntro() {
  // Stays false if the check fails, so an error means no video.
  bool isNeeded = false;
  D::guarded([&] { isNeeded = NeedPlayIntroCN(); });
  return isNeeded;
}

bool VideoIntroManager::NeedPlayIntroCN() { return GetLastPlayIntroVersion().empty(); }

bool VideoIntroManager::NeedPlayIntroOverSea() {
  // All four are evaluated before any is looked at, so an empty id is logged even on a device that
  // isn't new.
  const bool conditions[] = {CAppClient::IsNewInstallDevice(), NeedPlayIntroCN(), IsUUIDInRange(),
                             IsSystemLanguageEnglish()};
  return std::ranges::all_of(conditions, std::identity());
}

bool VideoIntroManager::IsUUIDInRange() {
  const std::string& uuid = CAppClient::LoadUUIDFromLocal();
  if (uuid.empty()) D::LogError("!!! IsUUIDInRange uuid == null");
  // Lets through 8 of the 16 hexadecimal digits: an id ending in 3 passes, one ending in 8 or f
  // doesn't. The test for empty comes first because back() is undefined on an empty string.
  return !uuid.empty() && uuid.back() >= '0' && uuid.back() <= '7';
}

bool VideoIntroManager::IsSystemLanguageEnglish() {
  bool isEnglish = false;
  D::guarded([&] { isEnglish = Utilities::GetSystemLanguage() == "EN"; });
  return isEnglish;
}

std::string VideoIntroManager::GetLastPlayIntroVersion() {
  return settings().getText(KEY_LAST_PLAY_INTRO_VERSION);
}

void VideoIntroManager::SetLastPlayIntroVersion(const std::string& version) {
  settings().set(KEY_LAST_PLAY_INTRO_VERSION, version);
}

void VideoIntroManager::describe(Class<VideoIntroManager>& c) {
  using M = VideoIntroManager;
  c.name("VideoIntroManager").base<Object>();
  c.property<&M::Instance>();
  c.field<&M::KEY_LAST_PLAY_INTRO_VERSION>();
  c.methods<&M::ShowIntro, &M::NeedPlayIntro, &M::NeedPlayIntroCN, &M::NeedPlayIntroOverSea,
            &M::IsUUIDInRange, &M::IsSystemLanguageEnglish, &M::GetLastPlayIntroVersion,
            &M::SetLastPlayIntroVersion>();
}

}  // namespace kvrn
