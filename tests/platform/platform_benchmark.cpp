#include <benchmark/benchmark.h>

#include "engine/base/log.h"
#include "engine/scene/scene_object.h"
#include "platform/event_post_manager.h"
#include "platform/plexa_sdk_manager.h"
#include "platform/stand_in/java_answers.h"

namespace kvrn {
namespace {

// A client event on its way to the phone, with the log lines of the SDK's calls or without.
void clientEvent(benchmark::State& state) {
  struct Nothing : LogHandler {
    void line(const LogLine&) override {}
  } nothing;
  answerJavaCalls();
  PlexaSdkManager::EVTQ_WAIT_TIME = 0;
  auto* manager = SceneObject::create()->add<PlexaSdkManager>();
  if (!state.range(0)) engine::log::setHandler(&nothing);
  for (auto _ : state) {
    EventPostManager::post("client_app_test", {{"host", "example.com"}, {"size", 5}});
    manager->onUpdate();
  }
  engine::log::setHandler(nullptr);
}
BENCHMARK(clientEvent)->ArgName("log")->Arg(0)->Arg(1);

}  // namespace
}  // namespace kvrn
