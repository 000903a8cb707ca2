/*
 * Loads many web textures from a scripted local server and steps the frame loop by hand until all
 * have arrived. Each promise counts up shown, and in every frame the workers also get a tiny job
 * that notes how long it had to wait. The worst frame and the worst wait over all iterations
 * become the counters.
 */
#include <benchmark/benchmark.h>

#include <atomic>

#include "engine/base/folders.h"
#include "engine/frame/frame.h"
#include "engine/frame/workers.h"
#include "engine/render/textures/texture.h"
#include "net/http/web_texture_manager.h"
#include "support/scripted_server.h"
#include "support/test_data.h"

namespace kvrn {
namespace {

// Of this thread's work alone: other programs may be busy.
double processorTime() {
  timespec now;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
  return double(now.tv_sec) * 1e3 + double(now.tv_nsec) * 1e-6;
}

// The faces of 200 players, which are kept on the device: the longest frame until all have come,
// and how long a window's work waits behind them.
void newFaces(benchmark::State& state) {
  constexpr int kFaces = 200;
  folders.temporaryCache = temporaryFolder();
  auto face = make<Texture2D>(256, 256);
  std::vector<Color> pixels(256 * 256);
  // The pattern repeats only every 251 and 17 pixels; a single colour would pack into a tiny file
  // that costs little to decode.
  for (size_t i = 0; i < pixels.size(); ++i) pixels[i] = {i % 251 / 250.f, i % 17 / 16.f, 0, 1};
  face->setPixels(pixels);
  ScriptedServer server;
  server.answerOthers([file = std::string(ByteView(face->encodePng()).text())](auto&) {
    return ScriptedServer::Answer{200, file, {}};
  });

  double longestFrame = 0, longestWait = 0;
  // This runs on through the iterations, so each one asks for 200 new addresses and none is
  // answered by a texture from an earlier round.
  int next = 0;
  for (auto _ : state) {
    int shown = 0;
    std::atomic<double> waited = 0;
    for (int i = 0; i < kFaces; ++i) {
      WebTextureManager::Instance()
          ->GetWWWTexture(server.address("/" + std::to_string(next++)), "benchmark", true)
          ->OnPromiseEvent([&] { ++shown; });
    }
    while (shown < kFaces) {
      const auto begin = std::chrono::steady_clock::now();
      const double start = processorTime();
      workers().run([begin, &waited] {
        const std::chrono::duration<double, std::milli> wait =
            std::chrono::steady_clock::now() - begin;
        waited = std::max(waited.load(), wait.count());
      });
      FrameLoop::step(0.01);
      longestFrame = std::max(longestFrame, processorTime() - start);
      // The sleep leaves real time to the server and the workers, and lies outside the frame's
      // measurement.
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    longestWait = std::max(longestWait, waited.load());
  }
  state.counters["longest_frame_ms"] = longestFrame;
  state.counters["window_waits_ms"] = longestWait;
}
BENCHMARK(newFaces)->Unit(benchmark::kMillisecond)->Iterations(5);

}  // namespace
}  // namespace kvrn
