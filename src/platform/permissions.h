// What the user allows the application: asked for when it is needed.
//
//   using enum PermissionRequestCodeEnum;
//   PermissionServiceMgr::Instance()->RequestPermission(Microphone, [](bool granted) { ... });
#pragma once

#include "core/singleton.h"
#include "engine/device/java.h"
#include "engine/object/callback.h"

namespace kvrn {

using namespace engine;

enum class PermissionRequestCodeEnum : int32_t {
  Microphone = 1,
  GetAccount,
  ReadPhoneState,
  CallPhone,
  Camera,
  AccessFineLocation,
  ReadExternalStorage,
  WriteExternalStorage,
  Notification,
  Photo,
  Unknown = 999,
};

using OnPermissionCallback = Callback<void(bool success)>;

class PermissionServiceMgr : public Object, public Singleton<PermissionServiceMgr> {
 public:
  static void describe(Class<PermissionServiceMgr>& c);

  bool HasPermission(PermissionRequestCodeEnum permission);
  // Answers at once when it is held, or when the scripts have no words to ask with; otherwise once
  // the user has. Of two requests for one permission, only the later is answered.
  void RequestPermission(PermissionRequestCodeEnum permission,
                         const OnPermissionCallback& callback);
};

// What asks the user.
class IPermissionResolver {
 public:
  virtual ~IPermissionResolver() = default;
  virtual void Initialize() = 0;
  virtual bool HasPermission(PermissionRequestCodeEnum permission) = 0;
  // The answer comes as a message to the scene object of that name.
  virtual void RequestPermission(PermissionRequestCodeEnum permission,
                                 OnPermissionCallback callback, const std::string& objectName) = 0;
  virtual void OnPermissionResult(PermissionRequestCodeEnum permission, bool result) = 0;
};

class PermissionProviderAndroid : public IPermissionResolver {
 public:
  void Initialize() override;
  bool HasPermission(PermissionRequestCodeEnum permission) override;
  void RequestPermission(PermissionRequestCodeEnum permission, OnPermissionCallback callback,
                         const std::string& objectName) override;
  void OnPermissionResult(PermissionRequestCodeEnum permission, bool result) override;

 private:
  static std::string GetPermissionContent(PermissionRequestCodeEnum permission);

  std::map<PermissionRequestCodeEnum, OnPermissionCallback> _permissionRequests;
};

// For runs without a device: everything is allowed.
class PermissionProviderEditor : public IPermissionResolver {
 public:
  void Initialize() override {}
  bool HasPermission(PermissionRequestCodeEnum) override { return true; }
  void RequestPermission(PermissionRequestCodeEnum, OnPermissionCallback,
                         const std::string&) override {}
  void OnPermissionResult(PermissionRequestCodeEnum, bool) override {}
};

// Hears the user's answers.
class PermissionProvider : public Component {
 public:
  static void describe(Class<PermissionProvider>& c);

  static PermissionProvider* Inst();  // none without one in the scenes
  static inline std::unique_ptr<IPermissionResolver> mResolver =
      std::make_unique<PermissionProviderAndroid>();

  bool HasPermission(PermissionRequestCodeEnum requestCode);
  void RequestPermission(PermissionRequestCodeEnum permission,
                         const OnPermissionCallback& callback);
  // From Java, with the number or the name of the permission.
  void OnGranted(const std::string& requestCode);
  void OnDenied(const std::string& requestCode);

  void onStarted() override;

 private:
  static inline Ref<PermissionProvider> _instance;
};

}  // namespace kvrn
