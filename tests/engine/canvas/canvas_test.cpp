/*
 * Checks how canvases take their size, sort, clip, mask, fade and batch what lies below them. The
 * tests hang a small tree below the canvas of the fixture, let a frame or an update pass, and then
 * read the slots of the graphics or the batches of the draw list. Some read the batches without a
 * frame between, since the draw list takes up certain changes when it is asked. Two small
 * components help: one notes the clipping calls it gets, the other fills texture coordinates that
 * plain images leave at zero.
 */
#include "engine/canvas/canvas.h"

#include "engine/canvas/canvas_fit.h"
#include "engine/canvas/canvas_fixture.h"
#include "engine/canvas/clip_rect.h"
#include "engine/canvas/fade_group.h"
#include "engine/canvas/mesh_modifier.h"
#include "engine/canvas/screen_space.h"
#include "engine/render/camera.h"
#include "support/allocations.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::FloatNear;

// Tells what it is told.
class NotingGraphic final : public Graphic {
 public:
  static void describe(Class<NotingGraphic>& c) { c.name("Test.NotingGraphic").base<Graphic>(); }
  void clip(const Rect& rectangle, bool valid) override {
    // Noted before it is passed on. The base class must still get the call, as the tests also look
    // at the clip and the culling kept in the slot.
    calls.push_back("clip " + (valid ? engine::toText(rectangle) : "none"));
    Graphic::clip(rectangle, valid);
  }
  void cull(const Rect& rectangle, bool valid) override {
    calls.push_back("cull");
    Graphic::cull(rectangle, valid);
  }
  // Empties the list, so that the next look sees just the calls made since this one.
  std::vector<std::string> take() { return std::exchange(calls, {}); }
  std::vector<std::string> calls;
};

// Gives each further channel a number of its own, so that a test can tell which of them came
// through.
class UvModifier final : public MeshModifier {
 public:
  static void describe(Class<UvModifier>& c) { c.name("Test.UvModifier").base<MeshModifier>(); }
  void modifyMesh(MeshBuilder& builder) override {
    for (int i = 0; i < builder.vertexCount(); ++i) {
      UiVertex vertex = builder.vertex(i);
      vertex.uv1 = Vec2(1);
      vertex.uv2 = Vec2(2);
      vertex.uv3 = Vec2(3);
      builder.setVertex(i, vertex);
    }
  }
};

TEST_F(CanvasTest, FitsItsTarget) {
  auto* fit = canvas->object().add<CanvasFit>();
  struct Case {
    int width, height;
    float factor;
    Vec2 size;
  };
  for (auto [width, height, factor, size] :
       {Case{2400, 1080, 1, {2400, 1080}}, Case{1440, 1080, 0.75f, {1920, 1440}}}) {
    Device::screenWidth = width;
    Device::screenHeight = height;
    frame();
    EXPECT_EQ(canvas->scaleFactor(), factor);
    EXPECT_EQ(canvas->rectangle().size(), size);
  }
  Vec3 corners[4];
  canvas->transform().rect()->worldCorners(corners);
  // Corners are in pixels while the size is in units: 1920 x 0.75 = 1440 and 1440 x 0.75 = 1080.
  EXPECT_EQ(corners[0], Vec3(0));
  EXPECT_EQ(corners[2], Vec3(1440, 1080, 0));

  // The smaller ratio wins: 1440 / 960 = 1.5 against 1080 / 540 = 2. The canvas is then 1440 / 1.5
  // = 960 wide and 1080 / 1.5 = 720 high, and this holds at once, without a frame.
  fit->setReferenceSize({960, 540});
  EXPECT_EQ(canvas->rectangle().size(), Vec2(960, 720));

  // Texts are laid out for their size on the screen, and measured in units.
  Label* label = addLabel(canvas, "abc");
  EXPECT_EQ(label->pixelsPerUnit(), 1.5f);
  // Three letters of 20 units each; the factor of 1.5 must not show in the measure, nor in the
  // mesh below.
  EXPECT_EQ(label->preferredWidth(), 60);
  frame();
  EXPECT_EQ(label->drawSlot().mesh().vertices[1].position.x -
                label->drawSlot().mesh().vertices[0].position.x,
            20);
}

