// The way to the store that the package came from, for when it is too old for the content.
#include "core/helpers/extensions.h"
#include "core/logger.h"
#include "core/service_keys.h"
#include "core/time/coroutine_starter.h"
#include "engine/base/text.h"
#include "engine/device/device.h"
#include "engine/frame/routine.h"
#include "engine/object/described_json.h"
#include "engine/web/web_request.h"
#include "launch/patch/patch_mgr.h"
#include "platform/event_post_manager.h"
#include "platform/native_utility.h"
#include "platform/sdk_m3d.h"

namespace kvrn {

namespace {

constexpr std::string_view CHANNEL_TAPTAP = "taptap";

// Without a channel from the SDK this is "", which is then looked up like any other name.
std::string appChannel() { return SdkM3d::getAppChannel().value_or(""); }

void postJump(const char* status) {
  EventPostManager::post("client_app_reinstall_cn", {{"channel", appChannel()},
                                                     {"system", "android"},
                                                     {"status", status},
                                                     {"bundleId", Device::applicationIdentifier}});
}

}  // namespace

// --- The table of the stores' pages ---

static Routine downloadStoreTable(Ref<PatchMgr> self) {
  // An empty text is the sign of failure for everyone who reads this field, so a table from an
  // earlier download must not remain when this one fails.
  self->m_JumpToAppstoreInfo.clear();
  // The start event and the failure event name the address differently for the backup, "urlBackup"
  // and "backup_url", so each source carries both names along with its configuration key.
  struct Source {
    const char *key, *startField, *failField;
  };
  static constexpr Source sources[] = {{"android_reinstall_url", "url", "url"},
                                       {"backup_android_reinstall_url", "urlBackup", "backup_url"}};
  for (const Source& source : sources) {
    const std::string url = self->GetBuildConfig(source.key);
    EventPostManager::post("client_app_download_androidreinstall_start",
                           {{source.startField, url}});
    // Only the request gets the stamped address; the events report the plain one from the build
    // configuration.
    const auto request = WebRequest::getSecure(Extensions::MakeTimestampURL(url));
    co_await request;
    co_await nextFrame();
    if (request->errorText().empty()) {
      self->m_JumpToAppstoreInfo = request->text();
      // The first answer without an error ends the routine, so the backup is asked only after the
      // main address has failed. The text isn't parsed here; GetAndroidApkUrlCN does that.
      co_return;
    }
    EventPostManager::post("client_app_androidreinstall_fail", {{source.failField, url}});
  }
}

Routine PatchMgr::DownloadJump2AppstoreInfoIfNeeded() {
  if (auto& fix = hotfix<&PatchMgr::DownloadJump2AppstoreInfoIfNeeded>) return fix(this);
  return downloadStoreTable(this);
}

void PatchMgr::DownloadJump2AppstoreInfoCN(const Callback<void(bool)>& action) {
  if (auto& fix = hotfix<&PatchMgr::DownloadJump2AppstoreInfoCN>) return fix(this, action);
  // The routine belongs to the CoroutineStarter, and this method returns without waiting for it.
  // The caller learns of the end only through `action`.
  startRoutine(*Ref(CoroutineStarter::Instance()), DownloadJump2AppstoreInfoCNInternal(action));
}

// Takes the callback by value because it is called after a wait, when the reference given to the
// method may no longer be valid. It receives true for any text that isn't empty, even if that
// turns out not to be a table.
static Routine downloadStoreTableThen(Ref<PatchMgr> self, Callback<void(bool)> action) {
  co_await self->DownloadJump2AppstoreInfoIfNeeded();
  action(!self->m_JumpToAppstoreInfo.empty());
}

Routine PatchMgr::DownloadJump2AppstoreInfoCNInternal(const Callback<void(bool)>& action) {
  if (auto& fix = hotfix<&PatchMgr::DownloadJump2AppstoreInfoCNInternal>) return fix(this, action);
  return downloadStoreTableThen(this, action);
}

// Looks up the page of this channel in the downloaded table. The result is empty when nothing was
// downloaded, the text can't be read as a table or the channel isn't listed. With {"a": " x "} and
// channel "a" it is "x".
std::optional<std::string> PatchMgr::GetAndroidApkUrlCN() {
  if (auto& fix = hotfix<&PatchMgr::GetAndroidApkUrlCN>) return fix(this);
  if (m_JumpToAppstoreInfo.empty()) return {};
  std::optional<std::string> url;
  // `url` lives outside this block and is set only after parsing and lookup have worked, so
  // whatever ends the block early leaves it empty.
  D::guarded([&] {
    const auto pages = fromJson<Texts>(parseJson(m_JumpToAppstoreInfo));
    const std::string channel = appChannel();
    if (auto found = pages.find(channel); found != pages.end()) {
      url = trim(found->second);
      D::LogFormat("!!! appChannel: {0}, url: {1}", channel, *url);
    } else {
      D::LogFormat("!!! appChannel: {0}, EMPTY url", channel);
    }
  });
  return url;
}

// --- The jump ---

bool PatchMgr::GetJumpAppstoreExtraInfo(std::string& url) {
  if (auto& fix = hotfix<&PatchMgr::GetJumpAppstoreExtraInfo>) return fix(this, url);
  // Overwrites what the caller had in `url`, also on failure, when it becomes "".
  url = GetAndroidApkUrlCN().value_or("");
  return !url.empty();
}

bool PatchMgr::TryJump2AppStore() {
  if (auto& fix = hotfix<&PatchMgr::TryJump2AppStore>) return fix(this);
  return TryJump2AppStoreCN();
}

bool PatchMgr::TryJump2AppStoreCN() {
  if (auto& fix = hotfix<&PatchMgr::TryJump2AppStoreCN>) return fix(this);
  std::string url;
  // The result isn't needed here: a missing address leaves `url` empty, and the next method
  // decides what that means for the channel.
  GetJumpAppstoreExtraInfo(url);
  postJump("success");
  return TryJump2AppStoreCN_Android(url);
}

bool PatchMgr::TryJump2AppStoreCN_Android(const std::string& url) {
  if (auto& fix = hotfix<&PatchMgr::TryJump2AppStoreCN_Android>) return fix(this, url);
  const std::string channel = appChannel();
  // Looks for the name anywhere in the channel, so "taptap_2" counts as well as "taptap".
  const bool isTapTap = contains(channel, CHANNEL_TAPTAP);
  D::LogFormat("TryJump2AppStoreCN_Android channelName: {0} isTapTap: {1}", channel, isTapTap);
  // Comes before the test of the address because this way doesn't use one. In the other order, a
  // channel of this store without an entry in the table would fail.
  if (isTapTap) {
    Jump2AppStoreCN_TapTap();
    return true;
  }
  // False tells the caller that no jump was started, so it can show something else.
  if (url.empty()) {
    postJump("failed");
    return false;
  }
  NativeUtility::TryJump2AppStore(url);
  return true;
}

// This store's own application brings the update.
void PatchMgr::Jump2AppStoreCN_TapTap() {
  if (auto& fix = hotfix<&PatchMgr::Jump2AppStoreCN_TapTap>) return fix(this);
  // The SDK takes its request as JSON text: the name of the method to run, with the application's
  // id in that store beside it.
  const std::string request = jsonText(
      Json{{"methodId", "toTapTapUpdate"}, {"appId", serviceKey("PatchMgr.TAPTAP_APPID")}});
  D::Log("Jump2AppStoreCN_TapTap jsonStr: " + request);
  SdkM3d::hxExtendFunc(request);
}

bool PatchMgr::TryJump2AppStoreOverSea() {
  if (auto& fix = hotfix<&PatchMgr::TryJump2AppStoreOverSea>) return fix(this);
  std::string url;
  GetJumpAppstoreExtraInfo(url);
  NativeUtility::TryJump2AppStore(url);
  return true;
}

void PatchMgr::describeStore(Class<PatchMgr>& c) {
  using P = PatchMgr;
  c.methods<&P::DownloadJump2AppstoreInfoIfNeeded, &P::DownloadJump2AppstoreInfoCN,
            &P::DownloadJump2AppstoreInfoCNInternal, &P::GetAndroidApkUrlCN,
            &P::GetJumpAppstoreExtraInfo, &P::TryJump2AppStore, &P::TryJump2AppStoreCN,
            &P::TryJump2AppStoreCN_Android, &P::Jump2AppStoreCN_TapTap,
            &P::TryJump2AppStoreOverSea>();
  c.field<&P::m_JumpToAppstoreInfo>();
}

}  // namespace kvrn
