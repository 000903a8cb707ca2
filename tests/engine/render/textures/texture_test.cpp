/*
 * Takes textures from picture files through decoding, shrinking, bundles and the graphics card,
 * and looks at the pool of target textures. Unusual files are put together here from PNG chunks
 * and libjpeg settings, then given to the decoder. twoRows is the picture shared by several tests;
 * its transparent green pixel shows whether a step keeps hidden colours or replaces them. Tests
 * that look at the graphics card open a Screen first.
 */
#include "engine/render/textures/texture.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <zlib.h>

#include "engine/base/files.h"
#include "engine/base/hash.h"
#include "engine/content/bundle.h"
#include "engine/content/packer.h"
#include "engine/frame/frame.h"
#include "engine/object/described_json.h"
#include "engine/render/gpu.h"
#include "engine/render/mesh.h"
#include "engine/render/textures/sprite.h"
#include "engine/render/textures/target_texture.h"
#include "support/allocations.h"
#include "support/captured_log.h"
#include "support/picture_files.h"
#include "support/screen.h"
#include "support/test_data.h"

namespace engine {
namespace {

using testing::ElementsAre;

constexpr Color kRed{1, 0, 0, 1}, kClearGreen{0, 1, 0, 0};

// Red below, transparent green above.
Ref<Texture2D> twoRows() {
  auto texture = make<Texture2D>(1, 2);
  texture->setPixels({kRed, kClearGreen});
  return texture;
}

TEST(Texture, TakesOverSizeAndFormatOfAFile) {
  // Differs from the file in size and format, so that both have to change.
  auto texture = make<Texture2D>(8, 8, PixelFormat::Alpha8);
  Bytes png = twoRows()->encodePng();
  ASSERT_TRUE(texture->decode(png));
  EXPECT_EQ(texture->height(), 2);
  EXPECT_EQ(texture->format(), PixelFormat::Argb32);
  EXPECT_THAT(texture->pixels(), ElementsAre(kRed, kClearGreen));

  Bytes jpeg = make<Texture2D>(30, 20)->encodeJpeg(80);
  ASSERT_TRUE(texture->decode(jpeg));
  EXPECT_EQ(texture->width(), 30);
  EXPECT_EQ(texture->format(), PixelFormat::Rgb24);

  // JPEG has 16 bits for each side, and 70000 doesn't fit.
  EXPECT_THROW(encodeJpeg({70000, 1, PixelFormat::Alpha8, Bytes(70000)}, 80), std::runtime_error);

  // The first chunk tells width and height, and ends with a check sum.
  Bytes huge = png;
  // PNG stores its numbers with the highest byte first.
  auto write = [&](size_t place, uint32_t number) {
    for (int i = 0; i < 4; ++i) huge[place + i] = static_cast<uint8_t>(number >> (24 - 8 * i));
  };
  // Signature, length and type take 8 + 4 + 4 bytes, so the width is at 16 and the height at 20.
  // The check sum at 29 covers type and data, 4 + 13 = 17 bytes from 12 on. It is made anew so
  // that the file is refused for its size and not for a wrong sum.
  write(16, 60000);
  write(20, 60000);
  write(29, crc32(0, &huge[12], 17));

  // Whatever is wrong with the bytes, the picture stays.
  for (const Bytes& bad :
       {Bytes(png.begin(), png.end() - 20), Bytes(jpeg.begin(), jpeg.end() - 100), huge, Bytes(),
        ByteView("GIF89a").copy()}) {
    EXPECT_FALSE(texture->decode(bad));
    EXPECT_EQ(texture->width(), 30);
  }
}

// Of 16 bits a colour, three interlaced rows, and no word about gamma.
Bytes deepPng(std::array<uint16_t, 3> lowest) {
  // A row is one filter byte and three colours of two bytes, 7 in all. Interlacing sends row 0,
  // then row 2, then row 1, so the lowest row begins at byte 7 and its colours at 8.
  Bytes rows(3 * 7);
  for (int i = 0; i < 3; ++i) {  // the second row comes last
    rows[8 + 2 * i] = static_cast<uint8_t>(lowest[i] >> 8);
    rows[9 + 2 * i] = static_cast<uint8_t>(lowest[i]);
  }
  // The header says 1 wide, 3 high, 16 bits, colour type 2, which is RGB, and interlaced.
  return pngOf(
      {{"IHDR", {0, 0, 0, 1, 0, 0, 0, 3, 16, 2, 0, 0, 1}}, {"IDAT", packed(rows)}, {"IEND", {}}});
}

// As it is printed: cyan, magenta, yellow and black.
Bytes printedJpeg(Bytes inks, J_COLOR_SPACE space, bool isAdobe) {
  return jpegOf(1, 1, inks, [=](jpeg_compress_struct& info) {
    // Must come before the next line, because jpeg_set_colorspace sets write_Adobe_marker itself.
    jpeg_set_colorspace(&info, space);
    info.write_Adobe_marker = isAdobe;
  });
}

TEST(Texture, FilesOfOtherProgramsHaveTheirColours) {
  // Orange with some black. One kind of file stores what is left white.
  const Bytes deep = deepPng({0xCC00, 0x6600, 0});
  // All of them mean 204, 102, 0. The 16 bit numbers have these as their high bytes. The inks
  // leave (255 - 128) * (255 - 51) / 255 = 102 of green, and the files with the Adobe marker store
  // 255 minus each ink. Cutting 12 bytes removes exactly the IEND chunk.
  const struct {
    const char* what;
    Bytes file;
  } files[] = {
      {"16 bits", deep},
      {"without an end", Bytes(deep.begin(), deep.end() - 12)},
      {"inks", printedJpeg({0, 128, 255, 51}, JCS_CMYK, false)},
      {"white", printedJpeg({255, 127, 0, 204}, JCS_CMYK, true)},
      {"white, as light and shades", printedJpeg({255, 127, 0, 204}, JCS_YCCK, true)},
  };
  for (auto& [what, file] : files) {
    SCOPED_TRACE(what);
    auto picture = decodePicture(file);
    ASSERT_TRUE(picture);
    // The lowest row is first in memory. JPEG loses a little, hence the 3.
    EXPECT_NEAR(picture->pixels[0], 204, 3);
    EXPECT_NEAR(picture->pixels[1], 102, 3);
    EXPECT_NEAR(picture->pixels[2], 0, 3);
  }
}

TEST(Texture, SmallerPicturesTakeNoColourFromWhatIsNotSeen) {
  // Going from 3 to 2, the first new centre lies at 0.75, a quarter of the way from the red
  // pixel's centre at 0.5 to the empty one's at 1.5. That leaves 0.75 * 255 = 191 of alpha, while
  // the hidden green must not tint the red.
  const Bytes redAroundNothing{255, 0, 0, 255, 0, 255, 0, 0, 255, 0, 0, 255};
  const Bytes fadedRed{255, 0, 0, 191, 255, 0, 0, 191};
  EXPECT_EQ(shrunk({3, 1, PixelFormat::Argb32, redAroundNothing}, 2, 1).pixels, fadedRed);
  EXPECT_EQ(shrunk({1, 3, PixelFormat::Argb32, redAroundNothing}, 1, 2).pixels, fadedRed);
}

// Each scan goes over the whole picture, and takes a few bytes.
TEST(Texture, RefusesFilesThatAreReadWithoutEnd) {
  // One scan for the base value, then 63 bands at two depths, make 1 + 2 * 63 = 127 scans, of
  // which the files below use the first 100 or 101.
  std::vector<jpeg_scan_info> scans{{1, {0}, 0, 0, 0, 0}};
  for (int bit : {5, 4}) {
    for (int band = 1; band < 64; ++band) {
      // The last two numbers are the bit reached before and the bit reached now. The first round
      // starts with 0 and 5; the second refines from 5 to 4, as a progressive file has to go one
      // bit at a time.
      scans.push_back({1, {0}, band, band, bit == 5 ? 0 : bit + 1, bit});
    }
  }
  for (int count : {100, 101}) {
    const Bytes file = jpegOf(1, 1, {0}, [&](jpeg_compress_struct& info) {
      info.scan_info = scans.data();
      info.num_scans = count;
    });
    EXPECT_EQ(decodePicture(file).has_value(), count == 100);
  }
  // Arithmetic coding is refused whatever the number of scans.
  const Bytes arithmetic =
      jpegOf(1, 1, {0}, [](jpeg_compress_struct& info) { info.arith_code = TRUE; });
  EXPECT_FALSE(decodePicture(arithmetic));
}

// What is packed can be a thousand times as long as the file.
TEST(Texture, UnpacksNoMoreOfAFileThanItsPixels) {
  // One grey pixel of 8 bits; its row is a filter byte and the value 204.
  const Bytes header{0, 0, 0, 1, 0, 0, 0, 1, 8, 0, 0, 0, 0}, pixel{0, 204};
  // Fifty such texts would unpack to 395 MB.
  Bytes text = packed(Bytes(7'900'000));
  // A zTXt chunk begins with its keyword, a zero that ends it, and the packing method 0.
  text.insert(text.begin(), {'a', 0, 0});
  std::vector<std::pair<std::string, Bytes>> chunks(50, {"zTXt", text});
  chunks.insert(chunks.begin(), {"IHDR", header});
  chunks.insert(chunks.end(), {{"IDAT", packed(pixel)}, {"IEND", {}}});
  const Bytes file = pngOf(chunks);
  // Unpacking even one of the texts would go past this limit.
  EXPECT_LT(mostBytesDuring([&] { EXPECT_TRUE(decodePicture(file)); }), 1'000'000);
}

TEST(Texture, IsOnTheGraphicsCardOnceItIsLoaded) {
  Screen screen(10, 10);
  const std::string folder = temporaryFolder();
  replaceFile(folder + "/Hero.png", twoRows()->encodePng());
  const Json list = parseJson(R"({"a": {"assets": ["Hero.png"]}})");
  auto loading =
      Bundle::open(packBundles(list, folder)["a"])->loadOverFrames("Hero.png", classOf<Sprite>());
  FrameLoop::step(0.1);
  auto* hero = cast<Sprite>(loading->object());
  ASSERT_TRUE(hero);
  // The upload has to be done when loading ends, before anything draws the sprite.
  EXPECT_TRUE(GpuTexture::memoryOf(*hero->texture));
}

TEST(Texture, ThatCanBeReadAgainIsOnTheGraphicsCardAlone) {
  Screen screen(10, 10);
  const Picture picture{1, 2, PixelFormat::Rgb24, {255, 0, 0, 0, 255, 0}};
  const Color green{0, 1, 0, 1};
  int reads = 0;
  // Makes a texture that has given up its pixels after the upload, since its source can bring them
  // back. The source refers to reads and picture, so both have to outlive the texture.
  auto shown = [&] {
    auto texture = make<Texture2D>(picture);
    texture->setSource([&] {
      ++reads;
      return picture;
    });
    texture->prepareToShow();
    return texture;
  };
  EXPECT_THAT(shown()->pixels(), ElementsAre(kRed, green));
  // Neither the upload nor making the texture asks the source; asking for the pixels does, once.
  EXPECT_EQ(reads, 1);
  // But not what it was before somebody changed it.
  for (bool isWhole : {true, false}) {
    auto texture = shown();
    // The rows are counted within bytes for the whole picture: row 1 is taken from them and turns
    // red, while their black row 0 is ignored. The texture's own row 0 has to survive as red.
    if (isWhole)
      texture->setPixels({kRed, kRed});
    else
      texture->setRows(1, 2, {0, 0, 0, 255, 0, 0});
    texture->apply();
    texture->prepareToShow();
    EXPECT_THAT(texture->pixels(), ElementsAre(kRed, kRed));
  }
}

TEST(Texture, AnswersAsTextureAndSprite) {
  std::string folder = temporaryFolder();
  replaceFile(folder + "/Hero.png", twoRows()->encodePng());
  // The second one is a part of the picture, under a name of its own.
  const char* list = R"({"a": {"assets": ["Hero.png", {"name": "Foot", "kinds": {"Sprite": {}},
      "content": {"texture": {"asset": "Hero.png"}, "rectangle": [0, 0, 1, 1],
                  "border": [1, 2, 3, 4]}}]}})";
  Bundle* bundle = Bundle::open(packBundles(parseJson(list), folder)["a"]);
  // Upper and lower case make no difference to a name.
  auto* texture = bundle->load<Texture>("hero.PNG");
  ASSERT_TRUE(texture);
  EXPECT_TRUE(cast<Texture2D>(texture));
  // What counts is the kind an asset is packed as, here Texture and Sprite, and not the class of
  // the object that comes out.
  EXPECT_FALSE(bundle->load<Texture2D>("Hero.png"));
  EXPECT_FALSE(bundle->load<Mesh>("Hero.png"));
  auto* sprite = bundle->load<Sprite>("Hero.png");
  ASSERT_TRUE(sprite);
  EXPECT_EQ(sprite->texture, texture);
  EXPECT_EQ(sprite->rectangle, Rect(0, 0, 1, 2));
  EXPECT_EQ(sprite->name(), "Hero");

  auto* foot = bundle->load<Sprite>("Foot");
  ASSERT_TRUE(foot);
  EXPECT_EQ(foot->texture, texture);
  EXPECT_EQ(foot->rectangle, Rect(0, 0, 1, 1));
  EXPECT_EQ(foot->border, Vec4(1, 2, 3, 4));

  // Stretched edges mix with transparent pixels, which take the colour beside them. A picture that
  // is only a texture keeps its own.
  EXPECT_THAT(static_cast<Texture2D*>(texture)->pixels(), ElementsAre(kRed, Color(1, 0, 0, 0)));
  const char* plain = R"({"b": {"assets": [{"name": "Hero.png", "kinds": {"Texture": {}}}]}})";
  auto* own = Bundle::open(packBundles(parseJson(plain), folder)["b"])->load<Texture>("Hero.png");
  EXPECT_THAT(cast<Texture2D>(own)->pixels(), ElementsAre(kRed, kClearGreen));
}

