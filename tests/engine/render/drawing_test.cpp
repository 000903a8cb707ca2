/*
 * Draws small scenes and looks at single pixels of the result. Each test opens a screen of 100
 * pixels, sets up cameras, squares, images or particles with the helpers below, lets
 * FrameLoop::step() draw a frame and then reads the screen; where a camera renders into a texture
 * at once, the texture is read instead. Things overlap on purpose, so that the colour of a pixel
 * tells which of them was drawn last or left out. As colours are compared exactly, the pixels lie
 * well away from edges.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/canvas/canvas.h"
#include "engine/canvas/clip_rect.h"
#include "engine/canvas/fade_group.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/canvas/particle_host.h"
#include "engine/content/bundle.h"
#include "engine/content/packer.h"
#include "engine/device/device.h"
#include "engine/frame/frame.h"
#include "engine/render/camera.h"
#include "engine/render/effect_renderers.h"
#include "engine/render/gpu_draw.h"
#include "engine/render/particle_system.h"
#include "engine/render/renderer.h"
#include "engine/render/screen_effect.h"
#include "engine/render/window.h"
#include "engine/scene/scene_object.h"
#include "support/captured_log.h"
#include "support/fonts.h"
#include "support/screen.h"

namespace engine {
namespace {

constexpr Color32 kRed{255, 0, 0, 255}, kGreen{0, 255, 0, 255}, kBlue{0, 0, 255, 255};
constexpr Color32 kBlack32{0, 0, 0, 255}, kWhite32{255, 255, 255, 255};

// On a screen of 100 pixels, one unit takes 10, and the middle is the origin.
Camera* addCamera(Color clearColor = kBlack) {
  auto* camera = SceneObject::create("camera")->add<Camera>();
  camera->orthographic = true;
  camera->orthographicSize = 5;
  camera->clearKind = ClearKind::Color;
  camera->clearColor = clearColor;
  // The camera looks along z, so a greater z is further away, and things at 0 are 10 units from
  // it.
  camera->transform().setPosition({0, 0, -10});
  return camera;
}

Ref<Mesh> squareMesh(float size) {
  auto mesh = make<Mesh>();
  for (Vec2 corner : {Vec2(-1, -1), Vec2(-1, 1), Vec2(1, 1), Vec2(1, -1)}) {
    // Corners from -1 to 1 become places from -size / 2 to size / 2 and texture coordinates from 0
    // to 1.
    mesh->geometry.vertices.push_back(
        {.position = Vec3(corner * size / 2.f, 0), .uv0 = (corner + 1.f) / 2.f});
  }
  mesh->addPart({0, 1, 2, 2, 3, 0});
  mesh->changed();
  return mesh;
}

// Faces the camera.
MeshRenderer* addSquare(Vec3 position, float size, Color32 color, const char* shader = "Textured") {
  auto* renderer = SceneObject::create("square")->add<MeshRenderer>();
  // The holder of the mesh comes with the renderer and needs no adding.
  renderer->object().get<MeshHolder>()->mesh = squareMesh(size);
  renderer->transform().setPosition(position);
  auto material = make<Material>(Shader::find(shader));
  material->setMainColor(toColor(color));
  renderer->setMaterial(material);
  return renderer;
}

// An image in the middle of a canvas of its own, before the camera.
Image* addImage(Camera* camera, int order, Vec2 size, Color32 color) {
  // The sorting order belongs to the canvas, so images that are to be ordered freely need one
  // each. The canvas is 5 units from the camera, nearer than anything at z = 0.
  auto* canvas = SceneObject::create("canvas")->add<Canvas>();
  canvas->setMode(CanvasMode::Camera);
  canvas->setCamera(camera);
  canvas->setPlaneDistance(5);
  canvas->setSortingOrder(order);
  auto* image = SceneObject::create("image", &canvas->transform())->add<Image>();
  image->transform().rect()->setSizeDelta(size);
  image->setColor(toColor(color));
  return image;
}

TEST(Drawing, NearThingsHideFarOnesWhateverTheirLayer) {
  Screen screen(100, 100);
  addCamera();
  addSquare({0, 0, 0}, 4, kRed);
  auto* far = addSquare({2, 0, 5}, 4, kGreen);
  far->sortingLayer = sortingLayerId("Top");
  FrameLoop::step(0.1);
  // The red square covers the pixels 30 to 70 and the green one 50 to 90. Where both are, the
  // nearer one wins, although the other is in the layer "Top".
  EXPECT_EQ(screen.pixel(51, 50), kRed);
  EXPECT_EQ(screen.pixel(75, 50), kGreen);
  EXPECT_EQ(screen.pixel(95, 50), kBlack32);
}

TEST(Drawing, EffectsLieBetweenWindowsByLayerAndOrder) {
  Screen screen(100, 100);
  Camera* camera = addCamera();
  addImage(camera, 100, {80, 20}, kRed);
  auto* above = addImage(camera, 102, {20, 20}, kBlue);
  // The particle lies behind both of them, but is drawn in its own turn.
  auto* sparks = SceneObject::create("sparks")->add<ParticleSystem>();
  sparks->stop();
  sparks->setParticles({{.lifetime = 99, .color = toColor(kGreen), .size = 4}});
  auto* renderer = sparks->object().get<ParticleRenderer>();
  renderer->sortingOrder = 101;
  FrameLoop::step(0.1);
  // Red reaches from 10 to 90, the particle from 30 to 70 and blue from 40 to 60, so these three
  // pixels show one, two and three things above one another.
  EXPECT_EQ(screen.pixel(15, 50), kRed);
  EXPECT_EQ(screen.pixel(35, 50), kGreen);
  EXPECT_EQ(screen.pixel(50, 50), kBlue);

  // The layer counts before the order: with 101 and 102 in "BG", both now lie below the red image
  // with its 100. The particle still shows at a height of 65, as the red ends at 60.
  renderer->sortingLayer = sortingLayerId("BG");
  above->canvas()->setSortingLayer(sortingLayerId("BG"));
  FrameLoop::step(0.1);
  EXPECT_EQ(screen.pixel(35, 50), kRed);
  EXPECT_EQ(screen.pixel(35, 65), kGreen);
  EXPECT_EQ(screen.pixel(50, 50), kRed);
}

TEST(Drawing, CanvasesClipTheParticlesTheyHost) {
  Screen screen(100, 100);
  auto* window = addImage(addCamera(), 0, {40, 40}, kRed);
  window->object().add<ClipRect>();
  auto* host = SceneObject::create("host", &window->transform())->add<ParticleHost>();
  auto* sparks = SceneObject::create("sparks", &host->transform())->add<ParticleSystem>();
  sparks->stop();
  // Its place is then given in units of the world, whatever the scale of the canvas it hangs in.
  sparks->inWorldSpace = true;
  sparks->setParticles(
      {{.position = {2, 0, 0}, .lifetime = 99, .color = toColor(kGreen), .size = 4}});
  sparks->object().get<ParticleRenderer>()->sortingOrder = 1;
  host->refresh();
  FrameLoop::step(0.1);
  // The window covers 30 to 70 and the particle 50 to 90. At 75 there would be green if the window
  // did not clip it.
  EXPECT_EQ(screen.pixel(65, 50), kGreen);
  EXPECT_EQ(screen.pixel(45, 50), kRed);
  EXPECT_EQ(screen.pixel(75, 50), kBlack32);
}

// On the screen itself, where no camera looks, and faded with the group around them.
TEST(Drawing, HostedParticlesLieBetweenTheGraphicsOfACanvas) {
  Screen screen(100, 100);
  auto* canvas = SceneObject::create("canvas")->add<Canvas>();
  Ref<FadeGroup> group = canvas->object().add<FadeGroup>();
  // Hides the function of the same name: these squares are images of the canvas. Siblings are
  // drawn in the order they are added, so the host between the two calls puts its particles above
  // red and below blue.
  auto addSquare = [&](float x, Color32 color) {
    auto* image = SceneObject::create("image", &canvas->transform())->add<Image>();
    image->setColor(toColor(color));
    image->transform().makeRect().setSize({40, 40});
    image->transform().setLocalPosition({x, 0, 0});
  };
  addSquare(-20, kRed);
  auto* host = SceneObject::create("host", &canvas->transform())->add<ParticleHost>();
  addSquare(20, kBlue);
  auto* sparks = SceneObject::create("sparks", &host->transform())->add<ParticleSystem>();
  sparks->stop();
  sparks->setParticles({{.lifetime = 99, .color = toColor(kGreen), .size = 30}});
  host->refresh();
  FrameLoop::step(0.1);
  // Red covers 10 to 50, blue 50 to 90 and the particle 35 to 65, so it overlaps each of them by
  // 15 pixels.
  EXPECT_EQ(screen.pixel(30, 50), kRed);
  EXPECT_EQ(screen.pixel(45, 50), kGreen);
  EXPECT_EQ(screen.pixel(55, 50), kBlue);
  EXPECT_EQ(screen.pixel(40, 80), kBlack32);

  group->setAlpha(0.5f);
  FrameLoop::step(0.1);
  EXPECT_GT(screen.pixel(45, 50).r, 20);  // the red below it
  host->setEnabled(false);
  FrameLoop::step(0.1);
  EXPECT_EQ(screen.pixel(45, 50).g, 0);
}

// A camera that shows a square in a texture, as model views do.
struct ModelView {
  // The low depth makes this camera draw before the others, so that its texture is ready when they
  // show it. The model is 100 units up, where the main camera doesn't see it, fills the whole
  // view, and hangs below the camera in order to be destroyed along with it.
  explicit ModelView(Color32 color) : camera(addCamera()), target(TargetPool::take(20, 20)) {
    camera->depth = -10;
    camera->transform().setPosition({0, 100, -10});
    camera->setTargetTexture(target);
    model = addSquare({0, 100, 0}, 20, color);
    model->transform().setParent(&camera->transform());
  }
  // The camera lets go of the target before the pool gets it back, as the pool may hand it out
  // again at once while the camera lives until the end of the frame.
  void close() {
    camera->setTargetTexture(nullptr);
    TargetPool::giveBack(target);
    destroy(&camera->object());
  }
  Camera* camera;
  Ref<TargetTexture> target;
  MeshRenderer* model;
};

TEST(Drawing, OpaquePicturesThatTurnTransparentShowWhatLiesBehindThem) {
  Screen screen(100, 100);
  Camera* camera = addCamera(toColor(kBlue));
  // The parent has no size and so shows nothing itself; it only provides the canvas.
  auto* image = SceneObject::create("image", &addImage(camera, 0, {0, 0}, kRed)->transform())
                    ->add<RawImage>();
  auto texture = make<Texture2D>(2, 2);
  texture->filter = TextureFilter::Point;
  auto material = make<Material>(Shader::find("UI/Default"));
  image->setTexture(texture);
  image->setMaterial(material);
  // The opacity is the product of three: that of the texture, of the material and of the image's
  // own colour. Each is lowered alone, after the picture has been drawn opaque.
  auto show = [&](float pixels, float color, float triangles) {
    texture->setPixels(std::vector(4, Color(1, 0, 0, pixels)));
    texture->apply();
    material->setMainColor({1, 1, 1, color});
    image->setColor({1, 1, 1, triangles});
    FrameLoop::step(0.1);
    return screen.pixel(50, 50);
  };
  // Half red above half blue. A picture still taken for opaque would give plain red.
  constexpr Color32 kMixed{128, 0, 127, 255};
  EXPECT_EQ(show(1, 1, 1), kRed);
  EXPECT_EQ(show(0.5f, 1, 1), kMixed);
  EXPECT_EQ(show(1, 0.5f, 1), kMixed);
  EXPECT_EQ(show(1, 1, 0.5f), kMixed);

  // One of its rows alone.
  EXPECT_EQ(show(1, 1, 1), kRed);
  // Zeros make the lower row transparent, so the blue background appears in the lower half only.
  texture->setRows(0, 1, Bytes(16));
  FrameLoop::step(0.1);
  EXPECT_EQ(screen.pixel(50, 20), kBlue);
  EXPECT_EQ(screen.pixel(50, 80), kRed);
}

TEST(Drawing, ModelViewsAreFreshInTheirFirstFrame) {
  Screen screen(100, 100);
  Camera* camera = addCamera();
  auto* image = addImage(camera, 0, {40, 40}, kWhite32);
  auto material = make<Material>(Shader::find("UI/Default"));
  image->setMaterial(material);
  ModelView first(kRed);
  // The texture is filled by one camera and shown by another within the same frame.
  material->setMainTexture(first.target);
  FrameLoop::step(0.1);
  EXPECT_EQ(screen.pixel(50, 50), kRed);

  // The closed view still exists in this frame, and so does its model.
  first.close();
  ModelView second(kGreen);
  // The model of 20 units becomes 4 wide in a view of 10. Pixel 35 lies at an eighth of the view,
  // beside it, where the first model, at the same place and not narrowed, would still show red.
  second.model->transform().setLocalScale({0.2f, 1, 1});
  material->setMainTexture(second.target);
  FrameLoop::step(0.1);
  EXPECT_EQ(screen.pixel(50, 50), kGreen);
  EXPECT_EQ(screen.pixel(35, 50), kBlack32);
  second.close();
}

TEST(Drawing, TargetsAreEmptyUntilSomebodyDraws) {
  Screen screen(100, 100);
  Camera* camera = addCamera();
  // The blue image covers 5 to 95, the view 20 to 80 and the green one 40 to 60. Nothing draws
  // into the target, so at 30 the view has to let the blue through.
  addImage(camera, 0, {90, 90}, kBlue);
  auto* view = addImage(camera, 1, {60, 60}, kWhite32);
  addImage(camera, 2, {20, 20}, kGreen);
  auto material = make<Material>(Shader::find("UI/Default"));
  view->setMaterial(material);
  for (int i = 0; i < 2; ++i) {
    // The second time, its memory holds the red picture.
    auto target = TargetPool::take(10, 10);
    material->setMainTexture(target);
    FrameLoop::step(0.1);
    EXPECT_EQ(screen.pixel(30, 50), kBlue);
    EXPECT_EQ(screen.pixel(50, 50), kGreen);
    // Leaves something behind that would show at 30 if the next round got the target uncleared.
    clearPicture(target, ClearKind::Color, toColor(kRed));
    TargetPool::giveBack(target);
  }
}

TEST(Drawing, LeavesOutWhatIsMarkedForDestruction) {
  Screen screen(100, 100);
  Camera* camera = addCamera();
  auto* lowest = addImage(camera, 0, {90, 90}, kGreen);
  auto* image = addImage(camera, 1, {90, 90}, kRed);
  auto* window = addImage(camera, 2, {90, 90}, kBlue);
  // With this shader and the highest order it would cover all the images.
  auto* square = addSquare({0, 0, 0}, 9, kWhite32, "UI/Default");
  square->sortingOrder = 3;
  // Drawn last and with a background of its own, this camera would turn the whole screen blue.
  Camera* other = addCamera(toColor(kBlue));
  other->depth = 1;
  destroy(&other->object());
  destroy(&square->object());
  destroy(&window->canvas()->object());
  // Destruction is only marked here: the objects still exist while the frame is drawn. One goes
  // with its whole canvas, the other leaves an empty canvas behind.
  destroy(&image->object());
  FrameLoop::step(0.1);
  EXPECT_EQ(screen.pixel(50, 50), kGreen);
  // Only the component this time; its object stays in the canvas.
  destroy(lowest);
  FrameLoop::step(0.1);
  EXPECT_EQ(screen.pixel(50, 50), kBlack32);
}

TEST(Drawing, CameraThatLostItsTargetDrawsNothing) {
  Screen screen(100, 100);
  addCamera(toColor(kBlue));
  Camera* other = addCamera(toColor(kRed));
  other->depth = 1;
  auto target = TargetPool::take(10, 10);
  other->setTargetTexture(target);
  // The camera still refers to the target. It must not take this for having none, or it would draw
  // on the screen, above the blue.
  TargetPool::giveBack(target);
  FrameLoop::step(0.1);
  EXPECT_EQ(screen.pixel(50, 50), kBlue);
  // Now it has no target on purpose, which means the screen.
  other->setTargetTexture(nullptr);
  FrameLoop::step(0.1);
  EXPECT_EQ(screen.pixel(50, 50), kRed);
}

TEST(Drawing, RendersAtOnceWhatHasJustChanged) {
  Screen screen(100, 100);
  Camera* camera = addCamera();
  auto target = make<TargetTexture>(100, 100, 0);
  camera->setTargetTexture(target);
  // Left out of the frames, it draws only when render() is called.
  camera->object().setActive(false);
  auto* canvas = addImage(camera, 0, {0, 0}, kRed)->canvas();
  auto* label = SceneObject::create("label", &canvas->transform())->add<Label>();
  label->setFont(makeFixedFont());
  label->setFontSize(20);
  label->setAlignment(TextAnchor::MiddleCenter);
  label->setText("a");
  camera->render();
  EXPECT_EQ(pixelOf(*target, 50, 50), kWhite32);
  EXPECT_EQ(pixelOf(*target, 25, 50), kBlack32);
  // No frame passes between the change and the drawing, so render() itself has to bring the text
  // up to date. One letter covers the middle alone, three reach pixel 25.
  label->setText("abc");
  camera->render();
  EXPECT_EQ(pixelOf(*target, 25, 50), kWhite32);

  int heard = 0;
  ListenerId listener = 0;
  // The id is known only after add() has returned, so the listener refers to the variable. It
  // removes itself while it is being called; as two cameras draw in the frame, a count of 1 shows
  // that the second call is left out.
  listener = Camera::rendered.add([&](Camera*) {
    ++heard;
    Camera::rendered.remove(listener);
  });
  addCamera();
  addCamera();
  FrameLoop::step(0.1);
  EXPECT_EQ(heard, 1);
}

TEST(Drawing, GoesOnWhenBundlesAreClosedUnderLivingObjects) {
  Screen screen(100, 100);
  addCamera();
  auto* lost = addSquare({-3, 0, 0}, 3, kRed);
  auto* plain = addSquare({3, 0, 0}, 3, kRed);
  // The bundle is made in memory. Its shader has a proper head but a body that doesn't compile,
  // and the material asks for it by the name in that head.
  Bundle* bundle = Bundle::open(packBundles(parseJson(R"({"a": {"assets": [
      {"name": "own.shader", "content": "/* {\"name\": \"Own\"} */ no shader at all"},
      {"name": "a.mat", "content": {"shader": {"asset": "Own"}}}]}})"))["a"]);
  plain->setMaterial(bundle->load<Material>("a.mat"));
  CapturedLog log;
  FrameLoop::step(0.1);
  log.expect("the shader Own can't be used");
  // What has no usable shader is drawn in white and is not left out.
  EXPECT_EQ(screen.pixel(80, 50), kWhite32);
  // The right square still has the material of the closed bundle, and the left one then loses its
  // mesh: the first goes on being drawn, the second disappears without disturbing it.
  bundle->close(true);
  destroyNow(lost->object().get<MeshHolder>()->mesh);
  FrameLoop::step(0.1);
  EXPECT_EQ(screen.pixel(80, 50), kWhite32);
  EXPECT_EQ(screen.pixel(20, 50), kBlack32);
}

