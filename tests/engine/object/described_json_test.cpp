/*
 * Checks that described types survive the way from JSON into an object and back. rewritten() reads
 * a text into a new Profile through its class description and writes that profile as text again,
 * so that one comparison of strings covers reading, defaults and writing. Card and Profile differ
 * in the kinds of their fields, and Marks stands for enumerations whose constants are bits.
 */
#include "engine/object/described_json.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

enum class Suit { Clubs, Hearts };
Enumeration suitNames("Suit", {{"Clubs", Suit::Clubs}, {"Hearts", Suit::Hearts}});

struct Card {
  static void describe(Class<Card>& c) {
    c.name("Card");
    c.field<&Card::suit>();
    c.field<&Card::weight>();
    // Described but not stored, so the cards in the expected texts have a suit and a weight alone.
    c.field<&Card::seen>().stored(false);
  }
  Suit suit = Suit::Clubs;
  float weight = 0.5f;
  bool seen = false;
};

class Profile : public Object {
 public:
  static void describe(Class<Profile>& c) {
    c.name("Profile").base<Object>();
    c.field<&Profile::visits>();
    c.field<&Profile::since>();
    c.field<&Profile::place>();
    c.field<&Profile::cards>();
    c.field<&Profile::digests>();
    c.field<&Profile::extra>();
    c.field<&Profile::friendOf>();
    c.property<&Profile::level, &Profile::setLevel>().stored();
  }
  int level() const { return level_; }
  void setLevel(int level) { level_ = std::min(level, 9); }

  uint8_t visits = 3;
  DateTime since;
  Vec2 place{1, 2.5f};
  std::vector<Card> cards;
  std::map<int, std::string> digests;
  Dict extra;
  Ref<Profile> friendOf;

 private:
  int level_ = 1;
};

// Reads into a new profile; the text is then that of its JSON.
std::string rewritten(const std::string& text) {
  auto profile = make<Profile>();
  JsonReader().readFields(classOf<Profile>(), profile, parseJson(text));
  return jsonText(fieldsToJson(classOf<Profile>(), profile.get()));
}

TEST(DescribedJson, RecordsKeepWhatIsMissingAndIgnoreWhatIsUnknown) {
  // The keys follow the order in describe(), and the values are those of the member initializers.
  std::string defaults =
      R"({"visits":3,"since":"0001-01-01T00:00:00","place":{"x":1,"y":2.5},"cards":[],)"
      R"("digests":{},"extra":{},"friendOf":null,"level":1})";
  EXPECT_EQ(rewritten("{}"), defaults);
  EXPECT_EQ(rewritten(R"({"unknown": 1, "friendOf": {"visits": 4}})"), defaults);

  // 255 is the most a uint8_t holds. The digests are sorted as numbers, 2 before 11, while the
  // dictionary keeps b before a, as it was read.
  std::string full = R"({"visits":255,"since":"2024-05-01T10:00:00Z","place":{"x":0.1,"y":-3},)"
                     R"("cards":[{"suit":"Hearts","weight":2}],"digests":{"2":"ab","11":""},)"
                     R"("extra":{"b":[1,2.5,null],"a":{"c":true}},"friendOf":null,"level":7})";
  EXPECT_EQ(rewritten(full), full);
  // A vector may also come as a list of its parts, and null leaves the cards empty.
  EXPECT_EQ(rewritten(R"({"place": [1, 2.5], "level": 1, "cards": null})"), defaults);
}

TEST(DescribedJson, RefusesOtherKindsOfValues) {
  for (const char* text : {R"({"visits": 256})", R"({"visits": "3"})", R"({"visits": 1.5})",
                           R"({"place": [1, 2, 3]})", R"({"since": "yesterday"})",
                           R"({"cards": [{"suit": "Stars"}]})", R"({"cards": [{"suit": 2}]})",
                           R"({"digests": {"x": ""}})", R"({"cards": {}})", R"("text")"}) {
    EXPECT_THROW(rewritten(text), JsonError) << text;
  }
}

enum class Marks { Old = 1, Torn = 2, Signed = 4 };
Enumeration markNames("Marks", constants<Marks::Old, Marks::Torn, Marks::Signed>);

TEST(DescribedJson, FlagsGoTogether) {
  // 5 is Old and Signed together, 1 + 4; the bit 8 belongs to none of the constants.
  EXPECT_EQ(fromJson<Marks>(5), Marks(5));
  EXPECT_THROW(fromJson<Marks>(8), JsonError);
}

}  // namespace
}  // namespace engine
