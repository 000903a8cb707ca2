// Loads timelines from the content and plays them on scene objects, one for each object.
#pragma once

#include "media/timeline_script_object.h"

namespace kvrn {

using namespace engine;

// Plays what was restored onto the director beside it, and tells the end once. Whoever stops the
// timeline isn't told.
class PlayableDirectorListener final : public Component {
 public:
  static void describe(Class<PlayableDirectorListener>& c);

  void Restore(const Ref<TimelineScriptObject>& asset, const Callback<void()>& cb);
  void Play();
  void Stop(bool firstFrame);  // shows its first or its last moment
  void EvaluateLastFrame();
  void Destroy();  // takes the timeline off the director

  void onCreated() override { takeDirector(); }
  void onUpdate() override;
  void onDestroyed() override;

 private:
  void takeDirector();
  void listen();
  void tellEnd();
  void showLast(bool firstFrame);

  Ref<Director> m_Director;
  ListenerId stopped_ = 0;
  Callback<void()> m_OnPlayEnd;
  bool isWatching_ = false;  // for the end
};

// One request; the caller may end it.
class TimelineInfo final : public Object {
 public:
  static void describe(Class<TimelineInfo>& c);

  int32_t m_UniqueID = 0;
  Ref<SceneObject> m_Target;
  Value m_OwnerId;
  std::string resPath;  // "" once it has been given back

  void Stop(bool firstFrame);
  void Destroy();
  void EvaluateLastFrame();

 private:
  friend class TimelineLoadManager;
  PlayableDirectorListener* listener() const;
  Callback<void()> onLoadEnded_;  // however it ends
  void tellLoadEnded();
};

class TimelineLoadManager final : public Object {
 public:
  static void describe(Class<TimelineLoadManager>& c);
  static TimelineLoadManager* Inst();

  using Call = Callback<void()>;

  // In place of what plays on the object; `cancelCb` is told when that was so. None without an
  // object.
  static Ref<TimelineInfo> LoadPlayableDirector(const Value& ownerId, SceneObject* obj,
                                                const std::string& path, const Call& afterLoadCb,
                                                const Call& endCb, const Call& afterRestoreCb,
                                                const Call& cancelCb);
  Ref<TimelineInfo> LoadPlayable(const Value& ownerId, SceneObject* obj, const std::string& path,
                                 const Call& afterLoadCb, const Call& endCb,
                                 const Call& afterRestoreCb, const Call& cancelCb);
  // `onLoadEnded` is called once, also after a failure, or when the request was replaced.
  Ref<TimelineInfo> load(const Value& ownerId, SceneObject* obj, const std::string& path,
                         const Call& onLoadEnded, const Call& afterLoadCb = {},
                         const Call& endCb = {}, const Call& afterRestoreCb = {},
                         const Call& cancelCb = {});

  static void CleanResource(const Value& ownerId);
  static void RePlayTimeline(SceneObject* obj);
  // Ends those at and below the object; their owner gives the assets back.
  static void ClearTimeline(SceneObject* asset, bool firstFrame);
  static Track* GetTimelineTrackAssetByName(SceneObject* directorGo, const std::string& trackName,
                                            bool printErrorLog);
  static Director* Motor_GetPlayableDirector(SceneObject* directorGo,
                                             const std::optional<std::string>& path,
                                             bool printErrorLog);
  static bool IsPlaying(SceneObject* directorGo);

 private:
  bool isCurrent(const TimelineInfo& info) const;
  std::map<ObjectId, Ref<TimelineInfo>> m_CoLst;  // by their targets
  int32_t m_Count = 0;
};

// Has the director begin anew at a frame of 30 a second whenever it has come to its end.
class TimelinePlayCircle final : public Component {
 public:
  static void describe(Class<TimelinePlayCircle>& c);

  int32_t m_ReInitialFrame = 0;

  void onUpdate() override;
};

}  // namespace kvrn
