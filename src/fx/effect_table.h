// Which effects there are: each has a path and a number.
#pragma once

#include <unordered_map>

#include "engine/object/asset.h"

namespace kvrn {

using namespace engine;

class CBaseFX;

enum class EnumFXType : int32_t { Object = 1, Bullet, WorldPosition, Link, UI, Scene };

struct CSerializeFXInfo {
  static void describe(Class<CSerializeFXInfo>& c);

  std::string Path;  // in lower case
  EnumFXType Type = EnumFXType::Object;
  float Speed = 0;
  std::string KeyFrame, SufferKeyFrame;
};

// As content stores it. The place in the list, from 1 on, is the effect's number.
class CGlobalFxInfo final : public Asset {
 public:
  static void describe(Class<CGlobalFxInfo>& c);

  std::vector<CSerializeFXInfo> m_FxInfos;

  // --- For those who make the table ---
  void InitDict();
  static EnumFXType ToFxType(CBaseFX* fx);
  static EnumFXType ToFxType(const std::string& path);
  void AddOrUpdateInfo(const std::string& path, CBaseFX* fx);  // without one: by its path
  void SortByPath();

  void onLoaded() override { InitDict(); }

 private:
  std::unordered_map<std::string, size_t> m_FxInfoDict;  // places in the list
};

// An effect as the client knows it.
class CFXInfo final : public Object {
 public:
  static void describe(Class<CFXInfo>& c);
  CFXInfo(std::string path, bool important, EnumFXType type, std::string keyFrame,
          std::string sufferKeyFrame, float speed);

  std::string Path;
  EnumFXType FxType;
  std::string KeyFrame, SufferKeyFrame;
  float Speed;
  bool IsImportant;
};

}  // namespace kvrn
