// Lists that make rows only for what is in view, and have the scripts fill them.
#pragma once

#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

class BetterListView final : public Component {
 public:
  static void describe(Class<BetterListView>& c) { c.name("BetterListView").base<Component>(); }
};

// Its rows differ in size.
class MutableBetterListView final : public Component {
 public:
  static void describe(Class<MutableBetterListView>& c) {
    c.name("MutableBetterListView").base<Component>();
  }
};

// Its rows are lists themselves.
class NestedListScrollView final : public Component {
 public:
  static void describe(Class<NestedListScrollView>& c) {
    c.name("NestedListScrollView").base<Component>();
  }
};

// One of those.
class NestedListScrollViewChildList final : public Component {
 public:
  static void describe(Class<NestedListScrollViewChildList>& c) {
    c.name("NestedListScrollViewChildList").base<Component>();
  }
};

class BetterGridView final : public Component {
 public:
  static void describe(Class<BetterGridView>& c) { c.name("BetterGridView").base<Component>(); }
};

// Lets an animation scroll the list beside it.
class ListViewPositionValue final : public Component {
 public:
  static void describe(Class<ListViewPositionValue>& c) {
    c.name("ListViewPositionValue").base<Component>();
  }
};

}  // namespace kvrn
