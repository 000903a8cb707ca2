/*
 * Fetches timeline assets and plays them on scene objects, with one current request for each
 * target. A new request first ends the former one, registers itself, and then asks the resource
 * manager for the asset. When the asset arrives, the request checks that it is still current
 * before the listener on the target restores it and starts the director. The listener then watches
 * the time and the stopped signal, and whichever comes first tells the end. Callbacks can replace,
 * clear or destroy things at many points, so state is changed before they run and checked again
 * after them.
 */
#include "media/timeline/timeline_load_manager.h"

#include "core/logger.h"
#include "core/singleton.h"
#include "engine/base/numbers.h"
#include "resources/resource_manager.h"

namespace kvrn {

// --- PlayableDirectorListener ---

void PlayableDirectorListener::takeDirector() {
  if (!m_Director) m_Director = object().getOrAdd<Director>();
  listen();
}

void PlayableDirectorListener::listen() {
  // An id of 0 means that nobody listens yet, so repeated calls add one listener only.
  if (stopped_ || !m_Director) return;
  stopped_ = m_Director->stopped.add([self = Ref(this)](Director&) {
    if (self) self->tellEnd();
  });
}

void PlayableDirectorListener::tellEnd() {
  isWatching_ = false;
  // The callback is taken out before it runs. So the end is told once, even if the time and the
  // stopped signal both report it, and a callback that starts the next timeline can store a new
  // one without losing it.
  if (const auto call = std::exchange(m_OnPlayEnd, {})) call();
}

void PlayableDirectorListener::Restore(const Ref<TimelineScriptObject>& asset,
                                       const Callback<void()>& cb) {
  takeDirector();
  m_OnPlayEnd = {};  // the timeline before this one ends without a word
  // Restoring may stop the director and raise its signal, so the old callback is already gone and
  // the new one is stored only afterwards.
  asset->Restore(&object());
  m_OnPlayEnd = cb;
  isWatching_ = true;
  m_Director->play();
}

void PlayableDirectorListener::onUpdate() {
  if (!isWatching_) return;
  if (!m_Director) {
    isWatching_ = false;
  } else if (m_Director->time() >= m_Director->duration()) {
    isWatching_ = false;
    if (m_Director->wrapMode == Director::WrapMode::None) return m_Director->stop();
    tellEnd();
  }
}

// Plays what is already on the director. After the end has been told the callback is used up, so a
// replay ends silently.
void PlayableDirectorListener::Play() {
  takeDirector();
  if (m_Director->timeline()) m_Director->play();
}

void PlayableDirectorListener::showLast(bool firstFrame) {
  if (!m_Director || !m_Director->timeline()) return;
  m_Director->setTime(firstFrame ? 0 : m_Director->duration());
  // Setting the time alone doesn't pose the objects; evaluate() does, and must come before stop().
  // It can run foreign code, hence the second check of the director.
  m_Director->evaluate();
  if (m_Director) m_Director->stop();
}

void PlayableDirectorListener::Stop(bool firstFrame) {
  // The callback goes before showLast() stops the director, or its signal would tell the end to
  // the caller who asked for the stop.
  m_OnPlayEnd = {};
  isWatching_ = false;
  showLast(firstFrame);
}

// Unlike Stop(false) this keeps the callback, so stopping the director here still tells the end.
void PlayableDirectorListener::EvaluateLastFrame() { showLast(false); }

void PlayableDirectorListener::Destroy() {
  isWatching_ = false;
  m_OnPlayEnd = {};
  // Only the timeline goes; the director and this component stay for the next request.
  if (m_Director) m_Director->setTimeline(nullptr);
}

void PlayableDirectorListener::onDestroyed() {
  if (m_Director) m_Director->stopped.remove(stopped_);
}

// --- TimelineInfo ---

PlayableDirectorListener* TimelineInfo::listener() const {
  // Looked up afresh on each call, because the target or its listener may be gone by then.
  return m_Target ? m_Target->get<PlayableDirectorListener>() : nullptr;
}

void TimelineInfo::Stop(bool firstFrame) {
  if (auto* part = listener()) part->Stop(firstFrame);
}

void TimelineInfo::Destroy() {
  if (!resPath.empty()) {
    // The path is emptied as it is handed over, so a second call doesn't give the asset back
    // twice. It also makes isCurrent() false, and a load still under way will then not play.
    ResourceManager::Instance()->DestroyOrCancelAssetIgnoreError(std::exchange(resPath, ""),
                                                                 m_OwnerId);
  }
  // A request ended while loading tells its waiting caller here; when the asset arrives later, the
  // callback is already empty.
  tellLoadEnded();
  if (auto* part = listener()) part->Destroy();
}

void TimelineInfo::EvaluateLastFrame() {
  if (auto* part = listener()) part->EvaluateLastFrame();
}

void TimelineInfo::tellLoadEnded() {
  if (const auto call = std::exchange(onLoadEnded_, {})) call();
}

// --- TimelineLoadManager ---

TimelineLoadManager* TimelineLoadManager::Inst() {
  return Singleton<TimelineLoadManager>::Instance();
}

Ref<TimelineInfo> TimelineLoadManager::LoadPlayableDirector(
    const Value& ownerId, SceneObject* obj, const std::string& path, const Call& afterLoadCb,
    const Call& endCb, const Call& afterRestoreCb, const Call& cancelCb) {
  return Inst()->LoadPlayable(ownerId, obj, path, afterLoadCb, endCb, afterRestoreCb, cancelCb);
}

Ref<TimelineInfo> TimelineLoadManager::LoadPlayable(const Value& ownerId, SceneObject* obj,
                                                    const std::string& path,
                                                    const Call& afterLoadCb, const Call& endCb,
                                                    const Call& afterRestoreCb,
                                                    const Call& cancelCb) {
  return load(ownerId, obj, path, {}, afterLoadCb, endCb, afterRestoreCb, cancelCb);
}

bool TimelineLoadManager::isCurrent(const TimelineInfo& info) const {
  auto entry = m_CoLst.find(info.m_Target ? info.m_Target->id() : ObjectId());
  // Three things must hold: the target has an entry, the entry is this very request, and its asset
  // hasn't been given back.
  return entry != m_CoLst.end() && entry->second == &info && !info.resPath.empty();
}

Ref<TimelineInfo> TimelineLoadManager::load(const Value& ownerId, SceneObject* obj,
                                            const std::string& path, const Call& onLoadEnded,
                                            const Call& afterLoadCb, const Call& endCb,
                                            const Call& afterRestoreCb, const Call& cancelCb) {
  if (!obj) {
    D::LogError(formatText("path:{0}", {path}));
    if (onLoadEnded) onLoadEnded();
    return nullptr;
  }
  // The callbacks below may destroy the object; a Ref notices that, the bare pointer wouldn't.
  const Ref<SceneObject> target = obj;
  // An entry stays after its timeline has ended, until it is replaced or cleared, so cancelCb is
  // also called for one that has already finished.
  if (auto before = m_CoLst.extract(target->id())) {
    const Ref<TimelineInfo> former = before.mapped();
    // Stop comes before Destroy, which takes the timeline off the director and would leave no last
    // moment to show.
    former->Stop(false);
    former->Destroy();
    if (cancelCb) cancelCb();
  }
  auto info = make<TimelineInfo>();
  info->m_UniqueID = m_Count++;
  info->m_Target = target;
  info->m_OwnerId = ownerId;
  info->resPath = path;
  info->onLoadEnded_ = onLoadEnded;
  if (!target || isDoomed(target)) {  // a callback has ended it
    info->resPath.clear();
    info->tellLoadEnded();
    return info;
  }
  // Listener and entry must exist before the asset is asked for, because the answer counts as
  // current only with both.
  target->getOrAdd<PlayableDirectorListener>();
  m_CoLst[target->id()] = info;
  // An empty path only ends what was there before: nothing is loaded, and the returned request
  // never becomes current.
  if (path.empty()) {
    info->tellLoadEnded();
    return info;
  }
  ResourceManager::Instance()
      ->GetAsset<TimelineScriptObject>(path, ownerId)
      ->OnPromiseEvent(
          [=, this](const Ref<TimelineScriptObject>& asset) {
            // It may have been replaced, cleared or given back meanwhile.
            auto lives = [&] { return isCurrent(*info) && info->listener(); };
            // An outdated request tells that its load has ended and skips the other callbacks.
            if (!lives()) return info->tellLoadEnded();
            if (afterLoadCb) D::guarded([&] { afterLoadCb(); });
            info->tellLoadEnded();
            // Asked again, since the two callbacks before may have started another timeline on the
            // target or cleared this one.
            if (!lives()) return;
            info->listener()->Restore(asset, endCb);
            if (afterRestoreCb) afterRestoreCb();
          },
          [=](const Failure& failure) {
            info->tellLoadEnded();
            ResourceManager::Instance()->LogException()(failure);
          });
  return info;
}

void TimelineLoadManager::CleanResource(const Value& ownerId) {
  // Works on the assets of the owner alone; the entries and what is playing are left as they are.
  ResourceManager::Instance()->DestroyOrCancelAllAsset(ownerId);
}

void TimelineLoadManager::RePlayTimeline(SceneObject* obj) {
  if (auto* part = obj ? obj->get<PlayableDirectorListener>() : nullptr) part->Play();
}

void TimelineLoadManager::ClearTimeline(SceneObject* asset, bool firstFrame) {
  if (!asset) return;
  // Without its entry a load still under way for this object is no longer current and won't play
  // when it arrives.
  const auto forgotten = Inst()->m_CoLst.extract(asset->id());
  // The parts are held by Ref, because stopping one may destroy others, or itself before its
  // Destroy().
  std::vector<Ref<PlayableDirectorListener>> parts;
  for (auto* part : asset->getAllBelow<PlayableDirectorListener>()) parts.emplace_back(part);
  for (auto& part : parts) {
    if (part) part->Stop(firstFrame);
    if (part) part->Destroy();
  }
}

Track* TimelineLoadManager::GetTimelineTrackAssetByName(SceneObject* directorGo,
                                                        const std::string& trackName,
                                                        bool printErrorLog) {
  if (!directorGo || trackName.empty()) return nullptr;
  auto fail = [&](const std::string& text) {
    if (printErrorLog) D::LogError(formatText(text, {directorGo->name(), trackName}));
    return nullptr;
  };
  auto* director = directorGo->get<Director>();
  if (!director) return fail("Get PlayableDirector Comp error, go = {0}, trackName = {1}");
  if (!director->timeline()) return fail("Get TimelineAsset error, go = {0}, trackName = {1}");
  for (auto& track : director->timeline()->tracks) {
    if (track && track->name() == trackName) return track;
  }
  // A name that no track has gives null without a log, unlike a missing director or timeline.
  return nullptr;
}

Director* TimelineLoadManager::Motor_GetPlayableDirector(SceneObject* directorGo,
                                                         const std::optional<std::string>& path,
                                                         bool printErrorLog) {
  auto fail = [&](const std::string& go, const std::string& where) {
    if (printErrorLog) {
      D::LogError("GetPlayableDirector error, go is null= " + go + ", path is null= " + where);
    }
    return nullptr;
  };
  // A missing path is an error, while an empty one is passed on to find(). If the place exists but
  // has no director, null comes back without a log.
  if (!directorGo || !path) {
    return fail(directorGo ? "False" : "True", path ? "False" : "True");
  }
  Transform* place = directorGo->transform().find(*path);
  return place ? place->object().get<Director>() : fail(directorGo->name(), *path);
}

bool TimelineLoadManager::IsPlaying(SceneObject* directorGo) {
  auto* director = directorGo ? directorGo->get<Director>() : nullptr;
  return director && director->hasGraph() && director->isPlaying();
}

// --- TimelinePlayCircle ---

void TimelinePlayCircle::onUpdate() {
  auto* director = object().get<Director>();
  if (!director || director->time() < director->duration()) return;
  // Frames become seconds at 30 a second: frame 45 starts again at 1.5. The time is set before
  // resume(), so the director goes on from there.
  director->setTime(static_cast<float>(m_ReInitialFrame) / 30.f);
  director->resume();
}

// --- Descriptions ---

void PlayableDirectorListener::describe(Class<PlayableDirectorListener>& c) {
  using L = PlayableDirectorListener;
  c.name("PlayableDirectorListener").base<Component>();
  c.methods<&L::Restore, &L::Play>();
  c.method<&L::Stop>().defaults({false});
  c.methods<&L::EvaluateLastFrame, &L::Destroy>();
}

void TimelineInfo::describe(Class<TimelineInfo>& c) {
  c.name("TimelineLoadManager.TimelineInfo").base<Object>();
  c.fields<&TimelineInfo::m_UniqueID, &TimelineInfo::m_Target, &TimelineInfo::m_OwnerId,
           &TimelineInfo::resPath>();
  c.methods<&TimelineInfo::Stop, &TimelineInfo::Destroy, &TimelineInfo::EvaluateLastFrame>();
}

void TimelineLoadManager::describe(Class<TimelineLoadManager>& c) {
  using M = TimelineLoadManager;
  c.name("TimelineLoadManager").base<Object>();
  c.property<&M::Inst>();
  // load() isn't described, so scripts come in through these two and can leave out the last two
  // callbacks.
  c.method<&M::LoadPlayableDirector>().defaults({Value(), Value()});
  c.method<&M::LoadPlayable>().defaults({Value(), Value()});
  c.methods<&M::CleanResource, &M::RePlayTimeline>();
  c.method<&M::ClearTimeline>().defaults({false});
  c.method<&M::GetTimelineTrackAssetByName>().defaults({true});
  c.method<&M::Motor_GetPlayableDirector>().defaults({true});
  c.method<&M::IsPlaying>();
}

void TimelinePlayCircle::describe(Class<TimelinePlayCircle>& c) {
  c.name("TimelinePlayCircle").base<Component>();
  c.field<&TimelinePlayCircle::m_ReInitialFrame>();
}

}  // namespace kvrn
