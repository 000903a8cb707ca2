// Reports and the other requests of testers' tools.
#include "core/logger.h"
#include "core/time/coroutine_starter.h"
#include "engine/base/files.h"
#include "engine/base/json.h"
#include "engine/frame/clock.h"
#include "engine/render/textures/capture.h"
#include "engine/web/web_request.h"
#include "platform/pages/capture_tool.h"
#include "qa/auto_qa_test_info.h"

namespace kvrn {

namespace {

// Reads the whole file when the form is built, so a later change to the file doesn't reach the
// request. The form names it "image.png" whatever the path is.
FormPart picturePart(const std::string& name, const std::string& path) {
  return {name, "image.png", "image/png", readBytes(path)};
}

// Ends as soon as a file stands at the path, so one left from an earlier picture would end the
// wait at once. takePicture() deletes that one first. The lambda keeps its own copy of the path,
// because it is asked again after this function has returned.
Ref<Waitable> written(const std::string& path) {
  return until([path] { return fileExists(path); });
}

// An entry as text, "" without one. It is no longer there afterwards.
std::string take(Json& entries, const char* name) {
  const std::string text = entries.contains(name) ? jsonPlainText(entries[name]) : "";
  // What is taken out doesn't travel with the rest: postForm() turns the remaining entries into
  // form parts, sendWithMethod() into the body.
  entries.erase(name);
  return text;
}

}  // namespace

void AutoQATestInfo::showTopMessage(Text text, int kind) {
  CallLuaFunction("g_ClientMessageMgr", "ShowTopMessage", true, {text, kind});
}

// --- Pictures ---

std::string AutoQATestInfo::GetDefaultFilePath() { return CaptureTool::GetDefaultFilePath(); }

// Asks for one of the next frame, which the panel keeps out of. Answers where it will be.
std::string AutoQATestInfo::takePicture(Text fileName) {
  const std::string path = GetFullFilePath(fileName);
  // Must come before the capture: the callers wait for a file at this path, and an old picture
  // would pass for the new one.
  CaptureTool::DelFileByPath(path);
  captureScreen(fileName);
  // In frame 100 this notes 101. Without a panel there is nothing to keep out of the picture.
  if (QA_Inst) QA_Inst->pictureFrame_ = engine::clock().frame() + 1;
  return path;
}

void AutoQATestInfo::CaptureScreen(Text jsonStr, const OnPicture& action) {
  capture("_screen.png", jsonStr, action);
}

void AutoQATestInfo::capture(Text fileName, Text jsonStr, const OnPicture& action) {
  // The lambda captures nothing and gets all it needs as parameters by value. Those live in the
  // coroutine's frame, while captures would be gone with the temporary lambda at the first wait.
  startRoutine(*Ref(CoroutineStarter::Instance()),
               [](std::string fileName, std::string jsonStr, OnPicture action) -> Routine {
                 const std::string path = takePicture(fileName);
                 co_await written(path);
                 action(path, jsonStr);
               }(fileName, jsonStr, action));
}

// --- Reports ---

Routine AutoQATestInfo::SendFeedbackInternal(Ref<AutoQATestInfo> self, std::string url,
                                             std::string pid, std::string rtype,
                                             std::string reporter, std::string msg,
                                             std::string filepath) {
  // The four text fields go with every report; the picture is an extra part.
  std::vector<FormPart> parts{
      {"project_id", pid}, {"keyword_type", rtype}, {"reporter", reporter}, {"message", msg}};
  // An empty path means a report of words alone, as SendChirpWithWords() sends it.
  if (!filepath.empty()) parts.push_back(picturePart("files", filepath));
  const auto request = make<WebRequest>("POST", url);
  request->setParts(std::move(parts));
  request->send();
  co_await request;

  const std::string time = DateTime::localNow().text("HH:mm:ss");
  const std::string& error = request->errorText();
  // Changes only once the answer is there. Until then IsSendOK and chirpSendResult still tell of
  // the report that finished before.
  self->IsSendOK = request->succeeded();
  if (self->IsSendOK) {
    self->chirpSendResult = formatText("反馈成功-{0}", {time});
    D::Log("!!! SendFeedbackInternal OK： " + request->text());
    showTopMessage("反馈成功", 1);
  } else {
    D::LogErrorFormat("!!! SendFeedbackInternal Error: {0} {1}", error, request->status());
    // Status 500 with the error "timeout" at 14:03:07 gives "14:03:07-反馈失败500,timeout".
    self->chirpSendResult = formatText("{0}-反馈失败{1},{2}", {time, request->status(), error});
    showTopMessage(formatText("反馈失败, {0} - {1}", {request->status(), error}), 1);
  }
}

void AutoQATestInfo::SendFeedback(Text url, Text pid, Text rtype, Text reporter, Text msg,
                                  Text filepath) {
  // Doesn't wait for the answer; whoever wants the outcome reads IsSendOK and chirpSendResult
  // later.
  startRoutine(*this, SendFeedbackInternal(this, url, pid, rtype, reporter, msg, filepath));
}

void AutoQATestInfo::SendChirpWithWords(Text report_type, Text reporter, Text msg) {
  // Set anew for each chirp, so another value put there lasts only until the next one.
  PROJECT_ID = "zolo_cn";
  SendFeedback(CHIRP_URL, PROJECT_ID, report_type, reporter, msg, "");
}

Routine AutoQATestInfo::TakePictureAndSendChirp(Ref<AutoQATestInfo> self, std::string report_type,
                                                std::string fileName, std::string reporter,
                                                std::string msg) {
  self->PROJECT_ID = "zolo_cn";
  const std::string path = takePicture(fileName);
  // picturePart() reads the file while the report is being built, so the file must be there before
  // SendFeedback() is called.
  co_await written(path);
  // Starts a routine of its own; this one ends without waiting for the answer.
  self->SendFeedback(self->CHIRP_URL, self->PROJECT_ID, report_type, reporter, msg, path);
}

void AutoQATestInfo::SendChirp(Text report_type, Text fileName, Text reporter, Text msg) {
  startRoutine(*this, TakePictureAndSendChirp(this, report_type, fileName, reporter, msg));
}

// --- Requests that a JSON object describes ---

// Sends it and tells the tester what came of it.
static Routine finish(Ref<WebRequest> request, const char* name,
                      void (*showTopMessage)(const std::string&, int)) {
  request->send();
  co_await request;
  if (request->succeeded()) {
    D::Log("!!! SendFeedbackInternal OK： " + request->text());
    showTopMessage("成功:" + request->text(), 1);
  } else {
    D::LogErrorFormat("!!! {0} Error: {1} {2}", name, request->errorText(), request->status());
    showTopMessage(formatText("发送失败, {0} - {1}", {request->status(), request->errorText()}), 1);
  }
}

Routine AutoQATestInfo::postForm(std::string jsonStr) {
  Json fields = parseJson(jsonStr);
  // Both are taken out first, so that neither the address nor the token appears among the form's
  // fields.
  const std::string url = take(fields, "url"), token = take(fields, "token");
  // Without an address nothing is sent, and no message is shown.
  if (url.empty()) co_return;
  std::vector<FormPart> parts;
  for (auto& [name, value] : fields.items()) {
    const std::string text = jsonPlainText(value);
    // {"url": U, "room": 7, "file": "a.png"} gives three parts: "room" with the text 7, "file"
    // with the text a.png, and "file" again with the picture itself.
    parts.emplace_back(name, text);
    if (name == "file" && !text.empty()) parts.push_back(picturePart(name, text));
  }
  const auto request = make<WebRequest>("POST", url);
  request->setParts(std::move(parts));
  // The token goes out as it was given, so a scheme in front of it must be part of the entry.
  if (!token.empty()) request->setHeader("Authorization", token);
  co_await finish(request, "InnerSendHttpPost", &showTopMessage);
}

void AutoQATestInfo::SendHttpPost(Text jsonStr) { startRoutine(*this, postForm(jsonStr)); }

Routine AutoQATestInfo::postFormWithPicture(Ref<AutoQATestInfo> self, std::string jsonStr) {
  const std::string path = takePicture(_filePath);
  co_await written(path);
  Json fields = parseJson(jsonStr);
  // The next line would overwrite the caller's own "file" without a word.
  if (fields.contains("file")) throw JsonError("the picture takes the place of \"file\"");
  fields["file"] = path;
  // Goes back to text because postForm() parses it again; there the "file" entry makes it read and
  // attach the picture.
  self->SendHttpPost(jsonText(fields));
}

void AutoQATestInfo::TakePictureAndHttpPost(Text jsonStr) {
  startRoutine(*this, postFormWithPicture(this, jsonStr));
}

Routine AutoQATestInfo::sendWithMethod(std::string jsonStr) {
  Json entries = parseJson(jsonStr);
  // These four entries steer the request. What remains of the object is the body.
  const std::string url = take(entries, "url"), method = take(entries, "method");
  const std::string type = take(entries, "Content-Type"), accepted = take(entries, "Accept");
  if (url.empty() && method.empty()) co_return;
  const auto request = make<WebRequest>(method, url);
  // {"url": U, "method": "PUT", "a": 1} sends a body with "a" alone. With GET the remaining
  // entries are not sent. The comparison is exact, so "get" would count as a method with a body.
  if (method != "GET") request->setBody(jsonText(entries));
  if (!type.empty()) request->setHeader("Content-Type", type);
  if (!accepted.empty()) request->setHeader("Accept", accepted);
  co_await finish(request, "HttpWithMethodAndHeader", &showTopMessage);
}

void AutoQATestInfo::SendHttpWithMethodAndHeader(Text jsonStr) {
  startRoutine(*this, sendWithMethod(jsonStr));
}

}  // namespace kvrn
