// What the scripts know of the chat's voice messages.
#pragma once

#include "media/sound/voice_msg.h"

namespace kvrn {

class CVoiceMgr final : public Object {
 public:
  static void describe(Class<CVoiceMgr>& c);

  static CVoiceMgr* Inst();

  // --- Messages that wait to be played by themselves, the earliest first ---
  struct VoiceData {
    static void describe(Class<VoiceData>& c);
    std::string voiceId;
    float timeSinceStartup = 0;  // when it came, in seconds
    int32_t channel = 0;         // of the chat
  };
  static inline std::vector<VoiceData> autoPlayVoiceList;
  static void AddAutoPlayVoice(const std::string& voiceId, float timeSinceStartup, int32_t channel);
  // Takes it out together with all before it: they count as played.
  static void RemoveAutoPlayVoice(const std::string& voiceId);
  static void ClearAutoPlayVoice();
  static void ClearAutoPlayVoice(int32_t channel);
  // The scripts choose what is played next.
  static bool HasAutoPlayVoice() { return false; }
  static std::string GetAutoPlayVoice() { return ""; }

  // --- Those that have been played ---
  static inline std::map<std::string, bool> voicePlayStateDict;
  bool AlreadyBeenPlayed(const std::string& voiceId) const;
  void SetAlreadyBeenPlayed(const std::string& voiceId);

  // --- What was said in them ---
  static inline std::map<std::string, std::string> voice2TextDict;
  // The first text of a message counts; everybody is told of it.
  void AddVoiceText(const std::string& voiceId, const std::string& text);
  std::string GetVoiceText(const std::string& voiceId) const;  // "" before it is known

  // --- Texts of the chat ---
  bool IsVoice(const std::string& message) const { return CVoiceMsg::isVoiceMsg(message); }
  bool QuickCheckVoiceMsg(const std::string& msg) const;
  Ref<CVoiceMsg> Parse(const std::string& msg) const { return CVoiceMsg::Parse(msg); }
  std::optional<std::string> Encapsulate(CVoiceMsg* voiceMsg) const;
  // The new text of a message that had none of what was said; none when there is nothing to update.
  std::optional<std::string> UpdateVoiceMsg(const std::string& originVoiceMsg,
                                            const std::string& newVoiceMsg) const;
};

}  // namespace kvrn
