// Plays a video into a texture, in real time.
#pragma once

#include <optional>
#include <set>

#include "engine/base/event.h"
#include "engine/render/textures/target_texture.h"
#include "engine/scene/component.h"
#include "engine/sound/sound_device.h"
#include "engine/video/media_stream.h"
#include "engine/video/video_clip.h"

namespace engine {

class VideoDecoding;

// How the pictures fit a target of other proportions.
enum class VideoAspect { Stretch, FitInside };

class VideoPlayer final : public Component {
 public:
  static void describe(Class<VideoPlayer>& c);
  ~VideoPlayer() override;

  // --- What it plays ---
  // A file ("/path" or "file:///path"), or a clip, which goes first.
  const std::string& url() const { return url_; }
  void setUrl(const std::string& url);
  VideoClip* clip() const { return clip_; }
  void setClip(VideoClip* clip);

  Ref<TargetTexture> target;
  VideoAspect aspect = VideoAspect::Stretch;
  bool loops = false;
  bool playsWhenEnabled = true;
  bool waitsForFirstFrame = true;  // its time begins with the first picture, not with `play`
  float speed() const { return speed_; }
  void setSpeed(float speed);

  bool hasSound = true;  // counts from the next play on
  void setTrackMuted(int track, bool muted);

  // --- Playing ---
  // What comes of it is told in a later frame. An inactive object stands still.
  void prepare();
  bool isPrepared() const { return isPrepared_; }
  void play();  // prepares first when it has to; goes on after a pause
  void pause();
  void stop();
  bool isPlaying() const { return state_ == State::Playing; }
  bool isPaused() const { return state_ == State::Paused; }
  double time() const;      // of the present loop, in seconds
  double duration() const;  // 0 until it is prepared

  Event<VideoPlayer&> started;
  Event<VideoPlayer&> endReached;  // of each loop
  Event<VideoPlayer&, const std::string&> failed;

  // The picture that shows now; none before the first.
  Texture2D* picture() const { return picture_; }

  // Shows what is due and tells what has happened; the frame does it.
  void step();

  void onEnabled() override;
  void onDisabled() override;

 private:
  enum class State { Stopped, Playing, Paused };
  MediaSource source() const;
  double elapsed() const;  // through all loops
  void begin(double moment);
  void startSound();
  void showDue(VideoDecoding& decoding, double moment);
  void draw();

  std::string url_;
  Ref<VideoClip> clip_;
  float speed_ = 1;
  std::set<int> mutedTracks_;

  State state_ = State::Stopped;
  std::shared_ptr<VideoDecoding> decoding_;  // from `prepare` to `stop`
  bool isPrepared_ = false;
  std::optional<double> askedAt_;  // when it was to play, before it was prepared
  bool tellsStart_ = false;
  bool goesOnWhenEnabled_ = false;
  double startedAt_ = 0;  // while it plays: the moment at which nothing had elapsed
  double pausedAt_ = 0;   // while it is paused: what had elapsed
  int64_t loopsDone_ = 0;
  Ref<Texture2D> picture_;
  ObjectId drawnTo_ = 0;
  std::unique_ptr<Voice> voice_;
};

}  // namespace engine