TEST(Drawing, ComesBackAfterTheGraphicsCardHasForgottenAll) {
  Screen screen(100, 100);
  addCamera();
  auto* square = addSquare({0, 0, 0}, 4, kWhite32);
  auto texture = make<Texture2D>(1, 1);
  texture->setPixels({toColor(kGreen)});
  square->sharedMaterial()->setMainTexture(texture);
  FrameLoop::step(0.1);
  // Emptied, so that the check below proves that opening the window has filled it in again.
  Device::graphicsName = "";
  // A second window means a new graphics context, in which nothing uploaded earlier exists. Mesh,
  // texture and shader have to get there again without the test doing anything for it.
  ASSERT_TRUE(Window::open("Test", 50, 50, true));
  EXPECT_NE(Device::graphicsName, "");
  FrameLoop::step(0.1);
  // On 50 pixels a unit takes 5, so the square covers 15 to 35.
  EXPECT_EQ(screen.pixel(25, 25), kGreen);
  EXPECT_EQ(screen.pixel(5, 25), kBlack32);
}

TEST(Drawing, ValuesWinFromTheRendererDownToTheGlobalOnes) {
  Screen screen(100, 100);
  addCamera();
  auto shader = make<Shader>(R"(/* {"name": "Test", "properties": {"_Declared": [0, 0, 0, 1]}} */
      uniform vec4 _Declared;
      uniform vec4 _Steps[3];
      #ifdef VERTEX
      void main() { gl_Position = toClip(position); }
      #else
      void main() { result = _Declared + _Steps[0] + _Steps[1] + _Steps[2]; }
      #endif
      )");
  auto* square = addSquare({0, 0, 0}, 4, kRed);
  auto material = make<Material>(shader.get());
  square->setMaterial(material);
  // Would make everything white, but the shader declares a default for this property, and the
  // material has that from the start. _Steps is not declared, so its global value gets through.
  globalShaderValues.setVector("_Declared", {1, 1, 1, 1});
  // Five values for an array of three: the rest is ignored, and 3 * 0.2 * 255 = 153. All five
  // would give 255.
  globalShaderValues.setVectors("_Steps", std::vector<Vec4>(5, Vec4(0.2f, 0, 0, 0)));
  FrameLoop::step(0.1);
  EXPECT_EQ(screen.pixel(50, 50), (Color32{153, 0, 0, 255}));
  material->setVector("_Declared", {0, 1, 0, 1});
  FrameLoop::step(0.1);
  EXPECT_EQ(screen.pixel(50, 50), (Color32{153, 255, 0, 255}));
  // Replaces the material's green and does not add to it.
  square->overrides.setVector("_Declared", {0, 0, 1, 1});
  FrameLoop::step(0.1);
  EXPECT_EQ(screen.pixel(50, 50), (Color32{153, 0, 255, 255}));
}

