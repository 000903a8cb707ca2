/*
 * Four independent components that load a particle material, switch an image to white, fit a mask
 * texture to a rectangle, and turn a camera's outline light on and off. The first three act once
 * per start or call, and only the light follows its component being enabled and disabled.
 */
#include "fx/parts/material_parts.h"

#include "core/logger.h"
#include "engine/render/effect_renderers.h"
#include "fx/scene/main_camera.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

// --- AutoLoadMaterial ---

void AutoLoadMaterial::onCreated() {
  if (m_CompType == EComponentType::eParticleSystem) m_Particle = object().get<ParticleRenderer>();
}

void AutoLoadMaterial::onStarted() {
  if (m_CompType != EComponentType::eParticleSystem) return;
  if (!m_Particle) {
    return D::LogErrorFormat("LoadParticleMaterial error, m_Particle == null, path:{0}",
                             m_MaterialPath);
  }
  // Hidden before loading is requested, so that the particles aren't drawn without their material
  // in the meantime.
  m_Particle->object().setActive(false);
  // The component may be gone by the time the callback runs, hence the check of self.
  UIManager::LoadMaterialOnParticleRender(m_Particle, m_MaterialPath, [self = Ref(this)] {
    if (self) UIManager::RefreshParentUIParticle(&self->object());
  });
}

// --- ImageWhiteToggle ---

void ImageWhiteToggle::WhiteTrigger() {
  // The name marks a material made here, so a second call reuses it instead of making another. The
  // call reads enabled() at that moment and so has to come after the change.
  constexpr const char* kOwnMaterial = "cloneMat";
  if (!img) img = object().get<Image>();
  if (!img) return;
  if (mode != WhiteMode::CustomMat && img->material()->name() != kOwnMaterial) {
    auto material = make<Material>(Shader::find("UI/Default"));
    material->setName(kOwnMaterial);
    img->setMaterial(material);
  }
  img->material()->setNumber("_WhiteToggle", enabled());
  // A custom material stays on the image with its toggle at 0; in Sprite mode the own one is
  // dropped, and the next flash makes a new one.
  if (!enabled() && mode == WhiteMode::Sprite) img->setMaterial(nullptr);
}

// --- SimpleMask ---

void SimpleMask::onStarted() {
  // Finds scale and offset so that world position * scale + offset runs from 0 to 1 across the
  // rectangle. With a width of 4 and its centre at x = 10, scale is 0.25 and offset -2: x = 8
  // gives 0 and x = 12 gives 1. The pivot's distance from the middle is taken off first, as
  // position() is the pivot's place. Worked out once, so later moves aren't followed.
  const RectTransform* rect = transform().rect();
  if (!rect) return;
  const Vec2 size = rect->size() * Vec2(rect->worldScale());
  const Vec2 aside = (rect->pivot() - 0.5f) * size;
  const Vec2 center(rect->position() - rect->right() * aside.x - rect->up() * aside.y);
  const Vec2 scale = 1.f / size, offset = 0.5f - center * scale;
  D::Log("offset " + engine::toText(offset) + ", scale " + engine::toText(scale));
  for (const auto& material : mats) {
    if (!material) continue;
    material->setTextureOffset("_AlphaTex", offset);
    material->setTextureScale("_AlphaTex", scale);
  }
}

// --- CObjectOutlineLight ---

static bool isOnLayer(const SceneObject& object, const char* layer) {
  return layerName(object.layer()) == layer;
}

// The layer at creation picks the camera. On other layers comOutlineLight stays null, and enabling
// or disabling does nothing.
void CObjectOutlineLight::onCreated() {
  const SceneObject* camera = nullptr;
  if (isOnLayer(object(), "OutlineLight")) camera = CMainCamera::CamGo();
  if (isOnLayer(object(), "UIFX")) camera = findObject("Main/UIManager/Camera");
  if (camera) comOutlineLight = camera->get<OutlineLight>();
}

void CObjectOutlineLight::onEnabled() {
  if (!isOpen()) return;
  comOutlineLight->show();
  if (!isOnLayer(object(), "OutlineLight") && !isOnLayer(object(), "UIFX")) return;
  // Direct children take the object's layer so that the same camera sees them; deeper ones keep
  // theirs.
  for (int i = 0; i < transform().childCount(); ++i) {
    transform().child(i)->object().setLayer(object().layer());
  }
}

void CObjectOutlineLight::onDisabled() {
  if (isOpen()) comOutlineLight->hide();
}

// --- Descriptions ---

static const Enumeration componentTypes("EComponentType",
                                        constants<EComponentType::eParticleSystem>);
static const Enumeration whiteModes("WhiteMode",
                                    constants<WhiteMode::Sprite, WhiteMode::CustomMat>);

void AutoLoadMaterial::describe(Class<AutoLoadMaterial>& c) {
  c.name("AutoLoadMaterial").base<Component>();
  c.fields<&AutoLoadMaterial::m_CompType, &AutoLoadMaterial::m_MaterialPath>();
}

void ImageWhiteToggle::describe(Class<ImageWhiteToggle>& c) {
  c.name("ImageWhiteToggle").base<Component>();
  c.fields<&ImageWhiteToggle::mode, &ImageWhiteToggle::img>();
  c.method<&ImageWhiteToggle::WhiteTrigger>();
}

void SimpleMask::describe(Class<SimpleMask>& c) {
  c.name("SimpleMask").base<Component>();
  c.field<&SimpleMask::mats>();
}

void CObjectOutlineLight::describe(Class<CObjectOutlineLight>& c) {
  c.name("CObjectOutlineLight").base<Component>();
}

}  // namespace kvrn
