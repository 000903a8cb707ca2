// What the scripts dress a model with.
#include "core/logger.h"
#include "engine/render/renderer.h"
#include "engine/render/textures/texture.h"
#include "fx/render_object.h"
#include "resources/resource_manager.h"
#include "ui/controls/key_info.h"

namespace kvrn {

namespace {

constexpr const char* kBody = "body01";

}  // namespace

// The part of the model with that name, none when it has no skin. Tells what is missing.
SceneObject* CRenderObject::findSkin(const std::string& part, const char* operation,
                                     std::vector<Ref<SkinnedMeshRenderer>>& skin) {
  // Logs and gives a null pointer in one step, so that each check can return it directly.
  auto missing = [&](const std::string& what) {
    D::LogErrorFormat("{0} of {1}: {2}", operation, name(), what);
    return nullptr;
  };
  if (!m_MainObject) return missing("there is no main object");
  Transform* found = m_MainObject->transform().find(part);
  if (!found) return missing("the main object has no child " + part);
  // Inactive meshes are taken as well, so a part that is switched on later already wears the new
  // material.
  for (auto* mesh : found->object().getAllBelow<SkinnedMeshRenderer>(Search::InactiveToo)) {
    skin.emplace_back(mesh);
  }
  return skin.empty() ? missing("there is no skinned mesh below " + part) : &found->object();
}

void CRenderObject::SetMaterialTexture(const std::string& materialPath) {
  SetMaterialTextureBySmrsName(materialPath, kBody);
}

// The meshes are collected now and the material is set when it has loaded. The callbacks hold
// copies of what they need and don't touch this render object, which may be gone by then.
void CRenderObject::SetMaterialTextureBySmrsName(const std::string& materialPath,
                                                 const std::string& smrsName) {
  std::vector<Ref<SkinnedMeshRenderer>> skin;
  SceneObject* part = findSkin(smrsName, "SetMaterialTexture", skin);
  if (!part) return;
  // Has to be made before the asset is asked for, since it marks the order of the requests and not
  // of the answers. When A is requested, then B, and A arrives last, A is skipped and B stays on.
  const LatestRequest request(*part, materialPath);
  // Reason 0 is a failed load. Reason 1 is a mesh that has gone or a material that is none, and is
  // logged for each mesh.
  auto failed = [materialPath](int reason) {
    D::LogErrorFormat("SetMaterialTexture failed, path: {0}, reason: {1}", materialPath, reason);
  };
  ResourceManager::Instance()
      ->GetAsset<Material>(materialPath, _owner)
      ->OnPromiseEvent(
          [=](const Ref<Material>& material) {
            if (!request.isLatest()) {
              return D::LogFormat("SetMaterialTexture skips {0}, the latest is {1}", materialPath,
                                  request.latest());
            }
            for (auto& mesh : skin) {
              if (mesh && material) {
                mesh->setMaterial(material);
              } else {
                failed(1);
              }
            }
          },
          [=](const Failure& failure) {
            D::LogException(failure);
            failed(0);
          });
}

void CRenderObject::SetMaterialTextureWithDecal(const std::string& materialPath,
                                                const std::string& mainTexturePath,
                                                const std::optional<std::string>& secTexturePath,
                                                const std::string& decalCol, float power,
                                                Vec4 repeatAndOffset) {
  std::vector<Ref<SkinnedMeshRenderer>> skin;
  if (!findSkin(kBody, "SetMaterialTextureWithDecal", skin)) return;
  // Here each mesh's own object has its request, named by the main texture. One mesh can so be
  // outdated while the others still take the material.
  std::vector<std::pair<Ref<SkinnedMeshRenderer>, LatestRequest>> meshes;
  for (auto& mesh : skin) {
    meshes.emplace_back(mesh, LatestRequest(mesh->object(), mainTexturePath));
  }
  // The model is held as it is now, because m_MainObject may be another one when the assets
  // arrive.
  auto dress = [=, main = m_MainObject](const Value& loaded) {
    // The places 0, 1 and 2 follow the order of the list given to Promise::All below, so both must
    // be changed together.
    const Ref<Material> base = cast<Material>(loaded.list().at(0).object());
    const Ref<Texture> texture = cast<Texture>(loaded.list().at(1).object());
    const Ref<Texture> decal = cast<Texture>(loaded.list().at(2).object());
    // Without the decal the work goes on, but without the model, the material or the main texture
    // nothing is changed.
    if (!main || !base || !texture) return;
    // The textures go onto a copy, as changing the loaded material would show on everything else
    // that uses it. The meshes of this call share the one copy.
    const Ref<Material> material = make<Material>(base.get());
    for (auto& [mesh, request] : meshes) {
      if (!mesh) {
        D::LogErrorFormat("SetMaterialTextureWithDecal failed, path: {0}, reason: 1",
                          mainTexturePath);
      } else if (request.isLatest()) {
        mesh->setMaterial(material);
      }
    }
    material->setMainTexture(texture);
    if (decal) {
      material->setTexture("_DecalTex", decal);
      if (material->has("_DecalColor")) {
        // A colour text that can't be parsed counts as white.
        material->setColor("_DecalColor", parseColor(decalCol).value_or(kWhite));
      }
      // The decal is placed only on a material that has _LightPower. A repeatAndOffset of (2, 3,
      // 0.5, 0) gives a scale of 2 by 3 and an offset of 0.5 and 0.
      if (material->has("_LightPower")) {
        material->setNumber("_LightPower", power);
        material->setTextureScale("_DecalTex", {repeatAndOffset.x, repeatAndOffset.y});
        material->setTextureOffset("_DecalTex", {repeatAndOffset.z, repeatAndOffset.w});
      }
    }
    // Also done when each mesh has a later request, but not after the early return above.
    main->setActive(true);
  };
  auto* resources = ResourceManager::Instance();
  // Without a second texture a finished promise takes its place, so the list keeps three entries
  // and at(2) stays in range.
  const Ref<Promise> decal =
      secTexturePath ? Ref<Promise>(resources->GetAsset<Texture>(*secTexturePath, _owner))
                     : Promise::resolved();
  // One failed load fails the whole, so the model keeps its materials and the failure is logged.
  Promise::All(std::vector<Ref<Promise>>{resources->GetAsset<Material>(materialPath, _owner),
                                         resources->GetAsset<Texture>(mainTexturePath, _owner),
                                         decal})
      ->OnPromiseEvent(dress, resources->LogException());
}

void CRenderObject::describeMaterials(Class<CRenderObject>& c) {
  c.methods<&CRenderObject::SetMaterialTexture, &CRenderObject::SetMaterialTextureBySmrsName,
            &CRenderObject::SetMaterialTextureWithDecal>();
}

}  // namespace kvrn
