// The balloon that goes round the table until it bursts. Its look and timing are a state machine of
// content, whose clips call back here.
#pragma once

#include "engine/scene/component.h"

namespace engine {
class Label;
class SceneObject;
class StateMachine;
}  // namespace engine

namespace kvrn {

using namespace engine;

class BalloonState final : public Component {
 public:
  static void describe(Class<BalloonState>& c);

  enum EActType : int32_t { eIdle = 1, eBoom, eBirth, eFly };

  struct ActInfo {
    static void describe(Class<ActInfo>& c);
    int32_t Idx = 0;
    int32_t TargetIdx = 0;  // from 1 on
    int32_t Percent = 0;
    bool UILeft = false;      // which of the two labels
    int32_t RemainCount = 0;  // bombs
  };

  // Begins an act at once. Callbacks that were registered before are dropped. `percent` is 0..1.
  void Motor_ResetBalloon(const std::vector<Ref<SceneObject>>& targets, int32_t targetIdx,
                          float percent, bool uiLeft, int32_t remainCount, int32_t actType);
  void Motor_RefreshBalloonStatus(float percent, int32_t remainCount);
  // Each is called once.
  void Motor_RegistFlyEndCb(const Callback<void()>& cb) { m_FlyEndCb = cb; }
  void Motor_RegistBoomEndCb(const Callback<void()>& cb) { m_BoomCb = cb; }
  // Sounds, by the names of their events.
  void Motor_SetBirthSoundPath(const std::string& path) { m_BirthSoundPath = path; }
  void Motor_SetBoomSoundPath(const std::string& path) { m_BoomSoundPath = path; }

  // --- What the clips call ---
  void Before_Born();
  void Before_Fly();
  void After_Fly();
  void After_Idle() {}
  void Before_Boom() {}
  void PlayFx_Boom();
  void On_Boom();
  void After_Boom();

  void onCreated() override;

 private:
  void reset();
  ActInfo act() const;
  void start(const std::string& state);
  void showCount(bool uiLeft, int32_t count);
  void hideCounts();
  void playEffect(const char* name, SceneObject* root, const std::string& sound);

  std::vector<Ref<SceneObject>> m_Targets;
  Ref<SceneObject> m_Balloon, m_BoomFxRoot, m_BirthFxRoot;
  Ref<SceneObject> m_RemainCount1, m_RemainCount2;
  Ref<Label> m_RemainCountTxt1, m_RemainCountTxt2;
  int32_t m_CurActIdx = 0;
  std::vector<ActInfo> m_ActLst = {{1, 1, 0, false, 5}, {1, 2, 50, false, 5}, {1, 3, 100, true, 5}};
  Ref<StateMachine> ani;
  Callback<void()> m_FlyEndCb, m_BoomCb;
  std::string m_BoomSoundPath, m_BirthSoundPath;
};

}  // namespace kvrn
