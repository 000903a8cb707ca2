// However a page opens, it ends as one that just opens.
#include <gmock/gmock.h>

#include "engine/base/random.h"
#include "engine/canvas/fade_group.h"
#include "engine/device/device.h"
#include "engine/render/gpu.h"
#include "engine/render/textures/capture.h"
#include "engine/video/video_player.h"
#include "gallery/gallery.h"
#include "resources/resource_manager.h"
#include "support/readings.h"

namespace kvrn {
namespace {

// All that scripts can read of a page, and the screen.
struct Look {
  Readings readings;
  Bytes pixels;
};

struct Openings : testing::TestWithParam<std::string>, Gallery {
  bool isTemplateHidden = false;
  std::function<void()> onFilled;  // in the same frame

  Openings() {
    hotfix<& UIManager::LoadComp> = [this](UIManager* manager, int32_t id, int32_t type,
                                           const std::string& path, const Value& owner) {
      ResourceManager::Instance()
          ->GetAsset<SceneObject>(path, owner)
          ->OnPromiseEvent([=, this](const Ref<SceneObject>& asset) {
            asset->setActive(!isTemplateHidden);
            const Ref<SceneObject> view = copy(asset);
            manager->OnCompLoadFinish(id, type, view, path);
            view->setActive(true);
            if (onFilled) onFilled();
          });
    };
  }

  void load(std::function<void()> then = {}) {
    onFilled = std::move(then);
    show(GetParam());
  }
  // Nobody looks before the last frame, and without a graphics card drawing takes longer than all
  // the rest.
  void pass(double seconds, int frames) {
    const int context = std::exchange(gpuContext, 0);
    clock.step(seconds, frames - 1);
    gpuContext = context;
    clock.step(seconds);
  }
  void rest() {
    pass(0.05, 6);
    // Videos take real time.
    EXPECT_TRUE(clock.stepUntil([] {
      return std::ranges::all_of(place().getAllBelow<VideoPlayer>(), &VideoPlayer::isPrepared);
    }));
    pass(0.4, 12);
  }
  void close() {
    onFilled = nullptr;
    show(GetParam() == "Links" ? "Layouts" : "Links");
    clock.step(0.1);
  }

  static Look look() {
    Readings readings = readAll(place().transform().child(0)->object(), Search::ActiveOnly);
    // Lists have spare rows, and know the sizes of those that they have made.
    for (const char* unseen : {".childCount", ".contentSize", ".shaderChannels"}) {
      std::erase_if(readings, [&](auto& reading) { return reading.first.ends_with(unseen); });
    }
    return {std::move(readings), screenPicture().pixels};
  }

 private:
  void show(const std::string& page) {
    LuaHostManager::DoLuaScript("OpenPage '" + page + "'");
    ASSERT_TRUE(clock.stepUntil([] { return place().transform().childCount() == 1; }));
  }
};

// What several looks at a page have in common. Clocks run, and some pages draw lots: what isn't the
// same each time is left out.
class PlainLook {
 public:
  void add(Look look) {
    if (first_.pixels.empty()) {
      first_ = std::move(look);
      moves_.resize(first_.pixels.size());
      return;
    }
    compare(first_.readings, look.readings);
    compare(look.readings, first_.readings);
    for (size_t i = 0; i < moves_.size(); ++i) {
      if (isOther(look.pixels[i], i)) moves_[i] = true;
    }
  }

  std::vector<std::string> differencesOf(Look look) const {
    Readings expected = first_.readings;
    for (Readings* readings : {&expected, &look.readings}) {
      std::erase_if(*readings,
                    [&](auto& reading) { return moving_.contains(field(reading.first)); });
    }
    auto lines = differences(expected, look.readings);
    // What moves may be elsewhere, and some edges are a hair beside their place.
    size_t moving = 0, others = 0;
    for (size_t i = 0; i < moves_.size(); ++i) {
      moving += moves_[i];
      others += !moves_[i] && isOther(look.pixels[i], i);
    }
    if (others > moving + 100) lines.push_back(kScreen + std::to_string(others) + " colours");
    return lines;
  }

  static inline const std::string kScreen = "the screen differs in ";

