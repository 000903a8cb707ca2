// Sprites, materials and textures that the scripts put into images by their paths.
//
// Nothing is given back here: what an owner has asked for stays loaded until the owner lets go.
#include "core/logger.h"
#include "core/script/lua_host_manager.h"
#include "engine/canvas/image.h"
#include "engine/render/textures/sprite.h"
#include "resources/atlas_cache_manager.h"
#include "resources/pools/asset_holders.h"
#include "ui/manager/asset_targets.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

namespace {

// Loads an asset and puts it into the target, unless the target has gone or something newer was
// asked for on its object meanwhile. Says at last whether it is there.
template <class T, class Target, class Put>
void load(const std::string& path, const Ref<Target>& target, const Value& owner, Put put,
          const Callback<void(bool)>& onLoadComplete = {}) {
  // A null target ends the call here: nothing is fetched and onLoadComplete isn't called.
  if (!target) return;
  // Made before the asset is asked for, and copied into the handler, which compares it on arrival.
  // It is told the object and the path, not the kind of asset. If "a" and then "b" are asked for
  // on one object and "a" comes in last, its handler finds itself outdated and leaves the widget
  // as it is.
  const LatestRequest request(target->object(), path);
  resources()
      .GetAsset<T>(path, owner)
      ->OnPromiseEvent(
          [=](const Ref<T>& asset) {
            // Worked out once, before put runs, so that the caller is told the same answer that
            // decided about the widget. The Ref is tested again because the widget may have been
            // destroyed while the asset was loading.
            const bool isWanted = target && request.isLatest();
            if (isWanted) put(*target, asset);
            onLoadComplete(isWanted);
          },
          [=](const Failure& failure) {
            // The log entry comes before the callback, so it is written even if the callback
            // throws. The callback is called without a test although it defaults to an empty one,
            // so this relies on an empty Callback accepting a call.
            resources().LogException()(failure);
            onLoadComplete(false);
          });
}

// Takes the base Graphic so that one function serves Image and RawImage alike. It marks nothing
// dirty and keeps no record of the material, unlike the lambdas of the overloads with a callback.
void putMaterial(Graphic& graphic, Material* material) { graphic.setMaterial(material); }

// The widget that an operation is for, or a line that says which script has named none.
template <class T>
T* findTarget(Object* o, const char* operation, const std::string& path) {
  T* target = targetOf<T>(o);
  if (!target) {
    // The script stack is added because the object came from a script, and the path alone wouldn't
    // show which call passed it. The null is still returned, so callers have to stop by
    // themselves.
    D::LogError(std::string(operation) + " Can't find Image: " + path + ", " +
                LuaHostManager::PrintLuaStack());
  }
  return target;
}

}  // namespace

// --- Sprites ---

static bool CheckSpriteExist(const std::string& spriteName) {
  // An empty path stands for a name that can't be found. This tells whether a path is known, not
  // whether the sprite behind it can be loaded.
  return !AtlasCacheManager::Instance()->GetSpritePath(spriteName, false).empty();
}

// Finds the widget, turns the sprite name into a path and hands both to LoadSprite. If the widget,
// the path or the instance is missing, it stops before anything is requested and onLoadComplete
// isn't called.
void UIManager::Motor_QGUIImageLoadSpriteNew(Object* o, const std::string& spriteName,
                                             const Value& owner,
                                             const Callback<void(bool)>& onLoadComplete) {
  // A replacement registered for this method takes the whole call, and nothing below runs. It is
  // looked up by the method's own pointer. Static methods like this one pass their arguments on as
  // they are, while instance methods such as LoadSprite put this in front.
  if (auto& fix = hotfix<&UIManager::Motor_QGUIImageLoadSpriteNew>) {
    return fix(o, spriteName, owner, onLoadComplete);
  }
  auto* image = findTarget<Image>(o, "Motor_QGUIImageLoadSpriteNew", spriteName);
  if (!image) return;
  const std::string path = AtlasCacheManager::Instance()->GetSpritePath(spriteName, true);
  if (path.empty()) return D::LogError("!!! Fail to locate: " + spriteName);
  if (instance) instance->LoadSprite(path, image, owner, onLoadComplete);
}

// Takes the path as given, without asking the atlas cache, so a wrong path shows up as a failed
// load and not as a lookup error.
void UIManager::Motor_QGUIImageLoadSpriteNewFullPath(Object* o, const std::string& spriteFullPath,
                                                     const Value& owner,
                                                     const Callback<void(bool)>& onLoadComplete) {
  if (auto& fix = hotfix<&UIManager::Motor_QGUIImageLoadSpriteNewFullPath>) {
    return fix(o, spriteFullPath, owner, onLoadComplete);
  }
  auto* image = findTarget<Image>(o, "Motor_QGUIImageLoadSpriteNewFullPath", spriteFullPath);
  if (image && instance) instance->LoadSprite(spriteFullPath, image, owner, onLoadComplete);
}

