// The panel: facts about device and player, a form for reports, and gifts.
#include "core/client_version.h"
#include "core/logger.h"
#include "core/service_keys.h"
#include "engine/base/text.h"
#include "engine/canvas/canvas.h"
#include "engine/device/device.h"
#include "engine/device/input.h"
#include "engine/frame/clock.h"
#include "qa/auto_qa_test_info.h"

namespace kvrn {

namespace {

// The departments' parts of the testers' addresses.
const std::string& mailLabel(int number) {
  return serviceKey("AutoQATestInfo.EMAIL_LABEL_" + std::to_string(number));
}

int heldFingers() {
  return static_cast<int>(
      std::count_if(Input::touches().begin(), Input::touches().end(), [](const Touch& touch) {
        return touch.phase != TouchPhase::Ended && touch.phase != TouchPhase::Cancelled;
      }));
}

}  // namespace

AutoQATestInfo::AutoQATestInfo()
    : CHIRP_URL(serviceKey("AutoQATestInfo.CHIRP_HOST") + ":9528/api/bug/new"),
      email_type(mailLabel(1)) {}

void AutoQATestInfo::TestWndInit() {
  width = Device::screenWidth;
  height = Device::screenHeight;
  btnSendTypeIndex = 0;
  gmBtnHeight = 0.08f;
  gmBtnWidth = 0.14f;
  IsSendOK = true;
  const Vec2 screen(width, height);
  testinfownd = {0.1f * screen.x, 0.1f * screen.y, 0.6f * screen.x, 0.8f * screen.y};
  debugInfo = formatText("Font={0}, W={1}, H={2}", {fontSize(), width, height});
}

// As large to the eye on every screen.
int AutoQATestInfo::fontSize() {
  if (!scaleFactor) scaleFactor = Device::dotsPerInch / DpiScalingFactor;
  return static_cast<int>(std::nearbyint(*scaleFactor * 16));
}

// --- Opening ---

void AutoQATestInfo::OpenWnd(bool open) {
  if (open && !CClientVersion::isForDevelopment()) return;
  if (open && !panel_) {
    panel_ = SceneObject::create("QAPanel", &transform())->add<ImmediatePanel>();
    const int size = fontSize();
    textStyle = {size, kWhite, 10};
    buttonStyle = labelStyle = {size};
    labelStylered = {size, {1, 0.35f, 0.35f, 1}};
    labelStylegreen = {size, {0.4f, 0.95f, 0.4f, 1}};
  }
  if (panel_) panel_->object().setActive(open);
}

void AutoQATestInfo::onUpdate() {
  deltaTime = engine::clock().frameTime();
  constexpr int kFingers = 4;
  const int before = std::exchange(fingers_, heldFingers());
  if (Input::keyDown(Key::F2) || (fingers_ >= kFingers && before < kFingers)) {
    OpenWnd(!panel_ || !panel_->isActive());
  }
  if (!panel_ || !panel_->isActive()) return;
  const bool isTurned = width != Device::screenWidth || height != Device::screenHeight;
  if (isTurned) TestWndInit();
  panel_->object().get<Canvas>()->setEnabled(engine::clock().frame() != pictureFrame_);
  testinfownd = panel_->show(testinfownd, [this] { DragWnd(); });
}

// --- Content ---

void AutoQATestInfo::DragWnd() {
  panel_->grip(0.1f * static_cast<float>(height));
  ShowWndContent();
}

void AutoQATestInfo::ShowWndContent() {
  showDevice();
  showReport();
  showGifts();
}

void AutoQATestInfo::showDevice() {
  // What can't be told is left out.
  auto line = [this](const char* title, auto&& figure) {
    std::string text;
    try {
      text = figure();
    } catch (const std::exception&) {
    }
    if (!text.empty()) panel_->label(title + text, labelStyle);
  };
  panel_->row([&] {
    line("FPS : ", [&] { return GetFps(); });
    line("Memory ：", [&] { return GetUsedRAM(); });
    line("Total CPU ：", [&] { return GetUsedCPU(); });
  });
  if (!playerName.empty() && !playerid.empty()) {
    panel_->label(substring16(playerName, 0, 8) + ", ID: " + playerid, labelStyle);
  }
  panel_->row([&] {
    panel_->label("Ver: " + clientversion, labelStyle);
    line("Login: ", [&] { return LoginStr(); });
  });
  line("", [&] { return OtherInfo(); });
  line("", [&] { return debugInfo; });
}

void AutoQATestInfo::showReport() {
  const Vec2 screen(width, height), button = screen * Vec2(gmBtnWidth, gmBtnHeight);
  panel_->row([&] {
    panel_->label(formatText("Send {0}!", {btnSendType[btnSendTypeIndex]}), labelStylegreen);
    panel_->label(formatText(IsSendOK ? "Result:{0}." : "Result:{0}!!!", {chirpSendResult}),
                  IsSendOK ? labelStylegreen : labelStylered);
  });
  panel_->row([&] {
    panel_->label("Email ", labelStyle);
    email = panel_->textField(email, textStyle, screen * Vec2(0.3f, 0.1f));
    if (panel_->button(email_type, buttonStyle, button)) {
      email_type = mailLabel(email_type == mailLabel(1) ? 2 : 1);
    }
  });
  panel_->label("Send content:", labelStyle);
  sendContext = panel_->textField(sendContext, textStyle, screen * Vec2(0.6f, 0.15f));
  panel_->row([&] {
    if (panel_->button(btnSendType[btnSendTypeIndex], buttonStyle, button)) {
      btnSendTypeIndex = btnSendTypeIndex == 1 ? 0 : 1;
      showTopMessage(
          formatText("Current Send chirp Type is {0}!!!", {btnSendType[btnSendTypeIndex]}), 2);
    }
    if (panel_->button("@bug", buttonStyle, button)) report("bug", "@bug [");
    if (panel_->button("@suggest", buttonStyle, button)) report("suggestion", "@建议 [");
  });
}

void AutoQATestInfo::report(Text kind, Text header) {
  if (sendContext.empty() || email.empty()) {
    return showTopMessage("ERROR: Email Pfx or Content is empty!", 2);
  }
  reporter = email + "@" + email_type + serviceKey("AutoQATestInfo.EMAIL_DOMAIN");
  report_type = kind;
  const std::string message =
      header + email + "]\n" + sendContext + "\n" +
      formatText("{0},version:{1},playerid:{2}\n",
                 {DateTime::localNow().text("yyyy-MM-dd HH:mm:ss"), clientversion, playerid});
  if (btnSendTypeIndex == 1)
    SendChirpWithWords(report_type, reporter, message);
  else
    SendChirp(report_type, _filePath, reporter, message);
}

void AutoQATestInfo::showGifts() {
  struct Gift {
    const char *button, *function;
    int amount = 0;
  };
  static constexpr Gift kRows[2][3] = {
      {{"Gold", "AddGold", 10000}, {"Exp", "AddExp", 10000}, {"Diamond", "AddDiamond", 10000}},
      {{"EndPlay", "EndZoloPlay"}, {"LosePlay", "LoseZoloPlay"}, {"WinPlay", "WinZoloPlay"}}};
  const Vec2 size = Vec2(width, height) * Vec2(gmBtnWidth, gmBtnHeight);
  for (auto& row : kRows) {
    panel_->row([&] {
      for (const Gift& gift : row) {
        if (!panel_->button(gift.button, buttonStyle, size)) continue;
        std::vector<Value> arguments{playerid};
        if (gift.amount) arguments.emplace_back(gift.amount);
        const Results results = CallLuaFunctionSelf("AutoQARpc", gift.function, arguments);
        D::Log(std::string("CallLuaFunction ") + gift.function +
               (results ? Value(*results).toText() : ""));
      }
    });
  }
}

}  // namespace kvrn