// Passes the picture on, mixed with a colour.
class Tint : public ScreenEffect {
 public:
  static void describe(Class<Tint>& c) { c.name("Tint").base<ScreenEffect>(); }
  // Multiplies the source by the colour on its way to the destination.
  void apply(Texture& source, TargetTexture* destination) override {
    auto material = make<Material>(Shader::find("UI/Default"));
    material->setMainColor(color);
    drawScreenPass(source, destination, material);
  }
  Color color = kWhite;
};

TEST(Drawing, ScreenEffectsWorkOneAfterTheOther) {
  Screen screen(100, 100);
  addCamera(toColor(kBlue));
  Camera* camera = addCamera();
  camera->depth = 1;
  // Clears no colours, so the blue of the first camera stays, and the effects change it along with
  // the square.
  camera->clearKind = ClearKind::Depth;
  // Halves the blue, and the next one the red. Each colour is touched by one of them, so both
  // effects must have worked on the same picture, one on the result of the other.
  camera->object().add<Tint>()->color = {1, 1, 0.5f, 1};
  camera->object().add<Tint>()->color = {0.5f, 1, 1, 1};
  camera->object().add<Tint>()->setEnabled(false);
  addSquare({0, 0, 0}, 4, kRed);
  std::vector<int> widths;
  screenPasses.add([&](const ScreenPass& pass) { widths.push_back(pass.sourceSize.x); });
  FrameLoop::step(0.1);
  // One pass for each enabled effect; the disabled one costs none.
  EXPECT_THAT(widths, testing::ElementsAre(100, 100));
  EXPECT_EQ(screen.pixel(50, 50), (Color32{128, 0, 0, 255}));
  EXPECT_EQ(screen.pixel(5, 5), (Color32{0, 0, 128, 255}));
}

