/*
 * Takes every report through `send`, which stamps it, lets `complete` change it and keeps it.
 */
#include "engine/device/error_reporter.h"

#include "engine/base/log.h"

namespace engine {

void ErrorReporter::sendMessage(const std::string& text) {
  ErrorEvent event;
  event.message = text;
  send(std::move(event));
}

void ErrorReporter::send(ErrorEvent event) {
  constexpr size_t most = 100;
  event.release = release;
  // Runs after the release is set, so `complete` may replace that too.
  if (complete) guarded(this, [&] { complete(event); });
  // With 100 kept, the oldest makes room first.
  if (sent.size() == most) sent.erase(sent.begin());
  sent.push_back(std::move(event));
}

void ErrorReporter::describe(Class<ErrorReporter>& c) {
  c.name("ErrorReporter").base<Component>();
  c.fields<&ErrorReporter::release, &ErrorReporter::sendsPersonalData>();
  c.method<&ErrorReporter::sendMessage>();
}

void GamesServicesHelper::describe(Class<GamesServicesHelper>& c) {
  c.name("GamesServicesHelper").base<Component>();
}

}  // namespace engine
