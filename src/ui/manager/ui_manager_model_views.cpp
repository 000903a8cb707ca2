// Models of players, the earth, and effects of play modes in images.
#include "core/defines.h"
#include "core/logger.h"
#include "engine/base/numbers.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "ui/manager/asset_targets.h"
#include "ui/manager/model_view.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

// --- What all views are made of ---

SceneObject* findView(const std::string& identifier) {
  // Views are direct children of the manager and are told apart by name alone, so an identifier
  // has to be unique among them.
  if (!UIManager::instance) return nullptr;
  Transform& manager = UIManager::instance->transform();
  for (int i = 0; i < manager.childCount(); ++i) {
    SceneObject& child = manager.child(i)->object();
    // A child that is already doomed is passed over, so a view destroyed and made again under the
    // same name isn't mistaken for the old one.
    if (child.name() == identifier && !isDoomed(&child)) return &child;
  }
  return nullptr;
}

Camera& makeView(const std::string& identifier, const ViewCamera& settings) {
  // The view has to hang directly under the manager, since findView and placeAndCount look nowhere
  // else. The manager must exist: callers check instance first.
  SceneObject& view = addPart(identifier, UIManager::instance->object(), {}, settings.rotation);
  auto* camera = view.add<Camera>();
  camera->clearKind = ClearKind::Color;
  camera->clearColor = settings.clearColor;
  camera->cullingMask = settings.layers;
  camera->orthographic = settings.orthographic;
  camera->orthographicSize = settings.size;
  camera->fieldOfView = settings.fieldOfView;
  camera->nearPlane = settings.nearPlane;
  camera->farPlane = settings.farPlane;
  camera->depth = -10;
  return *camera;
}

// Position, angles and scale are relative to the parent, and the scale is the same along the three
// axes.
SceneObject& addPart(const std::string& name, SceneObject& parent, Vec3 position, Vec3 euler,
                     float scale) {
  SceneObject* part = SceneObject::create(name, &parent.transform());
  part->transform().setLocalPosition(position);
  part->transform().setLocalEuler(euler);
  part->transform().setLocalScale(Vec3(scale));
  return *part;
}

void destroyModels(SceneObject& view) {
  // The models are gathered before any is destroyed, because Destroy changes the tree being
  // searched and may end another model on the list.
  std::vector<Ref<CRenderObject>> models;
  for (auto* model : view.getAllBelow<CRenderObject>(Search::InactiveToo)) {
    models.emplace_back(model);
  }
  for (auto& model : models) {
    if (model) model->Destroy();
  }
}

void destroyView(SceneObject& view) {
  destroyModels(view);
  auto* camera = view.get<Camera>();
  // The picture is read before the camera lets go of it, or there would be nothing left to give
  // back. A play mode view whose effect hasn't arrived has none yet.
  const Ref<TargetTexture> picture = camera ? camera->targetTexture() : nullptr;
  if (camera) camera->setTargetTexture(nullptr);
  destroy(&view);
  // Given back last, when the camera no longer draws into it. The pool may hand it out again, and
  // a camera still bound to it would paint over the next user's picture.
  if (picture) TargetPool::giveBack(picture);
}

void uncountView() {
  int32_t& count = UIManager::instance->renderObjectOrthographicCamsCount;
  // Stops at 0: from 2 it goes to 1, from 0 it stays at 0.
  count = std::max(count - 1, 0);
}

