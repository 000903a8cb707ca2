#include "engine/content/bundle.h"

#include "engine/base/folders.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/base/zip.h"
#include "engine/content/asset_kind.h"
#include "engine/content/content_reader.h"
#include "engine/content/loads.h"
#include "engine/object/asset.h"
#include "engine/scene/scene.h"

namespace engine {

// An asset's file, read and decoded.
struct AssetContent {
  Json json;
  AssetKind::Make make;                 // of kinds with a format of their own
  std::vector<std::string> references;  // the names of the assets that it refers to
};

namespace {

// None when it is damaged.
using Reading = std::shared_future<std::shared_ptr<AssetContent>>;

// An asset on its way from its content to its object.
struct Making {
  explicit Making(const std::string& name, std::shared_ptr<AssetContent> content)
      : content(std::move(content)), reader(name, links) {}

  std::shared_ptr<AssetContent> content;
  std::vector<AssetLink> links;
  ContentReader reader;
  Ref<SceneObject> tree;
  bool isAtWork = false;
};

}  // namespace

// An asset's line in "bundle.json", and its object once it has been loaded.
struct BundledAsset {
  Bundle* bundle = nullptr;
  std::shared_ptr<ZipArchive> archive;
  std::string name, title, kindName;
  int entry = -1;  // of its file in the archive; assets may do without one
  Json fields;     // stored fields that come on top of the file's
  const ClassInfo* kind = nullptr;
  Ref<Object> object;
  std::weak_ptr<Reading> reading;  // in the background; kept by the loads that need it
  std::shared_ptr<Making> making;  // none before and afterwards

  // Looked up at first use: the names of all classes aren't needed to open a bundle.
  const ClassInfo* findKind() {
    if (!kind) kind = ClassInfo::tryFind(kindName);
    return kind;
  }
  bool isA(const ClassInfo& wanted) { return findKind() == &wanted; }
  // What it is called when nobody asks for more: "Front" of "Assets/Card/Front.png".
  std::string shortName() const {
    std::string last = name.substr(name.rfind('/') + 1);
    return last.substr(0, last.rfind('.'));
  }
};

// What is read of a bundle before there is an object for it.
struct BundleContent {
  std::string name;
  std::vector<std::shared_ptr<BundledAsset>> assets;
};

namespace {

constexpr const char* kIndex = "bundle.json";

const bool knownTemplate =
    AssetKind::add({.kind = &classOf<SceneObject>, .extensions = {"prefab"}});
const bool knownScene = AssetKind::add({.kind = &classOf<Scene>, .extensions = {"motor"}});

// What is open when the program ends stays as it is.
std::vector<Ref<Bundle>>& openBundles() {
  static auto* const all = new std::vector<Ref<Bundle>>;
  return *all;
}

// The assets of all open bundles by name, in lower case.
std::unordered_multimap<std::string, std::shared_ptr<BundledAsset>>& assetsByName() {
  static auto* const all = new std::unordered_multimap<std::string, std::shared_ptr<BundledAsset>>;
  return *all;
}

// The references of open bundles to assets that other ones give, by their names.
struct KeptLink {
  Bundle* from;
  AssetLink link;
};
std::unordered_multimap<std::string, KeptLink>& linksByName() {
  static auto* const all = new std::unordered_multimap<std::string, KeptLink>;
  return *all;
}

template <class T, class F>
void eraseEntries(std::unordered_multimap<std::string, T>& entries, const std::string& name,
                  F&& isMeant) {
  auto [entry, last] = entries.equal_range(name);
  while (entry != last) entry = isMeant(entry->second) ? entries.erase(entry) : std::next(entry);
}

// Throws when it is damaged or foreign. Any thread may run it.
BundleContent readIndex(std::shared_ptr<ZipArchive> archive) {
  std::unordered_map<std::string_view, int> entries;
  for (auto& entry : archive->entries()) entries.emplace(entry.name, entries.size());
  // The packer writes strict JSON, which is read in half the time.
  const Bytes bytes = archive->read(entries.at(kIndex));
  Json index = Json::parse(ByteView(bytes).text());

  BundleContent content{jsonGet<std::string>(index, "name"), {}};
  for (auto& line : jsonMember(index, "assets")) {
    auto asset = std::make_shared<BundledAsset>();
    asset->archive = archive;
    asset->name = jsonGet<std::string>(line, "name");
    asset->title = line.value("title", "");
    asset->kindName = jsonGet<std::string>(line, "kind");
    if (auto file = line.find("file"); file != line.end()) {
      asset->entry = entries.at(file->get_ref<const std::string&>());
    }
    if (auto fields = line.find("fields"); fields != line.end()) asset->fields = *fields;
    content.assets.push_back(std::move(asset));
  }
  return content;
}

void tellDamage(const BundledAsset& asset, const std::exception& error) {
  log::error(asset.name + " can't be loaded: " + error.what());
}

// None, with an error line, when it is damaged. Any thread may run it.
std::shared_ptr<AssetContent> readFile(const BundledAsset& asset) {
  try {
    const AssetKind* kind = AssetKind::find(*asset.kind);
    Bytes bytes = asset.entry < 0 ? Bytes() : asset.archive->read(asset.entry);
    auto content = std::make_shared<AssetContent>();
    if (kind && kind->read)
      content->make = kind->read({asset.name, std::move(bytes)});
    else
      content->json = asset.entry < 0 ? Json::object() : parseOwnJson(ByteView(bytes).text());
    for (const Json* json : {&std::as_const(content->json), &asset.fields}) {
      eachReference(*json, [&](const Json& reference) {
        content->references.push_back(jsonGet<std::string>(reference, "asset"));
      });
    }
    return content;
  } catch (const std::exception& error) {
    tellDamage(asset, error);
    return nullptr;
  }
}

// Of the bundles that have it, the one opened last gives an asset.
std::shared_ptr<BundledAsset> findNewest(std::string_view name, const ClassInfo& kind) {
  std::shared_ptr<BundledAsset> newest;
  auto [first, last] = assetsByName().equal_range(lowerInvariant(name));
  for (; first != last; ++first) {
    auto& asset = first->second;
    if (newest && asset->bundle->id() < newest->bundle->id()) continue;
    if (asset->isA(kind)) newest = asset;
  }
  return newest;
}

// What was read of it in the background; else it is read now. What it makes can be made once only.
std::shared_ptr<AssetContent> takeContent(BundledAsset& asset) {
  auto reading = std::exchange(asset.reading, {}).lock();
  return reading && Loads::isReady(*reading) ? reading->get() : readFile(asset);
}

void beginMaking(BundledAsset& asset) {
  if (auto content = takeContent(asset))
    asset.making = std::make_shared<Making>(asset.name, std::move(content));
}

// The files that an asset needs, its own and those of all that it refers to, on their way from the
// background to the screen. They are kept as long as this.
class NeededFiles {
 public:
  void add(std::shared_ptr<BundledAsset> asset) {
    if (!asset || asset->object || asset->making || !asset->findKind()) return;
    auto reading = asset->reading.lock();
    if (!reading) {
      reading =
          std::make_shared<Reading>(Loads::inBackground([asset] { return readFile(*asset); }));
      asset->reading = reading;
    }
    if (all_.insert(reading).second) coming_.push_back({std::move(asset), std::move(reading)});
  }