// Does by hand what load does for the other assets, with three differences: a null sprite counts
// as a failure, the sprite is renamed, and on a failure the caller hears of it before it is
// logged.
void UIManager::LoadSprite(const std::string& spritePath, Image* img, const Value& owner,
                           const Callback<void(bool)>& onLoadComplete) {
  if (auto& fix = hotfix<&UIManager::LoadSprite>) {
    return fix(this, spritePath, img, owner, onLoadComplete);
  }
  if (!img) return;
  // The handler runs later and may outlive the widget, so it holds a Ref that can be tested and
  // not the raw pointer.
  const Ref<Image> image = img;
  const LatestRequest request(img->object(), spritePath);
  resources()
      .GetAsset<Sprite>(spritePath, owner)
      ->OnPromiseEvent(
          [=](const Ref<Sprite>& sprite) {
            // A false result therefore has several meanings: the image has gone, no sprite came,
            // or a newer request took over. Callers can't take it for a failed load alone.
            const bool isWanted = image && sprite && request.isLatest();
            if (isWanted) {
              // Renames the loaded sprite itself and not a copy, so whoever else holds this sprite
              // sees its path as the name too.
              sprite->setName(spritePath);
              image->setSprite(sprite);
            }
            onLoadComplete(isWanted);
          },
          [=](const Failure& failure) {
            onLoadComplete(false);
            resources().LogException()(failure);
          });
}

// --- Materials and textures ---

void UIManager::Motor_QGUIImageLoadUIMaterial(Object* o, const std::string& path,
                                              const Value& owner) {
  // The method has two overloads, so its address alone would be ambiguous. The cast picks one, and
  // each overload can be replaced separately.
  if (auto& fix = hotfix<overload<void(Object*, const std::string&, const Value&)>(
          &UIManager::Motor_QGUIImageLoadUIMaterial)>) {
    return fix(o, path, owner);
  }
  // The 1 at the end of the logged name marks this overload; the one with a callback logs a 2.
  auto* image = findTarget<Image>(o, "Motor_QGUIImageLoadUIMaterial1", path);
  // Without a callback this reaches the plain LoadMateral, which sets the material but adds no
  // MaterialAsset and asks for no rebuild.
  if (image && instance) instance->LoadMateral(path, image, owner);
}

void UIManager::Motor_QGUIImageLoadUIMaterial(Object* o, const std::string& path,
                                              const Value& owner,
                                              const Callback<void(bool)>& onLoadComplete) {
  if (auto& fix = hotfix<
          overload<void(Object*, const std::string&, const Value&, const Callback<void(bool)>&)>(
              &UIManager::Motor_QGUIImageLoadUIMaterial)>) {
    return fix(o, path, owner, onLoadComplete);
  }
  auto* image = targetOf<Image>(o);
  if (!image) {
    // The object may itself be null here, so its name is read only after a test.
    return D::LogError("Motor_QGUIImageLoadUIMaterial2 Can't find Image: " + path + ", o.name: " +
                       (o ? o->name() : "null") + "," + LuaHostManager::PrintLuaStack());
  }
  // Picks the LoadMateral that also records the material and rebuilds the image. Which overload
  // the script calls thus decides more than whether it is told of the end.
  if (instance) instance->LoadMateral(path, image, owner, onLoadComplete);
}

// Adds nothing of its own to the overload with a callback. A hotfix on that overload therefore
// changes this method as well, unless this one has its own.
void UIManager::Motor_QGUIImageLoadUIMaterialAsync(Object* o, const std::string& path,
                                                   const Value& owner,
                                                   const Callback<void(bool)>& onLoadComplete) {
  if (auto& fix = hotfix<&UIManager::Motor_QGUIImageLoadUIMaterialAsync>) {
    return fix(o, path, owner, onLoadComplete);
  }
  Motor_QGUIImageLoadUIMaterial(o, path, owner, onLoadComplete);
}

void UIManager::Motor_QGUIRawImageLoadUIMaterial(Object* o, const std::string& path,
                                                 const Value& owner) {
  if (auto& fix = hotfix<&UIManager::Motor_QGUIRawImageLoadUIMaterial>) return fix(o, path, owner);
  auto* image = findTarget<RawImage>(o, "Motor_QGUIRawImageLoadUIMaterial", path);
  if (image && instance) instance->LoadMateral(path, image, owner);
}

