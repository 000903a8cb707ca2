/*
 * Sends requests to small servers inside the test and checks what WebRequest reports and what the
 * servers received. A request is created, filled in and sent, and then moves on as the clock is
 * stepped, which await() and finish() do; file addresses and waitBlocking() need no steps. Servers
 * give fixed answers or follow a script, where hold() stops a connection until release(), so a
 * test can look at a request midway. Many tests rest on the split between a network error, where
 * no whole answer came, and an HTTP error, where the answer itself says no.
 */
#include "engine/web/web_request.h"

#include <gmock/gmock.h>
#include <sys/stat.h>

#include <filesystem>

#include "engine/frame/clock.h"
#include "engine/frame/frame.h"
#include "engine/render/textures/texture.h"
#include "engine/web/host_names.h"
#include "support/captured_log.h"
#include "support/folder_server.h"
#include "support/scripted_server.h"
#include "support/silent_address.h"
#include "support/test_clock.h"
#include "support/test_data.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using Answer = ScriptedServer::Answer;

class WebRequestTest : public testing::Test {
 protected:
  Ref<WebRequest> get(const std::string& address) { return make<WebRequest>("GET", address); }
  // The setting is shared by all requests, so a test that trusts the test certificate must not
  // pass that on to the next.
  ~WebRequestTest() override { WebRequest::rootCertificates = ""; }
  void await(WebRequest& request) {
    EXPECT_TRUE(clock.stepUntil([&] { return request.isDone(); }));
  }
  void finish(WebRequest& request) {
    request.send();
    await(request);
  }

  TestClock clock;
  CapturedLog log;
  ScriptedServer server;
};

TEST_F(WebRequestTest, TellsFailuresFromAnswers) {
  // The last case promises 10 bytes and sends 3: that is a network error, yet the status and the
  // bytes that came can still be read.
  struct Case {
    Answer answer;
    bool networkError, httpError;
    std::string body;
  } cases[] = {
      {{200, "Grüße", {}}, false, false, "Grüße"},
      {{204, "", {}}, false, false, ""},
      {{206, "part", {}}, false, false, "part"},
      {{304, "", {}}, false, false, ""},
      {{404, "no such page", {}}, false, true, "no such page"},
      {{200, "cut", {{"Content-Length", "10"}}}, true, false, "cut"},
  };
  for (auto& c : cases) {
    // The place in the array makes a path of its own for each case, "/0", "/1" and so on. This
    // needs c to be a reference into the array, not a copy.
    std::string path = "/" + std::to_string(&c - cases);
    server.answer("GET", path, c.answer);
    auto request = get(server.address(path));
    request->send();
    // Sending only starts the request; nothing shows before the clock is stepped.
    EXPECT_FALSE(request->isDone());
    EXPECT_EQ(request->status(), 0);
    await(*request);
    EXPECT_EQ(request->networkError(), c.networkError) << path;
    EXPECT_EQ(request->httpError(), c.httpError) << path;
    EXPECT_EQ(request->status(), c.answer.status);
    EXPECT_EQ(request->errorText().empty(), !c.networkError && !c.httpError) << path;
    EXPECT_EQ(request->text(), c.body);
    // Counts bytes, not letters: "Grüße" has 7 in UTF-8.
    EXPECT_EQ(request->received(), static_cast<int64_t>(c.body.size()));
    EXPECT_EQ(request->progress(), 1);
  }
}

TEST_F(WebRequestTest, NoAnswerIsANetworkError) {
  // The server ends at once, which leaves an address that refuses connections.
  std::string refused = ScriptedServer().address();
  for (std::string address : {refused.c_str(), "", "ftp://127.0.0.1/x", "https://example.com/"}) {
    auto request = get(address);
    finish(*request);
    EXPECT_TRUE(request->networkError()) << address;
    EXPECT_FALSE(request->httpError());
    // The status stays 0 as long as no answer has come, so 0 never means success.
    EXPECT_EQ(request->status(), 0);
    EXPECT_NE(request->errorText(), "");
  }
}