  // Asked on the main thread, in every frame until all is ready.
  bool areReady() { return areRead() && areShown(); }

 private:
  struct Coming {
    std::shared_ptr<BundledAsset> asset;
    std::shared_ptr<Reading> reading;
  };

  bool areRead() {
    for (size_t i = 0; i < coming_.size();) {
      if (!Loads::isReady(*coming_[i].reading)) {
        ++i;
        continue;
      }
      Coming file = std::move(coming_[i]);
      coming_.erase(coming_.begin() + i);
      auto content = file.reading->get();
      if (!content) continue;
      if (content->make) formed_.push_back(file.asset);
      for (auto& name : content->references) addNamed(name);
    }
    return coming_.empty();
  }

  // Those of kinds with a format of their own, pictures above all, refer to no others, so they can
  // be made one by one.
  bool areShown() {
    for (; !formed_.empty(); formed_.pop_back()) {
      auto& asset = *formed_.back();
      // Its bundle may be closed by now.
      if (asset.object || findNewest(asset.name, *asset.kind) != formed_.back()) continue;
      if (!Loads::hasTime()) return false;
      if (auto* made = cast<Asset>(findAsset(asset.name, *asset.kind))) made->prepareToShow();
    }
    return true;
  }

  // The field that refers to it knows which kind it wants; there are two at most.
  void addNamed(const std::string& name) {
    auto [first, last] = assetsByName().equal_range(lowerInvariant(name));
    for (; first != last; ++first) {
      if (auto* kind = first->second->findKind()) add(findNewest(name, *kind));
    }
  }

