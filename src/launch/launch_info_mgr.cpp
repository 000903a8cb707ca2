/*
 * Downloads texts and lists around the start and keeps the version and the maintenance hours in
 * two fields for later readers. Two helpers share one download routine: the one for texts turns a
 * failure into an empty string, so that chains built on it go on, while the one for bytes rejects
 * its promise. The maintenance hours have to be in ServerStopTimeInfo before a stop notice can be
 * filled in. The login list takes a separate path: it is downloaded, checked by parsing and then
 * written to a file for its server group.
 */
#include "launch/launch_info_mgr.h"

#include "app/app_client.h"
#include "core/client_version.h"
#include "core/helpers/extensions.h"
#include "core/helpers/utilities.h"
#include "core/local_data.h"
#include "core/records.h"
#include "core/script/lua_library.h"
#include "core/singleton.h"
#include "core/time/zone_clock_manager.h"
#include "engine/base/files.h"
#include "engine/base/folders.h"
#include "engine/base/hash.h"
#include "engine/base/pattern.h"
#include "engine/base/text.h"
#include "engine/frame/routine.h"
#include "engine/web/web_request.h"
#include "launch/launch_patch_wnd.h"
#include "launch/patch/patch_mgr.h"
#include "net/http/http_helper.h"
#include "platform/event_post_manager.h"