TEST_F(WebRequestTest, SendsWhatItIsGiven) {
  for (std::string method : {"GET", "HEAD", "POST", "PUT", "PATCH", "DELETE"}) {
    server.answer(method, "/a%20b", Answer{200, "x", {{"X-Kind", "first"}}});
    // Escapes have to reach the server as written, neither decoded nor escaped again.
    auto request = make<WebRequest>(method, server.address("/a%20b?q=1&r=%2F"));
    // Picks POST, PUT and PATCH.
    if (method[0] == 'P') request->setBody("\x01\x02 body");
    request->setHeader("X-Mine", "old");
    // Header names ignore case, so this replaces the first value instead of adding a second one.
    request->setHeader("x-mine", "new");
    // An empty value is still sent and does not remove the header.
    request->setHeader("X-Empty", "");
    finish(*request);
    EXPECT_EQ(request->header("x-KIND"), "first");
  }
  auto requests = server.take();
  ASSERT_EQ(requests.size(), 6u);
  for (auto& request : requests) {
    bool hasBody = request.method[0] == 'P';
    EXPECT_EQ(request.path, "/a%20b");
    EXPECT_EQ(request.query, "q=1&r=%2F");
    EXPECT_EQ(request.body, hasBody ? "\x01\x02 body" : "") << request.method;
    EXPECT_EQ(request.headers.count("content-type"), hasBody) << request.method;
    // Neither of these two headers may be added to what the caller has set.
    EXPECT_EQ(request.headers.count("expect"), 0u);
    EXPECT_EQ(request.headers.count("accept-encoding"), 0u);
    EXPECT_EQ(request.headers.count("x-empty"), 1u);
    EXPECT_EQ(request.headers["x-mine"], "new");
  }
  // Index 2 is the POST. A body without a type of its own gets this one.
  EXPECT_EQ(requests[2].headers["content-type"], "application/octet-stream");
}

TEST_F(WebRequestTest, Forms) {
  server.answer("POST", "/", "");
  auto encoded = make<WebRequest>("POST", server.address("/"));
  // The order and the repeated name are kept, a space becomes %20 rather than a plus sign, and ä
  // is escaped as its two UTF-8 bytes.
  encoded->setForm({{"b", "1 & 2=3"}, {"a", "ä"}, {"b", ""}});
  finish(*encoded);
  auto multipart = make<WebRequest>("POST", server.address("/"));
  // The length is given because the bytes contain a zero, at which the text would otherwise end.
  // The dashes look like the start of a part boundary.
  std::string picture("\x89PNG\r\n\0--", 9);
  multipart->setParts({{"reporter", "Ann \"A\""}, {"files", "image.png", "image/png", picture}});
  finish(*multipart);
  auto empty = make<WebRequest>("POST", server.address("/"));
  finish(*empty);

  auto requests = server.take();
  ASSERT_EQ(requests.size(), 3u);
  EXPECT_EQ(requests[0].body, "b=1%20%26%202%3D3&a=%C3%A4&b=");
  EXPECT_EQ(requests[0].headers["content-type"], "application/x-www-form-urlencoded");
  ASSERT_EQ(requests[1].parts.size(), 2u);
  EXPECT_EQ(requests[1].parts[0].name, "reporter");
  EXPECT_EQ(requests[1].parts[0].bytes, "Ann \"A\"");
  EXPECT_EQ(requests[1].parts[1].fileName, "image.png");
  EXPECT_EQ(requests[1].parts[1].type, "image/png");
  EXPECT_EQ(requests[1].parts[1].bytes, picture);
  // A POST without a body still states its length.
  EXPECT_EQ(requests[2].headers["content-length"], "0");
}

TEST_F(WebRequestTest, Textures) {
  auto picture = make<Texture2D>(3, 2);
  Bytes png = picture->encodePng();
  server.answer("GET", "/picture", std::string(ByteView(png).text()));
  server.answer("GET", "/page", "<html>");
  auto request = get(server.address("/picture"));
  finish(*request);
  ASSERT_TRUE(request->texture());
  EXPECT_EQ(request->texture()->width(), 3);
  auto page = get(server.address("/page"));
  finish(*page);
  // A body that is no picture gives no texture, but the request itself has not failed.
  EXPECT_FALSE(page->texture());
  EXPECT_EQ(page->errorText(), "");
}

