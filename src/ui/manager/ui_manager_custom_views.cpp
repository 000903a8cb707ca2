// Models in images whose cameras and effects the scripts place.
#include "core/defines.h"
#include "core/logger.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/render/renderer.h"
#include "engine/render/supplied_effects.h"
#include "ui/manager/asset_targets.h"
#include "ui/manager/model_view.h"
#include "ui/manager/ui_helpers.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

namespace {

// What the three kinds of views differ in until they have their model.
struct CustomView {
  // Used negated as the camera's local x: 300 puts the camera at x = -300.
  float cameraOffset;
  std::optional<float> orthographicSize;  // none sees in perspective
  // A mask with one bit for each layer the camera is to draw.
  uint32_t layers;
  // In pixels; the fraction is cut off when the texture is taken from the pool.
  Vec2 textureSize;
  Image* background = nullptr;  // lends its material to a board behind the model
};

constexpr const char* kNoImage = "targetImage is NULL!!";

// The layers common to all three kinds; the one that loads its background by path adds the UI
// layer to them.
uint32_t modelLayers() {
  return 1u << LayerDefine::Default | 1u << LayerDefine::Effect_3D | 1u << LayerDefine::UIFX |
         1u << LayerDefine::Effect_OutlineLight;
}

// In whole pixels.
Vec2 pictureSize(const Image& target, float share) {
  // Cuts instead of rounding: a width of 333 at a share of 0.7 is 233.1 and becomes 233.
  return glm::trunc(target.transform().rect()->size() * share);
}

// Builds a flat rectangle of 758 by 430 units around its own centre and hangs it behind the model,
// drawn with the image's material.
void addBoard(SceneObject& modelRoot, const Image& background) {
  const Ref<Mesh> mesh = make<Mesh>();
  for (const Vec2& corner : {Vec2(0, 0), Vec2(1, 0), Vec2(0, 1), Vec2(1, 1)}) {
    // Shifting by a half centres the board: corner (0, 0) lands at (-379, -215) and (1, 1) at
    // (379, 215). The unshifted corner serves as the texture coordinate.
    const Vec2 place = (corner - 0.5f) * Vec2(758, 430);
    mesh->geometry.vertices.push_back({.position = {place, 0}, .uv0 = corner});
    mesh->geometry.normals.emplace_back(0, 0, -1);
  }
  // Two triangles that share the edge between corners 1 and 2 and wind the same way, so both face
  // the same side.
  mesh->addPart({0, 2, 1, 2, 3, 1});
  // Announced only after vertices, normals and triangles are complete.
  mesh->changed();
  SceneObject& board = addPart("Bg", modelRoot, {0, 0, 801});
  board.transform().setLocalScale({1.01f, 1, 1});
  board.add<MeshHolder>()->mesh = mesh;
  board.add<MeshRenderer>()->setMaterial(background.material());
}

// Sets up a view from nothing: camera, pooled texture, model root and, if wanted, the board. Runs
// only for a name that has no view yet.
Camera& makeCustomView(const std::string& identifier, const CustomView& settings) {
  // Without an orthographic size the camera sees in perspective, and the 1 merely fills the field.
  Camera& camera = makeView(identifier, {.layers = settings.layers,
                                         .orthographic = settings.orthographicSize.has_value(),
                                         .size = settings.orthographicSize.value_or(1)});
  camera.transform().setLocalPosition({-settings.cameraOffset, 0, 10000});
  camera.object().add<AntiAliasing>()->standard = false;
  camera.setTargetTexture(TargetPool::take(static_cast<int>(settings.textureSize.x),
                                           static_cast<int>(settings.textureSize.y)));
  // addCustomModel looks this part up by its name, so the two strings must stay equal.
  SceneObject& modelRoot = addPart("ModelRoot", camera.object(), {});
  if (settings.background) addBoard(modelRoot, *settings.background);
  return camera;
}

// A new model in the view of that name, which is made when there is none. None without a model.
struct CustomModel {
  Ref<Camera> camera;
  Ref<SceneObject> holder;
};
CustomModel addCustomModel(const std::string& identifier, const CustomView& settings) {
  // An existing view is kept with its camera, texture and board, and the settings are ignored.
  // Calling again with another offset or a resized image swaps only the model; the view has to be
  // destroyed first for new settings to count.
  SceneObject* existing = findView(identifier);
  Camera* camera = existing ? existing->get<Camera>() : &makeCustomView(identifier, settings);
  // An object of that name without a camera gives an empty result, which callers recognise by the
  // null holder.
  if (!camera) return {};
  // The old models must go before the new one is made, or it would be destroyed with them.
  if (existing) destroyModels(*existing);
  // If the view has no such part, the model hangs directly under the camera.
  Transform* modelRoot = camera->transform().find("ModelRoot");
  auto* model = CRenderObject::CreateRenderObject(
      EnumROType::eCustomModel, &(modelRoot ? *modelRoot : camera->transform()).object(),
      "RenderObject", 1);
  model->setLayer(LayerDefine::Default);
  return {camera, model->m_LocalTransform};
}

}  // namespace