 private:
  // "0 Sky: ParticleSystem.particles.3.age" is a part of "0 Sky: ParticleSystem.particles".
  static std::string field(const std::string& path) {
    const size_t kind = path.find(": ");
    const size_t name = path.find('.', kind == std::string::npos ? 0 : kind);
    return path.substr(0, path.find('.', name + 1));
  }
  void compare(const Readings& readings, const Readings& others) {
    for (auto& [path, value] : readings) {
      auto found = others.find(path);
      if (found == others.end() || !areAlike(found->second, value)) moving_.insert(field(path));
    }
  }
  bool isOther(uint8_t colour, size_t place) const {
    return std::abs(colour - first_.pixels[place]) > 40;
  }

  Look first_;
  std::set<std::string> moving_;
  std::vector<bool> moves_;  // by pixel and channel
};

using Parts = std::map<std::string, std::string>;  // by page; "" is all of it

// Being hidden ends these for good. The scripts begin them anew.
const Parts endedByHiding = {{"Chat", ""}, {"CoinFly", "1 Burst/3 Told"}, {"Numbers", "6 Dots"}};

struct Opening {
  const char* how;
  void (*run)(Openings& page);
  Parts exceptions = {};
};

const Opening openings[] = {
    {"grown from nothing",
     [](Openings& page) {
       Transform& place = Gallery::place().transform();
       page.load([&] { place.setLocalScale(Vec3(0)); });
       for (int i = 0; i <= 5; ++i) {
         page.clock.step(0.1);
         place.setLocalScale(Vec3(i / 5.f));
       }
     }},
    {"faded in",
     [](Openings& page) {
       auto* group = Gallery::place().getOrAdd<FadeGroup>();
       page.load([&] { group->setAlpha(0); });
       for (int i = 0; i <= 5; ++i) {
         page.clock.step(0.1);
         group->setAlpha(i / 5.f);
       }
     }},
    {"filled while hidden",
     [](Openings& page) {
       Gallery::place().setActive(false);
       page.load();
       page.clock.step(0.05);
       Gallery::place().setActive(true);
     }},
    {"shown a second time",
     [](Openings& page) {
       page.load();
       page.rest();
       Gallery::place().setActive(false);
       page.clock.step(0.05);
       Gallery::place().setActive(true);
     },
     endedByHiding},
    {"hidden in the middle",
     [](Openings& page) {
       page.load();
       page.clock.step(0.05, 5);
       Gallery::place().setActive(false);
       page.clock.step(0.05, 5);
       Gallery::place().setActive(true);
     },
     endedByHiding},
    {"turned while it opens",
     [](Openings& page) {
       page.load();
       page.clock.step(0.05, 2);
       Device::screenChanged(270, 480);
       page.clock.step(0.05, 2);
       Device::screenChanged(480, 270);
     }},
    {"copied from a hidden template",
     [](Openings& page) {
       page.isTemplateHidden = true;
       page.load();
       page.isTemplateHidden = false;
     },
     // They ask for what another part of the page does when it is first shown.
     {{"HeadAndHints", ""}, {"Languages", ""}}},
};

TEST_P(Openings, EndAsThePlainOne) {
  PlainLook plain;
  for (int opening : {1, 2, 3}) {
    Random::shared().seed(opening);
    load();
    rest();
    clock.step(0.3 * opening);
    for (int i = 0; i < 4; ++i) {
      plain.add(look());
      pass(0.43, 2);
    }
    close();
  }
  for (const Opening& opening : openings) {
    opening.run(*this);
    rest();
    const auto exception = opening.exceptions.find(GetParam());
    const bool isFree = exception == opening.exceptions.end();
    auto lines = plain.differencesOf(look());
    std::erase_if(lines, [&](auto& line) {
      return !isFree &&
             (line.starts_with(exception->second) || line.starts_with(PlainLook::kScreen));
    });
    if (!isFree) log.take();
    EXPECT_THAT(lines, testing::IsEmpty()) << opening.how;
    close();
  }
}

INSTANTIATE_TEST_SUITE_P(Pages, Openings, testing::ValuesIn(pages()),
                         [](auto& info) { return info.param; });

}  // namespace
}  // namespace kvrn