TEST_F(WebRequestTest, RefusesForgedRequests) {
  EXPECT_THROW(make<WebRequest>("", server.address()), std::invalid_argument);
  EXPECT_THROW(make<WebRequest>("GET / HTTP/1.1\r\nX: ", server.address()), std::invalid_argument);
  auto request = get(server.address());
  // A line break in a value, or a colon in a name, would let one call write further headers, so
  // setHeader() throws before anything is sent.
  EXPECT_THROW(request->setHeader("X-A", "1\r\nX-B: 2"), std::invalid_argument);
  EXPECT_THROW(request->setHeader("X-A\n", "1"), std::invalid_argument);
  EXPECT_THROW(request->setHeader("X-A: 1, X-B", "1"), std::invalid_argument);
  EXPECT_THAT(server.take(), testing::IsEmpty());
}

TEST_F(WebRequestTest, FileAddresses) {
  std::string folder = temporaryFolder();
  replaceFile(folder + "/100%20 a.txt", utf8Mark + std::string("literal"));
  for (std::string scheme : {"", "file://"}) {
    auto request = get(scheme + folder + "/100%20 a.txt");
    request->send();
    // Files are read within send(), so the request is done without a clock step.
    EXPECT_TRUE(request->isDone());
    EXPECT_EQ(request->status(), 200);
    EXPECT_EQ(request->text(), "literal");
    EXPECT_EQ(request->errorText(), "");

    // The same name with its space escaped. It must not be found, as nothing is decoded.
    auto missing = get(scheme + folder + "/100%20%20a.txt");
    missing->send();
    EXPECT_TRUE(missing->isDone());
    EXPECT_EQ(missing->status(), 404);
    EXPECT_TRUE(missing->httpError());
  }
  auto head = make<WebRequest>("HEAD", "file://" + folder + "/100%20 a.txt");
  head->send();
  EXPECT_EQ(head->status(), 200);
  // The 3 bytes of the UTF-8 mark and the 7 of "literal". The header counts the mark, while text()
  // leaves it out.
  EXPECT_EQ(head->header("Content-Length"), "10");
  EXPECT_EQ(head->text(), "");
  auto post = make<WebRequest>("POST", folder + "/x");
  post->send();
  // Files can only be read, so a POST is a network error and not an HTTP status.
  EXPECT_TRUE(post->networkError());
}

// Addresses come from strangers, too.
TEST_F(WebRequestTest, FilesThatNeverEndAreNotRead) {
  const std::string folder = temporaryFolder();
  std::filesystem::create_symlink("/dev/zero", folder + "/device");
  // Nobody writes to this pipe, so opening it for reading in the usual way would block the test.
  mkfifo((folder + "/pipe").c_str(), 0666);
  // It says that it is empty.
  std::filesystem::create_symlink("/proc/self/pagemap", folder + "/endless");
  replaceFile(folder + "/large", std::string(1001, 'x'));
  replaceFile(folder + "/small", std::string(1000, 'x'));
  // What is no regular file counts as not found. Regular files over the limit are network errors
  // with status 0, and this must be noticed while reading, as the size that a file states may be
  // wrong. The limit itself is allowed: 1000 bytes pass, 1001 fail.
  const std::pair<std::string, int> cases[] = {
      {"/device", 404}, {"/pipe", 404}, {"/endless", 0}, {"/large", 0}, {"/small", 200}};
  for (auto& [name, status] : cases) {
    auto request = get("file://" + folder + name);
    request->largestBody = 1000;
    request->send();
    EXPECT_TRUE(request->isDone()) << name;
    EXPECT_EQ(request->status(), status) << name;
    EXPECT_EQ(request->networkError(), status == 0) << name;
  }
}

// Notes what the request tells it and what can be read then.
class Recorder : public DownloadHandler {
 public:
  static void describe(Class<Recorder>& c) { c.name("Recorder").base<DownloadHandler>(); }
  // Returning false refuses the rest of the body and makes the request fail.
  bool receiveData(const Bytes& bytes, int count) override {
    EXPECT_EQ(bytes.size(), static_cast<size_t>(count));
    note("receive");
    body.insert(body.end(), bytes.begin(), bytes.end());
    return !refuses;
  }
  void completeContent() override { note("complete"); }
  std::optional<Bytes> getData() override { return body; }
  // Doesn't use note(), which asks the request for its state: this call comes when the request is
  // let go.
  void dispose() override { events.push_back("dispose"); }

