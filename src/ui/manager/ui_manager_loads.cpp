// Assets that the scripts load for themselves, and copies of templates.
#include "core/logger.h"
#include "core/script/lua_host_manager.h"
#include "engine/animation/state_graph.h"
#include "engine/content/plain_assets.h"
#include "engine/render/material.h"
#include "engine/render/mesh.h"
#include "engine/render/textures/sprite.h"
#include "engine/sound/sound_clip.h"
#include "engine/sound/sound_mixer.h"
#include "engine/text/font.h"
#include "engine/video/video_clip.h"
#include "resources/pools/asset_holders.h"
#include "resources/promise_cache_manager.h"
#include "resources/resource_exceptions.h"
#include "ui/controls/theme_view_auto_builder.h"
#include "ui/manager/asset_targets.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

namespace {

// What is made for the scripts is of no use to anybody once they are gone.
bool scriptsRun() { return LuaHostManager::m_LuaEnv != nullptr; }

}  // namespace

// --- Assets ---

// The scripts know it by the kind of the asset: "Motor_LoadSprite". Calls back with none after a
// failure, and not at all when the owner has given the asset back before.
template <class T>
static void LoadResourceInternal(const std::string& path, const Value& owner,
                                 const Callback<void(const Ref<T>&)>& callback) {
  resources()
      .GetAsset<T>(path, owner)
      ->OnPromiseEvent(
          [=](const Ref<T>& asset) {
            // Tested when the asset arrives and not when it is asked for, because the script
            // environment may have been closed during the load and the callback leads into it.
            if (scriptsRun()) callback(asset);
          },
          [=](const Failure& failure) {
            resources().LogException()(failure);
            // A null asset tells the script that the load failed. A cancelled load is logged like
            // the others, but the script gets no call for it.
            if (!failure.as<ResourceCancelException>() && scriptsRun()) callback(nullptr);
          });
}

// The path and the owner have to be the pair that the asset was asked for with, since the request
// is found by both.
void UIManager::Motor_UnLoadResource(const std::string& path, const Value& owner) {
  if (auto& fix = hotfix<&UIManager::Motor_UnLoadResource>) return fix(path, owner);
  resources().DestroyOrCancelAsset(path, owner);
}

static void Motor_UnLoadResourceAll(const Value& owner) {
  resources().DestroyOrCancelAllAsset(owner);
}

void UIManager::AddGameObjectAsset(SceneObject* gameObject, const std::string& path,
                                   const Value& ownerId) {
  if (auto& fix = hotfix<&UIManager::AddGameObjectAsset>) return fix(gameObject, path, ownerId);
  // One holder on the object collects the entries, as getOrAdd reuses the one that is there.
  if (gameObject) gameObject->getOrAdd<GameObjectAsset>()->AddAsset(path, ownerId);
}

void UIManager::RemoveGameObjectAsset(SceneObject* gameObject) {
  if (auto& fix = hotfix<&UIManager::RemoveGameObjectAsset>) return fix(gameObject);
  // Uses get and not getOrAdd, so an object without a holder doesn't gain one just to have it
  // emptied. A null object is passed over too.
  if (auto* asset = gameObject ? gameObject->get<GameObjectAsset>() : nullptr) asset->RemoveAsset();
}

// --- Templates ---

static void LoadAssetPrefab(const std::string& prefabPath, const Value& owner, bool instantiate,
                            const Callback<void(SceneObject*)>& onPrefabLoadFinish) {
  resources()
      .GetAsset<SceneObject>(prefabPath, owner)
      ->OnPromiseEvent(
          [=](const Ref<SceneObject>& asset) {
            // Without instantiate the script gets the loaded template itself, so what it changes
            // there shows up in copies made later. A failed load is just logged and
            // onPrefabLoadFinish isn't called.
            if (scriptsRun()) onPrefabLoadFinish(instantiate ? copy(asset) : asset.get());
          },
          resources().LogException());
}

