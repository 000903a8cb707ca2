// The timers of the client: callbacks after some milliseconds, and callbacks in every frame.
//
//   cancel_ = CTickMgr::Register([this] { finish(); }, 500, ETickType::Once);
//
// Time is counted in whole milliseconds of frame time, one step each. Every timer that is due in a
// frame fires in it, in due order. Placing and cancelling cost the same however many timers wait.
// Main thread only.
#pragma once

#include <array>

#include "engine/frame/routine.h"

namespace kvrn {

using namespace engine;

enum class ETickType : int32_t { Loop = 1, Once = 2 };

class CTickMgr {
 public:
  static void describe(Class<CTickMgr>& c);

  using Action = Callback<void()>;
  using FrameAction = Callback<void(uint32_t)>;  // gets the frame's milliseconds

  // `interval` is the default one, in milliseconds. Only the first call counts.
  static void Init(uint32_t interval);
  // Once a frame, with its length: runs what waits for the frame, then each millisecond, those of
  // an hour at most.
  static void OnTick(uint32_t deltaMs);

  // Both answer a function that cancels the timer.
  static Action Register(Action action, uint32_t interval, ETickType type);
  static Action Register(Action action, ETickType type);
  static Action RegisterUpdate(FrameAction action, ETickType type);

  static uint64_t Now() { return s_now; }  // the next step to run
  static DateTime BaseTime() { return s_baseTime; }
  static uint32_t Interval() { return s_interval; }
  // Milliseconds since `Init`, read live.
  static double GetProcessTime();

  // --- For the scripts ---
  // By handles: the first one is 2, 0 means none.

  static int32_t RegisterTick_lua(Action function, uint32_t interval);
  static int32_t UnRegisterTick_lua(int32_t handle);
  static int32_t RegisterUpdateTick_lua(Action function, ETickType type);
  static int32_t UnRegisterUpdateTick_lua(int32_t handle);
  // Waits by frames; they end with the main object.
  static int32_t RegisterExcuteOnEndOfFrame(Action function);
  // Once, after so many frames; at once for none.
  static int32_t RegisterExcuteDelayFrame(Action function, int32_t frames);
  // In each of the next frames.
  static int32_t RegisterExcuteOnFrame(Action function, int32_t frames);
  // Ends a wait of any of the three kinds.
  static int32_t UnRegisterExcuteDelayFrame(int32_t handle);
  static double GetProcessTime_lua() { return GetProcessTime() * 0.001; }  // seconds
  static uint64_t GetFrameTime_lua() { return s_now; }
  static int32_t Motor_LogLuaUpdateTickCount_lua();
  static int32_t Motor_LogLuaTickCount_lua();

  // One entry of the wheel, and one of the frame.
  struct CTick;
  struct UpdateTick;

  static inline std::map<int32_t, Ref<Object>> luatickobjs;  // the entries of the scripts
  static inline std::map<int32_t, RoutineHandle> luacoroutineobjs;
  static inline bool s_GetProcessTimeStopWatch = true;  // else the wall clock tells the time

 private:
  static constexpr int TVR_BITS = 12, TVR_SIZE = 1 << TVR_BITS, TVR_MASK = TVR_SIZE - 1;
  static constexpr int TVN_BITS = 5, TVN_SIZE = 1 << TVN_BITS, TVN_MASK = TVN_SIZE - 1;
  using Slot = std::vector<Ref<CTick>>;

  static int INDEX(int level) { return s_now >> (TVR_BITS + level * TVN_BITS) & TVN_MASK; }
  static void RegisterInternal(Ref<CTick> tick);
  static void Cascade(Slot& slot);
  static void TickStep();
  // A callback that lets time pass itself ends the step in which it was called.
  static void EndStep();
  template <class T>
  static int32_t unregister(int32_t handle);
  static int32_t startWait(Action function, int32_t frames,
                           Routine (*wait)(int32_t, Action, int32_t));

  // A slot of the first level is one millisecond, one of the higher levels a whole round of the
  // level below.
  static inline std::array<Slot, TVR_SIZE> s_Vec1;
  static inline std::array<std::array<Slot, TVN_SIZE>, 4> s_Vec2to5;
  static inline Slot s_Vec_Back, _listCache;  // empty lists that keep their memory
  static inline std::vector<Ref<UpdateTick>> s_UpdateTickList, s_UpdateTickList2;

  static inline uint64_t s_now = 0;
  static inline bool s_isStepping = false;
  static inline DateTime s_baseTime;
  static inline uint32_t s_interval = 0;
  static inline bool s_Inited = false;
  static inline int64_t s_stopWatchBaseTime = 0;
  static inline int32_t m_luatickcount = 1, m_luacoroutinecount = 1;  // the last handles given
  static inline int32_t m_updatetickcount = 0, m_rawtickcount = 0;    // run in the last frame
};

}  // namespace kvrn
