// The game's own objects by their numbers, and where the render objects that draw them wait.
#pragma once

#include <unordered_map>

#include "engine/scene/component.h"
#include "fx/pos.h"

namespace kvrn {

using namespace engine;

class CRenderObject;

// Registered from its making until it is destroyed. Derived classes say what it is.
class CCoreObjectClient : public Object {
 public:
  static void describe(Class<CCoreObjectClient>& c);

  uint32_t ID = 0;
  CPos Pos;
  Ref<CRenderObject> RenderObject;  // goes with it
  int32_t m_nCullModelMask = 0;     // each bit is a reason not to show it
  bool CullModel() { return m_nCullModelMask != 0; }

  virtual void Destroy();

 protected:
  // Throws when the number is taken. Only the first two are kept.
  CCoreObjectClient(uint32_t id, CPos pos, uint16_t bodySize, int16_t blockWGrid,
                    int16_t blockHGrid);
};

class CEngineObjectMgr final : public Object {
 public:
  static void describe(Class<CEngineObjectMgr>& c);

  static CEngineObjectMgr* Inst();

  void AddObject(const Ref<CCoreObjectClient>& obj);  // throws when its number is taken
  void DelObject(uint32_t id) { m_Objects.erase(id); }
  void DelObject(CCoreObjectClient* obj);
  CCoreObjectClient* GetObject(uint32_t id) const;  // none when there is none
  template <class T>
  T* GetObject(uint32_t id) const {
    return cast<T>(GetObject(id));
  }
  using Objects = std::unordered_map<uint32_t, Ref<CCoreObjectClient>>;
  const Objects& GetAllObjects() const { return m_Objects; }
  void DestroyAllObjects();

 private:
  Objects m_Objects;
};

// On the root of the game's objects in a scene.
class CClientObjectRoot final : public Component {
 public:
  static void describe(Class<CClientObjectRoot>& c);

  static inline Ref<CClientObjectRoot> Inst;

  Ref<Transform> TempObjRoot, HallCardRoot;  // its children "TempObj" and "Canvas/HallCardRoot"

  void onCreated() override;
};

}  // namespace kvrn
