/*
 * Advances coroutines within the frame's budget. StartCoroutine runs a new one at once and lists
 * it only if it hasn't ended. Update takes the whole list, lets its entries go on as far as budget
 * and waits allow, and puts the unfinished ones back. Ended and cancelled routines are Ready, so
 * another routine can yield a handle to wait for one.
 */
#include "core/time/coroutine_mgr.h"

#include "core/logger.h"
#include "core/performance_mgr.h"

namespace kvrn {

class CCoroutineMgr::CCoroutineInternal : public CCoroutine {
 public:
  static void describe(Class<CCoroutineInternal>& c) {
    c.name("Kvrn.Engine.CCoroutineMgr.CCoroutineInternal").base<CCoroutine>();
  }

  explicit CCoroutineInternal(Enumerator routine) : enumerator(std::move(routine)) {}
  bool IsReady() override { return Ready; }

  // Runs to its end (then true), to a wait, or until the frame's budget is spent.
  bool run() {
    while (!CPerformanceMgr::Inst().IsBusy()) {
      auto& wait = enumerator.Current();
      if (wait && !wait->IsReady()) return false;
      if (!enumerator.MoveNext()) return true;
    }
    return false;
  }

  Enumerator enumerator;
  bool Ready = false;
};

CCoroutineMgr& CCoroutineMgr::Inst() {
  static CCoroutineMgr inst;
  return inst;
}

Ref<CCoroutine> CCoroutineMgr::StartCoroutine(Enumerator routine) {
  auto handle = make<CCoroutineInternal>(std::move(routine));
  bool ended = true;  // one that fails has ended, too
  D::guarded([&] { ended = handle->run(); });
  handle->Ready = ended;
  if (!ended) m_CoroutineList.push_back(handle);
  return handle;
}

void CCoroutineMgr::Update() {
  // Routines started during the pass are added to the other list, not to the one being walked.
  std::swap(m_CoroutineList, m_CoroutineList_Back);
  for (auto& handle : m_CoroutineList_Back) {
    if (handle->Cancelled) continue;
    // One that fails ends in the next pass.
    D::guarded([&] { handle->Ready = handle->run() || handle->Cancelled; });
    if (!handle->Ready) m_CoroutineList.push_back(handle);
  }
  m_CoroutineList_Back.clear();
}

void CCoroutineMgr::CancelCoroutine(CCoroutine* routine) {
  auto* handle = cast<CCoroutineInternal>(routine);
  if (!handle || handle->Ready) return;
  // Ready is set at once, so routines waiting for this one can go on; a pass drops the entry
  // later.
  handle->Cancelled = handle->Ready = true;
}

void CCoroutine::describe(Class<CCoroutine>& c) {
  c.name("Kvrn.Engine.CCoroutine").base<IWaitable>();
  c.field<&CCoroutine::Cancelled>();
}

}  // namespace kvrn