  // Handlers are called on the main thread, before the request is done and with status and headers
  // already known. An entry reads "receive 200a": the call, the status and the Etag.
  void note(const std::string& what) {
    EXPECT_TRUE(onMainThread());
    EXPECT_FALSE(request()->isDone());
    events.push_back(what + " " + std::to_string(request()->status()) + request()->header("Etag"));
  }
  std::vector<std::string> events;
  Bytes body;
  bool refuses = false;
};

TEST_F(WebRequestTest, HandlersTakeTheBodyInPieces) {
  ScriptedServer slow([](auto& peer) {
    peer.readUntil("\r\n\r\n");
    peer.write("HTTP/1.1 200 OK\r\nEtag: a\r\nContent-Length: 9\r\n\r\n");
    // Each piece waits for a release(), so the test sees them arrive one by one.
    for (auto piece : {"one", "two", "end"}) {
      peer.write(piece);
      peer.hold();
    }
  });
  auto handler = make<Recorder>();
  auto request = get(slow.address());
  request->setHandler(handler);
  request->send();
  for (size_t pieces = 1; pieces <= 3; ++pieces) {
    ASSERT_TRUE(clock.stepUntil([&] { return handler->events.size() >= pieces; }));
    // Each piece is 3 of the 9 bytes announced, so progress goes 1/3, 2/3, 1.
    EXPECT_NEAR(request->progress(), pieces / 3.f, 0.02f);
    slow.release();
  }
  await(*request);
  EXPECT_EQ(request->text(), "onetwoend");
  // Letting go of the request disposes of its handler and clears the way back to it; the handler
  // object lives on through the reference held here.
  request = nullptr;
  EXPECT_EQ(handler->request(), nullptr);
  EXPECT_THAT(handler->events, ElementsAre("receive 200a", "receive 200a", "receive 200a",
                                           "complete 200a", "dispose"));
}

TEST_F(WebRequestTest, HandlersHearOfEveryWholeAnswer) {
  server.answer("GET", "/kept", Answer{304, "", {{"Etag", "b"}}});
  server.answer("GET", "/error", Answer{500, "page", {}});
  server.answer("GET", "/cut", Answer{200, "c", {{"Content-Length", "9"}}});
  server.answer("GET", "/refused", "much");
  // Complete is told for a whole answer, whatever its status, and a 304 has no body to receive. A
  // cut or refused body ends after its first piece without it. No dispose is listed, as the
  // request still lives when the events are compared.
  struct Case {
    std::string path;
    bool networkError;
    std::vector<std::string> events;
  } cases[] = {{"/kept", false, {"complete 304b"}},
               {"/error", false, {"receive 500", "complete 500"}},
               {"/cut", true, {"receive 200"}},
               {"/refused", true, {"receive 200"}}};
  for (auto& c : cases) {
    auto handler = make<Recorder>();
    handler->refuses = c.path == "/refused";
    auto request = get(server.address(c.path));
    request->setHandler(handler);
    finish(*request);
    EXPECT_EQ(request->networkError(), c.networkError) << c.path;
    EXPECT_EQ(handler->events, c.events) << c.path;
  }
}

TEST_F(WebRequestTest, LargeBodiesWaitForTheirHandler) {
  std::string much(20 << 20, 'x');
  server.answer("GET", "/", much);
  auto handler = make<Recorder>();
  auto request = get(server.address("/"));
  request->setHandler(handler);
  finish(*request);
  EXPECT_EQ(handler->body.size(), much.size());
  // One event is the completion, so the 20 MiB came in at least three pieces.
  EXPECT_GT(handler->events.size(), 3u);
}

