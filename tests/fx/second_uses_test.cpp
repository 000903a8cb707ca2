// An effect from a pool is as a new one, whatever scripts have done to it in its last play.
#include "cards/balloon_state.h"
#include "effects_fixture.h"
#include "engine/animation/clip_player.h"
#include "engine/animation/state_machine.h"
#include "engine/canvas/fade_group.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/render/effect_renderers.h"
#include "engine/render/particle_system.h"
#include "engine/render/textures/sprite.h"
#include "engine/scene/renewal.h"
#include "fx/coin_fly_effect_mgr.h"
#include "fx/particle_effect.h"
#include "fx/parts/auto_create_material.h"
#include "fx/parts/curve_motion.h"
#include "fx/parts/effect_events.h"
#include "fx/parts/effect_parts.h"
#include "fx/parts/named_presets.h"
#include "fx/ui_fx.h"
#include "support/fonts.h"
#include "support/random_use.h"
#include "support/readings.h"
#include "support/rounds.h"
#include "support/shaders.h"
#include "ui/controls/button_units.h"
#include "ui/controls/buttons.h"
#include "ui/controls/count_down_timer.h"
#include "ui/controls/live_texts.h"
#include "ui/controls/number_counters.h"
#include "ui/controls/number_effects.h"
#include "ui/layout/screen_adapters.h"
#include "ui/looks/outlines.h"
#include "ui/motion/frame_animations.h"
#include "ui/motion/ui_animation.h"
#include "ui/text/letterfall.h"
#include "ui/text/right_to_left.h"
#include "ui/text/text_fitting.h"

namespace kvrn {
namespace {

// Stages plays of effects from a pool. A way holds how an effect is asked for, and play() follows
// one and supplies its source if a load is requested. The sources carry parts of many kinds,
// because each has state of its own that could leak from one play into the next.
struct SecondUses : EffectStage {
  struct Play {
    Ref<IFX> fx;
    Ref<CRenderObject> holder;
    // Null if the manager's effect isn't a CBaseFX; AreLikeFirstOnes checks this for the two it
    // compares.
    Ref<SceneObject> effect;
  };
  struct Way {
    const char* path;
    // Brought in place of the prefab when the manager asks for the path.
    Ref<SceneObject> source;
    std::function<Ref<IFX>(CRenderObject&)> add;
  };
  std::vector<Way> ways;

  SecondUses() {
    openShaders();
    // Shared by the first two ways, which have the same path and so need the same content.
    const auto onObject = source(&classOf<CObjectFX>());
    // The lambdas are called long after this constructor has returned, so they may use members
    // such as effects, but no locals.
    ways = {
        {"fx/glow.prefab", onObject,
         [&](auto& ro) { return effects->AddObjectFX(1, &ro, 0, 2, 1, 7, {}, {}); }},
        {"fx/glow.prefab", onObject,
         [&](auto& ro) {
           return effects->AddGameObjectFX(1, &ro.object(), "me", 1, 2, 3, 0, 2, 0, 1);
         }},
        {"fx/other.prefab", source(nullptr),
         [&](auto& ro) {
           return effects->AddUIFX(2, &ro.object(), true, 0, 0, 1, -1, 1, 1, 1, false, true);
         }},
        {"fx/world.prefab", source(&classOf<CWorldPositionFX>()),
         [&](auto&) {
           return effects->AddWorldAbsPosistionFX(3, 1, 2, 3, 0, 45, 0, 2, 0, 1, 7, 0, 0, 0, {},
                                                  {});
         }},
    };
    for (const Way& way : ways) EffectPoolManager::Instance()->AddPoolSet(way.path);
  }
  // The switch is static and would otherwise stay on for the tests that follow.
  ~SecondUses() override { GlobalSwitchManager::ENABLE_NEW_POOL_MANAGER = false; }

  Play play(const Way& way) {
    Play play;
    // Each play gets a new holder, so nothing can be carried over by the object that the effect
    // was added to.
    play.holder = CRenderObject::CreateRenderObject(EnumROType::eEffect3D, nullptr, "Holder", 1);
    loads.all.clear();  // scripts may have asked for others
    play.fx = way.add(*play.holder);
    // The pool can answer without a request, and then there is nothing to bring.
    if (!loads.all.empty()) bring(way.source);
    // The handle wraps the effect proper in m_FX, and the object is reached through that.
    const auto kind = cast<CBaseFX>(cast<CFX>(play.fx.get())->m_FX.get());
    play.effect = kind ? kind->effectObject() : nullptr;
    return play;
  }

