#include <gmock/gmock.h>

#include "core/event_manager.h"
#include "media/sound/voice_mgr.h"

namespace kvrn {
namespace {

TEST(Voice, MessagesComeBackAsTheyWent) {
  const std::string body = CVoiceMsg::Encapsulate("abc", 3.5, "", "");
  EXPECT_EQ(body, R"({"voiceId":"abc","duration":3.5,"text":"","extra":""})");
  const Ref<CVoiceMsg> message = CVoiceMsg::Parse("voice://" + body);
  ASSERT_TRUE(message);
  EXPECT_EQ(CVoiceMgr::Inst()->Encapsulate(message), body);
  EXPECT_EQ(CVoiceMgr::Inst()->Encapsulate(nullptr), std::nullopt);
  // An absent id or text is written as null, but an absent extra as an empty string.
  EXPECT_EQ(CVoiceMsg::Encapsulate({}, 1, {}, {}),
            R"({"voiceId":null,"duration":1,"text":null,"extra":""})");
}

TEST(Voice, OthersMayWriteWhatTheyLike) {
  // None means that Parse() returns null, Fails that it throws. A wrong prefix, broken JSON or an
  // array give None; an object that lacks its fields or has a duration of text gives Fails.
  enum { None, Fails, IsMessage };
  struct Case {
    const char* text;
    int result;
    int shown = 0;  // seconds
  };
  for (const Case& each : std::initializer_list<Case>{
           {"", None},
           {"hello", None},
           {"Voice://{}", None},
           {"voice://", None},
           {"voice://[1]", None},
           {"voice://{", None},
           {"voice://{}", Fails},
           {R"(voice://{"voiceId":"a","duration":"long","text":""})", Fails},
           {R"(voice://{"voiceId":"a","duration":2,"text":"hi"})", IsMessage, 2},
           {R"(voice://{"voiceId":5,"duration":null,"text":{},"extra":[]})", IsMessage, 0},
           {R"(voice://{"voiceId":"a","duration":0.2,"text":""})", IsMessage, 1},
           {R"(voice://{"voiceId":"a","duration":45.7,"text":""})", IsMessage, 30},
           {R"(voice://{"voiceId":"a","duration":-1e300,"text":""})", IsMessage, 0},
       }) {
    if (each.result == Fails) {
      EXPECT_ANY_THROW(CVoiceMsg::Parse(each.text)) << each.text;
    } else {
      const Ref<CVoiceMsg> message = CVoiceMsg::Parse(each.text);
      EXPECT_EQ(message != nullptr, each.result == IsMessage) << each.text;
      // The shown seconds are whole and lie between 0 and 30: 0.2 becomes 1, 45.7 becomes 30, and
      // a null or hugely negative duration becomes 0.
      EXPECT_EQ(message ? message->DurationDisplayValue() : 0, each.shown) << each.text;
    }
    // The manager mustn't throw even for the rows on which Parse() does, as an exception here
    // would fail the test.
    EXPECT_EQ(CVoiceMgr::Inst()->IsVoice(each.text), each.result == IsMessage) << each.text;
    EXPECT_EQ(CVoiceMgr::Inst()->UpdateVoiceMsg(each.text, "voice://{}"), std::nullopt);
  }
  // Fields of the wrong type don't spoil the message; the number and the array just read as
  // absent.
  const Ref<CVoiceMsg> odd =
      CVoiceMsg::Parse(R"(voice://{"voiceId":5,"duration":1,"text":"a","extra":[]})");
  EXPECT_EQ(odd->VoiceId, std::nullopt);
  EXPECT_EQ(odd->ExtraText, std::nullopt);
}

TEST(Voice, ATextIsAddedOnce) {
  auto message = [](const char* id, const char* text) {
    return "voice://" + CVoiceMsg::Encapsulate(id, 1, text, "");
  };
  CVoiceMgr& voices = *CVoiceMgr::Inst();
  // An update needs the same id on both sides and an old message without text. It returns the
  // whole new message, otherwise nothing.
  EXPECT_EQ(voices.UpdateVoiceMsg(message("a", ""), message("a", "hi")), message("a", "hi"));
  EXPECT_EQ(voices.UpdateVoiceMsg(message("a", "hi"), message("a", "ho")), std::nullopt);
  EXPECT_EQ(voices.UpdateVoiceMsg(message("a", ""), message("b", "hi")), std::nullopt);

  std::vector<std::string> heard;
  EventManager::AddListener<std::string, std::string>(
      EnumEventType::NewVoiceTextReady,
      [&](const std::string& id, const std::string& text) { heard.push_back(id + ": " + text); });
  EXPECT_EQ(voices.GetVoiceText("a"), "");
  voices.AddVoiceText("a", "hi");
  // The first text for an id stays; the second is dropped and raises no event.
  voices.AddVoiceText("a", "ho");
  EXPECT_EQ(voices.GetVoiceText("a"), "hi");
  EXPECT_THAT(heard, testing::ElementsAre("a: hi"));
}

TEST(Voice, MessagesWaitInTheOrderInWhichTheyCame) {
  auto waiting = [] {
    std::string ids;
    for (auto& each : CVoiceMgr::autoPlayVoiceList) ids += each.voiceId;
    return ids;
  };
  CVoiceMgr::AddAutoPlayVoice("b", 7, 1);
  CVoiceMgr::AddAutoPlayVoice("a", 5, 1);
  CVoiceMgr::AddAutoPlayVoice("c", 9, 2);
  CVoiceMgr::AddAutoPlayVoice("d", 7, 2);
  // The second argument sets the order: a (5), b and d (7), c (9). On equal numbers the earlier
  // arrival goes first, so b precedes d.
  EXPECT_EQ(waiting(), "abdc");
  CVoiceMgr::RemoveAutoPlayVoice("x");
  // Removing d also drops everything ahead of it, here a and b, and all three then count as
  // played. The unknown "x" before it changed nothing.
  CVoiceMgr::RemoveAutoPlayVoice("d");
  EXPECT_EQ(waiting(), "c");
  for (auto [id, played] : {std::pair{"a", true}, {"b", true}, {"c", false}, {"d", true}}) {
    EXPECT_EQ(CVoiceMgr::Inst()->AlreadyBeenPlayed(id), played) << id;
  }
  // Clears only entries whose third argument was 1, so c, added with 2, stays.
  CVoiceMgr::ClearAutoPlayVoice(1);
  EXPECT_EQ(waiting(), "c");
  CVoiceMgr::ClearAutoPlayVoice(2);
  EXPECT_EQ(waiting(), "");
}

}  // namespace
}  // namespace kvrn
