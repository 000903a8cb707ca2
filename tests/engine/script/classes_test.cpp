// What scripts call: overloads, defaults, out values, statics, operators, replaceable methods.
#include "engine/scene/scene_object.h"
#include "script_fixture.h"

namespace engine {
namespace {

class Graphic : public Object {
 public:
  static std::string Kind() { return "graphic"; }
  static void describe(Class<Graphic>& c) { c.name("Test.Graphic").property<&Graphic::Kind>(); }
};
class Image : public Graphic {
 public:
  static std::string Kind() { return "image"; }
  static void describe(Class<Image>& c) {
    // Both classes register Kind, and the derived one has to win: Test.Image.Kind reads image.
    c.name("Test.Image").base<Graphic>().property<&Image::Kind>();
  }
};

struct Sprites : Object {
  static void describe(Class<Sprites>& c) {
    c.name("Test.Sprites");
    // The forms by which pictures are set, in the order of their declaration.
    c.function<[](Graphic*, const std::string&) { return "graphic, path"; }>("Set");
    // An Image fits the Graphic form too, which is declared earlier. The closer class has to win
    // over the order of declaration.
    c.function<[](Image*, const std::string&) { return "image, path"; }>("Set");
    c.function<[](Image*, const std::string&, bool native) {
      return native ? "image, path, native" : "image, path, scaled";
    }>("Set");
    // The count tells this from the form above: a written nil counts as a fourth argument and
    // gives an empty callback.
    c.function<[](Image*, const std::string&, bool, Callback<void()> done) {
      return done ? "four" : "four, no callback";
    }>("Set");
    c.function<[](Object*, float, float, float) { return "numbers"; }>("Move");
    // With its default for ease this form takes three or four arguments. Four also fit the form
    // above, so the kind of the second argument decides.
    c.function<[](Object*, Vec3, float, int ease) {
       return "vector, ease " + std::to_string(ease);
     }>("Move")
        .defaults({1});
    c.function<[](int) { return "int"; }>("Take");
    // 1.5 has to reach double although float comes first, and the text '1' must not be taken for a
    // number.
    c.function<[](float) { return "float"; }>("Take");
    c.function<[](double) { return "double"; }>("Take");
    c.function<[](const std::string&) { return "text"; }>("Take");
    c.function<[](const std::vector<int>&) { return "list"; }>("Take");
    c.function<[](ScriptTable) { return "table"; }>("TakeTable");
    c.function<[](Callback<void()>) { return "function"; }>("TakeTable");
    // Defaults fill the trailing parameters, and a nil in the middle asks for one too: (1, nil,
    // 'y') gives 17y.
    c.function<[](int a, int b, const std::string& c) {
       return std::to_string(a) + std::to_string(b) + c;
     }>("Defaults")
        .defaults({7, "x"});
    // A plain reference is an out value. Scripts don't pass it; it follows the return value, so
    // '1' gives true 1.
    c.function<[](const std::string& text, float& number) {
      number = text == "1" ? 1 : 0;
      return text == "1";
    }>("TryParse");
    // InOut is passed and also returned: 4 goes in, true adds 1, and the script gets row 5.
    c.function<[](InOut<int> index, bool next) {
      index.value += next;
      return "row";
    }>("Row");
    // One name serves a method and a static function. The colon brings an object, the dot a
    // number.
    c.method<[](Sprites&) { return "of the object"; }>("IsLoaded");
    c.function<[](int id) { return "static " + std::to_string(id); }>("IsLoaded");
  }
};

struct ScriptClasses : ScriptTest {
  Ref<Image> image = make<Image>();
  Ref<Graphic> graphic = make<Graphic>();
  ScriptClasses() {
    env->setGlobal("image", image);
    env->setGlobal("graphic", graphic);
    run("s = Test.Sprites f = function() end");
  }
};

TEST_F(ScriptClasses, OverloadsByCountThenByKind) {
  const std::pair<const char*, const char*> cases[] = {
      {"s.Set(graphic, 'p')", "graphic, path"},
      {"s.Set(image, 'p')", "image, path"},
      {"s.Set(image, 'p', true)", "image, path, native"},
      {"s.Set(image, 'p', nil)", "image, path, scaled"},
      {"s.Set(image, 'p', true, nil)", "four, no callback"},
      {"s.Set(image, 'p', true, f)", "four"},
      {"s.Move(image, 1, 2, 3)", "numbers"},
      {"s.Move(image, Vector3(), 2)", "vector, ease 1"},
      {"s.Move(image, Vector3(), 2, nil)", "vector, ease 1"},
      {"s.Move(image, Vector3(), 2, 5)", "vector, ease 5"},
      {"s.Take(1)", "int"},
      {"s.Take(1.5)", "double"},
      {"s.Take('1')", "text"},
      {"s.Take({1})", "list"},
      {"s.TakeTable({})", "table"},
      {"s.TakeTable(f)", "function"},
      {"s.Defaults(1)", "17x"},
      {"s.Defaults(1, nil, 'y')", "17y"},
      {"s.Defaults(1, 2, 'y', 'more')", "12y"},
      {"s.TryParse('1')", "true 1"},
      {"s.TryParse('1e3')", "false 0"},
      {"s.Row(4, true)", "row 5"},
      {"s.IsLoaded(3)", "static 3"},
      {"s():IsLoaded()", "of the object"},
      {"s():Take('1')", "text"},  // the class's own function
      {"Test.Graphic.Kind, Test.Image.Kind", "graphic image"},
  };
  for (auto& [call, answer] : cases) EXPECT_EQ(text(call), answer) << call;
}

TEST_F(ScriptClasses, WrongArgumentsRaiseBeforeTheBodyRuns) {
  // With several forms and none that takes the count, the message lists the kinds given. Where the
  // count leaves one form, it names the argument that failed.
  const std::pair<const char*, const char*> cases[] = {
      {"s.Set(image, f, true, f, 1)",
       "no form of 'Sprites.Set' takes (Image, function, boolean, function, number)"},
      {"s.Move(image, Vector2(), 2)", "bad argument #2 to 'Move' (Vector3 expected, got Vector2)"},
      {"s.Row('x')", "bad argument #1 to 'Row' (number expected, got string)"},
      {"s.IsLoaded(s())", "bad argument #1 to 'IsLoaded' (number expected, got Sprites)"},
      {"s:Row('x')",
       "bad argument #1 to 'Row' (number expected, got table; a colon in place of a dot?)"},
      {"s().IsLoaded()",
       "'IsLoaded' was called on nothing, not on Sprites (a dot in place of a colon?)"},
      {"Transform()", "scripts can't make a new Transform"},
  };
  for (auto& [call, message] : cases) {
    EXPECT_EQ(error(call), "[string \"test\"]:1: " + std::string(message)) << call;
  }
}

TEST_F(ScriptClasses, ComponentsByClassTableOrName) {
  env->setGlobal("o", SceneObject::create("Card"));
  EXPECT_EQ(text("o.transform, o.transform.position"), "Card (Transform) (0, 0, 0)");
}

// --- Replaceable methods ---

class Names : public Object {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<Names>& c) {
    c.name("Test.Names");
    c.constructor<int>();
    c.field<&Names::base>();
    c.field<&Names::rest>();
    c.property<&Names::count>("Count");
    // Cut alone is ambiguous, so overload picks one signature. The same pick names the slot in the
    // function's body, which gives the two forms a slot of their own.
    c.method<overload<std::string(const std::string&)>(&Names::Cut)>();
    c.method<overload<std::string(const std::string&, int)>(&Names::Cut)>();
    c.method<&Names::Hash>();
    c.method<&Names::Unique>();
    c.method<&Names::Shift>();
  }
  explicit Names(int number) {
    // Fields already have their initial values here, so a replacement sees base as 5. It stands in
    // for the rest of the body: the return skips setting rest.
    if (auto& fix = constructorHotfix<Names>) {
      fix(this, number);
      return;
    }
    rest = number;
  }
  int count() const {
    // An empty slot means the built-in body. The check is made at each call, so a replacement
    // takes effect from the next call on.
    if (auto& fix = hotfix<&Names::count>) return fix(this);
    return 1;
  }
  static std::string Cut(const std::string& text) {
    if (auto& fix = hotfix<overload<std::string(const std::string&)>(&Names::Cut)>) {
      return fix(text);
    }
    return text.substr(0, 1);
  }
  static std::string Cut(const std::string& text, int length) {
    if (auto& fix = hotfix<overload<std::string(const std::string&, int)>(&Names::Cut)>) {
      return fix(text, length);
    }
    return text.substr(0, length);
  }
  static int Hash(const std::string& text) {
    if (auto& fix = hotfix<&Names::Hash>) return fix(text);
    return static_cast<int>(text.size());
  }
  std::string Unique() {
    if (auto& fix = hotfix<&Names::Unique>) return fix(this);
    // Goes through Hash and its slot, so a replaced Hash shows here as well.
    return "id" + std::to_string(Hash("abc"));
  }
  bool Shift(InOut<int> place, float& time) {
    if (auto& fix = hotfix<&Names::Shift>) return fix(this, place, time);
    return false;
  }
  int base = 5;
  int rest = 0;
};

struct ScriptHotfix : ScriptTest {
  Ref<Names> names = make<Names>(3);
  ScriptHotfix() { env->setGlobal("n", names); }
};

TEST_F(ScriptHotfix, ReplacesAllOverloadsUntilNil) {
  // One script function fills the slots of both overloads. The short form passes no length, which
  // tostring turns into nil.
  run("hotfix(Test.Names, 'Cut', function(text, length) return text .. tostring(length) end)");
  EXPECT_EQ(Names::Cut("abc"), "abcnil");
  EXPECT_EQ(Names::Cut("abc", 2), "abc2");
  run("hotfix(Test.Names, 'Cut', nil)");
  EXPECT_EQ(Names::Cut("abc", 2), "ab");

  // A table replaces several at once, a getter under get_ and the property's name. Shift answers
  // with its result, then place and time in the order they are declared.
  run(R"(hotfix(Test.Names, {
    Hash = function(text) return 40 + #text end,
    get_Count = function(self) return self.base end,
    Shift = function(self, place) return true, place + 1, 0.5 end}))");
  EXPECT_EQ(names->Unique(), "id43");  // nothing relies on a built-in body
  EXPECT_EQ(text("n.Count"), "5");
  int place = 1;
  float time = 0;
  EXPECT_TRUE(names->Shift(place, time));
  EXPECT_EQ(place, 2);
  EXPECT_EQ(time, 0.5f);
  // A table can't hold nil, so false takes a replacement out. Count isn't named and stays
  // replaced, which is why it still answers 5.
  run("hotfix(Test.Names, {Hash = false, Shift = false})");
  EXPECT_EQ(Names::Hash("abc"), 3);
  EXPECT_EQ(names->count(), 5);

  EXPECT_EQ(error("hotfix(Test.Names, 'Cat', print)"),
            "[string \"test\"]:1: 'Test.Names' has no replaceable method 'Cat'");
  EXPECT_EQ(error("hotfix(Component, '.ctor', print)"),
            "[string \"test\"]:1: 'Component' has no replaceable method '.ctor'");
  EXPECT_EQ(error("hotfix(Test.Names, 'Hash', 5)"),
            "[string \"test\"]:1: hotfix: function expected, got number");
}