// Windows come into being beside the canvas and are put below it then.
TEST_F(CanvasTest, OnTheWayToItsCanvasAPartKeepsItsPlace) {
  auto part = SceneObject::createTemplate("part");
  part->transform().makeRect();
  auto* inner = SceneObject::create("inner", &part->transform());
  inner->transform().makeRect().setSizeDelta({30, 20});
  // In the copy this canvas has none above it until setParent. If it took the size of the screen
  // meanwhile, as a canvas at the top does, its 30 x 20 would be lost.
  inner->add<Canvas>();
  SceneObject* made = copy(part);
  made->transform().setParent(&canvas->transform(), false);
  frame();
  EXPECT_EQ(made->transform().child(0)->rect()->size(), Vec2(30, 20));
}

TEST_F(CanvasTest, FillsTheViewOfItsCamera) {
  auto* camera = add<Camera>(nullptr, "Camera");
  // Moved and turned, so that a canvas which ignored the place or the direction of its camera
  // would fail below.
  camera->transform().setPosition({10, 0, 0});
  camera->transform().setEuler({0, 90, 0});
  canvas->setMode(CanvasMode::Camera);
  // The mode alone isn't enough: until a camera is set, the canvas is still drawn as an overlay.
  EXPECT_TRUE(canvas->isOverlay());
  canvas->setCamera(camera);
  canvas->setPlaneDistance(50);
  for (bool orthographic : {true, false}) {
    camera->orthographic = orthographic;
    frame();
    const RectTransform& rect = *canvas->transform().rect();
    EXPECT_EQ(rect.size(), Vec2(1000, 500));
    Vec2 place;
    for (Vec2 point : {Vec2(0, 0), Vec2(750, 500)}) {
      ASSERT_TRUE(screenToLocalPoint(rect, point, camera, place));
      // Places count from the centre of the canvas, so the pixel (750, 500) is (250, 250). Both
      // kinds of projection must agree on that.
      EXPECT_NEAR(place.x, point.x - 500, 0.01);
      EXPECT_NEAR(place.y, point.y - 250, 0.01);
    }
  }
}

TEST_F(CanvasTest, SortsByLayerThenOrderThenPlace) {
  auto addSorted = [&](const std::string& name, const std::string& layer, int order) {
    auto* made = add<Canvas>(canvas, name);
    made->setOwnSorting(true);
    made->setSortingLayerName(layer);
    made->setSortingOrder(order);
    return made;
  };
  Canvas* first = addSorted("first", "MainUI", 10000);
  addSorted("dialog", "Dialog", 0);
  addSorted("second", "MainUI", 10000);
  addSorted("low", "MainUI", -2000000000);
  // Without sorting of its own it is drawn as a part of first: it has no entry in the list, and
  // its 7 gives way to the 10000 of first.
  Canvas* plain = add<Canvas>(first, "plain");
  plain->setSortingOrder(7);
  Canvas* inner = addSorted("inner", "BG", 5);
  // Its own layer counts more than where it hangs: though it lies deep in MainUI, it comes before
  // the root canvas.
  inner->transform().setParent(&plain->transform());

  auto names = [] {
    std::vector<std::string> result;
    for (Canvas* canvas : Canvas::inDrawingOrder()) result.push_back(canvas->name());
    return result;
  };
  // first and second share layer and order, so their place in the tree decides.
  EXPECT_THAT(names(), ElementsAre("inner", "Canvas", "low", "first", "second", "dialog"));
  EXPECT_EQ(plain->sortingOrder(), 10000) << "as it is drawn";
  EXPECT_EQ(plain->mode(), CanvasMode::Overlay);

  first->transform().setSiblingIndex(3);
  // Takes inner out of the list as well, which hangs below it.
  plain->setEnabled(false);
  EXPECT_THAT(names(), ElementsAre("Canvas", "low", "second", "first", "dialog"));
  canvas->setSortingLayerName("Nowhere");
  log.expect("Error: there is no sorting layer Nowhere");
}

