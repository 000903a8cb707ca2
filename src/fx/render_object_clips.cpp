// The clips of a render object's model.
#include "core/helpers/utility.h"
#include "core/time/tick_mgr.h"
#include "engine/animation/clip_player.h"
#include "engine/base/log.h"
#include "fx/render_object.h"

namespace kvrn {

// The player is looked for on the object itself, not below it. Its culling is switched off so that
// the bones GetSlotPosition reads go on moving while the model is out of view.
void CRenderObject::InitAnimation(SceneObject* go, const std::string&) {
  auto* player = go ? go->get<ClipPlayer>() : nullptr;
  if (!player) return;
  m_Animation = player;
  player->culling = Culling::AlwaysAnimate;
}

// None when there is no animation or no such clip.
ClipState* CRenderObject::clipState(const std::string& name) {
  return m_Animation && !name.empty() ? m_Animation->state(name) : nullptr;
}

// A single name comes back in lower case without a check, as the callers put it to clipState
// themselves. From a list only a name that has a clip comes back, or "" when none has.
std::string CRenderObject::GetValidAniName(const std::optional<std::string>& names) {
  if (!names) return "";
  if (names->find(';') == std::string::npos) return Utility::GetLower(*names);
  // With "run;idle" the passes take 0 to 3 and 4 to 8, then begin is 9 and the loop ends. With
  // "run;" the last pass gives an empty name, which clipState refuses.
  for (size_t begin = 0, end; begin <= names->size(); begin = end + 1) {
    end = std::min(names->find(';', begin), names->size());
    const std::string name = names->substr(begin, end - begin);
    if (clipState(name)) return Utility::GetLower(name);
  }
  return "";
}

void CRenderObject::DoAni(const std::optional<std::string>& InAni, bool loop, float fadeTime,
                          float startTime, float speed, bool ignoreSame, int32_t layer) {
  const std::string name = GetValidAniName(InAni);
  const Ref<ClipState> state = clipState(name);
  if (!state) return;
  // Start time, fade time and layer aren't compared, so with ignoreSame a request that differs
  // only in these is dropped too.
  const bool isSame = state->enabled() && GetCurAniName() == name &&
                      std::abs(state->speed - speed) < 0.01f &&
                      (state->wrapMode == WrapMode::Loop) == loop;
  if (ignoreSame && isSame) return;
  m_CurAni = {name};

  const float length = state->length();
  float time = startTime < 0 ? length : startTime;
  // For a clip of 2 seconds a start of 5 becomes 1, and a start of 4 becomes 0 and then 2. A
  // length of 0 must not reach fmod, which would give NaN.
  if (time > length) {
    time = length > 0 ? std::fmod(time, length) : 0;
    if (time == 0) time = length;  // whole passes lead to the end
  }
  state->wrapMode = loop ? WrapMode::Loop : WrapMode::ClampForever;
  state->speed = speed;
  // An infinite or NaN start time is still not finite here, and the clip then begins at 0.
  state->setTime(std::isfinite(time) ? time : 0);
  state->blendMode = BlendMode::Blend;
  state->layer = layer;
  m_Animation->crossFade(name, fadeTime);
}

// The last name stays in m_CurAni, so GetCurAniName still gives it after a stop.
void CRenderObject::StopAni() {
  if (m_Animation) m_Animation->stop();
}

bool CRenderObject::IsAniExist(const std::string& ani) { return clipState(ani); }

float CRenderObject::GetAniFrameTime(const std::optional<std::string>& aniName) {
  ClipState* state = clipState(GetValidAniName(aniName));
  return state ? state->length() : 0;
}

// The length of the current clip, while GetCurAniPlayedTime tells where it stands. Both are 0
// without one.
float CRenderObject::GetCurAniTime() { return GetAniFrameTime(GetCurAniName()); }

float CRenderObject::GetCurAniPlayedTime() {
  ClipState* state = clipState(GetCurAniName());
  return state ? state->time() : 0;
}

// Changes just the noted name and plays nothing, but DoAni compares with that name for ignoreSame.
// An empty name is accepted even without an animation.
void CRenderObject::SetCurAniName(const std::string& name) {
  if (!name.empty() && !m_Animation) return;
  if (name.empty() || clipState(name)) {
    if (m_CurAni) m_CurAni->aniName = name;
  } else {
    log::info("SetCurAniName Failed. not a legal name. name:" + name);
  }
}

// The process time is multiplied by 0.001 to get seconds, so 1500 is kept as 1.5.
CRenderObject::AniParams::AniParams(const std::string& InAni, bool loop, float fadeTime,
                                    float startTime, float, float speed, bool ignoreSame)
    : InAni(InAni),
      loop(loop),
      fadeTime(fadeTime),
      startTime(startTime),
      speed(speed),
      ignoreSame(ignoreSame),
      reqPlayTimeStamp(CTickMgr::GetProcessTime() * 0.001) {}

void CRenderObject::AniPlayInfo::describe(Class<AniPlayInfo>& c) {
  c.name("Kvrn.Engine.CRenderObject.AniPlayInfo");
  c.field<&AniPlayInfo::aniName>();
}

void CRenderObject::AniParams::describe(Class<AniParams>& c) {
  c.name("Kvrn.Engine.CRenderObject.AniParams");
  c.constructor<std::string, bool, float, float, float, float, bool>();
  c.fields<&AniParams::InAni, &AniParams::loop, &AniParams::fadeTime, &AniParams::startTime,
           &AniParams::endTime, &AniParams::speed, &AniParams::ignoreSame,
           &AniParams::reqPlayTimeStamp>();
}

void CRenderObject::describeClips(Class<CRenderObject>& c) {
  using O = CRenderObject;
  c.methods<&O::InitAnimation, &O::DoAni, &O::StopAni, &O::IsAniExist, &O::GetAniFrameTime,
            &O::GetCurAniTime, &O::GetCurAniPlayedTime, &O::GetCurAniName, &O::SetCurAniName>();
  c.property<&O::GetCurAniName>("CurrentAni");
  c.field<&O::DEFAULT_FADE_TIME>();
}

}  // namespace kvrn
