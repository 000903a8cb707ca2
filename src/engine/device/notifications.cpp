/*
 * Passes notifications on to Java and keeps the ids of those scheduled, in the order of their
 * latest scheduling. Each change calls Java first and touches the list afterwards, so a call that
 * throws leaves the list as it was.
 */
#include "engine/device/notifications.h"

namespace engine {
namespace {

constexpr char javaClass[] = "engine.Notifications";
std::vector<int32_t> ids;

}  // namespace

void Notifications::schedule(const JavaArguments& values) {
  // Checked before the id is read, since an empty list has no first value.
  if (values.size() != 27) throw std::invalid_argument("a notification has 27 values");
  int32_t id = values[0].as<int32_t>();
  JavaClass(javaClass).callStatic("SetNotification", values);
  std::erase(ids, id);  // it replaces the one with that id
  ids.push_back(id);
}

void Notifications::cancel(int id) {
  JavaClass(javaClass).callStatic("CancelNotification", {id});
  std::erase(ids, id);
}

void Notifications::cancelAll() {
  JavaClass(javaClass).callStatic("CancelAllNotifications");
  ids.clear();
}

const std::vector<int32_t>& Notifications::scheduled() { return ids; }

void Notifications::describe(Class<Notifications>& c) {
  c.name("Notifications");
  c.methods<&Notifications::cancel, &Notifications::cancelAll>();
  c.property<&Notifications::scheduled>();
  c.field<&Notifications::openedWith>();
}

}  // namespace engine
