/*
 * Builds and looks up the lists that say which materials the nodes of a scene get. InitDict maps
 * names to places in the lists, and the AddOrUpdate methods use these maps to overwrite a record
 * or append one. The maps are a snapshot: appending does not touch them.
 */
#include "fx/scene/scene_coloring_info.h"

namespace kvrn {

namespace {

using Places = std::unordered_map<std::string, size_t>;

// emplace leaves an existing key alone, which is why the first record of a name wins.
template <class T>
Places placesOf(const std::vector<T>& records, std::string T::*name) {
  Places places;
  for (size_t i = 0; i < records.size(); ++i) places.emplace(records[i].*name, i);
  return places;
}

template <class T>
T& findOrAdd(std::vector<T>& records, const Places& places, const std::string& name) {
  auto found = places.find(name);
  // The lists are public and may have become shorter since InitDict, so a place beyond the end
  // counts as not found.
  const bool isThere = found != places.end() && found->second < records.size();
  return isThere ? records[found->second] : records.emplace_back();
}

}  // namespace

// Both maps are built anew. Run it again after records were moved or renamed, as the places would
// otherwise point to the wrong ones.
void CSceneColoringInfo::InitDict() {
  m_SceneDict = placesOf(m_SceneInfos, &CSerializeSceneInfo::NodePath);
  m_SceneMatDict = placesOf(m_SceneMatInfos, &CSerializeSceneMatInfo::MatPath);
}

void CSceneColoringInfo::AddOrUpdateSubMeshInfo(const std::string& path,
                                                const std::vector<CSerializeSubMeshInfo>& lst,
                                                EnumSceneResType type) {
  // The whole record is replaced: former materials missing from `lst` are gone, not merged.
  findOrAdd(m_SceneInfos, m_SceneDict, path) = {path, type, lst};
}

void CSceneColoringInfo::AddOrUpdateMatInfo(const std::string& mat_path,
                                            const std::string& tex_path) {
  findOrAdd(m_SceneMatInfos, m_SceneMatDict, mat_path) = {mat_path, tex_path};
}

// --- Descriptions ---

static const Enumeration kinds(
    "Kvrn.Engine.EnumSceneResType",
    constants<EnumSceneResType::Model, EnumSceneResType::FX, EnumSceneResType::Animation,
              EnumSceneResType::FXWithAnimation>);

void CSerializeSubMeshInfo::describe(Class<CSerializeSubMeshInfo>& c) {
  c.name("Kvrn.Engine.CSerializeSubMeshInfo").constructor<>();
  c.fields<&CSerializeSubMeshInfo::index, &CSerializeSubMeshInfo::MatName>();
}

void CSerializeSceneInfo::describe(Class<CSerializeSceneInfo>& c) {
  c.name("Kvrn.Engine.CSerializeSceneInfo").constructor<>();
  c.fields<&CSerializeSceneInfo::NodePath, &CSerializeSceneInfo::Type,
           &CSerializeSceneInfo::SubMeshInfos>();
}

void CSerializeSceneMatInfo::describe(Class<CSerializeSceneMatInfo>& c) {
  c.name("Kvrn.Engine.CSerializeSceneMatInfo").constructor<>();
  c.fields<&CSerializeSceneMatInfo::MatPath, &CSerializeSceneMatInfo::TexPath>();
}

void CSceneColoringInfo::describe(Class<CSceneColoringInfo>& c) {
  c.name("Kvrn.Engine.CSceneColoringInfo").base<Asset>();
  // The maps are left out, because InitDict derives them from these lists on loading.
  c.fields<&CSceneColoringInfo::m_SceneInfos, &CSceneColoringInfo::m_SceneMatInfos>();
  c.methods<&CSceneColoringInfo::InitDict, &CSceneColoringInfo::AddOrUpdateSubMeshInfo,
            &CSceneColoringInfo::AddOrUpdateMatInfo>();
}

}  // namespace kvrn
