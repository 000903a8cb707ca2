/*
 * Reads and writes the text form in which a voice message travels through the chat. Parse checks
 * the prefix, reads the JSON behind it and fills a new message, while parseAny turns the JSON
 * errors of Parse into none. Encapsulate gives the JSON alone, so PREFIX must be put in front
 * before Parse accepts the text.
 */
#include "media/sound/voice_msg.h"

#include "engine/base/json.h"

namespace kvrn {

int32_t CVoiceMsg::DurationDisplayValue() const {
  // Clamped before it is rounded up: 3.2 gives 4, 29.1 gives 30, and a negative duration gives 0.
  return static_cast<int32_t>(std::ceil(std::clamp(Duration, 0., 30.)));
}

bool CVoiceMsg::QuickCheckVoiceMsg(const std::string& msg) { return msg.starts_with(PREFIX); }

Ref<CVoiceMsg> CVoiceMsg::Parse(const std::string& msg) {
  if (!QuickCheckVoiceMsg(msg)) return nullptr;
  Json body;
  try {
    body = parseJson(std::string_view(msg).substr(std::string_view(PREFIX).size()));
  } catch (const JsonError&) {
    return nullptr;
  }
  if (!body.is_object()) return nullptr;

  auto textOf = [](const Json& value) {
    // A value of another type counts as none and is no error.
    return value.is_string() ? Entry(value.get<std::string>()) : std::nullopt;
  };
  auto message = make<CVoiceMsg>();
  message->VoiceId = textOf(jsonMember(body, "voiceId"));
  // A null duration leaves the default of 0.
  if (!jsonMember(body, "duration").is_null()) {
    message->Duration = jsonGet<double>(body, "duration");
  }
  message->Text = textOf(jsonMember(body, "text"));
  message->ExtraText = body.contains("extra") ? textOf(body["extra"]) : "";
  return message;
}

Ref<CVoiceMsg> CVoiceMsg::parseAny(const std::string& msg) {
  try {
    return Parse(msg);
  } catch (const JsonError&) {
    return nullptr;
  }
}

std::string CVoiceMsg::Encapsulate(const Entry& voiceId, double duration, const Entry& text,
                                   const Entry& extra) {
  // None becomes a JSON null, which textOf reads back as none. The extra text is written as ""
  // instead, so there the difference between none and empty is lost.
  auto valueOf = [](const Entry& text) { return text ? Json(*text) : Json(); };
  return jsonText(Json{{"voiceId", valueOf(voiceId)},
                       {"duration", duration},
                       {"text", valueOf(text)},
                       {"extra", extra.value_or("")}});
}

void VoiceRecordInfo::describe(Class<VoiceRecordInfo>& c) {
  c.name("Kvrn.Game.VoiceRecordInfo");
  c.constructor<>();
  c.fields<&VoiceRecordInfo::channel, &VoiceRecordInfo::Identify>();
}

void VoicePlayInfo::describe(Class<VoicePlayInfo>& c) {
  c.name("Kvrn.Game.VoicePlayInfo");
  c.constructor<>();
  c.fields<&VoicePlayInfo::voiceId, &VoicePlayInfo::voicePath>();
}

void CVoiceMsg::describe(Class<CVoiceMsg>& c) {
  c.name("Kvrn.Game.CVoiceMsg").base<Object>();
  c.constructor<>();
  c.fields<&CVoiceMsg::PREFIX, &CVoiceMsg::VoiceId, &CVoiceMsg::Duration, &CVoiceMsg::Text,
           &CVoiceMsg::ExtraText>();
  c.property<&CVoiceMsg::DurationDisplayValue>();
  c.methods<&CVoiceMsg::QuickCheckVoiceMsg, &CVoiceMsg::Parse, &CVoiceMsg::isVoiceMsg,
            &CVoiceMsg::Encapsulate>();
}

}  // namespace kvrn