  // The clip loops, so its field keeps changing while the effect plays, and a clip that wasn't
  // started anew shows up in the readings.
  static Ref<Clip> clip(const char* path, const char* field) {
    auto clip = make<Clip>();
    clip->setName(field);
    clip->wrapMode = WrapMode::Loop;
    clip->add({path, "Transform", field, Curve::straight(0, 1, 1, 5)});
    return clip;
  }

  // The two states drive different fields. A machine that is still in Out, or still has isOut set,
  // therefore differs from a new one in position as well as in scale.
  static Ref<StateGraph> graph(const char* path) {
    auto graph = make<StateGraph>();
    graph->parameters = {{"isOut"}};
    graph->layers = {{"Base",
                      {{"In", clip(path, "localPosition.x")}, {"Out", clip(path, "localScale.y")}},
                      {{"In", "Out", {{"isOut"}}}}}};
    return graph;
  }

  // With something of each kind that effects are made of.
  static Ref<SceneObject> source(const ClassInfo* kind) {
    const Ref<SceneObject> root = SceneObject::createTemplate("Effect");
    if (kind) root->add(*kind);
    auto add = [&](const char* name) { return SceneObject::create(name, &root->transform()); };
    root->add<StateMachine>()->setGraph(graph("Body"));
    root->add<CModelEffect>();
    root->add<FXComponentLaunch>();
    root->add<EffectFxEvent>()->customEvents = {{"sing", 100, "la"}};

    auto material = make<Material>();
    material->setName("Shine");
    SceneObject* body = add("Body");
    body->add<MeshRenderer>()->setMaterial(material);
    body->add<ClipPlayer>()->setDefaultClip(clip("", "localPosition.z"));
    SceneObject* sparks = add("Sparks");
    sparks->add<ParticleSystem>();
    sparks->add<CParticleEffect>();
    // Runs out between the two readings of AreLikeFirstOnes, which are a second apart, so the
    // state after its end is compared too.
    sparks->add<FXDurationComponent>()->duration = 0.3f;
    SceneObject* trail = add("Trail");
    trail->add<TrailRenderer>();
    trail->add<CTrailEffect>();
    auto* move = trail->add<FXMoveComponent>();
    move->controlNode = &trail->transform();
    move->repeatTimes = 2;
    SceneObject* text = add("Text");
    text->add<Label>()->setText("Win");
    text->add<FadeGroup>();
    text->add<TransformAdapterForX>();
    text->add<QGUITextSizeAnimation>();
    text->add<OutlineOpt>();
    // A machine of its own below the one on the root, so resetting the root alone wouldn't be
    // enough.
    text->add<StateMachine>()->setGraph(graph("Picture"));
    SceneObject* picture = SceneObject::create("Picture", &text->transform());
    auto* dressed = picture->add<AutoCreateMaterial>();
    dressed->BindingGraphic = picture->add<Image>();
    dressed->MatTempl = material;
    SceneObject* number = add("Number");
    number->add<Image>();
    number->add<NumJumpChange>();
    SceneObject* dots = add("Dots");
    dots->add<Label>()->setText("Wait");
    dots->add<SimpleTextTyper>();
    SceneObject* choice = add("Choice");  // which scripts show in some plays
    choice->setActive(false);
    // Shorter than a frame of 0.02 seconds, so its time is up within the first step after it is
    // shown.
    choice->add<FXDurationComponent>()->duration = 0.01f;
    return root;
  }
};

TEST_F(SecondUses, AreLikeFirstOnes) {
  int reused = 0;
  for (int seed = 0, count = rounds(40); seed < count; ++seed) {
    // Eight seeds take each way through both settings of the switch: 0 to 3 with it off, 4 to 7
    // with it on.
    const Way& way = ways[seed % 4];
    GlobalSwitchManager::ENABLE_NEW_POOL_MANAGER = seed % 8 >= 4;
    CParticleEffect::setParticleQuality(seed % 3 ? EParticleQuality::Good : EParticleQuality::Bad);
    const RandomUse use(
        seed, 6, [&] { return play(way).effect.get(); }, [&] { clock.step(0.02); });
    // Names the random steps of this seed in a failure, so that the round can be understood and
    // repeated.
    SCOPED_TRACE(use.text());
    const Play last = play(way);
    // From here on the effect is left in as odd a state as scripts could leave it. The choices
    // hang on different divisors and so meet in changing combinations: seed 0 is paused and hidden
    // with its text on, seed 5 is paused and visible with its text off.
    effects->ChangeIFxChildActive(last.fx, "Choice", true, false);
    use.on(*last.effect);
    for (auto* machine : last.effect->getAllBelow<StateMachine>()) machine->setBool("isOut", true);
    effects->ChangeIFxChildActive(last.fx, "Text", seed % 3 == 0, false);
    cast<CFX>(last.fx.get())->PauseAnimator(seed % 5 == 0);
    last.fx->setVisible(seed % 7 > 0);
    clock.step(0.02);
    // A frame passes before and after, so neither the changes above nor the next play fall into
    // the same frame as the end.
    last.fx->Destroy();
    clock.step(0.02);

    // The order counts: next asks first and so has the first claim on the effect just given back,
    // and fresh is asked for while next is in use.
    const Play next = play(way), fresh = play(way);
    ASSERT_TRUE(next.effect && fresh.effect);
    reused += next.effect == last.effect;  // renamed parts aren't found again
    // Read right after the start and again a second later, since something left running may need
    // time to show.
    for (int frames : {0, 30}) {
      clock.step(1 / 30., frames);
      auto lines = differences(readAll(*fresh.effect), readAll(*next.effect));
      // Particles and bounds differ by chance between two plays, and the sibling index depends on
      // what else hangs on the same parent.
      std::erase_if(lines, [](const std::string& line) {
        const bool isChance =
            line.find(".particles.") != line.npos || line.find(".bounds.") != line.npos;
        return isChance || line.starts_with("Transform.siblingIndex");
      });
      EXPECT_THAT(lines, testing::IsEmpty()) << frames << " frames later";
    }
    // These are destroyed, not given back, so the next round can't get an effect that this one has
    // used.
    for (const Play& play : {last, next, fresh}) {
      destroy(play.effect);
      destroy(&play.holder->object());
    }
    clock.step(0.02);
    log.take();
  }
  // Without a single real reuse, the comparisons above would have set new effects against new ones
  // and proved nothing.
  EXPECT_GT(reused, 0);
}

// What parts set up when they are created is there again, and nothing goes on that scripts began.
TEST_F(SecondUses, BeginAnew) {
  const Ref<Font> font = makeFixedFont();
  auto write = [&](Label& label) {
    label.setFont(font);
    label.setText("You have won");
    label.setAlignment(TextAnchor::MiddleCenter);
    label.setTruncate(true);
  };
  auto add = [](SceneObject& object) { return SceneObject::create("Part", &object.transform()); };
  const struct {
    const char* what;
    // The design goes into the template and so into both copies; the use happens to one copy
    // alone. Either may be empty.
    std::function<void(SceneObject&)> design, use;
  } cases[] = {
      {"alignment", [](auto& text) { text.template add<LocalizeLayoutText>(); }, {}},
      {"letters that fit", [](auto& text) { text.template add<TextFontSizeFitter>(); }, {}},
      {"width of a text that is cut",
       [&](auto& text) {
         auto* label = add(text)->template add<TruncateWithSuffixText>();
         write(*label);
         // Narrow, so that the text is cut and the part has a width to work out at its start,
         // which must be there again after renewal.
         label->renderWidth = 50;
       },
       {}},
      {"outline of a button",
       [&](auto& text) {
         SceneObject::create("ScalePivot", &text.transform());
         text.template add<OutlineOpt>()->setEffectColor({1, 0, 0, 1});
         text.template add<QGUIScaleEffectUnit>();
         text.template add<GeneralButtonComp>()->m_RefText = text.template get<Label>();
       },
       {}},
      {"hidden coin",
       [&](auto& text) {
         auto* coins = text.template add<CoinFlyEffectMgr>();
         coins->Effect = text.template add<CoinFlyEffect>();
         coins->CoinPrefab = add(text);
         coins->GameObjectPool = add(text);
       },
       {}},
      {"hidden count",
       [&](auto& text) {
         setField(*text.template add<BalloonState>(), "m_RemainCount1", Value(add(text)));
       },
       {}},
      {"names of presets",
       [](auto& text) {
         text.template add<MultiColorCtrl>();
         text.template add<MultiImageSourceCtrl>();
       },
       [](auto& text) {
         text.template get<MultiColorCtrl>()->setColorName("gold");
         text.template get<MultiImageSourceCtrl>()->setSourceName("gold");
       }},
      {"frame of an animation", [&](auto& text) { add(text)->template add<Image>(); },
       [](auto& text) {
         // The override comes from the use and not from the template, so renewal has to take it
         // off again.
         text.template getBelow<Image>()->setOverrideSprite(make<Sprite>(nullptr, Rect()));
       }},
      {"typewriter",
       {},
       [](auto& text) { text.template add<Letterfall>()->TypeText("Once", true, 0.1f); }},
      {"sum", {}, [](auto& text) { text.template add<NumberScroll>()->StartScroll(0, 90, 5); }},
      {"number", {}, [](auto& text) { text.template add<QGUINumJump>()->Play(0, 90, 5, "", {}); }},
      {"designed number", [](auto& text) { text.template add<QGUINumJump>()->endNum = 7; },
       [](auto& text) { text.template get<QGUINumJump>()->Play(0, 90, 5, "", {}); }},
      {"dots",
       {},
       [](auto& text) { text.template add<SimpleTextTyper>()->StartTyperEffect(true, 1); }},
      {"outline of a text that has gone", add,
       [](auto& text) {
         // The outline outlives the label it was added to, and renewal has to cope with that. In
         // the template this child has neither.
         SceneObject& part = text.transform().child(0)->object();
         auto* label = part.template add<Label>();
         part.template add<OutlineOpt>();
         destroy(label);
       }},
      {"countdown that was never seen",
       {},
       [](auto& text) {
         // Turned off before the timer is added, so the countdown is started on a part that has
         // never been active.
         text.setActive(false);
         text.template add<CountDownTimer>()->StartCountDown(90, {});
       }},
      {"animation",
       {},
       [](auto& text) {
         UIAnimation::CreateAnimation(UIAnimation::Type::ScaleX, &text, false, 0, 9, 5)->Play();
       }},
      {"way of an animation",
       [](auto& text) {
         auto* way = text.template add<AnimatorPositionDeform>();
         way->_MoveObeject = &text.transform();
         // The use below gives another end, (0, 9, 0), and that one must not stay.
         way->_EndPosition = {1, 0, 0};
       },
       [](auto& text) {
         text.template get<AnimatorPositionDeform>()->StartDeform({}, {0, 9, 0});
       }},
  };
  for (auto& [what, design, use] : cases) {
    SCOPED_TRACE(what);
    const Ref<SceneObject> source = SceneObject::createTemplate("Effect");
    write(*source->add<Label>());
    if (design) design(*source);
    const Ref<SceneObject> used = copy(source), fresh = copy(source);
    // One frame for both copies, so that what the parts set up at their start is done before the
    // use.
    clock.step(0.02);
    if (use) use(*used);
    clock.step(0.02);
    // The object is off during renewal, so turning it on afterwards begins its second life.
    used->setActive(false);
    ASSERT_TRUE(renew(*used, *source));
    used->setActive(true);
    // Ten frames make 0.2 seconds, time enough for a typewriter or counter that still ran to
    // change the text.
    clock.step(0.02, 10);
    auto lines = differences(readAll(*fresh), readAll(*used));
    // Parts that a use has added may still be there where the fresh copy has none. What counts is
    // that they leave the rest alone.
    std::erase_if(lines, [](auto& line) {
      return line.ends_with("not missing") || line.starts_with("RectTransform.siblingIndex");
    });
    EXPECT_THAT(lines, testing::IsEmpty());
  }
}

}  // namespace
}  // namespace kvrn
