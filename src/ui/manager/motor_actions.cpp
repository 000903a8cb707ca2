/*
 * Connects script callbacks to widget events and disconnects them again. An action is built with
 * its event and callback, RegistAction starts the listening, and UnregistAction ends it with what
 * the action has kept: a listener id, or the entry of a trigger. While a recorded event without
 * arguments runs its callback, the UI manager is told that a click is in progress.
 */
#include "ui/manager/motor_actions.h"

#include "core/logger.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

// Without an event or a callback nothing is added. Register once before each removal: a second
// call overwrites listener_, and the first listener can then no longer be removed through this
// action.
template <class... Args>
void MotorActionData<Args...>::RegistAction() {
  if (!m_Event || !m_Callback) return;
  listener_ = m_Event->add([self = Ref(this)](Args... arguments) {
    if (self) self->OnCallback(arguments...);
  });
}

template <class... Args>
void MotorActionData<Args...>::UnregistAction() {
  if (m_Event) m_Event->remove(listener_);
}

template <class... Args>
void MotorActionData<Args...>::OnCallback(Args... arguments) {
  if constexpr (sizeof...(Args) > 0) {
    m_Callback(arguments...);
  } else {
    // The destructor also runs when the callback throws, so the notice does not depend on the
    // callback returning normally.
    struct AtTheEnd {
      ~AtTheEnd() {
        D::guarded([] { UIManager::setInInUIClickedRecording(false); });
      }
    } atTheEnd;
    if (m_RecordClickedState) UIManager::setInInUIClickedRecording(true);
    m_Callback();
  }
}

// Each call appends another copy of the entry, so registering twice would make the trigger hold it
// twice.
void MotorEventTriggerEntryData::RegistAction() {
  if (eventTrigger) eventTrigger->entries.push_back(entry);
}

void MotorEventTriggerEntryData::UnregistAction() {
  if (eventTrigger) eventTrigger->remove(entry.event);
}

// --- Descriptions ---

void MotorActionDataBase::describe(Class<MotorActionDataBase>& c) {
  c.name("Kvrn.UI.MotorActionDataBase").base<Object>();
  c.field<&MotorActionDataBase::m_FuncIndex>();
  c.methods<&MotorActionDataBase::GenNewFuncIndex, &MotorActionDataBase::RegistAction,
            &MotorActionDataBase::UnregistAction>();
}

namespace {
// What follows the name of the class.
template <class... Args>
constexpr const char* kSuffix = "";
template <>
constexpr const char* kSuffix<std::string> = "Text";
template <>
constexpr const char* kSuffix<bool> = "Bool";
template <>
constexpr const char* kSuffix<int> = "Integer";
template <>
constexpr const char* kSuffix<Vec2> = "Vector2";
}  // namespace

template <class... Args>
void MotorActionData<Args...>::describe(Class<MotorActionData>& c) {
  // Static, so that the characters handed to name() outlive this call; each instantiation has its
  // own. No arguments give the bare name, Vec2 gives "Kvrn.UI.MotorActionDataVector2".
  static const std::string name = std::string("Kvrn.UI.MotorActionData") + kSuffix<Args...>;
  c.name(name.c_str()).template base<MotorActionDataBase>();
  c.template property<&MotorActionData::RecordClickedState>();
}

void MotorEventTriggerEntryData::describe(Class<MotorEventTriggerEntryData>& c) {
  c.name("Kvrn.UI.MotorEventTriggerEntryData").base<MotorActionDataBase>();
}

// The member bodies exist only in this file. A new argument type needs a line here, an extern one
// in the header and a kSuffix, without which it would share the name of the version without
// arguments.
template class MotorActionData<>;
template class MotorActionData<std::string>;
template class MotorActionData<bool>;
template class MotorActionData<int>;
template class MotorActionData<Vec2>;

}  // namespace kvrn
