// Tells in which country the player is: what a web service says of his address, else what the
// device says.
//
//   IPCountryServiceMgr::Instance().StartLoadIPInfo();
//   co_await IPCountryServiceMgr::Instance().WaitForFinishNew();
//   use(IPCountryServiceMgr::Instance().GetCountryCode());
//
// An answer is kept in the player's record, so that later runs ask nobody.
#pragma once

#include "engine/frame/promise.h"

namespace engine {
class Routine;
class WebRequest;
}  // namespace engine

namespace kvrn {

using namespace engine;

class IPCountryServiceMgr final : public Object {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<IPCountryServiceMgr>& c);
  IPCountryServiceMgr();

  static IPCountryServiceMgr& Instance() { return *instance(); }

  // --- The device ---
  void SetupNativeCountryCode();
  std::optional<std::string> SafeGetNativeCountryCode();
  std::optional<std::string> SafeGetNativeCountryCodeAndroid();
  std::optional<std::string> SafeGetNativeCountryCodeNonDevices();

  // --- The lookup ---
  void StartLoadIPInfo();
  // Resolved when it has ended, well or not. Begins it when nobody has.
  Ref<Promise> WaitForFinishNew();
  Routine LoadCountryCodeWithRetry();
  Routine LoadIPInfo();  // one attempt
  // Both "" when the game has no identifier or no key.
  void SetupPostDataAndSign(std::string& body, std::string& sign);
  void SetupSuccessGeoIP(WebRequest* request);
  void SetupUserCountryCode(const Dict& answer);
  void SaveCountryToLocalData();
  void WriteWebServiceEvent();
  bool IsLocalDataValid(std::string& country, std::string& region);
  bool IsLocalCountryCodeExist();
  std::string GetGeoIPURL();
  int64_t GetUnixSeconds();
  // The service's answer as it came, "" without one.
  void GetIPCountryAysnc(const Callback<void(const std::string& answer)>& callback);

  // --- What is known ---
  std::string GetCountryCode();  // the service's, else the device's
  std::string GetRegionCode();
  std::string GetNativeCountryCode();
  std::string GetCountryCodeWeb();  // the service's
  float GetGeoIPRequestTime();      // seconds

  static constexpr int32_t RETRY_TIME = 3;
  static constexpr float TIME_OUT = 10;  // for all attempts together
  static inline const std::string CountryCode_UNKNOWN = "UNKNOWN";
  static inline const std::string KEY_Code = "c", KEY_Result = "r", KEY_Country = "country",
                                  KEY_Subdivision = "subdivision";

  std::string m_UserCountryCode, m_UserRegionCode;
  float m_GeoIPRequestTime = 0;
  std::optional<int64_t> _webStopwatch;  // when the attempt began, until it is reported
  bool m_IsSuccess = false;              // of the last attempt
  bool m_IsAllFinish = false;
  std::string m_NativeCountryCode;

 private:
  static IPCountryServiceMgr* instance();

  bool isStarted_ = false;
};

}  // namespace kvrn
