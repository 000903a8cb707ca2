/*
 * Tests how classes describe themselves to scripts, using a small zoo made for it. Each describe()
 * registers members by pointer, and the tests then reach fields and methods by name through
 * setField(), getField() and callMethod(), or through the ClassInfo itself. Dog also asks
 * replacement slots in its constructor and in Bark(). These slots are global, so a test that fills
 * one sees to it that it is cleared again. The last tests deal with references to destroyed
 * objects and the comparison of values.
 */
#include "engine/object/class_info.h"

#include <gtest/gtest.h>

#include "engine/object/local_call.h"

namespace engine {
namespace {

struct Greeter {
  virtual ~Greeter() = default;
  static void describe(Class<Greeter>& c) { c.name("Greeter"); }
  virtual std::string Greet() = 0;
};

class Animal : public Object {
 public:
  static void describe(Class<Animal>& c) {
    c.name("Zoo.Animal");
    // No string is given: the name by which a field is found comes from the member itself.
    c.field<&Animal::weight>();
    c.field<&Animal::place>();
    c.field<&Animal::friends>();
    c.field<&Animal::count>();
    c.field<&Animal::legs>();
    c.property<&Animal::age, &Animal::setAge>();
    c.method<&Animal::eat>();
    c.method<&Animal::measure>();
    c.method<&Animal::next>();
  }
  int age() const { return age_; }
  void setAge(int age) { age_ = age; }
  std::string eat(const std::string& food) { return name() + " eats " + food; }
  // The reference parameters are results, not arguments: a call by name passes none and gets true,
  // 1.5 and 4 back.
  bool measure(float& height, int& legs) {
    height = 1.5f;
    legs = 4;
    return true;
  }
  // The parameter is argument and result at once: 4 becomes 5, so the results are 50 and 5.
  int next(InOut<int> index) { return ++index.value * 10; }

  float weight = 2;
  Vec3 place{1, 2, 3};
  std::vector<Ref<Animal>> friends;
  static inline int count = 7;
  static constexpr int legs = 4;

