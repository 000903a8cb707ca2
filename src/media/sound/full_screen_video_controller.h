// The one player for videos that fill the screen.
#pragma once

#include "engine/canvas/image.h"
#include "engine/render/textures/target_texture.h"
#include "engine/video/video_player.h"

namespace kvrn {

using namespace engine;

class FullScreenVideoController final : public Component {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<FullScreenVideoController>& c);
  FullScreenVideoController();

  static FullScreenVideoController* Instance();  // none when no scene has brought one

  // Gets a video ready. `finishAction` hears whether it came to its end, or failed. The event type
  // tells in reports what the video was for.
  void Initialize(RawImage* rawImage, const std::string& path, int32_t width, int32_t height,
                  const Callback<void()>& startAction, const Callback<void(bool)>& finishAction,
                  const std::string& eventType);
  void DestroyVideo();
  bool Valid = false;  // from the one to the other

  void Play();
  bool IsPlaying();
  void Stop();
  void Pause();
  bool IsPaused();

  void onCreated() override;
  void onFocus(bool focused) override;
  void onDestroyed() override;

 private:
  void stopListening();
  void OnStarted(VideoPlayer* source);
  void OnErrorReceived(VideoPlayer* source, const std::string& message);
  void OnLoopPointReached(VideoPlayer* source);
  void OnApplicationFocus(bool focused);
  void WritePlayfabOnNotFocus();

  static inline Ref<FullScreenVideoController> _instance;
  Ref<VideoPlayer> _videoPlayer;
  Ref<RawImage> _rawImage;
  Ref<TargetTexture> _renderTexture;
  Callback<void()> _startAction;
  Callback<void(bool)> _finishAction;
  std::string _eventType;
  float _startTime = 0;  // of the game, in seconds
  ListenerId started_{}, failed_{}, endReached_{};
};

}  // namespace kvrn
