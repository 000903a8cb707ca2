// What comes from the pool of cards and card effects is as new, whatever the last user did with it.
#include <gmock/gmock.h>

#include "cards/card_position_deform.h"
#include "cards/card_render_object.h"
#include "engine/animation/clip_player.h"
#include "engine/animation/state_machine.h"
#include "engine/render/collider.h"
#include "engine/render/renderer.h"
#include "support/random_use.h"
#include "support/readings.h"
#include "support/rounds.h"
#include "support/test_clock.h"

namespace kvrn {
namespace {

Ref<Clip> moving(const char* part) {
  auto clip = make<Clip>();
  clip->setLength(1);
  clip->add({part, "Transform", "localPosition.x", Curve::straight(0, 1, 1, 5)});
  return clip;
}

// With a face that bends, a light that is out, a clip, and a way that every deal begins with. They
// share a name, so that a random one is often right.
Ref<SceneObject> templateOf(const RenderObjectKind& kind) {
  Ref<SceneObject> source = SceneObject::createTemplate("Card");
  SceneObject* face = SceneObject::create("card_001", &source->transform());
  face->transform().setLocalEuler({90, 0, 0});
  auto* mesh = face->add<SkinnedMeshRenderer>();
  auto shape = make<Mesh>();
  shape->blendShapes.resize(2);
  mesh->setSharedMesh(shape);
  mesh->setMaterials({make<Material>(), make<Material>(), make<Material>()});
  SceneObject::create("Light", &face->transform())->setActive(false);

  Component* object = source->add(kind.component());
  if (auto* card = cast<CCardRenderObject>(object)) {
    setField(*card, "cardMesh", mesh);
    card->DragCtrlList = {&face->transform()};
  } else if (auto* effect = cast<CVIPCardEffectRenderObject>(object)) {
    effect->_skinnedMeshRenderers = {mesh};
  }
  source->add<BoxCollider>();
  source->add<CardPositionDeform>();
  auto* clips = source->add<ClipPlayer>();
  clips->playsAutomatically = false;
  clips->add(moving("card_001"), "Light");
  auto way = make<CardStateBehaviour>();
  way->_RefEndPoint = {1, 0, 0};
  way->_IsSameTransform = way->_SyncEndTransform = true;
  auto graph = make<StateGraph>();
  graph->parameters = {{.name = "Light"}};
  graph->layers = {{"Base",
                    {{"Deal", moving(""), 1, {way}}, {"Rest"}, {"Light", moving("card_001/Light")}},
                    {{"Deal", "Rest"}, {"", "Light", {{"Light"}}}}}};
  source->add<StateMachine>()->setGraph(graph);
  return source;
}

TEST(SecondUses, AreLikeFirstOnes) {
  TestClock clock;
  for (const RenderObjectKind& kind : RenderObjectKind::all()) {
    if (!kind.isPooled) continue;
    *kind.source = templateOf(kind);
    // Each into a hand of its own.
    auto deal = [&] {
      CRenderObject* dealt = CRenderObject::CreateRenderObject(kind.type, nullptr, "", 1);
      dealt->setParent(SceneObject::create("Hand"));
      dealt->object().setName("Card");
      return &dealt->object();
    };
    for (int seed = 0; seed < rounds(60) && !testing::Test::HasFailure(); ++seed) {
      const RandomUse use(seed, 1 + seed % 20, deal, [&] { clock.step(1 / 30.); });
      SCOPED_TRACE(use.text());
      SceneObject* used = deal();
      use.on(*used);
      used->get<CRenderObject>()->Destroy();
      const Ref<SceneObject> again = deal(), fresh = deal();
      EXPECT_THAT(differences(readAll(*fresh), readAll(*again)), testing::IsEmpty());
      clock.step(1 / 30., 30);
      EXPECT_THAT(differences(readAll(*fresh), readAll(*again)), testing::IsEmpty()) << "later";
      destroy(fresh);
      destroy(again);
    }
  }
}

}  // namespace
}  // namespace kvrn
