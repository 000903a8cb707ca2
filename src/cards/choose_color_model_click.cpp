/*
 * Runs the choice of a colour from the models' appearance to their removal. Starting finds and
 * hides the models, keeps a copy of each look and plays the first clip; touches are only reported
 * to the scripts, and a click comes in through OnModelClick() or PlayClickAnim(). The click starts
 * a countdown to PlayChangeColorAnim(), which starts further countdowns: one for each other model
 * to take the chosen look, and two for the end. The flags ChoosingColor and ChangingColorModel and
 * the routine handles tie these steps together, so whoever stops a countdown must also mind the
 * flags.
 */
#include "cards/choose_color_model_click.h"

#include "core/defines.h"
#include "core/script/lua_notify_handler.h"
#include "engine/animation/clip_player.h"
#include "engine/base/log.h"
#include "engine/base/scalars.h"
#include "engine/base/text.h"
#include "engine/canvas/pointer_events.h"
#include "engine/frame/clock.h"
#include "engine/render/camera.h"
#include "engine/render/material.h"
#include "engine/render/renderer.h"
#include "fx/render_object.h"
#include "fx/render_object_tag.h"

namespace kvrn {

namespace {

using Color = ChooseColorModelClick::ZoloColorIndex;

constexpr int32_t kModels = ChooseColorModelClick::kModels;
constexpr const char* kColors[kModels] = {"Red", "Yellow", "Green", "Blue"};

// The model that a collider's name speaks of, -1 for none.
int32_t modelOf(const std::string& name) {
  for (int32_t i = 0; i < kModels; ++i) {
    // "Card_Blue" gives 3. Case counts, and so does the underscore.
    if (name.ends_with(std::string("_") + kColors[i])) return i;
  }
  return -1;
}

// What carries the look of a model; none when something is missing.
SceneObject* bodyOf(const CRenderObject* model) {
  if (!model || !model->m_MainObject) return nullptr;
  Transform* body = model->m_MainObject->transform().find("body01");
  return body ? &body->object() : nullptr;
}

Ref<Material> lookOf(const CRenderObject* model) {
  const SceneObject* body = bodyOf(model);
  // Hidden models are searched as well, because they are inactive until they are first shown.
  auto* skin = body ? body->getBelow<SkinnedMeshRenderer>(Search::InactiveToo) : nullptr;
  return skin ? skin->sharedMaterial() : nullptr;
}

// A wait of 0 still takes a frame, since the test lets 0 through. With 0.1 s and frames of 0.03 s,
// `left` goes 0.07, 0.04, 0.01, -0.02, and the action runs after the fourth frame.
Routine countDown(float left, Callback<void()> action) {
  while (left >= 0) {
    left -= engine::clock().frameTime();
    co_await nextFrame();
  }
  action();
}

Routine showNextFrame(Ref<CRenderObject> model) {
  co_await nextFrame();
  // Checked after the wait, as the model may have lost its main object in that frame.
  if (model && model->m_MainObject) model->m_MainObject->setActive(true);
}

}  // namespace

// --- The models ---

void ChooseColorModelClick::onStarted() {
  firstFrame_ = engine::clock().frame();
  // The places must exist before setUpModel() writes to them by index. A model that isn't found
  // leaves its place null.
  renderObjects.resize(kModels);
  for (int32_t i = 0; i < kModels; ++i) setUpModel(i);
  m_Camera = Camera::main();
  PlayBornAnim();
}

void ChooseColorModelClick::setUpModel(int32_t index) {
  Transform* root = transform().find(std::string("LocalTransform/") + kColors[index] + "Root");
  if (!root) return;
  const Ref<CRenderObject> model = renderObjects[index] = root->object().add<CRenderObject>();
  auto* player = root->object().getBelow<ClipPlayer>(Search::InactiveToo);
  if (!player) return;
  const Ref<SceneObject> animated = &player->object();
  model->InitAnimation(animated, "");
  // This has to come before lookOf(), which reaches the body through the main object.
  model->setMainObject(animated);
  if (const Ref<Material> look = lookOf(model)) {
    // A copy, so that ResetChangeColorModelEffect() can bring back the look after another has been
    // put on.
    m_CacheMatArray[index] = make<Material>(look.get());
  }
  animated->setActive(false);
}

CRenderObject* ChooseColorModelClick::model(int32_t index) const {
  const bool isThere = index >= 0 && static_cast<size_t>(index) < renderObjects.size();
  // Null stands for an index out of range as well as for a model that wasn't found, so callers
  // need only one check.
  return isThere ? renderObjects[index].get() : nullptr;
}

void ChooseColorModelClick::PlayBornAnim() {
  // Goes through a copy, so that a change to the public list during these calls can't upset the
  // loop.
  for (const Ref<CRenderObject>& model : std::vector(renderObjects)) {
    if (!model) continue;
    startRoutine(*this, showNextFrame(model));
    model->DoAni(Tbl_BornAnim, false, 0, 0, 1, true, LayerDefine::Effect_OutlineLight);
  }
}

void ChooseColorModelClick::SetMaterialTexture(CRenderObject* ro, Material* mat) {
  const SceneObject* body = bodyOf(ro);
  if (!body || !mat)
    return log::info("SetMaterialTexture: the model, its body or its look is missing");
  // The model gets its own copy, shared by its skins; the material passed in, perhaps one from
  // m_CacheMatArray, isn't handed to them.
  const Ref<Material> look = make<Material>(mat);
  for (auto* skin : body->getAllBelow<SkinnedMeshRenderer>()) skin->setMaterial(look);
}

// --- From the click to the end ---

void ChooseColorModelClick::restart(RoutineHandle& handle, float delay, Callback<void()> action) {
  // The old countdown stops first, so one handle never stands for two of them.
  stopRoutine(std::exchange(handle, nullptr));
  handle = startRoutine(*this, countDown(delay, std::move(action)));
}

void ChooseColorModelClick::PlayClickAnim(int32_t idx) {
  // Refused from the click until the change is over; PlayChangeColorAnim() turns the first flag
  // into the second.
  if (ChangingColorModel || ChoosingColor) return;
  ChoosingColor = true;
  const std::string index = std::to_string(idx);
  if (idx < 0 || idx >= kModels) log::error("illegal index:" + index);
  CRenderObject* clicked = model(idx);
  if (!clicked) return log::error("renderObject is null! index:" + index);
  clicked->DoAni(Tbl_ClickAnim, false, DefaultAniDelay, 0, 1, true,
                 LayerDefine::Effect_OutlineLight);
  changeAfterClick(idx);
}

void ChooseColorModelClick::OnModelClick(const std::string& name) {
  const int32_t index = modelOf(name);
  // A name without a known colour gives -1 and so no model; countdowns already under way then go
  // on.
  if (!model(index)) return;
  DestoryClickTick();
  DestroyAllChangeColorTick();
  PlayClickAnim(index);
  changeAfterClick(index);
}

// Without a clip for the click, nothing changes.
void ChooseColorModelClick::changeAfterClick(int32_t index) {
  // The model must exist; both callers have checked that.
  const float length = model(index)->GetAniFrameTime(Tbl_ClickAnim);
  if (!(length > 0)) return;
  // A ChangeColorFrame of 15 gives 0.5 s. One of 10 gives 0.3333 s, which is then cut to 0.333.
  const float delay = ChangeColorFrame >= 1 ? ChangeColorFrame / 30.f : length;
  restart(m_ClickTick, std::trunc(delay * 1000) / 1000, [this, index] {
    // Models count from 0, but None takes 0 in the enumeration, hence the 1.
    PlayChangeColorAnim(static_cast<Color>(index + 1));
    DestoryClickTick();
  });
}

void ChooseColorModelClick::PlayChangeColorAnim(ZoloColorIndex idx) {
  ChoosingColor = false;
  DestroyAllChangeColorTick();
  ChangingColorModel = true;
  // This wait is as long as the last one below. finish() removes the object only while
  // ChangingColorModel is set, and the other clears it, so the order in which they run matters.
  restart(m_HideChangeColorModelEffectTick, GetOneLoopTime() / 1000.f, [this] { finish(); });

  const auto chosen = static_cast<int32_t>(idx);
  // Read once, before any model changes; the countdowns share it and keep it alive.
  const Ref<Material> look = lookOf(model(chosen - 1));
  for (int32_t i = 0; i < kModels - 1; ++i) {
    // Goes round from the model after the chosen one: Yellow is 2 and gives 3, 4 and 1, so Green,
    // Blue and Red. By default they change after 0, 200 and 400 ms.
    const auto other = static_cast<Color>((chosen + i) % kModels + 1);
    restart(m_ChangeColorTick[i], i * GetOneDuration() / 1000.f,
            [this, other, look] { changeColor(other, look); });
  }
  restart(m_ChangeColorTick.back(), GetOneLoopTime() / 1000.f,
          [this] { ChangingColorModel = false; });
}

void ChooseColorModelClick::changeColor(ZoloColorIndex color, const Ref<Material>& material) {
  const Ref<CRenderObject> changing = model(static_cast<int32_t>(color) - 1);
  SetMaterialTexture(changing, material);
  if (!changing) return;
  int32_t layer = 0;
  for (const std::string& clip : split(Tbl_ChangeColorAnim, ";")) {
    // Each clip gets a layer of its own, so none replaces another. An empty piece, as in "a;;b",
    // uses up no layer: b is on 1.
    if (!clip.empty()) changing->DoAni(clip, false, DefaultAniDelay, 0, 1, true, layer++);
  }
}

void ChooseColorModelClick::finish() {
  if (ChangingColorModel) HideEffect();
  // The scripts are told even when the object wasn't removed.
  notifyGuarded<&LuaNotifyHandler::ChooseColorModelFinish>();
}

void ChooseColorModelClick::HideEffect() {
  ChangingColorModel = false;
  // Both flags are set to what HideChangeColorModelEffect() demands; otherwise it would return
  // without doing anything.
  ChangeColorModelEffectExist = true;
  HideChangeColorModelEffect();
}

void ChooseColorModelClick::HideChangeColorModelEffect() {
  if (ChangingColorModel || !ChangeColorModelEffectExist) return;
  DestroyAllChangeColorTick();
  stopRoutine(std::exchange(m_HideChangeColorModelEffectTick, nullptr));
  DestoryClickTick();
  // Cleared so that a second call stops at the check above.
  ChangeColorModelEffectExist = false;
  destroy(&object());
}

void ChooseColorModelClick::ResetChangeColorModelEffect() {
  DestroyAllChangeColorTick();
  stopRoutine(std::exchange(m_HideChangeColorModelEffectTick, nullptr));
  ChangingColorModel = ChangeColorModelEffectExist = false;
  for (int32_t i = 0; i < kModels; ++i) {
    SetMaterialTexture(model(i), m_CacheMatArray[i]);
    if (model(i)) model(i)->SetCurAniName("");
  }
}

void ChooseColorModelClick::DestroyAllChangeColorTick() {
  for (RoutineHandle& tick : m_ChangeColorTick) stopRoutine(std::exchange(tick, nullptr));
}

void ChooseColorModelClick::DestoryClickTick() { stopRoutine(std::exchange(m_ClickTick, nullptr)); }

int32_t ChooseColorModelClick::GetOneDuration(int32_t) {
  constexpr float kLongest = 60;
  // Limited before the multiplication, so the result fits the integer. Halves go to the even
  // number: 0.0625 s is 62.5 and gives 62.
  return static_cast<int32_t>(roundHalfEven(clamp(Tbl_Duration, 0, kLongest) * 1000));
}

int32_t ChooseColorModelClick::GetOneLoopTime() {
  // With 200 ms each this is 1000. The last model starts to change at 400, which leaves its clip
  // the other 600.
  return 2 * GetOneDuration() + GetAfterLoopShowTime();
}

// --- Touches ---

// A tap that has brought the models is none of theirs.
void ChooseColorModelClick::onLateUpdate() {
  if (engine::clock().frame() != firstFrame_) routeTouches(fMoveDeltaMagValue);
}

// The name of the collider, "" without any.
std::string ChooseColorModelClick::modelAt(Vec2 position) const {
  for (const RayHit& hit : hitsAt(position)) {
    const std::string& name = hit.object()->name();
    // Colliders that don't bear a colour are passed over; the first that does settles it, even if
    // its tag makes the answer "".
    if (modelOf(name) < 0) continue;
    auto* tag = hit.object()->get<CRenderObjectTag>();
    const bool isModel = tag && (tag->tag == RenderObjectTag::ColourAndDraw ||
                                 tag->tag == RenderObjectTag::ColourChoice);
    return isModel ? name : "";
  }
  return "";
}

void ChooseColorModelClick::OnFingerDown(int32_t fingerIdx, Vec2 position) {
  // Without pointer events the finger isn't even noted. When noteDown() returns true, the scripts
  // hear nothing of the touch.
  if (!PointerEvents::current() || noteDown(fingerIdx, position)) return;
  const std::string touched = modelAt(position);
  if (!touched.empty()) notifyGuarded<&LuaNotifyHandler::InputHandler_OnTouchOnObject>(touched);
}

void ChooseColorModelClick::OnFingerMove(const Touch& touch) {
  noteMove(touch, FixTouchDelta(touch));
}

void ChooseColorModelClick::OnFingerUp(int32_t fingerIdx, Vec2 position) {
  // Asked before noteUp() is told that the finger has gone.
  const std::string tapped = isTap(fingerIdx) ? modelAt(position) : "";
  if (!tapped.empty()) notifyGuarded<&LuaNotifyHandler::InputHandler_OnTapOnObject>(tapped);
  noteUp(fingerIdx, position);
}

static const Enumeration colors(
    "ChooseColorModelClick.ZoloColorIndex",
    constants<Color::None, Color::Red, Color::Yellow, Color::Green, Color::Blue>);

void ChooseColorModelClick::describe(Class<ChooseColorModelClick>& c) {
  using M = ChooseColorModelClick;
  c.name("ChooseColorModelClick").base<Component>();
  c.field<&M::fMoveDeltaMagValue>();
  c.field<&M::fingerInfos>().stored(false);
  // Comes from the shared InputHelper, so it is the same for every instance.
  c.property<[](const M&) { return InputHelper::TouchList; }>("CurFrameTouches");
  c.fields<&M::m_DragXFactor, &M::m_DragZFactor>();
  c.field<&M::nonFromUITouchFingerId>().stored(false);
  c.field<&M::yesFromUITouchFingerId>().stored(false);
  c.field<&M::m_Camera>().stored(false);
  c.field<&M::renderObjects>().stored(false);
  c.fields<&M::ChangeColorFrame, &M::DefaultAniDelay, &M::Tbl_Duration, &M::Tbl_BornAnim,
           &M::Tbl_ClickAnim, &M::Tbl_ChangeColorAnim>();
  // The three flags belong to a running choice and aren't stored, unlike the settings above.
  c.field<&M::ChoosingColor>().stored(false);
  c.field<&M::ChangingColorModel>().stored(false);
  c.field<&M::ChangeColorModelEffectExist>().stored(false);
  c.methods<&M::PlayBornAnim, &M::PlayClickAnim, &M::OnModelClick, &M::PlayChangeColorAnim,
            &M::SetMaterialTexture, &M::HideEffect, &M::HideChangeColorModelEffect,
            &M::ResetChangeColorModelEffect, &M::DestroyAllChangeColorTick, &M::DestoryClickTick,
            &M::GetOneDuration, &M::GetOneLoopTime, &M::GetAfterClickDelay,
            &M::GetAfterLoopShowTime, &M::GetFingerInfo, &M::OnFingerDown, &M::OnFingerMove,
            &M::OnFingerUp, &M::FixTouchDelta>();
}

}  // namespace kvrn
