// Pictures of the screen, to be shared or shown behind a window.
#pragma once

#include "core/singleton.h"
#include "engine/frame/routine.h"
#include "engine/render/textures/texture.h"

namespace engine {
class RawImage;
}

namespace kvrn {

class CaptureTool final : public Component {
 public:
  static void describe(Class<CaptureTool>& c);

  static CaptureTool* Instance();  // made when it is first asked for
  static inline bool UseNewSavePicture = true;
  static constexpr const char* SCREENSHOT = "screenshot.jpg";

  // --- To share ---
  // A rectangle of the screen; 0 is its whole width or height. `OnForward2ShareWnd` hears whether
  // it worked, then `onComplate` where the file is.
  using OnForward = Callback<void(bool)>;
  using OnComplete = Callback<void(const std::string& folder, const std::string& name)>;
  void GenerateSharePhoto(const OnComplete& onComplate, const OnForward& OnForward2ShareWnd,
                          float srcX, float srcY, float rectWidth, float rectHeight);
  void SetRawImageTexture(RawImage* rawImage);
  std::string Save2Local(const std::string& path, const std::string& fileName);  // "" without one
  void Save2Picture(const std::string& fileName, const std::string& dirName);    // for the gallery
  void UploadImage(const std::string& s3Key, const std::string& s3Bucket,
                   const std::string& s3BucketPath,
                   const Callback<void(bool, const std::string&)>& onUploadFinishCallback);
  void DeleteTempSharePhoto();

  // --- To show ---
  void SetRawImageFromShot(RawImage* rawImage, const Callback<void()>& captureEnd);
  void DestroyLoadTex();

  // --- Files ---
  // Names are those of the persistent data folder.
  static std::string GetDefaultFilePath();
  static bool IsFileExist(const std::string& name);
  static void DelFile(const std::string& name);
  static bool IsFileExistByPath(const std::string& path);
  static void DelFileByPath(const std::string& path);

 private:
  friend Routine takeSharePhoto(Ref<CaptureTool> self, OnComplete done, OnForward forward,
                                Rect part);
  friend Routine showScreenIn(Ref<CaptureTool> self, Ref<RawImage> image, Callback<void()> done);

  static inline Ref<CaptureTool> _instance;
  Ref<Texture2D> captureTex, loadTex;
  std::optional<Bytes> captureBytes;
};

}  // namespace kvrn
