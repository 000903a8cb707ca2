/*
 * Runs downloads against the scripted server and checks what the caller gets, what stays on disk
 * and what the server was asked for. The picture tests go through the cache, which keeps a body
 * with its ETag and sends the tag along the next time, so that a 304 can be served from the file.
 * A picture is shown before it is written, so a test waits for the tag before it relies on it. The
 * last test lets RangeDownloadHandler go on with files that were left half done.
 */
#include "engine/frame/routine.h"
#include "http_fixture.h"
#include "net/http/cacheable_download_handler.h"
#include "net/http/http_helper.h"
#include "net/http/range_download_handler.h"

namespace kvrn {
namespace {

struct DownloadTest : HttpTest {
  // The width of the picture, 0 for none, and what the request asked for.
  std::string picture() {
    // -1 means that nothing has arrived yet, so the wait also ends when there is no picture, which
    // gives 0.
    int width = -1;
    runRoutine(HTTPHelper::LoadTextureFromURLCache(
        server.address("/a"),
        [&](const Ref<Texture2D>& texture) { width = texture ? texture->width() : 0; }));
    EXPECT_TRUE(clock.stepUntil([&] { return width >= 0; }));
    // A missing header reads as empty text, so "3 " is a picture of width 3 that was asked for
    // without a tag.
    return std::to_string(width) + " " + server.take().at(0).headers["if-none-match"];
  }
  // Pictures are shown before they are written.
  bool isKept(const std::string& tag) {
    return clock.stepUntil(
        [&] { return CacheableDownloadHandler::GetCacheEtag(server.address("/a")) == tag; });
  }
  size_t files(const std::string& folder) {
    return listFiles(folders.temporaryCache + folder).size();
  }
};

TEST_F(DownloadTest, UnchangedPicturesAreKept) {
  // Each picture() below uses up one answer, in this order. The 304 brings no body, so the widths
  // 3 and 5 after it come from the file. The 500 gives no picture although one is kept.
  server.answer("GET", "/a", Answer{200, png(3), {{"ETag", "\"one\""}}});
  server.answer("GET", "/a", Answer{304, "", {}});
  server.answer("GET", "/a", Answer{200, png(5), {{"ETag", "\"two\""}}});
  server.answer("GET", "/a", Answer{304, "", {}});
  server.answer("GET", "/a", Answer{500, "broken", {}});
  EXPECT_EQ(picture(), "3 ");
  EXPECT_TRUE(isKept("\"one\""));
  EXPECT_EQ(picture(), "3 \"one\"");
  EXPECT_EQ(picture(), "5 \"one\"");
  EXPECT_TRUE(isKept("\"two\""));
  EXPECT_EQ(picture(), "5 \"two\"");
  EXPECT_EQ(picture(), "0 \"two\"");
  log.expect("HTTP status 500");
}

TEST_F(DownloadTest, OnlyTaggedPicturesAreKept) {
  server.answer("GET", "/a", Answer{200, png(3), {}});
  server.answer("GET", "/a", Answer{200, "please log in", {{"ETag", "\"hotel\""}}});
  server.answer("GET", "/a", Answer{200, png(4), {}});
  EXPECT_EQ(picture(), "3 ");
  EXPECT_EQ(files("/WebCache"), 0u);
  // The login page has status 200 and a tag but is no picture: what is shown has width 1. The
  // blank tag of the next request proves that "hotel" was not kept.
  EXPECT_EQ(picture(), "1 ");
  log.expect("no picture");
  EXPECT_EQ(picture(), "4 ");
}

// A stop between the two files must not leave the new tag with the old body.
TEST_F(DownloadTest, TheTagIsWrittenLast) {
  const std::string url = "http://a/";
  CacheableDownloadHandler::SaveCache(url, "old", {1});
  const std::string body = CacheableDownloadHandler::GetCachePath(url) + "_d";
  // A folder in the place of the body makes writing it fail. If the tag went first, "new" would
  // already stand beside it.
  deleteFile(body);
  makeFolder(body);
  CacheableDownloadHandler::SaveCache(url, "new", {2});
  log.take();
  EXPECT_EQ(readText(CacheableDownloadHandler::GetCachePath(url) + "_e"), "old");
}

TEST_F(DownloadTest, HandlersTellEarlyReads) {
  server.answer("GET", "/a", "text");
  auto request = make<WebRequest>("GET", server.address("/a"));
  auto kept = make<CacheableDownloadHandler>(request);
  auto chunks = make<RangeDownloadHandler>(request, 4);
  EXPECT_THROW(kept->getData(), std::logic_error);
  EXPECT_THROW(request->bytes(), std::logic_error);
  EXPECT_THROW(make<RangeDownloadHandler>(nullptr, 4), MissingObject);
}

TEST_F(DownloadTest, BrokenDownloadsGoOn) {
  const Answer part{206, "def", {{"Content-Range", "bytes 3-5/6"}, {"Accept-Ranges", "bytes"}}};
  // The file holds "kept" before the request; "range" is what the server must be asked for and
  // "file" what is there afterwards. With "abc" of 6 bytes the request is "bytes=3-", and "def" is
  // appended. A 200 starts again from nothing. With "ab" the part from 3 on would leave a hole, so
  // the download fails and the file is emptied. A 416 or 500 leaves it as it was.
  struct Case {
    std::string name, kept;
    Answer answer;
    std::string range, file;
    bool failed = false;
    std::string event = "";
  } cases[] = {
      {"fresh", "", {200, "abcdef", {}}, "", "abcdef"},
      {"the rest", "abc", part, "bytes=3-", "abcdef", false,
       "local_len=3 total_len=6 progress=0.50"},
      {"all again", "abc", {200, "abcdef", {{"Accept-Ranges", "bytes"}}}, "bytes=3-", "abcdef"},
      {"nothing", "abc", {200, "", {}}, "bytes=3-", ""},
      {"another part", "ab", part, "bytes=2-", "", true},
      {"no such part", "abc", {416, "x", {}}, "bytes=3-", "abc", true},
      {"an error page", "abc", {500, "sorry", {}}, "bytes=3-", "abc", true},
      {"complete", "abcdef", {200, "uvwxyz", {}}, "", "uvwxyz"},
  };
  for (auto& c : cases) {
    const std::string path = "/" + std::to_string(&c - cases);
    server.answer("GET", path, c.answer);
    const std::string url = server.address(path);
    const std::string file = RangeDownloadHandler::GetCachePath(url) + "_d";
    if (!c.kept.empty()) replaceFile(file, c.kept);

    auto request = make<WebRequest>("GET", url);
    auto handler = make<RangeDownloadHandler>(request, 6);
    // Before anything is sent, the kept bytes count already: 3 of 6 is 0.5. A complete file is
    // fetched anew, so it starts at 0.
    EXPECT_EQ(handler->getProgress(), c.range.empty() ? 0 : c.kept.size() / 6.f) << c.name;
    request->send();
    EXPECT_TRUE(clock.stepUntil([&] { return request->isDone(); }));
    EXPECT_EQ(request->failed(), c.failed) << c.name;
    EXPECT_EQ(server.take().at(0).headers["range"], c.range) << c.name;
    EXPECT_EQ(request->text(), c.file) << c.name;
    EXPECT_EQ(handler->getProgress(), 0);
    EXPECT_EQ(handler->IsFileSizeFit(6), c.file.size() == 6) << c.name;
    // An event comes just where a part was really appended, and its numbers are those from before
    // the download.
    EXPECT_EQ(events({"local_len", "total_len", "progress"}),
              c.event.empty() ? "" : "client_app_partial_download " + c.event + "\n");
    if (c.answer.status == 500) log.expect("!!! unknown respond code: 500");
    handler->RemoveCacheFile(url);
    EXPECT_FALSE(fileExists(file));
  }
}

}  // namespace
}  // namespace kvrn
