#include "core/client_version.h"
#include "core/helpers/extensions.h"
#include "core/helpers/utilities.h"
#include "core/logger.h"
#include "core/records.h"
#include "core/script/lua_library.h"
#include "core/service_keys.h"
#include "core/time/time_tracker.h"
#include "engine/base/files.h"
#include "engine/base/folders.h"
#include "engine/base/text.h"
#include "engine/object/described_json.h"
#include "engine/web/web_request.h"
#include "launch/launch_patch_wnd.h"
#include "launch/patch/patch_mgr.h"
#include "net/http/http_helper.h"
#include "platform/event_post_manager.h"

namespace kvrn {

namespace {

std::string loginListFile(const std::string& group, const char* ending = ".txt") {
  return folders.persistentData + "/loginlist_" + group + ending;
}

void postBoostList(const std::string& type, bool success) {
  EventPostManager::post("client_app_boost_load_loginlist", {{"type", type}, {"success", success}});
}

// Takes what a server has told, when it isn't older than what we have.
void applyIPConfig(const std::string& document, int32_t localVersion) {
  const auto config = fromJson<PatchMgr::Texts>(parseJson(document));
  auto version = config.find("version");
  if (version == config.end() || Utilities::TryParseInt(version->second) < localVersion) return;
  PatchMgr::Inst()->SaveIPConfig(config);
  if (auto port = config.find("server_port"); port != config.end()) {
    Utilities::setServerPort(Utilities::TryParseInt(port->second));
  }
  auto group = config.find("server_group_id");
  Utilities::setServerGroupID(
      group == config.end() ? "" : CLaunchPatchWnd::usableGroupId(group->second));
  auto official = config.find("server_ip_official");
  if (official == config.end()) {
    throw std::runtime_error("the configuration of the servers has no \"server_ip_official\"");
  }
  if (!official->second.empty()) Utilities::setServerIP(official->second);
}

}  // namespace

// --- The game server ---

Routine CLaunchPatchWnd::CheckIPConfigVersion() {
  EventPostManager::post("client_app_checkipconfig_start");
  trace("CheckIPConfigVersion begin");
  PatchMgr& patches = *PatchMgr::Inst();
  co_await patches.LoadLocalIPConfig();
  Utilities::setServerPort(Utilities::TryParseInt(patches.GetLocalIPConfigData("server_port")));
  Utilities::setServerGroupID(usableGroupId(patches.GetLocalIPConfigData("server_group_id")));
  Utilities::setServerIP(patches.GetLocalIPConfigData("server_ip_test"));
  const int32_t localVersion = Utilities::TryParseInt(patches.GetLocalIPConfigData("version"));

  const int tries = patches.HasVersionFailSkipFlag() ? 1 : 3;
  Ref<WebRequest> answer;
  for (bool backup : {false, true}) {
    const std::string address = Extensions::MakeTimestampURL(GetIPConfigURL(backup));
    for (int i = 0; i < tries && !answer; ++i) {
      const auto request = WebRequest::getSecure(address, HTTPHelper::DOWNLOAD_FILE_TIMEOUT);
      co_await request;
      if (request->errorText().empty()) answer = request;
    }
  }
  if (answer) D::guarded([&] { applyIPConfig(answer->text(), localVersion); });

  if (Utilities::ServerIP().empty()) {
    EventPostManager::post("client_app_checkipconfig_finalfail");
  } else {
    EventPostManager::post("client_app_checkipconfig_finalsuccess",
                           {{"ip", Utilities::ServerIP()}});
  }
  EventPostManager::post("client_app_checkipconfig_end");
  trace("CheckIPConfigVersion end");
}

std::string CLaunchPatchWnd::GetIPConfigURL(bool backup) {
  const std::string address = PatchMgr::Inst()->GetBuildConfigWithDefaultValue(
      backup ? "ipconfig_url_backup" : "ipconfig_url", "");
  if (!address.empty()) return address;
  return serviceKey(backup ? "CLaunchPatchWnd.BACKUP_IPCONFIG_URL"
                           : "CLaunchPatchWnd.IPCONFIG_URL");
}

std::string CLaunchPatchWnd::usableGroupId(const std::string& serverGroupID) {
  const bool isUsable = std::none_of(serverGroupID.begin(), serverGroupID.end(), [](char c) {
    return c == '/' || c == '\\' || (c >= 0 && c < ' ') || c == 127;
  });
  return isUsable ? serverGroupID : "";
}

// --- The login servers of its group ---

Routine CLaunchPatchWnd::CheckServerGroupIP() {
  trace("CheckServerGroupIP begin");
  const std::string group = Utilities::ServerGroupID();
  if (group.empty()) {
    co_return D::LogError("CheckServerGroupIP failed as Utilities.ServerGroupID is nullorempty!");
  }
  const std::string url = replaceAll(GetServerListURLFormat(), "{0}", group);
  EventPostManager::post("client_app_svrgroupid_start");
  const auto request = WebRequest::getSecure(Extensions::MakeTimestampURL(url), 10);
  co_await request;
  co_await nextFrame();

  const bool mayFail = PatchMgr::Inst()->HasVersionFailSkipFlag();
  if (request->succeeded()) {
    EventPostManager::post("client_app_svrgroupid_ok");
    const std::string list = request->text();
    if (list.empty())
      D::Log("remote ServerGroupIP string empty!");
    else
      D::LogFormat("remote ServerGroupIP string:{0}", list);
    std::vector<Ref<IPPort>> servers;
    if (ParseServerGroups(list, servers)) {
      // An error page may not take the place of the last good list.
      if (mayFail) SaveLoginList(group, list);
      SetupLoginIPAndPort(servers);
      trace("CheckServerGroupIP end");
      co_return;
    }
  } else {
    Dict body = PatchMgr::Inst()->GetEventPostData();
    body["backup_url"] = url;
    body["error"] = request->errorText();
    body["responseCode"] = std::to_string(request->status());
    EventPostManager::post("client_app_svrgroupid_fail", std::move(body));
    D::LogFormat("fail to download ServerGroupIP: url: {0}, error: {1}", url, request->errorText());
  }
  if (mayFail) SetupLoginListSavedData(group);
  trace("CheckServerGroupIP end");
}

std::string CLaunchPatchWnd::GetServerListURLFormatOverCN() {
  return serviceKey("CLaunchPatchWnd.SERVER_LIST_GROUP_S3_URL_CN");
}
std::string CLaunchPatchWnd::GetServerListURLFormatOverSea() {
  return serviceKey("CLaunchPatchWnd.SERVER_LIST_GROUP_S3_URL");
}

// --- The same without asking anybody ---

Routine CLaunchPatchWnd::LoadLocalLoginList() {
  if (ProcessLocalCacheLoginList()) co_return;
  if (!Utilities::IsServerGroupIdValid(CClientVersion::g_ServerGroupId)) {
    EventPostManager::post("client_app_boost_load_loginlist", {{"type", "skip"}});
    co_return;
  }
  const auto request = WebRequest::get(folders.streamingAssets + "/loginlist.txt");
  co_await request;
  if (request->errorText().empty())
    postBoostList("loginlist_app", SetupLocalLoginListEncryptBytes(request->bytes()));
  else
    D::LogError(request->errorText());
}

bool CLaunchPatchWnd::ProcessLocalCacheLoginList() {
  bool isApplied = false;
  D::guarded([&] {
    auto apply = [&](const std::string& path, const std::string& type) {
      isApplied = SetupLocalLoginListEncryptBytes(readBytes(path));
      postBoostList(type, isApplied);
    };
    const std::string testers = folders.persistentData + "/loginlist.txt";
    if (fileExists(testers)) return apply(testers, "loginlist_QA");
    const std::string group = usableGroupId(CClientVersion::g_ServerGroupId);
    const std::string cached = loginListFile(group, "_v3.txt");
    if (Utilities::IsServerGroupIdValid(group) && fileExists(cached)) {
      apply(cached, "loginlist_" + group + "_v3");
    }
  });
  return isApplied;
}

bool CLaunchPatchWnd::SetupLocalLoginListEncryptBytes(Bytes buff) {
  tolua_ddfile(buff, buff.size());
  std::vector<Ref<IPPort>> servers;
  if (!ParseServerGroups(std::string(ByteView(buff).text()), servers)) return false;
  SetupLoginIPAndPort(servers);
  return true;
}

// --- Lists ---

bool CLaunchPatchWnd::ParseServerGroups(const std::string& content,
                                        std::vector<Ref<IPPort>>& serverGroups) {
  serverGroups.clear();
  for (const std::string& entry : split(withoutMark(content), ";")) {
    if (entry.empty()) continue;
    // Addresses of IPv6 have colons of their own.
    const size_t middle = entry.rfind(':');
    const std::string ip = entry.substr(0, middle);
    for (const std::string& port :
         split(middle == entry.npos ? "?" : entry.substr(middle + 1), ",")) {
      if (port.empty()) continue;
      const int32_t number = Utilities::TryParseInt(port);
      if (!IsIPAndPortValid(ip, number)) {
        D::LogErrorFormat("The list of login servers has a wrong entry: {0}", entry);
        serverGroups.clear();
        return false;
      }
      serverGroups.push_back(make<IPPort>(ip, number));
    }
  }
  return !serverGroups.empty();
}

bool CLaunchPatchWnd::IsIPAndPortValid(const std::string& ip, int32_t port) {
  return Utilities::IsIPValid(ip) && port > 0 && port < 65535;
}

void CLaunchPatchWnd::SetupLoginIPAndPort(std::vector<Ref<IPPort>> serverGroups) {
  if (serverGroups.empty()) return;
  Utilities::Shuffle<Ref<IPPort>>(serverGroups);
  Utilities::ServerList = std::move(serverGroups);
}

void CLaunchPatchWnd::SaveLoginList(const std::string& serverGroupID, const std::string& text) {
  D::guarded([&] {
    replaceFile(loginListFile(serverGroupID), Utilities::Base64Encode(text).value_or(""));
  });
}

std::optional<std::string> CLaunchPatchWnd::LoadLoginList(const std::string& serverGroupID) {
  std::optional<std::string> list;
  D::guarded([&] {
    const std::string path = loginListFile(serverGroupID);
    if (fileExists(path)) list = Utilities::Base64Decode(readText(path));
  });
  return list;
}

void CLaunchPatchWnd::SetupLoginListSavedData(const std::string& serverGroupID) {
  const std::string list = LoadLoginList(serverGroupID).value_or("");
  if (list.empty()) return;
  EventPostManager::post("client_app_load_loginlist_from_local");
  std::vector<Ref<IPPort>> servers;
  if (ParseServerGroups(list, servers)) SetupLoginIPAndPort(servers);
}

void CLaunchPatchWnd::describeServers(Class<CLaunchPatchWnd>& c) {
  using W = CLaunchPatchWnd;
  c.methods<&W::CheckIPConfigVersion, &W::CheckServerGroupIP, &W::LoadLocalLoginList,
            &W::GetIPConfigURL, &W::GetServerListURLFormat>();
}

}  // namespace kvrn
