#include "engine/canvas/rebuild_pass.h"

#include "engine/base/log.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/draw_list.h"
#include "engine/canvas/graphic.h"
#include "engine/canvas/layout_element.h"
#include "engine/frame/frame.h"
#include "engine/scene/scene_object.h"
#include "engine/text/font.h"

namespace engine {

namespace {
// Texts that fit themselves to one another need a few; more means that two of them never agree.
constexpr int kMostRounds = 8;
}  // namespace

std::vector<Ref<Graphic>> RebuildPass::dirty_, RebuildPass::building_;
bool RebuildPass::isRunning_ = false;

void RebuildPass::add(Graphic& graphic) { dirty_.emplace_back(&graphic); }

void RebuildPass::run() {
  if (isRunning_) return;
  isRunning_ = true;
  // Whatever a layout throws, the next frame begins anew.
  guarded({}, [] { runRounds(); });
  isRunning_ = false;
}

void RebuildPass::runRounds() {
  Canvas::fitTargets();
  int rounds = 0;
  while (round()) {
    if (++rounds < kMostRounds) continue;
    log::warning("Graphics still change after " + std::to_string(rounds) +
                 " rounds; the rest waits for the next frame");
    break;
  }
  // What is going to be destroyed after this frame is not drawn any more.
  for (Object* object : doomedObjects()) {
    if (SceneObject* part = sceneObjectOf(object)) Canvas::treeChanged(part->transform());
  }
}

// False when there was nothing to do.
bool RebuildPass::round() {
  const bool settled = settleLayouts();
  Font::updateTextures();
  const auto& canvases = Canvas::inDrawingOrder();
  // What is told may bring them into another order.
  for (size_t i = 0; i < canvases.size(); ++i) canvases[i]->drawList().clip();

  building_.swap(dirty_);
  for (Graphic* graphic : building_) {
    if (graphic) guarded(graphic, [&] { graphic->rebuild(RebuildStage::Render); });
  }
  for (size_t i = 0; i < building_.size(); ++i) {
    Graphic* graphic = building_[i];
    if (graphic) guarded(graphic, [&] { graphic->tellRebuilt(); });
  }
  const bool built = !building_.empty();
  building_.clear();
  return settled || built;
}

void updateCanvasesNow() { RebuildPass::run(); }

namespace {
const FrameStep step(Phase::Layout, &RebuildPass::run);
}

}  // namespace engine
