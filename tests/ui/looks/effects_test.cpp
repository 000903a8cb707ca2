// Effects on texts and pictures: their meshes and materials.
#include "effects_fixture.h"
#include "engine/canvas/image.h"
#include "engine/render/material.h"
#include "engine/render/textures/texture.h"
#include "ui/looks/material_effects.h"
#include "ui/looks/outlines.h"
#include "ui/looks/vertex_gradient_color.h"

namespace kvrn {
namespace {

// The letter passes through the gradient first and the outline second, so the outline copies a
// finished letter and puts the copy before it in the mesh, where it is drawn behind.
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
  // Vertices 0 to 5 are the outline and 6 to 11 the letter. The top left corner moves outwards by
  // the effect width of 2, left and up.
  EXPECT_EQ(vertices[0].position, vertices[6].position + Vec3(-2, 2, 0));
  EXPECT_EQ(vertices[0].color, Color32(0, 0, 255, 128));
  EXPECT_EQ(vertices[6].color, Color32(255, 0, 0, 255));
  EXPECT_EQ(uvs[0].uv3, Vec2(1, 0));
  // The width travels in the hundreds of uv2.x, so the shared material needs no value of its own
  // for each text.
  EXPECT_EQ(std::floor(uvs[0].uv2.x / 100), 2);
  EXPECT_EQ(label->material()->shader()->name(), "Zolo/UI/BetterOutlineOpt");
  // The outline's further uvs reach the shader only if the canvas passes them on, so the effect
  // switches these channels on for the canvas it draws on.
  EXPECT_EQ(label->canvas()->shaderChannels(), 7);

  // All texts share the material, also on another canvas.
  SceneObject* other = SceneObject::create("Other");
  other->add<Canvas>();
  Label* second = text("b");
  second->object().add<OutlineOpt>();
  EXPECT_EQ(second->material(), label->material());
  second->transform().setParent(&other->transform());
  EXPECT_EQ(other->get<Canvas>()->shaderChannels(), 7);
  // So does a canvas that comes later, in between.
  SceneObject* group = SceneObject::create("Group", &other->transform());
  second->transform().setParent(&group->transform());
  // The new canvas takes over a text that was there before it, and has its channels as soon as it
  // is added.
  EXPECT_EQ(group->add<Canvas>()->shaderChannels(), 7);
  Device::screenWidth = 960;
  OutlineOpt::OnCheckScreenSize();
  // The value is the width's share of 1920: 960 / 1920 = 0.5. One call serves the texts together,
  // because they share the material.
  EXPECT_EQ(label->material()->vector("_ScreenSizeInfo").x, 0.5f);
}

TEST_F(Effects, MirroredParentsLeaveTextsReadable) {
  Label* label = text("ab\ncde");
  SceneObject* panel = SceneObject::create("Panel", &window->transform());
  SceneObject* turned = SceneObject::create("Turned", &panel->transform());
  label->transform().setParent(&turned->transform());
  auto* mirror = label->object().add<QGUIMirrorEffect>();
  mirror->CanMirrorX = mirror->CanMirrorY = true;
  clock.step(0.1);
  // A copy, since the next step rebuilds the mesh that drawn refers to.
  const auto plain = drawn(label);
  turned->transform().setLocalScale({-1, -1, 1});
  // With a scale of 0 above, the scale on the screen is 0 as well and shows no sign, so the
  // mirroring has to be found in the parents' own scales.
  panel->transform().setLocalScale(Vec3(0));  // it opens by growing
  label->markVerticesDirty();
  clock.step(0.1);
  const auto& mirrored = drawn(label);
  ASSERT_EQ(mirrored.size(), plain.size());
  // On the screen the letters stand beside one another as ever, and a line lies below the other.
  // Each line is where its parent has put it: left is right.
  const size_t secondLine = 2 * 6;
  for (size_t i = 0; i < plain.size(); ++i) {
    // Letters are 10 wide in a box of 100. Turned, the left edge lies on the right, so "ab" covers
    // 30 to 50 on the screen and "cde" 20 to 50. In height the two lines of 10 move from the top
    // of the 50 to the bottom, by 30.
    const float left = i < secondLine ? 30 : 20;
    EXPECT_EQ(-mirrored[i].position.x - left, plain[i].position.x + 50) << i;
    EXPECT_EQ(-mirrored[i].position.y + 25, plain[i].position.y - 5) << i;
    // The same texture corner in the same place of the list shows that the letters themselves are
    // not flipped.
    EXPECT_EQ(mirrored[i].uv0, plain[i].uv0);
  }
}

TEST_F(Effects, PicturesStandBesideTheirMirrorImage) {
  auto* image = widget<Image>();
  auto* mirror = image->object().add<QGUIImageMirror>();
  for (auto [direction, pieces] :
       {std::pair(MirrorDir::Horizontal, 2u), std::pair(MirrorDir::Vertical, 2u),
        std::pair(MirrorDir::Quater, 4u)}) {
    mirror->_direction = direction;
    // The direction is a plain field, so the picture has to be told to build its mesh again.
    image->markVerticesDirty();
    clock.step(0.1);
    const auto& vertices = drawn(image);
    // One piece is two triangles, or 6 vertices: 12 for a pair and 24 for four.
    EXPECT_EQ(vertices.size(), pieces * 6);
    Vec2 min(1000), max(-1000);
    for (auto& vertex : vertices) {
      min = glm::min(min, Vec2(vertex.position));
      max = glm::max(max, Vec2(vertex.position));
    }
    // The pieces divide the picture's own rect of 100 by 50 between them instead of growing beyond
    // it.
    EXPECT_EQ(min, Vec2(-50, -25));
    EXPECT_EQ(max, Vec2(50, 25));
  }
  image->setType(ImageType::Filled);
  clock.step(0.1);
  // A filled picture keeps its single quad of 4 vertices and gets no mirrored pieces.
  EXPECT_EQ(drawn(image).size(), 4u);
}

// The grey keyword belongs to the shared material, so it has to stay on until the last grey widget
// lets go. What a widget has for itself is its depth: -1 while grey and 0 otherwise.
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
  // Taking grey from a widget that never had it must not move it.
  greys[0]->UnSetGrey();
  EXPECT_EQ(greys[0]->transform().rect()->anchoredPosition(), Vec2(5, 6));
  greys[0]->SetGrey();
  // A second SetGrey counts once, so the single UnSetGrey below is enough to undo both.
  greys[0]->SetGrey();
  greys[1]->SetGrey();
  greys[0]->UnSetGrey();
  EXPECT_EQ(depth(greys[0]), 0);
  EXPECT_EQ(depth(greys[1]), -1);
  EXPECT_TRUE(material->keyword("_GREY_ON"));
  greys[1]->UnSetGrey();
  EXPECT_FALSE(material->keyword("_GREY_ON"));

