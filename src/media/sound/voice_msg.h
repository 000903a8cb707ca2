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

// The message that is being played.
struct VoicePlayInfo {
  static void describe(Class<VoicePlayInfo>& c);
  std::optional<std::string> voiceId, voicePath;  // the path is that of its local file
};

// What such a text says:
//   voice://{"voiceId":"a.amr","duration":3.5,"text":"","extra":""}
class CVoiceMsg final : public Object {
 public:
  static void describe(Class<CVoiceMsg>& c);

  static constexpr const char* PREFIX = "voice://";

  using Entry = std::optional<std::string>;  // none where the message has no text
  Entry VoiceId;                             // the recording's key in the storage
  double Duration = 0;                       // seconds
  Entry Text;                                // what was said, once it has been recognised
  Entry ExtraText;                           // the scripts' own
  int32_t DurationDisplayValue() const;      // whole seconds, 30 at most

  static bool QuickCheckVoiceMsg(const std::string& msg);
  // None when it is no voice message. One that lacks something throws.
  static Ref<CVoiceMsg> Parse(const std::string& msg);
  // The same for texts that anybody may have written: none for those that lack something, too.
  static Ref<CVoiceMsg> parseAny(const std::string& msg);
  static bool isVoiceMsg(const std::string& msg) { return parseAny(msg); }
  // The text behind the prefix.
  static std::string Encapsulate(const Entry& voiceId, double duration, const Entry& text,
                                 const Entry& extra);
};

}  // namespace kvrn