// Works in three steps: load the template, load what its theme views will need, and then make the
// copy. The copy comes last so that those assets are there when it is created. A failure in either
// load is logged and onPrefabLoadFinish isn't called.
void UIManager::LoadAssetPrefabWithViewBuilderResource(
    const std::string& prefabPath, const Value& prefabOwner,
    const Callback<void(SceneObject*)>& onPrefabLoadFinish, const std::string& resThemePrefix,
    const Value& wndOwnerId, const ScriptTable& matTable, const ScriptTable& spriteTable) {
  if (auto& fix = hotfix<&UIManager::LoadAssetPrefabWithViewBuilderResource>) {
    return fix(prefabPath, prefabOwner, onPrefabLoadFinish, resThemePrefix, wndOwnerId, matTable,
               spriteTable);
  }
  resources()
      .GetAsset<SceneObject>(prefabPath, prefabOwner)
      ->OnPromiseEvent(
          [=](const Ref<SceneObject>& asset) {
            // Shared by the path with views and the one without. It holds the template through the
            // second wait and tests for the scripts again at its end, as they may have gone by
            // then.
            auto finish = [=] {
              if (scriptsRun()) onPrefabLoadFinish(copy(asset));
            };
            ThemeViews views;
            if (asset) {
              // Searches the template and not a copy, inactive parts included, because a view that
              // is hidden now still needs its assets when it is shown.
              for (auto* view : asset->getAllBelow<ThemeViewAutoBuilder>(Search::InactiveToo)) {
                views.emplace_back(view);
              }
            }
            if (views.empty()) return finish();
            LoadViewBuilderResourceAll(views, wndOwnerId, resThemePrefix, matTable, spriteTable)
                ->OnPromiseEvent(finish, resources().LogException());
          },
          resources().LogException());
}

Ref<Promise> UIManager::LoadViewBuilderResourceAll(const ThemeViews& views, const Value& wndOwnerId,
                                                   const std::string& resThemePrefix,
                                                   const ScriptTable& matTable,
                                                   const ScriptTable& spriteTable) {
  if (auto& fix = hotfix<&UIManager::LoadViewBuilderResourceAll>) {
    return fix(views, wndOwnerId, resThemePrefix, matTable, spriteTable);
  }
  // Joins the loads into one promise, so the caller has a single thing to wait for.
  return PromiseUtilities::WaitAll(
      GenerateThemeViewPromise(views, wndOwnerId, resThemePrefix, matTable, spriteTable));
}

// Starts one load per view that has a path and writes that path into the script's table of its
// kind. The tables are thus a result as well: they tell the script what was requested for
// wndOwnerId.
std::vector<Ref<Promise>> UIManager::GenerateThemeViewPromise(const ThemeViews& views,
                                                              const Value& wndOwnerId,
                                                              const std::string& resThemePrefix,
                                                              const ScriptTable& matTable,
                                                              const ScriptTable& spriteTable) {
  if (auto& fix = hotfix<&UIManager::GenerateThemeViewPromise>) {
    return fix(views, wndOwnerId, resThemePrefix, matTable, spriteTable);
  }
  std::vector<Ref<Promise>> promises;
  // The table is taken by value so that it can be appended to. That works because ScriptTable
  // stands for the script's own table; holds relies on it to find paths added earlier in the loop.
  auto load = [&](ScriptTable table, const std::string& path, auto&& loadOne) {
    // A view without a path is turned into an empty one by value_or and dropped here, neither
    // listed nor loaded.
    if (path.empty()) return;
    // Listed before the load starts, so the table names paths whose load fails later as well.
    table.append(path);
    promises.push_back(loadOne(path, wndOwnerId));
  };
  auto holds = [](const ScriptTable& table, const std::string& path) {
    // Lua lists count from 1 and include their length, hence the <=.
    for (int i = 1, length = table.length(); i <= length; ++i) {
      if (table.get(i) == Value(path)) return true;
    }
    return false;
  };
  for (const auto& view : views) {
    if (!view) continue;
    switch (view->ViewType) {
      // Has nothing to preload. The case is here so that it doesn't fall into the error below.
      case ThemeViewType::TextLocalize:
        break;
      case ThemeViewType::ImageSprite:
        load(spriteTable, view->GetPreloadPathSprite(resThemePrefix).value_or(""),
             LoadViewBuilderResource<Sprite>);
        break;
      case ThemeViewType::ImageMaterial:
        load(matTable, view->GetPreloadPathMaterial(resThemePrefix).value_or(""),
             LoadViewBuilderResource<Material>);
        break;
      case ThemeViewType::FullPathImageSprite: {
        const auto path = view->GetPreloadPathFullPathSprite(resThemePrefix).value_or("");
        // A path that is in the table already, from the script or from an earlier view, is neither
        // listed nor loaded a second time.
        if (!holds(spriteTable, path)) load(spriteTable, path, LoadViewBuilderResource<Sprite>);
        break;
      }
      default:
        // An unknown kind is logged and passed over, and the remaining views are still handled.
        D::LogErrorFormat("LoadAssetPrefabWithViewBuilderResource Unknown {0}",
                          static_cast<int32_t>(view->ViewType));
    }
  }
  return promises;
}

