/*
 * Checks how an image gets a picture by address, shows it in a material of its own and lets it go
 * again, against a scripted local server. A load only begins the work: the clock has to be stepped
 * until the picture arrives, and then the callback notes shown or failed. The width of the shown
 * texture tells which picture it is, and the size of ResourceManagerAsset's reference dict tells
 * how many textures are still held.
 */
#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/render/material.h"
#include "engine/render/shader.h"
#include "engine/web/web_request.h"
#include "engine/widgets/loop_list.h"
#include "http_fixture.h"
#include "net/http/web_texture_image.h"
#include "net/http/web_texture_loader.h"
#include "net/http/web_texture_manager.h"
#include "ui/controls/key_info.h"
#include "ui/lists/rect_clip_sync.h"

namespace kvrn {
namespace {

struct WebTextureTest : HttpTest {
  WebTextureTest() {
    // /a is 3 pixels wide and /b is 4, so width() alone tells them apart.
    for (std::string path : {"/a", "/b"}) server.answer("GET", path, png(path == "/a" ? 3 : 4));
  }
  WebTextureImage* makeImage(Transform* parent = nullptr) {
    SceneObject* object = SceneObject::create("image", parent, {&classOf<Image>()});
    return object->add<WebTextureImage>();
  }
  // The name passed on here is that of the event that reports the download, which
  // FailedPicturesAreAskedForAgain compares.
  void load(WebTextureImage* image, const std::string& url, bool keep = false,
            bool toDisk = false) {
    image->LoadWebTexture(url, keep, toDisk, "client_app_picture",
                          [](bool shown) { run(shown ? "note('shown')" : "note('failed')"); });
  }
  // The width of the texture that the image shows, 0 for none.
  static int width(WebTextureImage* image) {
    Texture* texture = image->object().get<Image>()->material()->texture("_MainTex");
    return texture ? texture->width() : 0;
  }
  // Has to come back to 0 once the images are gone, except for textures that were loaded with
  // keep.
  size_t held() { return ResourceManagerAsset::Instance().GetReferenceDict().size(); }
  std::string failure(const std::string& message) {
    return "client_app_web_texture_load_failed url=" + server.address("/none") +
           " reason=WWWAssetException message=" + message + "\n";
  }
};

TEST_F(WebTextureTest, ImagesShowTheLatestPicture) {
  auto* image = makeImage();
  Material* before = image->object().get<Image>()->material();
  load(image, server.address("/a"));
  // The second load overtakes the first, whose callback stays silent; the checks up to the next
  // load would hear it otherwise.
  load(image, server.address("/b"));
  EXPECT_EQ(heard(), "shown ");
  EXPECT_EQ(width(image), 4);
  // The first one may still be on its way, and goes when it has arrived.
  EXPECT_TRUE(clock.stepUntil([&] { return held() == 1; }));
  // This address is already shown, so nothing happens, not even a callback.
  load(image, server.address("/b"));
  clock.step(0.1, 5);
  EXPECT_EQ(run("return heard"), "");

  // An empty address calls nobody back and leaves the image with its own material;
  // CleanMaterialAndImage then puts the earlier one back.
  load(image, "");
  EXPECT_NE(image->object().get<Image>()->material(), before);
  image->CleanMaterialAndImage();
  EXPECT_EQ(image->object().get<Image>()->material(), before);
  EXPECT_EQ(held(), 0u);
  EXPECT_EQ(run("return heard"), "");
}

TEST_F(WebTextureTest, PicturesComeAgainAfterASharedMaterial) {
  auto* image = makeImage();
  auto* shown = image->object().get<Image>();
  const Ref<Material> shared = make<Material>(Shader::find("UI/Default"));
  // Setting the shared material takes the picture away, so the second /a must load again although
  // it was also the last address asked for.
  for (std::string path : {"/a", "/a", "/b"}) {
    shown->setMaterial(shared);
    load(image, server.address(path));
    EXPECT_EQ(heard(), "shown ");
    EXPECT_EQ(width(image), path == "/a" ? 3 : 4);
  }
  // The picture must go into a copy; in the shared material it would appear on everything else
  // that uses it.
  EXPECT_FALSE(shared->mainTexture());
  image->CleanMaterialAndImage();
  EXPECT_EQ(shown->material(), shared);
}

TEST_F(WebTextureTest, PicturesComeThoughSomethingElseWasWantedMeanwhile) {
  auto* image = makeImage();
  // Makes a newer claim on the same object, as another loader would, so that the load before it is
  // no longer the latest.
  auto wantSomethingElse = [&] { LatestRequest(image->object(), "a sprite"); };
  load(image, server.address("/a"));
  wantSomethingElse();
  // The same address again, but the first load has lost its claim, so this one must not be skipped
  // as already under way.
  load(image, server.address("/a"));
  EXPECT_EQ(heard(), "shown ");
  EXPECT_EQ(width(image), 3);

  load(image, server.address("/b"));
  wantSomethingElse();
  // Overtaken by something else, a load reports failed, while one overtaken by another
  // LoadWebTexture stays silent.
  EXPECT_EQ(heard(), "failed ");
  load(image, server.address("/b"));
  EXPECT_EQ(heard(), "shown ");
  EXPECT_EQ(width(image), 4);

  // One that is still on its way doesn't take the place of a picture that is there.
  const LatestRequest other(image->object(), "a sprite");
  // /b is shown already, yet the call must renew the image's claim, or the sprite would replace
  // the picture when it arrives.
  load(image, server.address("/b"));
  EXPECT_FALSE(other.isLatest());
}

TEST_F(WebTextureTest, PicturesStayInTheClipOfTheirRow) {
  const Ref<Shader> shader = make<Shader>(R"(/* {"name": "Test/Clipped"} */)");
  const Ref<Material> before = make<Material>(shader.get());
  SceneObject* row = SceneObject::create("row", nullptr, {&classOf<Image>()});
  row->add<Canvas>();
  auto* clip = row->add<RectClipSync>();
  auto* image = makeImage(&row->transform());
  auto* shown = image->object().get<Image>();
  shown->setMaterial(before);
  load(image, server.address("/a"));
  heard();
  clip->SetRectClip(row);
  // Each load changes the picture inside the clip, and RefreshAlpha must reach the material that
  // is shown at that moment: for i = 2 that is /b, width 4, with a factor of 0.2.
  for (int i = 0; i < 3; ++i) {
    load(image, server.address(i % 2 ? "/a" : "/b"));
    EXPECT_EQ(heard(), "shown ");
    EXPECT_EQ(width(image), i % 2 ? 3 : 4);
    clip->RefreshAlpha(0.1f * i);
    EXPECT_EQ(shown->material()->number("_CustomAlphaFactor"), 0.1f * i);
  }
  // Neither the clip nor the four loads may have replaced the material that is remembered from
  // before the first picture.
  image->CleanMaterialAndImage();
  EXPECT_EQ(shown->material(), before);
}

TEST_F(WebTextureTest, FailedPicturesAreAskedForAgain) {
  auto* image = makeImage();
  // Requests for this path get these answers in turn: an error, twice a text that is no picture,
  // and at last a picture of width 5.
  server.answer("GET", "/none", Answer{404, "", {}});
  server.answer("GET", "/none", "please log in");
  server.answer("GET", "/none", "please log in");
  server.answer("GET", "/none", png(5));
  const std::vector<std::string> keys{"url", "success", "reason", "message"};
  const std::string event = "client_app_picture url=" + server.address("/none") + " success=";
  const std::string url = server.address("/none");

  load(image, url, false, true);
  EXPECT_EQ(heard(), "failed ");
  EXPECT_EQ(events(keys),
            event + "False reason=HTTP status 404\n" +
                failure("fail to locate disk cache: " + url + " error: HTTP status 404"));
  // The download succeeds and its event says True, but the text can't be decoded, so a second
  // event tells of the failure.
  load(image, url, false, true);
  EXPECT_EQ(heard(), "failed ");
  EXPECT_EQ(events(keys), event + "True\n" + failure("local texture == null: " + url));
  // A file that can't be shown must not stay, or the next load would find it on the disk and fail
  // again without asking the server.
  EXPECT_FALSE(
      fileExists(AssetWebRequestDiskCacheTextureLoader::Instance()->GetLocalFilePath(url)));
  load(image, url);
  EXPECT_EQ(heard(), "failed ");
  EXPECT_EQ(events(keys), event + "True\n" + failure("texture2D == null"));
  EXPECT_EQ(held(), 0u);

  load(image, url, false, true);
  EXPECT_EQ(heard(), "shown ");
  EXPECT_EQ(width(image), 5);
  events(keys);
  image->CleanMaterialAndImage();
  // Forgets the requests so far. The next load must be served from the file, so it causes neither
  // a request nor an event.
  server.take();
  load(image, url, false, true);
  EXPECT_EQ(heard(), "shown ");
  EXPECT_TRUE(server.take().empty());
  EXPECT_EQ(events(keys), "");
}

// The file's name is a hash of 32 bits: anybody finds an address with that of another player's.
TEST_F(WebTextureTest, NobodyDecidesHowAnotherLooks) {
  auto& files = *AssetWebRequestDiskCacheTextureLoader::Instance();
  std::map<std::string, std::string> known;
  std::string urls[2];
  const std::string letters = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz";
  // Tries /0-0, /0-1 and so on, with /1-0 at i = 62, until two addresses share a file name. After
  // 62 x 62 = 3,844 addresses at() throws, so the search can't run on for ever.
  for (size_t i = 0; urls[0].empty(); ++i) {
    const std::string url =
        server.address({'/', letters.at(i / letters.size()), '-', letters[i % letters.size()]});
    const auto [other, isNew] = known.emplace(files.GetLocalFilePath(url), url);
    if (!isNew) urls[0] = other->second, urls[1] = url;
  }
  server.answerOthers([&](auto& request) {
    return Answer{200, png(server.address(request.path) == urls[0] ? 6 : 7), {}};
  });
  auto* image = makeImage();
  // The first 0 is fetched. Then 1 finds the file of 0 under its own name and must fetch instead,
  // which replaces the file, so the next 0 is fetched again. The last 0 comes from its own file,
  // and as each round first empties the server's list, the check after the loop sees that round
  // alone.
  for (int i : {0, 1, 0, 0}) {
    server.take();
    // Without this the last 0 would be the address that is already shown, and its load would do
    // nothing.
    load(image, "");
    load(image, urls[i], false, true);
    EXPECT_EQ(heard(), "shown ");
    EXPECT_EQ(width(image), i ? 7 : 6);
  }
  EXPECT_TRUE(server.take().empty());
  // What the scripts have put there is shown, too.
  files.SaveSafeByteToDisk(files.GetLocalFilePath("own"), ByteView(png(8)).copy());
  // There is nothing to fetch under this name, so the picture can only come from the file.
  load(image, "own", false, true);
  EXPECT_EQ(heard(), "shown ");
  EXPECT_EQ(width(image), 8);
}

TEST_F(WebTextureTest, PicturesOfStrangersHaveLimits) {
  replaceFile(folders.temporaryCache + "/photo", png(9));
  const std::string outside = temporaryFolder() + "/secret";
  replaceFile(outside, png(9));
  Picture large{4000, 4001};
  // These are 16,004,000 pixels of four zero bytes each, which pack into a small file: it is the
  // size of the picture that has to be noticed.
  large.pixels.resize(4 * 4000 * 4001);
  server.answer("GET", "/large", std::string(ByteView(encodePng(large)).text()));
  // Sends on for as long as somebody listens.
  const size_t enough = WebRequest::largestPicture + 1;
  server.answer("GET", "/endless",
                {200, std::string(enough, 'x'), {{"Content-Length", "99999999"}}, true, enough});
  const std::pair<std::string, std::string> cases[] = {
      {"file://" + folders.temporaryCache + "/photo", "shown "},
      {"file://" + outside, "failed "},
      {outside, "failed "},
      {server.address("/large"), "failed "},
      {server.address("/endless"), "failed "}};
  for (auto& [url, result] : cases) {
    // Loading straight into memory and loading by way of a file must keep the same limits.
    for (bool toDisk : {false, true}) {
      auto* image = makeImage();
      load(image, url, false, toDisk);
      EXPECT_EQ(heard(), result) << url;
      image->CleanMaterialAndImage();
    }
  }
}

// But no smaller than a screen, which one of them may fill.
TEST_F(WebTextureTest, PicturesThatNoScreenShowsWholeAreMadeSmaller) {
  Picture photo{3000, 1500, PixelFormat::Argb32, Bytes(4 * 3000 * 1500, 255)};
  server.answer("GET", "/photo", std::string(ByteView(encodePng(photo)).text()));
  auto* image = makeImage();
  load(image, server.address("/photo"));
  EXPECT_EQ(heard(), "shown ");
  // At the same shape this is 2896 x 1448 = 4,193,408 pixels, just below 2048 x 2048 = 4,194,304;
  // the photo has 4,500,000.
  EXPECT_EQ(width(image), 2896);
}

TEST_F(WebTextureTest, SmallPicturesDontWaitBehindLargeOnes) {
  const std::string photo(
      ByteView(encodePng({2100, 2100, PixelFormat::Argb32, Bytes(4 * 2100 * 2100)})).text());
  std::vector<WebTextureImage*> photos;
  for (int i = 0; i < 8; ++i) {
    const std::string path = "/photo" + std::to_string(i);
    server.answer("GET", path, photo);
    load(photos.emplace_back(makeImage()), server.address(path));
  }
  // width serves as the condition itself: 0 means that nothing is shown yet.
  auto shown = [&] { return std::ranges::count_if(photos, width); };
  // From here on the loading of the photos is well under way, so the small picture is asked for
  // behind those that remain.
  ASSERT_TRUE(clock.stepUntil([&] { return shown() > 0; }));
  auto* image = makeImage();
  load(image, server.address("/a"));
  EXPECT_TRUE(clock.stepUntil([&] { return width(image) > 0; }));
  // At least four of the eight photos must still be missing, which shows that the small picture
  // went past them.
  EXPECT_LT(shown(), 5);
  // The photos have to go on afterwards as well.
  EXPECT_TRUE(clock.stepUntil([&] { return shown() > 2; }));
}

TEST_F(WebTextureTest, TexturesGoWithTheirImages) {
  auto* list = SceneObject::create("list")->add<LoopList>();
  auto* hidden = SceneObject::create("hidden");
  hidden->setActive(false);
  // The ways in which an image can go. A row that is put away is only switched off, so its texture
  // must be let go without the object being destroyed.
  struct Case {
    std::string name;
    Transform* parent;
    std::function<void(SceneObject*)> end;
  } cases[] = {
      {"destroyed", nullptr, destroyNow},
      {"destroyed, never active", &hidden->transform(), destroyNow},
      {"a row put away", &list->transform(), [](SceneObject* row) { row->setActive(false); }},
  };
  for (auto& c : cases) {
    auto* image = makeImage(c.parent);
    load(image, server.address("/a"));
    EXPECT_EQ(heard(), "shown ");
    c.end(&image->object());
    clock.step(0.1);
    EXPECT_EQ(held(), 0u) << c.name;

    // This time the image goes while its picture is on the way. The texture must be dropped on
    // arrival and the callback must stay silent.
    image = makeImage(c.parent);
    load(image, server.address("/a"));
    c.end(&image->object());
    EXPECT_TRUE(clock.stepUntil([&] { return held() == 0; })) << c.name;
    EXPECT_EQ(run("return heard"), "") << c.name;
  }
}

TEST_F(WebTextureTest, TheHandlerMayEndTheImage) {
  // What a callback may do to the image that is just calling it: destroy its object, destroy the
  // component, clean it or begin another load.
  const std::function<void(WebTextureImage*)> deeds[] = {
      [](WebTextureImage* image) { destroyNow(&image->object()); },
      [](WebTextureImage* image) { destroy(image); },
      [](WebTextureImage* image) { image->CleanMaterialAndImage(); },
      [&](WebTextureImage* image) { load(image, server.address("/b")); },
  };
  // /none has no answer here, so each deed is also tried from the callback of a load that failed.
  for (std::string path : {"/a", "/none"}) {
    for (auto& deed : deeds) {
      auto* image = makeImage();
      bool done = false;
      image->LoadWebTexture(server.address(path), true, false, "", [&](bool) {
        done = true;
        deed(image);
      });
      EXPECT_TRUE(clock.stepUntil([&] { return done; }));
      // Nothing is compared here. The extra steps run what is left to do after the callback, when
      // the image may no longer exist.
      clock.step(0.1, 3);
    }
  }
}

TEST_F(WebTextureTest, TheLastTwentyStay) {
  auto* image = makeImage();
  for (int i = 0; i < 21; ++i) {
    server.answer("GET", "/" + std::to_string(i), png(2));
    load(image, server.address("/" + std::to_string(i)), true);
    EXPECT_EQ(heard(), "shown ");
  }
  // Lets go of the image's own texture, so what is still held is what keep has saved: 20 of the
  // 21, with /0, the oldest, pushed out.
  image->CleanMaterialAndImage();
  EXPECT_EQ(held(), 20u);
  EXPECT_FALSE(ResourceManagerAsset::Instance().GetReferenceDict().count(server.address("/0")));
  WebTextureLRU::Instance()->ClearCache();
  EXPECT_EQ(held(), 0u);
}

TEST_F(WebTextureTest, LargeOnesStayWhileTheyFit) {
  const Picture photo{2048, 2048, PixelFormat::Alpha8, Bytes(2048 * 2048, 255)};
  const std::string file(ByteView(encodePng(photo)).text());
  auto* image = makeImage();
  for (int i = 0; i < 6; ++i) {
    server.answer("GET", "/" + std::to_string(i), file);
    load(image, server.address("/" + std::to_string(i)), true);
    EXPECT_EQ(heard(), "shown ");
  }
  image->CleanMaterialAndImage();
  // Six would fit the limit of twenty, but size counts as well: four of these 2048 x 2048 textures
  // stay, the latest among them.
  EXPECT_EQ(held(), 4u);
  EXPECT_TRUE(ResourceManagerAsset::Instance().GetReferenceDict().count(server.address("/5")));
}

TEST_F(WebTextureTest, TheFilesCanBeTrimmed) {
  auto& files = *AssetWebRequestDiskCacheTextureLoader::Instance();
  // Called before this test has saved a file, so trimming has to cope with having nothing of it to
  // remove.
  files.TryCleanWebTexturesCache(600);
  for (int size : {300, 400, 500}) {
    files.SaveSafeByteToDisk(files.GetLocalFilePath(std::to_string(size)), Bytes(size));
  }
  const std::string folder = folders.temporaryCache + "/cache_other_texture";
  const std::string first = listFiles(folder).at(0);
  // Any two of the files exceed 600 bytes, the smallest pair being 300 + 400 = 700, so just one
  // can stay. It is the one listed first, whatever its size.
  run("AssetWebRequestDiskCacheTextureLoader.Instance:TryCleanWebTexturesCache(600)");
  EXPECT_EQ(listFiles(folder), std::vector<std::string>{first});
}

}  // namespace
}  // namespace kvrn
