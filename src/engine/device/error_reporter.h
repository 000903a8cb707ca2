// Collects reports of errors for a service that gathers them.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/scene/component.h"

namespace engine {

struct ErrorFrame {
  std::string function, file;
  int line = 0;
};

struct ErrorException {
  std::string type, value;
  std::vector<ErrorFrame> frames;  // the innermost first; may be empty
};

// A message, or exceptions.
struct ErrorEvent {
  std::string message;
  std::vector<ErrorException> exceptions;
  std::string release;
  std::string deviceName;
  Dict tags, extras, user;
};

class ErrorReporter final : public Component {
 public:
  static void describe(Class<ErrorReporter>& c);

  std::string release;  // of the application
  bool sendsPersonalData = false;
  // Completes every event before it is sent.
  std::function<void(ErrorEvent&)> complete;

  void sendMessage(const std::string& text);
  void send(ErrorEvent event);

  // There is no service yet: the latest ones are kept, the newest last.
  std::vector<ErrorEvent> sent;
};

// The main-thread helper of the player's games service. It has nothing to do.
class GamesServicesHelper final : public Component {
 public:
  static void describe(Class<GamesServicesHelper>& c);
};

}  // namespace engine