template <class T>
Ref<Promise> UIManager::LoadViewBuilderResource(const std::string& path, const Value& owner) {
  // Turns the load into a promise without a value: the waiting side needs to know that the asset
  // is there, not to have it. A failure is logged here and then passed on, so the joined wait
  // learns of it.
  auto result = make<Promise>();
  resources()
      .GetAsset<T>(path, owner)
      ->OnPromiseEvent([=] { result->Resolve(); },
                       [=](const Failure& failure) {
                         resources().LogException()(failure);
                         result->Reject(failure);
                       });
  return result;
}

static void Motor_LoadPlayModeUIPrefabAsync(SceneObject* parentGo,
                                            const std::string& playModeResPath, const Value& owner,
                                            const ScriptFunction& f, const ScriptTable& luaObj) {
  // The handler runs after the load, and the parent may have been destroyed by then, so it is held
  // by a Ref that can be tested.
  const Ref<SceneObject> parent = parentGo;
  resources()
      .GetAsset<SceneObject>(
          formatText("Assets/Res/UI/Prefab/Component/{0}.prefab", {playModeResPath}), owner)
      ->OnPromiseEvent(
          [=](const Ref<SceneObject>& asset) {
            // Tested before copying, so that no view is made which would have nowhere to go. The
            // script isn't told in these cases.
            if (!asset || !scriptsRun() || isDoomed(parent)) return;
            const Ref<SceneObject> view = copy(asset, Vec3(0), Quat(1, 0, 0, 0));
            // The copy's hooks may have ended the parent.
            if (!view || isDoomed(parent)) return destroy(view);
            Transform& place = view->transform();
            // The parent is set first because the position and scale that follow are relative to
            // it.
            place.setParent(&parent->transform());
            place.setLocalPosition(Vec3(0));
            place.setLocalScale(Vec3(1));
            // The object goes in as the first argument, where a Lua method expects its self.
            f({luaObj.callable(), view});
          },
          resources().LogException());
}

// --- Waiting ---

namespace {

// Takes its arguments by value, since a coroutine outlives the call and references to the caller's
// would dangle. With a num of 0 or less it doesn't wait at all and goes straight on to
// onWaitFinish.
Routine waitForFrames(int32_t num, Callback<void()> onWaitFinish) {
  const Ref<Waitable> frameEnd = endOfFrame();
  for (int32_t count = 0; count < num; ++count) co_await frameEnd;
  onWaitFinish();
}

}  // namespace

// An ordinary function around the coroutine: a coroutine couldn't return the hotfix's Routine with
// a plain return. The hotfix is therefore looked up when this is called, not when the waiting
// begins.
Routine UIManager::WaitForSomeFrame(int32_t num, const Callback<void()>& OnWaitFinish) {
  if (auto& fix = hotfix<&UIManager::WaitForSomeFrame>) return fix(this, num, OnWaitFinish);
  return waitForFrames(num, OnWaitFinish);
}

void UIManager::describeLoads(Class<UIManager>& c) {
  // One template serves the kinds of asset below, so each instance is bound under a name of its
  // own. A further kind needs just another line here.
  c.method<&LoadResourceInternal<Clip>>("Motor_LoadAnimationClip");
  c.method<&LoadResourceInternal<SoundClip>>("Motor_LoadAudioClip");
  c.method<&LoadResourceInternal<SoundMixer>>("Motor_LoadAudioMixer");
  c.method<&LoadResourceInternal<Font>>("Motor_LoadFont");
  c.method<&LoadResourceInternal<Material>>("Motor_LoadMaterial");
  c.method<&LoadResourceInternal<Mesh>>("Motor_LoadMesh");
  c.method<&LoadResourceInternal<PhysicsMaterial>>("Motor_LoadPhysicMaterial");
  c.method<&LoadResourceInternal<SceneObject>>("Motor_LoadPrefab");
  c.method<&LoadResourceInternal<Shader>>("Motor_LoadShader");
  c.method<&LoadResourceInternal<Sprite>>("Motor_LoadSprite");
  c.method<&LoadResourceInternal<Texture>>("Motor_LoadTexture");
  c.method<&LoadResourceInternal<VideoClip>>("Motor_LoadVideoClip");
  c.method<&LoadResourceInternal<StateGraph>>("Motor_LoadRuntimeAnimatorController");
  c.method<&LoadResourceInternal<TextAsset>>("Motor_LoadTextAsset");
  c.methods<&UIManager::Motor_UnLoadResource, &Motor_UnLoadResourceAll,
            &UIManager::AddGameObjectAsset, &UIManager::RemoveGameObjectAsset, &LoadAssetPrefab,
            &UIManager::LoadAssetPrefabWithViewBuilderResource,
            &UIManager::LoadViewBuilderResourceAll, &UIManager::GenerateThemeViewPromise,
            &Motor_LoadPlayModeUIPrefabAsync, &UIManager::WaitForSomeFrame>();
}

}  // namespace kvrn
