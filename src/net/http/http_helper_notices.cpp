// Notices of the game's makers: short texts on a web server, one for each language.
#include "core/local_data.h"
#include "core/logger.h"
#include "core/records.h"
#include "engine/base/hash.h"
#include "engine/base/text.h"
#include "engine/frame/routine.h"
#include "launch/patch/patch_mgr.h"
#include "net/http/http_helper.h"

namespace kvrn {

namespace {

// Also the last index of kAddresses, so a new fixed type changes both.
constexpr int32_t kStopTime = 3;  // a time, the same in all languages
// Indexed by type, so the order matters: type 1 is "server_close_notice_url".
constexpr const char* kAddresses[] = {"publicnotice_url", "server_close_notice_url",
                                      "server_stop_notice_url", "server_stop_time_url"};

std::string language() {
  // Without local data the language is "", and the prefix "stop" becomes "stop_.txt".
  const Ref<LocalData> data = PatchMgr::Inst()->GetLocalData();
  return data ? data->m_Language : "";
}

std::string addressOf(int32_t eType, const std::string& urlName) {
  // Types 0 to 3 ignore `urlName`; all others, negative ones too, depend on it. An empty name
  // gives an empty address, which LoadBulletinInfo() reports as a failure.
  const bool isKnown = eType >= 0 && eType <= kStopTime;
  const std::string key = isKnown ? kAddresses[eType] : urlName;
  if (key.empty()) return "";
  const std::string address = PatchMgr::Inst()->GetPublicNoticeURL(false, "backup_" + key, key);
  return replaceAll(address, "%BUILDTYPEFLAG%", HTTPHelper::GetPlatformStr());
}

}  // namespace

Routine HTTPHelper::LoadBulletinInfo(int32_t eType, Ref<LoadCompletedHandler> handler,
                                     std::string urlName) {
  if (!handler) handler = make<LoadCompletedHandler>();
  const std::string address = addressOf(eType, urlName);
  if (address.empty()) {
    co_return handler->OnLoadFail(std::to_string(eType) + "---------url is empty");
  }

  bool succeeded = false;
  std::string content, errorCode;
  // Holds the locals by reference, which works because each download is awaited here. A second
  // attempt overwrites the first one's result, so a failure reports the last error.
  const OnFile take = [&](const std::optional<Bytes>& data, bool ok, int64_t code,
                          const std::string& error) {
    succeeded = ok;
    if (ok) content = wellFormed(ByteView(*data).text());
    errorCode = std::to_string(code) + ":" + error;
  };
  if (eType != kStopTime) {
    // "a/stop.txt" is cut to "a/stop", and becomes "a/stop_EN.txt" for "EN". The result can be
    // dereferenced because only kStopTime gives none.
    const size_t end = address.ends_with(".txt") ? address.size() - 4 : address.size();
    co_await DownloadFileFromURLImpl(*GetLocalizeUrl(eType, address.substr(0, end)), take);
  }
  // The second attempt for a notice with languages, but the first and only one for kStopTime.
  if (!succeeded) co_await DownloadFileFromURLImpl(address, take);
  if (!succeeded) {
    co_return handler->OnLoadFail(language() + "-----" + address + "-----" + errorCode);
  }

  const std::string md5 = md5Text(content);
  const Ref<LocalData> seen = PatchMgr::Inst()->GetLocalData();
  // Without local data every text counts as new.
  const bool isNew = !seen || seen->GetBulletinMD5(eType) != md5;
  handler->OnLoadCompleted(content, isNew);
  // Stored after the handler has run: if that throws, the text is still new next time.
  if (isNew && seen) seen->SetBulletinMD5(eType, md5);
}

std::optional<std::string> HTTPHelper::GetLocalizeUrl(int32_t eType, const std::string& prefix) {
  if (eType == kStopTime) {
    D::LogError("!!! invalid eType: " + std::to_string(eType));
    return {};
  }
  // For "AR", type 1 turns "stop" into "stop_new_AR.txt", while type 0 gives "stop_AR.txt".
  const bool isNew = (eType == 1 || eType == 2) && CanUseNewOnlineFormat();
  return prefix + (isNew ? "_new_" : "_") + language() + ".txt";
}

bool HTTPHelper::CanUseNewOnlineFormat() { return language() == "AR"; }

void HTTPHelper::describeNotices(Class<HTTPHelper>& c) {
  c.methods<&HTTPHelper::LoadBulletinInfo, &HTTPHelper::GetLocalizeUrl, &HTTPHelper::GetPlatformStr,
            &HTTPHelper::GetHostByPlayerId, &HTTPHelper::GetUserNumByPlayerId>();
}

}  // namespace kvrn
