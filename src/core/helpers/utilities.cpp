#include "core/helpers/utilities.h"

#include <numeric>

#include "core/logger.h"
#include "core/script/lua_library.h"
#include "engine/base/files.h"
#include "engine/base/gzip.h"
#include "engine/base/hash.h"
#include "engine/base/pattern.h"
#include "engine/base/scalars.h"
#include "engine/base/settings.h"
#include "engine/base/text.h"
#include "engine/content/bundle.h"
#include "resources/record_res_usage_manager.h"

namespace kvrn {

namespace {

// What the work answers. None when it fails, which is logged.
template <class Work>
auto logged(const Work& work) -> std::optional<decltype(work())> {
  try {
    return work();
  } catch (...) {
    D::LogError(Failure::current().message());
    return std::nullopt;
  }
}

const std::string& existing(const std::optional<std::string>& text) {
  if (!text) throw std::invalid_argument("there is no text");
  return *text;
}

// Bytes from outside as a text.
std::string decoded(ByteView bytes) { return wellFormed(bytes.text()); }

// An empty text counts as 0; false for one that is no number.
template <class Number>
bool parse(std::optional<Number> (*parser)(std::string_view), const std::string& text,
           const char* caller, Number& number) {
  if (text.empty()) D::LogErrorFormat("!!! {0} str == null", caller);
  auto parsed = text.empty() ? Number(0) : parser(text);
  number = parsed.value_or(0);
  return parsed.has_value();
}

template <class Number>
Number parseOrThrow(std::optional<Number> (*parser)(std::string_view), const std::string& text,
                    const char* caller) {
  Number number;
  if (!parse(parser, text, caller, number)) throw std::invalid_argument("not a number: " + text);
  return number;
}

template <class... T>
bool isDefaultOf(const Value& value) {
  return ((value.as<T>() && *value.as<T>() == T()) || ...);
}

}  // namespace

// --- Texts ---

std::string Utilities::ToBase64String(const std::optional<std::string>& text) {
  if (auto& fix = hotfix<&Utilities::ToBase64String>) return fix(text);
  return base64(existing(text));
}

std::string Utilities::FromBase64String(const std::optional<std::string>& text) {
  if (auto& fix = hotfix<&Utilities::FromBase64String>) return fix(text);
  return decoded(fromBase64(existing(text)));
}

std::optional<std::string> Utilities::Base64Encode(const std::string& text) {
  if (auto& fix = hotfix<&Utilities::Base64Encode>) return fix(text);
  if (text.empty()) return std::nullopt;
  return logged([&] { return ToBase64String(text); });
}

std::optional<std::string> Utilities::Base64Decode(const std::string& text) {
  if (auto& fix = hotfix<&Utilities::Base64Decode>) return fix(text);
  if (text.empty()) return std::nullopt;
  return logged([&] { return FromBase64String(text); });
}

// Packed with gzip, in Base64.
static std::string CompressGZip(const std::string& text) { return base64(gzip(text)); }

// Why it failed, when it fails: callers show the answer either way.
static std::string ZipUnCompressStringToString(const std::string& packed) {
  try {
    return std::string(withoutMark(decoded(gunzip(fromBase64(packed)))));
  } catch (const std::exception& error) {
    return log::textOf(error);
  }
}

// Of a zlib stream. "" when it fails, which is logged.
static std::string ZipUnCompressBytesToString(const Bytes& packed) {
  try {
    return decoded(unpackZlib(packed));
  } catch (const std::exception& error) {
    D::LogError(std::string("Zip Uncompress Fail: ") + error.what());
    return "";
  }
}

// Escapes a whole address without changing its parts.
static std::optional<std::string> UrlPathEncode(const std::optional<std::string>& address) {
  if (!address) return address;
  return urlPathEscape(*address);
}

// "$1" in the replacement stands for a group. Throws when the pattern is none; a search that
// would take too long changes nothing.
static std::string RegexReplaceString(const std::string& origin, const std::string& pattern,
                                      const std::string& replacement) {
  return Pattern(pattern).replaced(origin, replacement);
}

static std::string ReplaceString(const std::string& target, const std::string& oldText,
                                 const std::string& newText) {
  return replaceAll(target, oldText, newText);
}

// So that no line breaks there.
static std::string ReplaceSpaceWithInvisible(const std::string& text) {
  return replaceAll(text, " ", "\u00A0");
}

bool Utilities::IsArabic(const std::optional<std::string>& text) {
  if (auto& fix = hotfix<&Utilities::IsArabic>) return fix(text);
  if (!text) {
    D::LogError("IsArabic: there is no text");
    return false;
  }
  static constexpr std::pair<char32_t, char32_t> blocks[] = {
      {0x600, 0x6FF}, {0x750, 0x77F}, {0xFB50, 0xFC3F}, {0xFE70, 0xFEFC}};
  for (std::string_view rest = *text; !rest.empty();) {
    char32_t character = takeCharacter(rest);
    for (auto [first, last] : blocks) {
      if (character >= first && character <= last) return true;
    }
  }
  return false;
}

void Utilities::tolua_ddfile(InOut<Bytes> buffer) {
  if (auto& fix = hotfix<&Utilities::tolua_ddfile>) return fix(buffer);
  kvrn::tolua_ddfile(buffer, buffer.value.size());
}

// --- Hashes and identifiers ---

std::string Utilities::GetStringMD5(const std::string& text) {
  if (auto& fix = hotfix<&Utilities::GetStringMD5>) return fix(text);
  return md5Text(singleBytes(text, 0x80));
}

std::string Utilities::GetHMAC_SHA256(const std::string& key, const std::string& message) {
  if (auto& fix = hotfix<&Utilities::GetHMAC_SHA256>) return fix(key, message);
  return hex(hmac(DigestKind::Sha256, key, message));
}

int32_t Utilities::GetStringHash(const std::optional<std::string>& text) {
  if (auto& fix = hotfix<&Utilities::GetStringHash>) return fix(text);
  if (text) return textHash(*text, 352654597, false);
  D::LogError("GetStringHash: there is no text");
  return -1;
}

std::string Utilities::GetNewGUID() {
  if (auto& fix = hotfix<&Utilities::GetNewGUID>) return fix();
  return newGuid();
}

std::string Utilities::GetSafeUUID() {
  if (auto& fix = hotfix<&Utilities::GetSafeUUID>) return fix();
  return GetStringMD5(GetNewGUID() + std::to_string(GetClientUTCTimeMillisecond()));
}

std::string Utilities::GetAppTimeUUID() {
  if (auto& fix = hotfix<&Utilities::GetAppTimeUUID>) return fix();
  static const std::string key = "KEY_CLIENT_APP_TIME_UUID";
  if (settings().getText(key).empty()) settings().set(key, GetSafeUUID());
  return settings().getText(key);
}

int32_t Utilities::GetUniformRandomRange(int32_t count) {
  if (auto& fix = hotfix<&Utilities::GetUniformRandomRange>) return fix(count);
  if (count <= 0) return 0;
  return static_cast<int32_t>(static_cast<uint32_t>(GetStringHash(GetNewGUID())) % count);
}

// --- Numbers ---

int32_t Utilities::TryParseInt(const std::string& text) {
  if (auto& fix = hotfix<&Utilities::TryParseInt>) return fix(text);
  return parseInteger(text).value_or(0);
}

// The scripts can't hold all of these as numbers.
static std::string LongNum2Str(uint64_t number) { return std::to_string(number); }

static double ULongToDouble(uint64_t number) { return static_cast<double>(number); }

// As people write numbers in the United States. An empty text is 0, which is logged; other texts
// that are no number answer false or throw.
static bool SafeTryParseFloat(const std::string& text, float& number) {
  return parse(parseFloat, text, "SafeTryParseFloat", number);
}

static float SafeParseFloat(const std::string& text) {
  return parseOrThrow(parseFloat, text, "SafeParseFloat");
}

static bool SafeTryParseDouble(const std::string& text, double& number) {
  return parse(parseDouble, text, "SafeTryParseDouble", number);
}

static double SafeParseDouble(const std::string& text) {
  return parseOrThrow(parseDouble, text, "SafeParseDouble");
}

bool Utilities::NumberEqual(float a, float b) {
  if (auto& fix = hotfix<&Utilities::NumberEqual>) return fix(a, b);
  return nearlyEqual(a, b);
}

static bool NumberGreat(float a, float b) { return a > b && !Utilities::NumberEqual(a, b); }

static bool NumberGreatOrEqual(float a, float b) { return a > b || Utilities::NumberEqual(a, b); }

bool Utilities::NumberLess(float a, float b) {
  if (auto& fix = hotfix<&Utilities::NumberLess>) return fix(a, b);
  return a < b && !NumberEqual(a, b);
}

static bool NumberLessOrEqual(float a, float b) { return a < b || Utilities::NumberEqual(a, b); }

// --- The device's clock ---

uint64_t Utilities::GetClientUTCTimeMillisecond() {
  if (auto& fix = hotfix<&Utilities::GetClientUTCTimeMillisecond>) return fix();
  return std::chrono::floor<std::chrono::milliseconds>(DateTime::utcNow().sinceUnixEpoch()).count();
}

uint64_t Utilities::GetClientUTCTimeSecond() {
  if (auto& fix = hotfix<&Utilities::GetClientUTCTimeSecond>) return fix();
  return GetClientUTCTimeMillisecond() / 1000;
}

// "03/01/2024 12:00:00 UTC+08:00:00", without daylight saving behind "UTC".
static std::string GetMailOccurredTimeDesc() {
  auto offset = time_zone::standardOffset();
  return DateTime::localNow().text() + " UTC+" + (offset.count() < 0 ? "-" : "") +
         DateTime(Ticks(std::chrono::abs(offset))).text("HH:mm:ss");
}

// --- Checks ---

bool Utilities::IsNull(const std::string& text) {
  if (auto& fix = hotfix<&Utilities::IsNull>) return fix(text);
  if (!EnableNullCheck || !text.empty()) return false;
  D::LogError("Assert str IsNull failed");
  return true;
}

bool Utilities::IsNullObj(const Value& object) {
  if (auto& fix = hotfix<&Utilities::IsNullObj>) return fix(object);
  // An object that has been destroyed is still somebody, who may give back what it holds.
  if (!EnableNullCheck || object.kind() != ValueKind::None) return false;
  D::LogError("Assert obj IsNull failed");
  return true;
}

bool Utilities::IsNullOrDefault(const Value& value) {
  if (auto& fix = hotfix<&Utilities::IsNullOrDefault>) return fix(value);
  if (auto* plain = value.as<StructValue>()) {
    return value == toValue(*plain->type, AnyPlace(*plain->type).get());
  }
  return value.isNone() || isDefaultOf<bool, int32_t, uint32_t, int64_t, uint64_t, float, double,
                                       Vec2, Vec3, Vec4, Quat, Color, DateTime>(value);
}

void Utilities::CheckMultipleInst(Object* instance) {
  if (auto& fix = hotfix<&Utilities::CheckMultipleInst>) return fix(instance);
  if (!instance) return;
  D::LogErrorFormat("Multiple Instance {0} type: {1} found, Please Check", instance->name(),
                    instance->classInfo().fullName());
}

// --- Orders of lists ---

void Utilities::InitializePermutation(int32_t size) {
  if (auto& fix = hotfix<&Utilities::InitializePermutation>) return fix(size);
  s_ListCache.resize(std::clamp(size, 0, 1'000'000));
  std::iota(s_ListCache.begin(), s_ListCache.end(), 1);
}

bool Utilities::NextPermutation(ScriptTable table) {
  if (auto& fix = hotfix<&Utilities::NextPermutation>) return fix(table);
  if (!NextPermutationInternal<int32_t>(s_ListCache)) return false;
  int32_t key = 0;
  for (int32_t number : s_ListCache) table.set(++key, number);
  return true;
}

// --- Content ---

std::optional<std::string> Utilities::GetDLCIdentifierByABPath(
    const std::optional<std::string>& bundlePath) {
  if (auto& fix = hotfix<&Utilities::GetDLCIdentifierByABPath>) return fix(bundlePath);
  if (!bundlePath || bundlePath->empty()) return std::nullopt;
  const std::string& path = *bundlePath;
  if (path.starts_with("assets/")) return "";
  for (const std::string& known : m_DLCIdentifierCache) {
    if (path.starts_with(known + "/")) return known;
  }
  const size_t end = path.find("/assets/");
  if (end == 0 || end == std::string::npos) return "";
  return m_DLCIdentifierCache.emplace_back(path, 0, end);
}

void Utilities::RecordResourceUsage(const std::string& path) {
  if (auto& fix = hotfix<&Utilities::RecordResourceUsage>) return fix(path);
  RecordResUsageManager::Instance()->RecordResourceUsage(path);
}

void Utilities::DisableCompatibilityChecks(Loading* request) {
  if (auto& fix = hotfix<&Utilities::DisableCompatibilityChecks>) return fix(request);
  if (request) request->checksCompatibility = false;
}

void Utilities::describe(Class<Utilities>& c) {
  c.name("Utilities");
  c.methods<&Utilities::ToBase64String, &Utilities::FromBase64String, &Utilities::Base64Encode,
            &Utilities::Base64Decode, &CompressGZip, &ZipUnCompressStringToString,
            &ZipUnCompressBytesToString, &UrlPathEncode, &RegexReplaceString, &ReplaceString,
            &ReplaceSpaceWithInvisible, &Utilities::IsArabic, &Utilities::tolua_ddfile>();

  c.methods<&Utilities::GetStringMD5, &Utilities::GetHMAC_SHA256, &Utilities::GetStringHash,
            &Utilities::GetNewGUID, &Utilities::GetSafeUUID, &Utilities::GetAppTimeUUID,
            &Utilities::GetUniformRandomRange>();

  c.methods<&Utilities::TryParseInt, &LongNum2Str, &ULongToDouble, &SafeTryParseFloat,
            &SafeParseFloat, &SafeTryParseDouble, &SafeParseDouble, &Utilities::NumberEqual,
            &NumberGreat, &NumberGreatOrEqual, &Utilities::NumberLess, &NumberLessOrEqual>();

  c.methods<&Utilities::GetClientUTCTimeMillisecond, &Utilities::GetClientUTCTimeSecond,
            &GetMailOccurredTimeDesc>();

  c.field<&Utilities::EnableNullCheck>();
  c.methods<&Utilities::IsNull, &Utilities::IsNullObj, &Utilities::IsNullOrDefault,
            &Utilities::CheckMultipleInst>();

  c.field<&Utilities::s_ListCache>();
  c.methods<&Utilities::InitializePermutation, &Utilities::NextPermutation>();
  c.method<&Utilities::NextPermutationInternal<int32_t>>();
  c.method<&Utilities::Shuffle<Value>>();

  c.methods<&Utilities::GetDLCIdentifierByABPath, &Utilities::RecordResourceUsage,
            &Utilities::DisableCompatibilityChecks>();
  describeDevice(c);
  c.state<&Utilities::m_DLCIdentifierCache>();
}

}  // namespace kvrn
