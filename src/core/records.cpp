#include "core/records.h"

namespace kvrn {

void IPPort::describe(Class<IPPort>& c) {
  c.name("IPPort").base<Object>();
  c.constructor<>();
  c.field<&IPPort::ip>();
  c.field<&IPPort::port>();
}

void LoadCompletedHandler::describe(Class<LoadCompletedHandler>& c) {
  c.name("LoadCompletedHandler").base<Object>();
  c.constructor<>();
  c.field<&LoadCompletedHandler::OnLoadCompleted>();
  c.field<&LoadCompletedHandler::OnLoadFail>();
}

}  // namespace kvrn
