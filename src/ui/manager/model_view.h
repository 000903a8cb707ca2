// Small scenes of their own that widgets show: a camera below the UI manager with its models.
#pragma once

#include "engine/base/color.h"
#include "engine/render/camera.h"
#include "engine/scene/scene_object.h"
#include "fx/render_object.h"

namespace kvrn {

using namespace engine;

// How the camera of a view looks.
struct ViewCamera {
  uint32_t layers;
  bool orthographic = false;
  float size = 1;  // when it is orthographic
  float fieldOfView = 30;
  float nearPlane = 0.1f, farPlane = 1000;
  Color clearColor{0, 0, 0, 0};
  Vec3 rotation{0};
};

// The live view of that name; none without a manager.
SceneObject* findView(const std::string& identifier);
Camera& makeView(const std::string& identifier, const ViewCamera& settings);
SceneObject& addPart(const std::string& name, SceneObject& parent, Vec3 position, Vec3 euler = {},
                     float scale = 1);
void destroyModels(SceneObject& view);
// With its models; its picture goes back to the pool.
void destroyView(SceneObject& view);
// One view fewer for those that are counted.
void uncountView();

}  // namespace kvrn