TEST(Texture, SizesStayWithinReason) {
  CapturedLog log;
  // Sides are held between 1 and 8192, for targets as for textures: below, -3 becomes 1.
  EXPECT_EQ(TargetPool::take(100'000'000, 1)->width(), 8192);
  log.expect("Error: a texture of 100000000 x 1 is too large: it gets 8192 x 1");
  auto texture = make<Texture2D>(-3, 1'000'000'000, PixelFormat::Alpha8);
  // Alpha8 takes one byte a pixel, so 1 x 8192 are 8192 bytes.
  EXPECT_EQ(texture->picture().pixels.size(), 8192u);
  log.expect("1 x 8192");
}

TEST(TargetPool, GivesNobodyAStrangersPicture) {
  auto texture = TargetPool::take(100, 0);
  EXPECT_EQ(texture->height(), 1);
  EXPECT_EQ(TargetPool::takenCount(), 1);
  // This reference must be empty once the texture is given back, and stay so when the pool hands
  // out the same size again. A height of 0 counts as 1, so both calls ask for 100 x 1.
  Ref<Texture> shown = texture;
  TargetPool::giveBack(texture);
  EXPECT_FALSE(shown);
  EXPECT_EQ(TargetPool::takenCount(), 0);
  auto next = TargetPool::take(100, 1);
  EXPECT_FALSE(shown);
  CapturedLog log;
  // Giving back twice just warns. The count stays at 1, for next is still taken.
  TargetPool::giveBack(texture);
  log.expect("Warning");
  EXPECT_EQ(TargetPool::takenCount(), 1);
}

}  // namespace
}  // namespace engine