// Shows a model in perspective with the background on a board in the scene, at half the image's
// size: a width of 301 gives 150. The script function then receives the model's holder to fill.
void UIManager::Motor_QGUICreateCustomModelTexture(float cameraOffset,
                                                   const std::string& identifier, Image* bgImg,
                                                   Image* targetImage, const ScriptFunction& f,
                                                   const ScriptTable& luaObj,
                                                   const ScriptTable& arg) {
  if (auto& fix = hotfix<&UIManager::Motor_QGUICreateCustomModelTexture>) {
    return fix(cameraOffset, identifier, bgImg, targetImage, f, luaObj, arg);
  }
  if (!targetImage) return D::LogError(kNoImage);
  if (!instance) return;
  // Half of the whole pixels.
  const Vec2 size = glm::trunc(pictureSize(*targetImage, 1) / 2.f);
  const CustomModel model =
      addCustomModel(identifier, {cameraOffset, std::nullopt, modelLayers(), size, bgImg});
  if (!model.holder) return;
  // The texture is shown before the script function runs, so the function finds the image already
  // wired to the camera.
  showTexture(*targetImage, model.camera->targetTexture());
  f({luaObj.callable(), model.holder, arg.callable()});
}

// Orthographic variant at 0.7 of the image's size. The background is an image on a canvas in front
// of the camera instead of a board, and the script function receives the inner pivot.
void UIManager::Motor_QGUICreateUIFXCustomModelTexture(float cameraOffset,
                                                       const std::string& identifier, Image* bgImg,
                                                       Image* targetImage, const ScriptFunction& f,
                                                       const ScriptTable& luaObj,
                                                       const ScriptTable& arg,
                                                       float orthographicSize) {
  if (auto& fix = hotfix<&UIManager::Motor_QGUICreateUIFXCustomModelTexture>) {
    return fix(cameraOffset, identifier, bgImg, targetImage, f, luaObj, arg, orthographicSize);
  }
  if (!targetImage) return D::LogError(kNoImage);
  if (!instance) return;
  // Leaves the settings' background empty, so no board is built; CreateRTPivot makes the
  // background image instead.
  const CustomModel model = addCustomModel(
      identifier, {cameraOffset, orthographicSize, modelLayers(), pictureSize(*targetImage, 0.7f)});
  if (!model.holder) return;
  Ref<Image> background;
  Ref<SceneObject> pivot, pivot2;
  CreateRTPivot(&model.holder->transform(), model.camera, bgImg != nullptr, background, pivot,
                pivot2);
  // The background Ref is filled only if one was asked for, hence the test of both.
  if (background && bgImg) background->setMaterial(bgImg->material());
  showTexture(*targetImage, model.camera->targetTexture());
  f({luaObj.callable(), pivot2, arg.callable()});
}

