/*
 * Checks what graphics draw and when they build it anew: images, raw images and labels, with the
 * modifiers, shadows, tweens and fonts that act on them. A change marks a graphic as dirty, the
 * next frame builds its mesh and material, and the tests then read the result from its slot.
 * Modifiers write their turns into the record of the fixture, so the order of the steps can be
 * compared too. Font fallbacks and the notice of a rebuilt texture are shared by all fonts, so the
 * tests that use them clean up.
 */
#include "engine/canvas/graphic.h"

#include "engine/canvas/canvas_fixture.h"
#include "engine/canvas/graphic_tweens.h"
#include "engine/canvas/mesh_modifier.h"
#include "engine/canvas/shadow.h"
#include "engine/object/pool.h"
#include "engine/render/material.h"
#include "engine/render/textures/sprite.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Modifiers are made by add<>() without arguments, so they find the record of the running test
// through this pointer.
EventLog* heard = nullptr;

// Notes its turn, and which builder it got.
class NotingModifier : public MeshModifier, public MaterialModifier {
 public:
  static void describe(Class<NotingModifier>& c) {
    c.name("Test.NotingModifier").base<MeshModifier>().implements<MaterialModifier>();
  }
  void modifyMesh(MeshBuilder& builder) override {
    // Notes the count before adding a vertex of its own, so the number also tells how many
    // modifiers came earlier.
    heard->add(label + " " + std::to_string(builder.vertexCount()));
    builder.addVertex({});
    // Keeps the address alone, to count how many builders were in use; it is never followed.
    builders.insert(&builder);
  }
  Material* modifyMaterial(Material* base) override {
    heard->add(label + " material");
    // Stands for any modifier that fails while a frame is being drawn.
    if (label == "broken") throw std::runtime_error("no material");
    return replacement ? replacement.get() : base;
  }
  std::string label;
  Ref<Material> replacement;
  static inline std::set<MeshBuilder*> builders;
};

class GraphicTest : public CanvasTest {
 protected:
  // Must come before the first frame with a modifier, and points away from the record of the test
  // before.
  GraphicTest() { heard = &record; }
  NotingModifier* addModifier(Graphic* graphic, const std::string& label) {
    auto* modifier = graphic->object().add<NotingModifier>();
    modifier->label = label;
    return modifier;
  }
  static std::vector<Vec2> corners(const Graphic* graphic) {
    std::vector<Vec2> result;
    for (auto& vertex : graphic->drawSlot().mesh().vertices) result.emplace_back(vertex.position);
    return result;
  }
};

TEST_F(GraphicTest, TweensDriveItsLook) {
  auto* image = add<Image>(canvas);
  auto* group = image->object().add<FadeGroup>();
  image->setColor({0, 0, 0, 0});
  tweenColor(*image, {1, 0, 0, 0}, 1)->setEase(ease::Linear);
  tweenAlpha(*image, 1, 1)->setEase(ease::Linear);
  tweenAlpha(*group, 0, 1)->setEase(ease::Linear);
  tweenFillAmount(*image, 0, 1)->setEase(ease::Linear);
  clock.step(0.25);
  // Two tweens write to one colour, and neither may undo the part of the other: red comes from the
  // first, alpha from the second.
  EXPECT_EQ(image->color(), (Color{0.25, 0, 0, 0.25}));
  // Runs down from 1, as the fill amount does: a quarter of the way leaves 0.75.
  EXPECT_EQ(group->alpha(), 0.75);
  EXPECT_EQ(image->fillAmount(), 0.75);
}

