/*
 * Looks for components and objects downwards, upwards, by path and by type, directly and through
 * names as scripts do. The fixture builds one small tree with an inactive branch and a disabled
 * component, and the tests compare results with its members. Its types cover a base class, an
 * interface that is not a component, and components that need others. Lists of results are
 * compared as text, which shows their order too.
 */
#include "engine/scene/scene_fixture.h"

namespace engine {
namespace {

// Not a component itself, so a search for it has to find components by what they implement. The
// virtual destructor also lets `names` cast from it to Component.
struct Clickable {
  virtual ~Clickable() = default;
  static void describe(Class<Clickable>& c) { c.name("Test.Clickable"); }
};

class Graphic : public Component {
 public:
  static void describe(Class<Graphic>& c) {
    c.name("Test.Graphic").base<Component>().needs<RectTransform>();
  }
};

class Image : public Graphic {
 public:
  static void describe(Class<Image>& c) { c.name("Test.Image").base<Graphic>(); }
};

class Button : public Graphic, public Clickable {
 public:
  static void describe(Class<Button>& c) {
    c.name("Test.Button").base<Graphic>().implements<Clickable>().needs<Image>();
  }
};

class SearchTest : public SceneTest {
 protected:
  // window(Graphic) / [hidden(Button) / deep(Button)], row(Button) / icon(Image)
  SceneObject* window = make("window", nullptr, classOf<Graphic>());
  SceneObject* hidden = make("hidden", window, classOf<Button>());
  SceneObject* deep = make("deep", hidden, classOf<Button>());
  SceneObject* row = make("row", window, classOf<Button>());
  SceneObject* icon = make("icon", row, classOf<Image>());
  SearchTest() {
    // This makes deep inactive as well, though deep itself stays switched on.
    hidden->setActive(false);
    // Searches go by whether the object is active, so this disabled image is still found.
    icon->get<Image>()->setEnabled(false);
  }

