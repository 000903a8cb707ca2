/*
 * Lists the assets in the bundles and loads them by name, whatever their type. GetResourceType
 * reads the type from the name, and LoadResource turns it into the name of a UIManager method,
 * which it finds through the class description. A new type therefore needs a constant in the
 * enumeration, a row in a table and a method with the matching name.
 */
#include "qa/qa_resource_load_manager.h"

#include "engine/base/text.h"
#include "engine/object/local_call.h"
#include "resources/resource_manager.h"
#include "resources/resource_manager_asset_bundle.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

namespace {
using ResType = QAResourceLoadManager::ResType;

// LoadResource appends these names to "Motor_Load", so renaming one changes which method is
// called.
static const Enumeration types(
    "QAResourceLoadManager.ResType",
    constants<ResType::Material, ResType::Prefab, ResType::Sprite, ResType::Texture,
              ResType::AnimationClip, ResType::AudioClip, ResType::AudioMixer, ResType::Font,
              ResType::Mesh, ResType::PhysicMaterial, ResType::Shader, ResType::VideoClip,
              ResType::RuntimeAnimatorController, ResType::TextAsset, ResType::None>);
}  // namespace

// The first match decides: kFirst, then the atlas folder, then kOthers. "uiatlas/shop/icon.png" is
// thus a Sprite and not a Texture, while "uiatlas/shop.prefab" stays a Prefab. Case matters, so
// "icon.PNG" outside an atlas folder gives None.
ResType QAResourceLoadManager::GetResourceType(std::string_view assetName) {
  struct Row {
    std::string_view ending;
    ResType type;
  };
  // The atlas files themselves must be ruled out here, or the folder check below would take them
  // for sprites.
  static constexpr Row kFirst[] = {{".spriteatlas", ResType::None},
                                   {"spriteatlasmapasset.asset", ResType::None},
                                   {".mat", ResType::Material},
                                   {".prefab", ResType::Prefab}};
  static constexpr Row kOthers[] = {{".png", ResType::Texture},
                                    {".jpg", ResType::Texture},
                                    {".tga", ResType::Texture},
                                    {".anim", ResType::AnimationClip},
                                    {".mp3", ResType::AudioClip},
                                    {".mixer", ResType::AudioMixer},
                                    {".ttf", ResType::Font},
                                    {".otf", ResType::Font},
                                    {".fbx", ResType::Mesh},
                                    {".physicMaterial", ResType::PhysicMaterial},
                                    {".shader", ResType::Shader},
                                    {".mp4", ResType::VideoClip},
                                    {".controller", ResType::RuntimeAnimatorController},
                                    {".bytes", ResType::TextAsset}};
  for (const Row& row : kFirst) {
    if (assetName.ends_with(row.ending)) return row.type;
  }
  // Whatever else an atlas folder holds is a part of the atlas.
  if (contains(assetName, "uiatlas")) return ResType::Sprite;
  for (const Row& row : kOthers) {
    if (assetName.ends_with(row.ending)) return row.type;
  }
  return ResType::None;
}

ScriptTable QAResourceLoadManager::GetSupportResources() const {
  if (!ResourceManager::Instance()->IsUseBundle()) {
    throw std::logic_error("only bundles can tell what they hold");
  }
  // The cast is to a reference, so a route of another kind throws std::bad_cast.
  auto& route = dynamic_cast<AssetBundleRoute&>(ResourceManagerAssetBundle::Instance().RouteData());
  ScriptTable names = ScriptTable::create();
  int count = 0;
  for (auto& [assetName, bundleName] : route.AssetBundleNameDict()) {
    // Counts only the names that are taken, so the keys run from 1 without gaps.
    if (IsSupportExtension(assetName)) names.set(++count, assetName);
  }
  return names;
}

void QAResourceLoadManager::LoadResource(const std::string& assetName, const Value& owner,
                                         const ScriptFunction& action) const {
  const ResType type = GetResourceType(assetName);
  // The action isn't called in this case; the log is the only sign.
  if (type == ResType::None) return D::LogError("!!! not support path: " + assetName);
  // For "hero.prefab" this is "Prefab", which leads to Motor_LoadPrefab. The method is called
  // without an object, hence the nullptr.
  const std::string_view name = types.name(static_cast<int64_t>(type));
  LocalCall call({assetName, owner, action.callable()});
  (*classOf<UIManager>().method("Motor_Load" + std::string(name)))(nullptr, call);
}

void QAResourceLoadManager::UnLoadResource(const std::string& assetName, const Value& owner) const {
  // Needs no type, so a name that LoadResource would refuse is passed on as it is.
  UIManager::Motor_UnLoadResource(assetName, owner);
}

void QAResourceLoadManager::describe(Class<QAResourceLoadManager>& c) {
  using Q = QAResourceLoadManager;
  c.name("QAResourceLoadManager").base<Object>();
  c.property<&Q::Instance>();
  c.methods<&Q::GetSupportResources, &Q::LoadResource, &Q::UnLoadResource>();
}

}  // namespace kvrn
