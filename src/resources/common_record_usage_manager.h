// Rows of bits that the scripts define: what of a list was ever used.
#pragma once

#include "engine/object/description.h"
#include "resources/one_hot_encoding.h"

namespace kvrn {

using namespace engine;

// Kept for one version of the client, and posted at every start.
class CommonRecordUsageManager final : public Object {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<CommonRecordUsageManager>& c);
  CommonRecordUsageManager();

  static CommonRecordUsageManager* Instance();

  static inline bool s_CheckDirtySwitch = true;  // saves only what has changed

  // Until it has succeeded, the others do nothing.
  void Initialize();
  void RegisterRecord(const std::string& identifier, int32_t size);
  void OnRecordUsed(const std::string& identifier, int32_t index);  // from 1 on
  void SaveCommonRecordUsage();

 private:
  std::vector<std::pair<std::string, OneHotEncoding>> dict;  // in the order of their coming
  bool initialized = false;
  bool isDirty = false;
};

}  // namespace kvrn