  static SceneObject* make(const std::string& name, SceneObject* parent, const ClassInfo& kind) {
    return SceneObject::create(name, parent ? &parent->transform() : nullptr, {&kind});
  }
  template <class T>
  static std::string names(const std::vector<T*>& found) {
    std::string text;
    for (T* component : found) text += dynamic_cast<Component*>(component)->toText() + " ";
    return text;
  }
};

TEST_F(SearchTest, NeededComponentsComeFirst) {
  EXPECT_EQ(names(row->getAll<Component>()), "row (RectTransform) row (Image) row (Button) ");
  row->add<Button>();  // several of a kind, but what it needs is there
  EXPECT_EQ(names(row->getAll<Component>()),
            "row (RectTransform) row (Image) row (Button) row (Button) ");
  // A needed component may be destroyed; the buttons that asked for it stay.
  destroyNow(row->get<Image>());
  EXPECT_EQ(names(row->getAll<Graphic>()), "row (Button) row (Button) ");
  // An interface can be searched for but not added.
  EXPECT_THROW(row->add(classOf<Clickable>()), std::invalid_argument);
}

TEST_F(SearchTest, Below) {
  // An object comes before its children, with its components in the order they were added. The
  // hidden branch is left out whole.
  EXPECT_EQ(names(window->getAllBelow<Graphic>()),
            "window (Graphic) row (Image) row (Button) icon (Image) ");
  EXPECT_EQ(names(window->getAllBelow<Clickable>(Search::InactiveToo)),
            "hidden (Button) deep (Button) row (Button) ");
  EXPECT_EQ(window->getBelow<Clickable>(), row->get<Button>());
  // The search begins at the object itself, and as that is inactive it finds nothing, not even its
  // own button.
  EXPECT_EQ(hidden->getBelow<Button>(), nullptr);
  EXPECT_EQ(hidden->get<Button>(), hidden->getBelow<Button>(Search::InactiveToo));
}

TEST_F(SearchTest, Above) {
  EXPECT_EQ(icon->getAbove<Graphic>(), icon->get<Image>());
  // With false as the second argument the search begins at the parent.
  EXPECT_EQ(icon->getAbove<Graphic>(Search::ActiveOnly, false), row->get<Image>());
  // Inactive objects on the way up are passed over, not treated as the end: deep and hidden are
  // skipped and the window is found.
  EXPECT_EQ(deep->getAbove<Graphic>(), window->get<Graphic>());
  EXPECT_EQ(deep->getAbove<Clickable>(Search::InactiveToo, false), hidden->get<Button>());
  EXPECT_EQ(window->getAbove<Graphic>(Search::InactiveToo, false), nullptr);
}

TEST_F(SearchTest, InTheLoadedScenes) {
  SceneObject* stays = make("main", nullptr, classOf<Image>());
  stays->surviveSceneChanges();
  SceneObject* last = make("icon", nullptr, classOf<Graphic>());
  EXPECT_EQ(findObject("window/row/icon"), icon);
  EXPECT_EQ(findObject("row/icon"), nullptr);  // a path begins at a root
  EXPECT_EQ(findObject("window/hidden"), nullptr);
  SceneObject* shown = make("hidden", window, classOf<Image>());
  EXPECT_EQ(findObject("window/hidden"), shown);  // an inactive one of its name is no obstacle
  destroyNow(shown);
  EXPECT_EQ(findObject("icon"), last);  // roots first
  EXPECT_EQ(findObject("row"), row);
  EXPECT_EQ(findObject("deep"), nullptr);
  EXPECT_EQ(findObject("main"), stays);
  // Survivors come after the objects of the loaded scene. The root called icon has only a Graphic,
  // which is no Image.
  EXPECT_EQ(names(findComponents(classOf<Image>())), "row (Image) icon (Image) main (Image) ");
  EXPECT_EQ(findComponents(classOf<Clickable>(), Search::InactiveToo).size(), 3u);
  EXPECT_EQ(findComponent<Clickable>(), row->get<Button>());
}

// As scripts and animations reach objects.
TEST_F(SearchTest, ByName) {
  // Fails the test if the method cannot be called, so an empty result means that the method
  // returned nothing or null.
  auto call = [](Object& object, std::string_view method, std::vector<Value> arguments) {
    Value result;
    EXPECT_TRUE(callMethod(object, method, arguments, &result)) << method;
    return result;
  };
  // Types are given by their described name, and true stands for `Search::InactiveToo`.
  EXPECT_EQ(call(*window, "getBelow", {"Test.Clickable", true}), Value(hidden->get<Button>()));
  EXPECT_EQ(call(*window, "getAllBelow", {"Test.Image"}).list().size(), 2u);
  EXPECT_EQ(call(*icon, "getAbove", {"Test.Graphic", false, false}), Value(row->get<Image>()));
  const Value added = call(*icon, "add", {"Test.Button"});
  EXPECT_EQ(added, Value(icon->get<Button>()));
  EXPECT_EQ(call(*window, "find", {"window/row"}), Value(row));
  EXPECT_EQ(getField(*icon->get<Image>(), "object"), Value(icon));

  Transform& transform = row->transform();
  // Sets a single part of the vector; x and z keep their 0.
  setField(transform, "localPosition.y", 3);
  EXPECT_EQ(transform.localPosition(), Vec3(0, 3, 0));
  setField(transform, "anchoredPosition", Vec2(1, 2));
  // The anchored position replaces x and y, so the 3 set before is gone.
  EXPECT_EQ(getField(transform, "position"), Value(Vec3(1, 2, 0)));
  // An empty value stands for no parent.
  EXPECT_EQ(call(transform, "setParent", {Value(), false}), Value());
  EXPECT_EQ(transform.parent(), nullptr);
  // The window only carries the call; what is copied is the row passed as argument.
  EXPECT_EQ(call(*window, "copy", {Value(row)}).object()->name(), "row(Clone)");
}

TEST_F(SearchTest, Layers) {
  EXPECT_EQ(layerNumber("Default"), 0);
  // `nameLayer` gives back the number, which is what `layerName` takes.
  EXPECT_EQ(layerName(nameLayer(20, "UIAlways")), "UIAlways");
  EXPECT_EQ(layerNumber("UIAlways"), 20);
  EXPECT_EQ(layerNumber("Nowhere"), -1);
  EXPECT_EQ(layerNumber(""), -1);
  window->setLayer(31);
  // 31 is the highest layer. One beyond it is logged and the object keeps the layer it had.
  window->setLayer(32);
  log.expect("no layer 32");
  EXPECT_EQ(window->layer(), 31);
}

}  // namespace
}  // namespace engine