TEST_F(WebRequestTest, SavesGoodBodiesOnly) {
  std::string old(1000, 'o'), path = temporaryFolder() + "/file";
  // For "1000" this gives "bytes 1000-1002/1003": the three bytes of "new" right behind the old
  // 1000.
  auto range = [](const std::string& start) {
    return std::pair<std::string, std::string>("Content-Range", "bytes " + start + "-1002/1003");
  };
  // A part is appended only if its range begins where the file ends: 1000 fits, while 999 or no
  // range at all is a network error and leaves the file alone. A 200 holds the whole content and
  // replaces the file even when appending was asked for. Error answers don't touch it.
  struct Case {
    Answer answer;
    bool append, networkError;
    std::string content;
  } cases[] = {
      {{206, "new", {range("1000")}}, true, false, old + "new"},
      {{206, "new", {range("999")}}, true, true, old},
      {{206, "new", {}}, true, true, old},
      {{206, "new", {range("5")}}, false, false, "new"},
      {{200, "new", {}}, true, false, "new"},
      {{200, "", {}}, true, false, ""},
      {{403, "page", {}}, true, false, old},
      {{403, "page", {}}, false, false, old},
      {{416, "", {}}, true, false, old},
  };
  for (auto& c : cases) {
    replaceFile(path, old);
    std::string name = "/" + std::to_string(&c - cases);
    server.answer("GET", name, c.answer);
    auto request = get(server.address(name));
    request->saveTo({path, c.append, false});
    finish(*request);
    EXPECT_EQ(request->networkError(), c.networkError) << name;
    EXPECT_EQ(readText(path), c.content) << name;
    // What goes to the file is not kept in memory, but the page of an error can be read as text.
    EXPECT_EQ(request->text(), c.answer.status == 403 ? "page" : "");
  }
}

TEST_F(WebRequestTest, AbortKeepsOrRemovesThePartialFile) {
  ScriptedServer slow([](auto& peer) {
    peer.readUntil("\r\n\r\n");
    peer.write("HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nfirst");
    peer.hold();
  });
  std::string path = temporaryFolder() + "/file";
  // The second round finds the file that the first one kept. The answer is a 200, so it starts
  // anew, and the abort then removes the file.
  for (bool keep : {true, false}) {
    auto request = get(slow.address());
    request->saveTo({path, true, keep});
    request->send();
    ASSERT_TRUE(clock.stepUntil([&] { return request->received() == 5; }));
    request->abort();
    EXPECT_TRUE(request->isDone());
    EXPECT_TRUE(request->networkError());
    EXPECT_EQ(fileExists(path) ? readText(path) : "none", keep ? "first" : "none");
    // Aborting a request that is already done is allowed.
    request->abort();
  }
}

TEST_F(WebRequestTest, ContinuesAFileWhereItBrokeOff) {
  // The two calls must give different folders, or the download would write over the file that is
  // served.
  const std::string folder = temporaryFolder(), path = temporaryFolder() + "/file";
  replaceFile(folder + "/file", "0123456789");
  FolderServer files(folder);
  using Fault = FolderServer::Fault;
  // The faults are used up in this order, one for each request.
  files.fail("GET", "file", Fault::Cut, 3);
  files.fail("GET", "file", Fault::ErrorPage);
  files.fail("GET", "file", Fault::Short, 4);
  files.fail("GET", "file", Fault::WrongByte, 2);
  // A cut after 3 bytes leaves "012", and the error page changes nothing. The next request asks
  // from byte 3 on and gets "3456"; the last one gets "789" with its byte at index 2 altered,
  // hence the 8 at the end. The request doesn't notice a wrong byte: checking the content is up to
  // the caller.
  for (std::string content : {"012", "012", "0123456", "0123456788"}) {
    auto request = get(files.address("file"));
    if (fileExists(path)) {
      request->setHeader("Range", "bytes=" + std::to_string(fileSize(path)) + "-");
    }
    request->saveTo({path, true, true});
    finish(*request);
    EXPECT_EQ(readText(path), content);
  }
  std::vector<size_t> sent;
  for (auto& served : files.take()) sent.push_back(served.bytes);
  EXPECT_THAT(sent, ElementsAre(3, 25, 4, 3));
}

TEST_F(WebRequestTest, TimeIsThatOfTheClock) {
  ScriptedServer silent([](auto& peer) { peer.hold(); });
  auto limited = get(silent.address()), patient = get(silent.address());
  limited->timeout = 10;
  limited->send();
  patient->send();
  // 19 steps of 0.5 s are 9.5 s, just short of the limit; the next one reaches 10.
  clock.step(0.5, 19);
  EXPECT_FALSE(limited->isDone());
  clock.step(0.5);
  EXPECT_TRUE(limited->networkError());
  // Without a time-out only a minute of silence ends it.
  clock.step(0.5, 99);
  // 10 s and 99 * 0.5 s make 59.5 s of silence, half a second short of the minute.
  EXPECT_FALSE(patient->isDone());
  clock.step(0.5);
  EXPECT_TRUE(patient->networkError());
}

