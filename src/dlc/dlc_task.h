// Requests for packages wait in line: no more than DLCMgr::MAX_TASK_NUM of a queue run at the same
// time. One that takes longer than DLCMgr::MAX_WAIT_TASK_TIME is given up. Main thread only.
#pragma once

#include <functional>
#include <list>

#include "dlc/dlc_core.h"

namespace kvrn {

enum class DLC_Task_Type : int32_t { None, DLC_GetSize, DLC_Download };

// One request. T1 and T2 are what its end tells: a size or success, and the details.
template <class T1, class T2>
struct DLC_Task_Data {
  // Runs from now on, within the time limit.
  void Start();
  // Empties the record for the next request.
  void End();
  void _Abandon();
  float Elapsed() const;  // seconds since the start
  std::string _GetTaskName() const;

  std::string dlcName;
  uint64_t taskId = 0;
  Callback<void(T1, T2)> finishCallback;
  OnDLCBegin downloadBegin;
  OnDLCProgress downloading;
  float startTime = 0;
  T1 errorT1{};
  T2 errorT2{};
  Callback<void()> tickId;  // ends the time limit
  DLC_Task_Type type = DLC_Task_Type::None;
  uint64_t request = 0;  // what DLCCore began for it; 0 when it joined the request of another
};

// A queue lives as long as the program.
template <class T1, class T2>
class DLCTask {
 public:
  using OnFinish = Callback<void(T1, T2)>;
  using GetSize = std::function<void(const std::string& dlcName, const OnFinish& finish)>;
  using Download = std::function<void(const std::string& dlcName, const OnDLCBegin& begin,
                                      const OnDLCProgress& progress, const OnFinish& finish)>;

  // The errors are what the caller of a request hears that was given up.
  DLCTask(DLC_Task_Type type, GetSize getsizeFunc, T1 errorT1, T2 errorT2);
  DLCTask(DLC_Task_Type type, Download downloadFunc, T1 errorT1, T2 errorT2);

  void Enqueue(const std::string& dlcName, const OnFinish& finishCallback,
               const OnDLCBegin& downloadBegin = {}, const OnDLCProgress& downloading = {});

 private:
  using Tasks = std::list<DLC_Task_Data<T1, T2>>;
  using Task = typename Tasks::iterator;

  uint64_t _GetNewTaskId();
  void _Excute(Task task);
  void _Finish(uint64_t taskId, const std::string& dlcName, const OnFinish& callback, T1 t1, T2 t2);
  void _RemoveTaskFromDoinglist(uint64_t taskId);
  static Routine _DealwithNextTask(DLCTask* queue);

  // Records move from one list to the next.
  Tasks waitingTaskList, doingTaskList;
  static inline Tasks pool;  // empty ones
  std::map<uint64_t, Task> taskMap;
  uint64_t mTaskId = 0;  // the last one given
  Download downloadFunc;
  T1 errorT1;
  T2 errorT2;
  DLC_Task_Type type;
};

}  // namespace kvrn
