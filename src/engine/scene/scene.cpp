/*
 * Keeps the loaded scenes in one list and changes that list between frames. `load` and `unload`
 * only queue a Change and hand back its operation; LifeCycle::changeScenes takes the queue later
 * and lets `perform` open or close the scene. A source begins to fill its scene inside `load`,
 * while that scene isn't in the list yet. What the functions share sits in Scene::all(): the list,
 * the active scene, the survivors, the queue and the sources by name.
 */
#include "engine/scene/scene.h"

#include "engine/base/log.h"
#include "engine/scene/life_cycle.h"

namespace engine {

// Without a scene it is an unload: changeScenes and perform tell the two kinds apart by that
// alone.
struct Scene::Change {
  Ref<Operation> operation;
  std::string name;
  Ref<Scene> scene;       // of a load
  Ref<Operation> filled;  // by its source
  bool inPlaceOfAll = false;

  void perform();
};

struct Scene::All {
  std::vector<Ref<Scene>> loaded;
  Ref<Scene> active, survivors;
  std::vector<Change> changes;
  std::map<std::string, Source> sources;
  bool isClosing = false;  // what is created now stays asleep
};
Scene::All& Scene::all() {
  static auto* const all = new All;  // what is left when the program ends stays as it is
  return *all;
}

std::vector<SceneObject*> Scene::roots() const {
  std::vector<SceneObject*> roots;
  for (auto& root : roots_) roots.push_back(root.object);
  return roots;
}

std::vector<SceneObject*> Scene::allRoots() {
  std::vector<SceneObject*> roots;
  auto add = [&](const Scene* scene) {
    for (auto& root : scene->roots_) roots.push_back(root.object);
  };
  // Loaded scenes in the order in which they were opened, then the survivors, so searches meet
  // those last. It asks the field, as survivors() would make a scene just for looking.
  for (const Scene* scene : all().loaded) add(scene);
  if (all().survivors) add(all().survivors);
  return roots;
}

// Subtracted as doubles and narrowed only then, so fractions of a second aren't lost after a long
// run.
float Scene::age() const { return static_cast<float>(LifeCycle::time() - loadedAt_); }

void Scene::add(SceneObject& object) {
  // Only roots carry `scene_`, so an object below a parent in this very scene goes on and becomes
  // a root.
  if (object.scene_ == this) return;
  object.transform().setParent(nullptr);
  object.transform().moveTo(nullptr, this);
  LifeCycle::refresh(object);
}

// --- Which scenes there are ---

Scene& Scene::active() {
  // Made on demand, also after the last loaded scene was closed. While everything closes it isn't
  // opened, so it isn't in the list and destroyAll closes it by itself.
  if (!all().active) {
    all().active = make<Scene>();
    if (!all().isClosing) all().active->open();
  }
  return *all().active;
}

Scene& Scene::survivors() {
  if (!all().survivors) {
    all().survivors = make<Scene>();
    // Set by hand instead of through open(): outside the list, a load in place of all doesn't
    // close it and find() doesn't meet it.
    all().survivors->isLoaded_ = !all().isClosing;
  }
  return *all().survivors;
}

Scene* Scene::find(const std::string& name) {
  for (Scene* scene : all().loaded) {
    // "Hall" finds a scene loaded as "Res/Levels/Hall". When several fit, the one opened first
    // wins.
    if (scene->loadedAs_ == name || scene->name() == name) return scene;
  }
  return nullptr;
}

bool Scene::makeActive(const std::string& name) {
  Scene* scene = find(name);
  if (scene) all().active = scene;
  return scene != nullptr;
}

void Scene::open() {
  all().loaded.emplace_back(this);
  isLoaded_ = true;
  loadedAt_ = LifeCycle::time();
}

void Scene::close() {
  // The list may hold the last reference, and the erase below drops it.
  Ref<Scene> self = this;
  isLoaded_ = false;
  std::erase(all().loaded, self);
  // The scene opened last of those left takes over. With none left, active() makes a new one when
  // asked.
  if (all().active == self) {
    all().active = all().loaded.empty() ? nullptr : all().loaded.back();
  }
  while (!roots_.empty()) destroyNow(roots_.front().object);
  destroyNow(this);
}

void LifeCycle::destroyAll() {
  Scene::All& all = Scene::all();
  for (Scene::Change& change : std::exchange(all.changes, {})) change.operation->finish(false);
  all.isClosing = true;
  // Walks a copy, because close() takes each scene out of the list.
  for (Scene* scene : std::vector(all.loaded)) scene->close();
  if (all.survivors) all.survivors->close();
  // Hooks that ran above may have made a new active scene, which the list doesn't know.
  if (all.active) all.active->close();
  all.isClosing = false;
  destroyDoomed();
}

// --- Loading and unloading ---

void Scene::define(const std::string& name, Source source) {
  all().sources[name] = std::move(source);
}
void Scene::undefine(const std::string& name) { all().sources.erase(name); }

Ref<Operation> Scene::load(const std::string& name, bool inPlaceOfAll) {
  Change load{make<Operation>(), name, make<Scene>(), make<Operation>(), inPlaceOfAll};
  load.scene->loadedAs_ = name;
  // For "Res/Levels/Hall" the last slash is at 10, so the name starts at 11: "Hall". Without a
  // slash, npos + 1 wraps to 0 and the whole name stays.
  load.scene->setName(name.substr(name.rfind('/') + 1));
  auto found = all().sources.find(name);
  if (found == all().sources.end()) {
    log::error("there is no scene \"" + name + "\"");
    load.filled->finish(false);
  } else {
    try {
      // Calls a copy of the function, so a source may redefine or undefine its own name while it
      // runs.
      Source(found->second)(load.scene, load.filled);
    } catch (...) {
      log::currentException();
      load.filled->finish(false);
    }
  }
  // Queued even when it has failed already, so the caller has the operation in hand before it
  // finishes.
  all().changes.push_back(load);
  return load.operation;
}

Ref<Operation> Scene::unload(const std::string& name) {
  return all().changes.emplace_back(Change{make<Operation>(), name}).operation;
}

void LifeCycle::changeScenes() {
  // Those that begin during these changes come in the next frame.
  std::vector<Scene::Change> waiting;
  // Takes the queue out whole, so that a change asked for during perform() doesn't disturb this
  // loop.
  for (Scene::Change& change : std::exchange(Scene::all().changes, {})) {
    if (change.scene) change.operation->setProgress(change.filled->progress());
    // An unload comes after the loads of that name that were asked for before.
    bool isDue = change.scene ? change.filled->isDone()
                              : std::none_of(waiting.begin(), waiting.end(), [&](auto& earlier) {
                                  // With "Hall" still filling, an unload of "Hall" waits behind
                                  // it. Once the load is due, both are done in the same pass, load
                                  // first. Loads don't wait for each other.
                                  return earlier.name == change.name;
                                });
    if (isDue)
      change.perform();
    else
      waiting.push_back(std::move(change));
  }
  auto& changes = Scene::all().changes;
  // Back to the front, so the order of asking holds for the next frame.
  changes.insert(changes.begin(), waiting.begin(), waiting.end());
}

void Scene::Change::perform() {
  if (!scene) {
    Scene* loaded = find(name);
    if (loaded)
      loaded->close();
    else
      log::error("the scene \"" + name + "\" isn't loaded");
    return operation->finish(loaded != nullptr);
  }
  if (filled->failed()) {
    // Never opened, but its source may have put objects into it, which go with it.
    scene->close();
    return operation->finish(false);
  }

  // Copied before the new scene opens, so it isn't among those closed below.
  const std::vector<Ref<Scene>> before = all().loaded;
  scene->open();
  if (inPlaceOfAll) {
    // Active before the others close: their hooks then find the new scene as the active one, and
    // close() needn't choose another.
    all().active = scene;
    for (Scene* other : before) other->close();
  }
  // Roots filled in while the scene was loading have their own flag on but aren't active. They are
  // shown together, after the old scenes have gone, and the operation finishes last, so those who
  // wait for it come after that.
  std::vector<SceneObject*> sleeping;
  for (SceneObject* root : scene->roots()) {
    if (root->activeSelf() && !root->isActive()) sleeping.push_back(root);
  }
  LifeCycle::show(sleeping);
  operation->finish();
}

void Scene::describe(Class<Scene>& c) {
  c.name("Scene").base<Object>();
  c.property<&Scene::isLoaded>();
  c.property<&Scene::age>();
  c.property<[](const Scene& self) {
    auto roots = self.roots();
    return std::vector<Ref<SceneObject>>(roots.begin(), roots.end());
  }>("roots");
  c.function<[] { return &Scene::active(); }>("active");
  c.function<[](const std::string& name) { return Scene::makeActive(name); }>("makeActive");
  c.function<[](const std::string& name) { return Scene::find(name); }>("find");
  c.function<[](const std::string& name, bool inPlaceOfAll) {
     return Scene::load(name, inPlaceOfAll);
   }>("load")
      .defaults({false});
  c.function<[](const std::string& name) { return Scene::unload(name); }>("unload");
}

}  // namespace engine
