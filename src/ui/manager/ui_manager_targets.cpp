// Pictures that the scripts' own cameras draw into widgets.
#include "core/logger.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/render/camera.h"
#include "engine/render/supplied_effects.h"
#include "ui/manager/asset_targets.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

void showTexture(Graphic& graphic, Texture* texture) {
  // The texture goes into a new material made from the present one. Other widgets that share the
  // old material keep their picture.
  const Ref<Material> material = make<Material>(graphic.material());
  material->setMainTexture(texture);
  graphic.setMaterial(material);
  graphic.markMaterialDirty();
}

void takeTargetOff(Graphic& graphic) {
  Material* material = materialOf(graphic);
  // Leaves the material alone unless it shows a picture drawn by a camera, so an ordinary texture
  // isn't lost.
  if (!material || !cast<TargetTexture>(material->texture("_MainTex"))) return;
  material->setMainTexture(nullptr);
  graphic.markMaterialDirty();
}

namespace {

// Has the camera draw into the widget from now on.
void connect(Camera& camera, Graphic& target, int32_t width, int32_t height) {
  // Camera and widget must get the same picture, one to draw into and the other to show.
  const Ref<TargetTexture> picture = TargetPool::take(width, height);
  camera.setTargetTexture(picture);
  showTexture(target, picture);
}

// The camera draws to the screen again. Its picture goes back to the pool.
void disconnect(Camera& camera, RawImage& target) {
  // Kept here before the camera lets go of it, or there would be nothing left to give back. It
  // returns to the pool last, since from then on it may be handed to another camera.
  const Ref<TargetTexture> picture = camera.targetTexture();
  camera.setTargetTexture(nullptr);
  target.setTexture(nullptr);
  if (picture) TargetPool::giveBack(picture);
}

// Logs the message and returns the result of the test, so that checks can be chained in a
// condition.
bool isThere(const void* thing, const char* missing) {
  if (!thing) D::LogError(missing);
  return thing != nullptr;
}

bool isMatchPlayerThere(Camera* cam, Image* targetImg) {
  // Stops at the first thing missing, so there is one error line at most, and the image is looked
  // at first.
  return isThere(targetImg, "Motor_CreateMatchPlayerRenderTexture:targetRawImage is NULL!!") &&
         isThere(cam, "Motor_CreateMatchPlayerRenderTexture:camObj is not a camera!!");
}

// The camera on the object, when the widget is there too.
Camera* findRandomCamera(SceneObject* camObj, RawImage* targetRawImage) {
  if (!isThere(targetRawImage, "Motor_CreateRandomRenderTexture:targetRawImage is NULL!!") ||
      !isThere(camObj, "Motor_CreateRandomRenderTexture:camObj is NULL!!")) {
    return nullptr;
  }
  auto* camera = camObj->get<Camera>();
  // The result isn't needed: the call is there for its error line, and a null camera goes back to
  // the caller as it is.
  isThere(camera, "Motor_CreateRandomRenderTexture:camObj is not a camera!!");
  return camera;
}

}  // namespace

static void Motor_CreateMatchPlayerRenderTexture(Camera* cam, Image* targetImg, int32_t width,
                                                 int32_t height) {
  if (isMatchPlayerThere(cam, targetImg)) connect(*cam, *targetImg, width, height);
}

static void Motor_ClearMatchPlayerRenderTexture(Camera* cam, Image* targetImg) {
  if (!isMatchPlayerThere(cam, targetImg)) return;
  // The picture must be found before both sides are cleared. The camera is asked first; if it has
  // none, for instance because its target was already taken away, the picture is looked up in the
  // material of the image.
  Ref<TargetTexture> picture = cam->targetTexture();
  if (Material* material = picture ? nullptr : materialOf(*targetImg)) {
    Texture* shown = material->texture("_MainTex");
    picture = cast<TargetTexture>(shown);
    // Thrown before anything has been changed. It happens when the camera has no picture and the
    // image shows an ordinary texture; an image with no texture at all passes, and then nothing is
    // given back.
    if (shown && !picture) throw WrongValue("the image shows no picture of a camera");
  }
  cam->setTargetTexture(nullptr);
  takeTargetOff(*targetImg);
  if (picture) TargetPool::giveBack(picture);
}

void UIManager::Motor_CreateRandomTouziRenderTexture(SceneObject* camObj, RawImage* targetRawImage,
                                                     int32_t width, int32_t height) {
  if (auto& fix = hotfix<&UIManager::Motor_CreateRandomTouziRenderTexture>) {
    return fix(camObj, targetRawImage, width, height);
  }
  // Each failure has been logged by findRandomCamera, so a null camera just ends the call.
  if (Camera* camera = findRandomCamera(camObj, targetRawImage)) {
    connect(*camera, *targetRawImage, width, height);
  }
}

