#include "media/sound/voice_msg.h"

#include "engine/base/json.h"

namespace kvrn {

std::string CVoiceMsg::Encapsulate(const std::string& voiceId, double duration,
                                   const std::string& text, const std::string& extra) {
  return jsonText(
      Json{{"voiceId", voiceId}, {"duration", duration}, {"text", text}, {"extra", extra}});
}

void VoiceRecordInfo::describe(Class<VoiceRecordInfo>& c) {
  c.name("Kvrn.Game.VoiceRecordInfo");
  c.constructor<>();
  c.field<&VoiceRecordInfo::channel>();
  c.field<&VoiceRecordInfo::Identify>();
}

void CVoiceMsg::describe(Class<CVoiceMsg>& c) {
  c.name("Kvrn.Game.CVoiceMsg");
  c.method<&CVoiceMsg::Encapsulate>();
}

}  // namespace kvrn
