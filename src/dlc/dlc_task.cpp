/*
 * Runs package requests in order of arrival, a limited number at a time. Enqueue fills a record
 * from the pool and lines it up, _Excute starts it, and either the answer or the time limit calls
 * its finishCallback, which leads to _Finish. That returns the record to the pool, tells the
 * caller and lets the next one start a frame later. Records are spliced from list to list and
 * never copied between them, so the iterators in taskMap and the timer's pointer stay good.
 */
#include "dlc/dlc_task.h"

#include "app/game_main.h"
#include "core/logger.h"
#include "dlc/dlc_adapter.h"
#include "dlc/dlc_mgr.h"
#include "engine/frame/clock.h"

namespace kvrn {

namespace {

float now() { return static_cast<float>(engine::clock().realTime()); }

std::string nameOf(DLC_Task_Type type) {
  if (type == DLC_Task_Type::DLC_Download) return "下载DLC的任务";
  return type == DLC_Task_Type::DLC_GetSize ? "获取DLC下载大小的任务" : "";
}

DLC_Request_Type requestOf(DLC_Task_Type type) {
  return type == DLC_Task_Type::DLC_Download ? DLC_Request_Type::Download
                                             : DLC_Request_Type::Get_Size;
}

}  // namespace

// --- One request ---

template <class T1, class T2>
void DLC_Task_Data<T1, T2>::Start() {
  startTime = now();
  tickId = DLCAdapter::RegisterTick(DLCMgr::MAX_WAIT_TASK_TIME, [this] { _Abandon(); });
}

template <class T1, class T2>
void DLC_Task_Data<T1, T2>::End() {
  // Comes before the wipe, which loses tickId. The timer holds a pointer to this record and would
  // otherwise end whatever request uses it next.
  DLCAdapter::UnRegisterTick(tickId);
  *this = {};
}

template <class T1, class T2>
void DLC_Task_Data<T1, T2>::_Abandon() {
  D::LogErrorFormat("dlc==={0} {1} 长时间{2}秒 未结束：强行结束！", dlcName, _GetTaskName(),
                    Elapsed());
  DLCCore::abandonRequest(requestOf(type), dlcName, request);
  // Comes last, because it runs _Finish, which empties this very record.
  finishCallback(errorT1, errorT2);
}

template <class T1, class T2>
float DLC_Task_Data<T1, T2>::Elapsed() const {
  return now() - startTime;
}

template <class T1, class T2>
std::string DLC_Task_Data<T1, T2>::_GetTaskName() const {
  return nameOf(type);
}

// --- The queue ---

template <class T1, class T2>
DLCTask<T1, T2>::DLCTask(DLC_Task_Type type, GetSize getsizeFunc, T1 errorT1, T2 errorT2)
    : DLCTask(type,
              Download([=](const std::string& dlcName, const OnDLCBegin&, const OnDLCProgress&,
                           const OnFinish& finish) { getsizeFunc(dlcName, finish); }),
              errorT1, errorT2) {}

template <class T1, class T2>
DLCTask<T1, T2>::DLCTask(DLC_Task_Type type, Download downloadFunc, T1 errorT1, T2 errorT2)
    : downloadFunc(std::move(downloadFunc)), errorT1(errorT1), errorT2(errorT2), type(type) {}

template <class T1, class T2>
void DLCTask<T1, T2>::Enqueue(const std::string& dlcName, const OnFinish& finishCallback,
                              const OnDLCBegin& downloadBegin, const OnDLCProgress& downloading) {
  const uint64_t id = _GetNewTaskId();
  // The pool grows only when no finished record is left, and is shared by all queues with the same
  // T1 and T2.
  if (pool.empty()) pool.emplace_back();
  const Task task = pool.begin();
  task->dlcName = dlcName;
  task->taskId = id;
  // Holds the id and name by value, since the record may serve another request later.
  task->finishCallback = [=, this](T1 t1, T2 t2) { _Finish(id, dlcName, finishCallback, t1, t2); };
  task->downloadBegin = downloadBegin;
  task->downloading = downloading;
  task->errorT1 = errorT1;
  task->errorT2 = errorT2;
  task->type = type;
  taskMap[id] = task;
  D::LogFormat("dlc===DLCTask {0} {1} 放入队列（当前：{2}/{3} 等待：{4}）... Id:{5}", nameOf(type),
               dlcName, doingTaskList.size(), DLCMgr::MAX_TASK_NUM, waitingTaskList.size(), id);
  waitingTaskList.splice(waitingTaskList.end(), pool, task);
  // With a limit of 2 and one running, the task starts within this call and may even be answered
  // before Enqueue returns. With two running it waits.
  if (std::cmp_less(doingTaskList.size(), DLCMgr::MAX_TASK_NUM)) _Excute(task);
}

template <class T1, class T2>
uint64_t DLCTask<T1, T2>::_GetNewTaskId() {
  if (++mTaskId == UINT64_MAX) mTaskId = 0;
  return mTaskId;
}

template <class T1, class T2>
void DLCTask<T1, T2>::_Excute(Task task) {
  doingTaskList.splice(doingTaskList.end(), waitingTaskList, task);
  task->Start();
  const DLC_Request_Type kind = requestOf(type);
  // Compared with the number after the call. From 0 to 7 means that DLCCore began request 7 for
  // this task; 7 both times means that it joined a running one, and request stays 0.
  const uint64_t id = task->taskId, before = DLCCore::runningRequest(kind, task->dlcName);
  // The answer may come at once. Then the record is empty by now, or serves another request.
  const DLC_Task_Data<T1, T2> copy = *task;
  downloadFunc(copy.dlcName, copy.downloadBegin, copy.downloading, copy.finishCallback);
  const uint64_t running = DLCCore::runningRequest(kind, copy.dlcName);
  // The id tells whether the task is still going on; the iterator can't, as its record may have
  // been reused.
  if (running != before && taskMap.contains(id)) task->request = running;
}

// What the caller throws is logged, and the next one gets his turn.
template <class T1, class T2>
void DLCTask<T1, T2>::_Finish(uint64_t taskId, const std::string& dlcName, const OnFinish& callback,
                              T1 t1, T2 t2) {
  D::Log("dlc===DLCTask " + nameOf(type) + " " + dlcName + " 结束，移出队列.");
  // Frees the place before the caller hears of the end, so that a request he makes in the callback
  // can use it.
  _RemoveTaskFromDoinglist(taskId);
  D::guarded([&] { callback(t1, t2); });
  startRoutine(*GameMain::Inst, _DealwithNextTask(this));
}

template <class T1, class T2>
void DLCTask<T1, T2>::_RemoveTaskFromDoinglist(uint64_t taskId) {
  const auto found = taskMap.find(taskId);
  if (found == taskMap.end()) {
    return D::LogErrorFormat("dlc===DLCTask can not find task：id={0}", taskId);
  }
  const Task task = found->second;
  taskMap.erase(found);
  D::LogFormat("dlc==={0} {1}结束. 执行总时长：{2}秒", task->dlcName, nameOf(type),
               task->Elapsed());
  // Name and time are logged above, because this clears them.
  task->End();
  pool.splice(pool.end(), doingTaskList, task);
}

template <class T1, class T2>
Routine DLCTask<T1, T2>::_DealwithNextTask(DLCTask* queue) {
  co_await nextFrame();
  // Counted again after the wait, since Enqueue may have filled the place in the meantime.
  const bool isFree = std::cmp_less(queue->doingTaskList.size(), DLCMgr::MAX_TASK_NUM);
  if (isFree && !queue->waitingTaskList.empty()) queue->_Excute(queue->waitingTaskList.begin());
}

// The bodies above are visible only here, so a queue with other types needs its own line.
template class DLCTask<float, DLC_GetSize_Result>;
template class DLCTask<bool, DLC_Download_Detail>;

}  // namespace kvrn
