/*
 * Asks the player for device permissions and brings the answer back to whoever asked. A request
 * goes from PermissionServiceMgr through the scene object PermissionProvider to its resolver,
 * which keeps the callback and calls the Java provider. The answer comes in as text at OnGranted
 * or OnDenied, is turned into a code by hear, and reaches the kept callback through
 * OnPermissionResult. The permission's code is the only link between a request and its answer. The
 * Java side is initialized when the scene object starts.
 */
#include "platform/permissions.h"

#include "core/script/lua_host_manager.h"
#include "engine/base/numbers.h"
#include "platform/android_utility.h"

namespace kvrn {

namespace {

using enum PermissionRequestCodeEnum;
static const Enumeration codes(
    "PermissionProvider.PermissionRequestCodeEnum",
    constants<Microphone, GetAccount, ReadPhoneState, CallPhone, Camera, AccessFineLocation,
              ReadExternalStorage, WriteExternalStorage, Notification, Photo, Unknown>);

const std::string kProvider = "com.halcyra.tools.PermissionProvider";

int32_t numberOf(PermissionRequestCodeEnum permission) { return static_cast<int32_t>(permission); }

// By name or number.
PermissionRequestCodeEnum ParseRequestCode(const std::string& text) {
  // Names are tried first, then plain integers, and what is neither becomes Unknown. An integer is
  // cast without checking that the enumeration has it, so such a code passes hear and is dropped
  // later, when no request is found for it.
  auto number = codes.number(text);
  return static_cast<PermissionRequestCodeEnum>(
      number ? *number : parseInteger(text).value_or(numberOf(Unknown)));
}

void hear(const char* answer, const std::string& text, bool result) {
  auto code = ParseRequestCode(text);
  // Stops before the resolver, so an answer that cannot be read leaves the pending requests as
  // they are.
  if (code == Unknown) return D::LogError(std::string(answer) + " Unknown " + text);
  PermissionProvider::mResolver->OnPermissionResult(code, result);
}

}  // namespace

// --- Asking ---

bool PermissionServiceMgr::HasPermission(PermissionRequestCodeEnum permission) {
  return Ref(PermissionProvider::Inst())->HasPermission(permission);
}

void PermissionServiceMgr::RequestPermission(PermissionRequestCodeEnum permission,
                                             const OnPermissionCallback& callback) {
  // Both ways of answering below use this wrapper, so the scripts are notified even when the
  // player did not have to be asked. The callback runs first, and its failure is thrown again only
  // after both notifications.
  OnPermissionCallback answered = [callback](bool success) {
    std::exception_ptr failure;  // the game's window for it has to close all the same
    try {
      callback(success);
    } catch (...) {
      failure = std::current_exception();
    }
    notify<&LuaNotifyHandler::CClientCardTableMgr_OnClosePermissionServiceWnd>();
    notify<&LuaNotifyHandler::PermissionRequestFinished>();
    if (failure) std::rethrow_exception(failure);
  };
  // A permission already held is answered within this call, so the callback can run before the
  // caller gets control back.
  if (HasPermission(permission))
    answered(true);
  else
    Ref(PermissionProvider::Inst())->RequestPermission(permission, answered);
}

// --- The device ---

void PermissionProviderAndroid::Initialize() {
  AndroidUtility::CallStatic(kProvider, "InitializePermissionProvider");
}

bool PermissionProviderAndroid::HasPermission(PermissionRequestCodeEnum permission) {
  return AndroidUtility::GetStatic<bool>(kProvider, "HasPermission", {numberOf(permission)});
}

void PermissionProviderAndroid::RequestPermission(PermissionRequestCodeEnum permission,
                                                  OnPermissionCallback callback,
                                                  const std::string& objectName) {
  std::string content = GetPermissionContent(permission);
  // Without a text to explain the request the device is not asked at all. The caller hears a
  // refusal at once, and nothing is left waiting in _permissionRequests.
  if (content.empty()) {
    D::LogErrorFormat("RequestPermission {0} content == null",
                      std::string(codes.name(numberOf(permission))));
    callback(false);
    return;
  }
  // Stored before Java is called, so that an answer finds its callback however soon it comes.
  _permissionRequests[permission] = std::move(callback);
  JavaClass java(kProvider);
  // The explanation goes ahead of the request it belongs to, under the same number.
  java.callStatic("SetupPermissionInfo", {numberOf(permission), content});
  java.callStatic("RequestPermission", {numberOf(permission), objectName});
}

// Why the game wants it, in the player's language.
std::string PermissionProviderAndroid::GetPermissionContent(PermissionRequestCodeEnum permission) {
  // Declared outside the guarded block, so it is still empty if the script fails, which
  // RequestPermission treats as having no text.
  std::string content;
  D::guarded([&] {
    content = notify<&LuaNotifyHandler::Android_FuncGetPermissionLanguage>(numberOf(permission));
  });
  return content;
}

void PermissionProviderAndroid::OnPermissionResult(PermissionRequestCodeEnum permission,
                                                   bool result) {
  // First it is forgotten: the callback may ask for the same permission again.
  auto request = _permissionRequests.extract(permission);
  // Nobody is waiting for this code, for instance when a second answer comes to the same request.
  if (!request) return;
  try {
    request.mapped()(result);
  } catch (...) {
    // A failure that the wrapper in PermissionServiceMgr throws again ends here as a log entry.
    // When the permission was already held, it reaches the caller instead.
    D::LogError("!!! OnPermissionResult e.Message: " + Failure::current().message());
  }
}

// --- The scene object between the two ---

PermissionProvider* PermissionProvider::Inst() {
  // The found component is kept, and the search is repeated only while there is none.
  if (!_instance) _instance = findComponent<PermissionProvider>();
  return _instance;
}

bool PermissionProvider::HasPermission(PermissionRequestCodeEnum requestCode) {
  return mResolver->HasPermission(requestCode);
}

void PermissionProvider::RequestPermission(PermissionRequestCodeEnum permission,
                                           const OnPermissionCallback& callback) {
  // The name of this scene object goes along with the request, because the answer is meant for its
  // OnGranted or OnDenied.
  mResolver->RequestPermission(permission, callback, name());
}

void PermissionProvider::OnGranted(const std::string& requestCode) {
  hear("OnGranted", requestCode, true);
}
void PermissionProvider::OnDenied(const std::string& requestCode) {
  hear("OnDenied", requestCode, false);
}

void PermissionProvider::onStarted() { mResolver->Initialize(); }

void PermissionServiceMgr::describe(Class<PermissionServiceMgr>& c) {
  c.name("PermissionServiceMgr");
  c.property<&PermissionServiceMgr::Instance>();
  c.method<&PermissionServiceMgr::HasPermission>();
  c.method<&PermissionServiceMgr::RequestPermission>().defaults({nullptr});
}

void PermissionProvider::describe(Class<PermissionProvider>& c) {
  c.name("PermissionProvider").base<Component>();
  c.property<&PermissionProvider::Inst>();
  c.methods<&PermissionProvider::HasPermission, &PermissionProvider::RequestPermission,
            &PermissionProvider::OnGranted, &PermissionProvider::OnDenied>();
}

}  // namespace kvrn