// Fails in one of its steps.
class Broken : public ScreenEffect {
 public:
  static void describe(Class<Broken>& c) { c.name("Broken").base<ScreenEffect>(); }
  // Fails while the camera is still finding out which effects it needs, before apply().
  bool changesPicture() const override {
    return failsEarly ? throw std::runtime_error("broken early") : true;
  }
  // Spoils the destination before it fails, so whoever calls this has to go on with the source.
  void apply(Texture&, TargetTexture* destination) override {
    clearPicture(destination, ClearKind::Color, kBlack);
    throw std::runtime_error("broken late");
  }
  bool failsEarly = false;
};

TEST(Drawing, EffectsThatFailLoseNoPicture) {
  Screen screen(100, 100);
  Camera* camera = addCamera(toColor(kRed));
  camera->object().add<Broken>();
  camera->object().add<Tint>()->color = {0.5f, 1, 1, 1};
  auto* broken = camera->object().add<Broken>();
  CapturedLog log;
  FrameLoop::step(0.1);
  log.expect("broken late");
  log.expect("broken late");
  // Both broken effects are skipped and the tint between them still counts: 255 * 0.5 = 128.
  EXPECT_EQ(screen.pixel(50, 50), (Color32{128, 0, 0, 255}));

  // A camera that can't draw at all leaves the others alone.
  broken->failsEarly = true;
  // Drawn after the camera that fails, and over its place.
  addCamera(toColor(kGreen))->depth = 1;
  FrameLoop::step(0.1);
  log.expect("broken early");
  EXPECT_EQ(screen.pixel(50, 50), kGreen);
}

