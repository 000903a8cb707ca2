// What hooks a script function to an event of a widget, and takes it off again.
#pragma once

#include "engine/widgets/event_trigger.h"

namespace kvrn {

using namespace engine;

class MotorActionDataBase : public Object {
 public:
  static void describe(Class<MotorActionDataBase>& c);

  // The next handle. None is ever used twice.
  static inline int32_t m_FuncIndex = 1;
  static int32_t GenNewFuncIndex() { return m_FuncIndex++; }

  virtual void RegistAction() = 0;
  virtual void UnregistAction() = 0;
};

// On an event with these arguments.
template <class... Args>
class MotorActionData final : public MotorActionDataBase {
 public:
  static void describe(Class<MotorActionData>& c);
  MotorActionData(const Ref<UiEvent<Args...>>& event, const Callback<void(Args...)>& callback,
                  bool recordClickedState = false)
      : m_Callback(callback), m_Event(event), m_RecordClickedState(recordClickedState) {}

  void RegistAction() override;
  void UnregistAction() override;
  bool RecordClickedState() { return m_RecordClickedState; }

 private:
  // Events without arguments end with the notice that no click is running, recorded or not.
  void OnCallback(Args... arguments);

  Callback<void(Args...)> m_Callback;
  Ref<UiEvent<Args...>> m_Event;
  bool m_RecordClickedState;
  ListenerId listener_ = 0;
};

// As an entry of an event trigger.
class MotorEventTriggerEntryData final : public MotorActionDataBase {
 public:
  static void describe(Class<MotorEventTriggerEntryData>& c);
  MotorEventTriggerEntryData(EventTrigger* trigger, const EventTrigger::Entry& entry)
      : eventTrigger(trigger), entry(entry) {}

  void RegistAction() override;
  void UnregistAction() override;

 private:
  Ref<EventTrigger> eventTrigger;
  EventTrigger::Entry entry;
};

extern template class MotorActionData<>;
extern template class MotorActionData<std::string>;
extern template class MotorActionData<bool>;
extern template class MotorActionData<int>;
extern template class MotorActionData<Vec2>;

}  // namespace kvrn
