/*
 * Draws one letter with each outline shader and counts the lit pixels, which holds the reach of
 * the outline to numbers. The fixture paints the letter into a font texture and lays a quad over
 * the screen; coveredPixels gives all four corners the same further uvs, draws over black and
 * reads the screen back. The constructor opens the shaders before a test looks one up by name.
 */
#include <gtest/gtest.h>

#include "engine/render/gpu_draw.h"
#include "engine/render/material.h"
#include "support/captured_log.h"
#include "support/screen.h"
#include "support/shaders.h"

namespace engine {
namespace {

// A letter that fills the middle quarter of the font's texture, drawn 1:1 on 16 x 16 pixels.
struct OutlineShader : testing::TestWithParam<const char*> {
  Screen screen{16, 16};
  Ref<Texture2D> font = make<Texture2D>(16, 16, PixelFormat::Alpha8);
  Geometry letter;
  CapturedLog log;

  OutlineShader() {
    openShaders();
    std::vector<Color> pixels(256, {1, 1, 1, 0});
    // Rows and columns 6 to 9 get alpha 1: i = 5 sets pixel (6 + 1) * 16 + 6 + 1 = 119.
    for (int i = 0; i < 16; ++i) pixels[(6 + i / 4) * 16 + 6 + i % 4].a = 1;
    font->setPixels(pixels);
    font->filter = TextureFilter::Point;
    font->apply();
    for (Vec2 corner : {Vec2(0, 0), Vec2(0, 1), Vec2(1, 1), Vec2(1, 0)}) {
      letter.vertices.push_back({.position = Vec3(corner, 0), .uv0 = corner});
    }
    letter.indices = {0, 1, 2, 2, 3, 0};
  }

  int coveredPixels(Material* material, const FurtherUvs& uvs) {
    letter.furtherUvs.assign(4, uvs);
    letter.changed();
    View view;
    view.size = Vec2(16);
    // Corners from 0 to 1 land on -1 to 1, which is the whole screen.
    view.worldToView = transformMatrix(Vec3(-1, -1, 0), Quat(1, 0, 0, 0), Vec3(2));
    DrawItem item;
    item.geometry = &letter;
    item.indexCount = 6;
    item.material = material;
    item.texture = font;
    clearPicture(nullptr, ClearKind::Color, kBlack);
    drawItems(view, nullptr, {item});
    int covered = 0;
    for (int i = 0; i < 256; ++i) covered += screen.pixel(i % 16, i / 16).r > 128;
    return covered;
  }
};

TEST_P(OutlineShader, WidensTheLettersOfTheOutline) {
  auto material = make<Material>(Shader::find(GetParam()));
  ASSERT_TRUE(material->shader());
  const Vec4 size(1 / 16.f, 1 / 16.f, 1, 1);
  material->setVector("_FontTexelSize", size);
  material->setVector("_FontTex_PixelSize", size);
  material->setNumber("_OutlineWidth", 2);
  bool isBetter = material->has("_ScreenSizeInfo");
  EXPECT_EQ(coveredPixels(material, {}), 16);
  // Two pixels wider on each side, without the corners of that square.
  int wide = coveredPixels(material, {{0, 0}, {1.f + (isBetter ? 200 : 0), 1}, {1, 0}});
  // Two pixels more on each side turn 4 x 4 into 8 x 8 = 64, and without 2 x 2 at each corner 64 -
  // 16 = 48 are left.
  EXPECT_GT(wide, 48);
  EXPECT_LE(wide, 64);
  // What lies beyond the letter's own part belongs to its neighbours in the texture.
  EXPECT_EQ(coveredPixels(material, {{0, 0}, {0.25f + (isBetter ? 200 : 0), 1}, {1, 0}}), 0);
}

INSTANTIATE_TEST_SUITE_P(, OutlineShader,
                         testing::Values("Zolo/UI/OutlineOpt", "Zolo/UI/BetterOutlineOpt"));

}  // namespace
}  // namespace engine