// Adds up as many textures.
Ref<Material> materialWithTextures(int inFragment, int inVertex) {
  // Puts together a shader that reads the given number of textures in each stage. The vertex stage
  // hands its sum on in "more". Each texture is green and adds a sixteenth, so 16 of them make up
  // full green, and a single missing one would be seen.
  std::string declared, sum = "vec4(0)", sumInVertex = "vec4(0)";
  for (int i = 0; i < inFragment + inVertex; ++i) {
    std::string name = "_Picture" + std::to_string(i);
    declared += "uniform sampler2D " + name + ";\n";
    (i < inFragment ? sum : sumInVertex) += " + texture(" + name + ", vec2(0)) / 16.0";
  }
  auto shader = make<Shader>("/* {\"name\": \"Many\", \"queue\": 3000} */\n" + declared +
                             "#ifdef VERTEX\nout vec4 more;\nvoid main() { more = " + sumInVertex +
                             "; gl_Position = toClip(position); }\n#else\nin vec4 more;\n"
                             "void main() { result = more + " +
                             sum + "; }\n#endif\n");
  auto material = make<Material>(shader.get());
  for (int i = 0; i < inFragment + inVertex; ++i) {
    // A texture of its own for each name, so that as many really have to be bound.
    auto texture = make<Texture2D>(1, 1);
    texture->setPixels({toColor(kGreen)});
    material->setTexture("_Picture" + std::to_string(i), texture);
  }
  return material;
}

