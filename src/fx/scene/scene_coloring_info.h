// How a scene is dressed: what each of its nodes gets in every style.
#pragma once

#include "engine/base/color.h"
#include "engine/object/asset.h"

namespace kvrn {

using namespace engine;

enum class EnumSceneResType : int32_t { Model = 1, FX, Animation, FXWithAnimation };

// A material for one slot of a renderer, by the name of its file.
struct CSerializeSubMeshInfo {
  static void describe(Class<CSerializeSubMeshInfo>& c);
  int32_t index = 0;
  std::string MatName;  // without ".mat"
};

struct CSerializeSceneInfo {
  static void describe(Class<CSerializeSceneInfo>& c);
  std::string NodePath;  // below the root of its kind; the last part names its effect, too
  EnumSceneResType Type = EnumSceneResType::Model;
  std::vector<CSerializeSubMeshInfo> SubMeshInfos;
};

// For authors alone.
struct CSerializeSceneMatInfo {
  static void describe(Class<CSerializeSceneMatInfo>& c);
  std::string MatPath, TexPath;
};

class CSceneColoringInfo final : public Asset {
 public:
  static void describe(Class<CSceneColoringInfo>& c);

  std::vector<CSerializeSceneInfo> m_SceneInfos;
  std::vector<CSerializeSceneMatInfo> m_SceneMatInfos;

  // For authoring. What has been added is found from the next InitDict on; the first of a name
  // counts.
  void InitDict();
  void AddOrUpdateSubMeshInfo(const std::string& path,
                              const std::vector<CSerializeSubMeshInfo>& lst, EnumSceneResType type);
  void AddOrUpdateMatInfo(const std::string& mat_path, const std::string& tex_path);

  void onLoaded() override { InitDict(); }

 private:
  std::unordered_map<std::string, size_t> m_SceneDict, m_SceneMatDict;  // places in the lists
};

}  // namespace kvrn
