/*
 * Keeps the game's objects in a map by number. An object enters it in its constructor and leaves
 * it in Destroy(), and the map's reference keeps it alive in between. CClientObjectRoot stands
 * apart from this and looks up two places in the scene when it is created.
 */
#include "fx/client_objects.h"

#include "core/helpers/utilities.h"
#include "core/logger.h"
#include "core/singleton.h"
#include "fx/render_object.h"

namespace kvrn {

CCoreObjectClient::CCoreObjectClient(uint32_t id, CPos pos, uint16_t, int16_t, int16_t)
    : ID(id), Pos(pos) {
  CEngineObjectMgr::Inst()->AddObject(this);
}

void CCoreObjectClient::Destroy() {
  const Ref<CCoreObjectClient> self = this;  // the registry may be the last to hold it
  // The member is emptied first, so a call that comes back here meanwhile finds nothing left to
  // destroy.
  if (Ref drawn = std::exchange(RenderObject, nullptr)) drawn->Destroy();
  CEngineObjectMgr::Inst()->DelObject(this);
}

CEngineObjectMgr* CEngineObjectMgr::Inst() { return Singleton<CEngineObjectMgr>::Instance(); }

void CEngineObjectMgr::AddObject(const Ref<CCoreObjectClient>& obj) {
  // emplace() would leave the old object in place without a word, and the new one would be missing
  // from the map.
  if (m_Objects.count(obj->ID)) {
    throw std::invalid_argument("there is an object " + std::to_string(obj->ID) + " already");
  }
  m_Objects.emplace(obj->ID, obj);
}

void CEngineObjectMgr::DelObject(CCoreObjectClient* obj) {
  if (obj) DelObject(obj->ID);
}

CCoreObjectClient* CEngineObjectMgr::GetObject(uint32_t id) const {
  auto found = m_Objects.find(id);
  return found == m_Objects.end() ? nullptr : found->second.get();
}

void CEngineObjectMgr::DestroyAllObjects() {
  // Runs over a copy: Destroy() erases its entry from m_Objects, which would invalidate the
  // iterator of a loop over the map itself.
  for (auto& [id, object] : Objects(m_Objects)) {
    D::guarded([&object = object] { object->Destroy(); });
  }
}

void CClientObjectRoot::onCreated() {
  // Has to come before the assignment, which replaces the earlier instance.
  Utilities::CheckMultipleInst(Inst);
  Inst = this;
  TempObjRoot = transform().find("TempObj");
  HallCardRoot = transform().find("Canvas/HallCardRoot");
}

void CCoreObjectClient::describe(Class<CCoreObjectClient>& c) {
  c.name("Kvrn.Engine.CCoreObjectClient").base<Object>();
  c.fields<&CCoreObjectClient::ID, &CCoreObjectClient::Pos, &CCoreObjectClient::RenderObject,
           &CCoreObjectClient::m_nCullModelMask>();
  c.property<&CCoreObjectClient::CullModel>();
  c.method<&CCoreObjectClient::Destroy>();
}

void CEngineObjectMgr::describe(Class<CEngineObjectMgr>& c) {
  using M = CEngineObjectMgr;
  c.name("Kvrn.Engine.CEngineObjectMgr").base<Object>();
  c.property<&M::Inst>();
  c.method<&M::AddObject>();
  c.method<overload<void(uint32_t)>(&M::DelObject)>();
  c.method<overload<void(CCoreObjectClient*)>(&M::DelObject)>();
  // The cast picks the lookup by number from the template of the same name.
  c.method<static_cast<CCoreObjectClient* (M::*)(uint32_t) const>(&M::GetObject)>("GetObject");
  c.methods<&M::GetAllObjects, &M::DestroyAllObjects>();
}

void CClientObjectRoot::describe(Class<CClientObjectRoot>& c) {
  c.name("Kvrn.Engine.CClientObjectRoot").base<Component>();
  c.field<&CClientObjectRoot::Inst>();
  // Not stored, as onCreated() finds both anew.
  c.field<&CClientObjectRoot::TempObjRoot>().stored(false);
  c.field<&CClientObjectRoot::HallCardRoot>().stored(false);
}

}  // namespace kvrn
