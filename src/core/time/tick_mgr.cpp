/*
 * Calls functions by frame time. OnTick first runs the frame entries, then one TickStep for each
 * millisecond. Waiting timers sit in a wheel: 4096 slots of one millisecond, and above them four
 * coarser levels of 32 slots. Entries come down as their time draws near, until TickStep takes
 * them out of s_Vec1, fires them and sends the repeating ones back through RegisterInternal.
 * Cancelling only marks an entry and frees its function; the list that holds it drops it later.
 * Scripts get handles instead of cancelling functions, and their waits by frames are coroutines of
 * the main object, apart from the wheel.
 */
#include "core/time/tick_mgr.h"

#include "app/game_main.h"
#include "core/logger.h"
#include "engine/frame/clock.h"

namespace kvrn {

namespace {

constexpr char kNoFunction[] = "Trying to call a tick function, but function is nil";
constexpr char kNoHandle[] = "WARNING: trying to Unregister a nil tick handle\n";
constexpr uint32_t kLongestTick = 3'600'000;

}  // namespace

struct CTickMgr::CTick : Object {
  static void describe(Class<CTick>& c) {
    c.name("Kvrn.Engine.CTickMgr.CTick");
    c.fields<&CTick::Interval, &CTick::NextTickTime, &CTick::Valid, &CTick::Type>();
  }

  void OnTick() {
    // End clears Valid together with the function, and the callers skip invalid entries, so an
    // empty function here was registered empty. It is reported once and the entry dropped.
    if (!m_Action) {
      D::LogError(kNoFunction);
      Valid = false;
      return;
    }
    D::guarded(m_Action);
    // Counted from the due time, not from the moment of the call, so a Loop timer doesn't drift:
    // due at 250 with an interval of 100, it is next due at 350. An interval of 0 counts as 1.
    NextTickTime += std::max(Interval, 1u);
    if (Type == ETickType::Once) End();
  }

  // Its entry may stay for long; what the function holds may not.
  void End() {
    Valid = false;
    m_Action = nullptr;
  }

  Action m_Action;
  uint32_t Interval = 0;
  uint64_t NextTickTime = 0;
  bool Valid = true;
  ETickType Type = ETickType::Loop;
};

struct CTickMgr::UpdateTick : Object {
  static void describe(Class<UpdateTick>& c) {
    c.name("Kvrn.Engine.CTickMgr.UpdateTick");
    c.fields<&UpdateTick::Valid, &UpdateTick::m_Type>();
  }

  void OnTick(uint32_t deltaMs) {
    if (!m_Action) {
      D::LogError(kNoFunction);
      Valid = false;
      return;
    }
    D::guarded([&] { m_Action(deltaMs); });
    if (m_Type == ETickType::Once) End();
  }

  void End() {
    Valid = false;
    m_Action = nullptr;
  }

