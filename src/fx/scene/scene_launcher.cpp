/*
 * Dresses a scene in a style: it loads the scene's config, then gives each listed node either an
 * effect or the materials of that style. StartLoadStyle stops an earlier run and starts load,
 * which walks the records and starts one dress routine per node that needs materials. These
 * routines share counters with load, which waits for them before it reports ready and switches the
 * roots on. Loaded materials are cached by path, and effects are listed so that they can be ended.
 */
#include "fx/scene/scene_launcher.h"

#include "core/defines.h"
#include "core/helpers/extensions.h"
#include "core/logger.h"
#include "engine/render/renderer.h"
#include "engine/scene/scene.h"
#include "fx/effect_mgr.h"
#include "fx/scene/scene_coloring_info.h"
#include "resources/pools/resource_mgr.h"
#include "resources/resource_manager.h"

namespace kvrn {

namespace {

// Both kinds with animation live below the same root, though load treats FXWithAnimation as an
// effect.
const char* rootName(EnumSceneResType type) {
  switch (type) {
    case EnumSceneResType::Model:
      return SceneConst::MODEL_NODE;
    case EnumSceneResType::FX:
      return SceneConst::FX_NODE;
    case EnumSceneResType::Animation:
    case EnumSceneResType::FXWithAnimation:
      return SceneConst::ANIMATION_NODE;
  }
  return "";
}

template <class T>
Ref<PromiseOf<T>> request(const std::string& path) {
  return ResourceManager::Instance()->GetAsset<T>(path, SceneConst::SCENE_LAUNCHER_OWNER_NAME);
}

}  // namespace

// --- State ---

void SceneLauncher::setState(bool isReady, float loaded) {
  isReady_ = isReady;
  loaded_ = loaded;
  // Holds until load knows the number of records.
  total_ = 1;
}

void SceneLauncher::endEffects() {
  // The list is emptied before the first Destroy, so anything that runs from there finds no
  // half-ended list.
  for (auto& effect : std::exchange(loadFXList, {})) {
    if (effect) effect->Destroy();
  }
}

void SceneLauncher::onDisabled() { endEffects(); }

void SceneLauncher::onDestroyed() {
  // The launcher's own references go first, then what was requested under its owner name, and only
  // then what is unused.
  materials_.clear();
  ResourceManager::Instance()->DestroyOrCancelAllAsset(SceneConst::SCENE_LAUNCHER_OWNER_NAME);
  CResourceMgr::Inst().UnloadUnusedAssets();
}

// --- Loading ---

void SceneLauncher::StartLoadStyle(const std::string& _style) {
  style_ = _style;
  start();
}

void SceneLauncher::TestStartLoadStyle() {
  // An emptied cache makes the materials load afresh, in the style set last.
  materials_.clear();
  start();
}

void SceneLauncher::start() {
  // An older run has to stop before a new one starts, since both would change the same counters
  // and materials.
  stopRoutines(*this);
  endEffects();
  startRoutine(*this, load(this));
}

SceneLauncher::Roots SceneLauncher::roots() const {
  Roots found;
  // Without a set root, the top objects of the active scene serve; otherwise the children of the
  // root do.
  if (!root) {
    for (SceneObject* object : Scene::active().roots()) found.push_back(object);
    return found;
  }
  for (int i = 0; i < root->transform().childCount(); ++i) {
    found.push_back(&root->transform().child(i)->object());
  }
  return found;
}

Transform* SceneLauncher::nodeOf(const Roots& roots, const CSerializeSceneInfo& record) {
  for (auto& root : roots) {
    if (root && root->name() == rootName(record.Type)) {
      // The first root with the right name decides; a second one of that name is not searched.
      return root->transform().find(record.NodePath);
    }
  }
  return nullptr;
}

Routine SceneLauncher::load(Ref<SceneLauncher> self) {
  self->ClearLoadTag();
  const std::string path = formatText("Assets/Res/Scenes/Models/{0}/{0}.asset", {self->sceneName_});
  Ref<CSceneColoringInfo> info;
  try {
    info = co_await request<CSceneColoringInfo>(path);
  } catch (...) {
    // A failed request leaves `info` empty and so ends in the branch below.
    ResourceManager::Instance()->LogException()(Failure::current());
  }
  if (!info) {
    D::LogError("no scene config assets");
    // Ready is reported here too, so that nobody waits forever for a scene without a config.
    co_return self->SetLoadReadyTag();
  }

  const Roots roots = self->roots();
  const std::vector<CSerializeSceneInfo> records = info->m_SceneInfos;
  // At least 1, so an empty config does not make the total 0.
  self->total_ = std::max<float>(records.size(), 1);
  // Routines stopped by a restart did not get to lower the count, so it starts again from 0.
  self->dressing_ = 0;
  for (const CSerializeSceneInfo& record : records) {
    Transform* node = nodeOf(roots, record);
    if (!node) {
      D::LogErrorFormat("the scene has no node {0}/{1}", rootName(record.Type), record.NodePath);
      ++self->loaded_;
    } else if (record.Type == EnumSceneResType::FX ||
               record.Type == EnumSceneResType::FXWithAnimation) {
      self->addEffect(record, *node);
    } else {
      // Renderers are dressed side by side. The loop below looks once a frame whether all are
      // done.
      startRoutine(*self, dress(self, record, &node->object()));
    }
  }
  while (self->dressing_ > 0) co_await nextFrame();

  self->SetLoadReadyTag();
  for (auto& root : roots) {
    if (root) root->setActive(true);
  }
}

void SceneLauncher::addEffect(const CSerializeSceneInfo& record, Transform& node) {
  // In style "Night", "lamps/street.001" becomes "street.001", then "street", and loads
  // street_Night.prefab. Without a slash or a dot the respective cut keeps the whole name.
  std::string name = record.NodePath.substr(record.NodePath.rfind('/') + 1);
  name = name.substr(0, name.rfind('.'));
  // Clears the node first, so the new effect does not stand beside an older one.
  Extensions::RemoveAllChildren(&node);
  auto effect = CEffectMgr::Inst()->AddUIFXByPath(
      formatText("Fx/UI/Prefab/{0}_{1}.prefab", {name, style_}), &node.object(), true, 0, 0, 1,
      LayerDefine::Default, 1, 1, 1, false, false);
  if (effect) loadFXList.push_back(effect);
}

// The record comes by value, because the routine goes on using it after each wait.
Routine SceneLauncher::dress(Ref<SceneLauncher> self, CSerializeSceneInfo record,
                             Ref<SceneObject> node) {
  // Has to come before the first co_await, as load waits for this count to fall to 0.
  ++self->dressing_;
  auto* renderer = node->get<Renderer>();
  if (!renderer) D::LogErrorFormat("the node {0} has no renderer", record.NodePath);
  const Ref<Renderer> target = renderer;
  std::vector<Ref<Material>> chosen;
  if (target) chosen.resize(target->sharedMaterials().size());

  for (const CSerializeSubMeshInfo& part : record.SubMeshInfos) {
    if (!target) break;
    if (part.index < 0 || part.index >= std::ssize(chosen)) {
      // Only this part is skipped; the remaining ones are still applied.
      D::LogErrorFormat("the node {0} has no slot {1} for a material", record.NodePath, part.index);
      continue;
    }
    const std::string path = formatText("Assets/Res/Scenes/Models/{0}/Materials/{1}/{2}.mat",
                                        {Scene::active().name(), self->style_, part.MatName});
    Ref<Material> material;
    // The path contains the style, so styles do not mix in the cache. Only finished loads are in
    // it: two nodes that want one file at the same time both request it.
    if (auto known = self->materials_.find(path); known != self->materials_.end()) {
      material = known->second;
      D::LogFormat("Get mat({0}) succ from cache", part.MatName);
    } else {
      try {
        material = co_await request<Material>(path);
      } catch (...) {
        ResourceManager::Instance()->LogException()(Failure::current());
      }
      if (material) {
        self->materials_[path] = material;
        D::LogFormat("Get mat({0}) succ load", part.MatName);
      } else {
        D::LogErrorFormat("Hostside AsyncLoadMaterial: Failed reason 0, {0} for the node {1}", path,
                          record.NodePath);
      }
    }
    // Empty after a failed load, which leaves the slot to the renderer's present material. Of two
    // parts with the same index the later one counts.
    chosen[part.index] = material;
  }

  // The others stay.
  if (target) {
    // Read anew, as the materials may have changed during the waits. With A, B, C present and M
    // chosen for slot 1, the result is A, M, C.
    const auto& now = target->sharedMaterials();
    chosen.resize(now.size());
    for (size_t slot = 0; slot < now.size(); ++slot) {
      if (!chosen[slot]) chosen[slot] = now[slot];
    }
    target->setMaterials(chosen);
  }
  // Counted after failures as well; otherwise load would wait without end.
  ++self->loaded_;
  --self->dressing_;
}

// --- Descriptions ---

void SceneLauncher::describe(Class<SceneLauncher>& c) {
  c.name("SceneLauncher").base<Component>();
  c.fields<&SceneLauncher::Inst, &SceneLauncher::root>();
  c.property<&SceneLauncher::SceneName, &SceneLauncher::setSceneName>().stored();
  c.methods<&SceneLauncher::StartLoadStyle, &SceneLauncher::TestStartLoadStyle,
            &SceneLauncher::IsLoadReady, &SceneLauncher::LoadingProgress,
            &SceneLauncher::ClearLoadTag, &SceneLauncher::SetLoadReadyTag>();
}

}  // namespace kvrn