TEST(Drawing, TakesSixteenTexturesAndGoesOnAfterMore) {
  Screen screen(100, 100);
  addCamera();
  auto* square = addSquare({-3, 0, 0}, 3, kRed);
  // Drawn after the square with the many textures, it shows whether the drawing goes on behind
  // that one.
  auto* after = addSquare({3, 0, 0}, 3, kBlue, "UI/Default");
  after->sortingOrder = 1;
  auto material = materialWithTextures(16, 0);
  square->setMaterial(material);
  FrameLoop::step(0.1);
  EXPECT_EQ(screen.pixel(20, 50), kGreen);
  EXPECT_EQ(screen.pixel(80, 50), kBlue);

  // 17 in all, though neither stage has more than 16. What the square looks like then is left
  // open; the failure has to be logged and the neighbour must stay blue.
  auto tooMany = materialWithTextures(16, 1);
  square->setMaterial(tooMany);
  CapturedLog log;
  FrameLoop::step(0.1);
  EXPECT_EQ(screen.pixel(80, 50), kBlue);
  EXPECT_FALSE(log.take().empty());
}

TEST(Drawing, TexturesChangeTheirFormat) {
  Screen screen(100, 100);
  addCamera();
  // Holds opacity alone; the colour comes out as white.
  auto texture = make<Texture2D>(1, 1, PixelFormat::Alpha8);
  texture->setPixels({kWhite});
  texture->apply();
  addSquare({0, 0, 0}, 4, kWhite32)->sharedMaterial()->setMainTexture(texture);
  FrameLoop::step(0.1);
  EXPECT_EQ(screen.pixel(50, 50), kWhite32);
  auto green = make<Texture2D>(1, 1);
  green->setPixels({toColor(kGreen)});
  // The PNG brings four channels, so the texture has to change its format as well as its pixels
  // after it has been drawn.
  ASSERT_TRUE(texture->decode(green->encodePng()));
  FrameLoop::step(0.1);
  EXPECT_EQ(screen.pixel(50, 50), kGreen);
}

