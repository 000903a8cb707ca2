// Authors of scripts read in the list of all that they can call what the sources call each
// parameter.
#include "parameter_names.h"

#include <gmock/gmock.h>

#include "engine/base/files.h"
#include "support/test_data.h"

using testing::ElementsAre;
using testing::IsEmpty;

// Writes a small header and source to a temporary folder, has ParameterNames read them, and asks
// by class, name and number of parameters. The samples hold what is easily misread: default
// values, commas within template arguments, a comment between parameters, calls that resemble
// definitions and names that occur twice. Where no single answer fits, an empty list is expected.
TEST(ParameterNames, AreTakenFromDefinitionsAndDeclarations) {
  const std::string folder = temporaryFolder();
  engine::replaceFile(folder + "/table.h", std::string(R"(
class Table : public Component {
  void inlined(const std::string& title, int64_t rows = 3) { show(title, rows * 2); }
  void Twice(int a, Deck* b);
};
)"));
  engine::replaceFile(folder + "/table.cpp", std::string(R"(
static Ref<Card> Take(SceneObject* place, const std::map<int, Ref<Card>>& cards,  // by their numbers
                      const std::function<void(int, bool)>& done = {}) {
  return Twice(first(place), other);
}
void Table::Deal(Deck* deck, std::optional<float> delay) { deck->deal(delay * 2, 1); }
void Table::Twice(int count, Deck* deck) {}
void Table::Twice(const std::string& name, Deck* deck) {}
void Table::Give(int from, int to) {}
static int Count(const Table& table, bool faceDown) { return 0; }
void Table::describe(Class<Table>& c) {
  c.methods<&Take, &Table::Deal>();
  c.method<&Table::Deal>("Give");
  c.method<[](Table& table, int rounds) { table.play(rounds, 1); }>("Play");
  c.function<[](Ref<Deck> deck, int from) { return first(deck, from); }>("First");
}

static int Take(int a, int b, int c) { return a; }
void Chair::describe(Class<Chair>& c) {}
)"));

  const ParameterNames names(folder);

  EXPECT_THAT(names.of("Table", "Deal", 2), ElementsAre("deck", "delay"));
  // A Table::Give with from and to exists as well, but describe() offers Deal to scripts under
  // this name.
  EXPECT_THAT(names.of("Table", "Give", 2), ElementsAre("deck", "delay")) << "described so";
  EXPECT_THAT(names.of("Table", "Count", 1), ElementsAre("faceDown")) << "without the object";
  EXPECT_THAT(names.of("Table", "Play", 1), ElementsAre("rounds"));
  EXPECT_THAT(names.of("Table", "First", 2), ElementsAre("deck", "from"));
  EXPECT_THAT(names.of("Table", "Take", 3), ElementsAre("place", "cards", "done"));
  // Both functions called Take have three parameters, so the number can't decide. They differ in
  // where they stand: this one comes after Table::describe and before Chair's.
  EXPECT_THAT(names.of("Chair", "Take", 3), ElementsAre("a", "b", "c"));
  EXPECT_THAT(names.of("Table", "inlined", 2), ElementsAre("title", "rows"));
  // The source defines it for an int and for a string, each time with two parameters.
  EXPECT_THAT(names.of("Table", "Twice", 2), IsEmpty()) << "two forms can't be told apart";
  EXPECT_THAT(names.of("Table", "Deal", 3), IsEmpty());
}