TEST_F(WebRequestTest, SlowIsNotSilent) {
  ScriptedServer slow([](auto& peer) {
    peer.readUntil("\r\n\r\n");
    peer.write("HTTP/1.1 200 OK\r\nContent-Length: 3\r\n\r\n");
    for (int i = 0; i < 3; ++i) {
      peer.hold();
      peer.write(".");
    }
  });
  auto request = get(slow.address());
  request->send();
  for (int i = 1; i <= 3; ++i) {
    // Three waits of 50 s are 150 s together, but each stays below the minute of silence, which
    // begins again with the bytes that arrive.
    clock.step(50);
    slow.release();
    ASSERT_TRUE(clock.stepUntil([&] { return request->received() == i; }));
  }
  await(*request);
  EXPECT_EQ(request->text(), "...");
}

TEST_F(WebRequestTest, ADeadAddressLeavesTimeForTheNext) {
  Transfer::connectSeconds = 4;
  // One address has one port for both hosts, so the silent one must use that of the server.
  const SilentAddress silent(server.port());
  // The silent host comes first and has to be given up before the one that answers is tried.
  plantName("pictures.example", {SilentAddress::text, "127.0.0.1"});
  server.answer("GET", "/", "here");
  auto request = get("http://pictures.example:" + std::to_string(server.port()));
  request->send();
  await(*request);
  EXPECT_EQ(request->text(), "here") << request->errorText();
}

TEST_F(WebRequestTest, Redirects) {
  ScriptedServer secure(ScriptedServer::Kind::Secure), other;
  replaceFile(temporaryFolder() + "/secret", "secret");
  auto redirect = [](int status, const std::string& to) {
    return Answer{status, "moved", {{"Location", to}}};
  };
  // Resolved against "/relative", which makes it "/sub/target" with the query x=1.
  server.answer("GET", "/relative", redirect(302, "sub/target?x=1"));
  server.answer("GET", "/sub/target", Answer{200, "here", {{"X-Last", "1"}}});
  server.answer("GET", "/other", redirect(301, other.address("/target")));
  other.answer("GET", "/target", "there");
  server.answer("GET", "/file", redirect(302, "file:///etc/passwd"));
  server.answer("GET", "/loop", redirect(302, "/loop"));
  // Leads to the secure server, which sends the request back to a plain address. That last step
  // must be refused.
  server.answer("GET", "/up", redirect(302, secure.address("/down")));
  secure.answer("GET", "/down", redirect(302, server.address("/sub/target")));
  server.answer("GET", "/away", redirect(302, "http://192.0.2.1/"));
  // Without this, "/up" would already fail at the certificate and say nothing of the step down.
  WebRequest::rootCertificates = ScriptedServer::certificateFile();

  struct Case {
    std::string path, text;  // an empty one for a network error
  } cases[] = {{"/relative", "here"}, {"/other", "there"}, {"/file", ""},
               {"/loop", ""},         {"/up", ""},         {"/away", ""}};
  for (auto& [path, text] : cases) {
    auto request = get(server.address(path));
    request->setHeader("Authorization", "token");
    request->setHeader("X-Access-Token", "token");
    request->setHeader("X-Plain", "1");
    finish(*request);
    // The request goes on reporting the address it was made with, not the one it ended at.
    EXPECT_EQ(request->address(), server.address(path));
    EXPECT_EQ(request->networkError(), text.empty()) << path;
    EXPECT_EQ(request->text(), text) << path;
    EXPECT_EQ(request->header("Location"), "");
  }
  auto asked = server.take();
  EXPECT_EQ(asked[1].query, "x=1");
  // The same server gets the token again after a redirect.
  EXPECT_EQ(asked[1].headers["authorization"], "token");
  // Six first requests, one for "/sub/target" and ten repeats of "/loop". A followed "/down" would
  // have added another.
  EXPECT_EQ(asked.size(), 6 + 1 + 10u);  // the loop goes round ten times
  auto elsewhere = other.take();
  // On the way to another server the headers that carry tokens are dropped, while the plain one
  // stays.
  EXPECT_EQ(elsewhere[0].headers.count("authorization"), 0u);
  EXPECT_EQ(elsewhere[0].headers.count("x-access-token"), 0u);
  EXPECT_EQ(elsewhere[0].headers["x-plain"], "1");
}

