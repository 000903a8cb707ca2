/*
 * Keeps hold of the scene's camera and the widgets' camera, and moves, shakes and blanks the
 * scene's one. onCreated registers the instance and finds the camera beside it; the work done per
 * frame and per cull waits until Init has run. From then on the saved culling mask and clear kind
 * are written back again and again, so changes made to them elsewhere do not last. The card moves
 * share one pair of tweens, built by the first move near and reused by the calls after it.
 */
#include "fx/scene/main_camera.h"

#include "core/global_switch_manager.h"
#include "core/helpers/utilities.h"
#include "engine/device/device.h"
#include "engine/frame/transform_tweens.h"
#include "engine/render/camera_shaker.h"
#include "engine/render/supplied_effects.h"
#include "fx/scene/fast_mobile_bloom.h"
#include "ui/controls/finger_gesture_handler.h"

namespace kvrn {

namespace {

// A camera without this effect is left alone, so callers need not know which effects it carries.
template <class Bloom>
void enable(const SceneObject& camera, bool enabled) {
  if (auto* bloom = camera.get<Bloom>()) bloom->setEnabled(enabled);
}

// Works for both kinds of bloom because they name these four fields alike. What only one of them
// has, such as `lumilimit`, stays as it was.
template <class Bloom>
void modify(const SceneObject& camera, float threshold, float intensity, float blurSize,
            int32_t blurIterations) {
  auto* bloom = camera.get<Bloom>();
  if (!bloom) return;
  bloom->threshold = threshold;
  bloom->intensity = intensity;
  bloom->blurSize = blurSize;
  bloom->blurIterations = blurIterations;
}

}  // namespace

// --- Which one it is ---

void CMainCamera::onCreated() {
  // The check is given the former instance, so it has to come before Inst is overwritten.
  Utilities::CheckMultipleInst(Inst);
  Inst = this;
  m_MainCamera = object().get<Camera>();
  // Taken at creation, while the culling mask is taken in Init. A clear kind set between the two
  // is therefore undone at the first cull after Init.
  if (m_MainCamera) m_OriClearFlags = m_MainCamera->clearKind;
}

Camera* CMainCamera::Main() {
  // Without an instance ARMainCamera gives null, and the test of Inst then returns that null
  // instead of reaching through an empty reference.
  Camera* real = ARMainCamera();
  return real || !Inst ? real : Inst->m_MainCamera.get();
}

void CMainCamera::setARMainCamera(Camera* camera) {
  if (!Inst) return;
  Inst->m_ARMainCamera = camera;
  // Main is asked after the new camera is stored, so a null camera hands the gestures back to the
  // scene's own camera.
  if (FingerGestureHandler::Inst) FingerGestureHandler::Inst->m_Camera = Main();
}

void CMainCamera::setCameraEnable(bool enable) {
  if (m_MainCamera) m_MainCamera->setEnabled(enable);
}

// --- Every frame ---

void CMainCamera::Init() {
  m_OriScreenHeight = m_Height = Device::screenHeight;
  m_Inited = true;
  // The mask has to be the wanted one at this moment, since onUpdate restores it from here on.
  if (m_MainCamera) m_OriCullingMask = m_MainCamera->cullingMask;
}

void CMainCamera::onUpdate() {
  if (!m_Inited || !m_MainCamera) return;
  // On a screen 1080 high, -1 and 2000 both become 1080, while 720 stays.
  if (m_Height < 0 || m_Height > m_OriScreenHeight) m_Height = m_OriScreenHeight;
  const bool isShown = GlobalSwitchManager::TURN_ON_MODULE_RENDERSCENE_SWITCHER;
  // A mask of 0 selects no layer, so the scene vanishes while the camera itself stays enabled.
  m_MainCamera->cullingMask = isShown ? m_OriCullingMask : 0;
}

void CMainCamera::onBeforeCull() {
  if (m_Inited && m_MainCamera) m_MainCamera->clearKind = m_OriClearFlags;
}

// --- Moving ---

void CMainCamera::DoCameraPlayCardAniMoveNear(Vec3 destPos, Vec3 destRotation, float duration,
                                              int32_t easeType) {
  if (!playCardPosTweener) {
    // The resting pose is noted before the tweens exist, as they will move the transform;
    // ImmediatelyDoCameraReset puts it back.
    mOriPos = transform().position();
    mOriAngle = transform().euler();
    playCardPosTweener = tweenPosition(transform(), destPos, duration);
    playCardRotationTweener = tweenRotation(transform(), destRotation, duration);
    for (auto& tween : {playCardPosTweener, playCardRotationTweener}) {
      tween->setEase(easeType);
      // The pair must outlive the end of the move, because moving far and resetting play these
      // same tweens again.
      tween->setAutoKill(false);
    }
  }
  playCardPosTweener->playForward();
  playCardRotationTweener->playForward();
}

void CMainCamera::DoCameraPlayCardAniMoveFar() {
  // Both tweens are made together, so testing one covers the pair. Before the first move near
  // there is nothing to undo.
  if (!playCardPosTweener) return;
  playCardPosTweener->playBackwards();
  playCardRotationTweener->playBackwards();
}

void CMainCamera::DoCameraAniReset(float, float, float, float, float, float) {
  if (!playCardPosTweener) return;
  playCardPosTweener->rewind();
  playCardRotationTweener->rewind();
}

void CMainCamera::ImmediatelyDoCameraReset() {
  if (!playCardPosTweener) return;
  // Paused before the pose is written, or a running tween would carry the camera off again at its
  // next step.
  playCardPosTweener->pause();
  playCardRotationTweener->pause();
  transform().setPosition(mOriPos);
  transform().setEuler(mOriAngle);
}

void CMainCamera::DoCameraShake(float intensity, float roughness, float fadeInTime,
                                float fadeOuTime, float posInfluenceX, float posInfluenceY,
                                float posInfluenceZ, float rotInfluenceX, float rotInfluenceY,
                                float rotInfluenceZ) {
  // Looked up at the first shake and then kept. While none is found, a call does nothing and the
  // next one looks again.
  if (!cameraShaker) cameraShaker = object().get<CameraShaker>();
  if (!cameraShaker) return;
  cameraShaker->shake({intensity,
                       roughness,
                       fadeInTime,
                       fadeOuTime,
                       {posInfluenceX, posInfluenceY, posInfluenceZ},
                       {rotInfluenceX, rotInfluenceY, rotInfluenceZ}});
}

// --- Effects beside it ---

void CMainCamera::SetEnableFastBloom(bool bEnable) { enable<FastMobileBloom>(object(), bEnable); }
void CMainCamera::SetEnableMotorBloom(bool bEnable) { enable<BloomEffect>(object(), bEnable); }

void CMainCamera::ModifyFastBloomParam(float threshold, float intensity, float blurSize,
                                       int32_t blurIteration) {
  modify<FastMobileBloom>(object(), threshold, intensity, blurSize, blurIteration);
}
void CMainCamera::ModifyMotorBloomParam(float threshold, float intensity, float blurSize,
                                        int32_t blurIteration) {
  modify<BloomEffect>(object(), threshold, intensity, blurSize, blurIteration);
}

// --- UIMainCamera ---

void UIMainCamera::onCreated() {
  Utilities::CheckMultipleInst(Inst);
  Inst = this;
  m_MainCamera = object().get<Camera>();
}

// --- Descriptions ---

void CMainCamera::describe(Class<CMainCamera>& c) {
  c.name("Kvrn.Engine.CMainCamera").base<Component>().implements<BeforeCull>();
  // Main and ARMainCamera are described as properties, so they are worked out from Inst at the
  // time of asking.
  c.field<&CMainCamera::Inst>();
  c.property<&CMainCamera::Main>();
  c.property<&CMainCamera::CamGo>();
  c.property<&CMainCamera::ARMainCamera, &CMainCamera::setARMainCamera>();
  c.property<&CMainCamera::CameraEnable, &CMainCamera::setCameraEnable>();
  // Not stored, since Init sets it from the screen anyway.
  c.field<&CMainCamera::m_Height>().stored(false);
  c.methods<&CMainCamera::Init, &CMainCamera::DoCameraPlayCardAniMoveNear,
            &CMainCamera::DoCameraPlayCardAniMoveFar, &CMainCamera::DoCameraAniReset,
            &CMainCamera::ImmediatelyDoCameraReset, &CMainCamera::DoCameraShake,
            &CMainCamera::SetEnableFastBloom, &CMainCamera::ModifyFastBloomParam,
            &CMainCamera::SetEnableMotorBloom, &CMainCamera::ModifyMotorBloomParam>();
}

void UIMainCamera::describe(Class<UIMainCamera>& c) {
  c.name("Kvrn.Engine.UIMainCamera").base<Component>();
  c.field<&UIMainCamera::Inst>();
  c.property<&UIMainCamera::Main>();
}

}  // namespace kvrn
