/*
 * Watches a web view through the two callbacks that the fixture hangs on it, which write into one
 * list of events. What load() or goTo() starts is heard when the clock moves, so a test asks for
 * pages or messages first and then calls step(), which hands over the events and empties the list
 * for the next check.
 */
#include "engine/web/web_view.h"

#include <gmock/gmock.h>

#include "engine/device/device.h"
#include "engine/scene/scene_object.h"
#include "support/captured_log.h"
#include "support/test_clock.h"

namespace engine {
namespace {

using testing::ElementsAre;

class WebViewTest : public testing::Test {
 protected:
  WebViewTest() {
    view->messageSchemes = {"bridge"};
    view->onLoaded = [this](bool ok, const std::string& url) {
      events.push_back((ok ? "loaded " : "failed ") + url);
    };
    view->onMessage = [this](const WebMessage& message) { events.push_back(message.path); };
  }
  std::vector<std::string> step() {
    clock.step(0.1);
    return std::exchange(events, {});
  }

  TestClock clock;
  CapturedLog log;
  std::vector<std::string> events;
  Ref<WebView> view = SceneObject::create()->add<WebView>();
};

TEST_F(WebViewTest, PagesAndMessages) {
  view->url = "https://example.com/";
  view->autoShow = true;
  view->load();
  EXPECT_THAT(events, testing::IsEmpty());
  EXPECT_THAT(step(), ElementsAre("loaded https://example.com/"));
  EXPECT_TRUE(view->isShown());
  view->goTo("https://example.com/next");
  // The scheme is one of messageSchemes, so this address becomes a message, and currentUrl() stays
  // on the page before it.
  view->goTo("bridge://sayHello?to=you");
  EXPECT_THAT(step(), ElementsAre("loaded https://example.com/next", "sayHello"));
  EXPECT_EQ(view->currentUrl(), "https://example.com/next");
  // Static, so it counts for other views too and has to be put back below.
  WebView::pagesLoad = false;
  // Asks for url again, not for the page that goTo() has reached.
  view->load();
  EXPECT_THAT(step(), ElementsAre("failed https://example.com/"));
  WebView::pagesLoad = true;
  view->runScript("answer(1)");
  EXPECT_THAT(view->scripts, ElementsAre("answer(1)"));
}

TEST_F(WebViewTest, MessageParts) {
  // The path keeps its escapes, a plus stays a plus, and the first = of a part divides it. The
  // empty part between && is left out, and the second b replaces the value of the first but keeps
  // its place in front.
  auto message = WebMessage::parse("bridge://Do%20It/now?b=%7B%22x%22%3A1%7D&a=1+1=2&&flag&b=2");
  ASSERT_TRUE(message);
  EXPECT_EQ(message->scheme, "bridge");
  EXPECT_EQ(message->path, "Do%20It/now");
  EXPECT_EQ(message->arguments, (Dict{{"b", "2"}, {"a", "1+1=2"}, {"flag", ""}}));
  EXPECT_EQ(message->arguments.begin()->key, "b");
  EXPECT_EQ(WebMessage::parse("bridge://")->path, "");
  EXPECT_FALSE(WebMessage::parse("no scheme"));
}

TEST_F(WebViewTest, MessagesThatWouldFreezeTheGameAreIgnored) {
  std::string arguments = "?a=1";
  for (int i = 0; i < 50000; ++i) arguments += "&" + std::to_string(i);
  view->goTo("bridge://flood" + arguments);
  log.expect("a page's message with 50001 arguments is ignored");
  view->goTo("https://example.com/" + arguments);
  EXPECT_THAT(step(), ElementsAre("loaded https://example.com/" + arguments));
}

TEST_F(WebViewTest, InsetsAroundARectangle) {
  Device::screenWidth = 800;
  Device::screenHeight = 600;
  RectTransform& rectangle = SceneObject::create()->transform().makeRect();
  rectangle.setSize({400, 200});
  rectangle.setPosition({300, 400, 0});
  // Top, left, bottom, right: the rectangle reaches from 100 to 500 across and from 300 to 500
  // upwards, which leaves 600 - 500, 100, 300 and 800 - 500.
  EXPECT_EQ(ScreenInsets::around(rectangle, nullptr), (ScreenInsets{100, 100, 300, 300}));
  // It reaches beyond the screen.
  rectangle.setPosition({100, 400, 0});
  // The left edge at -100 counts as 0.
  EXPECT_EQ(ScreenInsets::around(rectangle, nullptr), (ScreenInsets{100, 0, 300, 500}));
}

TEST_F(WebViewTest, MayBeDestroyedInItsOwnEvents) {
  for (void (*end)(Object*) : {&destroy, &destroyNow}) {
    view = SceneObject::create()->add<WebView>();
    view->messageSchemes = {"bridge"};
    int heard = 0;
    view->onMessage = [&](const WebMessage&) {
      ++heard;
      end(view);
    };
    view->goTo("bridge://close");
    // Is waiting already when the first message destroys the view, and must not be heard.
    view->goTo("bridge://late");
    step();
    step();
    EXPECT_EQ(heard, 1);
    EXPECT_FALSE(view);
  }
}

TEST_F(WebViewTest, ClosesWhenNobodyObjects) {
  bool mayClose = false;
  view->onShouldClose = [&] { return mayClose; };
  view->pressClose();
  step();
  EXPECT_TRUE(view);
  mayClose = true;
  view->pressClose();
  step();
  EXPECT_FALSE(view);
}

}  // namespace
}  // namespace engine
