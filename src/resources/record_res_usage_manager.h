// Which content bundles the players' clients open.
#pragma once

#include <unordered_map>

#include "core/singleton.h"
#include "engine/object/asset.h"
#include "resources/one_hot_encoding.h"

namespace kvrn {

// Which bit stands for which bundle; made with the content.
struct RecordResIndexHashListData final : Asset {
  static void describe(Class<RecordResIndexHashListData>& c);

  std::vector<int32_t> hashes;         // of the names, in the order of their bits
  std::vector<std::string> conflicts;  // names whose hash is another one's, too; they follow
};

// The record is kept when the application loses the focus, and posted at the next start. It grows
// until the client has another version.
class RecordResUsageManager : public SingletonBehaviour<RecordResUsageManager> {
 public:
  static void describe(Class<RecordResUsageManager>& c);

  static inline bool isOpenRecord = true;
  static inline bool isOpenDebug = false;  // tells in the log what it does

  // Called by the scripts. Until then nothing is recorded.
  void Init();
  void RecordResourceUsage(const std::string& name);
  void UnInit() override;

  void onFocus(bool focused) override;

 private:
  void loadIndexTable();
  void takeOverLastRecord();

  std::unordered_map<int32_t, int32_t> m_Hash2IndexDic;
  std::unordered_map<std::string, int32_t> m_Path2IndexDic;
  std::optional<OneHotEncoding> m_Record;
  std::vector<std::string> m_DebugPathList;  // in debug mode: what this run has added
};

}  // namespace kvrn
