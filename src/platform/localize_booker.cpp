/*
 * Records as single bits which texts were shown, and posts the record as an event. `Initialize`
 * loads the bits stored for this version, `Set` marks texts in memory only, and `Save` must follow
 * for the marks to outlast the run. `UploadLocalize` sends the whole record and clears nothing.
 */
#include "platform/localize_booker.h"

#include "app/game_main.h"
#include "core/logger.h"
#include "engine/base/hash.h"
#include "engine/base/settings.h"
#include "engine/device/device.h"
#include "platform/event_post_manager.h"

namespace kvrn {

static std::string version() {
  return Device::applicationVersion + "p" + std::to_string(GameMain::GetAppPatchVersion());
}

void LocalizeBooker::Initialize(int32_t defaultMaxSize) {
  D::guarded([&] {
    // Off while loading, so if anything below throws, the other methods stay without effect.
    _initialized = false;
    _prefsKey = "LocalizeBooker_" + version();
    // Rounds up to whole bytes, 9 texts needing 2; widened first so that adding 7 can't overflow.
    size_t needed = (static_cast<int64_t>(defaultMaxSize) + 7) / 8;
    _cachedBytes = fromBase64(settings().getText(_prefsKey));
    if (_cachedBytes.size() > needed) {
      D::LogErrorFormat("!!! LocalizeBooker::Initialize invalid {0} {1}", defaultMaxSize,
                        _cachedBytes.size());
    } else {
      // A shorter or absent record is extended; the marks it has stay in place.
      _cachedBytes.resize(needed);
    }
    _initialized = true;
  });
}

void LocalizeBooker::Set(int32_t luaIndex) {
  if (!_initialized) return;
  int64_t index = int64_t{luaIndex} - 1, count = _cachedBytes.size() * 8;
  if (index < 0 || index >= count) {
    D::LogErrorFormat("LocalizeBooker::Set luaIndex: {0} length: {1}", luaIndex, count);
    return;
  }
  // Text 10 has index 9, which is bit 1 of byte 1.
  _cachedBytes[index / 8] |= 1 << index % 8;
}

void LocalizeBooker::Save() {
  if (_initialized) settings().set(_prefsKey, base64(_cachedBytes));
}

void LocalizeBooker::UploadLocalize() {
  if (!_initialized) return;
  EventPostManager::post("client_app_localize_usage",
                         {{"version", version()}, {"base64str", base64(_cachedBytes)}});
}

void LocalizeBooker::describe(Class<LocalizeBooker>& c) {
  c.name("LocalizeBooker");
  c.property<&LocalizeBooker::Instance>();
  c.methods<&LocalizeBooker::Initialize, &LocalizeBooker::Set, &LocalizeBooker::Save,
            &LocalizeBooker::UploadLocalize>();
}

}  // namespace kvrn
