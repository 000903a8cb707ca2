/*
 * Keeps a lock for each package name and kind of request, and stops the routines that work under
 * them. A lock is a DLC_Request_State with a start time and a number drawn from moment_; unlocking
 * and abandoning compare that number, so a late caller can't end a newer request. A lock that was
 * never released runs out once somebody asks for it through _IsLocking after the wait limit.
 */
#include "dlc/dlc_core.h"
#include "dlc/dlc_mgr.h"
#include "engine/frame/clock.h"

namespace kvrn {

namespace {

static const Enumeration kinds("DLC_Request_Type",
                               constants<DLC_Request_Type::Get_Size, DLC_Request_Type::Download>);

const char* nameOf(DLC_Request_Type type) {
  return type == DLC_Request_Type::Get_Size ? "Get_Size" : "Download";
}

bool isKnown(DLC_Request_Type type) {
  return type == DLC_Request_Type::Get_Size || type == DLC_Request_Type::Download;
}

// The handle is exchanged for null before stopRoutine runs, so the map no longer holds a routine
// that is being stopped. The key stays.
void stop(std::map<std::string, RoutineHandle>& routines, const std::string& dlcName) {
  auto found = routines.find(dlcName);
  if (found != routines.end()) stopRoutine(std::exchange(found->second, nullptr));
}

}  // namespace

// Asking can change the state: with a limit of 1800 and a start at 100, time 1900 still counts as
// doing, and the first question after that clears mDoing.
bool DLC_Request_State::doing() {
  if (!mDoing) return false;
  const auto limit = static_cast<float>(DLCMgr::MAX_WAIT_TASK_TIME);
  if (static_cast<float>(engine::clock().realTime()) <= startTime + limit) return true;
  if (!DLCCore::IsPublic()) D::LogError("DLC_Request_State任务超时未结束，需要查下原因");
  mDoing = false;
  return false;
}

void DLC_Request_State::setDoing(bool doing) {
  mDoing = doing;
  startTime = static_cast<float>(engine::clock().realTime());
}

bool DLCCore::_IsLocking(DLC_Request_Type type, const std::string& dlcName) {
  if (!isKnown(type)) {
    D::LogErrorFormat("_IsLocking error：{0} {1}", static_cast<int32_t>(type), dlcName);
    return false;
  }
  auto& states = type == DLC_Request_Type::Get_Size ? getsizeState : downloadState;
  auto found = states.find(dlcName);
  return found != states.end() && found->second.doing();
}

// Doesn't look for a lock already held: it restarts the time and gives a new number, so the
// earlier holder's unlockRequest no longer matches.
uint64_t DLCCore::_LockRequest(DLC_Request_Type type, const std::string& dlcName) {
  D::LogFormat("dlc=== _LockRequest 加锁: {0} {1}", dlcName, nameOf(type));
  auto& state = (type == DLC_Request_Type::Get_Size ? getsizeState : downloadState)[dlcName];
  state.setDoing(true);
  return state.request = ++moment_;
}

void DLCCore::unlockRequest(DLC_Request_Type type, const std::string& dlcName, uint64_t request) {
  if (runningRequest(type, dlcName) != request) return;
  D::LogFormat("dlc=== _LockRequest 解锁: {0} {1}", dlcName, nameOf(type));
  (type == DLC_Request_Type::Get_Size ? getsizeState : downloadState)[dlcName].setDoing(false);
}

DLC_Common_Delegate& DLCCore::GetCommonDelegate(const std::string& dlcName) {
  return commonDelegateMap[dlcName];
}

void DLCCore::StopDoingTask_getSize(const std::string& dlcName) {
  stop(doingRoutines_getSize, dlcName);
}

void DLCCore::StopDoingTask_download(const std::string& dlcName) {
  stop(doingRoutines_download, dlcName);
}

// Reads mDoing directly and not through doing(), so an overdue lock still counts as running until
// _IsLocking has ended it. 0 stands for no running request.
uint64_t DLCCore::runningRequest(DLC_Request_Type type, const std::string& dlcName) {
  auto& states = type == DLC_Request_Type::Get_Size ? getsizeState : downloadState;
  auto found = states.find(dlcName);
  return found != states.end() && found->second.mDoing ? found->second.request : 0;
}

void DLCCore::abandonRequest(DLC_Request_Type type, const std::string& dlcName, uint64_t request) {
  // Zero is turned away first, because runningRequest also answers 0 when nothing is locked and
  // the comparison alone would let it through.
  if (request == 0 || runningRequest(type, dlcName) != request) return;
  stop(type == DLC_Request_Type::Get_Size ? doingRoutines_getSize : doingRoutines_download,
       dlcName);
  unlockRequest(type, dlcName, request);
}

void DLCCore::describeRequests(Class<DLCCore>& c) {
  c.methods<&DLCCore::_IsLocking, &DLCCore::StopDoingTask_getSize,
            &DLCCore::StopDoingTask_download>();
}

}  // namespace kvrn
