// Voice messages: short recordings that travel through the chat as a text that names them.
#pragma once

#include "engine/object/description.h"

namespace kvrn {

using namespace engine;

// A recording that is going on, or has just ended.
struct VoiceRecordInfo {
  static void describe(Class<VoiceRecordInfo>& c);
  int32_t channel = 1;   // of the chat
  std::string Identify;  // the recording's own
};

class CVoiceMsg {
 public:
  static void describe(Class<CVoiceMsg>& c);
  // The chat's text for a recording of that many seconds.
  static std::string Encapsulate(const std::string& voiceId, double duration,
                                 const std::string& text, const std::string& extra);
};

}  // namespace kvrn