namespace {

uint32_t bits(std::initializer_list<int32_t> layers) {
  uint32_t all = 0;
  // One bit for each layer, as camera masks expect: layers 3 and 5 give 8 + 32 = 40. A layer has
  // to be from 0 to 31 to fit the 32 bits.
  for (int32_t layer : layers) all |= 1u << layer;
  return all;
}

// Puts the view where no other one stands: from the first place on, each is 3 behind the last.
void placeAndCount(Camera& view, Vec3 firstPlace) {
  Transform& manager = UIManager::instance->transform();
  auto isTaken = [&](Vec3 place) {
    for (int i = 0; i < manager.childCount(); ++i) {
      Transform* other = manager.child(i);
      // The view is a child of the manager itself by now and would block its own place. Doomed
      // views are left out, so their places are free again at once.
      if (other == &view.transform() || isDoomed(&other->object())) continue;
      // Children without a camera don't block a place. Closer than 1 counts as the same place,
      // which allows for rounding and stays well under the step of 3.
      if (other->object().get<Camera>() && distance(other->position(), place) < 1) return true;
    }
    return false;
  };
  // With views at z 0 and 3 from the same first place, 0 and 3 are taken and this one gets 6.
  // Views that stood together would show each other's models, as their cameras can share layers.
  Vec3 place = firstPlace;
  while (isTaken(place)) place.z += 3;
  view.transform().setPosition(place);
  // Matched by uncountView when the view is destroyed.
  ++UIManager::instance->renderObjectOrthographicCamsCount;
}

CRenderObject* addModel(EnumROType type, SceneObject& parent, int32_t layer) {
  auto* model = CRenderObject::CreateRenderObject(type, &parent, "RenderObject", 1);
  // The layer has to be in the mask of the camera that shows the model, or the picture stays
  // without it.
  model->setLayer(layer);
  return model;
}

template <class T>
bool isThere(T* target, const char* missing) {
  if (!target) D::LogError(missing);
  return target != nullptr;
}

constexpr const char* kNoImage = "targetImage is NULL!!";
constexpr const char* kNoRawImage = "targetRawImage is NULL!!";
// The destroy methods add a digit to this text, 3 for the head and 2 for views in raw images, so
// the log tells which of them found no view.
constexpr const char* kNoView = "Specified identifier GameObject Cannot Found!!";

}  // namespace

// --- A player's head ---

void UIManager::Motor_QGUICreate3DHeadImageTexture(const std::string& identifier,
                                                   Image* targetImage, float modelRotation,
                                                   const Value& owner, const ScriptFunction& f,
                                                   const ScriptTable& luaObj) {
  if (auto& fix = hotfix<&UIManager::Motor_QGUICreate3DHeadImageTexture>) {
    return fix(identifier, targetImage, modelRotation, owner, f, luaObj);
  }
  if (!isThere(targetImage, kNoImage) || !instance) return;
  // A second call with the same identifier removes the models from the view and ends there: no new
  // model is made and f isn't called.
  if (SceneObject* existing = findView(identifier)) return destroyModels(*existing);

  const int32_t layer = LayerDefine::ModelForQGUI_3D;
  // The camera sees the model layer and two effect layers, so the rest of the scene stays out of
  // the picture. The clear color is about (0.19, 0.30, 0.47) with alpha 0.
  const Ref<Camera> camera =
      &makeView(identifier,
                {.layers = bits({LayerDefine::Effect_3D, LayerDefine::Effect_OutlineLight, layer}),
                 .orthographic = true,
                 .size = 0.5f,
                 .farPlane = 5,
                 .clearColor = {49 / 255.f, 77 / 255.f, 121 / 255.f, 0},
                 .rotation = {23, 120, 0}});
  placeAndCount(*camera, {100, 100, 0});
  const Ref<TargetTexture> picture = TargetPool::take(224, 224);
  // From here on the camera owns the way back to the picture: destroyView finds it through the
  // camera, not through the image.
  camera->setTargetTexture(picture);

  // The model and the background get the same turn about the y axis.
  const Vec3 turned(0, modelRotation, 0);
  SceneObject& modelRoot = addPart("ModelRoot", camera->object(), {-0.02f, -1.4f, 1}, turned);
  SceneObject& background = addPart("CanvasBg", camera->object(), {0.05f, -1, 4.66f}, turned);
  // Puts the background on the layer of the model, which the camera's mask includes.
  background.setLayer(layer);
  auto* canvas = background.add<Canvas>();
  canvas->setMode(CanvasMode::Camera);
  canvas->setCamera(camera);
  // At 3 the background lies beyond ModelRoot, which is at 1, and still within the far plane at 5.
  canvas->setPlaneDistance(3);
  // Loads on its own with no callback, so the background may appear before or after f has run.
  Motor_QGUIImageLoadUIMaterial(
      background.add<Image>(),
      "Assets/Res/UI/Texture/Zolo/PlayerHead/Material/PlayerHead_0_Small.mat", owner);

  // The model exists at once, but the script hears of it through f after the image's material has
  // finished loading.
  const Ref<CRenderObject> model = addModel(EnumROType::ePlayerModel, modelRoot, layer);
  const Ref<Image> image = targetImage;
  // Takes off the old material for the time the new one needs to load.
  image->setMaterial(nullptr);
  Motor_QGUIImageLoadUIMaterial(
      image, "Assets/Res/UI/Texture/Material/ModelMatAlpha.mat", owner, [=](bool isLoaded) {
        // The view may have been destroyed during the load. Then the material that has just been
        // put on comes off again, and f isn't called because its model and camera are going away.
        if (isDoomed(camera)) {  // nothing to show any more
          if (isLoaded) image->setMaterial(nullptr);
          return;
        }
        if (isLoaded) {
          showTexture(*image, picture);
        } else {
          D::Log("Motor_QGUIImageLoadUIMaterial error when create 3D headImage!!");
        }
        // Runs after a failed material load too. The script then gets its model and camera, though
        // the picture isn't shown in the image.
        f({luaObj.callable(), identifier, model, camera});
      });
}

