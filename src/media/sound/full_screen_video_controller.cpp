/*
 * Plays one video at a time into a pooled texture, which a RawImage can show. Initialize sets up
 * source, texture and handlers but doesn't start the video; that takes a call of Play. The
 * player's events come back through OnStarted, OnErrorReceived and OnLoopPointReached to the
 * callbacks that Initialize was given. Valid is true from the end of Initialize until
 * DestroyVideo, which gives the texture back, and the handling of lost focus rests on it.
 */
#include "media/sound/full_screen_video_controller.h"

#include "core/global_switch_manager.h"
#include "core/logger.h"
#include "engine/frame/clock.h"
#include "engine/scene/scene_object.h"
#include "media/sound/video_intro_manager.h"

namespace kvrn {

FullScreenVideoController::FullScreenVideoController() {
  if (auto& fix = constructorHotfix<FullScreenVideoController>) fix(this);
}

FullScreenVideoController* FullScreenVideoController::Instance() {
  if (auto& fix = hotfix<&FullScreenVideoController::Instance>) return fix();
  // Looked up on first use and kept; while none is found, each call searches again.
  if (!_instance) _instance = findComponent<FullScreenVideoController>();
  return _instance;
}

// describe demands a VideoPlayer on the same object. Initialize uses it without a test, so this
// must have run before.
void FullScreenVideoController::onCreated() { _videoPlayer = object().get<VideoPlayer>(); }

// --- From the start to the end ---

void FullScreenVideoController::Initialize(RawImage* rawImage, const std::string& path,
                                           int32_t width, int32_t height,
                                           const Callback<void()>& startAction,
                                           const Callback<void(bool)>& finishAction,
                                           const std::string& eventType) {
  if (auto& fix = hotfix<&FullScreenVideoController::Initialize>) {
    return fix(this, rawImage, path, width, height, startAction, finishAction, eventType);
  }
  DestroyVideo();
  // DestroyVideo leaves early when nothing is Valid, and scripts may have replaced it. Handlers
  // left from before would report each event twice.
  stopListening();
  _rawImage = rawImage;
  _startAction = startAction;
  _finishAction = finishAction;
  _eventType = eventType;
  _startTime = engine::clock().time();
  _renderTexture = TargetPool::take(width, height);
  _videoPlayer->setUrl(path);
  _videoPlayer->target = _renderTexture;
  if (_rawImage) _rawImage->setTexture(_renderTexture);
  // The handlers call the methods that scripts may replace, so a replacement takes effect here
  // too. They hold this, so their handles are kept for removing them before the controller goes.
  started_ = _videoPlayer->started.add([this](VideoPlayer& player) { OnStarted(&player); });
  failed_ = _videoPlayer->failed.add([this](VideoPlayer& player, const std::string& message) {
    OnErrorReceived(&player, message);
  });
  endReached_ =
      _videoPlayer->endReached.add([this](VideoPlayer& player) { OnLoopPointReached(&player); });
  // Set last, so that a change of focus acts only on a video that is fully set up.
  Valid = true;
}

void FullScreenVideoController::DestroyVideo() {
  if (auto& fix = hotfix<&FullScreenVideoController::DestroyVideo>) return fix(this);
  // Also guards the texture: its reference isn't cleared below, and a second call would give it
  // back twice.
  if (!Valid) return;
  Valid = false;
  // Dropped without being called: a video ended this way doesn't report to finishAction.
  _startAction = {};
  _finishAction = {};
  if (_renderTexture) TargetPool::giveBack(_renderTexture);
  if (_rawImage) _rawImage->setTexture(nullptr);
  _rawImage = nullptr;
  // The player may be gone before the controller, so the steps that need it come last.
  if (!_videoPlayer) return;
  Stop();
  _videoPlayer->setClip(nullptr);
  stopListening();
}

// Has no test for a replacement, so onDestroyed can count on it to remove the handlers. It may run
// again with the same handles, as it does there through DestroyVideo.
void FullScreenVideoController::stopListening() {
  if (!_videoPlayer) return;
  _videoPlayer->started.remove(started_);
  _videoPlayer->failed.remove(failed_);
  _videoPlayer->endReached.remove(endReached_);
}

void FullScreenVideoController::onDestroyed() {
  stopListening();  // whatever scripts have made of the rest
  DestroyVideo();
}

void FullScreenVideoController::OnStarted(VideoPlayer* source) {
  if (auto& fix = hotfix<&FullScreenVideoController::OnStarted>) return fix(this, source);
  D::Log("!!! OnStarted: " + std::to_string(engine::clock().frame()));
  _startAction();
}

void FullScreenVideoController::OnErrorReceived(VideoPlayer* source, const std::string& message) {
  if (auto& fix = hotfix<&FullScreenVideoController::OnErrorReceived>) {
    return fix(this, source, message);
  }
  D::Log("!!! OnErrorReceived: " + std::to_string(engine::clock().frame()) + ", " + message);
  // Nothing is cleaned up here, nor when the end is reached: texture and handlers stay until
  // DestroyVideo or the next Initialize.
  _finishAction(false);
}

void FullScreenVideoController::OnLoopPointReached(VideoPlayer* source) {
  if (auto& fix = hotfix<&FullScreenVideoController::OnLoopPointReached>) return fix(this, source);
  D::Log("!!! OnLoopPointReached: " + std::to_string(engine::clock().frame()));
  _finishAction(true);
}

// --- Playing ---

void FullScreenVideoController::Play() {
  if (auto& fix = hotfix<&FullScreenVideoController::Play>) return fix(this);
  // Stop and Pause mute track 0, so it has to be opened again before the video goes on.
  _videoPlayer->setTrackMuted(0, false);
  _videoPlayer->play();
}

void FullScreenVideoController::Stop() {
  if (auto& fix = hotfix<&FullScreenVideoController::Stop>) return fix(this);
  _videoPlayer->setTrackMuted(0, true);
  _videoPlayer->stop();
}

void FullScreenVideoController::Pause() {
  if (auto& fix = hotfix<&FullScreenVideoController::Pause>) return fix(this);
  _videoPlayer->setTrackMuted(0, true);
  _videoPlayer->pause();
}

bool FullScreenVideoController::IsPlaying() {
  if (auto& fix = hotfix<&FullScreenVideoController::IsPlaying>) return fix(this);
  return _videoPlayer->isPlaying();
}

bool FullScreenVideoController::IsPaused() {
  if (auto& fix = hotfix<&FullScreenVideoController::IsPaused>) return fix(this);
  return _videoPlayer->isPaused();
}

// --- Without the player's attention it waits ---

void FullScreenVideoController::onFocus(bool focused) { OnApplicationFocus(focused); }

void FullScreenVideoController::OnApplicationFocus(bool focused) {
  if (auto& fix = hotfix<&FullScreenVideoController::OnApplicationFocus>) return fix(this, focused);
  if (!GlobalSwitchManager::TURN_ON_OnApplicationFocus || !Valid) return;
  // Play also lifts the mute that Pause has set.
  if (focused) return Play();
  Pause();
  WritePlayfabOnNotFocus();
}

void FullScreenVideoController::WritePlayfabOnNotFocus() {
  if (auto& fix = hotfix<&FullScreenVideoController::WritePlayfabOnNotFocus>) return fix(this);
  // Tested here too, as scripts can call this method on its own.
  if (!Valid) return;
  D::Log("!!! WritePlayfabOnNotFocus video begin");
  // _startTime is the time of Initialize, not of the first picture.
  reportVideo(_videoPlayer->url(), "OnPause", _startTime, {{"event_type", _eventType}});
  D::Log("!!! WritePlayfabOnNotFocus video end");
}

void FullScreenVideoController::describe(Class<FullScreenVideoController>& c) {
  using C = FullScreenVideoController;
  c.name("FullScreenVideoController").base<Component>().needs<VideoPlayer>();
  c.property<&C::Instance>();
  // Valid speaks of a video set up in this run, so it isn't stored.
  c.field<&C::Valid>().stored(false);
  c.methods<&C::Initialize, &C::DestroyVideo, &C::Play, &C::IsPlaying, &C::Stop, &C::Pause,
            &C::IsPaused, &C::OnStarted, &C::OnErrorReceived, &C::OnLoopPointReached,
            &C::OnApplicationFocus, &C::WritePlayfabOnNotFocus>();
  c.state<&FullScreenVideoController::_instance, &FullScreenVideoController::_videoPlayer,
          &FullScreenVideoController::_rawImage, &FullScreenVideoController::_renderTexture,
          &FullScreenVideoController::_startAction, &FullScreenVideoController::_finishAction,
          &FullScreenVideoController::_eventType, &FullScreenVideoController::_startTime>();
}

}  // namespace kvrn