TEST_F(WebRequestTest, RedirectedBodies) {
  server.answer("GET", "/target", "got");
  server.answer("POST", "/target", "posted");
  for (int status : {301, 302, 303, 307, 308}) {
    std::string path = "/" + std::to_string(status);
    server.answer("POST", path, Answer{status, "", {{"Location", "/target"}}});
    auto request = make<WebRequest>("POST", server.address(path));
    request->setBody("body");
    finish(*request);
    // 307 and 308 repeat the POST with its body and type; 301, 302 and 303 go on as a GET without
    // either.
    bool keeps = status > 303;
    EXPECT_EQ(request->text(), keeps ? "posted" : "got") << status;
    auto last = server.take().back();
    EXPECT_EQ(last.body, keeps ? "body" : "");
    EXPECT_EQ(last.headers.count("content-type"), keeps);
  }
}

TEST_F(WebRequestTest, ChecksCertificates) {
  ScriptedServer secure(ScriptedServer::Kind::Secure);
  secure.answer("GET", "/", "secret");
  auto stranger = get(secure.address("/"));
  finish(*stranger);
  EXPECT_TRUE(stranger->networkError());
  EXPECT_EQ(stranger->text(), "");
  // The check comes before the request is sent, so the server hears nothing of it.
  EXPECT_THAT(secure.take(), testing::IsEmpty());

  WebRequest::rootCertificates = ScriptedServer::certificateFile();
  auto known = get(secure.address("/"));
  known->secureOnly = true;
  finish(*known);
  EXPECT_EQ(known->text(), "secret");
  // The certificate names the loopback address, not every other name of this machine.
  auto misnamed = get("https://127.0.0.2:" + std::to_string(secure.port()) + "/");
  finish(*misnamed);
  EXPECT_TRUE(misnamed->networkError());
}

TEST_F(WebRequestTest, WaitsWithoutFrames) {
  server.answer("GET", "/", "now");
  auto request = get(server.address("/"));
  request->send();
  EXPECT_TRUE(request->waitBlocking(30));
  EXPECT_EQ(request->text(), "now");

  ScriptedServer silent([](auto& peer) { peer.hold(); });
  auto stuck = get(silent.address());
  stuck->send();
  EXPECT_FALSE(stuck->waitBlocking(0.05f));
  // When the time is up the request is ended as failed; it does not go on in the background.
  EXPECT_TRUE(stuck->networkError());
}

TEST_F(WebRequestTest, WaitsForItsTurn) {
  std::atomic<int> asked = 0;
  ScriptedServer slow([&](auto& peer) {
    peer.readUntil("\r\n\r\n");
    ++asked;
    peer.hold();
    peer.write("HTTP/1.1 204 None\r\n\r\n");
  });
  std::vector<Ref<WebRequest>> requests;
  for (int i = 0; i < 70; ++i) {
    requests.push_back(get(slow.address()));
    requests[i]->timeout = 10;
    requests[i]->send();
  }
  // 64 requests run at once, so those from index 64 to 69 wait.
  ASSERT_TRUE(clock.stepUntil([&] { return asked == 64; }));
  // Ends one that has not started. It never reaches the server, which leaves five waiting.
  requests[64]->abort();

  // Who blocks the main thread can't wait.
  server.answer("GET", "/", "now");
  auto urgent = get(server.address("/"));
  // Starts the request itself, as send() was not called, and goes past the queue: the 64 places
  // stay taken meanwhile.
  EXPECT_TRUE(urgent->waitBlocking(30));
  EXPECT_EQ(urgent->text(), "now");
  EXPECT_EQ(asked, 64);

  // The time of those that wait begins when they start.
  clock.step(10);
  // Done are the 64 that ran out of time and the aborted one, 65 in all.
  for (int i = 0; i < 70; ++i) EXPECT_EQ(requests[i]->isDone(), i < 65) << i;
  ASSERT_TRUE(clock.stepUntil([&] { return asked == 69; }));
  // 19 s since they were sent, but only 9 since they started, so their limit of 10 s has not been
  // reached.
  clock.step(9);
  // One for each connection that was held, including the 64 whose requests are already over.
  for (int i = 0; i < 69; ++i) slow.release();
  for (int i = 65; i < 70; ++i) {
    await(*requests[i]);
    EXPECT_EQ(requests[i]->status(), 204);
  }
}

