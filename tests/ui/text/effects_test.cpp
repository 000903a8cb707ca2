// Effects on texts and pictures: meshes, materials, colours, and letters that come one by one.
#include <gmock/gmock.h>

#include "engine/canvas/canvas.h"
#include "engine/canvas/fade_group.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/device/device.h"
#include "engine/render/material.h"
#include "engine/render/texture.h"
#include "engine/widgets/control.h"
#include "support/captured_log.h"
#include "support/fonts.h"
#include "support/shaders.h"
#include "support/test_clock.h"
#include "ui/text/font_disable_manager.h"
#include "ui/text/letterfall.h"
#include "ui/text/material_effects.h"
#include "ui/text/outlines.h"
#include "ui/text/text_animations.h"
#include "ui/text/vertex_gradient_color.h"

namespace kvrn {
namespace {

using testing::ElementsAre;

// Device is shared by the whole program and one test changes the screen's width, so the size is
// set anew for each test. The shaders are opened before the canvas is added.
struct Effects : testing::Test {
  TestClock clock;
  CapturedLog log;
  SceneObject* window = SceneObject::create("Window");
  Ref<Font> font = makeFixedFont();

  Effects() {
    Device::screenWidth = 1920;
    Device::screenHeight = 1080;
    openShaders();
    window->add<Canvas>();
  }
  // Puts a component of the wanted kind on a new object below the window's canvas. The rectangle
  // comes first, so that the component finds its size.
  template <class T>
  T* widget(const std::string& name = "Widget", Vec2 size = {100, 50}) {
    SceneObject* object = SceneObject::create(name, &window->transform());
    object->transform().makeRect().setSize(size);
    return object->add<T>();
  }
  // A fixed font and size keep the letters, and so the number of vertices, the same from run to
  // run.
  Label* text(const std::string& content) {
    auto* label = widget<Label>();
    label->setFont(font);
    label->setFontSize(10);
    label->setText(content);
    return label;
  }
  // This is a reference to the mesh itself, so it is good for what was drawn last. Take a copy to
  // compare two drawings.
  static const std::vector<Vertex>& drawn(const Graphic* graphic) {
    return graphic->drawSlot().mesh().vertices;
  }
};

TEST_F(Effects, OutlinesGrowEachLetterBehindIt) {
  Label* label = text("a");
  auto* outline = label->object().add<OutlineOpt>();
  // The gradient comes later on the object, and before the outline all the same.
  label->object().add<VertexGradientColor>()->setColorTopLeft(Color(1, 0, 0, 1));
  outline->setEffectColor(Color(0, 0, 1, 0.5f));
  outline->setEffectWidth(2);
  clock.step(0.1);
  const auto& vertices = drawn(label);
  ASSERT_EQ(vertices.size(), 12u);  // two triangles behind, two in front
  const auto& uvs = label->drawSlot().mesh().furtherUvs;
  // Vertices 0 to 5 are the outline and 6 to 11 the letter. The upper left corner moves out by the
  // width of 2 on both axes.
  EXPECT_EQ(vertices[0].position, vertices[6].position + Vec3(-2, 2, 0));
  // An alpha of 0.5 is 127.5 of 255 and is rounded up. The blue is not mixed with the gradient,
  // which colours the letter alone.
  EXPECT_EQ(vertices[0].color, Color32(0, 0, 255, 128));
  EXPECT_EQ(vertices[6].color, Color32(255, 0, 0, 255));
  EXPECT_EQ(uvs[0].uv3, Vec2(1, 0));
  // The width travels in the hundreds of uv2.x, together with a smaller value: anything from 200
  // to below 300 means 2.
  EXPECT_EQ(std::floor(uvs[0].uv2.x / 100), 2);
  EXPECT_EQ(label->material()->shader()->name(), "Zolo/UI/BetterOutlineOpt");
  // 7 is made of three flags, 1 + 2 + 4. The component must set them on the canvas, as the new
  // canvas below has none of its own yet.
  EXPECT_EQ(label->canvas()->shaderChannels(), 7);

  // All texts share the material, also on another canvas.
  SceneObject* other = SceneObject::create("Other");
  other->add<Canvas>();
  Label* second = text("b");
  second->object().add<OutlineOpt>();
  EXPECT_EQ(second->material(), label->material());
  // No frame passes here: moving the text has to prepare the new canvas at once.
  second->transform().setParent(&other->transform());
  EXPECT_EQ(other->get<Canvas>()->shaderChannels(), 7);
  Device::screenWidth = 960;
  OutlineOpt::OnCheckScreenSize();
  // 960 is half of the 1920 set in the fixture. One static call updates the material for all
  // texts, as they share it.
  EXPECT_EQ(label->material()->vector("_ScreenSizeInfo").x, 0.5f);
}

TEST_F(Effects, MirroredParentsLeaveTextsReadable) {
  Label* label = text("a");
  SceneObject* turned = SceneObject::create("Turned", &window->transform());
  label->transform().setParent(&turned->transform());
  label->object().add<QGUIMirrorEffect>()->CanMirrorX = true;
  clock.step(0.1);
  // This has to be a copy. A reference would show the second drawing as well, and the positions
  // would be compared with themselves.
  const auto plain = drawn(label);
  turned->transform().setLocalScale({-1, 1, 1});
  // Asks for a new mesh, so the test doesn't depend on a parent's scale causing one.
  label->markVerticesDirty();
  clock.step(0.1);
  const auto& mirrored = drawn(label);
  ASSERT_EQ(mirrored.size(), plain.size());
  for (size_t i = 0; i < plain.size(); ++i) {
    // The corners stay and the picture coordinates change sides from left to right. Under a parent
    // turned by -1 the letter then reads the right way round.
    EXPECT_EQ(mirrored[i].position, plain[i].position);
    EXPECT_EQ(mirrored[i].uv0.y, plain[i].uv0.y);
    EXPECT_NE(mirrored[i].uv0.x, plain[i].uv0.x);
  }
}

TEST_F(Effects, PicturesStandBesideTheirMirrorImage) {
  auto* image = widget<Image>();
  auto* mirror = image->object().add<QGUIImageMirror>();
  for (auto [direction, pieces] :
       {std::pair(MirrorDir::Horizontal, 2u), std::pair(MirrorDir::Vertical, 2u),
        std::pair(MirrorDir::Quater, 4u)}) {
    mirror->_direction = direction;
    image->markVerticesDirty();
    clock.step(0.1);
    const auto& vertices = drawn(image);
    // A piece is two triangles, or 6 vertices: 12 for two halves and 24 for four quarters.
    EXPECT_EQ(vertices.size(), pieces * 6);
    // The limits start far outside the widget, on the wrong side, so that the first vertex
    // replaces them.
    Vec2 min(1000), max(-1000);
    for (auto& vertex : vertices) {
      min = glm::min(min, Vec2(vertex.position));
      max = glm::max(max, Vec2(vertex.position));
    }
    // The pieces share the widget's own 100 by 50 around its centre. The mirror image takes its
    // room from the picture and does not stick out.
    EXPECT_EQ(min, Vec2(-50, -25));
    EXPECT_EQ(max, Vec2(50, 25));
  }
  image->setType(ImageType::Filled);
  clock.step(0.1);
  // Filled pictures are left alone. The mirror is still set to four pieces, which would have made
  // many more vertices.
  EXPECT_EQ(drawn(image).size(), 4u);
}

TEST_F(Effects, WidgetsWithOneMaterialAreGreyOnTheirOwn) {
  const auto material = make<Material>(Shader::find("Unlit/Q88 Transparent Colored New"));
  UseNegativeGreyOpt* greys[2];
  for (auto& grey : greys) {
    auto* image = widget<Image>();
    image->setMaterial(material);
    image->transform().rect()->setAnchoredPosition({5, 6});
    grey = image->object().add<UseNegativeGreyOpt>();
  }
  auto depth = [](UseNegativeGreyOpt* grey) { return grey->transform().localPosition().z; };
  // Taking back a grey that was never set must leave the place as it is.
  greys[0]->UnSetGrey();
  EXPECT_EQ(greys[0]->transform().rect()->anchoredPosition(), Vec2(5, 6));
  greys[0]->SetGrey();
  // Asking twice counts once. Otherwise the one UnSetGrey below would not be enough, and the
  // keyword would stay on at the end.
  greys[0]->SetGrey();
  greys[1]->SetGrey();
  greys[0]->UnSetGrey();
  EXPECT_EQ(depth(greys[0]), 0);
  // A grey widget is marked by a depth of -1, since the material is common to both. The keyword on
  // the material stays as long as one of them is grey.
  EXPECT_EQ(depth(greys[1]), -1);
  EXPECT_TRUE(material->keyword("_GREY_ON"));
  greys[1]->UnSetGrey();
  EXPECT_FALSE(material->keyword("_GREY_ON"));

  // A copy is grey, too, and on its own. It may have another place.
  greys[1]->SetGrey();
  // The copy is made while its model is grey, so it begins at depth -1 and has to count as a user
  // of the keyword by itself.
  auto* copied = copy(&greys[1]->object(), &window->transform())->get<UseNegativeGreyOpt>();
  copied->transform().rect()->setAnchoredPosition({70, 80});
  greys[1]->UnSetGrey();
  EXPECT_TRUE(material->keyword("_GREY_ON"));
  copied->UnSetGrey();
  EXPECT_FALSE(material->keyword("_GREY_ON"));
  // Just the depth is put back. Returning to a place remembered from before would move the copy to
  // (5, 6).
  EXPECT_EQ(copied->transform().rect()->anchoredPosition3D(), Vec3(70, 80, 0));

  // The material may be gone by then.
  greys[1]->SetGrey();
  destroyNow(material);
  greys[1]->UnSetGrey();
  // Without its material the widget still has to come back to its own depth.
  EXPECT_EQ(depth(greys[1]), 0);
}

TEST_F(Effects, SoftMasksReachWhatCanBeMasked) {
  auto* mask = widget<Image>("Mask");
  // The children are made before the effect is added, so the effect has to find those already
  // there.
  auto below = [&](const char* shader) {
    SceneObject* object = SceneObject::create("Child", &mask->transform());
    auto* image = object->add<Image>();
    image->setMaterial(make<Material>(Shader::find(shader)));
    return image;
  };
  Image* soft = below("UI/Default(SoftMask)");
  Image* plain = below("UI/Default");
  auto* effect = mask->object().add<UseSoftMaskOpt>();
  clock.step(0.1, 2);
  // This shader has no part in soft masks, so the picture keeps its own material.
  EXPECT_EQ(plain->materialForRendering(), plain->material());
  const Material* copy = soft->materialForRendering();
  // The values go to a copy for rendering. The original may be used elsewhere, and its toggle
  // stays 0.
  ASSERT_NE(copy, soft->material());
  EXPECT_EQ(copy->number("_SoftMaskToggle"), 1);
  // The size is that of the mask, the 100 by 50 that widget() gives, and not of the child.
  EXPECT_EQ(copy->vector("_MaskRectSize"), Vec4(100, 50, 0, 0));
  EXPECT_EQ(soft->material()->number("_SoftMaskToggle"), 0);
  effect->setEnabled(false);
  // Switching the effect off takes the copy away at once, without a frame in between.
  EXPECT_EQ(soft->materialForRendering(), soft->material());
}

TEST_F(Effects, DisabledTextsGetTheirColorsBack) {
  Label* label = text("a");
  SceneObject* go = &label->object();
  label->setColor(Color(1, 0, 0, 1));
  go->add<ThickOutlineOpt>()->setEffectColor(Color(0, 1, 0, 1));
  Shadow* shadows[] = {go->add<Shadow>(), go->add<OutlineOptShadow>()};
  shadows[0]->setEffectColor(Color(0, 0, 1, 1));
  shadows[1]->setEffectColor(Color(0, 0, 0.5f, 1));
  auto* button = go->add<Button>();
  button->setInteractable(false);
  FontDisableManager::UpdateTextState(7, button);
  // The second call finds the colours already changed. It must not save these as the ones to
  // return to.
  FontDisableManager::UpdateTextState(7, button);
  EXPECT_EQ(label->color(), FontDisableManager::FONT_DISABLE_COLOR);
  EXPECT_EQ(shadows[1]->effectColor(), FontDisableManager::SHADOW_DISABLE_COLOR);
  button->setInteractable(true);
  FontDisableManager::UpdateTextState(7, button);
  // The object has no plain outline, hence the null. The shadow named here is the first one, and
  // the last line checks the other.
  EXPECT_EQ(FontDisableManager::GenFontTextAttr(go)->toText(),
            "TextColor: (1,0,0), OutlineColor: (null), ShadowColor: (0,0,1), "
            "NewOutlineColor: (0,1,0)");
  EXPECT_EQ(shadows[1]->effectColor(), Color(0, 0, 0.5f, 1));
}

TEST_F(Effects, ShadowsFadeWithTheWindow) {
  Label* label = text("a");
  auto* shadow = label->object().add<Shadow>();
  shadow->setEffectColor(Color(0, 0, 0, 0.8f));
  auto* helper = label->object().add<QGUIAnimatorHelper4Text>();
  helper->ParentCanvasGroup = window->add<FadeGroup>();
  helper->ParentCanvasGroup->setAlpha(0.75f);
  clock.step(0.1);
  // At a group alpha of 0.75 the shadow is down to half of its own, 0.8 * 0.5 = 0.4. It fades
  // sooner than the window does.
  EXPECT_FLOAT_EQ(shadow->effectColor().a, 0.4f);
  helper->ParentCanvasGroup->setAlpha(1);
  clock.step(0.1);
  // The full value is worked out from the remembered 0.8. Starting from the faded colour would
  // leave it at 0.4.
  EXPECT_FLOAT_EQ(shadow->effectColor().a, 0.8f);
}

TEST_F(Effects, LettersFallOneByOne) {
  Label* label = text("old");
  auto* typer = label->object().add<Letterfall>();
  // Records the printed letters in order and a dot for each completion, so one string shows what
  // was reported and when.
  std::string heard;
  typer->characterPrinted->add([&](const std::string& letter) { heard += letter; });
  typer->printCompleted->add([&] { heard += "."; });
  auto after = [&](float seconds) {
    clock.step(seconds);
    return label->text();
  };
  typer->TypeTextWithPre("> ", "a,<b>b</b>", false, 0.1f);
  // The text put before is there at once, together with the first letter, before any time has
  // passed.
  EXPECT_EQ(label->text(), "> a");
  // The tags open and close in the same step, still empty. The markup is whole at every moment,
  // and letters are put in between.
  EXPECT_EQ(after(0.11f), "> a,<b></b>");
  // After a comma there is a longer pause than the 0.1 seconds between letters: half a second is
  // not enough, 0.81 is.
  EXPECT_EQ(after(0.5f), "> a,<b></b>");
  EXPECT_EQ(after(0.31f), "> a,<b>b</b>");
  // The last letter is out, but the end is reported one step later. Until then the text can be
  // skipped.
  EXPECT_TRUE(typer->IsSkippable());
  after(0.1f);
  EXPECT_FALSE(typer->IsSkippable());
  // Neither the text before nor the tags are reported as letters.
  EXPECT_EQ(heard, "a,b.");

  // A new text doesn't wait for the pause of the one before.
  typer->TypeText("a,b", false, 0.1f);
  after(0.11f);
  // The comma has just begun its pause. The new text must drop it, or "y" would not be there after
  // 0.11 seconds.
  typer->TypeText("xyz", false, 0.1f);
  EXPECT_EQ(after(0.11f), "xy");

  // Three dots, again and again, until it is skipped.
  typer->TypeText("...", true, 0.5f);
  std::vector<size_t> dots;
  for (int i = 0; i < 5; ++i) {
    // The length is read before the step, so the first number belongs to the moment of the call.
    dots.push_back(label->text().size());
    after(0.5f);
  }
  EXPECT_THAT(dots, ElementsAre(1, 2, 3, 1, 2));
  typer->Skip();
  // Skipping shows the whole text and ends the repetition, as two more seconds change nothing.
  EXPECT_EQ(after(2), "...");

  // A listener may begin another text.
  heard.clear();
  typer->printCompleted->add([&] {
    // The limit ends the chain: heard is "." and then ".x." when a text is begun again, and
    // ".x.x." has five characters. The listener from above is still attached and writes the dots.
    if (heard.size() < 4) typer->TypeText("x", false, 0.1f);
  });
  // An empty text has no letters to print, but it must report its end all the same, which starts
  // the chain.
  typer->TypeText("", false, 0);
  after(1);
  EXPECT_EQ(heard, ".x.x.");
}

}  // namespace
}  // namespace kvrn