void UIManager::Motor_QGUIRawImageLoadUITexture(Object* o, const std::string& path,
                                                const Value& owner) {
  if (auto& fix = hotfix<&UIManager::Motor_QGUIRawImageLoadUITexture>) return fix(o, path, owner);
  auto* image = findTarget<RawImage>(o, "Motor_QGUIRawImageLoadUITexture", path);
  if (image && instance) instance->LoadMateralTexture(path, image, owner);
}

void UIManager::LoadMateral(const std::string& materialPath, Image* img, const Value& owner) {
  if (auto& fix = hotfix<overload<void(const std::string&, Image*, const Value&)>(
          &UIManager::LoadMateral)>) {
    return fix(this, materialPath, img, owner);
  }
  load<Material>(materialPath, Ref<Image>(img), owner, putMaterial);
}

void UIManager::LoadMateral(const std::string& materialPath, Image* img, const Value& owner,
                            const Callback<void(bool)>& onLoadComplete) {
  if (auto& fix = hotfix<overload<void(const std::string&, Image*, const Value&,
                                       const Callback<void(bool)>&)>(&UIManager::LoadMateral)>) {
    return fix(this, materialPath, img, owner, onLoadComplete);
  }
  load<Material>(
      materialPath, Ref<Image>(img), owner,
      [](Image& image, Material* material) {
        // The component on the image's object keeps a reference to the material that was put in
        // last. With getOrAdd a second load overwrites that entry and doesn't add another
        // component.
        image.object().getOrAdd<MaterialAsset>()->Asset = material;
        image.setMaterial(material);
        // Asked for after the material is set, so that the render stage works with the new one.
        image.rebuild(RebuildStage::Render);
      },
      onLoadComplete);
}

// Serves widgets of any Graphic kind. It marks the material dirty where the Image overload
// rebuilds, and it adds no MaterialAsset.
void UIManager::LoadMateral(const std::string& materialPath, Graphic* gra, const Value& owner,
                            const Callback<void(bool)>& onLoadComplete) {
  if (auto& fix = hotfix<overload<void(const std::string&, Graphic*, const Value&,
                                       const Callback<void(bool)>&)>(&UIManager::LoadMateral)>) {
    return fix(this, materialPath, gra, owner, onLoadComplete);
  }
  load<Material>(
      materialPath, Ref<Graphic>(gra), owner,
      [](Graphic& graphic, Material* material) {
        graphic.setMaterial(material);
        graphic.markMaterialDirty();
      },
      onLoadComplete);
}

void UIManager::LoadMateral(const std::string& materialPath, RawImage* img, const Value& owner) {
  if (auto& fix = hotfix<overload<void(const std::string&, RawImage*, const Value&)>(
          &UIManager::LoadMateral)>) {
    return fix(this, materialPath, img, owner);
  }
  load<Material>(materialPath, Ref<RawImage>(img), owner, putMaterial);
}

// Loads a texture, whatever the name suggests, and leaves the material of the image alone.
void UIManager::LoadMateralTexture(const std::string& texturePath, RawImage* rawImg,
                                   const Value& owner) {
  if (auto& fix = hotfix<&UIManager::LoadMateralTexture>) {
    return fix(this, texturePath, rawImg, owner);
  }
  load<Texture>(texturePath, Ref<RawImage>(rawImg), owner,
                [](RawImage& image, Texture* texture) { image.setTexture(texture); });
}

// Loads a second material just to borrow its main texture, which goes into the image's present
// material under tex_name. The image keeps its own material and shader, and the loaded one is not
// put on it.
void UIManager::ReplaceMainTex(Image* img, const std::string& materialPath,
                               const std::string& tex_name, const Value& owner,
                               const Callback<void(bool)>& callback) {
  if (auto& fix = hotfix<&UIManager::ReplaceMainTex>) {
    return fix(img, materialPath, tex_name, owner, callback);
  }
  // Without a material of its own the image has nothing to put the texture into, so no load is
  // started and the callback isn't called.
  if (!img || !materialOf(*img)) return;
  const Ref<Image> image = img;
  const LatestRequest request(img->object(), materialPath);
  resources()
      .GetAsset<Material>(materialPath, owner)
      ->OnPromiseEvent(
          [=](const Ref<Material>& source) {
            // An outdated request ends with a warning that names the newer path and then its own.
            // Unlike in load, the callback isn't told false; the same goes for an image that has
            // gone.
            if (!request.isLatest()) {
              return D::LogWarning("ReplaceMainTex skip " + request.latest() + " " + materialPath);
            }
            if (!image) return;
            // Asked for again, since the material seen before the load may have been replaced or
            // taken off in the meantime.
            Material* material = materialOf(*image);
            if (!material || !source) return callback(false);
            // Writes into the material object itself, so whatever else draws with that object
            // changes as well.
            material->setTexture(tex_name, source->mainTexture());
            image->markMaterialDirty();
            callback(true);
          },
          [=](const Failure& failure) {
            callback(false);
            resources().LogException()(failure);
          });
}