TEST_F(WebRequestTest, StrangersHoldUpNobodyElse) {
  std::atomic<int> asked = 0;
  ScriptedServer silent([&](auto& peer) {
    ++asked;
    peer.hold();
  });
  std::vector<Ref<WebRequest>> pictures;
  for (int i = 0; i < 70; ++i) {
    pictures.push_back(get(silent.address()));
    pictures[i]->fromStranger = true;
    pictures[i]->send();
  }
  // Requests from strangers get only 32 of the places, so the test's own request below finds one
  // free.
  ASSERT_TRUE(clock.stepUntil([&] { return asked == 32; }));
  server.answer("GET", "/", "now");
  auto own = get(server.address("/"));
  finish(*own);
  EXPECT_EQ(own->text(), "now");
  EXPECT_EQ(asked, 32);
  // Those that end make room for others.
  for (int i = 0; i < 32; ++i) pictures[i]->abort();
  // The 32 that ended are followed by 32 more, 64 in all; the last 6 still wait.
  EXPECT_TRUE(clock.stepUntil([&] { return asked == 64; }));
}

TEST_F(WebRequestTest, StrangersDontFillTheMemory) {
  std::vector<Ref<WebRequest>> held;
  // How many of those that are asked for at once arrive. They stay in memory.
  auto arrived = [&](int count, int megabytes) {
    // Takes the place of the earlier answer, so each call can choose another size.
    server.answerOnly("GET", "/", {200, std::string(megabytes << 20, 'x')});
    const size_t before = held.size();
    for (int i = 0; i < count; ++i) {
      held.push_back(get(server.address("/")));
      held.back()->fromStranger = true;
      held.back()->send();
    }
    for (auto& picture : held) await(*picture);
    // Failed requests are dropped, and the others stay in held, so their bodies still count in the
    // next call.
    std::erase_if(held, [](auto& picture) { return !picture->succeeded(); });
    return held.size() - before;
  };
  // Three bodies of 30 MiB make 90; a fourth would make 120 and is refused. Three of 8 bring it to
  // 114, and the next would make 122. The small ones still arrive, although they end at 134.
  EXPECT_EQ(arrived(5, 30), 3u);
  EXPECT_EQ(arrived(5, 8), 3u);
  EXPECT_EQ(arrived(20, 1), 20u);
  // Letting go of the requests gives their memory back, so a large body fits again.
  held.clear();
  EXPECT_EQ(arrived(1, 30), 1u);
}

TEST_F(WebRequestTest, LargeBodiesInMemoryAreRefused) {
  server.answer("GET", "/", std::string(3000, 'x'));
  // The limit itself is allowed: 3000 bytes pass at 3000 and fail at 2999. It applies only to
  // bodies kept in memory, not to those that go to a handler or a file.
  struct Case {
    int64_t largest;
    bool handled, saved, fails;
  } cases[] = {{3000, false, false, false},
               {2999, false, false, true},
               {2999, true, false, false},
               {2999, false, true, false}};
  for (auto& c : cases) {
    auto request = get(server.address("/"));
    request->largestBody = c.largest;
    if (c.handled) request->setHandler(make<Recorder>());
    if (c.saved) request->saveTo({temporaryFolder() + "/file"});
    finish(*request);
    EXPECT_EQ(request->networkError(), c.fails) << &c - cases;
  }
}

TEST_F(WebRequestTest, ForgottenAndLateRequests) {
  ScriptedServer silent([](auto& peer) {
    peer.readUntil("\r\n\r\n");
    peer.hold();
  });
  get(silent.address())->send();  // forgotten at once
  // Unlike the request before it, this one is held, so its end can be watched.
  auto request = get(silent.address());
  request->send();
  clock.step(0.1);
  FrameLoop::shutDown();
  // The shutdown itself doesn't finish the request; the next step of the clock does, as a network
  // error.
  EXPECT_FALSE(request->isDone());
  clock.step(0.1);
  EXPECT_TRUE(request->networkError());
  // A request made after the shutdown fails too, though its server is there, instead of waiting
  // for ever.
  auto late = get(server.address("/"));
  finish(*late);
  EXPECT_TRUE(late->networkError());
}

}  // namespace
}  // namespace engine
