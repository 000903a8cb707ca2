/*
 * Brings the required versions of the packages in line with the application and with content
 * patches. Both ways run alike: read a JSON map of names to versions, check that the stored code
 * versions don't go backwards, clear everything if they do, then merge the map through
 * _UpdateLocalDLCVer and save. For a patch, ParseDLCVersionFromChecksumAsset has to come first,
 * because it stores the number and text that UpdateLocalDLCVerByPatch uses. The merge changes what
 * is required and not what is installed; CheckValid sees the difference. The forced changes at the
 * end edit single entries.
 */
#include "core/client_version.h"
#include "dlc/dlc_core.h"
#include "engine/object/described_json.h"

namespace kvrn {

namespace {

using Guard = std::lock_guard<std::recursive_mutex>;
using RequiredVersions = std::map<std::string, int32_t>;

// None for a JSON null.
std::optional<RequiredVersions> readVersions(const std::string& text) {
  // A JSON null gives an empty optional, but text that can't be parsed throws, so callers need a
  // guard or a catch.
  return fromJson<std::optional<RequiredVersions>>(parseJson(text));
}

}  // namespace

// --- A new application ---

void DLCCore::UpdateLocalDLCVerByApp() {
  Guard lock(DLCVerInfoLockObj);
  D::guarded([] {
    if (!dlcSwitch()) return;
    const std::string codeVersion = App_CodeVersionInfo();
    D::Log("dlc===UpdateLocalDLCVerByApp begin=== App_CodeVersionInfo:" + codeVersion);
    const auto version = parseInteger(codeVersion);
    if (!version) {
      return D::LogError(
          "dlc===CClientVersion.g_CodeVersionInfo parse error. App_CodeVersionInfo：" +
          codeVersion);
    }
    // appCodeVersion is stored only by _UpdateLocalDLCVer. If the version file below can't be
    // read, the old number stays and the next call counts as new again.
    const bool isNew = !state() || state()->appCodeVersion != *version;
    if (isNew) {
      D::Log("dlc===UpdateLocalDLCVerByApp AppCodeVersion Change.");
      if (!CheckChannel(CClientVersion::g_ChannelInfo)) {
        clearAll();
        D::LogWarning("dlc===UpdateLocalDLCVerByApp 1 ClearAllDLC");
      }
      // After a clearing for the channel there is no state left to compare, and this check passes.
      if (!CheckLocalDLCVerByApp(*version)) {
        clearAll();
        D::LogWarning("dlc===UpdateLocalDLCVerByApp 2 ClearAllDLC");
      }
    }
    // Builds for development have one version, whatever their content.
    if (isNew || CClientVersion::g_VersionInfo == CClientVersion::kDevelopmentBuild) {
      const std::string text =
          _LoadPersistOrStreamingAssetsFile(BaseStreamingAssetsPath() + "/" + dlcVerFileName);
      if (text.empty()) {
        D::LogError("dlc===UpdateLocalDLCVerByApp=== dlc_ver error");
      } else if (auto versions = readVersions(text)) {
        // The 0 stands for no patch. It replaces the stored packageCodeVersion, and the checks
        // compare that number only while it is above 0.
        _UpdateLocalDLCVer(*versions, *version, 0);
        D::Log("dlc===UpdateLocalDLCVerByApp ok=== " + text);
      } else {
        D::LogError("dlc===UpdateLocalDLCVerByApp=== dlcVerData is null: " + text);
      }
    }
    D::Log("dlc===UpdateLocalDLCVerByApp end.");
  });
}

bool DLCCore::CheckChannel(const std::string& newChannel) {
  Guard lock(DLCVerInfoLockObj);
  const auto& info = state();
  // A state without a channel fits every channel, so only two known and different names lead to a
  // clearing.
  if (!info || info->channelInfo.empty() || info->channelInfo == newChannel) return true;
  D::LogWarning("dlc===本地channel和新安装App的channel不一致");
  return false;
}

// Refuses an application older than what the state was made with. With app 10 and package 12
// stored, a new version 11 fails and 12 passes; with package 0, only the 10 counts and 11 passes.
bool DLCCore::CheckLocalDLCVerByApp(int32_t newCodeVersion) {
  Guard lock(DLCVerInfoLockObj);
  const auto& info = state();
  if (!info) return true;
  const int32_t app = info->appCodeVersion, package = info->packageCodeVersion;
  // A patch belongs to the application's version or a later one, so a smaller package number means
  // that the state contradicts itself.
  if (package > 0 && package < app) {
    D::LogErrorFormat(
        "dlc===CheckLocalDLCVerByApp error：appCodeVersion can't > packageCodeVersion. {0} > {1}",
        app, package);
    return false;
  }
  if (package > 0 && (newCodeVersion < app || newCodeVersion < package)) {
    D::LogErrorFormat(
        "dlc===CheckLocalDLCVerByApp error：newCodeVersion must be bigger. {0} < {1} or {2}",
        newCodeVersion, app, package);
    return false;
  }
  if (newCodeVersion < app) {
    D::LogErrorFormat(
        "dlc===CheckLocalDLCVerByApp error：newCodeVersion must be bigger than oldCodeVersion. {0} "
        "< {1}",
        newCodeVersion, app);
    return false;
  }
  return true;
}

// --- A patch of the content ---

void DLCCore::ParseDLCVersionFromChecksumAsset(const std::string& cdnPackageCodeVersion,
                                               const std::string& cdnPackageDlcVersionStr) {
  D::LogFormat("dlc===try ParseDLCVersionFromChecksumAsset：{0}  {1} {2}", newPackageCodeVersion,
               cdnPackageCodeVersion, cdnPackageDlcVersionStr);
  const auto package = parseInteger(cdnPackageCodeVersion),
             app = parseInteger(App_CodeVersionInfo());
  if (!package || !app) {
    return D::LogError("dlc===远端checksum里的codeVersion 或 本地App的codeVersion 解析失败：" +
                       cdnPackageCodeVersion + " " + App_CodeVersionInfo());
  }
  // Keeps the highest offer, and only if it is newer than the application. With app 10 and 12
  // already kept, 11 and 12 are ignored and 13 replaces both number and text.
  if (newPackageCodeVersion >= *package || *app >= *package) return;
  newPackageCodeVersion = *package;
  newPackageDlcVersionStr = cdnPackageDlcVersionStr;
  D::LogFormat("dlc===ParseDLCVersionFromChecksumAsset ok {0} {1}", newPackageCodeVersion,
               newPackageDlcVersionStr);
}

void DLCCore::UpdateLocalDLCVerByPatch() {
  setResSvnVersion(std::to_string(newPackageCodeVersion));
  // Without a patch that is 0, and the application's own version counts, as after the next start.
  m_ResSvnVersion.reset();
  if (!dlcSwitch()) return;
  D::LogFormat("dlc===UpdateLocalDLCVerByPatch begin.  {0}  {1}", true, newPackageCodeVersion);
  const auto app = parseInteger(App_CodeVersionInfo());
  if (!app) {
    return D::LogError("dlc===CClientVersion.g_CodeVersionInfo parse error : " +
                       App_CodeVersionInfo());
  }
  D::guarded([&] {
    // Parsed before the check below, so a null or unreadable text leaves the method before
    // anything is cleared.
    const auto versions = readVersions(newPackageDlcVersionStr);
    if (!versions) {
      return D::LogError("dlc===UpdateLocalDLCVerByPatch===checksum文件里的packageDLCInfo为空");
    }
    if (!CheckLocalDLCVerByPatch(*app, newPackageCodeVersion)) {
      clearAll();
      D::LogWarning("dlc===UpdateLocalDLCVerByPatch 1 ClearAllDLC");
    }
    _UpdateLocalDLCVer(*versions, *app, newPackageCodeVersion);
  });
}

// The parameter newPackageCodeVersion hides the stored value of the same name, so what counts here
// is what the caller passes.
bool DLCCore::CheckLocalDLCVerByPatch(int32_t curAppCodeVersion, int32_t newPackageCodeVersion) {
  constexpr std::string_view kOrder =
      "dlc===CheckLocalDLCVerByPatch error：curAppCodeVersion can't > packageCodeVersion. {0} > "
      "{1}";
  if (newPackageCodeVersion < curAppCodeVersion) {
    D::LogErrorFormat(kOrder, newPackageCodeVersion, curAppCodeVersion);
    return false;
  }
  Guard lock(DLCVerInfoLockObj);
  const auto& info = state();
  if (!info) return true;
  const int32_t app = info->appCodeVersion, package = info->packageCodeVersion;
  if (package > 0 && package < app) {
    D::LogErrorFormat(kOrder, package, app);
    return false;
  }
  // With app 10 and package 12 stored, application 9 fails here, and application 10 with patch 11
  // fails at the last check. Equal numbers pass, so the same patch can be merged again.
  if (curAppCodeVersion < app) {
    D::LogErrorFormat("dlc===CheckLocalDLCVerByPatch error {0}：{1} < {2}", package > 0 ? 1 : 2,
                      curAppCodeVersion, app);
    return false;
  }
  if (package > 0 && newPackageCodeVersion < package) {
    D::LogErrorFormat("dlc===CheckLocalDLCVerByPatch error：newPackageCodeVersion {0} < {1}",
                      newPackageCodeVersion, package);
    return false;
  }
  return true;
}

// The patch's text is asked before the installed file, and the first that names the package wins.
// If the patch has hats 7 and the file has hats 5 and pve 3, hats needs 7 and pve 3; a name in
// neither gives 0. The local state isn't consulted.
int32_t DLCCore::neededVersion(const std::string& dlcName) {
  const std::string installed =
      _LoadPersistOrStreamingAssetsFile(BaseStreamingAssetsPath() + "/" + dlcVerFileName);
  for (const std::string& text : {newPackageDlcVersionStr, installed}) {
    if (text.empty()) continue;
    try {
      const auto versions = readVersions(text);
      if (versions && versions->contains(dlcName)) return versions->at(dlcName);
    } catch (const JsonError&) {  // whoever merges it tells
    }
  }
  return 0;
}

// --- Changes of the state ---

void DLCCore::_UpdateLocalDLCVer(const RequiredVersions& dlcVerData, int32_t newAppCodeVersion,
                                 int32_t newPackageCodeVersion) {
  Guard lock(DLCVerInfoLockObj);
  D::LogFormat(
      "dlc===_UpdateLocalDLCVer=== newAppCodeVersion:{0}  newPackageCodeVersion:{1}  "
      "dlcVerData.Count:{2} ",
      newAppCodeVersion, newPackageCodeVersion, dlcVerData.size());
  if (state() && state()->lacksMap) {
    D::LogError("dlc===_UpdateLocalDLCVer=== localDLCVer.dlcMap is null");
    clearAll();
  }
  // The state is made here so that entryFor finds one. Otherwise entryFor would call clearAll and
  // delete content and unfinished downloads.
  if (!state()) mLocalDLCVer = make<DLCVerInfo>();

  for (auto& [name, version] : dlcVerData) {
    if (!isPackageName(name)) continue;
    // Has to be read before entryFor, which adds the name and would make every package look known.
    const bool isKnown = mLocalDLCVer->dlcMap.contains(name);
    if (isKnown && !entryOf(name)) {
      D::LogError("dlc===_UpdateLocalDLCVer===不应该出现这种情况 " + name);
    }
    DLCVerItem& entry = entryFor(name);
    if (isKnown && entry.require_v != version) {
      D::LogFormat("dlc===hit {0} 匹配版本更新: {1} => {2}", name, entry.require_v, version);
    }
    // Only the requirement changes. An entry with v 5 becomes TooOld when 7 arrives; if 4 arrives,
    // _GetRequireDLCVer reports -1 and CheckValid clears the package. Packages that the data
    // doesn't name keep their entries.
    entry.require_v = version;
  }
  mLocalDLCVer->appCodeVersion = newAppCodeVersion;
  mLocalDLCVer->packageCodeVersion = newPackageCodeVersion;
  mLocalDLCVer->channelInfo = CClientVersion::g_ChannelInfo;
  SaveLocalDLCVer("");
}

void DLCCore::ForceChange_resSvnVersion(const std::string& outResSvnVersion) {
  setResSvnVersion(outResSvnVersion);
  D::Log("dlc=========ForceChange_resSvnVersion hit:  " + outResSvnVersion);
}

void DLCCore::ForceChangeBigger_required_v(const std::string& dlcName, int32_t required_v) {
  Guard lock(DLCVerInfoLockObj);
  D::LogFormat("dlc=========ForceChangeBigger_required_v localDLCVer is null: {0}", !state());
  DLCVerItem* entry = entryOf(dlcName);
  // Only raises an existing entry: with require_v 7, a call with 6 or 7 does nothing and 8 is
  // stored and saved. An unknown package gets no entry, unlike in forceChange.
  if (!entry || entry->require_v >= required_v) return;
  entry->require_v = required_v;
  D::LogFormat("dlc=========ForceChangeBigger_required_v hit:  {0}:{1}", dlcName, required_v);
  SaveLocalDLCVer("");
}

// The member pointer picks which number of the entry is set, so the three methods below share one
// path. The value is stored as given, larger or smaller, and an entry is made if there is none.
void DLCCore::forceChange(const std::string& dlcName, int32_t DLCVerItem::*field, int32_t value,
                          const char* operation) {
  // Checked first because entryFor would add any name to the map, and the save would then put it
  // into the state file.
  if (!isPackageName(dlcName)) return;
  Guard lock(DLCVerInfoLockObj);
  entryFor(dlcName).*field = value;
  SaveLocalDLCVer("");
  D::LogFormat("dlc========={0} ok:  {1}:{2}", operation, dlcName, value);
}

void DLCCore::ForceChange_required_v(const std::string& dlcName, int32_t required_v) {
  forceChange(dlcName, &DLCVerItem::require_v, required_v, "ForceChange_required_v");
}

void DLCCore::ForceChange_v(const std::string& dlcName, int32_t v) {
  forceChange(dlcName, &DLCVerItem::v, v, "ForceChange_v");
}

void DLCCore::ForceChange_min_svn_ver(const std::string& dlcName, int32_t min_svn_ver) {
  forceChange(dlcName, &DLCVerItem::min_svn_ver, min_svn_ver, "ForceChange_min_svn_ver");
}

void DLCCore::describeVersions(Class<DLCCore>& c) {
  c.methods<&DLCCore::UpdateLocalDLCVerByApp, &DLCCore::CheckChannel,
            &DLCCore::CheckLocalDLCVerByApp, &DLCCore::ParseDLCVersionFromChecksumAsset,
            &DLCCore::UpdateLocalDLCVerByPatch, &DLCCore::CheckLocalDLCVerByPatch,
            &DLCCore::_UpdateLocalDLCVer, &DLCCore::ForceChange_resSvnVersion,
            &DLCCore::ForceChangeBigger_required_v, &DLCCore::ForceChange_required_v,
            &DLCCore::ForceChange_v, &DLCCore::ForceChange_min_svn_ver>();
}

}  // namespace kvrn