TEST_F(CanvasTest, ClipRectanglesTellTheGraphicsBelow) {
  auto* outer = add<ClipRect>(canvas, "outer", {0, 0}, {200, 200});
  auto* inner = add<ClipRect>(outer, "inner", {50, 0}, {200, 100});
  inner->setPadding({0, 10, 0, 20});
  auto* graphic = add<NotingGraphic>(inner);
  auto* nested = add<Canvas>(inner);
  auto* free = add<NotingGraphic>(nested);
  frame();
  // outer spans -100 to 100 both ways. inner spans -50 to 150 across and, less its padding of 10
  // below and 20 above, -40 to 30 upwards. They share -50 to 100 across, which gives a width of
  // 150 and a height of 70.
  EXPECT_THAT(graphic->take(), testing::Contains("clip (-50, -40, 150, 70)"));
  // A nested canvas stands between it and the clip rectangles, so they don't reach it.
  EXPECT_TRUE(free->take().empty());
  frame();
  EXPECT_TRUE(graphic->take().empty());

  // Who moves may come into view; who lies outside isn't drawn.
  graphic->transform().rect()->setAnchoredPosition({-200, 0});
  frame();
  // The clip is the same as before, so just the culling is looked at again. The graphic now spans
  // -200 to -100 and the clip begins at -50.
  EXPECT_THAT(graphic->take(), ElementsAre("cull"));
  EXPECT_TRUE(graphic->drawSlot().isCulled());
  outer->setEnabled(false);
  frame();
  // Without outer, inner has its whole width of 200 again.
  EXPECT_THAT(graphic->take(), testing::Contains("clip (-50, -40, 200, 70)"));
  graphic->setMaskable(false);
  frame();
  EXPECT_THAT(graphic->take(), ElementsAre("clip none", "cull"));
  EXPECT_FALSE(graphic->drawSlot().clip());
}

TEST_F(CanvasTest, ClippedImagesKeepTheirTextureInPlace) {
  auto* clip = add<ClipRect>(canvas, "", {0, 0}, {100, 100});
  auto* image = add<Image>(clip, "", {50, 0}, {100, 100});
  frame();
  auto& geometry = canvas->drawList().batches().geometry();
  Vec2 min(1000), max(-1000), uvMax(0);
  // Goes by the indices, so that vertices no triangle uses don't count.
  for (uint32_t index : geometry.indices) {
    const auto& vertex = geometry.vertices[index];
    min = glm::min(min, Vec2(vertex.position));
    max = glm::max(max, Vec2(vertex.position));
    uvMax = glm::max(uvMax, vertex.uv0);
  }
  // The clip ends at 50 and the image spans 0 to 100, so its right half is cut off. The texture
  // has to end at 0.5 there; at 1 the picture would be squeezed.
  EXPECT_EQ(min, Vec2(0, -50));
  EXPECT_EQ(max, Vec2(50, 50));
  EXPECT_EQ(uvMax, Vec2(0.5f, 1));
  (void)image;
}

TEST_F(CanvasTest, GroupsFadeTogether) {
  auto* outer = add<FadeGroup>(canvas);
  outer->setAlpha(0.5f);
  auto* image = add<Image>(outer);
  auto* inner = image->object().add<FadeGroup>();
  inner->setAlpha(0.5f);
  // Known before any frame, as the product of both groups: 0.5 x 0.5.
  EXPECT_EQ(image->drawSlot().inheritedAlpha(), 0.25f);
  auto alpha = [&] { return canvas->drawList().batches().geometry().vertices.at(0).color.a; };
  frame();
  // 0.25 x 255 = 63.75, rounded.
  EXPECT_EQ(alpha(), 64);
  inner->setAlpha(2);
  // Values above 1 are cut to 1, so the 0.5 of outer is left: 127.5, rounded to 128.
  EXPECT_EQ(inner->alpha(), 1);
  EXPECT_EQ(alpha(), 128);
  // The mesh keeps its full alpha. Groups are multiplied in on the way to the batches, so a fade
  // needs no new mesh.
  EXPECT_EQ(image->drawSlot().mesh().vertices[0].color.a, 255);
  outer->setEnabled(false);
  EXPECT_EQ(alpha(), 255);
}

TEST_F(CanvasTest, DrawsInFewCalls) {
  // Rows of a picture and a text that lies on it.
  for (int i = 0; i < 5; ++i) {
    auto* row = add<Image>(canvas, "", {0, 100 * i}, {400, 90});
    addLabel(row, "abc");
  }
  frame();
  // Rows are 90 high and 100 apart, so none covers another. All pictures can go first and all
  // texts after them.
  EXPECT_EQ(canvas->drawList().batches().batches().size(), 2);

  // What lies over a text stays over it.
  add<Image>(canvas, "", {-40, 40}, {10, 10});
  frame();
  // The new picture can't join the call of the others, which comes before the text it covers.
  EXPECT_EQ(canvas->drawList().batches().batches().size(), 3);
}