TEST(Drawing, CanvasesTellWhenTheirParticlesCantBeSeenAnyMore) {
  Screen screen(100, 100);
  Camera* camera = addCamera();
  auto* image = addImage(camera, 0, {40, 40}, kRed);
  SceneObject::create("sparks", &image->transform())->add<ParticleSystem>();
  destroy(&camera->object());
  // The camera goes at the end of this step, so the next one is the first to find it missing.
  FrameLoop::step(0.1);
  CapturedLog log;
  FrameLoop::step(0.1);
  log.expect("lost its camera");
  // The message comes once and not in every frame.
  FrameLoop::step(0.1);
  EXPECT_THAT(log.take(), testing::IsEmpty());
}

TEST(Drawing, NeighboursOfOneKindAreOneCall) {
  Screen screen(100, 100);
  addCamera();
  auto texture = make<Texture2D>(1, 1);
  texture->setPixels({kWhite});
  // One pixel at 0.25 pixels for each unit makes 4 units, and the scale below halves the height to
  // 2.
  auto sprite = make<Sprite>(texture, Rect(0, 0, 1, 1), Vec2(0.5f), 0.25f);
  int order = 0;
  for (auto [x, color] : {std::pair(-2.f, kRed), {0.f, kGreen}, {2.f, kBlue}}) {
    auto* renderer = SceneObject::create()->add<SpriteRenderer>();
    renderer->sprite = sprite;
    renderer->color = toColor(color);
    // Each sprite lies above the one before and covers half of it.
    renderer->sortingOrder = ++order;
    renderer->transform().setPosition({x, 0, 0});
    renderer->transform().setLocalScale({1, 0.5f, 1});
  }
  FrameLoop::step(0.1);
  // Sharing a texture, the three fit into one call, though they differ in colour, place and order.
  // The pixels show that none of this is lost by it.
  EXPECT_EQ(drawCounts.calls, 1);
  EXPECT_EQ(screen.pixel(15, 50), kRed);
  EXPECT_EQ(screen.pixel(35, 50), kGreen);
  EXPECT_EQ(screen.pixel(65, 50), kBlue);
  EXPECT_EQ(screen.pixel(65, 65), kBlack32);
}

