// The version of the content that is there, and that of the newest.
#include "core/client_version.h"
#include "core/helpers/extensions.h"
#include "core/logger.h"
#include "core/time/time_tracker.h"
#include "engine/base/files.h"
#include "engine/base/folders.h"
#include "engine/base/json.h"
#include "engine/base/text.h"
#include "engine/frame/routine.h"
#include "engine/web/web_request.h"
#include "launch/patch/patch_mgr.h"
#include "net/http/http_helper.h"
#include "platform/event_post_manager.h"

namespace kvrn {

namespace {

const std::string kDevelopmentBuild = CClientVersion::kDevelopmentBuild;

// "2001p7" as 2001 and 7.
std::optional<std::pair<int32_t, int32_t>> readVersion(const std::string& text) {
  // Splits at the first 'p'. Both halves have to be numbers, so "2001" alone gives nothing, and
  // LoadLocalVersion then stays with the application's own version.
  const size_t mark = text.find('p');
  if (mark == text.npos) return {};
  auto game = parseInteger(text.substr(0, mark)), patch = parseInteger(text.substr(mark + 1));
  if (!game || !patch) return {};
  return std::pair(*game, *patch);
}

// "" also for a file that can't be read, or isn't there.
std::string firstLine(const std::string& path) {
  try {
    auto lines = readLines(path);
    // An empty file has no lines, so this test has to come before lines[0].
    return lines.empty() ? "" : lines[0];
  } catch (const FileError&) {
    return "";
  }
}

}  // namespace

// --- The content that is there ---

int32_t PatchMgr::EngineVersion() {
  // Returns -1 both for a development build and for a version that is no number. As that is below
  // every real version, LoadLocalVersion then accepts any game version from -1 up out of the
  // version file.
  if (auto& fix = hotfix<&PatchMgr::EngineVersion>) return fix(this);
  const std::string version = CClientVersion::VersionInfo();
  if (version == kDevelopmentBuild) return -1;
  auto number = parseInteger(version);
  if (!number) D::LogError("The engine version is no number: " + version);
  return number.value_or(-1);
}

// Writes the local numbers as one text, such as "2001p7" for 2001 and 7, the form that readVersion
// takes apart. LoadLocalVersion has to have set them before.
std::string PatchMgr::GameVersion() {
  if (auto& fix = hotfix<&PatchMgr::GameVersion>) return fix(this);
  if (CClientVersion::VersionInfo() == kDevelopmentBuild) return kDevelopmentBuild;
  return std::to_string(m_LocalGameVersion) + "p" + std::to_string(m_LocalPatchVersion);
}

// Starts from the application's own version with patch 0, then lets the version file raise it. In
// application 2001, the line "2001p7" gives 2001p7, while "2000p9" is ignored and leaves 2001p0.
void PatchMgr::LoadLocalVersion() {
  if (auto& fix = hotfix<&PatchMgr::LoadLocalVersion>) return fix(this);
  trace("LoadLocalVersion begin");
  m_LocalEngineVersion = m_LocalGameVersion = EngineVersion();
  m_LocalPatchVersion = 0;
  D::LogFormat("Apk Local version:{0}:{1}p{2}", m_LocalEngineVersion, m_LocalGameVersion,
               m_LocalPatchVersion);
  const std::string line = firstLine(versionFile_);
  if (!line.empty()) D::LogFormat("{0} content:{1}", versionFile_, line);
  auto version = readVersion(line);
  // A lower game version in the file comes from a patch of an older application, which this one
  // has overtaken, so it must not count.
  if (version && version->first >= m_LocalGameVersion && version->second >= 0) {
    std::tie(m_LocalGameVersion, m_LocalPatchVersion) = *version;
  }
  D::LogFormat("Patched Local version:{0}:{1}p{2}", m_LocalEngineVersion, m_LocalGameVersion,
               m_LocalPatchVersion);
  trace("LoadLocalVersion end");
}

// Compares the game version first and the patch only when those are equal. For engine version
// 2001, 2001p0 isn't patched, but 2001p1 and 2002p0 are.
bool PatchMgr::isPatched() const {
  return std::pair(m_LocalGameVersion, m_LocalPatchVersion) > std::pair(m_LocalEngineVersion, 0);
}

// Files that an update has left as they were may be different ones in another application.
bool PatchMgr::completesThisApplication() const {
  // Compares the texts as they are, not as numbers. A missing or unreadable file gives "", which
  // doesn't match an application that has a version.
  return firstLine(applicationFile_) == CClientVersion::VersionInfo();
}

void PatchMgr::RemoveDir(const std::string& name) {
  if (auto& fix = hotfix<&PatchMgr::RemoveDir>) return fix(this, name);
  // The check has to come before the join, since the whole folder that results is deleted with
  // what is in it. Names that are turned down are ignored without a message.
  if (!isInnerName(name)) return;
  try {
    deleteFolder(folders.persistentData + "/" + name);
  } catch (const FileError&) {  // what remains does no harm
  }
}

// --- The newest content ---

std::string PatchMgr::GetRemoteVersionURL(bool backup) {
  if (auto& fix = hotfix<overload<std::string(bool)>(&PatchMgr::GetRemoteVersionURL)>) {
    return fix(this, backup);
  }
  // An address from the build configuration is used as it stands. Only the built-in ones are
  // patterns, in which the other overload replaces "{0}" by the platform.
  std::string url = GetBuildConfig(backup ? "backup_version_url" : "version_url");
  if (!url.empty()) return url;
  return GetRemoteVersionURL(backup ? BACKUP_REMOTE_VERSION_URL : REMOTE_VERSION_URL);
}

std::string PatchMgr::GetRemoteVersionURL(const std::string& format) {
  if (auto& fix =
          hotfix<overload<std::string(const std::string&)>(&PatchMgr::GetRemoteVersionURL)>) {
    return fix(this, format);
  }
  return replaceAll(format, "{0}", "android");
}

Routine PatchMgr::DownloadRemoteVersionCoroutine(EnumDownloadRemoteVersionReason reason) {
  if (auto& fix = hotfix<&PatchMgr::DownloadRemoteVersionCoroutine>) return fix(this, reason);
  return [](Ref<PatchMgr> self) -> Routine {
    trace("DownloadRemoteVersionCoroutine begin");
    // Reset first, so that a failed download can't leave an earlier answer behind. With game
    // version -1, NeedDownLoadResource is false for every local version from 0 up.
    self->m_RemoteMinEngineVersion = self->m_RemoteGameVersion = -1;
    const std::string url = self->GetRemoteVersionURL(false);
    D::LogFormat("remote version url:{0}", url);
    EventPostManager::post("client_app_downloadversion_start", {{"url", url}});

    // First the main server, then the other one.
    const int tries = self->HasVersionFailSkipFlag() ? 1 : 3;
    std::optional<std::string> content;
    for (bool backup : {false, true}) {
      if (content) break;
      const std::string address = backup ? self->GetRemoteVersionURL(true) : url;
      // Stamped once for each server, so its repeated tries ask for the same address. The events
      // carry the address without the stamp.
      const std::string stamped = Extensions::MakeTimestampURL(address);
      for (int i = 0; i < tries && !content; ++i) {
        auto request = WebRequest::getSecure(stamped, HTTPHelper::DOWNLOAD_FILE_TIMEOUT);
        co_await request;
        if (!request->networkError() && !request->httpError()) {
          // Skips the failure event below; the loop then ends because `content` is set. An empty
          // body also counts as an answer here and is rejected by ParseVersion.
          content = request->text();
          continue;
        }
        Dict body = self->GetEventPostData();
        body.set(backup ? "backup_url" : "url", address);
        body.set("error", request->errorText());
        body.set("responseCode", std::to_string(request->status()));
        EventPostManager::post("client_app_downloadversion_fail", body);
      }
    }
    // Sent once, after all tries on both servers, in addition to the event for each failed try.
    EventPostManager::post(content ? "client_app_downloadversion_downloadfinal_ok"
                                   : "client_app_downloadversion_downloadfinal_fail");

    const std::string text = content.value_or("");
    if (!text.empty()) D::LogFormat("remote version string:{0}", text);
    // Parsed into local variables first, because ParseVersion writes its outputs even when it
    // returns false. The members keep -1 unless the whole text is good.
    int32_t engine, game, patch;
    if (!self->ParseVersion(text, engine, game, patch)) {
      self->m_Error = true;
      co_return;
    }
    self->m_RemoteMinEngineVersion = engine;
    self->m_RemoteGameVersion = game;
    self->m_RemotePatchVersion = patch;
    D::LogFormat("Remote version:{0}:{1}p{2}", engine, game, patch);
    trace("DownloadRemoteVersionCoroutine end");
  }(this);
}

// Reads the three numbers from a JSON object. A missing or unreadable engine or game version
// becomes this application's own and a missing patch becomes 0, so an object without any of them
// describes the content of the application itself.
bool PatchMgr::ParseVersion(const std::string& text, int32_t& minEngineVersion,
                            int32_t& gameVersion, int32_t& patchVersion) {
  if (auto& fix = hotfix<&PatchMgr::ParseVersion>) {
    return fix(this, text, minEngineVersion, gameVersion, patchVersion);
  }
  std::optional<Texts> members;
  try {
    const Json json = parseJson(text);
    // Valid JSON such as a list or a number takes the same way out as broken text, with `members`
    // left empty.
    if (!json.is_object()) throw JsonError("a version is an object");
    members.emplace();
    for (auto& [name, value] : json.items()) members->emplace(name, jsonPlainText(value));
  } catch (const JsonError&) {  // an empty text, or an error page
  }
  auto number = [&](const std::string& key, int32_t otherwise) {
    return parseInteger(GetVersionInfo(members, key)).value_or(otherwise);
  };
  minEngineVersion = number(ENGINE_VERSION_KEY, EngineVersion());
  gameVersion = number(GAME_VERSION_KEY, EngineVersion());
  patchVersion = number(PATCH_VERSION_KEY, 0);
  // The outputs already hold the replacement values at this point, so only the result tells the
  // caller that there was no version to read.
  if (!members) return false;
  D::LogFormat("remote version info, EngineVersion:{0}, GameVersion:{1}, PatchVersion:{2}",
               minEngineVersion, gameVersion, patchVersion);
  // Also turns down a development build that had to use its own -1 for a missing number.
  return minEngineVersion >= 0 && gameVersion >= 0 && patchVersion >= 0;
}

std::string PatchMgr::GetVersionInfo(const std::optional<Texts>& members, const std::string& key) {
  if (auto& fix = hotfix<&PatchMgr::GetVersionInfo>) return fix(this, members, key);
  // No object and a missing key both give "", which ParseVersion then replaces by its default.
  if (!members) return "";
  auto found = members->find(key);
  return found == members->end() ? "" : found->second;
}

// The game version decides before the patch: with 2001p9 here, a remote 2002p0 is newer, while
// 2001p9 and 2001p8 are not. Older remote content is therefore never asked for.
bool PatchMgr::NeedDownLoadResource() {
  if (auto& fix = hotfix<&PatchMgr::NeedDownLoadResource>) return fix(this);
  return std::pair(m_RemoteGameVersion, m_RemotePatchVersion) >
         std::pair(m_LocalGameVersion, m_LocalPatchVersion);
}

std::string PatchMgr::GetRandomURLParam() {
  if (auto& fix = hotfix<&PatchMgr::GetRandomURLParam>) return fix(this);
  // Gives only the shape: '=' stays in its place and each of the eight letters is drawn anew, as
  // in "qkzb=mwer".
  std::string text = "aaaa=aaaa";
  for (char& letter : text) {
    if (letter != '=') letter = static_cast<char>('a' + m_Random.rangeInt(0, 26));
  }
  return text;
}

void PatchMgr::describeVersions(Class<PatchMgr>& c) {
  c.fields<&PatchMgr::m_LocalEngineVersion, &PatchMgr::m_LocalGameVersion,
           &PatchMgr::m_LocalPatchVersion, &PatchMgr::m_RemoteMinEngineVersion,
           &PatchMgr::m_RemoteGameVersion, &PatchMgr::m_RemotePatchVersion>();
  c.property<&PatchMgr::EngineVersion>();
  c.property<&PatchMgr::GameVersion>();
  c.methods<&PatchMgr::LoadLocalVersion, &PatchMgr::RemoveDir>();
  // The two overloads share one name, so the signature has to say which of them is meant.
  c.method<overload<std::string(bool)>(&PatchMgr::GetRemoteVersionURL)>();
  c.method<overload<std::string(const std::string&)>(&PatchMgr::GetRemoteVersionURL)>();
  c.methods<&PatchMgr::DownloadRemoteVersionCoroutine, &PatchMgr::ParseVersion,
            &PatchMgr::GetVersionInfo, &PatchMgr::NeedDownLoadResource,
            &PatchMgr::GetRandomURLParam>();
}

}  // namespace kvrn