TEST_F(ScriptHotfix, AnswersMustConvert) {
  // answer is a global read at call time, so one replacement serves the cases below.
  run("hotfix(Test.Names, 'Hash', function() return answer end)");
  for (const char* answer : {"{}", "nil", "'x'"}) {
    run("answer = " + std::string(answer));
    EXPECT_THROW(Names::Hash("abc"), WrongValue) << answer;
  }
  // A fraction is cut, not refused.
  run("answer = 2.7");
  EXPECT_EQ(Names::Hash("abc"), 2);
}

TEST_F(ScriptHotfix, Constructors) {
  // base is 5 by its initializer, so 5 + 10 = 15. Construction from a script takes the same slot
  // and sets made before the comparison reads it.
  run("hotfix(Test.Names, '.ctor', function(self, number) made = self self.base = self.base + "
      "number end)");
  auto fresh = make<Names>(10);
  EXPECT_EQ(fresh->base, 15);  // the field's own value was there already
  EXPECT_EQ(fresh->rest, 0);   // the rest of the body did not run
  EXPECT_EQ(env->global("made").object(), fresh.get());
  EXPECT_EQ(text("Test.Names(1) == made"), "true");
}

TEST_F(ScriptHotfix, MayClearItselfAndMustNotRecurse) {
  // The replacement takes itself out while it runs and then forces a collection, so the call must
  // keep the running function alive. With the slot empty Hash answers 3, and 100 + 3 = 103.
  run(R"(hotfix(Test.Names, 'Hash', function(text)
    hotfix(Test.Names, 'Hash', nil)
    collectgarbage()
    return 100 + Test.Names.Hash(text)
  end))");
  EXPECT_EQ(Names::Hash("abc"), 103);
  EXPECT_EQ(Names::Hash("abc"), 3);
  // Inside a replacement the name leads back to the replacement, not to the built-in body. The
  // endless recursion has to end as a script error, and the slot can still be cleared after it.
  run("hotfix(Test.Names, 'Hash', function(text) return Test.Names.Hash(text) end)");
  EXPECT_NE(error("Test.Names.Hash('abc')").find("stack overflow"), std::string::npos);
  run("hotfix(Test.Names, 'Hash', nil)");
  EXPECT_EQ(Names::Hash("abc"), 3);
}

}  // namespace
}  // namespace engine
