// Players' heads, toggles and other widgets.
#include "core/logger.h"
#include "engine/canvas/canvas.h"
#include "engine/widgets/toggle.h"
#include "ui/controls/head_comp.h"
#include "ui/lists/rect_clip_sync.h"
#include "ui/manager/elements.h"
#include "ui/manager/texture_utility.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

namespace {

// One that is marked as destroyed is found until the frame ends.
HeadComp* livingHead(SceneObject& go) {
  for (auto* head : go.getAll<HeadComp>()) {
    // The first head not marked is taken. Null means that there is none or that all are marked,
    // and attachHead then adds a new one.
    if (!head->IsMarkDestroy()) return head;
  }
  return nullptr;
}

// Takes the head that is there, or sets up a new one.
template <class SetUp>
HeadComp* attachHead(SceneObject* go, const Value& ownerId, SetUp setUp) {
  if (!go) {
    D::LogError("Motor_AddHeadComp=====no go");
    return nullptr;
  }
  // Held in a Ref, since the calls below may end the head; it is tested again before the object is
  // switched on.
  Ref<HeadComp> head = livingHead(*go);
  const bool isNew = !head;
  if (isNew) head = go->add<HeadComp>();
  // The owner is set on a reused head as well, which is how one head passes to another player. The
  // mask, canvas and clipping from setUp are applied to new heads only, so a later call with
  // another mask doesn't change them.
  head->SetOwnerId(ownerId);
  if (isNew) {
    // Has to come before InitComponent, so that the head starts with its settings in place.
    setUp(*head);
    head->InitComponent();
  }
  if (head) head->object().setActive(true);
  return head;
}

}  // namespace

HeadComp* UIManager::Motor_AddHeadCompWithCanvas(const Value& ownerId, SceneObject* go,
                                                 SceneObject* wnd, RectClipSync* clipSync,
                                                 int32_t mask, bool weakRef) {
  if (auto& fix = hotfix<&UIManager::Motor_AddHeadCompWithCanvas>) {
    return fix(ownerId, go, wnd, clipSync, mask, weakRef);
  }
  return attachHead(go, ownerId, [&](HeadComp& head) {
    // The window may be left out; the head then gets no canvas.
    head.SetWndCanvas(wnd ? wnd->get<Canvas>() : nullptr);
    head.SetVisableInMask(mask);
    head.SetRectClipSync(clipSync);
  });
}

HeadComp* UIManager::Motor_AddHeadComp(const Value& ownerId, SceneObject* go, int32_t mask) {
  if (auto& fix = hotfix<&UIManager::Motor_AddHeadComp>) return fix(ownerId, go, mask);
  return attachHead(go, ownerId, [&](HeadComp& head) { head.SetVisableInMask(mask); });
}

HeadComp* UIManager::Motor_GetHeadComp(SceneObject* go, const std::string& path) {
  if (auto& fix = hotfix<&UIManager::Motor_GetHeadComp>) return fix(go, path);
  auto* head = _Motor_GetQGUIElement<HeadComp>(go, path, true);
  // The lookup may hit a head already marked as destroyed, so its object is searched again for a
  // living one. Only a failed lookup asks for a log, not the case where all are marked.
  return head ? livingHead(head->object()) : nullptr;
}

void UIManager::DestroyHeadComp(Object* obj) {
  if (auto& fix = hotfix<&UIManager::DestroyHeadComp>) return fix(obj);
  // An obj that is no HeadComp is ignored without a log.
  if (auto* head = cast<HeadComp>(obj)) head->DestroySelf();
}

static void Motor_SetQGUIToggleValue(Toggle* toggle, bool value, bool sendCallback) {
  if (!toggle) return D::LogError("!!! Motor_SetQGUIToggleValue toggle == null");
  toggle->set(value, sendCallback);
}

static void Motor_QGUIRotate(Transform* transform, Vec3 eulerAngles) {
  if (transform) transform->rotate(eulerAngles);
}

void UIManager::UpdateTexture2DData(Texture2D* tex_ref, const Bytes& strbuf, int32_t len) {
  if (auto& fix = hotfix<&UIManager::UpdateTexture2DData>) return fix(tex_ref, strbuf, len);
  // Zero and negative lengths have to stop here, as a negative one would become a huge size_t in
  // the cast below.
  if (!tex_ref || strbuf.empty() || len <= 0) {
    return D::LogError("UpdateTexture2DData: no texture or no data");
  }
  // Takes the smaller of the two, so the copy can't run past the buffer: with 100 bytes, a len of
  // 80 uses 80 and a len of 500 uses 100.
  const size_t size = std::min(strbuf.size(), static_cast<size_t>(len));
  // The picture is altered only after it was decoded; on a failure that step is skipped.
  if (tex_ref->decode(Bytes(strbuf.begin(), strbuf.begin() + size))) {
    CTextureUtility::DisturbCaptchaImage(*tex_ref, 0xFFFFFF, 0);
  }
}

void UIManager::Traceback(const std::string& msg) {
  // Not a static method, so the replacement gets this as its first argument.
  if (auto& fix = hotfix<&UIManager::Traceback>) return fix(this, msg);
  m_Traceback(msg);
}

void UIManager::describeHeads(Class<UIManager>& c) {
  c.methods<&UIManager::Motor_AddHeadCompWithCanvas, &UIManager::Motor_AddHeadComp,
            &UIManager::Motor_GetHeadComp, &UIManager::DestroyHeadComp, &Motor_SetQGUIToggleValue,
            &Motor_QGUIRotate, &UIManager::UpdateTexture2DData, &UIManager::Traceback>();
}

}  // namespace kvrn
