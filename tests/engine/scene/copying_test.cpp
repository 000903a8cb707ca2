/*
 * Copies objects and renews used copies after their template, then compares every part that could
 * go wrong. Table has described fields of many kinds, from numbers to references deep in lists,
 * maps and values, and Sign changes a Table when it starts. References to something inside the
 * copied tree must lead to its counterpart in the copy, while those to something outside stay.
 * renew works on the used copy in place and answers false when that copy no longer fits the
 * template.
 */
#include <gmock/gmock.h>

#include "engine/object/asset.h"
#include "engine/scene/renewal.h"
#include "engine/scene/scene_fixture.h"
#include "support/readings.h"

namespace engine {
namespace {

class Paint : public Asset {
 public:
  static void describe(Class<Paint>& c) {
    c.name("Test.Paint").base<Asset>();
    c.field<&Paint::color>();
  }
  void onLoaded() override { ++loaded; }
  Color color;
  // Not described, so a copy starts at 0 and counts its own call of onLoaded.
  int loaded = 0;
};

// Holds slots within slots, so references have to be found at any depth of a list.
struct Slot {
  static void describe(Class<Slot>& c) {
    c.name("Test.Slot");
    c.field<&Slot::card>();
    c.field<&Slot::inner>();
  }
  Ref<SceneObject> card;
  std::vector<Slot> inner;
};

class Table : public Component {
 public:
  static void describe(Class<Table>& c) {
    c.name("Test.Table").base<Component>().needs<RectTransform>();
    c.field<&Table::seats_>("seats");
    c.field<&Table::isOpen>();
    c.field<&Table::radius>();
    // Not stored: a copy gets the default of 1, and renewing leaves the value to a listener.
    c.field<&Table::round>().stored(false);
    c.field<&Table::title>();
    c.field<&Table::self>();
    c.field<&Table::slot>();
    c.field<&Table::maybe>();
    c.field<&Table::byName>();
    c.field<&Table::any>();
    c.field<&Table::paint>();
    c.field<&Table::outside>();
    c.field<&Table::closed>();
    // A property has no field to copy, so its value passes through speed and setSpeed.
    c.property<&Table::speed, &Table::setSpeed>().stored();
  }
  int speed() const { return speed_; }
  void setSpeed(int speed) { speed_ = speed; }
  void setSeats(int seats) { seats_ = seats; }
  int seats() const { return seats_; }

  bool isOpen = false;
  float radius = 0;
  int round = 1;
  std::string title;
  Ref<Table> self;
  Slot slot;
  std::optional<Ref<Transform>> maybe;
  std::map<std::string, std::vector<Ref<Component>>> byName;
  Value any;
  Ref<Paint> paint;
  Ref<SceneObject> outside;
  // A copy comes without it, although the field is described.
  Callback<void()> closed;

