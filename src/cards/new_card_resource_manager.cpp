/*
 * Finds and loads the card textures by category and hands them to whoever asked, at once or when
 * they have arrived. A category must be registered first; the first request for one of its
 * textures loads all of its missing ones together, while requests wait in its callbacks. The
 * effect templates take a path of their own, with RegisterExtraResource() before
 * LoadExtraResource(). Both paths add to the same two counters, from which the progress is
 * reckoned. Callbacks and scripts may remove a category at any time, so it is looked up again
 * after each of them.
 */
#include "cards/new_card_resource_manager.h"

#include "core/logger.h"
#include "core/time/coroutine_starter.h"
#include "engine/scene/scene_object.h"
#include "fx/render_object.h"
#include "resources/resource_manager.h"

namespace kvrn {

namespace {

constexpr const char* CARDTEXTURE_DIR_NAME = "Assets/Res/Character/NPC/ZoloCard/Model/Textures/";
constexpr const char* DefaultTextureKey = "Default";
constexpr const char* AddtionTextureKey = "Addtion";
// Not an entry of categories_: its state is in extraStatus_, though GetLoadStatus() and
// RemoveCategory() take it like a category.
constexpr const char* ExtraGoResourceKey = "ExtraGoResourceKey";

// The card effects: their templates come with the textures.
bool isExtra(const RenderObjectKind& kind) { return kind.path; }

// The endings are two characters long, and TryParseNewTextureName() relies on that when it cuts
// one off.
bool hasColor(const std::string& name) {
  for (const char* color : {"_R", "_G", "_B", "_Y"}) {
    if (name.ends_with(color)) return true;
  }
  return false;
}

}  // namespace

NewCardResourceManager::NewCardResourceManager() {
  if (auto& fix = constructorHotfix<NewCardResourceManager>) fix(this);
}

NewCardResourceManager* NewCardResourceManager::Instance() {
  if (auto& fix = hotfix<&NewCardResourceManager::Instance>) return fix();
  // Looked up on first use and then kept; while none is found, each call looks again.
  if (!_instance) _instance = findComponent<NewCardResourceManager>();
  return _instance;
}

// Null for a category that isn't registered. The pointer is of no use once RemoveCategory() has
// erased the entry, so don't hold it across a callback.
NewCardResourceManager::Category* NewCardResourceManager::find(const std::string& category) {
  auto found = categories_.find(category);
  return found == categories_.end() ? nullptr : &found->second;
}

// --- Categories ---

void NewCardResourceManager::RegisterAllTextures() {
  if (auto& fix = hotfix<&NewCardResourceManager::RegisterAllTextures>) return fix(this);
  RegisterTexturesLuaTableRuntime();
}

void NewCardResourceManager::RegisterTexturesLuaTableRuntime() {
  if (auto& fix = hotfix<&NewCardResourceManager::RegisterTexturesLuaTableRuntime>) {
    return fix(this);
  }
  if (!_CardDataList) return;
  // A copy, so that the loop holds even if a replaced RegisterTextures() changes the list.
  const auto list = _CardDataList->list;
  for (auto& data : list) RegisterTextures(data.resourcePath, data.resourceNames);
}

void NewCardResourceManager::RegisterTextures(const std::string& category,
                                              const std::vector<std::string>& textures) {
  if (auto& fix = hotfix<&NewCardResourceManager::RegisterTextures>) {
    return fix(this, category, textures);
  }
  // The first registration stays as it is; to change the names, remove the category before.
  if (find(category)) return D::LogError("!!! Category already Added: " + category);
  Category& added = categories_[category];
  // Tells this registration from a later one under the same name, so that a load begun for the old
  // one doesn't fill the new one.
  added.number = ++registered_;
  for (auto& name : textures) {
    // A name given twice is kept once, and so is loaded and counted once.
    if (!added.has(name)) added.names.push_back(name);
  }
}

void NewCardResourceManager::RemoveCategory(const std::string& category) {
  if (auto& fix = hotfix<&NewCardResourceManager::RemoveCategory>) return fix(this, category);
  // An empty status means not registered, so RegisterExtraResource() is allowed again.
  if (category == ExtraGoResourceKey) extraStatus_.reset();
  // The requests that still wait go with the entry and get no answer.
  categories_.erase(category);
}

// --- Names ---

std::string NewCardResourceManager::GetTexturePath(const std::string& textureName) {
  if (auto& fix = hotfix<&NewCardResourceManager::GetTexturePath>) return fix(this, textureName);
  // A slash in the name becomes a folder: "Gold/7" leads to "Gold/7.png" below the directory.
  return CARDTEXTURE_DIR_NAME + textureName + ".png";
}

bool NewCardResourceManager::IsDefaultCategory(const std::string& textureName) {
  if (auto& fix = hotfix<&NewCardResourceManager::IsDefaultCategory>) return fix(this, textureName);
  const Category* basic = find(DefaultTextureKey);
  return basic && basic->has(textureName);
}

std::string NewCardResourceManager::TryParseCategory(const std::string& textureName) {
  if (auto& fix = hotfix<&NewCardResourceManager::TryParseCategory>) return fix(this, textureName);
  const size_t slash = textureName.find('/');
  // "Gold/7_R" gives "Gold", whether or not such a category is registered.
  if (slash != std::string::npos) return textureName.substr(0, slash);
  return IsDefaultCategory(textureName) ? DefaultTextureKey : AddtionTextureKey;
}

// Finds the name under which the texture can be had, falling back from the category to the default
// one. If "Gold" lists "Gold/7_R", that is the answer; otherwise "7_R" if the default category has
// it, and then "7" without its colour.
std::string NewCardResourceManager::TryParseNewTextureName(const std::string& category,
                                                           const std::string& textureName) {
  if (auto& fix = hotfix<&NewCardResourceManager::TryParseNewTextureName>) {
    return fix(this, category, textureName);
  }
  if (category == DefaultTextureKey) return textureName;
  const Category* known = find(category);
  if (!known) {
    D::LogError("!!! failed to get category: " + category);
    return textureName;
  }
  if (known->has(textureName)) return textureName;
  // Without a slash, find() gives npos, and adding 1 wraps to 0, so the whole name is kept.
  const std::string plain = textureName.substr(textureName.find('/') + 1);
  const Category* basic = find(DefaultTextureKey);
  if (!basic || basic->has(plain)) return plain;
  if (hasColor(plain)) return plain.substr(0, plain.size() - 2);
  D::LogError("!!! failed to get new texture name: " + plain);
  return plain;
}

// --- Asking for a texture ---

void NewCardResourceManager::GetTextureAsync(const std::string& textureName,
                                             const std::string& guid, const Answer& action) {
  if (auto& fix = hotfix<&NewCardResourceManager::GetTextureAsync>) {
    return fix(this, textureName, guid, action);
  }
  std::string category = TryParseCategory(textureName);
  const std::string name = TryParseNewTextureName(category, textureName);
  // A changed name means that the category didn't have the texture, so it is looked for among the
  // default ones.
  if (name != textureName) category = DefaultTextureKey;
  Category* known = find(category);
  if (!known) return D::LogError("!!! GetTextureAsync not found category: " + category);
  if (auto found = known->textures.find(name); found != known->textures.end()) {
    // Held here, so that the texture outlives the entry if the action removes the category. The
    // answer comes before this method returns.
    const Ref<Texture> texture = found->second;
    return D::guarded([&] { action(guid, texture); });
  }
  // Queued before the load starts, so the request is there when the textures are handed out.
  // During a load, this is all that happens.
  AddToCallBack(category, name, guid, action);
  known = find(category);  // a script may have removed it
  if (!known) return;
  // Of a category that is there, only what was missing is asked for again.
  if (known->status == LoadStatus::Loaded && known->has(name)) known->status = LoadStatus::NotLoad;
  if (known->status == LoadStatus::NotLoad) LoadRegisterTextures(category);
}

void NewCardResourceManager::AddToCallBack(const std::string& category,
                                           const std::string& textureName, const std::string& guid,
                                           const Answer& action) {
  if (auto& fix = hotfix<&NewCardResourceManager::AddToCallBack>) {
    return fix(this, category, textureName, guid, action);
  }
  if (Category* known = find(category)) {
    // Requests for the same texture wait side by side, each with its own guid, and are answered in
    // the order they came.
    known->callbacks[textureName].push_back(
        [guid, action](const Ref<Texture>& texture) { action(guid, texture); });
  }
}

void NewCardResourceManager::TriggerCallback(const std::string& category,
                                             const std::string& textureName,
                                             const Ref<Texture>& texture) {
  if (auto& fix = hotfix<&NewCardResourceManager::TriggerCallback>) {
    return fix(this, category, textureName, texture);
  }
  Category* known = find(category);
  if (!known) return;
  // Taken out of the map before the calls, so a callback may ask again or remove the category
  // without disturbing the loop, and none is called twice.
  auto waiting = known->callbacks.extract(textureName);
  if (!waiting) return;
  for (auto& callback : waiting.mapped()) D::guarded([&] { callback(texture); });
}

// --- Loading ---

void NewCardResourceManager::LoadRegisterTextures(const std::string& category) {
  if (auto& fix = hotfix<&NewCardResourceManager::LoadRegisterTextures>) return fix(this, category);
  Category* known = find(category);
  if (!known) return D::LogError("!!! Not found _categoryTextureDict category: " + category);
  if (known->status != LoadStatus::NotLoad) return;
  // Set before the routine starts, so that further requests don't begin a second load.
  known->status = LoadStatus::Loading;
  std::vector<std::string> missing;
  for (auto& name : known->names) {
    if (!known->textures.contains(name)) missing.push_back(name);
  }
  // Only what is missing counts: with 8 of 10 textures there, the total grows by 2. The routine
  // later adds the same number to _currentLoadCount.
  _totalLoadCount += static_cast<int32_t>(missing.size());
  // It runs on the CoroutineStarter and not on this component, hence the checks of `self` in the
  // routine.
  startRoutine(*Ref(CoroutineStarter::Instance()), LoadTextureInternal(category, missing));
}

// Takes its arguments by value, because the routine runs on after the caller's references have
// ended.
Routine loadTextures(Ref<NewCardResourceManager> self, std::string category,
                     std::vector<std::string> names) {
  const uint32_t number = self->find(category) ? self->find(category)->number : 0;
  // Shared with the answers below, which may come after the routine itself has ended.
  auto arrived = std::make_shared<std::vector<Ref<Texture>>>(names.size());
  auto pending = std::make_shared<size_t>(names.size());
  for (size_t i = 0; i < names.size() && self; ++i) {
    ResourceManager::Instance()
        ->GetAsset<Texture>(self->GetTexturePath(names[i]), self.get())
        ->OnPromiseEvent(
            [=](const Ref<Texture>& texture) {
              (*arrived)[i] = texture;
              // Failures count down as well; otherwise one missing texture would hold up the rest
              // for good.
              --*pending;
            },
            [=](const Failure& failure) {
              D::LogException(failure);
              --*pending;
            });
  }
  while (*pending > 0) co_await nextFrame();
  if (!self) co_return;
  // Failed ones are included, so that the progress can still reach the total.
  self->_currentLoadCount += static_cast<int32_t>(names.size());

  // Callbacks may remove the category, and register it again.
  auto known = [&] {
    NewCardResourceManager::Category* found = self ? self->find(category) : nullptr;
    // The number must match too: a category removed and registered anew during the load has the
    // same name but isn't the one this load was for.
    return found && found->number == number ? found : nullptr;
  };
  // Starts only when all have been answered, so the slowest texture decides when the first
  // callback runs.
  for (size_t i = 0; i < names.size() && self; ++i) {
    if (const Ref<Texture> texture = (*arrived)[i]) {
      // Goes on instead of ending the loop, as the failed ones further on must still be given
      // back.
      if (!known()) continue;
      // Stored before the callbacks run, so one that asks for the same texture again finds it.
      known()->textures[names[i]] = texture;
      self->TriggerCallback(category, names[i], texture);
      continue;
    }
    D::LogErrorFormat("!!! Fail to load texture category: {0}, textureName: {1}, path: {2}",
                      category, names[i], self->GetTexturePath(names[i]));
    // It has to be given back before it can be asked for again.
    ResourceManager::Instance()->DestroyOrCancelAssetIgnoreError(self->GetTexturePath(names[i]),
                                                                 self.get());
  }
  // Loaded even if some failed; GetTextureAsync() turns the status back when one of those is
  // wanted.
  if (known()) known()->status = LoadStatus::Loaded;
}

Routine NewCardResourceManager::LoadTextureInternal(const std::string& category,
                                                    const std::vector<std::string>& textures) {
  if (auto& fix = hotfix<&NewCardResourceManager::LoadTextureInternal>) {
    return fix(this, category, textures);
  }
  return loadTextures(this, category, textures);
}

void NewCardResourceManager::RegisterExtraResource() {
  if (auto& fix = hotfix<&NewCardResourceManager::RegisterExtraResource>) return fix(this);
  // A second registration would add the effects to the total again.
  if (extraStatus_) return D::LogError("!!! RegisterExtraResource multi times");
  extraStatus_ = LoadStatus::NotLoad;
  _totalLoadCount += static_cast<int32_t>(std::ranges::count_if(RenderObjectKind::all(), isExtra));
}

void NewCardResourceManager::LoadExtraResource() {
  if (auto& fix = hotfix<&NewCardResourceManager::LoadExtraResource>) return fix(this);
  if (!extraStatus_) {
    return D::LogErrorFormat("!!! LoadExtraResource not found category: {0}", ExtraGoResourceKey);
  }
  // Loading and Loaded both end here, so the effects are asked for once per registration.
  if (extraStatus_ != LoadStatus::NotLoad) return;
  extraStatus_ = LoadStatus::Loading;
  startRoutine(*Ref(CoroutineStarter::Instance()), LoadExtraResourceInternal());
}

// Loads one effect after the other: the next is asked for only when the last one has been
// answered.
Routine loadExtra(Ref<NewCardResourceManager> self) {
  for (const RenderObjectKind& kind : RenderObjectKind::all()) {
    if (!isExtra(kind)) continue;
    auto isThere = std::make_shared<bool>();
    ResourceManager::Instance()
        ->GetAsset<SceneObject>(kind.path, self.get())
        ->OnPromiseEvent(
            [isThere, source = kind.source](const Ref<SceneObject>& effect) {
              *source = effect;
              *isThere = true;
            },
            [=](const Failure& failure) {
              // A failure is only logged. It ends the wait and counts as progress like a success,
              // and the kind's source isn't written.
              D::LogException(failure);
              *isThere = true;
            });
    while (!*isThere) co_await nextFrame();
    if (!self) co_return;
    ++self->_currentLoadCount;
  }
  self->extraStatus_ = LoadStatus::Loaded;
}

Routine NewCardResourceManager::LoadExtraResourceInternal() {
  if (auto& fix = hotfix<&NewCardResourceManager::LoadExtraResourceInternal>) return fix(this);
  return loadExtra(this);
}

// --- How far it is ---

LoadStatus NewCardResourceManager::GetLoadStatus(const std::string& category) {
  if (auto& fix = hotfix<&NewCardResourceManager::GetLoadStatus>) return fix(this, category);
  // Not registered and not yet loaded give the same answer, here as for the categories below.
  if (category == ExtraGoResourceKey) return extraStatus_.value_or(LoadStatus::NotLoad);
  const Category* known = find(category);
  return known ? known->status : LoadStatus::NotLoad;
}

float NewCardResourceManager::GetLoadingProcess() {
  if (auto& fix = hotfix<&NewCardResourceManager::GetLoadingProcess>) return fix(this);
  // Before anything has been counted there is nothing to divide by.
  if (_totalLoadCount == 0) return 0;
  // May fall as well as rise: 40 of 40 gives 1, and a further category with 10 missing textures
  // makes it 0.8. Textures are added a whole load at a time, effects singly.
  return static_cast<float>(_currentLoadCount) / static_cast<float>(_totalLoadCount);
}

bool NewCardResourceManager::IsAllResourceLoadDone() {
  if (auto& fix = hotfix<&NewCardResourceManager::IsAllResourceLoadDone>) return fix(this);
  if (_totalLoadCount == 0) return true;
  // Done means that nothing is loading at the moment. A category that nobody has asked for doesn't
  // hold it up, nor does a failed texture.
  return extraStatus_ != LoadStatus::Loading &&
         std::none_of(categories_.begin(), categories_.end(),
                      [](auto& entry) { return entry.second.status == LoadStatus::Loading; });
}

static Routine waitForAll(Ref<NewCardResourceManager> self) {
  if (!self->IsAllResourceLoadDone()) co_await nextFrame();
}

Routine NewCardResourceManager::LoadAllResource() {
  if (auto& fix = hotfix<&NewCardResourceManager::LoadAllResource>) return fix(this);
  return waitForAll(this);
}

// --- Descriptions ---

void CardData::describe(Class<CardData>& c) {
  // RegisterTexturesLuaTableRuntime() takes resourcePath as the category's name and resourceNames
  // as its textures, so names in a folder must carry the folder, as in "Gold/7".
  c.name("CardData");
  c.fields<&CardData::resourcePath, &CardData::resourceNames>();
}

void CardDataList::describe(Class<CardDataList>& c) {
  c.name("CardDataList").base<Asset>();
  c.field<&CardDataList::list>();
}

static const Enumeration statuses(
    "LoadStatus", constants<LoadStatus::NotLoad, LoadStatus::Loading, LoadStatus::Loaded>);

void NewCardResourceManager::describe(Class<NewCardResourceManager>& c) {
  using M = NewCardResourceManager;
  c.name("NewCardResourceManager").base<Component>();
  c.property<&M::Instance>();
  c.field<&M::_CardDataList>();
  // The counters belong to one run and aren't stored; the list of categories above is.
  c.field<&M::_currentLoadCount>().stored(false);
  c.field<&M::_totalLoadCount>().stored(false);
  c.methods<&M::RegisterAllTextures, &M::LoadRegisterTextures, &M::GetTextureAsync,
            &M::GetLoadStatus, &M::GetLoadingProcess, &M::IsAllResourceLoadDone,
            &M::LoadAllResource, &M::RegisterExtraResource, &M::LoadExtraResource,
            &M::RemoveCategory, &M::RegisterTexturesLuaTableRuntime, &M::RegisterTextures,
            &M::LoadTextureInternal, &M::TriggerCallback, &M::GetTexturePath, &M::TryParseCategory,
            &M::TryParseNewTextureName, &M::IsDefaultCategory, &M::AddToCallBack,
            &M::LoadExtraResourceInternal>();
  c.state<&NewCardResourceManager::_instance>();
}

}  // namespace kvrn
