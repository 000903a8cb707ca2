/*
 * Ties a component to its scene object, which supplies its name and transform, while LifeCycle
 * decides on its hooks.
 */
#include "engine/scene/component.h"

#include "engine/scene/life_cycle.h"
#include "engine/scene/scene_object.h"

namespace engine {

SceneObject* Component::newOwner_ = nullptr;

// The owner comes through a static, so derived constructors needn't pass it on. Taking it also
// clears it: each setting serves one component.
Component::Component() : object_(std::exchange(newOwner_, nullptr)) {
  if (!object_) throw std::logic_error("a component is made by adding it to a scene object");
}

Transform& Component::transform() const { return object_->transform(); }

const std::string& Component::name() const { return object_->name(); }
void Component::setName(const std::string& name) { object_->setName(name); }

void Component::setEnabled(bool enabled) {
  enabled_ = enabled;
  LifeCycle::refresh(*this);
}

void Component::onDestroy() {
  // Comes first, while the object still lists this component.
  LifeCycle::end(*this);
  std::erase_if(object_->components_, [this](auto& other) { return other.id() == id(); });
}

void Component::describe(Class<Component>& c) {
  c.name("Component").base<Object>();
  c.property<[](const Component& self) { return &self.object(); }>("object");
  c.property<[](const Component& self) { return &self.transform(); }>("transform");
  c.property<&Component::enabled, &Component::setEnabled>();
  c.property<&Component::isActive>();
}

}  // namespace engine
