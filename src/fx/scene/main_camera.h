// The cameras that the game is seen through.
#pragma once

#include "engine/frame/tween.h"
#include "engine/render/camera.h"
#include "engine/scene/scene_object.h"

namespace engine {
class CameraShaker;
}

namespace kvrn {

using namespace engine;

// Sits on the camera of the 3D scene. The newest one counts.
class CMainCamera final : public Component, public BeforeCull {
 public:
  static void describe(Class<CMainCamera>& c);

  static inline Ref<CMainCamera> Inst;
  // The camera of augmented reality, when there is one. None without an instance.
  static Camera* Main();
  // The camera's object.
  static SceneObject* CamGo() { return Inst ? &Inst->object() : nullptr; }
  static Camera* ARMainCamera() { return Inst ? Inst->m_ARMainCamera.get() : nullptr; }
  static void setARMainCamera(Camera* camera);  // touches are looked up through the new Main

  // Once the scene is there: from now on the camera keeps the layers and the way to clear that it
  // has, and switches of the client can turn its picture off.
  void Init();
  bool CameraEnable() { return m_MainCamera && m_MainCamera->enabled(); }
  void setCameraEnable(bool enable);
  int32_t m_Height = -1;  // wanted for the picture; held to the screen's at Init

  // Towards the table when a card is played. Later calls repeat the way of the first one.
  void DoCameraPlayCardAniMoveNear(Vec3 destPos, Vec3 destRotation, float duration,
                                   int32_t easeType);
  void DoCameraPlayCardAniMoveFar();
  void DoCameraAniReset(float orgPosX, float orgPosY, float orgPosZ, float orgRotX, float orgRotY,
                        float orgRotZ);
  void ImmediatelyDoCameraReset();

  void DoCameraShake(float intensity, float roughness, float fadeInTime, float fadeOuTime,
                     float posInfluenceX, float posInfluenceY, float posInfluenceZ,
                     float rotInfluenceX, float rotInfluenceY, float rotInfluenceZ);

  // Of the effects beside the camera: the client's own, and the engine's.
  void SetEnableFastBloom(bool bEnable);
  void ModifyFastBloomParam(float threshold, float intensity, float blurSize,
                            int32_t blurIteration);
  void SetEnableMotorBloom(bool bEnable);
  void ModifyMotorBloomParam(float threshold, float intensity, float blurSize,
                             int32_t blurIteration);

  void onCreated() override;
  void onUpdate() override;
  void onBeforeCull() override;

 private:
  Ref<Camera> m_MainCamera, m_ARMainCamera;
  bool m_Inited = false;
  ClearKind m_OriClearFlags = ClearKind::Sky;
  uint32_t m_OriCullingMask = 0;
  int32_t m_OriScreenHeight = 0;

  Ref<Tween> playCardPosTweener, playCardRotationTweener;
  Vec3 mOriPos{0}, mOriAngle{0};
  Ref<CameraShaker> cameraShaker;
};

// Sits on the camera of the widgets.
class UIMainCamera final : public Component {
 public:
  static void describe(Class<UIMainCamera>& c);

  static inline Ref<UIMainCamera> Inst;
  static Camera* Main() { return Inst ? Inst->m_MainCamera.get() : nullptr; }

  void onCreated() override;

 private:
  Ref<Camera> m_MainCamera;
};

}  // namespace kvrn
