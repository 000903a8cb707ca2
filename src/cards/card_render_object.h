// The cards and card effects that are seen on the table.
#pragma once

#include "engine/base/event.h"
#include "engine/script/script_value.h"
#include "fx/render_object.h"

namespace engine {
class BoxCollider;
class MeshRenderer;
}  // namespace engine

namespace kvrn {

// What a card waits for before it shows something new: several textures, each the latest of its
// kind. Answers to earlier requests are dropped.
class CardTextures {
 public:
  struct Request {
    int kind;
    std::string texture;
  };
  // Calls back once all have come; `owner` has to live then.
  void request(Component& owner, const std::vector<Request>& requests,
               std::function<void(const std::vector<Ref<Texture>>&)> ready);

 private:
  std::map<int, std::string> newest_;  // identifiers by kind
};

// A card that bends, or one of two flat faces.
class CCardRenderObject final : public CRenderObject {
 public:
  static void describe(Class<CCardRenderObject>& c);

  static inline std::string bgPath = "custom_card_back_face_0";  // asked for last, by any card

  void SetCustomCardBack(int32_t texId);
  void SetCardBackRenderQueue(int32_t idx);
  void SetCardBackShader(const std::string& shaderName);
  void UpdateMat4Card(const std::string& cardFrontBg, const std::string& cardFrontContent,
                      const std::string& cardFrontColor);
  void ColorFactor(float factor);
  // How strong the outline is, in the hand and on the table.
  void HandCardMode();
  void DropCardMode();

  // Weights of the mesh's blend shapes, 0..100. Shape 0 bends it inwards, 1 outwards.
  void SetInnerBend(int32_t s);
  void SetOuterBend(int32_t s);
  void SetBlendSharp(int32_t k, float v);
  float GetBlendSharp(int32_t k);
  void ReSetBend();

  void Motor_SetLayer(int32_t layer) { setLayer(layer); }
  int32_t Motor_GetLayer() { return Layer(); }
  void Motor_SetName(const std::string& name) { object().setName(name); }
  SkinnedMeshRenderer* GetCardMeshRenderer() { return cardMesh; }
  Vec3 GetLeftCenterWorldPosition();  // on the screen

  // Points of the card that follow a finger, and return when the last one is up.
  std::vector<Ref<Transform>> DragCtrlList;
  void SaveDragCtrlInitPos();
  void SetDragOffset(Vec3 offset);
  void ResetDragCtrlInitPos();

  void onStarted() override { SaveDragCtrlInitPos(); }
  void onUpdate() override;

 private:
  enum Slot { Back, Front, Outline };  // of the mesh's materials
  Material* ownMaterial(Slot slot);    // none when the card has no such face
  bool isBendable() const;             // if not, an error line tells so
  void setOutline(float alpha);

  Ref<MeshRenderer> cardFront, cardBack;
  Ref<SkinnedMeshRenderer> cardMesh;  // goes before the two
  Ref<BoxCollider> _boxCollider;
  CardTextures textures_;
  std::vector<std::pair<Ref<Transform>, Vec3>> mDragCtrlInitPos;
  bool mIsInDragOffsetCtrl = false;
  static const ListenerId renewing_;
};

// A card whose back shows a number.
class CCardActionRenderObject final : public CRenderObject {
 public:
  static void describe(Class<CCardActionRenderObject>& c);

  static inline std::string bgPath = "custom_card_empty_back_0";

  void SetCustomCardBack(int32_t texId);  // from the next number on
  void updateMat4Card(int32_t num);

 private:
  Ref<MeshRenderer> cardBack;
  CardTextures textures_;
};

// The tornado and the black hole, with copies of cards in them.
class CVIPCardEffectRenderObject final : public CRenderObject {
 public:
  static void describe(Class<CVIPCardEffectRenderObject>& c);

  std::vector<Ref<SkinnedMeshRenderer>> _skinnedMeshRenderers;

  void Initialize(const ScriptTable& luaTable);  // of cards
  SceneObject* GetDisplayCardGameObject(int32_t index);
  void Cleanup();

 private:
  void InitializeCards(const ScriptTable& luaTable);
  void InitializeMaterials();

  std::vector<Ref<CCardRenderObject>> _cardRenderObjects;
};

}  // namespace kvrn
