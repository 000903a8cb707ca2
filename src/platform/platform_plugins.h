// What the device's own dialogs tell, and what stands for other kinds of devices.
#pragma once

#include "core/singleton.h"
#include "engine/object/callback.h"

namespace kvrn {

using namespace engine;

class PlatformPluginsManager : public SingletonBehaviour<PlatformPluginsManager> {
 public:
  static void describe(Class<PlatformPluginsManager>& c);

  // There is no date picker on this kind of device.
  void PickDate(const std::string&, const Callback<void(const std::string&)>&) {}
  void OnRecieveDateTime(const std::string& args);  // from Java
  static int32_t GetElapsedTimeFromStartup() { return 0; }

  Callback<void(const std::string&)> m_DatePickerCallback;
};

struct PluginCommonInfo {
  static void describe(Class<PluginCommonInfo>& c);

  static inline const std::string WWW_PREFIX = "", WWW_LOCAL_PREFIX = "file://";
};

// Of the other kind of phone, on which nothing answers.
class PlatformIOSPlugins : public Component {
 public:
  static void describe(Class<PlatformIOSPlugins>& c);

  static PlatformIOSPlugins* Instance();
  static inline const std::string KEY_EVENT = "KEY_EVENT", KEY_EXTRA = "KEY_EXTRA";
};

struct IphoneUtility {
  static void describe(Class<IphoneUtility>& c);
};

}  // namespace kvrn
