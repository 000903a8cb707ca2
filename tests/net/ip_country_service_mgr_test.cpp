/*
 * Checks how the service learns country and region from a web address, and that it falls back on
 * the country the device names. StartLoadIPInfo begins a lookup, the result of WaitForFinishNew
 * turns ready when it has ended, and m_IsAllFinish tells the same as a flag. The service is a
 * single shared instance, so tests that look up several times set that flag back to false first. A
 * scripted local server gives the answers and counts the requests.
 */
#include "net/ip_country_service_mgr.h"

#include "core/helpers/utilities.h"
#include "core/time/coroutine_starter.h"
#include "http/http_fixture.h"

namespace kvrn {
namespace {

struct CountryTest : HttpTest {
  IPCountryServiceMgr& service = IPCountryServiceMgr::Instance();
  Json keys{{"IPCountryServiceMgr.GEO_DETAIL_URL", server.address("/geo/ip/detail")},
            {"AUREXSDKController.GameKey", "0123456789abcdef"}};

  CountryTest() {
    setKeys(keys);
    SceneObject::create("starter")->add<CoroutineStarter>();
    service.SetupNativeCountryCode();
    clientReports();
  }
  // Country and region, and how many requests it took.
  std::string lookUp() {
    // For example, "BR SP 0" means that both codes were known without a request, and "  3" that
    // both are empty after three requests.
    service.StartLoadIPInfo();
    const auto finished = service.WaitForFinishNew();
    EXPECT_TRUE(clock.stepUntil([&] { return finished->isReady(); }));
    return service.GetCountryCodeWeb() + " " + service.GetRegionCode() + " " +
           std::to_string(server.take().size());
  }
  void answer(const std::string& body) { server.answer("POST", "/geo/ip/detail", body); }
};

TEST_F(CountryTest, AnswersAreKept) {
  answer(R"({"c":0,"r":{"country":"BR","subdivision":"SP"}})");
  // No lookup has ended yet, so this is the device's country.
  EXPECT_EQ(service.GetCountryCode(), "CN");
  service.StartLoadIPInfo();
  EXPECT_TRUE(clock.stepUntil([&] { return service.m_IsAllFinish; }));
  auto request = server.take().at(0);
  EXPECT_EQ(request.body, R"({"gameID":1000017})");
  EXPECT_EQ(request.headers["content-type"], "application/json");
  // The signature covers the exact bytes of the body, so even another spacing in the JSON would
  // need another signature.
  EXPECT_EQ(request.headers["lumsdk-sign"],
            Utilities::GetHMAC_SHA256("0123456789abcdef", R"({"gameID":1000017})"));
  EXPECT_EQ(service.GetCountryCode() + service.GetRegionCode(), "BRSP");
  EXPECT_EQ(PatchMgr::Inst()->m_LocalData->m_NewCountryCode, "BR");
  EXPECT_EQ(events({"countrycode", "regioncode", "nativecode"}),
            "client_app_tc_countrycode_result countrycode=BR regioncode=SP nativecode=CN\n");

  // Only the codes in memory are cleared. The lookup must fill them from what was kept, without
  // asking the server again.
  service.m_UserCountryCode = service.m_UserRegionCode = "";
  EXPECT_EQ(lookUp(), "BR SP 0");
}

TEST_F(CountryTest, FailuresEndTheLookupToo) {
  struct Case {
    std::string answer;
    int status;
    std::string log;
  } cases[] = {
      {R"({"c":1,"r":{"country":"BR","subdivision":"SP"}})", 200, ""},
      {R"({"c":0,"r":[]})", 200, ""},
      {R"({"c":0,"r":{"subdivision":"SP"}})", 200, "the answer lacks country"},
      {"{}", 200, "JsonError"},
      {"sorry", 500, ""},
  };
  for (auto& c : cases) {
    // The place of the case in the list, 0 to 4, gives each one a path of its own, so no answer is
    // left over for the next.
    const std::string path = "/" + std::to_string(&c - cases);
    server.answer("POST", path, Answer{c.status, c.answer, {}});
    keys["IPCountryServiceMgr.GEO_DETAIL_URL"] = server.address(path);
    setKeys(keys);
    service.m_IsAllFinish = false;
    EXPECT_EQ(lookUp(), "  3") << c.answer;
    if (!c.log.empty()) {
      // Each lookup tries three times, and each try logs its error.
      for (int i = 0; i < 3; ++i) log.expect(c.log);
    }
  }
  // A failed lookup keeps nothing and sends no event, and the device's country remains in use.
  EXPECT_EQ(PatchMgr::Inst()->m_LocalData->m_NewCountryCode, "");
  EXPECT_EQ(events({}), "");
  EXPECT_EQ(service.GetCountryCode(), "CN");
}

TEST_F(CountryTest, WithoutSettingsNobodyIsAsked) {
  answer("{}");
  for (auto& [name, value] : keys.items()) {
    Json others = keys;
    // Takes out one setting at a time: without the address or without the key, no request may go
    // out.
    others.erase(name);
    setKeys(others);
    service.m_IsAllFinish = false;
    EXPECT_EQ(lookUp(), "  0") << name;
  }
  // What is logged about the missing setting must not contain the key.
  for (auto& line : log.take()) EXPECT_EQ(line.find("0123456789abcdef"), line.npos) << line;
}

TEST_F(CountryTest, WhoWaitsNeedNotStartIt) {
  answer(R"({"c":0,"r":{"country":"BR","subdivision":"SP"}})");
  // StartLoadIPInfo isn't called here, so waiting alone has to begin the lookup.
  const auto finished = service.WaitForFinishNew();
  EXPECT_TRUE(clock.stepUntil([&] { return finished->isReady(); }));
  EXPECT_EQ(service.GetCountryCode(), "BR");
}

TEST_F(CountryTest, AFixThatFailsEndsItToo) {
  // Replaces the lookup with a function that throws. Whoever waits must still be released, with
  // empty codes and no request.
  run("hotfix(Kvrn.Engine.Network.IPCountryServiceMgr, 'LoadIPInfo', function() error('broken') "
      "end)");
  EXPECT_EQ(lookUp(), "  0");
  log.expect("broken");
}

TEST_F(CountryTest, WaitsTenSecondsAtMost) {
  // This answer doesn't come to its end, so it is the time limit that has to finish the lookup.
  server.answer("POST", "/geo/ip/detail", Answer{200, "{}", {}, true});
  service.StartLoadIPInfo();
  clock.step(1, 8);
  EXPECT_FALSE(service.m_IsAllFinish);
  // The first eight steps of a second stay below the limit, and these eight go past it, to 16
  // seconds.
  clock.step(1, 8);
  EXPECT_TRUE(service.m_IsAllFinish);
  EXPECT_GT(service.GetGeoIPRequestTime(), 10);
  EXPECT_LT(service.GetGeoIPRequestTime(), 14);
}

TEST_F(CountryTest, ScriptsGetTheAnswerAsItIs) {
  answer("text");
  std::string heard;
  // The brackets tell an empty answer, "<>", from a callback that never came.
  auto hear = [&](const std::string& text) { heard = "<" + text + ">"; };
  service.GetIPCountryAysnc(hear);
  EXPECT_TRUE(clock.stepUntil([&] { return !heard.empty(); }));
  EXPECT_EQ(heard, "<text>");
  // Without settings the callback still has to come, with an empty text, and the error goes to the
  // log.
  setKeys(Json::object());
  service.GetIPCountryAysnc(hear);
  clock.step(0.1, 2);
  EXPECT_EQ(heard, "<>");
  log.expect("!!! GetIPCountryAysncInternal error: ");
}

TEST_F(CountryTest, DevicesMayNotKnowTheirCountry) {
  javaStandIn().answer("com.halcyra.tools.Utility", "GetNativeCountryCode", JavaValue(""));
  // The fixture has already read the country once, so it has to be read again after the device's
  // answer has changed.
  service.SetupNativeCountryCode();
  EXPECT_EQ(service.GetCountryCode(), "UNKNOWN");
}

}  // namespace
}  // namespace kvrn
