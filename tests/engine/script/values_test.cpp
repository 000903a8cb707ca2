// Values on their way between C++ and scripts, lists and maps, and the identity of objects.
#include "engine/scene/scene_object.h"
#include "script_fixture.h"

namespace engine {
namespace {

// The gap before Hearts makes its number 2 differ from its position 1, so a mix-up of the two
// would show.
enum class Suit { Clubs, Hearts = 2 };
const Enumeration suits("Test.Suit", {{"Clubs", Suit::Clubs}, {"Hearts", Suit::Hearts}});

// One field for each kind of value that crosses the boundary. The tests reach them by the names
// given in describe, from scripts as well as through getField.
class Holder : public Object {
 public:
  static void describe(Class<Holder>& c) {
    c.name("Test.Holder");
    c.field<&Holder::number>();
    c.field<&Holder::small>();
    c.field<&Holder::big>();
    c.field<&Holder::unsignedBig>();
    c.field<&Holder::flag>();
    c.field<&Holder::text>();
    c.field<&Holder::bytes>();
    c.field<&Holder::maybe>();
    c.field<&Holder::place>();
    c.field<&Holder::suit>();
    c.field<&Holder::kind>();
    c.field<&Holder::object>();
    c.field<&Holder::any>();
    c.field<&Holder::numbers>();
    c.field<&Holder::names>();
    c.field<&Holder::rows>();
    c.field<&Holder::dict>();
    c.field<&Holder::shared>();
    c.field<&Holder::last>();
  }
  double number = 0;
  uint8_t small = 0;
  int64_t big = 0;
  uint64_t unsignedBig = 0;
  bool flag = true;
  std::string text = "x";
  Bytes bytes;
  std::optional<std::string> maybe;
  Vec3 place;
  Suit suit = Suit::Clubs;
  const ClassInfo* kind = nullptr;
  Ref<Object> object;
  Value any;
  std::vector<int> numbers;
  std::map<std::string, int> names;
  std::vector<std::vector<std::string>> rows;
  Dict dict;
  // Static fields are reached through the class, as Test.Holder.shared, and belong to no single
  // Holder; they outlast the test that sets them.
  static inline std::vector<std::string> shared;
  static inline Ref<Holder> last;
};

struct ScriptValues : ScriptTest {
  Ref<Holder> h = make<Holder>();
  ScriptValues() { env->setGlobal("h", h); }
};

TEST_F(ScriptValues, PassThroughFieldsUnchanged) {
  // Set in a script, shown by a script, and what C++ has got.
  const struct {
    const char *field, *value, *shown;
    Value held;
  } cases[] = {
      {"big", "math.maxinteger", "9223372036854775807", INT64_MAX},
      {"big", "-1", "-1", -1},
      {"unsignedBig", "-1", "-1", UINT64_MAX},
      {"unsignedBig", "1.5e19", "-3446744073709551616", uint64_t{15000000000000000000u}},
      {"small", "2.9", "2", 2},
      {"small", "'7'", "7", 7},
      {"number", "5.0", "5", 5},
      {"number", "0.5", "0.5", 0.5},
      {"number", "10 / 2", "5", 5},
      {"number", "2^53 * 4", "3.6028797018964e+16", 36028797018963968.0},
      {"flag", "nil", "false", false},
      {"text", "12", "12", "12"},
      {"text", "nil", "", ""},
      {"maybe", "nil", "nil", {}},
      {"maybe", "''", "", ""},
      {"place", "Vector3(1, 2, 0.5)", "(1, 2, 0.5)", Vec3(1, 2, 0.5f)},
      {"suit", "Test.Suit.Hearts", "2", 2},
      {"any", "nil", "nil", {}},
      {"any", "0.25", "0.25", 0.25},
  };
  // Script integers are signed with 64 bits, so the upper half of unsignedBig shows as negative:
  // 1.5e19 - 2^64 = -3446744073709551616. Fractions are cut off for an integer field, 2.9 to 2.
  // nil turns a bool to false and a string to "", while an optional string keeps nil and "" apart.
  for (auto& c : cases) {
    SCOPED_TRACE(std::string(c.field) + " = " + c.value);
    run("h." + std::string(c.field) + " = " + c.value);
    EXPECT_EQ(getField(*h, c.field), c.held);
    EXPECT_EQ(text("h." + std::string(c.field)), c.shown);
  }
  // The last number case has left 2^53 * 4 in the field, which prints as a float with 14 digits. A
  // small whole double such as 5 prints without the ".0" that Lua gives its own floats.
  EXPECT_EQ(text("'icon_' .. h.number"), "icon_3.6028797018964e+16");
  h->number = 5;
  EXPECT_EQ(text("'icon_' .. h.number"), "icon_5");

  // In a raw string the escapes are left for Lua to read, which makes three bytes, one of them
  // zero. The expected string needs its length given, or it would end at that zero.
  run(R"(h.text = "a\0\xFF" h.bytes = h.text)");
  EXPECT_EQ(h->text, std::string("a\0\xFF", 3));
  EXPECT_EQ(h->bytes, (Bytes{'a', 0, 255}));
  EXPECT_EQ(text(R"(h.bytes == "a\0\xFF")"), "true");
  run("h.kind = Test.Holder");
  EXPECT_EQ(h->kind, &classOf<Holder>());
  EXPECT_EQ(text("h.kind == Test.Holder"), "true");

  EXPECT_EQ(error("h.number = {}"),
            "[string \"test\"]:1: field 'number': number expected, got table");
  EXPECT_EQ(error("h.object = Vector3()"),
            "[string \"test\"]:1: field 'object': Object expected, got Vector3");
}

TEST_F(ScriptValues, ValueObjectsAreCopies) {
  // Reading h.place gives the script a copy. Changing p reaches C++ only when p, or a value
  // reckoned from it, is assigned back.
  run("p = h.place p.x = 5");
  EXPECT_EQ(h->place, Vec3());
  // The missing z counts as 0, so this is (5, 0, 0) + (0, 2, 0).
  run("h.place = p + 2 * Vector3(0, 1)");
  EXPECT_EQ(h->place, Vec3(5, 2, 0));
  // Comparing with a Vector2 gives false and no error, and the zeros of -p are shown without a
  // sign.
  EXPECT_EQ(text("p == Vector3(5, 0, 0), p == h.place, p == Vector2(5, 0), -p, p.magnitude"),
            "true false false (-5, 0, 0) 5");
}

TEST_F(ScriptValues, DatesReckonInSeconds) {
  // 2024 is a leap year: 61 seconds after 23:59:00 on 28 February it is 00:00:01 on the 29th.
  // Taking 60 seconds off gives minute 58.
  run("t = DateTime(2024, 2, 28, 23, 59)");
  EXPECT_EQ(text("t + 61, t:ToString('yyyy-MM-dd'), (t + 0.5) - t, t < t + 1, (t - 60).Minute"),
            "02/29/2024 00:00:01 2024-02-28 0.5 true 58");
}

TEST_F(ScriptValues, ListsAndMapsAreLive) {
  // c is taken before the list is assigned and still sees the new content, so it stands for the
  // field and not for a copy. Places count from 0: Insert gives 5 10 20 30 40, RemoveAt(1) takes
  // the 10, c[1] turns 20 to 21, and Remove(30) succeeds once.
  run(R"(
    local c = h.numbers
    h.numbers = {10, 20, 30}
    c:Add(40) c:Insert(0, 5) c:RemoveAt(1) c[1] = 21
    assert(c:Remove(30) and not c:Remove(30) and c:Contains(40)))");
  EXPECT_EQ(h->numbers, (std::vector<int>{5, 21, 40}));
  EXPECT_EQ(text("#h.numbers, h.numbers.Count, h.numbers[2], h.numbers[3], h.numbers"),
            "3 3 40 nil [5, 21, 40]");
  // Reading beyond the end gives nil, as above, but writing there is an error; Add is the way to
  // grow a list.
  EXPECT_EQ(error("h.numbers[3] = 1"), "[string \"test\"]:1: place 3 of a list of 3");
  EXPECT_NE(error("h.numbers:Add('x')"), "no error");
  EXPECT_NE(error("h.numbers = {1, {}}"), "no error");
  EXPECT_EQ(h->numbers.size(), 3u);  // what fails leaves it as it was

  // The key 3 is no string and is left out without an error.
  run("h.names = {a = 1, b = 2, [3] = 3} h.names.c = 4 h.names:Remove('b')");
  EXPECT_EQ(h->names, (std::map<std::string, int>{{"a", 1}, {"c", 4}}));
  EXPECT_EQ(text("h.names.a, h.names.x, h.names:ContainsKey('c')"), "1 nil true");

  // rows[1] is the second row, and it is live as well: Add through it changes the vector inside
  // the C++ vector.
  run("h.rows = {{'a'}, {'b'}} h.rows[1]:Add('c') h.dict = {n = 1} h.dict.s = 'x'");
  EXPECT_EQ(h->rows.at(1), (std::vector<std::string>{"b", "c"}));
  EXPECT_EQ(h->dict, (Dict{{"n", 1}, {"s", "x"}}));

  // What C++ reads next is what a script has put in the place of a static list.
  run("Test.Holder.shared = {'u', 'v'} Test.Holder.shared[0] = 'w'");
  EXPECT_EQ(Holder::shared, (std::vector<std::string>{"w", "v"}));
}

TEST_F(ScriptValues, ContainersMayChangeWhileTheyAreWalked) {
  h->numbers = {1, 2, 3, 4};
  h->names = {{"a", 1}, {"b", 2}, {"c", 3}};
  // Walking goes by place in a list and by key in a map. After "01" the list is 2 3 4, so place 1
  // holds 3; after "13" two are left and place 2 is past the end. In the map, "a" is gone after
  // the first round, but the next key after it is found, which is the new c.
  run(R"(
    seen = ""
    for i, v in pairs(h.numbers) do seen = seen .. i .. v .. " " h.numbers:RemoveAt(0) end
    for k, v in pairs(h.names) do seen = seen .. k .. v .. " " h.names:Clear() h.names.c = 5 end)");
  EXPECT_EQ(text("seen"), "01 13 a1 c5 ");
}

TEST_F(ScriptValues, OneObjectIsOneValue) {
  SceneObject* object = SceneObject::create("Card");
  h->object = &object->transform();
  env->setGlobal("o", object);
  Holder::last = h;
  // An object used as a table key is found again only if each way to it gives the identical Lua
  // value, here through h.object and through o.transform.
  run("t = {[h.object] = 'found'} kept = h.object");
  EXPECT_EQ(text("t[o.transform], o.transform == h.object, Test.Holder.last == h"),
            "found true true");

  // The scripts don't keep what belongs to a scene. They may still hold, pass and print it.
  destroyNow(object);
  freeDestroyed();
  // The script's own value survives as a key and prints as null, while reading the field anew
  // gives nil.
  EXPECT_EQ(text("kept, t[kept], h.object"), "null found nil");
  // A destroyed object arrives in C++ as no value at all, not as a dangling one.
  run("h.any = kept");
  EXPECT_TRUE(h->any.isNone());
  EXPECT_EQ(error("return kept.position"), "[string \"test\"]:1: 'position' of a destroyed object");
  EXPECT_EQ(error("kept.name = 'x'"), "[string \"test\"]:1: 'name' of a destroyed object");

  destroyNow(h);
  EXPECT_EQ(text("Test.Holder.last"), "nil");

  // A plain object lives as long as a script holds it.
  ObjectId id = make<Holder>().id();
  run("plain = Test.Holder() plain.number = 3");
  // The global still holds the object, so this collection has to leave it alive.
  env->collect();
  EXPECT_EQ(text("plain.number"), "3");
  Ref<Object> plain = env->global("plain").object();
  EXPECT_GT(plain.id(), id);
  // Without clearing the global first, the collection couldn't release the script's hold, and the
  // count below would be higher.
  run("plain = nil");
  env->collect();
  EXPECT_EQ(plain->anchor()->references.load(), 2u);  // itself and ours
}

TEST_F(ScriptValues, APlainTransformMayBecomeARectangle) {
  SceneObject* object = SceneObject::create("Card");
  env->setGlobal("t", &object->transform());
  EXPECT_EQ(text("t.anchorMin"), "nil");
  // The script's t was handed over before this call and is not set again: the same value gains the
  // members of a rectangle.
  object->transform().makeRect();
  run("t.anchorMin = Vector2(0, 1)");
  EXPECT_EQ(text("t.anchorMin, t"), "(0, 1) Card (RectTransform)");
}

TEST_F(ScriptValues, UnknownMembers) {
  // Reading an unknown member gives nil, as with a Lua table, but writing one raises an error, so
  // a misspelt assignment doesn't pass unnoticed.
  EXPECT_EQ(text("h.nothing, Test.Holder.nothing"), "nil nil");
  EXPECT_EQ(error("h.nothing = 1"), "[string \"test\"]:1: 'Holder' has no field 'nothing'");
  EXPECT_EQ(error("h[{}] = 1"), "[string \"test\"]:1: 'Holder' has no field 'a table'");
  EXPECT_EQ(error("Test.Holder.nothing = 1"),
            "[string \"test\"]:1: 'Holder' has no field 'nothing'");
  // id can be read but not set, and the message says so instead of calling it unknown.
  EXPECT_EQ(error("h.id = 1"), "[string \"test\"]:1: 'Holder' has no writable field 'id'");
}

}  // namespace
}  // namespace engine
