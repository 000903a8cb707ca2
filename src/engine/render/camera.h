// Where pictures are taken from.
#pragma once

#include "engine/base/event.h"
#include "engine/base/geometry.h"
#include "engine/render/draw_item.h"
#include "engine/render/textures/target_texture.h"
#include "engine/scene/component.h"

namespace engine {

enum class ClearKind { Sky = 1, Color = 2, Depth = 3, Nothing = 4 };

// In every frame the cameras draw by depth, the lowest first, each one over what the ones before
// have left. Looks along its object's +z.
class Camera final : public Component {
 public:
  static void describe(Class<Camera>& c);

  // One bit for each layer of scene objects. With none, the camera clears and draws nothing.
  uint32_t cullingMask = ~0u;
  ClearKind clearKind = ClearKind::Sky;
  Color clearColor{0.19f, 0.3f, 0.47f, 0};
  float depth = 0;
  bool orthographic = false;
  float orthographicSize = 5;  // half the height of what it sees
  float fieldOfView = 60;      // from bottom to top
  float nearPlane = 0.3f, farPlane = 1000;
  bool isMain = false;
  bool highDynamicRange = false, multisampled = false;  // only noted

  // None draws to the screen. One that has been destroyed or given back draws nothing, until it is
  // set again.
  TargetTexture* targetTexture() const { return target_; }
  void setTargetTexture(TargetTexture* target) { target_ = target; }

  // Of the screen or the target.
  Vec2 pixelSize() const;

  // Points of the screen are pixels from the bottom left; z is the distance in front of the camera.
  Vec3 worldToScreen(Vec3 point) const;
  Vec3 screenToWorld(Vec3 point) const;
  // Begins on the near plane. Viewport points go from 0 to 1.
  Ray screenRay(Vec2 point) const;
  Ray viewportRay(Vec2 point) const { return screenRay(point * pixelSize()); }

  Mat4 worldToView() const;
  Mat4 projection() const;

  // Draws now, whether it is active or not, after everything it sees has been brought up to date.
  void render();

  // The first active one with the flag; none without any.
  static Camera* main();
  // The active ones in the order in which they draw.
  static std::vector<Camera*> inDrawingOrder();
  // Told after each camera.
  static Event<Camera*> rendered;

  void onEnabled() override;
  void onDisabled() override;

 private:
  friend void drawFrame();
  void draw();

  Ref<TargetTexture> target_;
};

// Lines that help to find faults. They are kept until the next frame begins; nobody draws them.
struct DebugLine {
  Vec3 from, to;
  Color color;
};
inline std::vector<DebugLine> debugLines;

// Has all cameras draw, and then the overlay. The frame does it after the layout.
void drawFrame();

// Components beside a camera that are told before it looks for what it sees.
struct BeforeCull {
  static void describe(Class<BeforeCull>& c);
  virtual void onBeforeCull() = 0;

 protected:
  ~BeforeCull() = default;
};

}  // namespace engine
