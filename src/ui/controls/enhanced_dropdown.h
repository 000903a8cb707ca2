// A drop-down that tells when its list has opened.
#pragma once

#include "core/logger.h"
#include "engine/widgets/drop_down.h"

namespace kvrn {

using namespace engine;

// Hands the list of an opened drop-down to a callback as soon as the blocker behind it exists.
// buildList remembers the list it has made and buildBlocker passes it on, so the list has to be
// built first; otherwise the callback would get the one from the last opening.
class EnhancedDropdown final : public DropDown {
 public:
  static void describe(Class<EnhancedDropdown>& c) {
    c.name("EnhancedDropdown").base<DropDown>();
    c.field<&EnhancedDropdown::mDropdownList>().stored(false);
    c.field<&EnhancedDropdown::mAfterCreateBlockerAction>();
    c.method<&EnhancedDropdown::RegisterCreateBlocker>();
  }

  Ref<SceneObject> mDropdownList;  // the last one
  Callback<void(SceneObject*)> mAfterCreateBlockerAction;

  void RegisterCreateBlocker(const Callback<void(SceneObject*)>& action) {
    // There is room for one callback: a new one replaces the old.
    mAfterCreateBlockerAction = action;
  }

  SceneObject* buildList(SceneObject* listTemplate) override {
    mDropdownList = DropDown::buildList(listTemplate);
    return mDropdownList;
  }
  SceneObject* buildBlocker(Canvas* root) override {
    const Ref<SceneObject> blocker = DropDown::buildBlocker(root);
    D::guarded([&] { mAfterCreateBlockerAction(mDropdownList); });
    return blocker;
  }
};

}  // namespace kvrn
