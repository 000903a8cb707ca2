// Dresses the scene in one of its styles.
#pragma once

#include "engine/frame/routine.h"
#include "engine/scene/scene_object.h"

namespace engine {
class Material;
}

namespace kvrn {

using namespace engine;

class CSceneColoringInfo;
class IFX;
struct CSerializeSceneInfo;

struct SceneConst {
  static constexpr const char* SCENE_LAUNCHER_OWNER_NAME = "SceneLauncher";  // of all it loads
  // Roots of a scene, one for each kind of node.
  static constexpr const char* MODEL_NODE = "Model";
  static constexpr const char* FX_NODE = "FX";
  static constexpr const char* ANIMATION_NODE = "Animation";
};

// The meshes get the style's materials, and some nodes an effect. What is missing is logged, and
// keeps the look that it has. The newest launcher counts.
class SceneLauncher final : public Component {
 public:
  static void describe(Class<SceneLauncher>& c);

  static inline Ref<SceneLauncher> Inst;
  Ref<SceneObject> root;  // its children stand for the roots of the scene; those, unless set

  const std::string& SceneName() { return sceneName_; }
  void setSceneName(const std::string& name) { sceneName_ = name; }

  void StartLoadStyle(const std::string& _style);  // in place of one that loads
  void TestStartLoadStyle();                       // the same style, loaded anew
  bool IsLoadReady() { return isReady_; }
  float LoadingProgress() { return loaded_ / total_; }
  void ClearLoadTag() { setState(false, 0); }
  void SetLoadReadyTag() { setState(true, 1); }

  void onCreated() override { Inst = this; }
  void onDisabled() override;
  void onDestroyed() override;

 private:
  using Roots = std::vector<Ref<SceneObject>>;
  Roots roots() const;
  static Transform* nodeOf(const Roots& roots, const CSerializeSceneInfo& record);
  void setState(bool isReady, float loaded);
  void endEffects();

  void start();
  static Routine load(Ref<SceneLauncher> self);
  void addEffect(const CSerializeSceneInfo& record, Transform& node);
  static Routine dress(Ref<SceneLauncher> self, CSerializeSceneInfo record, Ref<SceneObject> node);

  std::string style_, sceneName_ = "Quell";
  bool isReady_ = true;
  float loaded_ = 0, total_ = 1;
  int dressing_ = 0;                                // nodes that still wait for materials
  std::map<std::string, Ref<Material>> materials_;  // by their paths
  std::vector<Ref<IFX>> loadFXList;
};

}  // namespace kvrn