// --- Loading ahead ---

static void Motor_WarmMaterialAsync(const std::string& path, const Value& owner,
                                    const Callback<void(bool)>& onLoadComplete) {
  // Lets scripts call the instance method without holding an instance. If there is none, nothing
  // is loaded and the callback isn't called.
  if (UIManager::instance) UIManager::instance->WarmMaterialAsync(path, owner, onLoadComplete);
}

// Loads a material with no widget to put it into, so there is no request to compare on arrival:
// each call reports its own result, and a null material counts as false.
void UIManager::WarmMaterialAsync(const std::string& materialPath, const Value& owner,
                                  const Callback<void(bool)>& onLoadComplete) {
  if (auto& fix = hotfix<&UIManager::WarmMaterialAsync>) {
    return fix(this, materialPath, owner, onLoadComplete);
  }
  resources()
      .GetAsset<Material>(materialPath, owner)
      ->OnPromiseEvent([=](const Ref<Material>& material) { onLoadComplete(material != nullptr); },
                       [=](const Failure& failure) {
                         resources().LogException()(failure);
                         onLoadComplete(false);
                       });
}

// --- Taking off ---

static void Motor_CleanImage(Image* img) {
  if (!img) return D::LogError("img is null");
  // Empties the widget without noting a new request, so a load that is still under way can put its
  // asset in afterwards.
  img->setSprite(nullptr);
  img->setMaterial(nullptr);
}

// Does nothing when the object has no Image, whereas Motor_QGUIImageUnloadUIMaterial logs an error
// in that case.
static void Motor_QGUIImageClearMaterial(Object* o) {
  if (auto* image = targetOf<Image>(o)) image->setMaterial(nullptr);
}

static void Motor_QGUIClearMaterial(Object* o) {
  if (auto* graphic = targetOf<Graphic>(o)) graphic->setMaterial(nullptr);
}

// Takes the material off the image and no more. The asset stays with its owner until it is given
// back by path, as Motor_UnLoadResource does.
void UIManager::Motor_QGUIImageUnloadUIMaterial(Object* o) {
  if (auto& fix = hotfix<&UIManager::Motor_QGUIImageUnloadUIMaterial>) return fix(o);
  auto* image = targetOf<Image>(o);
  if (!image) return D::LogError("Can't find Image");
  image->setMaterial(nullptr);
}

// Binds the functions above for the scripts. A new one can't be called from there until it is
// listed here.
void UIManager::describeImages(Class<UIManager>& c) {
  using Path = const std::string&;
  using Owner = const Value&;
  using Done = const Callback<void(bool)>&;
  c.methods<&CheckSpriteExist, &UIManager::Motor_QGUIImageLoadSpriteNew,
            &UIManager::Motor_QGUIImageLoadSpriteNewFullPath, &UIManager::LoadSprite>();
  // Overloaded names can't go into the lists, since their bare address doesn't say which one is
  // meant, so each is bound by its full signature.
  c.method<overload<void(Object*, Path, Owner)>(&UIManager::Motor_QGUIImageLoadUIMaterial)>();
  c.method<overload<void(Object*, Path, Owner, Done)>(&UIManager::Motor_QGUIImageLoadUIMaterial)>();
  c.methods<&UIManager::Motor_QGUIImageLoadUIMaterialAsync,
            &UIManager::Motor_QGUIRawImageLoadUIMaterial,
            &UIManager::Motor_QGUIRawImageLoadUITexture>();
  c.method<overload<void(Path, Image*, Owner)>(&UIManager::LoadMateral)>();
  c.method<overload<void(Path, Image*, Owner, Done)>(&UIManager::LoadMateral)>();
  c.method<overload<void(Path, Graphic*, Owner, Done)>(&UIManager::LoadMateral)>();
  c.method<overload<void(Path, RawImage*, Owner)>(&UIManager::LoadMateral)>();
  c.methods<&UIManager::LoadMateralTexture, &UIManager::ReplaceMainTex, &Motor_WarmMaterialAsync,
            &UIManager::WarmMaterialAsync, &Motor_CleanImage, &Motor_QGUIImageClearMaterial,
            &Motor_QGUIClearMaterial, &UIManager::Motor_QGUIImageUnloadUIMaterial>();
}

}  // namespace kvrn
