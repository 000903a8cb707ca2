/*
 * Turns a camera's place, lens and target size into matrices, and carries points and rays between
 * the screen and the world. Both directions rest on the same half size of the view at a distance,
 * so that they undo each other. Enabled cameras enter a shared list and leave it when disabled;
 * the drawing order and the main camera are worked out from that list on every call.
 */
#include "engine/render/camera.h"

#include <glm/gtc/matrix_transform.hpp>

#include "engine/device/device.h"
#include "engine/scene/scene_object.h"

namespace engine {

Event<Camera*> Camera::rendered;

// A target that has been lost reads as null here and gives the size of the screen, so drawing has
// to check for a lost target by itself.
Vec2 Camera::pixelSize() const {
  if (TargetTexture* target = target_) return {target->width(), target->height()};
  return {Device::screenWidth, Device::screenHeight};
}

// --- Seeing ---

// Half of what it sees at a distance, to the right and up.
static Vec2 halfSize(const Camera& camera, float distance) {
  // Only the height comes from the lens; the width follows from the shape of the picture. At 60
  // degrees and a distance of 10 half the height is tan(30°) * 10 = 5.77, and in 1920 x 1080
  // pixels half the width is 10.26. An orthographic camera ignores the distance.
  Vec2 pixels = camera.pixelSize();
  float half = camera.orthographic ? camera.orthographicSize
                                   : std::tan(glm::radians(camera.fieldOfView) / 2) * distance;
  return {half * pixels.x / pixels.y, half};
}

// Leaves out the object's scale, so a scaled parent doesn't stretch the picture.
Mat4 Camera::worldToView() const {
  return glm::inverse(transformMatrix(transform().position(), transform().rotation()));
}

Mat4 Camera::projection() const {
  if (orthographic) {
    Vec2 half = halfSize(*this, 0);
    // Left-handed with depths from -1 to 1, to match a view along +z and OpenGL's clip space.
    return glm::orthoLH_NO(-half.x, half.x, -half.y, half.y, nearPlane, farPlane);
  }
  Vec2 pixels = pixelSize();
  return glm::perspectiveLH_NO(glm::radians(fieldOfView), pixels.x / pixels.y, nearPlane, farPlane);
}

// Dividing by the half size puts the picture between -1 and 1, which then becomes 0 to 1 and
// pixels: a point straight ahead lands on half of pixelSize. Behind the camera z is negative, and
// in perspective x and y come out mirrored, so look at z before using them.
Vec3 Camera::worldToScreen(Vec3 point) const {
  Vec3 seen = transformPoint(worldToView(), point);
  return {(Vec2(seen) / halfSize(*this, seen.z) + 1.f) / 2.f * pixelSize(), seen.z};
}

// The reverse of worldToScreen. z is measured along the view direction, not along the slanted line
// to the point.
Vec3 Camera::screenToWorld(Vec3 point) const {
  Vec2 place = Vec2(point) / pixelSize() * 2.f - 1.f;
  Vec3 seen{place * halfSize(*this, point.z), point.z};
  return transform().position() + transform().rotation() * seen;
}

Ray Camera::screenRay(Vec2 point) const {
  Vec3 start = screenToWorld({point, nearPlane});
  // Orthographic rays are parallel; the others spread from the camera's position through the point
  // on the near plane.
  if (orthographic) return {start, transform().forward()};
  return {start, normalized(start - transform().position())};
}

// --- Which ones there are ---

static std::vector<Camera*>& activeCameras() {
  // In the order of enabling, which decides between several main cameras and between equal depths.
  static std::vector<Camera*> all;
  return all;
}

void Camera::onEnabled() { activeCameras().push_back(this); }
void Camera::onDisabled() { std::erase(activeCameras(), this); }

// Returns a list of its own, so cameras may be enabled or disabled while the caller walks through
// it. The sort is stable to keep cameras of equal depth in the order of enabling.
std::vector<Camera*> Camera::inDrawingOrder() {
  std::vector<Camera*> cameras;
  for (Camera* camera : activeCameras()) {
    if (!isDoomed(camera)) cameras.push_back(camera);
  }
  std::stable_sort(cameras.begin(), cameras.end(),
                   [](Camera* a, Camera* b) { return a->depth < b->depth; });
  return cameras;
}

Camera* Camera::main() {
  for (Camera* camera : activeCameras()) {
    if (camera->isMain) return camera;
  }
  return nullptr;
}

// --- Description ---

static const Enumeration clearKinds(
    "ClearKind", constants<ClearKind::Sky, ClearKind::Color, ClearKind::Depth, ClearKind::Nothing>);

void BeforeCull::describe(Class<BeforeCull>& c) { c.name("BeforeCull"); }

void Camera::describe(Class<Camera>& c) {
  c.name("Camera").base<Component>();
  c.fields<&Camera::cullingMask, &Camera::clearKind, &Camera::clearColor, &Camera::depth,
           &Camera::orthographic, &Camera::orthographicSize, &Camera::fieldOfView,
           &Camera::nearPlane, &Camera::farPlane, &Camera::isMain, &Camera::highDynamicRange,
           &Camera::multisampled>();
  c.property<&Camera::targetTexture, &Camera::setTargetTexture>().stored();
  c.property<&Camera::pixelSize>();
  c.methods<&Camera::worldToScreen, &Camera::screenToWorld, &Camera::screenRay,
            &Camera::viewportRay, &Camera::render>();
  c.property<&Camera::main>();
}

}  // namespace engine
