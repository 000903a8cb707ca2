// Timelines from content, with what they play on.
#pragma once

#include "engine/animation/director.h"
#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

// A node path names an object below the one that the timeline is put on ("Body/Arm"); "" is that
// one itself, "-" none.
class TimelineScriptObject final : public Asset {
 public:
  static void describe(Class<TimelineScriptObject>& c);

  struct Refs {
    static void describe(Class<Refs>& c);
    Ref<Object> Key;  // the track
    std::string NodePath;
  };
  // An object that the clips ask the director for.
  struct ExposedRef {
    static void describe(Class<ExposedRef>& c);
    std::string Name;
    std::string NodePath;
  };

  std::vector<Refs> m_ObjLst;
  std::vector<ExposedRef> m_ExpLst;
  Ref<Timeline> m_Playable;
  Director::WrapMode m_WrapMode = Director::WrapMode::Hold;

  // Gives the timeline to the object's director and binds what it plays on. Without a director, and
  // for a path that leads nowhere, nothing happens.
  void Restore(SceneObject* obj);
  // The same with a new director where there is none, which then plays.
  void RestoreForEditor(SceneObject* obj);
};

}  // namespace kvrn
