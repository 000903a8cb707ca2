// What testers need in the running game: a panel with facts, reports and gifts, and the requests
// and script calls that their tools make from outside.
//
// It is part of every build. Only in one for development, F2 or four fingers at once open and close
// the panel.
#pragma once

#include "engine/base/geometry.h"
#include "engine/frame/routine.h"
#include "engine/object/callback.h"
#include "engine/script/script_value.h"
#include "engine/widgets/immediate_panel.h"

namespace engine {
class WebRequest;
}

namespace kvrn {

using namespace engine;

class AutoQATestInfo final : public Component {
 public:
  static void describe(Class<AutoQATestInfo>& c);
  AutoQATestInfo();

  using Text = const std::string&;

  static AutoQATestInfo* Inst() { return QA_Inst; }  // none before it has started

  // --- Reports to the testers' server (auto_qa_test_info_reports.cpp) ---
  // With a picture of the screen, which is kept as a file of that name.
  void SendChirp(Text report_type, Text fileName, Text reporter, Text msg);
  void SendChirpWithWords(Text report_type, Text reporter, Text msg);
  std::string CHIRP_URL, PROJECT_ID = "kt04";
  bool IsSendOK = true;  // what came of the last report
  std::string chirpSendResult;

  // --- Requests that a JSON object describes ---
  // Its entries are the fields of a form, but for "url" and "token". Of "file", the file is sent,
  // too.
  void SendHttpPost(Text jsonStr);
  void TakePictureAndHttpPost(Text jsonStr);
  // "url", "method", "Content-Type" and "Accept"; the other entries are the body.
  void SendHttpWithMethodAndHeader(Text jsonStr);
  // Hands the text on, together with the path of the picture.
  using OnPicture = Callback<void(Text path, Text json)>;
  void CaptureScreen(Text jsonStr, const OnPicture& action);
  // The same for other tools, in a file of that name. The panel keeps out of it.
  static void capture(Text fileName, Text jsonStr, const OnPicture& action);

  // --- Figures ---
  // What fails on the device is thrown.
  std::string GetFps() const;
  std::string GetUsedRAM() const;
  std::string GetUsedCPU() const;
  // Both are kept once they are known, until "" is set.
  std::string LoginStr();  // the login server
  void setLoginStr(Text text) { _loginStr = text; }
  std::string OtherInfo();  // throws while the scripts can't say whether the player is of age
  void setOtherInfo(Text text) { _otherInfo = text; }
  std::string playerid, playerName, debugInfo;

  // --- Functions of the scripts, in a table that is named by its path ---
  // None when there is no such function, or when it fails, which is logged.
  using Results = std::optional<std::vector<Value>>;
  Results CallLuaFunctionSelf(Text tableName, Text functionName, const std::vector<Value>& args);
  Results CallLuaFunctionNoSelf(Text tableName, Text functionName, const std::vector<Value>& args);

  // --- The panel (auto_qa_test_info_panel.cpp) ---
  void OpenWnd(bool open);
  static inline Rect testinfownd;           // in pixels, from the upper left corner
  static inline int width = 0, height = 0;  // of the screen
  std::string reporter, report_type;        // of the last report that was sent from it

  void onStarted() override;
  void onUpdate() override;

 private:
  static Routine SendFeedbackInternal(Ref<AutoQATestInfo> self, std::string url, std::string pid,
                                      std::string rtype, std::string reporter, std::string msg,
                                      std::string filepath);
  static Routine TakePictureAndSendChirp(Ref<AutoQATestInfo> self, std::string report_type,
                                         std::string fileName, std::string reporter,
                                         std::string msg);
  static Routine postForm(std::string jsonStr);
  static Routine postFormWithPicture(Ref<AutoQATestInfo> self, std::string jsonStr);
  static Routine sendWithMethod(std::string jsonStr);
  void SendFeedback(Text url, Text pid, Text rtype, Text reporter, Text msg, Text filepath);
  static std::string GetDefaultFilePath();
  static std::string GetFullFilePath(Text fileName) { return GetDefaultFilePath() + fileName; }
  static std::string takePicture(Text fileName);
  static void showTopMessage(Text text, int kind);

  static ScriptTable GetLuaTable(Text tableName);
  template <class T>
  static T GetLuaTableValue(Text tableName, Text paramName);
  static Results CallLuaFunction(Text tableName, Text functionName, bool addSelf,
                                 const std::vector<Value>& args);

  void TestWndInit();
  int fontSize();
  void DragWnd();
  void ShowWndContent();
  void showDevice();
  void showReport();
  void showGifts();
  void report(Text kind, Text header);

  static inline Ref<AutoQATestInfo> QA_Inst;
  static inline std::string _filePath;  // of the pictures that go with reports
  static constexpr int DpiScalingFactor = 160;

  std::string clientversion, _loginStr, _otherInfo;
  float deltaTime = 0;
  std::optional<float> scaleFactor;

  Ref<ImmediatePanel> panel_;
  PanelStyle textStyle, buttonStyle, labelStyle, labelStylered, labelStylegreen;
  float gmBtnHeight = 0, gmBtnWidth = 0;  // parts of the screen
  static constexpr const char* btnSendType[] = {"Images", "Words"};
  int btnSendTypeIndex = 0;
  std::string email, email_type, sendContext;
  int fingers_ = 0;
  int64_t pictureFrame_ = 0;  // whose picture is taken, without the panel
};

}  // namespace kvrn