void UIManager::Motor_QGUIDestroy3DHeadImageTexture(const std::string& identifier,
                                                    Image* targetImage) {
  if (auto& fix = hotfix<&UIManager::Motor_QGUIDestroy3DHeadImageTexture>) {
    return fix(identifier, targetImage);
  }
  if (!isThere(targetImage, kNoImage)) return;
  // Without a manager there are no views to find, but the image is still cleaned below.
  if (instance) {
    SceneObject* view = findView(identifier);
    // With no such view the method stops here and leaves the image as it is.
    if (!view) return D::LogErrorFormat("{0}3", kNoView);
    destroyView(*view);
    uncountView();
  }
  takeTargetOff(*targetImage);
  targetImage->setMaterial(nullptr);
}

// --- The earth ---

void UIManager::Motor_QGUICreateEarthModelTexture(const std::string& identifier,
                                                  RawImage* targetRawImage, float modelRotation,
                                                  const ScriptFunction& f,
                                                  const ScriptTable& luaObj) {
  if (auto& fix = hotfix<&UIManager::Motor_QGUICreateEarthModelTexture>) {
    return fix(identifier, targetRawImage, modelRotation, f, luaObj);
  }
  if (!isThere(targetRawImage, kNoRawImage) || !instance) return;
  if (SceneObject* existing = findView(identifier)) return destroyModels(*existing);

  Camera& camera = makeView(identifier, {.layers = bits({LayerDefine::UIFX}), .farPlane = 100});
  // The search for a free place starts at the origin here, while heads start at (100, 100, 0).
  placeAndCount(camera, {0, 0, 0});
  const Ref<TargetTexture> picture = TargetPool::take(762, 407);
  camera.setTargetTexture(picture);
  SceneObject& modelRoot = addPart("ModelRoot", camera.object(), {}, {0, modelRotation, 0});
  const Ref<CRenderObject> model = addModel(EnumROType::eEarthFx, modelRoot, LayerDefine::UIFX);
  showTexture(*targetRawImage, picture);
  // Nothing here waits for a load, so f runs before this method returns, unlike in the other two
  // create methods.
  f({luaObj.callable(), model});
}

// --- An effect of a play mode ---

void UIManager::Motor_QGUICreatePlayModeUnLockFxTexture(const std::string& identifier,
                                                        RawImage* targetRawImage,
                                                        const std::string& playModeResPath,
                                                        const Value& owner, const ScriptFunction& f,
                                                        const ScriptTable& luaObj) {
  if (auto& fix = hotfix<&UIManager::Motor_QGUICreatePlayModeUnLockFxTexture>) {
    return fix(identifier, targetRawImage, playModeResPath, owner, f, luaObj);
  }
  if (!isThere(targetRawImage, kNoRawImage) || !instance) return;
  if (SceneObject* existing = findView(identifier)) {
    Transform& view = existing->transform();
    // Goes backwards so that a child leaving the list at once doesn't shift the ones still to
    // come. CanvasBg goes too, which makes a load still on its way stop at the isDoomed check
    // below.
    for (int i = view.childCount(); i-- > 0;) destroy(&view.child(i)->object());
    return;
  }

  const Ref<Camera> camera = &makeView(
      identifier, {.layers = bits({LayerDefine::Effect_3D, LayerDefine::Effect_OutlineLight}),
                   .fieldOfView = 60,
                   .nearPlane = 0.3f});
  // The effect is put below this holder with scale 1, so the holder sets its size: an effect 100
  // units wide becomes about 0.96 wide in front of the camera.
  const Ref<SceneObject> holder =
      &addPart("CanvasBg", camera->object(), {0, 0.669f, 8.929f}, {}, 0.009611134f);
  const Ref<RawImage> target = targetRawImage;
  // A playModeResPath of "Mode/Unlock" gives "Assets/Res/UI/Prefab/Component/Mode/Unlock.prefab".
  const std::string path =
      formatText("Assets/Res/UI/Prefab/Component/{0}.prefab", {playModeResPath});
  resources()
      .GetAsset<SceneObject>(path, owner)
      ->OnPromiseEvent(
          [=](const Ref<SceneObject>& asset) {
            if (!target) return D::LogError("LoadUIPrefabAsync:targetRawImage is Destroy!!");
            // The view was emptied or destroyed while the asset was loading, so no copy is made.
            if (!asset || isDoomed(holder)) return;
            const Ref<SceneObject> effect =
                copy(asset, Vec3(0), Quat(1, 0, 0, 0), &holder->transform());
            // Checked again because making the copy can run hooks that end the image or the
            // holder. The new copy is then removed so it isn't left behind.
            if (!effect || !target || isDoomed(holder)) return destroy(effect);
            effect->transform().setLocalPosition(Vec3(0));
            effect->transform().setLocalScale(Vec3(1));
            // The picture is taken once there is something to show, so a view whose effect never
            // arrives takes none from the pool.
            const Ref<TargetTexture> picture = TargetPool::take(910, 512);
            camera->setTargetTexture(picture);
            showTexture(*target, picture);
            f({luaObj.callable(), camera, effect});
          },
          resources().LogException());
}