 private:
  int seats_ = 0;
  int speed_ = 0;
};

class CopyingTest : public SceneTest {};

TEST_F(CopyingTest, CopyOfACopyIsATreeOfItsOwn) {
  auto paint = make<Paint>();
  SceneObject* outside = SceneObject::create("outside");
  SceneObject* source = SceneObject::create("table", nullptr, {&classOf<Table>()});
  SceneObject* card = SceneObject::create("card", &source->transform());
  card->setActive(false);
  card->setLayer(5);
  auto* table = source->get<Table>();
  table->setEnabled(false);
  table->setSeats(4);
  table->isOpen = true;
  table->radius = 2.5f;
  table->round = 7;
  table->title = "a title that is longer than a short text";
  table->self = table;
  table->slot = {card, {{card, {}}}};
  table->maybe = &card->transform();
  table->byName["all"] = {table, &card->transform()};
  // The references sit inside untyped values here, one to the tree and one, deeper down, to the
  // outside.
  table->any = Value::List{Value(card), Value(Dict{{"outside", Value(outside)}}), 3};
  table->paint = paint;
  table->outside = outside;
  table->closed = [] {};
  table->setSpeed(9);

  // Copying twice and destroying the one between shows references that still lead to the first
  // copy.
  Ref<SceneObject> first = copy(source);
  SceneObject* second = copy(first);
  destroyNow(first);  // the second needs nothing of it
  freeDestroyed();
  // Each copying adds to the name of the topmost object; the card below keeps its name.
  EXPECT_EQ(second->name(), "table(Clone)(Clone)");
  ASSERT_EQ(second->transform().childCount(), 1);
  SceneObject* newCard = &second->transform().child(0)->object();
  EXPECT_EQ(newCard->name(), "card");
  EXPECT_FALSE(newCard->activeSelf());
  EXPECT_EQ(newCard->layer(), 5);
  // The transform, which Table needs as a rectangle, and the Table itself.
  EXPECT_EQ(second->components().size(), 2u);

  auto* copied = second->get<Table>();
  EXPECT_FALSE(copied->enabled());
  EXPECT_EQ(copied->seats(), 4);
  EXPECT_TRUE(copied->isOpen);
  EXPECT_EQ(copied->radius, 2.5f);
  // The source has 7, but round isn't stored.
  EXPECT_EQ(copied->round, 1);
  EXPECT_EQ(copied->title, table->title);
  EXPECT_EQ(copied->speed(), 9);
  EXPECT_EQ(copied->self, copied);
  EXPECT_EQ(copied->slot.card, newCard);
  EXPECT_EQ(copied->slot.inner.at(0).card, newCard);
  EXPECT_EQ(*copied->maybe, &newCard->transform());
  EXPECT_EQ(copied->byName["all"], (std::vector<Ref<Component>>{copied, &newCard->transform()}));
  EXPECT_EQ(copied->any.list()[0], Value(newCard));
  EXPECT_EQ(copied->any.list()[1].dict().get("outside"), Value(outside));
  EXPECT_EQ(copied->paint, paint);
  EXPECT_EQ(copied->outside, outside);
  EXPECT_FALSE(copied->closed);
}

TEST_F(CopyingTest, AUsedCopyCanBeRenewed) {
  const Ref<SceneObject> source = SceneObject::createTemplate("table");
  auto* table = source->add<Table>();
  SceneObject* card = SceneObject::create("card", &source->transform());
  // Has the same name as the first card, so the name alone can't tell which is which.
  SceneObject::create("card", &source->transform())->setActive(false);
  table->title = "new";
  table->slot.card = card;
  table->closed = [] {};
  table->setSpeed(9);
  source->transform().makeRect().setSizeDelta({30, 40});

  // What isn't stored is the business of its class.
  const ListenerId roundsBegin = onRenewed<Table>([](Table& table) { table.round = 1; });

  SceneObject* used = copy(source, &SceneObject::create("hall")->transform());
  Transform& place = used->transform();
  auto* usedTable = used->get<Table>();
  usedTable->title = "old";
  // Points to the copy's own root, where the template points to its card.
  usedTable->slot.card = used;
  usedTable->round = 7;
  usedTable->setSpeed(1);
  usedTable->setEnabled(false);
  place.rect()->setAnchorMax({1, 1});
  place.rect()->setSizeDelta({5, 5});
  place.child(0)->object().setLayer(3);
  SceneObject::create("guest", &place)->transform().setSiblingIndex(0);
  // The children are now guest, second card, first card. Renewing has to put the cards back in
  // order and the guest, which the template doesn't know, behind them.
  place.child(1)->setSiblingIndex(2);
  used->setActive(false);
  ASSERT_TRUE(renew(*used, *source));
  // The measure for the renewed one. It gets a guest and is switched off as well, because renewing
  // keeps both of these.
  SceneObject* fresh = copy(source, &SceneObject::create("hall")->transform());
  fresh->setActive(false);
  SceneObject::create("guest", &fresh->transform());
  EXPECT_THAT(differences(readAll(*fresh), readAll(*used)), testing::IsEmpty());
  // The reference leads to the copy's own card again, not to the template's.
  EXPECT_EQ(usedTable->slot.card, &place.child(0)->object());

  // With a card gone the children no longer match the template, and renewing is refused.
  destroy(&place.child(1)->object());
  EXPECT_FALSE(renew(*used, *source));
  // The list of listeners outlives the test, so this one has to be taken out.
  renewed.remove(roundsBegin);
}

// As when scripts write onto a part that has no text.
TEST_F(CopyingTest, WhatNeedsARectangleKeepsIt) {
  struct Picture : Component {
    static void describe(Class<Picture>& c) {
      c.name("Test.Picture").base<Component>().needs<RectTransform>();
    }
  };
  const Ref<SceneObject> source = SceneObject::createTemplate("table");
  SceneObject* used = copy(source);
  // The template has no rectangle, so renewing takes this one away as long as no component needs
  // it.
  used->transform().makeRect();
  EXPECT_TRUE(renew(*used, *source));
  EXPECT_FALSE(used->transform().rect());
  used->add<Picture>();
  // Picture isn't in the template and needs the rectangle, so renew answers false and the
  // rectangle stays.
  EXPECT_FALSE(renew(*used, *source));
  EXPECT_TRUE(used->transform().rect());
}

// As texts do that follow the player's language.
struct Sign : Component {
  static void describe(Class<Sign>& c) {
    c.name("Test.Sign").base<Component>();
    c.field<&Sign::table>();
  }
  Ref<Table> table;  // its own unless set
  void onCreated() override {
    // onStarted relies on table, so unless one is set, the object must have a Table by now.
    if (!table) table = object().get<Table>();
  }
  void onStarted() override { table->title = "in the player's language"; }
};

TEST_F(CopyingTest, WhatIsRenewedDressesItselfAgain) {
  const Ref<SceneObject> source = SceneObject::createTemplate("table");
  source->add<Table>()->title = "as authored";
  source->add<Sign>();
  SceneObject* used = copy(source);
  // The first round sees an ordinary start, the second a start after renewing. Renewing puts the
  // authored title back, so the text is right only if onStarted runs again.
  for (int use = 0; use < 2; ++use) {
    frame();
    EXPECT_EQ(used->get<Table>()->title, "in the player's language") << use;
    used->setActive(false);
    ASSERT_TRUE(renew(*used, *source));
    used->setActive(true);
  }
}

// A window that starts may end an effect that has just started, and play it again.
TEST_F(CopyingTest, WhatIsRenewedWhileOthersStartStartsAgain) {
  // Lets a test run its own code in the middle of a frame, while components are being started.
  struct Starting : Component {
    static void describe(Class<Starting>& c) { c.name("Test.Starting").base<Component>(); }
    void onStarted() override { then(); }
    std::function<void()> then;
  };
  const Ref<SceneObject> source = SceneObject::createTemplate("table");
  source->add<Table>();
  source->add<Sign>();
  SceneObject* used = copy(source);
  // Runs within the single frame below. Sign has to start once more before that frame ends, or the
  // title would stay as the template has it.
  SceneObject::create("window")->add<Starting>()->then = [&] {
    used->setActive(false);
    ASSERT_TRUE(renew(*used, *source));
    used->setActive(true);
  };
  frame();
  EXPECT_EQ(used->get<Table>()->title, "in the player's language");
}

TEST_F(CopyingTest, TemplatesLieOutsideAllScenes) {
  SceneObject* source = SceneObject::create("table", nullptr, {&classOf<Table>()});
  Ref<SceneObject> stored = makeTemplate(source);
  // With the source gone, the searches below could meet nothing but the template, and they must
  // not find it.
  destroyNow(source);
  EXPECT_TRUE(stored->isTemplate());
  EXPECT_EQ(stored->name(), "table");
  EXPECT_EQ(findObject("table"), nullptr);
  EXPECT_TRUE(findComponents(classOf<Table>(), Search::InactiveToo).empty());
  EXPECT_TRUE(stored->getBelow<Table>());  // its own flags count

  stored->get<Table>()->radius = 3;
  stored->transform().setLocalPosition({1, 2, 3});
  SceneObject* parent = SceneObject::create("parent");
  parent->transform().setLocalPosition({10, 0, 0});
  // With a parent alone, the copy keeps the template's local position.
  SceneObject* below = copy(stored, &parent->transform());
  EXPECT_EQ(below->get<Table>()->radius, 3);
  EXPECT_EQ(below->transform().localPosition(), Vec3(1, 2, 3));
  // A position that is given counts in the world: 0 below a parent at 10 is -10 locally.
  EXPECT_EQ(copy(stored, Vec3(0), Quat(), &parent->transform())->transform().localPosition(),
            Vec3(-10, 0, 0));
  destroyNow(stored);
}

TEST_F(CopyingTest, AnyObjectCanBeCopied) {
  auto paint = make<Paint>();
  paint->setName("red");
  paint->color = {1, 0, 0, 1};
  Ref<Paint> mixed = copyObject(paint).as<Paint>();
  EXPECT_EQ(mixed->name(), "red(Clone)");
  EXPECT_EQ(mixed->color, paint->color);
  // The copied asset is told that it is loaded, like one that comes from a file.
  EXPECT_EQ(mixed->loaded, 1);

  auto* table = SceneObject::create("table")->add<Table>();
  // Copying a component copies the whole object it sits on, and gives back the component's
  // counterpart there.
  Ref<Table> fellow = copyObject(table).as<Table>();
  ASSERT_TRUE(fellow);
  EXPECT_NE(fellow, table);
  EXPECT_EQ(fellow->name(), "table(Clone)");
  // Copying nothing throws instead of giving back an empty reference.
  EXPECT_THROW(copy(nullptr), MissingObject);
}

}  // namespace
}  // namespace engine
