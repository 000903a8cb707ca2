// Parts of the story's map that follow its camera.
#pragma once

#include "engine/render/camera.h"
#include "engine/render/collider.h"

namespace kvrn {

using namespace engine;

class CRenderObject;
class StoryCameraControl;

// A direction of an object's own space; the second of each pair is the opposite one.
enum class EAxis : int32_t { X = 1, nX, Y, nY, Z, nZ };

// Shifts the drum that carries the map along its axis, so that the path stays in view.
class AutoSwing final : public Component {
 public:
  static void describe(Class<AutoSwing>& c);

  std::vector<Ref<SceneObject>> m_KeyPoints;  // the path, in order
  Ref<SceneObject> m_CylinderCenter;          // the drum
  Ref<Camera> m_MainCamera;
  EAxis m_CylinderHorizontalAxis = EAxis::X;
  Vec2 m_ViewCenter{0.5f};  // the point of the picture that lies on the path

  void ForceUpdate();

  void onLateUpdate() override { ForceUpdate(); }

 private:
  std::optional<Ray> nearestSegment(Vec3 place) const;
};

// Lowers a collider as far as the terrain bends away from the camera.
class BoxColliderDownY final : public Component {
 public:
  static void describe(Class<BoxColliderDownY>& c);

  float factor = 0.004f;

  void onStarted() override;
  void onFixedStep() override;

 private:
  Ref<BoxCollider> boxCollider;
  Vec3 originCenter{0};
};

// An effect that plays while the progress on the map is between two marks.
struct FxInfo {
  static void describe(Class<FxInfo>& c);

  Ref<SceneObject> FxRoot;  // above the effect
  std::string FxPath;       // its name
  float ShowFrom = 0, ShowFadeIn = 0, ShowFadeOut = 0, ShowEnd = 0;
  Ref<SceneObject> FxObj;  // fades in and out between the marks
  bool Loaded = false;
  Ref<CRenderObject> FxRO;  // holds the effect
};

class AutoLoadFx final : public Component {
 public:
  static void describe(Class<AutoLoadFx>& c);

  Ref<StoryCameraControl> m_NewCamraControl;  // the one beside it, unless set
  std::vector<FxInfo> m_FxInfoLst;

  void onStarted() override;
  void onUpdate() override;

 private:
  static void load(FxInfo& info);
  static void unload(FxInfo& info);
  static void fade(const FxInfo& info, float progress);
};

}  // namespace kvrn
