/*
 * Puts a timeline on a scene object and ties its tracks and named references to objects found by
 * path below it. Restore hands the asset's data to the object's director and looks each path up
 * with findNode, which also gives the found object a StateMachine. RestoreForEditor makes sure of
 * a director, runs Restore and then starts playing.
 */
#include "media/timeline_script_object.h"

#include "engine/animation/state_machine.h"

namespace kvrn {

namespace {

SceneObject* findNode(SceneObject& root, const std::string& path) {
  Transform* found = path == "-" ? nullptr : root.transform().find(path);
  if (!found) return nullptr;
  found->object().getOrAdd<StateMachine>();
  return &found->object();
}

}  // namespace

void TimelineScriptObject::Restore(SceneObject* obj) {
  auto* director = obj ? obj->get<Director>() : nullptr;
  if (!director) return;
  director->setTimeline(m_Playable);
  director->wrapMode = m_WrapMode;
  for (auto& [track, path] : m_ObjLst) {
    if (SceneObject* node = findNode(*obj, path)) director->setBinding(track.as<Track>(), node);
  }
  for (auto& [name, path] : m_ExpLst) {
    if (SceneObject* node = findNode(*obj, path)) director->setReference(name, node);
  }
}

void TimelineScriptObject::RestoreForEditor(SceneObject* obj) {
  if (!obj) return;
  // Comes before Restore, which does nothing without a director. Playing comes last, so that the
  // bindings are in place when it starts.
  auto* director = obj->getOrAdd<Director>();
  Restore(obj);
  director->play();
}

void TimelineScriptObject::Refs::describe(Class<Refs>& c) {
  c.name("TimelineScriptObject.Refs");
  c.fields<&Refs::Key, &Refs::NodePath>();
}

void TimelineScriptObject::ExposedRef::describe(Class<ExposedRef>& c) {
  c.name("TimelineScriptObject.ExposedRef");
  c.fields<&ExposedRef::Name, &ExposedRef::NodePath>();
}

void TimelineScriptObject::describe(Class<TimelineScriptObject>& c) {
  c.name("TimelineScriptObject").base<Asset>();
  c.fields<&TimelineScriptObject::m_ObjLst, &TimelineScriptObject::m_ExpLst,
           &TimelineScriptObject::m_Playable, &TimelineScriptObject::m_WrapMode>();
  c.methods<&TimelineScriptObject::Restore, &TimelineScriptObject::RestoreForEditor>();
}

}  // namespace kvrn