TEST_F(GraphicTest, HandlersOfNoticesMayWriteBack) {
  Label* label = addLabel(canvas, "");
  label->verticesDirtied.add([&] {
    record.add("dirty");
    std::string text = label->text();
    if (size_t blank = text.find(' '); blank != text.npos) {
      // Raises the notice again from within its handler. The second round finds no blank and ends,
      // hence two entries in the record. Without the check for a blank it would only stop because
      // equal texts raise no notice.
      label->setText(text.replace(blank, 1, "\u00a0"));
    }
  });
  label->setText("a b");
  EXPECT_THAT(record.take(), ElementsAre("dirty", "dirty"));
  EXPECT_EQ(label->text(), "a\u00a0b");
  label->setText("a\u00a0b");
  label->setFontSize(20);
  label->setMaterial(nullptr);
  // Setting what is already there is no change, and so gives no notice.
  EXPECT_THAT(record.take(), IsEmpty());

  // An inactive graphic isn't marked; it is when it becomes active.
  label->object().setActive(false);
  label->setText("ab");
  EXPECT_THAT(record.take(), IsEmpty());
  label->object().setActive(true);
  EXPECT_THAT(record.take(), ElementsAre("dirty"));
}

// Narrows each text to what it needs or, when all of them are too wide, makes them smaller.
void fitTogether(const std::vector<Label*>& labels, float free) {
  float sum = 0;
  for (Label* label : labels) sum += label->preferredWidth();
  for (Label* label : labels) {
    // Read for each label, while sum stays as it was before the loop. Two texts of 5 and 4 letters
    // at size 30 need 270; with 230 free both become (230 - 30) / 270 x 30 = 22.2, cut to 22.
    const auto size = static_cast<float>(label->fontSize());
    if (sum < free)
      label->transform().rect()->setSize(0, label->preferredWidth());
    else
      label->setFontSize(static_cast<int>((free - size) / sum * size));
  }
}

TEST_F(GraphicTest, TextsFitThemselvesTogetherInOneFrame) {
  std::vector<Label*> labels = {addLabel(canvas, "abcde", 30), addLabel(canvas, "abcd", 30)};
  for (Label* label : labels) label->meshRebuilt.add([&] { fitTogether(labels, 230); });
  frame();
  // The new size makes the labels dirty while the frame is still building, so they are built
  // again. Now 9 x 22 = 198 fits into 230, and the widths become 5 x 22 = 110 and 4 x 22 = 88.
  EXPECT_EQ(labels[0]->fontSize(), 22);
  EXPECT_EQ(labels[1]->fontSize(), 22);
  EXPECT_EQ(labels[0]->transform().rect()->size().x, 110);
  EXPECT_EQ(labels[1]->transform().rect()->size().x, 88);
}

TEST_F(GraphicTest, GraphicsThatNeverAgreeEndTheFrameWithAWarning) {
  Image* image = add<Image>(canvas);
  int built = 0;
  image->meshRebuilt.add([&] {
    ++built;
    updateCanvasesNow();  // does nothing here
    // Dirty again after each building, so this would go on forever without a limit.
    image->markVerticesDirty();
  });
  frame();
  // The frame gives up after eight rounds, with one warning for all of them.
  EXPECT_EQ(built, 8);
  EXPECT_EQ(log.take().size(), 1);
  image->meshRebuilt.clear();
  frame();
  EXPECT_THAT(log.take(), IsEmpty());
}

TEST_F(GraphicTest, ModifiersTakeTheirTurnInOrder) {
  Image* image = add<Image>(canvas);
  addModifier(image, "A");
  addModifier(image, "B")->setEnabled(false);
  auto* c = addModifier(image, "C");
  frame();
  // Materials come before meshes. B is disabled and skipped; C finds the four corners of the image
  // and the vertex that A added.
  EXPECT_THAT(record.take(), ElementsAre("A material", "C material", "A 4", "C 5"));
  // Both modifiers got the same builder.
  EXPECT_EQ(NotingModifier::builders.size(), 1);
  // The added vertices belong to no triangle, so the image is still drawn as its two.
  EXPECT_THAT(image->drawSlot().mesh().indices, ElementsAre(0, 1, 2, 2, 3, 0));

  // What masks and soft masks change reaches the graphics below, too.
  c->replacement = make<Material>();
  maskStateChanged(canvas->object());
  frame();
  // A change of masks asks for materials again but leaves the mesh alone.
  EXPECT_THAT(record.take(), ElementsAre("A material", "C material"));
  EXPECT_EQ(image->drawSlot().material(), c->replacement);
  // The replacement goes to the slot; the material of the image itself stays what it was.
  EXPECT_EQ(image->material(), Graphic::defaultMaterial());

  // One that fails doesn't keep the others from being drawn.
  addModifier(image, "broken");
  image->markMaterialDirty();
  frame();
  log.expect("no material");
  // Its mesh is still built: four corners and one vertex each from A and C make six.
  EXPECT_THAT(record.take(), testing::Contains("broken 6"));
  EXPECT_EQ(image->drawSlot().material(), c->replacement);
}

