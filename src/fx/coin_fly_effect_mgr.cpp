/*
 * Plays bursts of coins that scatter around a source, wait, and fly to a target, with a text
 * rising beside them. PlayEffect() checks its parts, sends off a copy of the text and calls
 * Play(), which makes the coins and leaves the burst in waiting_. onEnabled() takes it from there
 * and launches the coins one by one; land() counts them down and calls the finish callback after
 * the last. An effect has one burst at a time, and m_Coins, flying_ and onFinish_ belong to it.
 */
#include "fx/coin_fly_effect_mgr.h"

#include "core/logger.h"
#include "engine/base/random.h"
#include "engine/canvas/graphic_tweens.h"
#include "engine/frame/transform_tweens.h"
#include "engine/scene/renewal.h"

namespace kvrn {

// --- CoinFlyEffect ---

void CoinFlyEffect::Init(SceneObject* gameObjectPool,
                         const std::vector<Ref<SceneObject>>& prefabList) {
  if (!gameObjectPool) return;
  // Pool and prefabs are templates and stay inactive; Play() turns on the copies it makes.
  gameObjectPool->setActive(false);
  GameObjectPool = &gameObjectPool->transform();
  ResPrefab = prefabList;
  for (const auto& prefab : prefabList) {
    if (prefab) prefab->setActive(false);
  }
}

void CoinFlyEffect::SetFlyTextGo(SceneObject* go) {
  if (go) FlyTextGo = go;
}

void CoinFlyEffect::Play(int32_t type, Vec3 source, Vec3 target, int32_t count, float radiusExt,
                         float localScale, const Callback<void(int32_t)>& onFinish) {
  // Ends an earlier burst that is still under way: its coins go, and its callback is dropped
  // without a call.
  Clear();
  constexpr int32_t kMostCoins = 1000;
  count = std::min(count, kMostCoins);
  // A type outside the list, negative ones included, throws here, before a coin is made.
  const SceneObject* prefab = ResPrefab.at(static_cast<size_t>(type)).get();
  const float distance = glm::distance(source, target);
  // The radius is a percentage of the way: over a distance of 500, a Radius of 20 and a radiusExt
  // of 10 scatter up to 150 wide.
  const float radius = distance * (Radius + radiusExt) / 100;
  for (int32_t i = 0; i < count; ++i) {
    Random random(static_cast<uint64_t>(i));  // so that all bursts scatter alike
    Vec3 offset = random.insideUnitSphere();
    // Every third coin comes from the surface of the sphere, which fills the rim more. Dropping z
    // below flattens the ball to a disc at the depth of the source.
    if (i % 3 == 0) offset = random.onUnitSphere();
    SceneObject* coin = copy(prefab, source, Quat(1, 0, 0, 0), &transform());
    coin->transform().setLocalScale(Vec3(localScale));
    coin->setActive(true);
    m_Coins.push_back({&coin->transform(), source + Vec3(Vec2(offset) * radius, 0), nullptr});
  }
  if (FlyTextGo && FlyTextGo->transform().parent()) {
    FlyTextGo->transform().setSiblingIndex(FlyTextGo->transform().parent()->siblingIndex());
  }
  flying_ = count;
  onFinish_ = onFinish;
  // For a distance of 600 at Speed 1200 this is 0.3 + 0.5 = 0.8 s. start() takes 0.2 off again, so
  // the 0.3 keeps the flight longer than nothing even at distance 0.
  const float flightTime = 0.3f + (Speed > 0 ? distance / Speed : 0);
  waiting_ = {target, flightTime, localScale};
  // On an inactive object the burst stays in waiting_ until onEnabled() runs; the exchange there
  // keeps it from being launched twice.
  if (object().isActive()) onEnabled();
}

void CoinFlyEffect::onEnabled() {
  if (const auto burst = std::exchange(waiting_, {})) startRoutine(*this, launch(this, *burst));
}

// One in each frame, from the last to the first.
Routine CoinFlyEffect::launch(Ref<CoinFlyEffect> self, Burst burst) {
  // The routine outlives the call that started it, so it has its own reference and its own copy of
  // the burst.
  for (size_t left = self->m_Coins.size(); left-- > 0;) {
    self->start(self->m_Coins[left], burst);
    co_await nextFrame();
  }
}

void CoinFlyEffect::start(Coin& coin, const Burst& burst) {
  // A coin that is gone before its turn still counts as landed, or flying_ would not reach 0 and
  // the callback would not come.
  if (!coin.transform) return land(nullptr);
  Transform& place = *coin.transform;
  coin.flight = make<Sequence>();
  auto append = [&](const Ref<Tween>& tween, int ease) {
    tween->setEase(ease);
    coin.flight->append(tween);
  };
  const PathOptions path{.kind = PathKind::CatmullRom};
  // Out in 0.2 s, a rest of 0.8 s, the flight, then a swell to 1.08 in 0.2 s and a shrinking to
  // nothing in 0.09 s. With a flightTime of 0.8 the flight takes 0.6 s and the whole 1.89 s.
  append(tweenPath(place, {coin.scatteredTo}, 0.2f, path), ease::OutQuart);
  coin.flight->appendPause(0.8f);
  append(tweenPath(place, {burst.target}, burst.flightTime - 0.2f, path), ease::InOutSine);
  append(tweenScale(place, Vec3(1.08f * burst.localScale), 0.2f), ease::OutQuart);
  append(tweenScale(place, Vec3(0), 0.09f), ease::Linear);
  // Holds the transform and not the Coin, since m_Coins may be emptied before this runs.
  coin.flight->appendCallback([self = Ref(this), landed = coin.transform] {
    if (self) self->land(landed);
  });
}

void CoinFlyEffect::land(const Ref<Transform>& coin) {
  if (coin) destroy(&coin->object());
  if (--flying_ > 0) return;
  // The list is emptied and the callback taken out before it is called, so that it can start a new
  // burst; done afterwards, this would wipe the new one's coins and callback.
  m_Coins.clear();
  std::exchange(onFinish_, nullptr)(1);
}

void CoinFlyEffect::Clear() {
  // The routine goes first, as launch() reads m_Coins by index. Flights are killed before their
  // coins are destroyed, so that no old coin counts against the next burst.
  stopRoutines(*this);
  waiting_.reset();
  onFinish_ = nullptr;
  for (Coin& coin : std::exchange(m_Coins, {})) {
    if (coin.flight) coin.flight->kill();
    if (coin.transform) destroy(&coin.transform->object());
  }
}

// Takes over the object and destroys it at the end, so callers pass a copy. It rises 50 while
// fading in for 0.5 s, stands for 1 s, and rises 50 more while fading out for 0.5 s.
void CoinFlyEffect::PlayTextFlyEffect(SceneObject* obj, const std::string& str) {
  auto* label = obj ? obj->get<Label>() : nullptr;
  if (!label) return;
  label->setText(str);
  label->setAlpha(0);
  const float start = obj->transform().localPosition().y;
  auto sequence = make<Sequence>();
  sequence->append(tweenLocalY(obj->transform(), start + 50, 0.5f));
  sequence->join(tweenAlpha(*label, 1, 0.5f));
  sequence->appendPause(1);
  sequence->append(tweenLocalY(obj->transform(), start + 100, 0.5f));
  sequence->join(tweenAlpha(*label, 0, 0.5f));
  sequence->appendCallback([text = Ref(obj)] { destroy(text.get()); });
}

// --- CoinFlyEffectMgr ---

void CoinFlyEffectMgr::onCreated() {
  if (GameObjectPool) GameObjectPool->setActive(false);
  if (Effect) Effect->Init(GameObjectPool, {CoinPrefab});
}

static const ListenerId renewing =
    onRenewed<CoinFlyEffectMgr>([](CoinFlyEffectMgr& self) { self.onCreated(); });

void CoinFlyEffectMgr::PlayEffect(int32_t num, const std::string& text,
                                  const Callback<void()>& finishCallback, SceneObject* textObj,
                                  Transform* startTransform, Transform* targetTransform,
                                  float radiusExt, float localScale) {
  // With no coin to land, the finish callback would have nothing to call it, so such a call ends
  // here without it.
  if (num <= 0) return;
  // What is passed is remembered, and a later call may leave it out.
  if (startTransform) StartTransform = startTransform;
  if (targetTransform) TargetTransform = targetTransform;
  if (textObj) TextObj = textObj;
  if (!CoinPrefab || !StartTransform || !TargetTransform || !GameObjectPool || !Effect) {
    return D::LogError("Wrong param. Please check");
  }
  // An empty list means that Init() has not run; Play() would throw on looking up type 0.
  if (Effect->ResPrefab.empty()) onCreated();  // it has yet to be shown
  if (TextObj) {
    SceneObject* flying = copy(TextObj.get(), StartTransform->position(),
                               TextObj->transform().rotation(), &transform());
    flying->transform().setLocalScale(Vec3(localScale));
    flying->setActive(true);
    Effect->SetFlyTextGo(flying);
    Effect->PlayTextFlyEffect(flying, text);
  }
  // Type 0 is CoinPrefab, the one entry that onCreated() hands to Init().
  Effect->Play(0, StartTransform->position(), TargetTransform->position(), num, radiusExt,
               localScale, [finishCallback](int32_t) { finishCallback(); });
}

void CoinFlyEffectMgr::Clear() {
  if (Effect) Effect->Clear();
  if (!CoinPrefab || !TextObj) return;
  // What it works with may lie below it.
  const Transform* kept[] = {&CoinPrefab->transform(),
                             &TextObj->transform(),
                             StartTransform.get(),
                             TargetTransform.get(),
                             GameObjectPool ? &GameObjectPool->transform() : nullptr,
                             Effect ? &Effect->transform() : nullptr};
  // Counts down, since destroying a child may move up those behind it. A child that holds one of
  // the kept parts stays as a whole.
  for (int i = transform().childCount(); i-- > 0;) {
    Transform* child = transform().child(i);
    const bool isKept = std::any_of(std::begin(kept), std::end(kept), [&](const Transform* part) {
      return part && part->isBelow(child);
    });
    if (!isKept) destroy(&child->object());
  }
}

// --- Descriptions ---

void CoinFlyEffect::describe(Class<CoinFlyEffect>& c) {
  c.name("CoinFlyEffect").base<Component>();
  c.fields<&CoinFlyEffect::Speed, &CoinFlyEffect::Radius, &CoinFlyEffect::ResPrefab>();
}

void CoinFlyEffectMgr::describe(Class<CoinFlyEffectMgr>& c) {
  c.name("CoinFlyEffectMgr").base<Component>();
  // A burst needs all of these but TextObj, without which the coins fly alone.
  c.fields<&CoinFlyEffectMgr::CoinPrefab, &CoinFlyEffectMgr::StartTransform,
           &CoinFlyEffectMgr::TargetTransform, &CoinFlyEffectMgr::GameObjectPool,
           &CoinFlyEffectMgr::TextObj, &CoinFlyEffectMgr::Effect>();
  c.methods<&CoinFlyEffectMgr::PlayEffect, &CoinFlyEffectMgr::Clear>();
}

}  // namespace kvrn