// Like the variant above, but the background's material is loaded by path, and the script function
// receives both pivots.
void UIManager::Motor_QGUICreateUIFXCustomModelTexture2(
    float cameraOffset, const std::string& identifier, const std::string& bgImgPath,
    Image* targetImage, const Value& owner, const ScriptFunction& f, const ScriptTable& luaObj,
    const ScriptTable& arg, float orthographicSize) {
  if (auto& fix = hotfix<&UIManager::Motor_QGUICreateUIFXCustomModelTexture2>) {
    return fix(cameraOffset, identifier, bgImgPath, targetImage, owner, f, luaObj, arg,
               orthographicSize);
  }
  if (!targetImage) return D::LogError(kNoImage);
  if (!instance) return;
  const CustomModel model = addCustomModel(
      identifier, {cameraOffset, orthographicSize, modelLayers() | 1u << LayerDefine::UI,
                   pictureSize(*targetImage, 0.7f)});
  if (!model.holder) return;
  Ref<Image> background;
  Ref<SceneObject> pivot, pivot2;
  CreateRTPivot(&model.holder->transform(), model.camera, !bgImgPath.empty(), background, pivot,
                pivot2);
  // The target shows when its background is there.
  const Ref<Image> target = targetImage;
  if (!bgImgPath.empty()) {
    // Hidden before the load is requested, so a callback that comes at once is not undone. A load
    // that fails leaves the image hidden.
    target->setEnabled(false);
    // The callback holds its own copy of the Ref and tests it, as the image may be gone by the
    // time the material arrives.
    Motor_QGUIImageLoadUIMaterial(background, bgImgPath, owner, [=](bool isLoaded) {
      if (isLoaded && target) target->setEnabled(true);
    });
  } else {
    target->setEnabled(true);
  }
  // Tested again, since the load request or its callback may have led to the image's end.
  if (!target) return;
  showTexture(*target, model.camera->targetTexture());
  f({luaObj.callable(), pivot, pivot2, arg.callable()});
}

// Builds a canvas for the given camera below root, with an optional background and two nested
// pivots, and hands these out through the references. Without a background img is left untouched,
// so callers pass an empty Ref and test it.
void UIManager::CreateRTPivot(Transform* root, Camera* modelCamera, bool enableBgImg,
                              Ref<Image>& img, Ref<SceneObject>& pivot, Ref<SceneObject>& pivot2) {
  if (auto& fix = hotfix<&UIManager::CreateRTPivot>) {
    return fix(root, modelCamera, enableBgImg, img, pivot, pivot2);
  }
  SceneObject* surface = SceneObject::create("Canvas");
  surface->transform().setParent(root);
  auto* canvas = surface->add<Canvas>();
  canvas->setMode(CanvasMode::Camera);
  canvas->setCamera(modelCamera);
  // Adds the further texture channels to those already set instead of replacing them.
  canvas->setShaderChannels(canvas->shaderChannels() | Canvas::Uv1 | Canvas::Uv2 | Canvas::Uv3);
  canvas->setSortingLayerName(EnumSortingLayer::eMainUI);
  canvas->setSortingOrder(30);

  if (enableBgImg) {
    SceneObject& background = addPart("ImageBg", *surface, {});
    // The background gets its own canvas with order -30, against 30 for the surface, to keep it
    // apart from the content.
    AddCanvas(&background, -30);
    img = background.add<Image>();
    stretchOverParent(&background);
  }
  pivot = &addPart("Pivot", *surface, {0, 0, -1000}, {}, 0.45f);
  // Set once more after the transform has become a rect, so the depth of -1000 holds whatever that
  // change does to the place.
  pivot->transform().makeRect().setLocalPosition({0, 0, -1000});
  // As a child of the first pivot it inherits the scale of 0.45.
  pivot2 = &addPart("Pivot2", *pivot, {});
  pivot2->transform().makeRect();
}

void UIManager::Motor_QGUIDestroyCustomModelTexture(const std::string& identifier,
                                                    Image* targetImage) {
  if (auto& fix = hotfix<&UIManager::Motor_QGUIDestroyCustomModelTexture>) {
    return fix(identifier, targetImage);
  }
  if (!targetImage) return D::LogError(kNoImage);
  SceneObject* view = findView(identifier);
  // An unknown name leaves the image and the count of views alone, so destroying twice does not
  // count down twice.
  if (!view) return;
  // The image lets go of the texture before the view that draws into it is destroyed.
  takeTargetOff(*targetImage);
  destroyView(*view);
  uncountView();
}

void UIManager::describeCustomViews(Class<UIManager>& c) {
  c.methods<&UIManager::Motor_QGUICreateCustomModelTexture,
            &UIManager::Motor_QGUICreateUIFXCustomModelTexture,
            &UIManager::Motor_QGUICreateUIFXCustomModelTexture2>();
  // Registered under a name that differs from the member's, so scripts must call it by this
  // string.
  c.method<&UIManager::CreateRTPivot>("__CreateRTPivot");
  c.method<&UIManager::Motor_QGUIDestroyCustomModelTexture>();
}

}  // namespace kvrn
