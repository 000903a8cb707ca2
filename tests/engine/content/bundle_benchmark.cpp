/*
 * Measures what bundles cost: opening one, loading its assets at once, and loading a window spread
 * over frames. The content is packed before the timed loop, so packing isn't counted. An iteration
 * closes its bundle together with the assets, which makes the next one load afresh. The two window
 * benchmarks share loadOverFrames(), where the number to look at is the longest frame rather than
 * the total time. They switch the loading threads for the whole process and switch them off again
 * at the end.
 */
#include <benchmark/benchmark.h>

#include <thread>

#include "engine/content/bundle.h"
#include "engine/content/loads.h"
#include "engine/content/packer.h"
#include "engine/content/plain_assets.h"
#include "engine/frame/frame.h"
#include "engine/render/textures/texture.h"
#include "engine/render/window.h"
#include "engine/scene/scene_object.h"

namespace engine {
namespace {

// Makes small text assets, so the time goes to names and bookkeeping rather than to content. The
// result is the packed bundle "rows" in memory, without a file.
Bytes bundleOf(int assets) {
  Json list = Json::array();
  for (int i = 0; i < assets; ++i) {
    list.push_back({{"name", "Assets/Res/Tables/Row" + std::to_string(i) + ".txt"},
                    {"content", "content " + std::to_string(i)}});
  }
  return packBundles({{"rows", {{"assets", list}}}}).at("rows");
}

void openBundle(benchmark::State& state) {
  const Bytes content = bundleOf(state.range(0));
  for (auto _ : state) Bundle::open(content)->close(true);
}
BENCHMARK(openBundle)->Arg(1000)->Unit(benchmark::kMillisecond);

void openBundleAndLoadAll(benchmark::State& state) {
  const Bytes content = bundleOf(state.range(0));
  for (auto _ : state) {
    Bundle* bundle = Bundle::open(content);
    for (auto& name : bundle->assetNames()) {
      // Keeps the compiler from dropping a load whose result isn't used.
      benchmark::DoNotOptimize(bundle->load<TextAsset>(name));
    }
    bundle->close(true);
    // No frames run here, so what close() has destroyed is freed by hand; otherwise it could pile
    // up over the iterations.
    freeDestroyed();
  }
}
BENCHMARK(openBundleAndLoadAll)->Arg(1000)->Unit(benchmark::kMillisecond);

// What the main thread has worked, in milliseconds. Others may keep the machine busy.
double workedTime() {
  timespec time;
  // This clock stands still while the thread sleeps or waits for its turn.
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return time.tv_sec * 1e3 + time.tv_nsec * 1e-6;
}

// The counter is the longest frame.
void loadOverFrames(benchmark::State& state, const Bytes& content) {
  // Declared outside the loop, so it is the maximum over the iterations together and not that of
  // the last.
  double longest = 0;
  for (auto _ : state) {
    Bundle* bundle = Bundle::open(content);
    auto window = bundle->loadOverFrames("Window.prefab", classOf<SceneObject>());
    while (!window->isDone()) {
      const double start = workedTime();
      FrameLoop::step(0.016);
      longest = std::max(longest, workedTime() - start);
      // Gives the loading threads time between frames. The sleep is outside the measured span, but
      // it does count in the benchmark's own wall time.
      std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    if (window->failed()) state.SkipWithError("the window doesn't load");
    bundle->close(true);
    FrameLoop::step(0.016);
  }
  state.counters["longest"] = longest;
}

// A window with 2,000 objects.
void loadManyObjectsOverFrames(benchmark::State& state) {
  // One row is an image with nine labels, so ten objects; 200 rows make the 2,000, besides the
  // root.
  Json row = parseJson(R"({"transform": {"size": [300, 40]}, "components": [{"type": "Image"}]})");
  for (int i = 0; i < 9; ++i) {
    row["children"].push_back(parseJson(
        R"({"transform": {"size": [30, 40]}, "components": [{"type": "Label", "text": "x"}]})"));
  }
  // Json's constructor with a count: an array of 200 copies of the row.
  const Json children(200, row);
  const Json window = {{"name", "Window.prefab"}, {"content", {{"children", children}}}};
  Loads::useThreads();
  loadOverFrames(state, packBundles({{"window", {{"assets", {window}}}}}).at("window"));
  Loads::useThreads(false);
}
BENCHMARK(loadManyObjectsOverFrames)->Iterations(5);

// A window with 20 pictures of 1024 x 1024, loaded with other threads or without.
void loadLargeWindowOverFrames(benchmark::State& state) {
  auto picture = make<Texture2D>(1024, 1024);
  std::vector<Color> pixels;
  for (int i = 0; i < 1 << 20; ++i) {
    // Red rises along a line and green from line to line. Blue repeats after 977 pixels, which
    // doesn't divide 1024, so its pattern shifts by 47 per line and the PNG can't shrink to almost
    // nothing.
    pixels.emplace_back(i % 1024 / 1024.f, i / 1048576.f, i % 977 % 64 / 64.f, 1);
  }
  picture->setPixels(pixels);
  const Bytes png = picture->encodePng();
  Json assets = Json::array(), children = Json::array();
  for (int i = 0; i < 20; ++i) {
    std::string name = std::to_string(i) + ".png";
    // The same picture is stored under 20 names, so it is read 20 times.
    assets.push_back({{"name", name}, {"content", ByteView(png).text()}});
    children.push_back({{"components", {{{"type", "Image"}, {"sprite", {{"asset", name}}}}}}});
  }
  assets.push_back({{"name", "Window.prefab"}, {"content", {{"children", children}}}});
  const Bytes content = packBundles({{"window", {{"assets", assets}}}}).at("window");

  // The pictures go to the graphics card.
  if (!Window::open("", 16, 16, true)) return state.SkipWithError("there is nothing to draw on");
  // The argument is 0 or 1, which gives one run without threads and one with them.
  Loads::useThreads(state.range(0));
  loadOverFrames(state, content);
  Loads::useThreads(false);
  Window::close();
}
BENCHMARK(loadLargeWindowOverFrames)->ArgName("threads")->Arg(0)->Arg(1)->Iterations(5);

}  // namespace
}  // namespace engine
