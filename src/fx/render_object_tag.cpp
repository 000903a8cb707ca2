/*
 * Tells the scripts when a part of a shown model is clicked or pressed. Both pointer handlers ask
 * model() for the object two levels above and pass its name to the LuaNotifyHandler, and do
 * nothing when there is none. The rest makes the classes known by name.
 */
#include "fx/render_object_tag.h"

#include "core/script/lua_notify_handler.h"
#include "fx/scene/main_camera.h"

namespace kvrn {

void CRenderObjectTag::onCreated() {
  // Looked up once, at creation, so without a camera at that time it isn't set here.
  if (SceneObject* camera = CMainCamera::CamGo()) comOutlineLight = camera->get<OutlineLight>();
}

SceneObject* CRenderObjectTag::model() const {
  if (tag != RenderObjectTag::ColourAndDraw && tag != RenderObjectTag::ColourChoice) return nullptr;
  // Both the parent and the parent above it must exist, as a part hung less deep has no model to
  // name.
  Transform* parent = transform().parent();
  return parent && parent->parent() ? &parent->parent()->object() : nullptr;
}

void CRenderObjectTag::onPointerClick(PointerEvent*) {
  if (SceneObject* touched = model()) {
    notifyGuarded<&LuaNotifyHandler::InputHandler_OnPointerClickObject>(touched->name());
  }
}

void CRenderObjectTag::onPointerDown(PointerEvent*) {
  if (SceneObject* touched = model()) {
    notifyGuarded<&LuaNotifyHandler::InputHandler_OnPointerDownObject>(touched->name());
  }
}

static const Enumeration tags(
    "Kvrn.Engine.RenderObjectTag",
    constants<RenderObjectTag::ColourAndDraw, RenderObjectTag::ColourChoice>);

void CRenderObjectTag::describe(Class<CRenderObjectTag>& c) {
  c.name("Kvrn.Engine.CRenderObjectTag").base<Component>().implements<PointerHandler>();
  c.field<&CRenderObjectTag::tag>();
  c.field<&CRenderObjectTag::comOutlineLight>().stored(false);
  c.fields<&CRenderObjectTag::oldLayer, &CRenderObjectTag::newLayer>();
}

void ColliderTypes::describe(Class<ColliderTypes>& c) {
  c.name("ColliderTypes");
  c.field<&ColliderTypes::Ground>();
}

}  // namespace kvrn
