#include "launch/loading_process_mgr.h"

#include "launch/uni_loading_wnd.h"

namespace kvrn {

const CLoadingProcessMgr::Weights CLoadingProcessMgr::_oneLoadProgress = {
    {EnumEventType::OnExtractABBProcess, 0.2f},   {EnumEventType::OnCopyResourceProcess, 0.2f},
    {EnumEventType::OnPatchStartUpProcess, 0.2f}, {EnumEventType::OnLaunchGameProcess, 0.1f},
    {EnumEventType::OnLoadingSceneProces, 0.3f},
};
const CLoadingProcessMgr::Weights CLoadingProcessMgr::LoadingSceneProgress = {
    {EnumEventType::OnLoadingSceneProces, 1.0f}};

void CLoadingProcessMgr::StartLoading(float progress) {
  if (!UniLoadingWnd::Inst) return;
  UniLoadingWnd::Inst->StartShowLoading(m_State == 1 ? _oneLoadProgress : LoadingSceneProgress,
                                        progress);
}

void CLoadingProcessMgr::describe(Class<CLoadingProcessMgr>& c) {
  c.name("CLoadingProcessMgr");
  c.methods<&CLoadingProcessMgr::StartLoading, &CLoadingProcessMgr::GetState,
            &CLoadingProcessMgr::SetState>();
  c.property<&CLoadingProcessMgr::OneLoadProgress>();
}

}  // namespace kvrn
