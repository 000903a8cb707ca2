// Small operations that the scripts and the client's own code share.
#pragma once

#include "engine/base/random.h"
#include "engine/object/description.h"
#include "engine/script/script_value.h"

namespace engine {
class Loading;
enum class Language;
}  // namespace engine

namespace kvrn {

using namespace engine;

class IPPort;

class Utilities {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<Utilities>& c);

  // --- Texts ---
  // Missing and malformed texts throw.
  static std::string ToBase64String(const std::optional<std::string>& text);
  static std::string FromBase64String(const std::optional<std::string>& text);
  // None for an empty text, and for one that fails, which is logged.
  static std::optional<std::string> Base64Encode(const std::string& text);
  static std::optional<std::string> Base64Decode(const std::string& text);

  // Whether any character is of the Arabic script.
  static bool IsArabic(const std::optional<std::string>& text);
  // Scrambles bytes that the client stores; doing it again brings them back.
  static void tolua_ddfile(InOut<Bytes> buffer);

  // --- Hashes and identifiers ---
  static std::string GetStringMD5(const std::string& text);  // of its ASCII form
  static std::string GetHMAC_SHA256(const std::string& key, const std::string& message);
  // Tables made with the content find resources by it. -1 without a text.
  static int32_t GetStringHash(const std::optional<std::string>& text);
  static std::string GetNewGUID();
  static std::string GetSafeUUID();
  // The installation's own, made at its first use.
  static std::string GetAppTimeUUID();
  static int32_t GetUniformRandomRange(int32_t count);  // from 0, without count

  // --- Numbers ---
  static int32_t TryParseInt(const std::string& text);  // 0 for anything else
  // Numbers that are nearly equal count as equal.
  static bool NumberEqual(float a, float b);
  static bool NumberLess(float a, float b);

  // --- The device's clock ---
  static uint64_t GetClientUTCTimeMillisecond();  // since 1970
  static uint64_t GetClientUTCTimeSecond();

  // --- Checks ---
  static inline bool EnableNullCheck = true;
  // These log what is missing, unless the check is off.
  static bool IsNull(const std::string& text);
  static bool IsNullObj(const Value& object);
  // None, 0, false, or another value as its type makes it. An empty text is neither.
  static bool IsNullOrDefault(const Value& value);
  // For the instance that a component is about to replace: logs one that is still there.
  static void CheckMultipleInst(Object* instance);

  // --- Orders of lists ---
  // 1, 2, ... size.
  static void InitializePermutation(int32_t size);
  // The next one in ascending order, at 1 and up in the table; false after the last.
  static bool NextPermutation(ScriptTable table);
  // Scripts can replace these for the kinds of lists that `describe` names.
  template <class T>
  static bool NextPermutationInternal(InOut<std::vector<T>> list);
  template <class T>
  static void Shuffle(InOut<std::vector<T>> list);

  // --- Content ---
  // The content package that a bundle belongs to. "" for the application's own bundles, none
  // without a path.
  static std::optional<std::string> GetDLCIdentifierByABPath(
      const std::optional<std::string>& bundlePath);
  // Notes that the bundle was used.
  static void RecordResourceUsage(const std::string& path);
  // For a load that has just begun.
  static void DisableCompatibilityChecks(Loading* request);

  // --- Game servers (utilities_device.cpp, like all that follows) ---
  // The one that the player has chosen.
  static std::string ServerIP();
  static void setServerIP(const std::string& ip);
  static int32_t ServerPort();
  static void setServerPort(int32_t port);
  static std::string ServerGroupID();
  static void setServerGroupID(const std::string& id);
  static bool IsServerGroupIdValid(const std::optional<std::string>& id);

  // Those to log in at, in the order in which they are tried.
  static inline std::vector<Ref<IPPort>> ServerList;
  static int32_t LoginListCount();
  static void ClearLoginList();
  static bool IsLoginListContains(const std::string& ip, int32_t port);

  // --- Network ---
  // What fails is logged.
  static bool IsIPValid(const std::string& text);
  // The host's address, or "a,b," for several. Blocks until the name is resolved.
  static std::string GetHostAddressesInternal(const std::string& host);

  // --- Files ---
  // Make the folder of a file. What fails is logged.
  static void CreateFilePathDirectoryIfNotExist(const std::string& path);
  static void SafeCreateDirectory(const std::string& path);
  static std::optional<std::string> GetABBExtractPath();
  static std::string GetRemovePathSuffix(const std::optional<std::string>& text);  // "png"
  // Where a web picture is kept.
  static std::optional<std::string> GetLocalIconPath(const std::optional<std::string>& url);
  // The same with the picture's own suffix; `copy` makes the file when only the other is there.
  static std::string GetPlayerHeadLocalIconPath(const std::string& url, bool copy);

  // --- Build and device ---
  // Which kind of package this is. "UseEvtq", the kind that players get, reports its use.
  static std::string GetPackageChannel();
  static bool IsEvtq();
  static bool IsDevelopment();
  static bool IsLowEndIOSDevice();
  // The device's language as a code of ours; "EN" for those we don't speak.
  static std::string GetSystemLanguage();
  static bool IsSystemLanguageSupport();
  // Static methods of a Java class. What fails there is thrown.
  static void CallStatic(const std::string& className, const std::string& method,
                         const std::vector<Value>& arguments);
  template <class T>
  static T GetStatic(const std::string& className, const std::string& method,
                     const std::vector<Value>& arguments);

  // --- Updates ---
  // Asks the player whether to download so many bytes.
  static std::string GetDownloadMessage(int64_t size);

 private:
  static inline std::vector<int32_t> s_ListCache;
  static inline std::vector<std::string> m_DLCIdentifierCache;  // those found so far
  static inline std::string serverIP_, serverGroupID_;
  static inline int32_t serverPort_ = 0;

  static void describeDevice(Class<Utilities>& c);
};

template <class T>
bool Utilities::NextPermutationInternal(InOut<std::vector<T>> list) {
  if (auto& fix = hotfix<&Utilities::NextPermutationInternal<T>>) return fix(list);
  std::vector<T>& order = list;
  bool isLast = std::is_sorted(order.rbegin(), order.rend());
  return !isLast && std::next_permutation(order.begin(), order.end());
}

template <class T>
void Utilities::Shuffle(InOut<std::vector<T>> list) {
  if (auto& fix = hotfix<&Utilities::Shuffle<T>>) return fix(list);
  std::vector<T>& order = list;
  int count = static_cast<int>(order.size());
  for (int i = 0; i < count - 1; ++i) {
    std::swap(order[i], order[Random::shared().rangeInt(i, count)]);
  }
}

// Our code of a language, such as "PT_BR"; none for those we don't speak.
const char* languageCode(Language language);

}  // namespace kvrn
