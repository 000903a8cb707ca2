/*
 * Checks calls to Java and calls that come back, with javaStandIn() playing the Java side. Calls
 * out are written to the record as texts; answer, fail and removeClass decide what they bring.
 * Messages and JavaCallback calls may arrive on other threads and run on the main thread in the
 * next step of the clock. JavaHandle::open counts the references held, which shows whether any are
 * left over.
 */
#include "engine/device/java.h"

#include <gmock/gmock.h>

#include <thread>

#include "engine/scene/scene_object.h"
#include "support/captured_log.h"
#include "support/phone_record.h"
#include "support/test_clock.h"

namespace engine {
namespace {

using testing::ElementsAre;

// record has to stand before phone, which is built with it: members are made in the order of their
// declaration and destroyed in reverse.
class JavaTest : public testing::Test {
 protected:
  TestClock clock;
  EventLog record;
  CapturedLog log;
  PhoneRecord phone{record};
  JavaStandIn& java = javaStandIn();
};

TEST_F(JavaTest, EveryKindIsKeptApart) {
  {
    JavaClass shop("a.Shop");
    // The record keeps types apart by their notation: 2L is an int64_t and 0.5f a float, where
    // plain 1 and 0.5 are an int32_t and a double.
    shop.callStatic("buy", {1, int64_t{2}, 0.5f, 0.5, true, "x\xF0\x9F\x98\x80", nullptr,
                            std::vector<std::string>{"a", "b"}});
    JavaObject item = shop.callStatic<JavaObject>("item");
    item.call("show", {item});
    JavaObject made("a.Item");
    EXPECT_EQ(made.field<int32_t>("count"), 0);
    shop.staticField<JavaObject>("ALL");
    // shop, item and made hold one reference each.
    EXPECT_EQ(JavaHandle::open, 3);  // the last one is released at once
  }
  EXPECT_EQ(JavaHandle::open, 0);
  EXPECT_THAT(record.take(),
              ElementsAre("a.Shop.buy(1, 2L, 0.5f, 0.5, true, \"x\xF0\x9F\x98\x80\", null, [a, b])",
                          "a.Shop.item()", "a.Shop.item->show(a.Shop.item)", "new a.Item()",
                          "a.Item->count", "a.Shop.ALL"));
}

TEST_F(JavaTest, Results) {
  JavaClass phone("a.Phone");
  // Without an answer a call brings the empty value of its type.
  EXPECT_EQ(phone.callStatic<std::string>("text"), "");
  EXPECT_EQ(phone.callStatic<int64_t>("long"), 0);
  // An empty JavaValue is Java's null. Read as a string it gives "", so only the optional tells
  // null from an empty text.
  java.answer("a.Phone", "text", JavaValue());
  EXPECT_EQ(phone.callStatic<std::string>("text"), "");
  EXPECT_EQ(phone.callStatic<std::optional<std::string>>("text"), std::nullopt);
  // 1 << 40 doesn't fit into 32 bits, so it would be cut if it went through an int32_t on the way.
  java.answer("a.Phone", "long", int64_t{1} << 40);
  EXPECT_EQ(phone.callStatic<int64_t>("long"), int64_t{1} << 40);
  // An answer can also be a function of the arguments: 21 gives 42.
  java.answer("a.Phone", "double",
              [](const JavaArguments& a) { return JavaValue(a[0].as<int32_t>() * 2); });
  EXPECT_EQ(phone.callStatic<int32_t>("double", {21}), 42);
  java.strict = true;
  EXPECT_THROW(phone.callStatic("other"), JavaError);
  // strict belongs to the object behind javaStandIn(), not to the fixture, so it is set back here.
  java.strict = false;
}

TEST_F(JavaTest, FailuresReachTheCaller) {
  java.fail("a.Shop", "buy", "no money");
  java.removeClass("a.Gone");
  // Compared again at the end, since a call that fails must not keep a reference.
  int open = JavaHandle::open;
  try {
    JavaClass("a.Shop").callStatic("buy", {"password"});
    FAIL();
  } catch (const JavaError& error) {
    EXPECT_EQ(error.className, "a.Shop");
    EXPECT_EQ(error.method, "buy");
    EXPECT_EQ(error.message, "no money");
    // The message names what was called, but arguments may be private and must stay out of it.
    EXPECT_EQ(std::string(error.what()).find("password"), std::string::npos);
  }
  // sell is called without arguments, so at(0) throws std::out_of_range. The caller still has to
  // see a JavaError.
  java.answer("a.Shop", "sell", [](const JavaArguments& a) { return a.at(0); });
  EXPECT_THROW(JavaClass("a.Shop").callStatic("sell"), JavaError);
  EXPECT_THROW(JavaClass("a.Gone"), JavaError);
  EXPECT_THROW(JavaObject("a.Gone"), JavaError);
  EXPECT_THROW(JavaObject().call("any"), JavaError);
  EXPECT_EQ(JavaHandle::open, open);
}

TEST_F(JavaTest, ScriptValues) {
  std::vector<std::string> texts;
  java.answer("a.A", "take", [&](const JavaArguments& arguments) {
    EXPECT_TRUE(std::holds_alternative<int32_t>(arguments[0]));
    EXPECT_TRUE(std::holds_alternative<int64_t>(arguments[1]));
    return nullptr;
  });
  JavaArguments arguments;
  // Value has one integer type, and JavaValue::from chooses by size: 5 becomes an int32_t, 1 << 40
  // an int64_t.
  for (Value value : {Value(int64_t{5}), Value(int64_t{1} << 40), Value(0.5), Value("a"), Value(),
                      Value(Value::List{"b", "c"})}) {
    arguments.push_back(JavaValue::from(value));
  }
  JavaClass("a.A").callStatic("take", arguments);
  EXPECT_THAT(record.take(), ElementsAre("a.A.take(5, 1099511627776L, 0.5, \"a\", null, [b, c])"));
}

// Notes what messages bring. OnText writes the text down before it throws, so "bad" is heard and
// also fails.
class Receiver : public Component {
 public:
  static void describe(Class<Receiver>& c) {
    c.name("Receiver").base<Component>();
    // message() gives its method as a text, so the methods to be found by name are listed here.
    c.method<&Receiver::OnText>();
    c.method<&Receiver::OnBell>();
  }
  void OnText(const std::string& text) {
    EXPECT_TRUE(onMainThread());
    heard.push_back(text);
    if (text == "bad") throw std::runtime_error("a bad text");
  }
  void OnBell() { heard.push_back("bell"); }
  std::vector<std::string> heard;
};

TEST_F(JavaTest, MessagesComeInTheNextFrame) {
  auto* receiver = SceneObject::create("Callbacks")->add<Receiver>();
  java.answer("a.Sdk", "login", [](const JavaArguments& arguments) {
    // This one makes OnText throw; the messages behind it have to arrive all the same.
    message("Callbacks", "OnText", "bad");
    // OnBell takes no parameter, so the text is dropped. Joining the thread at once fixes the
    // place of the bell between "bad" and "me".
    std::thread([] { message("Callbacks", "OnBell", "dropped"); }).join();
    message("Callbacks", "OnText", arguments[0].as<std::string>());
    // No object has this name, which may only lead to a line in the log.
    message("Nobody", "OnText", "");
    return nullptr;
  });
  JavaClass("a.Sdk").callStatic("login", {"me"});
  EXPECT_THAT(receiver->heard, testing::IsEmpty());
  clock.step(0.1);
  EXPECT_THAT(receiver->heard, ElementsAre("bad", "bell", "me"));
  log.expect("a bad text");
  log.expect("Nobody");
}

TEST_F(JavaTest, CallbacksRunOnTheMainThread) {
  // Plays the reference that Java keeps: it holds the callback after the test has let go of its
  // own.
  std::shared_ptr<JavaCallback> held;
  java.answer("a.Trace", "start", [&](const JavaArguments& arguments) {
    held = arguments[0].as<std::shared_ptr<JavaCallback>>();
    return nullptr;
  });
  std::vector<std::string> heard;
  auto* owner = SceneObject::create();
  auto callback = std::make_shared<JavaCallback>(
      "a.Listener",
      std::map<std::string, JavaCallback::Function>{
          {"OnResult",
           [&](const JavaArguments& arguments) {
             EXPECT_TRUE(onMainThread());
             heard.push_back(arguments.at(0).as<std::string>() +
                             (arguments.at(1).as<bool>() ? " yes" : " no"));
           }}},
      owner);
  JavaClass("a.Trace").callStatic("start", {callback});
  callback.reset();

  auto answer = [&](const std::string& text) {
    // join() comes before the return, so the thread may use text and held by reference.
    std::thread([&] { JavaCallback::call(held, "OnResult", {text, true}); }).join();
  };
  answer("first");
  EXPECT_THAT(heard, testing::IsEmpty());
  clock.step(0.1);
  EXPECT_THAT(heard, ElementsAre("first yes"));
  // This call is already queued when its owner is destroyed, and the third comes after that.
  // Neither may run, so heard stays at one entry.
  answer("second");
  destroyNow(owner);
  answer("third");
  clock.step(0.1);
  EXPECT_EQ(heard.size(), 1u);
}

TEST_F(JavaTest, ThreadsAreAttachedVisibly) {
  // The call fails so that an exception leaves the scope; the thread has to be detached even then.
  java.fail("a.Sdk", "init", "no network");
  std::thread([] {
    try {
      JavaThreadScope scope;
      JavaClass("a.Sdk").callStatic("init");
    } catch (const JavaError&) {
    }
  }).join();
  EXPECT_THAT(record.take(), ElementsAre("attach", "a.Sdk.init()", "detach"));
}

}  // namespace
}  // namespace engine
