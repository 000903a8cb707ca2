/*
 * Makes a copy of a template material, hands it to a graphic and destroys it with the component.
 * It does so on creation if AutoCreate is set, else when CreateMaterialIns is called. Renewal
 * drops the copy and runs the creation step again.
 */
#include "fx/parts/auto_create_material.h"

#include "engine/scene/renewal.h"

namespace kvrn {

void AutoCreateMaterial::onCreated() {
  if (!AutoCreate) return;
  if (!BindingGraphic) BindingGraphic = object().get<Graphic>();
  CreateMaterialIns();
}

static const ListenerId renewing = onRenewed<AutoCreateMaterial>([](AutoCreateMaterial& self) {
  self.DestroyMaterialIns();
  self.onCreated();
});

void AutoCreateMaterial::CreateMaterialIns() {
  // An existing copy stays, so a repeated call doesn't lose track of it.
  if (!BindingGraphic || !MatTempl || mMaterialIns) return;
  mMaterialIns = make<Material>(MatTempl.get());
  BindingGraphic->setMaterial(mMaterialIns);
}

// Emptying the field lets CreateMaterialIns make a new copy later.
void AutoCreateMaterial::DestroyMaterialIns() { destroy(std::exchange(mMaterialIns, nullptr)); }

void AutoCreateMaterial::describe(Class<AutoCreateMaterial>& c) {
  c.name("AutoCreateMaterial").base<Component>();
  c.fields<&AutoCreateMaterial::BindingGraphic, &AutoCreateMaterial::MatTempl,
           &AutoCreateMaterial::AutoCreate>();
  c.field<&AutoCreateMaterial::mMaterialIns>().stored(false);
  c.property<[](const AutoCreateMaterial& self) { return self.mMaterialIns; }>("MaterialIns");
  c.methods<&AutoCreateMaterial::CreateMaterialIns, &AutoCreateMaterial::DestroyMaterialIns>();
}

}  // namespace kvrn