static void Motor_ClearRandomTouziRenderTexture(SceneObject* camObj, RawImage* targetRawImage) {
  if (Camera* camera = findRandomCamera(camObj, targetRawImage)) {
    disconnect(*camera, *targetRawImage);
  }
}

void UIManager::Motor_QGUICreateDiceModelTexture(RawImage* targetRawImage, SceneObject* CameraGo) {
  if (auto& fix = hotfix<&UIManager::Motor_QGUICreateDiceModelTexture>) {
    return fix(targetRawImage, CameraGo);
  }
  if (!isThere(targetRawImage, "Motor_QGUICreateDiceModelTexture:targetRawImage is NULL!!") ||
      !isThere(CameraGo, "Motor_QGUICreateDiceModelTexture:CameraGo is NULL!!")) {
    return;
  }
  auto* camera = CameraGo->get<Camera>();
  if (!isThere(camera, "Motor_QGUICreateDiceModelTexture: No camera comp!")) return;
  // Done before the picture is connected, and also when the camera already has one.
  if (CameraGo->get<AntiAliasing>()) {
    camera->highDynamicRange = false;
    camera->multisampled = true;
  }
  // A camera that already draws into a picture keeps it, and the widget shows that one. Taking
  // another from the pool would replace the first without giving it back.
  if (TargetTexture* picture = camera->targetTexture())
    return showTexture(*targetRawImage, picture);
  // Read while the camera has no picture yet, so this is the size it has without one. Fractions
  // are cut off: 1080.5 becomes 1080.
  const Vec2 screen = camera->pixelSize();
  connect(*camera, *targetRawImage, static_cast<int32_t>(screen.x), static_cast<int32_t>(screen.y));
}

void UIManager::Motor_QGUIClearDiceModelTexture(RawImage* targetRawImage, SceneObject* cameraGo) {
  if (auto& fix = hotfix<&UIManager::Motor_QGUIClearDiceModelTexture>) {
    return fix(targetRawImage, cameraGo);
  }
  // The two tests are made separately and not chained, so if both are missing, both are logged. An
  // object without a camera is passed over in silence.
  const bool hasImage =
      isThere(targetRawImage, "Motor_QGUIClearDiceModelTexture: targetRawImage is null!");
  const bool hasObject =
      isThere(cameraGo, "Motor_QGUIClearDiceModelTexture: cameraGo has been destoryed!");
  auto* camera = hasImage && hasObject ? cameraGo->get<Camera>() : nullptr;
  if (camera) disconnect(*camera, *targetRawImage);
}

// The switch is shared by the whole program and doesn't belong to a single camera or widget.
static void Motor_SetFogStatus(bool enable) { Fog::enabled = enable; }

Vec3 UIManager::WorldToScreenPointInWheelCamera(Vec3 pos, SceneObject* billBoard) {
  if (auto& fix = hotfix<&UIManager::WorldToScreenPointInWheelCamera>) return fix(pos, billBoard);
  // The object itself must carry the canvas, as its children aren't searched. If the object, its
  // canvas or the camera of the canvas is missing, the result is zero without an error line, so a
  // caller can't tell this from a real point at zero.
  auto* canvas = billBoard ? billBoard->get<Canvas>() : nullptr;
  Camera* camera = canvas ? canvas->camera() : nullptr;
  return camera ? camera->worldToScreen(pos) : Vec3(0);
}

// The scripts know it by this name, though it goes the same way.
static Vec3 ScreenToWorldPoint(Vec3 pos, SceneObject* billBoard) {
  return UIManager::WorldToScreenPointInWheelCamera(pos, billBoard);
}

// Makes the static functions of this file reachable along with the public methods;
// ScreenToWorldPoint exists for this list alone.
void UIManager::describeTargets(Class<UIManager>& c) {
  c.methods<&Motor_CreateMatchPlayerRenderTexture, &Motor_ClearMatchPlayerRenderTexture,
            &UIManager::Motor_CreateRandomTouziRenderTexture, &Motor_ClearRandomTouziRenderTexture,
            &UIManager::Motor_QGUICreateDiceModelTexture,
            &UIManager::Motor_QGUIClearDiceModelTexture, &Motor_SetFogStatus, &ScreenToWorldPoint,
            &UIManager::WorldToScreenPointInWheelCamera>();
}

}  // namespace kvrn
