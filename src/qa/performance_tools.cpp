/*
 * Measures times, puts out profiler texts and cleans up memory. The three classes don't depend on
 * each other. A timer starts in its constructor and reports in Dispose, while LogoutInfo checks
 * the global switch and then picks the log or a file.
 */
#include "qa/performance_tools.h"

#include "core/global_switch_manager.h"
#include "core/script/lua_host_manager.h"
#include "engine/base/files.h"
#include "engine/base/folders.h"
#include "engine/content/bundle.h"
#include "engine/frame/clock.h"
#include "engine/frame/routine.h"

namespace kvrn {

SSTimer::SSTimer(const std::string& tag) : _tag(tag), begun_(engine::clock().stopwatch()) {}

void SSTimer::Dispose() {
  const auto ticks = static_cast<double>(engine::clock().stopwatch() - begun_);
  // There are 10,000 ticks to a millisecond, so 25,000 ticks are logged as 2.500.
  log::info(formatText("'{0}' exec time: {1:0.000} (ms)", {_tag, ticks / 10'000}));
}

void ProfilerInfoLogger::LogoutInfo(const std::string& content, LogoutMethod method,
                                    const std::string& fileName) {
  if (!GlobalSwitchManager::TURN_ON_PROFILER_SWITCHER || content.empty()) return;
  if (method == LogoutMethod::eFile) DumpFile(content, fileName);
  if (method == LogoutMethod::eLog) D::Log(content);
}

void ProfilerInfoLogger::DumpFile(const std::string& content, const std::string& fileName) {
  makeFolder(folders.persistentData);
  replaceFile(ownPath(folders.persistentData + "/" + fileName), content);
}

UWAManager* UWAManager::Instance() {
  // A search that finds nothing is repeated at the next call, so callers must expect null until
  // the component exists.
  if (!_instance) _instance = findComponent<UWAManager>();
  return _instance;
}

void UWAManager::onCreated() { object().surviveSceneChanges(); }

static void collect() {
  if (LuaEnv* env = LuaHostManager::GetLuaEnv()) env->collect();
}

// The scripts come first, so that assets which only their dropped objects held count as unused in
// the step after.
void UWAManager::TryGC() {
  // The lambda is gone before the routine ends, so it must not capture anything.
  runRoutine([]() -> Routine {
    collect();
    co_await releaseUnusedAssets();
    // What a finaliser lets go of is free only after the next round.
    for (int i = 0; i < 6; ++i) collect();
  }());
}

void SSTimer::describe(Class<SSTimer>& c) {
  c.name("SSTimer").base<Object>();
  c.constructor<std::string>();
  c.method<&SSTimer::Dispose>();
}

using Method = ProfilerInfoLogger::LogoutMethod;
static const Enumeration methods("ProfilerInfoLogger.LogoutMethod",
                                 constants<Method::eLog, Method::eFile>);

void ProfilerInfoLogger::describe(Class<ProfilerInfoLogger>& c) {
  c.name("ProfilerInfoLogger").base<Object>();
  c.property<&ProfilerInfoLogger::Instance>();
  c.methods<&ProfilerInfoLogger::LogoutInfo, &ProfilerInfoLogger::DumpFile>();
}

void UWAManager::describe(Class<UWAManager>& c) {
  c.name("UWAManager").base<Component>();
  c.property<&UWAManager::Instance>();
  c.method<&UWAManager::TryGC>();
}

}  // namespace kvrn
