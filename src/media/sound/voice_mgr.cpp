/*
 * Keeps the voices that wait to be played automatically, the ids of those that count as played,
 * and the text of each voice, and passes message conversions on to CVoiceMsg. The waiting list is
 * sorted by time on insertion, which lets RemoveAutoPlayVoice treat all that stands before an
 * entry as older. Clearing the list leaves played marks and texts alone.
 */
#include "media/sound/voice_mgr.h"

#include "core/event_manager.h"
#include "core/singleton.h"

namespace kvrn {

CVoiceMgr* CVoiceMgr::Inst() { return Singleton<CVoiceMgr>::Instance(); }

void CVoiceMgr::AddAutoPlayVoice(const std::string& voiceId, float timeSinceStartup,
                                 int32_t channel) {
  // Looks for the first entry that is strictly later, so equal times keep the order in which they
  // were added: with 1, 3, 5 waiting, another 3 goes between the 3 and the 5. If none is later, it
  // goes to the end.
  auto later = std::find_if(autoPlayVoiceList.begin(), autoPlayVoiceList.end(),
                            [=](auto& each) { return each.timeSinceStartup > timeSinceStartup; });
  autoPlayVoiceList.insert(later, {voiceId, timeSinceStartup, channel});
}

void CVoiceMgr::RemoveAutoPlayVoice(const std::string& voiceId) {
  auto& list = autoPlayVoiceList;
  auto found =
      std::find_if(list.begin(), list.end(), [&](auto& each) { return each.voiceId == voiceId; });
  if (found == list.end()) return;
  // Whatever waited before this voice counts as played too: with a, b, c waiting, removing b marks
  // a and b and leaves only c. If an id is there twice, its first entry is the one found.
  for (auto each = list.begin(); each <= found; ++each) voicePlayStateDict[each->voiceId] = true;
  list.erase(list.begin(), found + 1);
}

void CVoiceMgr::ClearAutoPlayVoice() { autoPlayVoiceList.clear(); }

void CVoiceMgr::ClearAutoPlayVoice(int32_t channel) {
  // Voices dropped this way aren't marked as played.
  std::erase_if(autoPlayVoiceList, [=](auto& each) { return each.channel == channel; });
}

bool CVoiceMgr::AlreadyBeenPlayed(const std::string& voiceId) const {
  // Only the presence of the id counts; the stored value isn't read.
  return voicePlayStateDict.count(voiceId);
}

void CVoiceMgr::SetAlreadyBeenPlayed(const std::string& voiceId) {
  voicePlayStateDict[voiceId] = true;
}

void CVoiceMgr::AddVoiceText(const std::string& voiceId, const std::string& text) {
  // The first text for a voice stays. A later one is dropped, and no event is sent for it.
  if (!voice2TextDict.try_emplace(voiceId, text).second) return;
  EventManager::Broadcast(EnumEventType::NewVoiceTextReady, voiceId, text);
}

std::string CVoiceMgr::GetVoiceText(const std::string& voiceId) const {
  auto found = voice2TextDict.find(voiceId);
  // An unknown voice and one stored with an empty text look the same to the caller.
  return found == voice2TextDict.end() ? "" : found->second;
}

bool CVoiceMgr::QuickCheckVoiceMsg(const std::string& msg) const {
  return CVoiceMsg::QuickCheckVoiceMsg(msg);
}

std::optional<std::string> CVoiceMgr::Encapsulate(CVoiceMsg* voiceMsg) const {
  if (!voiceMsg) return std::nullopt;
  return CVoiceMsg::Encapsulate(voiceMsg->VoiceId, voiceMsg->Duration, voiceMsg->Text,
                                voiceMsg->ExtraText);
}

std::optional<std::string> CVoiceMgr::UpdateVoiceMsg(const std::string& originVoiceMsg,
                                                     const std::string& newVoiceMsg) const {
  const Ref<CVoiceMsg> origin = CVoiceMsg::parseAny(originVoiceMsg);
  const Ref<CVoiceMsg> changed = CVoiceMsg::parseAny(newVoiceMsg);
  // The new message is accepted only if it is for the same voice and the old one had no text,
  // where a missing text counts as empty. An old message without text gives way to one with
  // "hello", but one that already says "hi" stays, and the answer is nullopt. The same goes for a
  // message that can't be parsed.
  const bool isNews =
      origin && changed && origin->VoiceId == changed->VoiceId && origin->Text.value_or("").empty();
  return isNews ? std::optional(newVoiceMsg) : std::nullopt;
}

void CVoiceMgr::VoiceData::describe(Class<VoiceData>& c) {
  c.name("Kvrn.Game.CVoiceMgr.VoiceData");
  c.fields<&VoiceData::voiceId, &VoiceData::timeSinceStartup, &VoiceData::channel>();
}

void CVoiceMgr::describe(Class<CVoiceMgr>& c) {
  c.name("Kvrn.Game.CVoiceMgr").base<Object>();
  c.property<&CVoiceMgr::Inst>();
  c.fields<&CVoiceMgr::autoPlayVoiceList, &CVoiceMgr::voicePlayStateDict,
           &CVoiceMgr::voice2TextDict>();
  c.methods<&CVoiceMgr::AddAutoPlayVoice, &CVoiceMgr::RemoveAutoPlayVoice>();
  // The two overloads share a name, so each has to be picked by its signature.
  c.method<overload<void()>(&CVoiceMgr::ClearAutoPlayVoice)>();
  c.method<overload<void(int32_t)>(&CVoiceMgr::ClearAutoPlayVoice)>();
  c.methods<&CVoiceMgr::HasAutoPlayVoice, &CVoiceMgr::GetAutoPlayVoice,
            &CVoiceMgr::AlreadyBeenPlayed, &CVoiceMgr::SetAlreadyBeenPlayed,
            &CVoiceMgr::AddVoiceText, &CVoiceMgr::GetVoiceText, &CVoiceMgr::IsVoice,
            &CVoiceMgr::QuickCheckVoiceMsg, &CVoiceMgr::Parse, &CVoiceMgr::Encapsulate,
            &CVoiceMgr::UpdateVoiceMsg>();
}

}  // namespace kvrn
