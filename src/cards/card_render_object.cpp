/*
 * Changes how cards look through their materials, blend shapes and drag points. Textures come
 * later than they are asked for, so both card types go through CardTextures, which hands over a
 * whole set at once and drops a set that a newer request has overtaken; the material is looked up
 * when the set is there. The places CCardRenderObject saves at its start are what SetDragOffset
 * counts from and ResetDragCtrlInitPos returns to. CVIPCardEffectRenderObject puts the materials
 * of such cards on its own meshes.
 */
#include "cards/card_render_object.h"

#include "cards/new_card_resource_manager.h"
#include "core/logger.h"
#include "engine/base/hash.h"
#include "engine/device/input.h"
#include "engine/render/camera.h"
#include "engine/render/collider.h"
#include "engine/render/renderer.h"
#include "engine/render/shader.h"
#include "engine/scene/renewal.h"
#include "fx/scene/main_camera.h"

namespace kvrn {

// --- Textures ---

void CardTextures::request(Component& owner, const std::vector<Request>& requests,
                           std::function<void(const std::vector<Ref<Texture>>&)> ready) {
  auto* textures = NewCardResourceManager::Instance();
  if (!textures) return D::LogError("there is no NewCardResourceManager", &owner);
  // Shared by the answers of this one call. A set overtaken in one kind does not complete: if 1 is
  // asked for again while the set {1, 2} is loading, the old answer for 1 is dropped, the count
  // stops at 1 and `ready` is not called. The kinds within one call therefore have to differ.
  auto arrived = std::make_shared<std::vector<Ref<Texture>>>(requests.size());
  auto missing = std::make_shared<size_t>(requests.size());
  const Ref<Component> living = &owner;
  for (size_t i = 0; i < requests.size(); ++i) {
    const int kind = requests[i].kind;
    // Noted before the question is asked, because the answer may come during the call itself.
    const std::string guid = newest_[kind] = newGuid();
    textures->GetTextureAsync(requests[i].texture, guid,
                              [=, this](const std::string& answered, const Ref<Texture>& texture) {
                                // The owner is tested first, since `newest_` goes when the owner
                                // does.
                                if (!living || newest_[kind] != answered) return;
                                (*arrived)[i] = texture;
                                if (--*missing == 0) ready(*arrived);
                              });
    // An answer given at once may have run `ready`, and that may have ended the owner before the
    // next request touches `newest_`.
    if (!living) return;
  }
}

// --- Cards ---

bool CCardRenderObject::isBendable() const {
  const bool is = cardMesh && cardMesh->sharedMesh();
  if (!is) D::LogError("the card has no mesh that bends", this);
  return is;
}

// Finds the material of a part, whichever way the card is built. A mesh has them by slot number:
// with two materials it has Back 0 and Front 1, and asking for Outline logs an error. A flat card
// has no outline and gives null without a log line. Callers have to test for null.
Material* CCardRenderObject::ownMaterial(Slot slot) {
  if (!cardMesh) {
    const auto& renderer = slot == Back ? cardBack : cardFront;
    return renderer && slot != Outline ? renderer->ownMaterial() : nullptr;
  }
  if (cardMesh->sharedMaterials().size() <= slot) {
    D::LogErrorFormat(this, "the card's mesh has no material {0}", static_cast<int32_t>(slot));
    return nullptr;
  }
  return cardMesh->ownMaterials()[slot];
}

void CCardRenderObject::SetCustomCardBack(int32_t texId) {
  bgPath = "custom_card_back_face_" + std::to_string(texId);
  textures_.request(*this, {{Back, bgPath}}, [this](auto& textures) {
    if (Material* back = ownMaterial(Back)) back->setTexture("_BackGroundTex", textures[0]);
  });
}

void CCardRenderObject::SetCardBackRenderQueue(int32_t idx) {
  if (Material* back = ownMaterial(Back)) back->setQueue(3000 + idx);
}

void CCardRenderObject::SetCardBackShader(const std::string& shaderName) {
  Material* back = ownMaterial(Back);
  Shader* shader = Shader::find(shaderName);
  if (!shader) return D::LogError("there is no shader " + shaderName, this);
  if (back) back->setShader(shader);  // the textures stay
}

void CCardRenderObject::UpdateMat4Card(const std::string& cardFrontBg,
                                       const std::string& cardFrontContent,
                                       const std::string& cardFrontColor) {
  const Color color = parseColor(cardFrontColor).value_or(kWhite);
  // Kinds of their own beside Back, which is 0, so a new back does not cancel a front that is
  // still loading.
  constexpr int background = 1, content = 2;
  textures_.request(*this, {{background, cardFrontBg}, {content, cardFrontContent}},
                    [this, color](auto& textures) {
                      Material* front = ownMaterial(Front);
                      if (!front) return;
                      front->setTexture("_BackGroundTex", textures[0]);
                      front->setTexture("_DecoTex1", textures[1]);
                      front->setColor("_DecoColor", color);
                    });
}

void CCardRenderObject::ColorFactor(float factor) {
  if (Material* front = ownMaterial(Front)) front->setNumber("_ColorFactor", factor);
}

void CCardRenderObject::HandCardMode() { setOutline(0.2f); }
void CCardRenderObject::DropCardMode() { setOutline(0.2745f); }

void CCardRenderObject::setOutline(float alpha) {
  Material* outline = cardMesh ? ownMaterial(Outline) : nullptr;
  if (outline) outline->setColor("_OutlineColor", {0, 0, 0, alpha});
}

// --- Bending ---

void CCardRenderObject::SetInnerBend(int32_t s) {
  if (!isBendable()) return;
  cardMesh->setBlendShapeWeight(0, static_cast<float>(s));
  // The opposite shape goes to zero, or both bends would act together.
  cardMesh->setBlendShapeWeight(1, 0);
}

void CCardRenderObject::SetOuterBend(int32_t s) {
  if (!isBendable()) return;
  cardMesh->setBlendShapeWeight(0, 0);
  cardMesh->setBlendShapeWeight(1, static_cast<float>(s));
}

void CCardRenderObject::SetBlendSharp(int32_t k, float v) {
  if (isBendable()) cardMesh->setBlendShapeWeight(k, std::clamp(v, 0.f, 100.f));
}

float CCardRenderObject::GetBlendSharp(int32_t k) {
  return isBendable() ? cardMesh->blendShapeWeight(k) : 0;
}

// A flat card has nothing to reset, so this returns without the error line of isBendable.
void CCardRenderObject::ReSetBend() {
  if (!cardMesh) return;
  for (int shape = 0; shape < 7; ++shape) cardMesh->setBlendShapeWeight(shape, 0);
}

// --- Places ---

Vec3 CCardRenderObject::GetLeftCenterWorldPosition() {
  const Camera* camera = CMainCamera::Main();
  if (!camera) return Vec3(0);
  if (!_boxCollider) _boxCollider = object().get<BoxCollider>();
  // Without a collider the card's own position stands in for its left edge.
  if (!_boxCollider) return camera->worldToScreen(transform().position());
  const Bounds bounds = _boxCollider->bounds();
  // Half the width to the left of the center: a center at x 1 and a width of 0.6 give x 0.7.
  return camera->worldToScreen(bounds.center() - Vec3(bounds.size().x / 2, 0, 0));
}

// The places are local, so moving the card itself does not spoil them. Empty entries are skipped.
// A point listed twice throws, and the points before it stay saved.
void CCardRenderObject::SaveDragCtrlInitPos() {
  mDragCtrlInitPos.clear();
  for (auto& point : DragCtrlList) {
    if (!point) continue;
    const bool isKnown = std::any_of(mDragCtrlInitPos.begin(), mDragCtrlInitPos.end(),
                                     [&](auto& saved) { return saved.first == point; });
    if (isKnown) throw std::invalid_argument(point->object().name() + " is listed twice");
    mDragCtrlInitPos.emplace_back(point, point->localPosition());
  }
}

// Offsets count from the saved place and not from the present one: for a point saved at x 1,
// offsets of 0.2 and then 0.3 give 1.3, not 1.5. The flag makes onUpdate wait for the last finger
// to go up.
void CCardRenderObject::SetDragOffset(Vec3 offset) {
  mIsInDragOffsetCtrl = true;
  for (auto& [point, place] : mDragCtrlInitPos) {
    if (point) point->setLocalPosition(place + offset);
  }
}

void CCardRenderObject::ResetDragCtrlInitPos() {
  SetDragOffset(Vec3(0));
  // Lowered last, because SetDragOffset raises it.
  mIsInDragOffsetCtrl = false;
}

const ListenerId CCardRenderObject::renewing_ =
    onRenewed<CCardRenderObject>([](CCardRenderObject& card) {
      // With the identifiers gone, answers still under way from before match nothing and are
      // dropped.
      card.textures_ = {};
      card.mIsInDragOffsetCtrl = false;
      card.mDragCtrlInitPos.clear();  // until it starts
    });

void CCardRenderObject::onUpdate() {
  if (mIsInDragOffsetCtrl && Input::touches().empty()) ResetDragCtrlInitPos();
}

// --- Cards with a number ---

void CCardActionRenderObject::SetCustomCardBack(int32_t texId) {
  bgPath = "custom_card_empty_back_" + std::to_string(texId);
}

// The enum's values are both kinds and places in `textures`, so requests have to be added in its
// order. For 27 the digits are "7" and "2", moved 0.2 to opposite sides; for 7 the one digit has
// no offset and the second number in _NumUV is 0. The split gives single digits for 0 to 99.
// Background is in each set, so a newer number overtakes a loading one as a whole.
void CCardActionRenderObject::updateMat4Card(int32_t num) {
  enum { Background, Ones, Tens };
  std::vector<CardTextures::Request> requests = {{Background, bgPath},
                                                 {Ones, std::to_string(num % 10)}};
  if (num >= 10) requests.push_back({Tens, std::to_string(num / 10)});
  textures_.request(*this, requests, [this](auto& textures) {
    if (!cardBack) return;
    Material* back = cardBack->ownMaterial();
    if (!back) return;
    const bool hasTens = textures.size() > Tens;
    back->setTexture("_BackGroundTex", textures[Background]);
    back->setTexture("_Num1Tex", textures[Ones]);
    if (hasTens) back->setTexture("_Num2Tex", textures[Tens]);
    const float aside = hasTens ? 0.2f : 0;
    back->setTextureOffset("_Num1Tex", {-aside, 0});
    back->setTextureOffset("_Num2Tex", {aside, 0});
    back->setVector("_NumUV", {1, hasTens, 0, 0});
  });
}

// --- Effects that show cards ---

void CVIPCardEffectRenderObject::Initialize(const ScriptTable& luaTable) {
  if (_skinnedMeshRenderers.empty()) return;
  D::guarded([&] { InitializeCards(luaTable); }, this);
  InitializeMaterials();
}

// Keys start at 1, as is usual in Lua. An entry that is no card is logged and left out, so later
// ones move up: with a bad key 2, the card at key 3 goes to the second mesh.
void CVIPCardEffectRenderObject::InitializeCards(const ScriptTable& luaTable) {
  _cardRenderObjects.clear();
  const int count = luaTable ? luaTable.length() : 0;
  for (int key = 1; key <= count; ++key) {
    if (auto* card = cast<CCardRenderObject>(luaTable.get(key).object())) {
      _cardRenderObjects.emplace_back(card);
    } else {
      D::LogErrorFormat("!!! Fail to get CCardRenderObject: {0}", key);
    }
  }
}

void CVIPCardEffectRenderObject::InitializeMaterials() {
  // Copies, so that a change of the members while objects are switched on and off does not disturb
  // the loops.
  const auto meshes = _skinnedMeshRenderers;
  const auto cards = _cardRenderObjects;
  // All are hidden first, and those that get a card are shown again. With five meshes and three
  // usable cards, two stay hidden.
  for (auto& mesh : meshes) {
    if (mesh) mesh->object().setActive(false);
  }
  for (size_t i = 0; i < std::min(meshes.size(), cards.size()); ++i) {
    const Ref<SkinnedMeshRenderer> shown = cards[i] ? cards[i]->GetCardMeshRenderer() : nullptr;
    if (!meshes[i] || !shown) {
      D::LogErrorFormat("the effect can't show card {0}", i + 1);
      continue;
    }
    // Of the slots, those that both have.
    auto materials = meshes[i]->sharedMaterials();
    const auto& ofCard = shown->sharedMaterials();
    // With three slots in the effect and two on the card, the third keeps the effect's own
    // material.
    std::copy_n(ofCard.begin(), std::min(ofCard.size(), materials.size()), materials.begin());
    meshes[i]->setMaterials(std::move(materials));
    meshes[i]->object().setActive(true);
  }
}

// Counts from 0, unlike the keys of the script table, and gives null outside the list or for an
// empty entry.
SceneObject* CVIPCardEffectRenderObject::GetDisplayCardGameObject(int32_t index) {
  if (index < 0 || index >= std::ssize(_skinnedMeshRenderers)) return nullptr;
  const auto& mesh = _skinnedMeshRenderers[index];
  return mesh ? &mesh->object() : nullptr;
}

void CVIPCardEffectRenderObject::Cleanup() {
  _cardRenderObjects.clear();
  Destroy();
}

// --- Descriptions ---

void CCardRenderObject::describe(Class<CCardRenderObject>& c) {
  using O = CCardRenderObject;
  c.name("Kvrn.Engine.CCardRenderObject").base<CRenderObject>();
  c.fields<&O::bgPath, &O::cardFront, &O::cardBack, &O::cardMesh, &O::DragCtrlList>();
  c.methods<&O::SetCustomCardBack, &O::SetCardBackRenderQueue, &O::SetCardBackShader,
            &O::ColorFactor, &O::HandCardMode, &O::DropCardMode, &O::UpdateMat4Card,
            &O::SetInnerBend, &O::SetOuterBend, &O::SetBlendSharp, &O::GetBlendSharp, &O::ReSetBend,
            &O::Motor_SetLayer, &O::Motor_GetLayer, &O::Motor_SetName, &O::GetCardMeshRenderer,
            &O::GetLeftCenterWorldPosition, &O::SaveDragCtrlInitPos, &O::ResetDragCtrlInitPos,
            &O::SetDragOffset>();
}

void CCardActionRenderObject::describe(Class<CCardActionRenderObject>& c) {
  using O = CCardActionRenderObject;
  c.name("Kvrn.Engine.CCardActionRenderObject").base<CRenderObject>();
  c.fields<&O::bgPath, &O::cardBack>();
  c.methods<&O::SetCustomCardBack, &O::updateMat4Card>();
}

void CVIPCardEffectRenderObject::describe(Class<CVIPCardEffectRenderObject>& c) {
  using O = CVIPCardEffectRenderObject;
  c.name("Kvrn.Engine.CVIPCardEffectRenderObject").base<CRenderObject>();
  c.field<&O::_skinnedMeshRenderers>();
  // Initialize is listed without its two steps, which depend on their order: the materials come
  // from the cards collected before.
  c.methods<&O::Initialize, &O::GetDisplayCardGameObject, &O::Cleanup>();
}

}  // namespace kvrn