  FrameAction m_Action;
  bool Valid = true;
  ETickType m_Type = ETickType::Loop;
};

void CTickMgr::Init(uint32_t interval) {
  if (std::exchange(s_Inited, true)) return;
  s_baseTime = DateTime::localNow();
  s_stopWatchBaseTime = engine::clock().stopwatch();
  s_interval = interval;
}

void CTickMgr::OnTick(uint32_t deltaMs) {
  // The frame callbacks get the capped length too. Time beyond the cap is dropped, and Now doesn't
  // catch up on it.
  if (deltaMs > kLongestTick) {
    D::LogError("CTickMgr.OnTick: " + std::to_string(deltaMs) + " ms is more than an hour");
    deltaMs = kLongestTick;
  }

  m_updatetickcount = 0;
  // The callbacks run from a local list, so one that registers another can't disturb the loop; the
  // new entry waits in s_UpdateTickList for the next OnTick.
  auto ticks = std::exchange(s_UpdateTickList, std::move(s_UpdateTickList2));
  for (auto& tick : ticks) {
    if (!tick->Valid) continue;
    ++m_updatetickcount;
    tick->OnTick(deltaMs);
    if (tick->Valid) s_UpdateTickList.push_back(std::move(tick));
  }
  ticks.clear();
  s_UpdateTickList2 = std::move(ticks);

  m_rawtickcount = 0;
  // Matters when a timer's callback calls OnTick itself. In step 10 with 5 ms, step 10 is closed
  // here, steps 11 to 15 run inside the call, and the outer TickStep then finds s_isStepping off
  // and doesn't advance s_now again.
  EndStep();
  for (uint32_t i = 0; i < deltaMs; ++i) TickStep();
}

void CTickMgr::TickStep() {
  int slot = s_now & TVR_MASK;
  // At the end of a round, one slot of the next level comes down; at the end of that level's round,
  // one of the level above as well.
  if (slot == 0) {
    // At s_now 131072, which is 32 rounds of 4096, INDEX(0) is 0: slot 0 of the first coarse level
    // comes down and the loop goes on. INDEX(1) is 1, so slot 1 of the next level comes down and
    // the loop stops.
    for (int level = 0; level < 4; ++level) {
      Cascade(s_Vec2to5[level][INDEX(level)]);
      if (INDEX(level) != 0) break;
    }
  }

  auto due = std::exchange(s_Vec1[slot], std::move(s_Vec_Back));
  // Raised only after the cascade, which may bring down an entry due at exactly s_now. With the
  // flag up, RegisterInternal would put it off by a millisecond.
  s_isStepping = true;
  for (auto& tick : due) {
    if (!tick->Valid) continue;
    ++m_rawtickcount;
    tick->OnTick();
    if (tick->Valid) RegisterInternal(std::move(tick));
  }
  EndStep();
  due.clear();
  s_Vec_Back = std::move(due);
}

void CTickMgr::EndStep() {
  if (std::exchange(s_isStepping, false)) ++s_now;
}

void CTickMgr::Cascade(Slot& slot) {
  // Entries are placed anew from a separate list, and cancelled ones are dropped on the way. No
  // callback runs here, so one shared list is enough.
  std::swap(slot, _listCache);
  for (auto& tick : _listCache) {
    if (tick->Valid) RegisterInternal(std::move(tick));
  }
  _listCache.clear();
}

void CTickMgr::RegisterInternal(Ref<CTick> tick) {
  // What is due by now comes with the next step: the slot of the one that is running has been taken
  // out.
  tick->NextTickTime = std::max(tick->NextTickTime, s_now + s_isStepping);

  uint64_t time = tick->NextTickTime;
  // The distance picks the level, the due time picks the slot. At s_now 0, an entry due at 5000 is
  // beyond the first 4096, so it goes to slot 1 (5000 >> 12) of the first coarse level. At 4096
  // the cascade finds it 904 away and moves it to s_Vec1[904].
  uint32_t left = time - s_now;
  if (left < TVR_SIZE) return s_Vec1[time & TVR_MASK].push_back(std::move(tick));
  int level = 0, bits = TVR_BITS;
  while (level < 3 && left >> (bits + TVN_BITS)) ++level, bits += TVN_BITS;
  s_Vec2to5[level][time >> bits & TVN_MASK].push_back(std::move(tick));
}

CTickMgr::Action CTickMgr::Register(Action action, uint32_t interval, ETickType type) {
  auto tick = make<CTick>();
  tick->m_Action = std::move(action);
  tick->Interval = interval;
  tick->NextTickTime = s_now + interval;
  tick->Type = type;
  RegisterInternal(tick);
  // The closure shares ownership of the entry, so it can still be called after the timer has
  // ended; it then changes nothing.
  return [tick] { tick->End(); };
}

CTickMgr::Action CTickMgr::Register(Action action, ETickType type) {
  return Register(std::move(action), s_interval, type);
}

CTickMgr::Action CTickMgr::RegisterUpdate(FrameAction action, ETickType type) {
  auto tick = make<UpdateTick>();
  tick->m_Action = std::move(action);
  tick->m_Type = type;
  s_UpdateTickList.push_back(tick);
  return [tick] { tick->End(); };
}

double CTickMgr::GetProcessTime() {
  Ticks passed = s_GetProcessTimeStopWatch
                     ? Ticks(engine::clock().stopwatch() - s_stopWatchBaseTime)
                     : DateTime::localNow() - s_baseTime;
  return std::chrono::duration<double, std::milli>(passed).count();
}

// --- For the scripts ---

int32_t CTickMgr::RegisterTick_lua(Action function, uint32_t interval) {
  // Type keeps its default, Loop, so the timer repeats until the script unregisters it.
  auto tick = make<CTick>();
  tick->m_Action = std::move(function);
  tick->Interval = interval;
  tick->NextTickTime = s_now + interval;
  RegisterInternal(tick);
  luatickobjs[++m_luatickcount] = tick;
  return m_luatickcount;
}

int32_t CTickMgr::RegisterUpdateTick_lua(Action function, ETickType type) {
  auto tick = make<UpdateTick>();
  // An empty function stays unwrapped: the lambda around it would count as a function, and the
  // check in UpdateTick::OnTick would miss it.
  if (function) tick->m_Action = [function = std::move(function)](uint32_t) { function(); };
  tick->m_Type = type;
  s_UpdateTickList.push_back(tick);
  luatickobjs[++m_luatickcount] = tick;
  return m_luatickcount;
}

template <class T>
int32_t CTickMgr::unregister(int32_t handle) {
  auto found = luatickobjs.find(handle);
  if (found == luatickobjs.end()) return 0;
  // Both kinds draw handles from one counter and share the map, so the kind is checked before
  // anything is erased. A mismatch throws and leaves the timer running.
  Ref<T> tick = found->second.as<T>();
  if (!tick) throw WrongValue("the handle belongs to a tick of the other kind");
  luatickobjs.erase(found);
  tick->End();
  return 1;
}

int32_t CTickMgr::UnRegisterTick_lua(int32_t handle) {
  if (handle == 0) D::Log(kNoHandle);
  return unregister<CTick>(handle);
}

int32_t CTickMgr::UnRegisterUpdateTick_lua(int32_t handle) {
  if (handle == 0) D::LogError(kNoHandle);
  return unregister<UpdateTick>(handle);
}

int32_t CTickMgr::startWait(Action function, int32_t frames,
                            Routine (*wait)(int32_t, Action, int32_t)) {
  int32_t handle = ++m_luacoroutinecount;
  auto running = startRoutine(*GameMain::Inst, wait(handle, std::move(function), frames));
  // With no frames to wait for, the routine can end inside startRoutine, and its own erase has
  // then already run. Storing it now would leave an entry that nothing removes.
  if (running && !running->ended()) luacoroutineobjs[handle] = running;
  return handle;
}

int32_t CTickMgr::RegisterExcuteOnEndOfFrame(Action function) {
  // The function and the handle come as parameters, which live in the coroutine's frame across the
  // waits.
  return startWait(std::move(function), 0, [](int32_t handle, Action f, int32_t) -> Routine {
    co_await endOfFrame();
    D::guarded(f);
    luacoroutineobjs.erase(handle);
  });
}

int32_t CTickMgr::RegisterExcuteDelayFrame(Action function, int32_t frames) {
  return startWait(std::move(function), frames, [](int32_t handle, Action f, int32_t n) -> Routine {
    // With 2 the function runs in the second frame from now; zero and negative counts skip the
    // wait.
    for (; n > 0; --n) co_await nextFrame();
    D::guarded(f);
    luacoroutineobjs.erase(handle);
  });
}

int32_t CTickMgr::RegisterExcuteOnFrame(Action function, int32_t frames) {
  return startWait(std::move(function), frames, [](int32_t handle, Action f, int32_t n) -> Routine {
    // With 3 the function runs three times, once in each of the next three frames; with zero or
    // less it doesn't run.
    for (; n > 0; --n) {
      co_await nextFrame();
      D::guarded(f);
    }
    luacoroutineobjs.erase(handle);
  });
}

// These handles have their own counter, so the same number can also name a tick; each needs the
// unregister function of its own family.
int32_t CTickMgr::UnRegisterExcuteDelayFrame(int32_t handle) {
  if (handle == 0) D::Log(kNoHandle);
  auto found = luacoroutineobjs.find(handle);
  if (found == luacoroutineobjs.end()) return 0;
  stopRoutine(found->second);
  luacoroutineobjs.erase(found);
  return 1;
}

int32_t CTickMgr::Motor_LogLuaUpdateTickCount_lua() {
  D::LogError("Lua update tick count:" + std::to_string(m_updatetickcount));
  return 0;
}

// This counts calls, not timers: a Loop timer of 5 ms adds three or four in a frame of 16 ms.
int32_t CTickMgr::Motor_LogLuaTickCount_lua() {
  D::LogError("Lua raw tick count:" + std::to_string(m_rawtickcount));
  return 0;
}

static const Enumeration types("Kvrn.Engine.ETickType",
                               constants<ETickType::Loop, ETickType::Once>);

void CTickMgr::describe(Class<CTickMgr>& c) {
  c.name("Kvrn.Engine.CTickMgr");
  c.methods<&CTickMgr::Init, &CTickMgr::OnTick>();
  c.method<overload<Action(Action, uint32_t, ETickType)>(&CTickMgr::Register)>();
  c.method<overload<Action(Action, ETickType)>(&CTickMgr::Register)>();
  c.methods<&CTickMgr::RegisterUpdate, &CTickMgr::GetProcessTime>();
  c.method<&CTickMgr::GetProcessTime>("GetProcessTime_ms");
  c.methods<&CTickMgr::RegisterTick_lua, &CTickMgr::UnRegisterTick_lua,
            &CTickMgr::RegisterUpdateTick_lua, &CTickMgr::UnRegisterUpdateTick_lua,
            &CTickMgr::RegisterExcuteOnEndOfFrame, &CTickMgr::RegisterExcuteDelayFrame,
            &CTickMgr::RegisterExcuteOnFrame>();
  // A second script name for the same method, which works because the waits share one map.
  c.method<&CTickMgr::UnRegisterExcuteDelayFrame>("UnRegisterExcuteOnEndOfFrame");
  c.methods<&CTickMgr::UnRegisterExcuteDelayFrame, &CTickMgr::GetProcessTime_lua,
            &CTickMgr::GetFrameTime_lua, &CTickMgr::Motor_LogLuaUpdateTickCount_lua,
            &CTickMgr::Motor_LogLuaTickCount_lua>();
  c.property<&CTickMgr::Now>();
  c.property<&CTickMgr::BaseTime>();
  c.property<&CTickMgr::Interval>();
  c.fields<&CTickMgr::luatickobjs, &CTickMgr::luacoroutineobjs,
           &CTickMgr::s_GetProcessTimeStopWatch>();
}

}  // namespace kvrn
