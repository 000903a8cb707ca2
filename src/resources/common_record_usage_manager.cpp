/*
 * Remembers which entries of named lists were ever used and carries that from one start to the
 * next as JSON text in the settings. Initialize loads the rows saved by the same client version,
 * RegisterRecord gives a row its size, OnRecordUsed sets a bit and SaveCommonRecordUsage writes
 * the rows back. Initialize has to succeed first; isDirty links the last two, so that a save
 * without new bits can be skipped. A replacement set through hotfix runs in place of a method's
 * body.
 */
#include "resources/common_record_usage_manager.h"

#include "core/client_version.h"
#include "core/logger.h"
#include "core/singleton.h"
#include "engine/base/json.h"
#include "engine/base/settings.h"
#include "platform/event_post_manager.h"

namespace kvrn {

namespace {

const std::string KEY_COMMON_RECORD_USAGE = "KEY_COMMON_RECORD_USAGE";
const std::string KEY_VERSION = "KEY_VERSION";
constexpr int32_t MAX_BITARRAY_LENGTH = 2000;

// A linear search by exact name. The pointer leads into the vector, so it holds only until the
// next emplace_back.
OneHotEncoding* findRecord(std::vector<std::pair<std::string, OneHotEncoding>>& records,
                           const std::string& identifier) {
  for (auto& [name, record] : records) {
    if (name == identifier) return &record;
  }
  return nullptr;
}

}  // namespace

CommonRecordUsageManager::CommonRecordUsageManager() {
  if (auto& fix = constructorHotfix<CommonRecordUsageManager>) fix(this);
}

CommonRecordUsageManager* CommonRecordUsageManager::Instance() {
  if (auto& fix = hotfix<&CommonRecordUsageManager::Instance>) return fix();
  return Singleton<CommonRecordUsageManager>::Instance();
}

void CommonRecordUsageManager::Initialize() {
  if (auto& fix = hotfix<&CommonRecordUsageManager::Initialize>) return fix(this);
  initialized = false;
  D::guarded([&] {
    dict.clear();
    const std::string text = settings().getText(KEY_COMMON_RECORD_USAGE);
    if (!text.empty()) {
      const Json stored = parseJson(text);
      Dict body;
      for (auto& [identifier, value] : stored.items()) {
        body.set(identifier, jsonGet<std::string>(stored, identifier));
      }
      // Rows of another client version aren't loaded, and their text is wiped. The body still
      // holds them, so the event below posts them all the same.
      if (body.get(KEY_VERSION).text() == CClientVersion::VersionInfo()) {
        for (auto& [identifier, value] : body) {
          if (identifier != KEY_VERSION) dict.emplace_back(identifier, value.text());
        }
      } else {
        settings().set(KEY_COMMON_RECORD_USAGE, "");
      }
      EventPostManager::post("client_app_common_record_usage", body);
    }
    initialized = true;
    isDirty = false;
  });
}

void CommonRecordUsageManager::RegisterRecord(const std::string& identifier, int32_t size) {
  if (auto& fix = hotfix<&CommonRecordUsageManager::RegisterRecord>) {
    return fix(this, identifier, size);
  }
  if (!initialized) return;
  if (size > MAX_BITARRAY_LENGTH) {
    D::LogErrorFormat("!!! RegisterRecord {0} {1} > {2}", identifier, size, MAX_BITARRAY_LENGTH);
  }
  D::guarded([&] {
    OneHotEncoding* record = findRecord(dict, identifier);
    // Works on a copy, so a negative size, for which resize throws, leaves the old row as it was.
    // The resize also cuts off the padding from loading: a row of 10 bits is saved as 2 bytes,
    // comes back with 16 bits and is set to 10 again.
    OneHotEncoding resized = record ? *record : OneHotEncoding();
    resized.resize(size);
    if (record)
      *record = std::move(resized);
    else
      dict.emplace_back(identifier, std::move(resized));
  });
}

void CommonRecordUsageManager::OnRecordUsed(const std::string& identifier, int32_t index) {
  if (auto& fix = hotfix<&CommonRecordUsageManager::OnRecordUsed>) {
    return fix(this, identifier, index);
  }
  if (!initialized) return;
  OneHotEncoding* record = findRecord(dict, identifier);
  if (!record) return D::LogError("!!! OnRecordUsed not found: " + identifier);
  // Index 1 is bit 0; in a row of 10, index 10 is bit 9 and 11 is refused. In 64 bits the
  // subtraction can't overflow, even for the smallest index.
  const int64_t bit = int64_t(index) - 1;
  if (bit < 0 || bit >= record->Length()) {
    return D::LogException(
        std::out_of_range(identifier + " has no entry " + std::to_string(index)));
  }
  if (record->Get(bit)) return;
  record->Add(bit);
  isDirty = true;
}

void CommonRecordUsageManager::SaveCommonRecordUsage() {
  if (auto& fix = hotfix<&CommonRecordUsageManager::SaveCommonRecordUsage>) return fix(this);
  if (!initialized || (s_CheckDirtySwitch && !isDirty)) return;
  D::guarded([&] {
    Json stored;
    stored[KEY_VERSION] = CClientVersion::VersionInfo();
    for (auto& [identifier, record] : dict) stored[identifier] = record.ToString();
    settings().set(KEY_COMMON_RECORD_USAGE, jsonText(stored));
    // Reached only when the text was stored without an exception; otherwise the rows stay dirty
    // and the next call tries again.
    isDirty = false;
  });
}

void CommonRecordUsageManager::describe(Class<CommonRecordUsageManager>& c) {
  c.name("CommonRecordUsageManager").base<Object>();
  c.property<&CommonRecordUsageManager::Instance>();
  c.field<&CommonRecordUsageManager::s_CheckDirtySwitch>();
  c.methods<&CommonRecordUsageManager::Initialize, &CommonRecordUsageManager::RegisterRecord,
            &CommonRecordUsageManager::OnRecordUsed,
            &CommonRecordUsageManager::SaveCommonRecordUsage>();
  c.state<&CommonRecordUsageManager::initialized, &CommonRecordUsageManager::isDirty>();
}

}  // namespace kvrn
