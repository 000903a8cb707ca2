/*
 * Notes the names a client uses as bits of one record and carries that record from run to run in
 * the settings. Init loads the tables that turn a name into a bit, makes the record and merges the
 * saved one into it; RecordResourceUsage sets bits, and onFocus writes the record out. Before Init
 * and after UnInit there is no m_Record, and recording and saving do nothing.
 */
#include "resources/record_res_usage_manager.h"

#include "core/client_version.h"
#include "core/global_switch_manager.h"
#include "core/helpers/utilities.h"
#include "engine/base/settings.h"
#include "engine/content/bundle.h"
#include "platform/event_post_manager.h"

namespace kvrn {

namespace {

const std::string kRecordKey = "RecordResUsagePrefsKey";
const std::string kVersionKey = "RecordResUsageVerPrefsKey";

int32_t currentVersion() {
  // A version that is no number becomes -1, which stays distinct from the 0 that
  // takeOverLastRecord treats as nothing saved.
  return parseInteger<int32_t>(CClientVersion::VersionInfo()).value_or(-1);
}

template <class Key>
void addOnce(std::unordered_map<Key, int32_t>& indices, const Key& key, size_t index) {
  // emplace leaves an existing entry alone, so a duplicate is noticed here and ends the loading
  // instead of giving one key two bits.
  if (indices.emplace(key, static_cast<int32_t>(index)).second) return;
  throw std::invalid_argument("the index of recorded bundles has an entry twice");
}

}  // namespace

void RecordResUsageManager::Init() {
  if (isOpenDebug) D::Log("RecordResUsageManager.Init()");
  if (isOpenRecord) D::guarded([&] { loadIndexTable(); });
  // One bit for each entry of both tables: 1000 hashes and 5 conflicts make 1005. So it comes
  // after the loading, and before the saved record is merged into it.
  m_Record.emplace(static_cast<int32_t>(m_Hash2IndexDic.size() + m_Path2IndexDic.size()));
  D::guarded([&] { takeOverLastRecord(); });
  m_DebugPathList.clear();
}

void RecordResUsageManager::loadIndexTable() {
  m_Hash2IndexDic.clear();
  m_Path2IndexDic.clear();
  Bundle* bundle = Bundle::builtIn();
  Ref<RecordResIndexHashListData> table =
      bundle ? bundle->load<RecordResIndexHashListData>("IndexHashList") : nullptr;
  // Without the table both dictionaries stay empty, and RecordResourceUsage then returns early.
  if (!table) return;
  // The lists are moved out because the asset is destroyed before they are used.
  const auto hashes = std::move(table->hashes);
  const auto conflicts = std::move(table->conflicts);
  destroyNow(table);
  for (size_t i = 0; i < hashes.size(); ++i) addOnce(m_Hash2IndexDic, hashes[i], i);
  for (size_t i = 0; i < conflicts.size(); ++i) {
    // Conflicts take the bits after the hashes: with 1000 hashes, the first conflict has index
    // 1000.
    addOnce(m_Path2IndexDic, conflicts[i], hashes.size() + i);
  }
}

void RecordResUsageManager::takeOverLastRecord() {
  const std::string text = settings().getText(kRecordKey);
  const int32_t version = settings().getInt(kVersionKey);
  if (isOpenDebug) {
    if (!settings().has(kVersionKey))
      D::LogWarning("LoadLastRecord: no version cache in playerprefrs");
    else if (text.empty())
      D::LogWarning("LoadLastRecord: no base64str cache in playerprefrs");
    else
      D::Log("LoadLastRecord: base64str is " + text);
  }
  if (text.empty() || version == 0) return;

  // Posted before the versions are compared, so a record of the previous version is still sent,
  // with its own version beside it.
  if (isOpenRecord) {
    EventPostManager::post(
        "client_app_recordresusage_v2",
        {{"indexs", text}, {"ver", std::to_string(version)}, {"system", "android"}});
  }
  // Merging keeps the earlier bits in the next save: a saved record with bits 1 and 4, and a run
  // that adds 7, leave 1, 4 and 7.
  if (version == currentVersion()) return m_Record->Or(OneHotEncoding(text));
  // A record of another version can't be merged, as its indices belong to other tables. It is
  // removed, so the next start doesn't post it again.
  settings().remove(kRecordKey);
  settings().remove(kVersionKey);
}

void RecordResUsageManager::RecordResourceUsage(const std::string& name) {
  if (!isOpenRecord || name.empty() || !m_Record) return;
  if (m_Hash2IndexDic.empty() && m_Path2IndexDic.empty()) return;
  if (isOpenDebug) D::Log("RecordResourceUsage:" + name);
  D::guarded([&] {
    // Conflicts are looked up first: their hash also belongs to another name, whose bit would be
    // set instead.
    auto clash = m_Path2IndexDic.find(name);
    int32_t index = clash == m_Path2IndexDic.end() ? -1 : clash->second;
    if (index < 0) {
      const int32_t hash = Utilities::GetStringHash(name);
      auto known = m_Hash2IndexDic.find(hash);
      if (known == m_Hash2IndexDic.end()) {
        return D::LogErrorFormat("{0}:{1} not found in hash dic", hash, name);
      }
      index = known->second;
    }
    // Asked before Add, so a name is listed only if neither this run nor the record taken over had
    // its bit.
    if (isOpenDebug && !m_Record->Get(index)) m_DebugPathList.push_back(name);
    m_Record->Add(index);
  });
}

void RecordResUsageManager::onFocus(bool focused) {
  if (focused || !isOpenRecord || !GlobalSwitchManager::TURN_ON_OnApplicationFocus) return;
  // An empty record doesn't overwrite what is saved.
  if (!m_Record || m_Record->IsEmpty()) return;
  const std::string text = m_Record->ToString();
  settings().set(kRecordKey, text);
  // Text and version belong together: takeOverLastRecord ignores the text if the version is 0.
  settings().set(kVersionKey, currentVersion());
  if (!isOpenDebug) return;
  std::sort(m_DebugPathList.begin(), m_DebugPathList.end());
  std::string lines = text;
  for (auto& name : m_DebugPathList) lines += "\n" + name;
  D::Log(lines);
}

void RecordResUsageManager::UnInit() {
  m_Hash2IndexDic.clear();
  m_Path2IndexDic.clear();
  // Bits set since the last loss of focus are not saved here.
  m_Record.reset();
  m_DebugPathList.clear();
}

void RecordResIndexHashListData::describe(Class<RecordResIndexHashListData>& c) {
  c.name("RecordResIndexHashListData").base<Asset>();
  c.fields<&RecordResIndexHashListData::hashes, &RecordResIndexHashListData::conflicts>();
}

void RecordResUsageManager::describe(Class<RecordResUsageManager>& c) {
  c.name("RecordResUsageManager").base<Component>();
  c.property<&RecordResUsageManager::Instance>();
  // With both switches open to scripts, they can be set before Init, which reads them.
  c.fields<&RecordResUsageManager::isOpenRecord, &RecordResUsageManager::isOpenDebug>();
  c.methods<&RecordResUsageManager::Init, &RecordResUsageManager::RecordResourceUsage,
            &RecordResUsageManager::UnInit>();
}

}  // namespace kvrn