 private:
  int age_ = 3;
};

// What only scripts call: no members of the class. The second is called on a dog.
class Dog;
// Doesn't ask a replacement slot as Bark() does; a replacement takes effect where the function is
// called by name.
static std::string Fetch(const std::string& what) { return "a " + what; }
static int Tire(Dog& dog, int by);

class Dog : public Animal, public Greeter {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<Dog>& c) {
    c.name("Zoo.Dog").base<Animal>().implements<Greeter>();
    c.method<&Dog::Bark>();
    c.methods<&Fetch, &Tire>();
  }
  Dog() {
    // barks already has the 0 from its declaration here. A replacement takes over the rest of the
    // constructor, so barks stays 0 unless it sets it.
    if (auto& fix = constructorHotfix<Dog>) {
      fix(this);
      return;
    }
    barks = 1;
  }
  int Bark(int times) {
    if (auto& fix = hotfix<&Dog::Bark>) return fix(this, times);
    return barks * times;
  }
  std::string Greet() override { return "woof"; }
  int barks = 0;
};

static int Tire(Dog& dog, int by) { return dog.barks -= by; }

TEST(ClassInfo, KindsAndNames) {
  auto dog = make<Dog>();
  EXPECT_EQ(&ClassInfo::find("Zoo.Dog"), &dog->classInfo());
  EXPECT_EQ(&ClassInfo::find("Dog"), &dog->classInfo());
  EXPECT_THROW(ClassInfo::find("Cat"), std::invalid_argument);
  Ref<Object> object = dog;
  EXPECT_TRUE(object->isA(classOf<Animal>()));
  EXPECT_TRUE(object->isA(classOf<Greeter>()));
  EXPECT_FALSE(make<Animal>()->isA(classOf<Dog>()));
  Ref<Greeter> greeter = object.as<Greeter>();
  ASSERT_TRUE(greeter);
  EXPECT_EQ(greeter->Greet(), "woof");
  // Greeter is no Object and only a second base, yet the reference keeps the identity of the dog.
  EXPECT_EQ(greeter.id(), dog.id());
  EXPECT_TRUE(ClassInfo::find("Zoo.Dog").make()->isA(classOf<Dog>()));
}

TEST(ClassInfo, FieldsByName) {
  auto dog = make<Dog>();
  setField(*dog, "weight", 5);
  EXPECT_EQ(dog->weight, 5);
  setField(*dog, "place.y", 0.5);
  EXPECT_EQ(dog->place, Vec3(1, 0.5f, 3));
  // A text is converted if it reads as a number, otherwise WrongValue is thrown. An unknown part,
  // a constant or an index past the end throws std::invalid_argument instead.
  setField(*dog, "age", "12");
  EXPECT_EQ(getField(*dog, "age"), Value(12));
  EXPECT_EQ(getField(*dog, "count"), Value(7));
  auto other = make<Animal>();
  setField(*dog, "friends", Value::List{Value(other)});
  EXPECT_EQ(dog->friends.at(0), other);
  setField(*dog, "friends.0", dog);
  EXPECT_EQ(getField(*dog, "friends.0"), Value(dog));
  EXPECT_THROW(setField(*dog, "friends.1", dog), std::invalid_argument);
  setField(*dog, "friends.0", nullptr);
  EXPECT_EQ(getField(*dog, "legs"), Value(4));
  EXPECT_THROW(setField(*dog, "legs", 5), std::invalid_argument);
  EXPECT_THROW(setField(*dog, "place.w", 1), std::invalid_argument);
  EXPECT_THROW(setField(*dog, "weight", "heavy"), WrongValue);
}

enum class Small : uint8_t { Top = 200 };
enum class Wide : uint32_t { Top = 1u << 31 };

// The object is not what it begins with.
class Keeper : public Greeter, public Object {
 public:
  static void describe(Class<Keeper>& c) {
    c.name("Zoo.Keeper").implements<Greeter>();
    c.field<&Keeper::small>();
    c.field<&Keeper::wide>();
    c.field<&Keeper::lowest>();
    c.field<&Keeper::highest>();
    c.field<&Keeper::born>();
  }
  std::string Greet() override { return "hello"; }
  Small small = Small::Top;
  Wide wide = Wide::Top;
  int64_t lowest = INT64_MIN;
  uint64_t highest = UINT64_MAX;
  const int born = 1990;
};

TEST(ClassInfo, WholeNumbersOfEveryWidth) {
  auto keeper = make<Keeper>();
  // The values would betray a wrong width or sign: 200 read as a signed byte is -56, and
  // UINT64_MAX read as a signed number is -1.
  const std::pair<const char*, Value> rows[] = {
      {"small", 200}, {"wide", int64_t(1) << 31}, {"lowest", INT64_MIN}, {"highest", UINT64_MAX}};
  for (auto& [name, value] : rows) {
    EXPECT_EQ(getField(*keeper, name), value) << name;
    setField(*keeper, name, 7);
    EXPECT_EQ(getField(*keeper, name), Value(7)) << name;
    setField(*keeper, name, value);
    EXPECT_EQ(getField(*keeper, name), value) << name;
  }
  EXPECT_EQ(keeper->small, Small::Top);
  EXPECT_EQ(getField(*keeper, "born"), Value(1990));
}

TEST(ClassInfo, RefusesImpossibleDescriptions) {
  // Makes sure that the name Zoo.Dog is taken, whichever tests ran before.
  classOf<Dog>();
  ClassFacts facts = classes::factsOf<Dog>();
  EXPECT_THROW(ClassInfo::describe(facts), std::logic_error);  // a second one of that name
  facts.describe = [](ClassInfo& info) {
    Class<Dog> c(info);
    // The name is new, so here the two defaults for the one parameter of Bark() are what is
    // refused.
    c.name("Zoo.Puppy").method<&Dog::Bark>().defaults({1, 2});
  };
  EXPECT_THROW(ClassInfo::describe(facts), std::logic_error);
}

TEST(ClassInfo, MethodsByName) {
  auto dog = make<Dog>();
  dog->setName("Rex");
  Value result;
  EXPECT_TRUE(callMethod(*dog, "eat", {"bone"}, &result));
  EXPECT_EQ(result.text(), "Rex eats bone");
  EXPECT_FALSE(callMethod(*dog, "fly"));

  LocalCall out;
  (*dog->classInfo().method("measure"))(dog.get(), out);
  EXPECT_EQ(out.results(), (std::vector<Value>{true, 1.5, 4}));
  LocalCall inOut({4});
  (*dog->classInfo().method("next"))(dog.get(), inOut);
  EXPECT_EQ(inOut.results(), (std::vector<Value>{50, 5}));
}

TEST(Hotfix, ReplacesMethodsAndConstructors) {
  auto dog = make<Dog>();
  EXPECT_EQ(dog->Bark(3), 3);
  hotfix<& Dog::Bark> = [](Dog* self, int times) {
    // The first replaced call gives 1 + 3 * 100 = 301 and empties the slot, so the next runs the
    // method's own body. self and times are still used after the clearing.
    hotfix<&Dog::Bark>.clear();  // a running replacement outlives its slot
    return self->barks + times * 100;
  };
  EXPECT_EQ(dog->Bark(3), 301);
  EXPECT_EQ(dog->Bark(3), 3);

  constructorHotfix<Dog>.set(Callback<void(Dog*)>([](Dog* self) { self->barks = 9; }).callable());
  EXPECT_EQ(make<Dog>()->barks, 9);
  constructorHotfix<Dog>.clear();
}

TEST(Hotfix, ReplacesPlainFunctions) {
  auto dog = make<Dog>();
  Value result;
  callMethod(*dog, "Fetch", {"stick"}, &result);
  EXPECT_EQ(result.text(), "a stick");
  hotfix<& Fetch> = [](const std::string& what) { return "no " + what; };
  callMethod(*dog, "Fetch", {"stick"}, &result);
  EXPECT_EQ(result.text(), "no stick");
  hotfix<&Fetch>.clear();

  // Tire changes the dog: 1 - 3 = -2. The replacement then works on that and gives -2 * 3 = -6.
  callMethod(*dog, "Tire", {3}, &result);
  EXPECT_EQ(result.integer(), -2);
  hotfix<& Tire> = [](Dog* self, int by) { return self->barks * by; };
  callMethod(*dog, "Tire", {3}, &result);
  EXPECT_EQ(result.integer(), -6);
  hotfix<&Tire>.clear();
}

TEST(Ref, ReadsNoneOnceDestroyed) {
  auto dog = make<Dog>();
  Dog* plain = dog;
  Ref<Animal> other = dog;
  ObjectId id = dog.id();
  // References read as null at once and throw on use, but keep their id. The plain pointer may be
  // read until freeDestroyed().
  destroyNow(dog);
  EXPECT_FALSE(other);
  EXPECT_EQ(other, nullptr);
  EXPECT_EQ(other.id(), id);
  EXPECT_THROW(other->age(), MissingObject);
  EXPECT_EQ(plain->barks, 1);  // the memory stays until the frame ends
  EXPECT_EQ(Value(other), Value());
  freeDestroyed();
}

TEST(Value, ComparesByContentOrIdentity) {
  auto a = make<Animal>(), b = make<Animal>();
  EXPECT_EQ(Value(5), Value(5.0));
  // Equal values must have equal hashes, or a hashed lookup with 5.0 would miss 5.
  EXPECT_EQ(Value(5).hash(), Value(5.0).hash());
  EXPECT_FALSE(Value(5) == Value("5"));
  // The same 64 bits, but two different numbers, 2^63 and -2^63.
  EXPECT_FALSE(Value(uint64_t(1) << 63) == Value(INT64_MIN));
  EXPECT_EQ(Value(a), Value(Ref<Object>(a)));
  EXPECT_FALSE(Value(a) == Value(b));
  Dict first{{"x", 1}, {"y", 2}}, second{{"y", 2}, {"x", 1}};
  EXPECT_EQ(Value(first), Value(second));
  // Setting an existing key keeps its place in the order, though order doesn't count in the
  // comparison.
  first.set("x", 3);
  EXPECT_EQ(first.begin()->key, "x");
  EXPECT_EQ(Value(Value::List{true, 0.5, "a", Value()}).toText(), "[True, 0.5, a, ]");
}

}  // namespace
}  // namespace engine
