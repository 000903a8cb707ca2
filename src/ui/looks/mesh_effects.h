// Effects that rewrite the mesh of a text or picture, and the order in which they do it.
#pragma once

#include <unordered_map>

#include "core/singleton.h"
#include "engine/canvas/mesh_modifier.h"

namespace kvrn {

using namespace engine;

// An effect whose turn doesn't depend on its place among the components.
class IMeshEffectController {
 public:
  virtual int32_t Priority() const = 0;  // the highest comes first
  virtual void RunModifyMesh(MeshBuilder& builder) = 0;

 protected:
  ~IMeshEffectController() = default;
};

// The enabled effects of each graphic. The first of them, when its turn comes, runs them all.
class MeshEffectRegistry final : public Object, public Singleton<MeshEffectRegistry> {
 public:
  static void describe(Class<MeshEffectRegistry>& c);

  void RegisterModifyMesh(const Graphic* graphic, IMeshEffectController* controller);
  void UnRegisterModifyMesh(const Graphic* graphic, IMeshEffectController* controller);
  void RunModifyMesh(const Graphic* graphic, IMeshEffectController* controller,
                     MeshBuilder& builder);
  void Clear() { mMeshEffectsDic.clear(); }

 private:
  std::unordered_map<const Graphic*, std::vector<IMeshEffectController*>> mMeshEffectsDic;
};

class OrderedMeshEffect : public MeshModifier, public IMeshEffectController {
 public:
  static void describe(Class<OrderedMeshEffect>& c);

  void modifyMesh(MeshBuilder& builder) override;
  void onEnabled() override;
  void onDisabled() override;

 private:
  const Graphic* registeredFor_ = nullptr;
};

// Keeps texts and pictures readable where a parent mirrors them.
class QGUIMirrorEffect final : public OrderedMeshEffect {
 public:
  static void describe(Class<QGUIMirrorEffect>& c);

  bool CanMirrorX = false, CanMirrorY = false;

  int32_t Priority() const override { return 10; }
  void RunModifyMesh(MeshBuilder& builder) override;
};

enum class MirrorDir { Horizontal, Vertical, Quater };

// Shows a picture with its mirror image beside it, above it, or both.
class QGUIImageMirror final : public MeshModifier {
 public:
  static void describe(Class<QGUIImageMirror>& c);

  MirrorDir _direction = MirrorDir::Horizontal;

  void SetNativeSize();
  void modifyMesh(MeshBuilder& builder) override;
};

}  // namespace kvrn