TEST_F(GraphicTest, ImagesWithoutSpriteShowTheirMaterialsTexture) {
  auto picture = make<Texture2D>(8, 8);
  auto own = make<Material>();
  own->setMainTexture(picture);
  Image *image = add<Image>(canvas), *plain = add<Image>(canvas);
  RawImage* raw = add<RawImage>(canvas);
  image->setMaterial(own);
  raw->setMaterial(own);
  // Gives the shared material a texture on purpose. An image without a material of its own must
  // still be plain white.
  Graphic::defaultMaterial()->setMainTexture(picture);
  EXPECT_EQ(image->mainTexture(), picture);
  EXPECT_EQ(raw->mainTexture(), picture);
  EXPECT_EQ(plain->mainTexture(), whiteTexture());

  auto other = make<Texture2D>(4, 4);
  image->setSprite(make<Sprite>(other, Rect{0, 0, 4, 4}));
  raw->setTexture(other);
  EXPECT_EQ(image->mainTexture(), other);
  EXPECT_EQ(raw->mainTexture(), other);
  // Goes before the sprite without replacing it, so that null brings the sprite back.
  image->setOverrideSprite(make<Sprite>(picture, Rect{0, 0, 4, 4}));
  EXPECT_EQ(image->mainTexture(), picture);
  image->setOverrideSprite(nullptr);
  EXPECT_EQ(image->mainTexture(), other);
}

TEST_F(GraphicTest, ImagesBuildTheirMeshByType) {
  Image* image = add<Image>(canvas);
  // A border of 10 on each side of a picture of 40 x 40, drawn at half the usual size.
  image->setSprite(
      make<Sprite>(make<Texture2D>(80, 40), Rect{40, 0, 40, 40}, Vec2(0.5f), 200.f, Vec4(10)));
  frame();
  EXPECT_THAT(corners(image),
              ElementsAre(Vec2(-50, -50), Vec2(-50, 50), Vec2(50, 50), Vec2(50, -50)));
  // The sprite is the right half of its texture, so its coordinates run from 0.5 to 1 across.
  EXPECT_EQ(image->drawSlot().mesh().vertices[0].uv0, Vec2(0.5f, 0));
  EXPECT_EQ(image->drawSlot().mesh().vertices[2].uv0, Vec2(1, 1));

  image->setType(ImageType::Sliced);
  frame();
  const auto& sliced = image->drawSlot().mesh().vertices;
  ASSERT_EQ(sliced.size(), 9 * 4);
  // At 200 pixels per unit the border of 10 is drawn 5 wide, so the corner piece ends at -50 + 5.
  // In the texture it ends at (40 + 10) / 80 = 0.625 and 10 / 40 = 0.25.
  EXPECT_EQ(Vec2(sliced[2].position), Vec2(-45, -45));
  EXPECT_EQ(sliced[2].uv0, Vec2(0.625f, 0.25f));

  image->setType(ImageType::Tiled);
  frame();
  // Here the whole picture repeats: 40 pixels at half size are 20 units, and five of them fill
  // 100.
  EXPECT_EQ(image->drawSlot().mesh().vertices.size(), 5 * 5 * 4);

  image->setType(ImageType::Filled);
  image->setFillMethod(FillMethod::Horizontal);
  image->setFillAmount(0.25f);
  frame();
  // A quarter of 100 ends at -50 + 25, and the texture is cut alike: 0.5 + 0.25 x 0.5 = 0.625.
  EXPECT_EQ(corners(image)[2], Vec2(-25, 50));
  EXPECT_EQ(image->drawSlot().mesh().vertices[2].uv0, Vec2(0.625f, 1));

  // From the bottom clockwise, half a turn fills the left half.
  image->setFillMethod(FillMethod::Radial360);
  image->setFillAmount(0.5f);
  frame();
  EXPECT_THAT(corners(image),
              ElementsAre(Vec2(0, 0), Vec2(0, -50), Vec2(-50, -50), Vec2(-50, 50), Vec2(0, 50)));
  image->setNativeSize();
  EXPECT_EQ(image->transform().rect()->size(), Vec2(20, 20));
}

