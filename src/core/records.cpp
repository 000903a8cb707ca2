/*
 * Describes the two shared records under their names, each with a base, a constructor without
 * arguments and its public fields.
 */
#include "core/records.h"

namespace kvrn {

void IPPort::describe(Class<IPPort>& c) {
  c.name("IPPort").base<Object>();
  c.constructor<>();
  c.fields<&IPPort::ip, &IPPort::port>();
}

void LoadCompletedHandler::describe(Class<LoadCompletedHandler>& c) {
  c.name("LoadCompletedHandler").base<Object>();
  c.constructor<>();
  c.fields<&LoadCompletedHandler::OnLoadCompleted, &LoadCompletedHandler::OnLoadFail>();
}

}  // namespace kvrn
