// A list whose rows all exist, and how rows come into view.
#pragma once

#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

class QGUIListView final : public Component {
 public:
  static void describe(Class<QGUIListView>& c) { c.name("QGUIListView").base<Component>(); }
};

// On a row: lets it appear.
class ItemAnimatorControllerBase : public Component {
 public:
  static void describe(Class<ItemAnimatorControllerBase>& c) {
    c.name("ItemAnimatorControllerBase").base<Component>();
  }
};

class QGUIListItemAnimatorController final : public ItemAnimatorControllerBase {
 public:
  static void describe(Class<QGUIListItemAnimatorController>& c) {
    c.name("QGUIListItemAnimatorController").base<ItemAnimatorControllerBase>();
  }
};

class ItemAnimatorControllerVertical final : public ItemAnimatorControllerBase {
 public:
  static void describe(Class<ItemAnimatorControllerVertical>& c) {
    c.name("ItemAnimatorControllerVertical").base<ItemAnimatorControllerBase>();
  }
};

}  // namespace kvrn