// Behind a text of a chat they are as high as any player makes its letters.
TEST_F(GraphicTest, TiledImagesOfAnySizeHaveFewTiles) {
  Image* image = add<Image>(canvas);
  image->setSprite(make<Sprite>(make<Texture2D>(10, 10), Rect{0, 0, 10, 10}));
  image->setType(ImageType::Tiled);
  // One tile of 10 units for each place would mean a hundred million along a single side.
  for (Vec2 size : {Vec2(10, 1e9f), Vec2(1e9f, 10), Vec2(1e9f)}) {
    image->transform().rect()->setSize(size);
    frame();
    EXPECT_LT(image->drawSlot().mesh().vertices.size(), 5000 * 4);
  }
}

TEST_F(GraphicTest, ShadowsAndOutlinesLieBehind) {
  Image* image = add<Image>(canvas);
  image->setColor({1, 1, 1, 0.5f});
  auto* shadow = image->object().add<Shadow>();
  shadow->setEffectColor({1, 0, 0, 0.5f});
  shadow->setEffectDistance({3, -4});
  frame();
  const auto& vertices = image->drawSlot().mesh().vertices;
  // Six vertices for each layer, first the shadow and then the image, as what comes first is drawn
  // below.
  ASSERT_EQ(vertices.size(), 12);
  // The corner (-50, -50) moved by (3, -4).
  EXPECT_EQ(Vec2(vertices[0].position), Vec2(-47, -54));
  // The alpha of the image counts too: 0.5 x 0.5 x 255 = 63.75, rounded.
  EXPECT_EQ(vertices[0].color, (Color32{255, 0, 0, 64}));
  EXPECT_EQ(Vec2(vertices[6].position), Vec2(-50, -50));
  EXPECT_EQ(vertices[6].color, (Color32{255, 255, 255, 128}));

  destroyNow(shadow);
  image->object().add<Outline>();
  frame();
  // Four shifted copies and the image itself.
  EXPECT_EQ(image->drawSlot().mesh().vertices.size(), 5 * 6);
}

TEST_F(GraphicTest, CopiesLookLikeTheirSource) {
  Image* image = add<Image>(canvas, "", {10, 20}, {30, 40});
  image->setSprite(
      make<Sprite>(make<Texture2D>(8, 8), Rect{0, 0, 8, 8}, Vec2(0.5f), 100.f, Vec4(2)));
  image->setType(ImageType::Sliced);
  image->setColor({1, 0, 0, 1});
  image->object().add<Shadow>()->setEffectDistance({5, 5});
  Label* label = addLabel(image, "<b>ab</b> c");
  label->setAlignment(TextAnchor::LowerRight);
  SceneObject* made = copy(&image->object(), &canvas->transform());
  frame();
  for (auto [source, copied] : {std::pair<Graphic*, Graphic*>{image, made->get<Image>()},
                                {label, made->getBelow<Label>()}}) {
    // Meshes are compared in the space of their own object, so the new parent of the copy doesn't
    // matter.
    EXPECT_EQ(corners(copied), corners(source));
    EXPECT_EQ(copied->color(), source->color());
    EXPECT_EQ(copied->drawSlot().texture(), source->drawSlot().texture());
    // Copies share the default material rather than getting one of their own.
    EXPECT_EQ(copied->material(), Graphic::defaultMaterial());
  }
}