// --- Taking apart ---

namespace {

void destroyRawView(const std::string& identifier, RawImage* target) {
  if (!isThere(target, kNoRawImage) || !UIManager::instance) return;
  SceneObject* view = findView(identifier);
  // With no view of that name the image keeps what it shows and the count doesn't change.
  if (!view) return D::LogErrorFormat("{0}2", kNoView);
  takeTargetOff(*target);
  destroyView(*view);
  uncountView();
}

}  // namespace

void UIManager::Motor_QGUIDestroyEarthModelTexture(const std::string& identifier,
                                                   RawImage* targetRawImage) {
  if (auto& fix = hotfix<&UIManager::Motor_QGUIDestroyEarthModelTexture>) {
    return fix(identifier, targetRawImage);
  }
  destroyRawView(identifier, targetRawImage);
}

static void Motor_QGUIDestroyPlayModeUnLockFxTexture(const std::string& identifier,
                                                     RawImage* targetRawImage) {
  destroyRawView(identifier, targetRawImage);
}

// Frees the picture but keeps the view and its models. A later destroyView finds no target on the
// camera and so doesn't give the same picture back twice.
static void Motor_QGUIClearWheelModelTexture(const std::string& identifier,
                                             RawImage* targetRawImage) {
  SceneObject* view = findView(identifier);
  auto* camera = view ? view->get<Camera>() : nullptr;
  if (!camera) return;
  const Ref<TargetTexture> picture = camera->targetTexture();
  camera->setTargetTexture(nullptr);
  // The image may be missing here: the picture goes back to the pool either way.
  if (targetRawImage) targetRawImage->setTexture(nullptr);
  if (picture) TargetPool::giveBack(picture);
}

static void Motor_QGUIDestroyWheelModelTexture(const std::string& identifier,
                                               RawImage* targetRawImage) {
  if (!isThere(targetRawImage, "Motor_QGUIDestroyWheelModelTexture:targetRawImage is NULL!!")) {
    return;
  }
  if (UIManager::instance) {
    SceneObject* view = findView(identifier);
    // Ends without a log line, and the image isn't touched.
    if (!view) return;
    destroyView(*view);
  }
  // Also reached when there is no manager, so the image is cleaned even after the views are gone.
  takeTargetOff(*targetRawImage);
  targetRawImage->setMaterial(nullptr);
}

void UIManager::describeModelViews(Class<UIManager>& c) {
  c.methods<&UIManager::Motor_QGUICreate3DHeadImageTexture,
            &UIManager::Motor_QGUIDestroy3DHeadImageTexture,
            &UIManager::Motor_QGUICreateEarthModelTexture,
            &UIManager::Motor_QGUIDestroyEarthModelTexture,
            &UIManager::Motor_QGUICreatePlayModeUnLockFxTexture,
            &Motor_QGUIDestroyPlayModeUnLockFxTexture, &Motor_QGUIClearWheelModelTexture,
            &Motor_QGUIDestroyWheelModelTexture>();
}

}  // namespace kvrn