TEST_F(CanvasTest, WithoutChangesNothingIsBuiltOrAllocated) {
  auto* clip = add<ClipRect>(canvas);
  for (int i = 0; i < 20; ++i) addLabel(add<Image>(clip), "abc");
  int built = 0;
  // Listens before the first frame, so that the first building of 20 images and 20 labels is
  // counted.
  for (Graphic* graphic : canvas->object().getAllBelow<Graphic>()) {
    graphic->meshRebuilt.add([&] { ++built; });
  }
  frame();
  EXPECT_EQ(built, 40);
  EXPECT_EQ(allocationsDuring([&] {
              updateCanvasesNow();
              canvas->drawList().batches();
            }),
            0);
  EXPECT_EQ(built, 40);
}

TEST_F(CanvasTest, ShapesMaskWhatIsBelowThem) {
  auto addMask = [&](Component* parent, Vec2 place) {
    auto* shape = add<Image>(parent, "", place, {90, 90});
    // The shape then cuts without being seen, which leaves the steps below with the images inside
    // as their content.
    shape->object().add<ShapeMask>()->setShowsGraphic(false);
    return shape;
  };
  using Kind = MaskStep::Kind;
  auto steps = [&] {
    std::vector<std::pair<Kind, int>> result;
    for (auto& batch : canvas->drawList().batches().batches()) {
      result.emplace_back(batch.mask.kind, batch.mask.depth);
    }
    return result;
  };
  // Masks beside one another share their calls.
  Image* left = addMask(canvas, {0, 0});
  Image* inLeft = add<Image>(left, "", {0, 0}, {50, 50});
  add<Image>(addMask(canvas, {100, 0}), "", {0, 0}, {50, 50});
  frame();
  // Three calls for two masks, not six: both shapes are entered, both contents drawn and both
  // shapes left together.
  EXPECT_THAT(steps(), ElementsAre(std::pair(Kind::Enter, 0), std::pair(Kind::Content, 1),
                                   std::pair(Kind::Leave, 0)));

  // One in another.
  add<Image>(addMask(left, {0, 0}));
  frame();
  // The depth counts the masks around a step: the inner shape is entered at 1, and what it holds
  // is drawn at 2.
  EXPECT_THAT(steps(), testing::Contains(std::pair(Kind::Enter, 1)));
  EXPECT_THAT(steps(), testing::Contains(std::pair(Kind::Content, 2)));

  EXPECT_TRUE(inLeft->hitTest({500, 250}, nullptr));
  // The middle of the screen is (500, 250) and the shape reaches 45 to each side, so 560 lies
  // outside it.
  EXPECT_FALSE(inLeft->hitTest({560, 250}, nullptr));
}

TEST_F(CanvasTest, DoomedAndDisabledPartsArentDrawn) {
  auto* panel = add<Image>(canvas);
  add<Image>(panel);
  auto* other = add<Image>(canvas);
  auto drawn = [&] {
    // An update rather than a frame, to see that doomed objects are left out already before a
    // frame ends.
    updateCanvasesNow();
    return canvas->drawList().slots().size();
  };
  EXPECT_EQ(drawn(), 3);
  destroy(&panel->object());
  // The image below the doomed panel goes with it, so 3 becomes 1.
  EXPECT_EQ(drawn(), 1);
  other->setEnabled(false);
  EXPECT_EQ(drawn(), 0);

  // Scripts may add a canvas where there is one; it has a list of its own.
  auto* second = canvas->object().add<Canvas>();
  auto* late = add<Image>(canvas);
  EXPECT_EQ(second->drawList().slots().size(), 1);
  destroyNow(&late->object());
  // Gone at once, without an update between.
  EXPECT_EQ(second->drawList().slots().size(), 0);
}

TEST_F(CanvasTest, PassesTheChannelsThatItIsAskedFor) {
  add<Image>(canvas);
  add<Image>(canvas)->object().add<UvModifier>();
  frame();
  // Nobody has asked for a channel yet, so none is stored, though the modifier has filled them.
  EXPECT_TRUE(canvas->drawList().batches().geometry().furtherUvs.empty());
  canvas->setShaderChannels(Canvas::Uv1 | Canvas::Uv3);
  const auto& further = canvas->drawList().batches().geometry().furtherUvs;
  ASSERT_EQ(further.size(), 8);
  EXPECT_EQ(further[0].uv1, Vec2(0));
  // Two images of four vertices each; index 4 is the first vertex of the one with the modifier.
  EXPECT_EQ(further[4].uv1, Vec2(1));
  // The modifier wrote 2 here, but Uv2 wasn't asked for and stays zero.
  EXPECT_EQ(further[4].uv2, Vec2(0));
  EXPECT_EQ(further[4].uv3, Vec2(3));
}

}  // namespace
}  // namespace engine
