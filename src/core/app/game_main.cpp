/*
 * Marks the client as running while its main component lives, and turns version texts and the
 * server time into plain numbers for the scripts.
 */
#include "core/app/game_main.h"

#include "core/app/app_client.h"
#include "core/client_version.h"
#include "engine/base/numbers.h"
#include "engine/scene/scene_object.h"
#include "launch/patch/patch_mgr.h"

namespace kvrn {

namespace {

// Text that doesn't parse as an integer gives -1.
int32_t versionNumber(std::string_view text) { return parseInteger<int32_t>(text).value_or(-1); }

// "245p17" as 245 and 17. Without a game version there is no patch version either.
std::pair<std::string, std::string> contentVersion() {
  std::string text = PatchMgr::Inst()->GameVersion();
  size_t mark = text.find('p');
  // "245p17" has its mark at 3. Without a mark, or with it in front as in "p17", both parts stay
  // empty, so even "245" alone yields no game version.
  if (mark == text.npos || mark == 0) return {};
  return {text.substr(0, mark), text.substr(mark + 1)};
}

}  // namespace

int32_t GameMain::GetAppEngineVersion() { return versionNumber(CClientVersion::VersionInfo()); }
int32_t GameMain::GetAppGameVersion() { return versionNumber(contentVersion().first); }
int32_t GameMain::GetAppPatchVersion() { return versionNumber(contentVersion().second); }

uint32_t GameMain::g_App_GetGlobalTime() {
  // Rounds to the nearest second: 1499 ms gives 1, 1500 ms gives 2.
  return static_cast<uint32_t>(static_cast<double>(CAppClient::ServerTime()) / 1000 + 0.5);
}

void GameMain::onCreated() {
  Inst = this;
  CAppClient::setRunning(true);
  object().surviveSceneChanges();
}

// Ends what onCreated began, so IsRunning turns false for the other threads too.
void GameMain::onDestroyed() { CAppClient::setRunning(false); }

void GameMain::describe(Class<GameMain>& c) {
  c.name("GameMain").base<Component>();
  c.field<&GameMain::Inst>();
  c.method<&GameMain::GetAppEngineVersion>();
  c.method<&GameMain::GetAppGameVersion>();
  c.method<&GameMain::GetAppPatchVersion>();
  // Wrapped because a property is read from an instance, while the function is static.
  c.property<[](GameMain&) { return GetAppEngineVersion(); }>("EngineVersion");
  c.property<[](GameMain&) { return GetAppGameVersion(); }>("GameVersion");
  c.property<[](GameMain&) { return GetAppPatchVersion(); }>("PatchVersion");
  c.method<&GameMain::g_App_GetGlobalTime>();
}

}  // namespace kvrn
