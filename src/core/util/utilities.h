// Small operations that the scripts and the client's own code share.
#pragma once

#include "engine/base/random.h"
#include "engine/object/description.h"
#include "engine/script/script_value.h"

namespace engine {
class Loading;
}

namespace kvrn {

using namespace engine;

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

  // Packed with gzip, in Base64.
  static std::string CompressGZip(const std::string& text);
  // Why it failed, when it fails: callers show the answer either way.
  static std::string ZipUnCompressStringToString(const std::string& packed);
  // Of a zlib stream. "" when it fails, which is logged.
  static std::string ZipUnCompressBytesToString(const Bytes& packed);

  // Escapes a whole address without changing its parts.
  static std::optional<std::string> UrlPathEncode(const std::optional<std::string>& address);
  // "$1" in the replacement stands for a group. Throws when the pattern is none; a search that
  // would take too long changes nothing.
  static std::string RegexReplaceString(const std::string& origin, const std::string& pattern,
                                        const std::string& replacement);
  static std::string ReplaceString(const std::string& target, const std::string& oldText,
                                   const std::string& newText);
  // So that no line breaks there.
  static std::string ReplaceSpaceWithInvisible(const std::string& text);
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
  // The scripts can't hold all of these as numbers.
  static std::string LongNum2Str(uint64_t number);
  static double ULongToDouble(uint64_t number);
  // As people write numbers in the United States. An empty text is 0, which is logged; other texts
  // that are no number answer false or throw.
  static bool SafeTryParseFloat(const std::string& text, float& number);
  static float SafeParseFloat(const std::string& text);
  static bool SafeTryParseDouble(const std::string& text, double& number);
  static double SafeParseDouble(const std::string& text);
  // Numbers that are nearly equal count as equal.
  static bool NumberEqual(float a, float b);
  static bool NumberGreat(float a, float b);
  static bool NumberGreatOrEqual(float a, float b);
  static bool NumberLess(float a, float b);
  static bool NumberLessOrEqual(float a, float b);

  // --- The device's clock ---
  static uint64_t GetClientUTCTimeMillisecond();  // since 1970
  static uint64_t GetClientUTCTimeSecond();
  // "03/01/2024 12:00:00 UTC+08:00:00", without daylight saving behind "UTC".
  static std::string GetMailOccurredTimeDesc();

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

  // --- Build and device ---
  // Which kind of package this is. "UseEvtq", the kind that players get, reports its use.
  static std::string GetPackageChannel();
  static bool IsEvtq();
  static bool IsDevelopment();
  // The device's language as a code of ours; "EN" for those we don't speak.
  static std::string GetSystemLanguage();

 private:
  static inline std::vector<int32_t> s_ListCache;
  static inline std::vector<std::string> m_DLCIdentifierCache;  // those found so far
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

}  // namespace kvrn