TEST_F(GraphicTest, TextsFollowTheirLettersWhenTheTextureGrows) {
  Label* label = addLabel(canvas, "a", 100);
  const int first = font->texture()->width();
  frame();
  EXPECT_EQ(font->texture()->width(), first);
  int told = 0;
  const ListenerId listener = Font::textureRebuilt.add([&](Font* changed) {
    EXPECT_EQ(changed, font);
    ++told;
  });
  // Eleven letters of 100 don't fit into a box 100 wide. Without this setting those left out might
  // not be asked of the font, and its texture might not grow.
  addLabel(canvas, "bcdefghijkl", 100)->setTruncate(false);
  frame();
  // The notice is for all fonts, and the handler refers to locals of this test.
  Font::textureRebuilt.remove(listener);
  EXPECT_EQ(told, 1);
  const auto& vertices = label->drawSlot().mesh().vertices;
  const auto width = static_cast<float>(font->texture()->width());
  EXPECT_GT(width, first);
  // The share of the texture that the letter takes has shrunk, but times the new width it is 100
  // pixels again. Old coordinates would show a wrong part of the texture.
  EXPECT_FLOAT_EQ((vertices[1].uv0.x - vertices[0].uv0.x) * width, 100);
  EXPECT_EQ(font->advance('a', 30), 30);
  // One half of a surrogate pair is no character, so there is no width for it.
  EXPECT_FALSE(font->advance(0xD83D, 30));
}

// A font of a few letters, whose widths tell it from others.
class FewLetters final : public FontFace {
 public:
  FewLetters(std::u32string letters, float width) : letters_(std::move(letters)), width_(width) {}
  FontMetrics metrics() const override { return {1, 0, 1}; }
  std::optional<float> advance(char32_t character, int) override {
    // No value means that the face lacks the letter, which lets the font ask the next one.
    return letters_.find(character) == letters_.npos ? std::nullopt : std::optional(width_);
  }
  Picture draw(char32_t, float, int) override { return {0, 0, 1, 1, Bytes{255}}; }

 private:
  std::u32string letters_;
  float width_;
};

TEST_F(GraphicTest, OtherFontsHelpOutWithLetters) {
  Font::fallbacks() = {make<Font>(std::make_unique<FewLetters>(U"bc", 2)),
                       make<Font>(std::make_unique<FewLetters>(U"cd", 3))};
  auto few = make<Font>(std::make_unique<FewLetters>(U"a", 1));
  std::vector<int> widths;
  for (char32_t letter : std::u32string_view(U"abcd"))
    widths.push_back(few->advance(letter, 1).value_or(0));
  // Both helpers have a c; the earlier in the list gives it, with its width of 2.
  EXPECT_THAT(widths, testing::ElementsAre(1, 2, 2, 3));

  // Those that none of them has are boxes; joiners, marks of direction and variations are nothing.
  Label* label = addLabel(canvas, "ae\u200D\u200F\uFE0Fd");
  label->setFont(few);
  frame();
  // Three are drawn: a from the font itself, e as a box and d from a helper.
  EXPECT_EQ(label->drawSlot().mesh().vertices.size(), 3 * 4);
  // Borrowed letters are put into the texture of the font that asked, so one label needs just one
  // texture.
  EXPECT_EQ(label->mainTexture(), few->texture());
  // Later tests would otherwise borrow letters from these fonts.
  Font::fallbacks().clear();
}

TEST_F(GraphicTest, TwoOnOneObjectAreReported) {
  Image* image = add<Image>(canvas, "both");
  image->object().add<Label>();
  log.expect("hides both (Image)");
}

TEST_F(GraphicTest, HalfASurrogatePairWaitsForTheOther) {
  // The three bytes are U+D83D, the first half of a pair. It is kept in the text but not drawn, so
  // the a alone gives four vertices.
  Label* label = addLabel(canvas, "a\xED\xA0\xBD");
  frame();
  EXPECT_EQ(label->drawSlot().mesh().vertices.size(), 4);
  EXPECT_EQ(label->text(), "a\xED\xA0\xBD");
  // Adds U+DE00, the second half. The text then holds both as the one character U+1F600, which is
  // drawn as one more letter.
  label->setText(label->text() + "\xED\xB8\x80");
  frame();
  EXPECT_EQ(label->drawSlot().mesh().vertices.size(), 8);
  EXPECT_EQ(label->text(), "a\U0001F600");
}

}  // namespace
}  // namespace engine