TEST(Drawing, ShadersSeeEachObjectsOwnSpace) {
  Screen screen(100, 100);
  addCamera();
  auto shader = make<Shader>(R"(/* {"name": "Halves", "queue": 3000} */
      #ifdef VERTEX
      out float side;
      void main() { side = position.x; gl_Position = toClip(position); }
      #else
      in float side;
      void main() { result = side < 0.0 ? vec4(1, 0, 0, 1) : vec4(0, 1, 0, 1); }
      #endif
      )");
  auto material = make<Material>(shader.get());
  // Neighbours with one material, which could be drawn together as sprites are. Were their
  // vertices turned into places of the world for that, the left square would be all red and the
  // right one all green.
  for (float x : {-3.f, 3.f}) addSquare({x, 0, 0}, 4, kWhite32)->setMaterial(material);
  FrameLoop::step(0.1);
  // The middles of the two squares; each is 40 pixels wide and has to change its colour there.
  for (int middle : {20, 80}) {
    EXPECT_EQ(screen.pixel(middle - 10, 50), kRed);
    EXPECT_EQ(screen.pixel(middle + 10, 50), kGreen);
  }
}

TEST(Drawing, CardsThatCannotSmoothEdgesDrawAllTheSame) {
  // Has to be set before the screen is opened, as the driver is chosen then. It stays set for the
  // rest of the process.
  setenv("GALLIUM_DRIVER", "softpipe", 1);  // takes one sample for each pixel
  Screen screen(100, 100);
  addCamera(toColor(kBlue));
  addSquare({0, 0, 0}, 4, kRed);
  FrameLoop::step(0.1);
  EXPECT_EQ(screen.pixel(50, 50), kRed);
  EXPECT_EQ(screen.pixel(5, 50), kBlue);
}

}  // namespace
}  // namespace engine
