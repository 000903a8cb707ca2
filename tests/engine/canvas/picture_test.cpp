// Canvases as they come to the screen.
#include "engine/base/files.h"
#include "engine/canvas/canvas_fixture.h"
#include "engine/canvas/clip_rect.h"
#include "engine/canvas/fade_group.h"
#include "engine/canvas/shadow.h"
#include "engine/render/camera.h"
#include "engine/render/textures/sprite.h"
#include "support/screen.h"

namespace engine {
namespace {

constexpr Color kRed{1, 0, 0, 1}, kGreen{0, 1, 0, 1};
constexpr Color32 kRedPixel{255, 0, 0, 255}, kGreenPixel{0, 255, 0, 255}, kBlackPixel{0, 0, 0, 255};

class PictureTest : public CanvasTest {
 protected:
  // Its lower left corner at a place seen from the middle of the canvas.
  Image* addBox(Component* parent, Vec2 corner, Vec2 size, Color color) {
    // The fixture places an object by its middle, so half of the size is added to the corner.
    Image* image = add<Image>(parent, "", corner + size / 2.f, size);
    image->setColor(color);
    return image;
  }
};

TEST_F(PictureTest, ClipsToTheRectangleAndNotBelowNestedCanvases) {
  Screen screen(200, 100);
  frame();
  // Shows the left half of a picture of 100 x 100.
  auto* clip = add<ClipRect>(canvas, "", {-75, 0}, {50, 100});
  Image* image = add<Image>(clip, "", {25, 0});
  image->setColor(kRed);
  frame();
  EXPECT_EQ(screen.pixel(49, 50), kRedPixel);
  EXPECT_EQ(screen.pixel(50, 50), kBlackPixel);
  EXPECT_EQ(screen.pixel(75, 50), kBlackPixel);
  // The picture is still below the clip in the tree, but now with a canvas in between, which ends
  // the clipping. Pixel 75 lies in the half that was hidden before.
  image->transform().setParent(&add<Canvas>(clip)->transform());
  frame();
  EXPECT_EQ(screen.pixel(75, 50), kRedPixel);
}

// Render textures come and go in the materials of images that are long built.
TEST_F(PictureTest, ImagesFollowTheTextureOfTheirMaterial) {
  Screen screen(200, 100);
  auto red = make<Texture2D>(1, 1);
  red->setPixels({kRed});
  red->apply();
  auto material = make<Material>(Shader::find("UI/Default"));
  // Both kinds of image share one material and aren't touched again, so a new texture can reach
  // them through the material alone.
  add<Image>(canvas, "", {-50, 0})->setMaterial(material);
  add<RawImage>(canvas, "", {50, 0})->setMaterial(material);
  // The first entry spells out its type, from which that of the list is deduced; bare braces would
  // not do for it. Without a texture the images are white, and that is checked a second time to
  // see that red doesn't stay behind.
  for (auto [texture, color] : {std::pair<Texture*, Color32>{nullptr, {255, 255, 255, 255}},
                                {red, kRedPixel},
                                {nullptr, {255, 255, 255, 255}}}) {
    material->setMainTexture(texture);
    frame();
    EXPECT_EQ(screen.pixel(50, 50), color);
    EXPECT_EQ(screen.pixel(150, 50), color);
  }
}

TEST_F(PictureTest, ShapesMaskAndGroupsFade) {
  Screen screen(200, 100);
  frame();
  // The shape is only there on the left of its picture.
  auto shape = make<Texture2D>(2, 1);
  shape->setPixels({kWhite, {1, 1, 1, 0}});
  shape->apply();
  // Without smoothing, the two texels meet in a hard edge in the middle of the picture, at pixel
  // 50.
  shape->filter = TextureFilter::Point;
  RawImage* mask = add<RawImage>(canvas, "", {-50, 0});
  mask->setTexture(shape);
  // The mask still cuts its children but isn't drawn itself.
  mask->object().add<ShapeMask>()->setShowsGraphic(false);
  add<Image>(mask)->setColor(kRed);
  auto* group = add<FadeGroup>(canvas, "", {50, 0});
  group->setAlpha(0.5f);
  add<Image>(group)->setColor(kGreen);
  frame();
  // The red child is as large as the mask, pixels 0 to 99, and remains on the opaque left half:
  // pixel 25 is inside, pixel 75 is cut away.
  EXPECT_EQ(screen.pixel(25, 50), kRedPixel);
  EXPECT_EQ(screen.pixel(75, 50), kBlackPixel);
  // Half of green over black is 127.5, which is rounded to 128.
  EXPECT_EQ(screen.pixel(150, 50), (Color32{0, 128, 0, 255}));
}

TEST_F(PictureTest, LetterPixelsLieOnScreenPixels) {
  Screen screen(200, 100);
  frame();
  Label* label = addLabel(canvas, "ab", 10);
  label->setAlignment(TextAnchor::MiddleCenter);
  label->setColor(kRed);
  frame();
  // Two letters of 10 x 10 around the middle (100, 50) fill pixels 90 to 109 across and 45 to 54
  // upwards. The corners must be fully red and the pixels next to them fully black; a shift by a
  // part of a pixel would blend them.
  for (int x : {90, 109}) {
    for (int y : {45, 54}) EXPECT_EQ(screen.pixel(x, y), kRedPixel) << x << " " << y;
  }
  EXPECT_EQ(screen.pixel(89, 50), kBlackPixel);
  EXPECT_EQ(screen.pixel(110, 50), kBlackPixel);
  EXPECT_EQ(screen.pixel(100, 55), kBlackPixel);

  // Between two pixels it is soft while it moves, and sharp again when it rests.
  label->transform().rect()->setAnchoredPosition({0.4f, 0});
  frame();
  EXPECT_NE(screen.pixel(90, 50), kRedPixel);
  frame();
  EXPECT_EQ(screen.pixel(90, 50), kRedPixel);
  EXPECT_EQ(screen.pixel(110, 50), kBlackPixel);
}

TEST_F(PictureTest, CamerasShowTheTextOfTheMoment) {
  Screen screen(200, 100);
  auto* camera = add<Camera>(nullptr);
  camera->clearKind = ClearKind::Color;
  camera->clearColor = kBlack;
  auto target = make<TargetTexture>(100, 50);
  camera->setTargetTexture(target);
  canvas->setMode(CanvasMode::Camera);
  canvas->setCamera(camera);
  Label* label = addLabel(canvas, "a", 10);
  label->setAlignment(TextAnchor::MiddleCenter);
  label->setColor(kRed);
  frame();
  // The middle of the target is (50, 25), and one letter of 10 reaches from 45 to 54, so pixel 60
  // is still free.
  EXPECT_EQ(pixelOf(*target, 50, 25), kRedPixel);
  EXPECT_EQ(pixelOf(*target, 60, 25), kBlackPixel);

  // Also when it is only asked to now and then.
  camera->object().setActive(false);
  label->setText("abc");
  // No frame runs between the new text and this call, so rendering has to bring the canvas up to
  // date itself. Three letters reach from 35 to 64 and now cover pixel 60.
  camera->render();
  EXPECT_EQ(pixelOf(*target, 60, 25), kRedPixel);
  // In camera mode the canvas takes the size of the target, not the 200 x 100 of the screen.
  EXPECT_EQ(canvas->rectangle().size(), Vec2(100, 50));
}

// To be looked at: give the folder for it in PICTURES.
TEST_F(PictureTest, AWholeWindow) {
  Screen screen(960, 540);
  frame();
  Ref<Font> real = loadRealFont();
  Ref<Sprite> panelSprite = makePanelSprite();
  auto addPanel = [&](Component* parent, Vec2 corner, Vec2 size, Color color) {
    Image* panel = addBox(parent, corner, size, color);
    panel->setSprite(panelSprite);
    panel->setType(ImageType::Sliced);
    return panel;
  };
  auto addText = [&](Component* parent, Vec2 corner, Vec2 size, const std::string& text,
                     int fontSize) {
    // The text also serves as the name of the object. Each label made here is a RightToLeftLabel,
    // which the cast for the Arabic line relies on.
    Label* label = add<RightToLeftLabel>(parent, text, corner + size / 2.f, size);
    label->setFont(real);
    label->setFontSize(fontSize);
    label->setText(text);
    return label;
  };

  addBox(canvas, {-480, -270}, {960, 540}, {0.1f, 0.15f, 0.25f, 1});
  // Lies around the middle of the canvas, so places within the window are counted from the same
  // point as those on the canvas. It leaves a border of 20 in which the background stays visible.
  Image* window = addPanel(canvas, {-460, -250}, {920, 500}, {0.35f, 0.5f, 0.8f, 1});

  // Texts in several sizes and styles.
  addText(window, {-440, 190}, {420, 50}, "Large heading", 40)
      ->object()
      .add<Shadow>()
      ->setEffectDistance({3, -3});
  addText(window, {-440, 150}, {420, 30}, "A line of 22, <b>bold</b> and <i>italic</i>", 22);
  addText(window, {-440, 120}, {420, 24}, "Small print of 14: the quick brown fox jumps over it",
          14);
  addText(window, {-440, 86}, {420, 36},
          "<color=yellow>Yellow</color>, <size=28>larger</size> and <color=#ff8080>red</color>",
          18);
  Label* outlined = addText(window, {-440, 50}, {420, 36}, "Outlined", 30);
  outlined->object().add<Outline>()->setEffectColor(kBlack);
  auto* arabic = static_cast<RightToLeftLabel*>(
      addText(window, {-440, 10}, {420, 36}, "مرحبا بكم في اللعبة 2024", 26));
  arabic->setRightToLeft(true);
  arabic->setAlignment(TextAnchor::MiddleRight);
  Image* box = addBox(window, {-440, -110}, {200, 100}, {0, 0, 0, 0.3f});
  addText(box, {-100, -50}, {200, 100},
          "This text is wrapped into its box and stands in the middle of it.", 16)
      ->setAlignment(TextAnchor::MiddleCenter);
  Image* fitBox = addBox(window, {-230, -110}, {200, 100}, {0, 0, 0, 0.3f});
  Label* fitted = addText(fitBox, {-100, -50}, {200, 100}, "As large as its box allows", 16);
  // The size of 16 given above no longer decides: the text may grow up to 60 as long as it fits
  // the box.
  fitted->setBestFit(true);
  fitted->setMaxSize(60);

  // A list that is scrolled by half a row.
  Image* list = addPanel(window, {20, -110}, {420, 340}, {0.2f, 0.25f, 0.4f, 1});
  auto* view = add<ClipRect>(list, "", {0, 0}, {396, 316});
  for (int i = 0; i < 7; ++i) {
    // The lower edge of a row, counted from the middle of a view that is 316 high. Row 0 lies from
    // 128 to 184 and is cut at 158; rows follow at 60, with 4 between them. Row 6, from -232 to
    // -176, lies wholly below the view.
    const float y = 158 - 60 * (static_cast<float>(i) + 1) + 30;
    Image* row = addPanel(view, {-198, y}, {396, 56}, {0.5f, 0.6f, 0.9f, 1});
    // A round picture.
    Image* head = addBox(row, {-190, -23}, {46, 46}, kWhite);
    head->setSprite(panelSprite);
    // The picture's own shape cuts the orange box that is added below it, so the corners of that
    // box don't stick out.
    head->object().add<ShapeMask>();
    addBox(head, {-23, -23}, {46, 24}, {0.9f, 0.4f, 0.2f, 1});
    addText(row, {-130, -14}, {200, 28}, "Player " + std::to_string(i + 1), 20);
    Image* clock = addBox(row, {140, -20}, {40, 40}, kGreen);
    clock->setType(ImageType::Filled);
    // From empty in the first row to 0.9 in the seventh.
    clock->setFillAmount(0.15f * static_cast<float>(i));
  }

  // Groups that fade together: 1, 1/2, 1/4.
  Component* parent = window;
  for (int i = 0; i < 3; ++i) {
    // Groups are nested, so the first is placed in the window and the others 150 to the right of
    // the one before. The first keeps its full alpha, and a half on each level below multiplies.
    auto* group = add<FadeGroup>(parent, "", i ? Vec2(150, 0) : Vec2(-380, -180), {140, 80});
    if (i) group->setAlpha(0.5f);
    Image* panel = addPanel(group, {-70, -40}, {140, 80}, {1, 0.8f, 0.3f, 1});
    addText(panel, {-60, -15}, {120, 30}, "Group " + std::to_string(i), 20)
        ->setAlignment(TextAnchor::MiddleCenter);
    parent = group;
  }
  frame();
  // The corner lies in the border outside the window, so it shows the background: 0.1, 0.15 and
  // 0.25 times 255, rounded.
  EXPECT_EQ(screen.pixel(0, 0), (Color32{26, 38, 64, 255}));
}

}  // namespace
}  // namespace engine
