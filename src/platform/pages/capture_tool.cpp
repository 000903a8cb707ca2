/*
 * Takes pictures of the screen, either to share or to show inside the game. Sharing goes through
 * GenerateSharePhoto, which keeps the picture three ways: as a texture for a preview, as JPEG
 * bytes for saving and uploading, and as a file for the phone's gallery. The other share methods
 * work on one of these, so they have to come after it has finished. Pictures only for show use a
 * texture of their own and leave the shared one alone.
 */
#include "platform/pages/capture_tool.h"

#include "core/logger.h"
#include "engine/base/files.h"
#include "engine/base/folders.h"
#include "engine/canvas/image.h"
#include "engine/device/device.h"
#include "engine/render/textures/capture.h"
#include "engine/scene/scene_object.h"
#include "net/http/http_helper.h"
#include "platform/android_utility.h"

namespace kvrn {

constexpr int kQuality = 100;  // of the file that is shared

CaptureTool* CaptureTool::Instance() {
  // Made on first use, on an object that survives scene changes, so that captures and their
  // textures aren't lost when a scene is left.
  if (!_instance) {
    SceneObject* host = SceneObject::create("CaputreTool");
    host->surviveSceneChanges();
    _instance = host->add<CaptureTool>();
  }
  return _instance;
}

// --- Files ---

std::string CaptureTool::GetDefaultFilePath() { return folders.persistentData + "/"; }
bool CaptureTool::IsFileExist(const std::string& name) {
  return IsFileExistByPath(GetDefaultFilePath() + name);
}
void CaptureTool::DelFile(const std::string& name) { DelFileByPath(GetDefaultFilePath() + name); }
bool CaptureTool::IsFileExistByPath(const std::string& path) { return fileExists(path); }
void CaptureTool::DelFileByPath(const std::string& path) {
  // A file that isn't there is passed over, so callers needn't test first.
  if (fileExists(path)) deleteFile(ownPath(path));
}

// --- To share ---

Routine takeSharePhoto(Ref<CaptureTool> self, CaptureTool::OnComplete done,
                       CaptureTool::OnForward forward, Rect part) {
  // Removed before the wait, so that a capture that fails can't leave the previous picture behind
  // to be shared as the new one.
  CaptureTool::DelFile(CaptureTool::SCREENSHOT);
  // The screen can be read only once the frame has been drawn.
  co_await endOfFrame();
  // A width or height of 0 or less means that of the whole screen, each on its own: 0 by 300 on a
  // screen 1080 wide gives 1080 by 300.
  if (part.width <= 0) part.width = static_cast<float>(Device::screenWidth);
  if (part.height <= 0) part.height = static_cast<float>(Device::screenHeight);
  bool isWritten = false;
  // A full disk, or a rectangle larger than any screen.
  D::guarded([&] {
    constexpr float largest = 16384;
    // Written as a negated test on purpose: NaN fails each comparison, so it is refused here,
    // while a test with > would let it through to the cast to int.
    if (!(part.width <= largest && part.height <= largest))  // or no numbers
      throw std::length_error("too large a picture");
    if (self->captureTex) destroy(self->captureTex);
    self->captureTex = make<Texture2D>(static_cast<int>(part.width), static_cast<int>(part.height),
                                       PixelFormat::Rgb24);
    readScreen(*self->captureTex, part);
    self->captureTex->apply();
    self->captureBytes = self->captureTex->encodeJpeg(kQuality);
    replaceFile(CaptureTool::GetDefaultFilePath() + CaptureTool::SCREENSHOT, *self->captureBytes);
    // Reached only when reading, encoding and writing have all succeeded.
    isWritten = true;
  });
  // Told in either case, and before `done`, which hears only of a picture that was written.
  forward(isWritten);
  if (isWritten) done(folders.persistentData, CaptureTool::SCREENSHOT);
}

void CaptureTool::GenerateSharePhoto(const OnComplete& onComplate,
                                     const OnForward& OnForward2ShareWnd, float srcX, float srcY,
                                     float rectWidth, float rectHeight) {
  startRoutine(*this, takeSharePhoto(this, onComplate, OnForward2ShareWnd,
                                     {srcX, srcY, rectWidth, rectHeight}));
}

void CaptureTool::SetRawImageTexture(RawImage* rawImage) {
  // The tool goes on owning the texture: the next capture or DeleteTempSharePhoto destroys it, so
  // the image shouldn't be shown beyond that.
  if (rawImage && captureTex) rawImage->setTexture(captureTex);
}

std::string CaptureTool::Save2Local(const std::string& path, const std::string& fileName) {
  // Nothing has been captured yet; "" tells the caller that no file was written.
  if (!captureBytes) return "";
  makeFolder(path);
  const std::string file = path + "/" + fileName;
  if (fileExists(file)) ownPath(file);
  replaceFile(file, *captureBytes);
  return file;
}

void CaptureTool::Save2Picture(const std::string& fileName, const std::string& dirName) {
  // Takes the file and not the bytes in memory, so it has to run before DeleteTempSharePhoto.
  const std::string file = GetDefaultFilePath() + SCREENSHOT;
  if (UseNewSavePicture)
    AndroidUtility::SaveToPictureNew(file, fileName, dirName);
  else
    AndroidUtility::SaveToPicture(file, fileName, dirName);
}

void CaptureTool::UploadImage(
    const std::string& s3Key, const std::string& s3Bucket, const std::string& s3BucketPath,
    const Callback<void(bool, const std::string&)>& onUploadFinishCallback) {
  HTTPHelper::UploadFBImageByBytes(s3Key, captureBytes, s3Bucket, s3BucketPath,
                                   onUploadFinishCallback);
}

void CaptureTool::DeleteTempSharePhoto() {
  // Drops the texture and the file but not captureBytes, so Save2Local and UploadImage can still
  // use the last picture.
  if (captureTex) destroy(captureTex);
  captureTex = nullptr;
  DelFile(SCREENSHOT);
}

// --- To show ---

Routine showScreenIn(Ref<CaptureTool> self, Ref<RawImage> image, Callback<void()> done) {
  // The earlier picture goes first, so there is at most one at a time; an image still showing it
  // loses it here, a frame's end before the new one arrives.
  self->DestroyLoadTex();
  co_await endOfFrame();
  const Rect screen{0, 0, static_cast<float>(Device::screenWidth),
                    static_cast<float>(Device::screenHeight)};
  self->loadTex = make<Texture2D>(Device::screenWidth, Device::screenHeight, PixelFormat::Rgb24);
  readScreen(*self->loadTex, screen);
  self->loadTex->apply();
  // The image is optional, and `done` is called with or without it.
  if (image) image->setTexture(self->loadTex);
  done();
}

void CaptureTool::SetRawImageFromShot(RawImage* rawImage, const Callback<void()>& captureEnd) {
  startRoutine(*this, showScreenIn(this, rawImage, captureEnd));
}

void CaptureTool::DestroyLoadTex() {
  if (loadTex) destroy(loadTex);
  // Cleared so that a second call finds nothing to destroy.
  loadTex = nullptr;
}

void CaptureTool::describe(Class<CaptureTool>& c) {
  using T = CaptureTool;
  c.name("CaptureTool").base<Component>();
  c.property<&T::Instance>();
  c.fields<&T::UseNewSavePicture, &T::SCREENSHOT>();
  c.methods<&T::GenerateSharePhoto, &T::SetRawImageTexture, &T::Save2Local, &T::Save2Picture,
            &T::UploadImage, &T::DeleteTempSharePhoto>();
  // The default stands for captureEnd, which a caller by name may leave out.
  c.method<&T::SetRawImageFromShot>().defaults({Value()});
  c.methods<&T::DestroyLoadTex, &T::GetDefaultFilePath, &T::IsFileExist, &T::DelFile,
            &T::IsFileExistByPath, &T::DelFileByPath>();
}

}  // namespace kvrn