  // A copy is grey, too, and on its own. It may have another place.
  greys[1]->SetGrey();
  // The copy is made from a grey widget and holds the keyword in its own right, so it stays on
  // when the first one lets go.
  auto* copied = copy(&greys[1]->object(), &window->transform())->get<UseNegativeGreyOpt>();
  copied->transform().rect()->setAnchoredPosition({70, 80});
  greys[1]->UnSetGrey();
  EXPECT_TRUE(material->keyword("_GREY_ON"));
  copied->UnSetGrey();
  EXPECT_FALSE(material->keyword("_GREY_ON"));
  // Only the depth goes back. Restoring a whole remembered position would undo the move to 70, 80.
  EXPECT_EQ(copied->transform().rect()->anchoredPosition3D(), Vec3(70, 80, 0));

  // The material may be gone by then.
  greys[1]->SetGrey();
  destroyNow(material);
  // The depth still has to return when there is no material left to change.
  greys[1]->UnSetGrey();
  EXPECT_EQ(depth(greys[1]), 0);
}

// The mask works through material copies: a picture below it whose shader knows the mask is drawn
// with a copy that carries the mask's values, and its own material stays as it was.
TEST_F(Effects, SoftMasksReachWhatCanBeMasked) {
  auto* mask = widget<Image>("Mask");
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
  EXPECT_EQ(plain->materialForRendering(), plain->material());
  const Material* copy = soft->materialForRendering();
  ASSERT_NE(copy, soft->material());
  EXPECT_EQ(copy->number("_SoftMaskToggle"), 1);
  // The first two numbers are the size of the mask's widget, not of the child.
  EXPECT_EQ(copy->vector("_MaskRectSize"), Vec4(100, 50, 0, 0));
  EXPECT_EQ(soft->material()->number("_SoftMaskToggle"), 0);
  // One that a script makes below another widget gets its picture later.
  SceneObject* object = SceneObject::create("Grandchild", &plain->transform());
  // The object passes a step without a picture, so the mask has to find the picture later than the
  // object, and through a parent it doesn't mask itself.
  clock.step(0.1);
  auto* late = object->add<Image>();
  late->setMaterial(soft->material());
  clock.step(0.1);
  EXPECT_EQ(late->materialForRendering()->number("_SoftMaskToggle"), 1);
  effect->setEnabled(false);
  EXPECT_EQ(soft->materialForRendering(), soft->material());
}

}  // namespace
}  // namespace kvrn
