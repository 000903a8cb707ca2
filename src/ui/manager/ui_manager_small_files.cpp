// How well the device's storage takes many small files.
#include "core/logger.h"
#include "engine/base/files.h"
#include "platform/native_utility.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

// An open file that scripts may hand on.
class FileStream final : public Object {
 public:
  static void describe(Class<FileStream>& c) { c.name("FileStream").base<Object>(); }
  // Takes the open file over from the caller, and the stream owns it from then on.
  explicit FileStream(File file) : file(std::move(file)) {}

  File file;
};

void UIManager::StartWriteSmallFilesTest(int32_t size, int32_t fileNum) {
  if (auto& fix = hotfix<&UIManager::StartWriteSmallFilesTest>) return fix(size, fileNum);
  if (size < 0 || fileNum < 0) {
    return D::LogErrorFormat("there are no {0} files of {1} bytes", fileNum, size);
  }
  constexpr int64_t mostFiles = 10'000, mostMegabytes = 256;
  // The product is formed in 64 bits, as two allowed 32-bit values can exceed 32 bits together.
  // Shifting by 20 turns megabytes into bytes, so 10,000 files of 30,000 bytes, 300,000,000 in
  // all, exceed the 268,435,456 allowed.
  if (fileNum > mostFiles || int64_t{size} * fileNum > mostMegabytes << 20) {
    return D::LogErrorFormat(
        "{0} files of {1} bytes are too many: the limit is {2} files, and {3} MB together", fileNum,
        size, mostFiles, mostMegabytes);
  }
  // The writing is spread over many frames and goes on after this method has returned.
  startRoutine(*instance, writeSmallFiles(size, fileNum));
}

Routine UIManager::writeSmallFiles(int32_t size, int32_t fileNum) {
  D::Log("Test Start");
  co_await nextFrame();
  const std::string folder = NativeUtility::GetAbosolutePath() + "/TestSmallFiles/";
  // All files together hold the bytes 0 to 255 over and over: with one round more than its size,
  // each finds its part in the same buffer.
  constexpr int64_t kRound = 256;
  Bytes buffer(size + kRound - 1);
  for (size_t i = 0; i < buffer.size(); ++i) buffer[i] = static_cast<uint8_t>(i);
  D::Log("Data Init Done");
  co_await nextFrame();

  for (int32_t idx = 0; idx < fileNum; ++idx) {
    const std::string fileName = formatText("{0}{1}.data", {folder, idx});
    // With files of 100 bytes, file 3 begins at 300 % 256 = 44, right after the 43 that ends file
    // 2. The start is at most 255, so the part fits into the size + 255 bytes of the buffer.
    const auto start = static_cast<int32_t>(int64_t{size} * idx % kRound);
    bool isDone = false;
    // After four failed attempts, with a pause after each, the file is given up and the next one
    // has its turn.
    for (int attempt = 0; attempt < 4 && !isDone; ++attempt) {
      isDone = WriteAllBytes(fileName, buffer, start, size);
      if (isDone) break;
      D::LogErrorFormat("write file fail, wait 0.5 second: {0}", fileName);
      co_await seconds(0.5f);
    }
    D::LogFormat("Write Small File Done:{0} / {1}", isDone, fileName);
    // Lets a frame pass after files 0, 20, 40 and so on, so no more than 20 files are written in
    // one go.
    if (idx % 20 == 0) co_await nextFrame();
  }
  co_await nextFrame();
}

bool UIManager::WriteAllBytes(const std::string& path, const Bytes& data, int32_t start,
                              int32_t count) {
  if (auto& fix = hotfix<&UIManager::WriteAllBytes>) return fix(path, data, start, count);
  const auto size = static_cast<int64_t>(data.size());
  // Subtracting in 64 bits avoids the overflow that start + count could have in 32 bits. A count
  // of 0 right at the end of the data is allowed.
  if (start < 0 || count < 0 || start > size - count) {
    D::LogErrorFormat("WriteAllBytes: {0} has no {1} bytes from {2} on", path, count, start);
    return false;
  }
  // The part before the last slash is the folder, so the path has to contain one.
  CreateDirIfNotExist(path.substr(0, path.rfind('/')));
  if (fileExists(path)) {
    D::LogFormat("Delete exists file: {0}", path);
    // The old file has to go first, because the new one is opened with FileMode::Exclusive.
    deleteFile(ownPath(path));
  }
  const Ref<FileStream> stream = CreateOrOpenFile(path, FileMode::Exclusive);
  if (!stream) return false;
  stream->file.write(ByteView(data.data() + start, count));
  // Closed here and not left to the stream's end, so the file is complete when true is returned.
  stream->file.close();
  return true;
}

void UIManager::CreateDirIfNotExist(const std::string& dir) {
  if (auto& fix = hotfix<&UIManager::CreateDirIfNotExist>) return fix(dir);
  if (folderExists(dir)) return;
  D::Log("CreateDirIfNotExist:" + dir);
  makeFolder(dir);
}

Ref<FileStream> UIManager::CreateOrOpenFile(const std::string& path, FileMode fileAccess) {
  if (auto& fix = hotfix<&UIManager::CreateOrOpenFile>) return fix(path, fileAccess);
  // Turns a FileError into null, which WriteAllBytes passes on as false and writeSmallFiles
  // answers with another attempt.
  try {
    return make<FileStream>(File(path, fileAccess));
  } catch (const FileError& error) {
    D::LogErrorFormat("WriteAllBytes: Create File Fail: {0}.{1}", "FileError", error.what());
    return nullptr;
  }
}

void UIManager::describeSmallFiles(Class<UIManager>& c) {
  c.methods<&UIManager::StartWriteSmallFilesTest, &UIManager::WriteAllBytes,
            &UIManager::CreateDirIfNotExist, &UIManager::CreateOrOpenFile>();
}

static const Enumeration modes(
    "FileMode", constants<FileMode::Read, FileMode::Write, FileMode::Append, FileMode::Exclusive>);

}  // namespace kvrn