namespace kvrn {

namespace {

constexpr int32_t kStopNotice = 2;  // the type of bulletin

// Takes the address and the promise by value, because the routine outlives the call that started
// it. settle gets the finished request whether it succeeded or not and has to decide between the
// two itself.
template <class T>
Routine download(std::string url, Ref<PromiseOf<T>> promise,
                 std::function<void(PromiseOf<T>&, WebRequest&)> settle) {
  const auto request = WebRequest::getSecure(url, 10);
  co_await request;
  if (promise) settle(*promise, *request);
}

}  // namespace

CLaunchInfoMgr::CLaunchInfoMgr() {
  if (auto& fix = constructorHotfix<CLaunchInfoMgr>) fix(this);
}

CLaunchInfoMgr* CLaunchInfoMgr::Instance() {
  // An installed replacement takes over the entire call; what follows runs only without one. The
  // other methods here begin in the same way.
  if (auto& fix = hotfix<&CLaunchInfoMgr::Instance>) return fix();
  return Singleton<CLaunchInfoMgr>::Instance();
}

// --- Texts ---

Ref<PromiseOf<std::string>> CLaunchInfoMgr::HttpDownloadTextNoError(const std::string& url,
                                                                    bool makeTimestamp) {
  if (auto& fix = hotfix<&CLaunchInfoMgr::HttpDownloadTextNoError>) {
    return fix(this, url, makeTimestamp);
  }
  auto promise = make<PromiseOf<std::string>>();
  runRoutine(download<std::string>(makeTimestamp ? Extensions::MakeTimestampURL(url) : url, promise,
                                   [](PromiseOf<std::string>& text, WebRequest& request) {
                                     text.Resolve(request.errorText().empty() ? request.text()
                                                                              : "");
                                   }));
  return promise;
}

Ref<Promise> CLaunchInfoMgr::LoadVersionInfo() {
  if (auto& fix = hotfix<&CLaunchInfoMgr::LoadVersionInfo>) return fix(this);
  // A failed download arrives as "", so it empties VersionInfo instead of keeping the older text.
  // The callback holds its own Ref to the manager while the request is under way.
  return HttpDownloadTextNoError(PatchMgr::Inst()->GetRemoteVersionURL(false), true)
      ->Then([self = Ref<CLaunchInfoMgr>(this)](const std::string& text) {
        self->VersionInfo = text;
      });
}

Ref<Promise> CLaunchInfoMgr::LoadServerStopTimeInfo() {
  if (auto& fix = hotfix<&CLaunchInfoMgr::LoadServerStopTimeInfo>) return fix(this);
  const std::string url = PatchMgr::Inst()->GetPublicNoticeURL(false, "backup_server_stop_time_url",
                                                               "server_stop_time_url");
  return HttpDownloadTextNoError(url, true)->Then(
      [self = Ref<CLaunchInfoMgr>(this)](const std::string& text) {
        self->ServerStopTimeInfo = text;
      });
}

void CLaunchInfoMgr::LoadAllInfo(const Callback<void()>& action) {
  if (auto& fix = hotfix<&CLaunchInfoMgr::LoadAllInfo>) return fix(this, action);
  // Both downloads run side by side, and the action is called once, after both fields are set. A
  // failure resolves with "" and so cannot keep the action from running.
  Promise::All({LoadVersionInfo(), LoadServerStopTimeInfo()})->Then([action] { action(); })->Done();
}

void CLaunchInfoMgr::DownLoadVersionInfo(const Callback<void()>& action) {
  if (auto& fix = hotfix<&CLaunchInfoMgr::DownLoadVersionInfo>) return fix(this, action);
  LoadVersionInfo()->Then([action] { action(); })->Done();
}

void CLaunchInfoMgr::SetServerStopTimeInfo(const std::string& text) {
  if (auto& fix = hotfix<&CLaunchInfoMgr::SetServerStopTimeInfo>) return fix(this, text);
  // An empty text is ignored here, unlike in LoadServerStopTimeInfo, so hours that are already
  // known stay.
  if (!text.empty()) ServerStopTimeInfo = text;
}

// --- The notice of a maintenance ---

std::string CLaunchInfoMgr::GenerateStopNoticeContent(const std::string& content) {
  // Works on the hours in ServerStopTimeInfo. With "2024.3.1-2:00~2024.3.1-6:30", groups 1 to 5
  // hold the start and 6 to 10 the end; they lie 16200 seconds apart, so the offset name becomes
  // "4.5" and the other name becomes the whole text. If the hours are missing or do not fit the
  // pattern, the content comes back with its names unfilled.
  if (auto& fix = hotfix<&CLaunchInfoMgr::GenerateStopNoticeContent>) return fix(this, content);
  if (ServerStopTimeInfo.empty()) {
    D::LogError("!!! GenerateStopNoticeContent ServerStopTimeInfo is empty");
    return content;
  }
  static const Pattern _stopNoticeTimeRegex(
      R"((\d+)\.(\d+)\.(\d+)\-(\d+):(\d+)~(\d+)\.(\d+)\.(\d+)\-(\d+):(\d+))");
  const std::u16string times = utf16(ServerStopTimeInfo);
  PatternMatch match;
  if (_stopNoticeTimeRegex.find(times, &match) != Pattern::Result::Found) {
    D::LogError("GenerateStopNoticeContent regex match fail: " + content);
    return content;
  }
  std::string result = content;
  // result is assigned in the last step, so if something throws on the way it still holds the
  // original content.
  D::guarded([&] {
    auto timeAt = [&](size_t group) {
      int32_t n[5];
      for (size_t i = 0; i < 5; ++i) {
        auto number = parseInteger(utf8(match.text(group + i)));
        // The pattern checks for digits but not for their range, so a number with too many digits
        // can still fail here.
        if (!number) throw std::out_of_range("no such time: " + ServerStopTimeInfo);
        n[i] = *number;
      }
      return ZoneClockManager::Instance()->GetTimestampUTC(n[0], n[1], n[2], n[3], n[4], 0);
    };
    // Subtracts before the cast, because a float cannot hold a present-day timestamp to the
    // second. The format keeps at most two decimals: 100 minutes give "1.67".
    const float hours = static_cast<float>(timeAt(6) - timeAt(1)) / 3600;
    // The second name is the beginning of the first.
    std::string filled =
        replaceAll(content, "REPLACE_SERVER_STOP_TIME_OFFSET", formatText("{0:0.##}", {hours}));
    result = replaceAll(filled, "REPLACE_SERVER_STOP_TIME", ServerStopTimeInfo);
  });
  return result;
}

void CLaunchInfoMgr::LoadStopNotice(const Ref<LoadCompletedHandler>& handler) {
  if (auto& fix = hotfix<&CLaunchInfoMgr::LoadStopNotice>) return fix(this, handler);
  std::string url = PatchMgr::Inst()->GetPublicNoticeURL(false, "backup_server_stop_notice_url",
                                                         "server_stop_notice_url");
  if (url.ends_with(".txt")) url.resize(url.size() - 4);
  const std::string localized = HTTPHelper::GetLocalizeUrl(kStopNotice, url).value_or("");
  // Without a slash rfind returns npos, and adding 1 wraps it to 0, so the whole text is taken as
  // the name. "a/b/notice" gives "notice".
  const std::string name = localized.substr(localized.rfind('/') + 1);
  // The address serves only to find the name; the bytes are read from the server_stop_notice
  // folder that came with the package.
  HttpDownloadBytes(folders.streamingAssets + "/server_stop_notice/" + name)
      ->Then([=, self = Ref<CLaunchInfoMgr>(this)](Bytes bytes) {
        if (!handler) return;
        if (bytes.empty()) {
          handler->OnLoadFail("LoadStopNotice load " + name + " fail");
          return;
        }
        // Works on the bytes in place, so it has to run before they are read as text.
        tolua_ddfile(bytes, bytes.size());
        const std::string text =
            self->GenerateStopNoticeContent(std::string(ByteView(bytes).text()));
        // Taken from the filled text, so a change of the hours alone makes the notice new again.
        const std::string md5 = md5Text(text);
        const Ref<LocalData> data = CAppClient::Inst ? CAppClient::Inst->GetLocalData() : nullptr;
        // Without local data the notice counts as new and nothing is remembered. The comparison
        // has to come before SetBulletinMD5, or the notice would look as if it had been seen.
        const bool isNew = !data || data->GetBulletinMD5(kStopNotice) != md5;
        handler->OnLoadCompleted(text, isNew);
        if (isNew && data) data->SetBulletinMD5(kStopNotice, md5);
      })
      ->Done();
}

// --- The login servers ---

Ref<PromiseOf<Bytes>> CLaunchInfoMgr::HttpDownloadBytes(const std::string& url) {
  if (auto& fix = hotfix<&CLaunchInfoMgr::HttpDownloadBytes>) return fix(this, url);
  auto promise = make<PromiseOf<Bytes>>();
  runRoutine(download<Bytes>(url, promise, [url](PromiseOf<Bytes>& bytes, WebRequest& request) {
    if (request.errorText().empty()) {
      bytes.Resolve(request.bytes());
    } else {
      bytes.Reject(Failure(
          std::runtime_error("fail to download url: " + url + ", ex: " + request.errorText())));
    }
  }));
  return promise;
}

void CLaunchInfoMgr::DownloadAndSaveLoginList(const std::string& identifier) {
  if (auto& fix = hotfix<&CLaunchInfoMgr::DownloadAndSaveLoginList>) return fix(this, identifier);
  const std::string group = CLaunchPatchWnd::usableGroupId(CClientVersion::g_ServerGroupId);
  if (!Utilities::IsServerGroupIdValid(group)) return;
  // Copies the identifier and the group, since the callbacks use it after this method has
  // returned.
  auto post = [=](const char* event) {
    EventPostManager::post(event, {{"identifier", identifier}, {"serverGroupId", group}});
  };
  post("client_app_boost_download_loginlist_begin");
  const std::string url = replaceAll(CLaunchPatchWnd::GetServerListURLFormat(), "{0}", group);
  HttpDownloadBytes(Extensions::MakeTimestampURL(url))
      ->Then([=, self = Ref<CLaunchInfoMgr>(this)](const Bytes& bytes) {
        // Filled only to test the answer; what gets saved is the raw bytes.
        std::vector<Ref<IPPort>> servers;
        // An error page may not take the place of the last good list.
        if (!CLaunchPatchWnd::ParseServerGroups(std::string(ByteView(bytes).text()), servers)) {
          D::LogError("DownloadAndSaveLoginList fail to download url: " + url);
          return;
        }
        self->SaveLoginList(bytes, group);
        post("client_app_boost_download_loginlist_success");
      })
      ->Catch([=](const Failure& failure) {
        // A failed download ends here without reaching SaveLoginList, so the file of the last good
        // list stays as it is.
        D::LogException(failure);
        post("client_app_boost_download_loginlist_fail");
      });
}

void CLaunchInfoMgr::SaveLoginList(const Bytes& bytes, const std::string& serverGroupId) {
  if (auto& fix = hotfix<&CLaunchInfoMgr::SaveLoginList>) return fix(this, bytes, serverGroupId);
  D::guarded([&] {
    // The group is part of the name, so the lists of different groups do not overwrite each other.
    const std::string path = folders.persistentData + "/loginlist_" +
                             CLaunchPatchWnd::usableGroupId(serverGroupId) + "_v3.txt";
    // The caller's bytes are const, and the scrambling changes its argument, so it works on a
    // copy.
    Bytes scrambled = bytes;
    Utilities::tolua_ddfile(scrambled);
    replaceFile(path, scrambled);
    D::Log("SaveLoginList " + path);
  });
}

void CLaunchInfoMgr::describe(Class<CLaunchInfoMgr>& c) {
  using M = CLaunchInfoMgr;
  c.name("CLaunchInfoMgr").base<Object>();
  c.property<&M::Instance>();
  c.methods<&M::LoadAllInfo, &M::DownLoadVersionInfo, &M::LoadVersionInfo,
            &M::LoadServerStopTimeInfo, &M::SetServerStopTimeInfo, &M::LoadStopNotice,
            &M::GenerateStopNoticeContent, &M::DownloadAndSaveLoginList, &M::SaveLoginList,
            &M::HttpDownloadTextNoError, &M::HttpDownloadBytes>();
  c.fields<&M::VersionInfo, &M::ServerStopTimeInfo>();
}

}  // namespace kvrn
