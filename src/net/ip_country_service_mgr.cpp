/*
 * Finds out the player's country and region, from the device and from a signed request to a web
 * service. StartLoadIPInfo runs lookUp, which takes a saved country if there is one and otherwise
 * repeats attempt until one succeeds or RETRY_TIME is reached. An answer passes through
 * SetupSuccessGeoIP and SetupUserCountryCode, is saved, and is told in an event. m_IsAllFinish
 * ends the waiting of WaitForFinishNew, whether a country was found or not. Members other than
 * describe first look for a hotfix that takes their place, so the routines call them through the
 * object and don't repeat their work.
 */
#include "net/ip_country_service_mgr.h"

#include "core/helpers/utilities.h"
#include "core/local_data.h"
#include "core/logger.h"
#include "core/service_keys.h"
#include "core/singleton.h"
#include "core/time/coroutine_starter.h"
#include "engine/frame/clock.h"
#include "engine/frame/routine.h"
#include "engine/object/described_json.h"
#include "engine/web/web_request.h"
#include "launch/patch/patch_mgr.h"
#include "platform/android_utility.h"
#include "platform/aurex_sdk_controller.h"
#include "platform/event_post_manager.h"

namespace kvrn {

namespace {

// Runs on the game's CoroutineStarter when there is one, and without an owner before that.
void start(const Routine& routine) {
  if (CoroutineStarter* runner = CoroutineStarter::Instance())
    startRoutine(*runner, routine);
  else
    runRoutine(routine);
}

// None without address, identifier or key.
Ref<WebRequest> signedRequest(IPCountryServiceMgr* self) {
  // Both stay empty when SetupPostDataAndSign gives up, and the empty signature then stops the
  // request.
  std::string body, sign;
  self->SetupPostDataAndSign(body, sign);
  const std::string address = self->GetGeoIPURL();
  if (address.empty() || sign.empty()) return nullptr;
  const auto request = make<WebRequest>("POST", address);
  request->setHeader("Content-Type", "application/json");
  request->setHeader("Lumsdk-Sign", sign);
  // Has to be the very text that was signed: another order or spacing would no longer match the
  // signature.
  request->setBody(body);
  request->send();
  return request;
}

}  // namespace

IPCountryServiceMgr::IPCountryServiceMgr() {
  if (auto& fix = constructorHotfix<IPCountryServiceMgr>) fix(this);
}

IPCountryServiceMgr* IPCountryServiceMgr::instance() {
  if (auto& fix = hotfix<&IPCountryServiceMgr::instance>) return fix();
  return Singleton<IPCountryServiceMgr>::Instance();
}

// --- The device ---

void IPCountryServiceMgr::SetupNativeCountryCode() {
  if (auto& fix = hotfix<&IPCountryServiceMgr::SetupNativeCountryCode>) return fix(this);
  // No code and an empty code end alike, as CountryCode_UNKNOWN.
  const std::string code = SafeGetNativeCountryCode().value_or("");
  m_NativeCountryCode = code.empty() ? CountryCode_UNKNOWN : code;
}

std::optional<std::string> IPCountryServiceMgr::SafeGetNativeCountryCode() {
  if (auto& fix = hotfix<&IPCountryServiceMgr::SafeGetNativeCountryCode>) return fix(this);
  std::optional<std::string> code;
  // The code is assigned only when the call comes back, so a failure leaves none.
  guarded({}, [&] { code = SafeGetNativeCountryCodeAndroid(); });
  return code;
}

std::optional<std::string> IPCountryServiceMgr::SafeGetNativeCountryCodeAndroid() {
  if (auto& fix = hotfix<&IPCountryServiceMgr::SafeGetNativeCountryCodeAndroid>) return fix(this);
  std::optional<std::string> code;
  guarded({}, [&] { code = PlatformAndroidPlugins::Instance()->GetNativeCountryCode(); });
  return code;
}

// Of the user's surroundings, such as "de_DE.UTF-8".
std::optional<std::string> IPCountryServiceMgr::SafeGetNativeCountryCodeNonDevices() {
  if (auto& fix = hotfix<&IPCountryServiceMgr::SafeGetNativeCountryCodeNonDevices>) {
    return fix(this);
  }
  const char* language = std::getenv("LANG");
  const std::string culture = language ? language : "";
  // In "de_DE.UTF-8" the underscore is at 2, country becomes 3, and the result is "DE". Without an
  // underscore, npos + 1 wraps around to 0, so "C" gives none. "de_D" has 4 characters where 5 are
  // needed and gives none as well.
  const size_t country = culture.find('_') + 1;
  if (country == 0 || culture.size() < country + 2) return {};
  return culture.substr(country, 2);
}

// --- The lookup ---

void IPCountryServiceMgr::StartLoadIPInfo() {
  if (auto& fix = hotfix<&IPCountryServiceMgr::StartLoadIPInfo>) return fix(this);
  // Set before the routine starts, so that WaitForFinishNew doesn't start a second lookup.
  isStarted_ = true;
  start(LoadCountryCodeWithRetry());
}

// The Ref keeps the object alive while the routine is suspended, which a bare `this` would not.
static Routine lookUp(Ref<IPCountryServiceMgr> self) {
  // The start of the game waits for the end of this, whatever happens.
  try {
    std::string country, region;
    // A saved country settles it without a request, and without an event.
    if (self->IsLocalDataValid(country, region)) {
      self->m_UserCountryCode = country;
      self->m_UserRegionCode = region;
      D::LogFormat("!!! LoadCountryCodeWithRetry load Saved CountryCode: {0} RegionCode: {1}",
                   country, region);
      // This way out doesn't pass the last line of the routine, so the end has to be told here
      // too.
      self->m_IsAllFinish = true;
      co_return;
    }

    int32_t attempts = 0;
    self->m_IsSuccess = false;
    // LoadIPInfo answers through m_IsSuccess, which is cleared first so that an earlier result
    // doesn't skip the loop.
    while (!self->m_IsSuccess && attempts < IPCountryServiceMgr::RETRY_TIME) {
      ++attempts;
      co_await self->LoadIPInfo();
    }
    D::LogFormat(
        "!!! LoadCountryCodeWithRetry CountryCode: {0} RegionCode: {1}, requestTime = {2}, "
        "tryTime: {3}",
        self->m_UserCountryCode, self->m_UserRegionCode, self->m_GeoIPRequestTime, attempts);
  } catch (...) {
    // Caught here so that the line below is reached after a failure as well.
    D::LogException(Failure::current());
  }
  self->m_IsAllFinish = true;
}

Routine IPCountryServiceMgr::LoadCountryCodeWithRetry() {
  if (auto& fix = hotfix<&IPCountryServiceMgr::LoadCountryCodeWithRetry>) return fix(this);
  return lookUp(this);
}

// One request from start to end. Without an address or a signature it ends at once: m_IsSuccess
// stays false, and nothing is saved or told.
static Routine attempt(Ref<IPCountryServiceMgr> self) {
  self->_webStopwatch = engine::clock().stopwatch();
  self->m_IsSuccess = false;
  const Ref<WebRequest> request = signedRequest(self);
  if (!request) co_return;

  bool timedOut = false;
  // Watched frame by frame instead of awaited, so that it can be given up.
  while (!request->isDone() && !timedOut) {
    // The time adds up over the attempts and isn't set back here: TIME_OUT limits the waiting of
    // all of them together.
    self->m_GeoIPRequestTime += engine::clock().unscaledFrameTime();
    timedOut = self->m_GeoIPRequestTime > IPCountryServiceMgr::TIME_OUT;
    // After the time limit no further frame is waited for; the loop ends on the flag.
    if (!timedOut) co_await nextFrame();
  }
  if (timedOut) {
    self->m_UserCountryCode.clear();
    self->m_UserRegionCode.clear();
  } else {
    D::guarded([&] { self->SetupSuccessGeoIP(request); });
    // A country is what counts. An answer with a country and no region is a success.
    self->m_IsSuccess = !self->m_UserCountryCode.empty();
  }
  // Both calls are made after a failure too and check for themselves: saving needs a country, the
  // event needs m_IsSuccess.
  self->SaveCountryToLocalData();
  self->WriteWebServiceEvent();
}

Routine IPCountryServiceMgr::LoadIPInfo() {
  if (auto& fix = hotfix<&IPCountryServiceMgr::LoadIPInfo>) return fix(this);
  return attempt(this);
}

// Leaves body and sign untouched when the identifier is no whole number or the key is empty. An
// identifier "12" goes into the body as the number 12, not as text, and the signature is made from
// the finished text.
void IPCountryServiceMgr::SetupPostDataAndSign(std::string& body, std::string& sign) {
  if (auto& fix = hotfix<&IPCountryServiceMgr::SetupPostDataAndSign>) return fix(this, body, sign);
  std::string gameId, gameKey;
  AUREXSDKController::GetGameIdKey(gameId, gameKey);
  const std::optional<int32_t> number = parseInteger(gameId);
  if (!number || gameKey.empty()) return;
  body = jsonText(Json{{"gameID", *number}});
  sign = Utilities::GetHMAC_SHA256(gameKey, body);
}

void IPCountryServiceMgr::SetupSuccessGeoIP(WebRequest* request) {
  if (auto& fix = hotfix<&IPCountryServiceMgr::SetupSuccessGeoIP>) return fix(this, request);
  // No request, an error or a status other than 200 leaves the codes as they are.
  if (!request || !request->errorText().empty() || request->status() != 200) return;
  const Json answer = parseJson(request->text());
  // Only a KEY_Code of 0 is taken for a good answer; with another the codes stay unchanged.
  if (jsonGet<int64_t>(answer, KEY_Code) == 0) SetupUserCountryCode(fromJson<Dict>(answer));
}

void IPCountryServiceMgr::SetupUserCountryCode(const Dict& answer) {
  if (auto& fix = hotfix<&IPCountryServiceMgr::SetupUserCountryCode>) return fix(this, answer);
  const Value& result = answer.get(KEY_Result);
  // A good answer without a result clears both codes, so that the attempt counts as failed.
  if (result.kind() != ValueKind::Dict) {
    m_UserCountryCode.clear();
    m_UserRegionCode.clear();
    return;
  }
  D::guarded([&] {
    auto member = [&](const std::string& key) {
      const Value* value = result.dict().find(key);
      // Thrown so that a missing key isn't mistaken for an empty text.
      if (!value) throw std::runtime_error("the answer lacks " + key);
      return value->text();
    };
    // The country is set before the region is looked up: an answer without KEY_Subdivision throws
    // only after the country is in place.
    m_UserCountryCode = member(KEY_Country);
    m_UserRegionCode = member(KEY_Subdivision);
  });
}

void IPCountryServiceMgr::SaveCountryToLocalData() {
  if (auto& fix = hotfix<&IPCountryServiceMgr::SaveCountryToLocalData>) return fix(this);
  const Ref<LocalData> data = PatchMgr::Inst()->GetLocalData();
  // Without a country nothing is written, so a failed lookup doesn't wipe out what was saved
  // earlier.
  if (!data || m_UserCountryCode.empty()) return;
  data->set(&LocalData::m_NewCountryCode, m_UserCountryCode);
  data->set(&LocalData::m_RegionCode, m_UserRegionCode);
}

void IPCountryServiceMgr::WriteWebServiceEvent() {
  if (auto& fix = hotfix<&IPCountryServiceMgr::WriteWebServiceEvent>) return fix(this);
  // The stopwatch is set by attempt and reset below, so that one attempt gives one event at most.
  if (!m_IsSuccess || !_webStopwatch) return;
  // 10,000 units of the stopwatch are a millisecond: a difference of 25,000,000 becomes
  // "2500.000".
  const double milliseconds =
      static_cast<double>(engine::clock().stopwatch() - *_webStopwatch) * 1e-4;
  _webStopwatch.reset();
  EventPostManager::post("client_app_tc_countrycode_result",
                         {{"elapsetime", formatText("{0:0.000}", {milliseconds})},
                          {"countrycode", m_UserCountryCode},
                          {"regioncode", m_UserRegionCode},
                          {"nativecode", m_NativeCountryCode}});
}

// Both results are written in any case, empty without local data. Only the country decides; the
// region may be empty beside a true answer.
bool IPCountryServiceMgr::IsLocalDataValid(std::string& country, std::string& region) {
  if (auto& fix = hotfix<&IPCountryServiceMgr::IsLocalDataValid>) return fix(this, country, region);
  const Ref<LocalData> data = PatchMgr::Inst()->GetLocalData();
  country = data ? data->m_NewCountryCode : "";
  region = data ? data->m_RegionCode : "";
  return !country.empty();
}

// The same test as at the start of the lookup, so true means that StartLoadIPInfo would send no
// request.
bool IPCountryServiceMgr::IsLocalCountryCodeExist() {
  if (auto& fix = hotfix<&IPCountryServiceMgr::IsLocalCountryCodeExist>) return fix(this);
  std::string country, region;
  return IsLocalDataValid(country, region);
}

// An empty address makes signedRequest answer none.
std::string IPCountryServiceMgr::GetGeoIPURL() {
  if (auto& fix = hotfix<&IPCountryServiceMgr::GetGeoIPURL>) return fix(this);
  return serviceKey("IPCountryServiceMgr.GEO_DETAIL_URL");
}

int64_t IPCountryServiceMgr::GetUnixSeconds() {
  // The cast cuts off fractions of a second.
  if (auto& fix = hotfix<&IPCountryServiceMgr::GetUnixSeconds>) return fix(this);
  return static_cast<int64_t>(Utilities::GetClientUTCTimeSecond());
}

static Routine waitForFinish(Ref<IPCountryServiceMgr> self, Ref<Promise> promise) {
  while (!self->m_IsAllFinish) co_await nextFrame();
  // Resolved at once when the lookup had already ended before the call; otherwise in the frame
  // that sees the end.
  promise->Resolve();
}

Ref<Promise> IPCountryServiceMgr::WaitForFinishNew() {
  if (auto& fix = hotfix<&IPCountryServiceMgr::WaitForFinishNew>) return fix(this);
  // Whoever waits first also starts the lookup; without this the promise could stay open forever.
  if (!isStarted_) StartLoadIPInfo();
  const auto promise = make<Promise>();
  start(waitForFinish(this, promise));
  return promise;
}

// Hands on the raw answer and touches neither the codes nor the saved data. The callback is taken
// by value, since the caller's reference may be gone when the answer comes.
static Routine ask(Ref<IPCountryServiceMgr> self, Callback<void(const std::string&)> callback) {
  const Ref<WebRequest> request = signedRequest(self);
  if (request) co_await request;
  if (request && request->succeeded()) {
    callback(request->text());
  } else {
    D::LogError("!!! GetIPCountryAysncInternal error: " +
                (request ? request->errorText() : "the service is not set up"));
    // The callback is called after a failure too, with an empty text, so that its caller isn't
    // left waiting.
    callback("");
  }
}

void IPCountryServiceMgr::GetIPCountryAysnc(const Callback<void(const std::string&)>& callback) {
  if (auto& fix = hotfix<&IPCountryServiceMgr::GetIPCountryAysnc>) return fix(this, callback);
  start(ask(this, callback));
}

// --- What is known ---

std::string IPCountryServiceMgr::GetCountryCode() {
  if (auto& fix = hotfix<&IPCountryServiceMgr::GetCountryCode>) return fix(this);
  // The service's answer goes before the device's setting. Until the lookup has found a country,
  // this is the native code, so the result can change during the start.
  return m_UserCountryCode.empty() ? m_NativeCountryCode : m_UserCountryCode;
}

std::string IPCountryServiceMgr::GetRegionCode() {
  if (auto& fix = hotfix<&IPCountryServiceMgr::GetRegionCode>) return fix(this);
  // Has no fallback, since the device names only a country: empty until the lookup has brought a
  // region.
  return m_UserRegionCode;
}

std::string IPCountryServiceMgr::GetNativeCountryCode() {
  if (auto& fix = hotfix<&IPCountryServiceMgr::GetNativeCountryCode>) return fix(this);
  return m_NativeCountryCode;
}

std::string IPCountryServiceMgr::GetCountryCodeWeb() {
  if (auto& fix = hotfix<&IPCountryServiceMgr::GetCountryCodeWeb>) return fix(this);
  // Empty, not the native code, when the service hasn't named a country; so a caller can tell the
  // two sources apart.
  return m_UserCountryCode;
}

float IPCountryServiceMgr::GetGeoIPRequestTime() {
  if (auto& fix = hotfix<&IPCountryServiceMgr::GetGeoIPRequestTime>) return fix(this);
  // The sum over all attempts so far, not the time of the last one.
  return m_GeoIPRequestTime;
}

void IPCountryServiceMgr::describe(Class<IPCountryServiceMgr>& c) {
  c.name("Kvrn.Engine.Network.IPCountryServiceMgr");
  c.property<&IPCountryServiceMgr::instance>("Instance");
  c.methods<
      &IPCountryServiceMgr::SetupNativeCountryCode, &IPCountryServiceMgr::SafeGetNativeCountryCode,
      &IPCountryServiceMgr::SafeGetNativeCountryCodeAndroid,
      &IPCountryServiceMgr::SafeGetNativeCountryCodeNonDevices,
      &IPCountryServiceMgr::StartLoadIPInfo, &IPCountryServiceMgr::WaitForFinishNew,
      &IPCountryServiceMgr::LoadCountryCodeWithRetry, &IPCountryServiceMgr::LoadIPInfo,
      &IPCountryServiceMgr::SetupPostDataAndSign, &IPCountryServiceMgr::SetupSuccessGeoIP,
      &IPCountryServiceMgr::SetupUserCountryCode, &IPCountryServiceMgr::SaveCountryToLocalData,
      &IPCountryServiceMgr::WriteWebServiceEvent, &IPCountryServiceMgr::IsLocalDataValid,
      &IPCountryServiceMgr::IsLocalCountryCodeExist, &IPCountryServiceMgr::GetGeoIPURL,
      &IPCountryServiceMgr::GetUnixSeconds, &IPCountryServiceMgr::GetIPCountryAysnc,
      &IPCountryServiceMgr::GetCountryCode, &IPCountryServiceMgr::GetRegionCode,
      &IPCountryServiceMgr::GetNativeCountryCode, &IPCountryServiceMgr::GetCountryCodeWeb,
      &IPCountryServiceMgr::GetGeoIPRequestTime>();
  c.fields<&IPCountryServiceMgr::m_UserCountryCode, &IPCountryServiceMgr::m_UserRegionCode,
           &IPCountryServiceMgr::m_GeoIPRequestTime, &IPCountryServiceMgr::m_IsSuccess,
           &IPCountryServiceMgr::m_IsAllFinish, &IPCountryServiceMgr::m_NativeCountryCode>();
  c.state<&IPCountryServiceMgr::RETRY_TIME, &IPCountryServiceMgr::TIME_OUT,
          &IPCountryServiceMgr::CountryCode_UNKNOWN, &IPCountryServiceMgr::KEY_Code,
          &IPCountryServiceMgr::KEY_Result, &IPCountryServiceMgr::KEY_Country,
          &IPCountryServiceMgr::KEY_Subdivision, &IPCountryServiceMgr::_webStopwatch>();
}

}  // namespace kvrn