  std::set<std::shared_ptr<Reading>> all_;
  std::vector<Coming> coming_;
  std::vector<std::shared_ptr<BundledAsset>> formed_;
};

// Gives the references that have lost these assets, or never had them, what the open bundles have.
void fillLinks(const std::vector<std::shared_ptr<BundledAsset>>& assets) {
  // Filling loads assets, which may bring further links.
  std::vector<AssetLink> links;
  for (auto& asset : assets) {
    for (auto& name : {asset->name, asset->title}) {
      auto [entry, last] = linksByName().equal_range(lowerInvariant(name));
      for (; entry != last; ++entry) links.push_back(entry->second.link);
    }
  }
  for (auto& link : links) guarded(link.owner, [&] { link.fill(); });
}

}  // namespace

// --- Opening and closing ---

Bundle::Bundle(BundleContent&& content) : assets_(std::move(content.assets)) {
  setName(content.name);
  openBundles().push_back(this);
  for (auto& asset : assets_) {
    asset->bundle = this;
    assetsByName().emplace(lowerInvariant(asset->name), asset);
    if (!asset->title.empty()) assetsByName().emplace(lowerInvariant(asset->title), asset);
    if (asset->kindName == classOf<Scene>().name()) defineScene(asset);
  }
  fillLinks(assets_);
}

Bundle::~Bundle() = default;

Bundle* Bundle::open(const std::string& path, uint64_t offset) {
  try {
    return make<Bundle>(readIndex(ZipArchive::openFile(path, "", offset)));
  } catch (const std::exception&) {
    return nullptr;
  }
}

Bundle* Bundle::open(Bytes content) {
  try {
    return make<Bundle>(readIndex(ZipArchive::openBytes(std::move(content))));
  } catch (const std::exception&) {
    return nullptr;
  }
}

Ref<Loading> Bundle::openOverFrames(const std::string& path, uint64_t offset) {
  return Loads::add(path, [path, offset]() -> Loads::MakeObject {
    try {
      auto content =
          std::make_shared<BundleContent>(readIndex(ZipArchive::openFile(path, "", offset)));
      return [content] { return make<Bundle>(std::move(*content)); };
    } catch (const std::exception&) {
      return [] { return nullptr; };
    }
  });
}

Bundle* Bundle::builtIn() {
  constexpr const char* name = "builtin";
  for (Bundle* bundle : openBundles()) {
    if (bundle->name() == name) return bundle;
  }
  return open(folders.streamingAssets + "/" + name);
}

void Bundle::close(bool destroyAssets) {
  if (destroyed()) return;
  Ref<Bundle> self = this;
  std::erase(openBundles(), self);
  for (auto& name : linkedNames_) {
    eraseEntries(linksByName(), name, [this](auto& kept) { return kept.from == this; });
  }
  auto assets = std::exchange(assets_, {});
  for (auto& asset : assets) {
    for (auto& name : {asset->name, asset->title}) {
      eraseEntries(assetsByName(), lowerInvariant(name), [&](auto& a) { return a == asset; });
    }
    if (destroyAssets) destroyNow(asset->object);
    if (asset->kindName != classOf<Scene>().name()) continue;
    Scene::undefine(asset->shortName());
    if (auto other = findNewest(asset->name, classOf<Scene>())) other->bundle->defineScene(other);
  }
  linkedNames_.clear();
  destroyNow(this);
  // Others that are open may have the same assets.
  fillLinks(assets);
}

// --- Assets ---

std::shared_ptr<BundledAsset> Bundle::find(std::string_view name, const ClassInfo& kind) const {
  auto [first, last] = assetsByName().equal_range(lowerInvariant(name));
  for (; first != last; ++first) {
    if (first->second->bundle == this && first->second->isA(kind)) return first->second;
  }
  return nullptr;
}

Object* findAsset(std::string_view name, const ClassInfo& kind) {
  if (auto asset = findNewest(name, kind)) return asset->bundle->load(*asset);
  const AssetKind* known = AssetKind::find(kind);
  return known && known->builtIn ? known->builtIn(name) : nullptr;
}

Object* Bundle::load(std::string_view name, const ClassInfo& kind) {
  auto asset = find(name, kind);
  return asset ? load(*asset) : nullptr;
}

Object* Bundle::load(BundledAsset& asset) {
  if (!asset.object && !asset.making) beginMaking(asset);
  // What it refers to may refer to it.
  while (asset.making && !asset.making->isAtWork) makePiece(asset);
  return asset.object;
}

Ref<Loading> Bundle::loadOverFrames(std::string_view name, const ClassInfo& kind) {
  Ref<Bundle> self = this;
  auto asset = find(name, kind);
  auto files = std::make_shared<NeededFiles>();
  files->add(asset);
  auto isReady = [self, asset, files, isBegun = false]() mutable {
    if (!files->areReady()) return false;
    if (!self || !asset) return true;
    if (!std::exchange(isBegun, true) && !asset->object && !asset->making) beginMaking(*asset);
    for (; asset->making; self->makePiece(*asset)) {
      if (!Loads::hasTime()) return false;
    }
    return true;
  };
  return Loads::add(std::string(name), isReady,
                    [self, asset] { return self && asset ? asset->object : nullptr; });
}

// Of a template, one object or the fields of one component; of anything else, all.
void Bundle::makePiece(BundledAsset& asset) {
  const std::shared_ptr<Making> making = asset.making;
  auto& [content, links, reader, tree, isAtWork] = *making;
  isAtWork = true;
  bool isDone = true;
  try {
    if (content->make) {
      asset.object = content->make();
    } else if (asset.kind == &classOf<SceneObject>()) {
      if (!tree) {
        tree = reader.beginTree(content->json);
        isDone = false;
      } else if (reader.makeNextObject()) {
        isDone = false;
      } else {
        asset.object = tree;
        isDone = !reader.fillNextComponent();
      }
    } else {
      content->json.erase("type");
      asset.object = asset.kind->make();
      reader.readInto(*asset.object, content->json);
    }
    if (isDone) {
      if (!asset.fields.is_null()) reader.readInto(*asset.object, asset.fields);
      asset.object->setName(asset.shortName());
      if (auto* loaded = cast<Asset>(asset.object)) loaded->onLoaded();
    }
  } catch (const std::exception& error) {
    tellDamage(asset, error);
    asset.object = nullptr;
    isDone = true;
  }
  isAtWork = false;
  if (!isDone) return;
  asset.making = nullptr;
  keepLinks(links);
}

static int releases = 0;

Ref<Operation> releaseUnusedAssets() {
  ++releases;
  auto operation = make<Operation>();
  Loads::add("", operation, []() -> Loads::Finish { return [] { return true; }; });
  return operation;
}

int unusedAssetReleases() { return releases; }

std::vector<std::string> Bundle::assetNames() const {
  std::vector<std::string> names;
  for (auto& asset : assets_) {
    if (names.empty() || names.back() != asset->name) names.push_back(asset->name);
  }
  return names;
}

// --- References to assets of other bundles ---

void Bundle::keepLinks(const std::vector<AssetLink>& links) {
  for (auto& link : links) {
    auto given = findNewest(link.asset, *link.kind);
    if (given && given->bundle == this) continue;
    std::string name = lowerInvariant(link.asset);
    linksByName().emplace(name, KeptLink{this, link});
    linkedNames_.insert(std::move(name));
  }
}

// --- Scenes: {"objects": [trees]} ---

void Bundle::defineScene(const std::shared_ptr<BundledAsset>& asset) {
  Ref<Bundle> self = this;
  Scene::define(asset->shortName(), [self, asset](Ref<Scene> scene, Ref<Operation> filled) {
    auto files = std::make_shared<NeededFiles>();
    files->add(asset);
    auto fill = [self, asset, scene, files] {
      auto content = self ? takeContent(*asset) : nullptr;
      if (!content) return false;
      std::vector<AssetLink> links;
      ContentReader reader(asset->name, links);
      std::vector<Ref<SceneObject>> trees;
      for (auto& tree : jsonMember(content->json, "objects")) {
        trees.push_back(reader.makeTree(tree));
      }
      reader.fillTrees();
      for (SceneObject* tree : trees) scene->add(*tree);
      return true;
    };
    Loads::add(
        asset->shortName(), filled, [files] { return files->areReady(); }, fill);
  });
}

// --- Description ---

void Loading::describe(Class<Loading>& c) {
  c.name("Loading").base<Operation>();
  c.property<&Loading::object>();
  c.fields<&Loading::priority, &Loading::checksCompatibility>();
}

void Bundle::describe(Class<Bundle>& c) {
  c.name("Bundle").base<Object>();
  // Of all open bundles: Bundle.find("Assets/Card/Front.png", Texture).
  c.function<[](const std::string& name, const ClassInfo* kind) {
    Object* found = kind ? findAsset(name, *kind) : nullptr;
    if (!found) {
      log::warning("no open bundle has the " + std::string(kind ? kind->name() : "asset") + " \"" +
                   name + "\"");
    }
    return found;
  }>("find");
}

}  // namespace engine
