// Videos that play in the widgets of windows, again and again and without sound.
#pragma once

#include "engine/frame/routine.h"
#include "engine/render/material.h"
#include "engine/render/textures/target_texture.h"

namespace engine {
class Image;
class VideoPlayer;
}  // namespace engine

namespace kvrn {

using namespace engine;

// Shows one on the image of its object. The videos are files of the media folder, by name.
class VideoEntity final : public Component {
 public:
  static void describe(Class<VideoEntity>& c);

  // The first one makes the texture, which later ones use as well.
  void ActiveEntity(Image* img, const std::string& videoPath, int32_t width, int32_t height);
  void ActiveEntityWithMat(Image* img, Material* mat, const std::string& videoPath, int32_t width,
                           int32_t height);
  void DestroyEntity();
  void DestroyRenderTexture();

  void onEnabled() override;
  void onReleased() override;

 private:
  Routine showWhenPrepared();

  Ref<VideoPlayer> videoPlayer;
  Ref<Image> _img;
  Ref<TargetTexture> rt;
  Ref<Material> rtMat;
  RoutineHandle coroutine;
  std::string loading_;  // the video that is to be shown; "" once it is
};

class VideoPlayManager final : public Component {
 public:
  static void describe(Class<VideoPlayManager>& c);

  static Ref<VideoPlayManager> Inst() { return _inst; }

  void LoadVideo(Image* img, const std::string& videoPath, int32_t width, int32_t height);
  // By a material of the caller's, which gets the pictures as its main texture.
  void LoadVideoByMaterial(Image* img, Material* mat, const std::string& videoPath, int32_t width,
                           int32_t height);
  void DestroyVideo(SceneObject* go);

  Ref<Shader> rtShader;  // of all others

  void onStarted() override { _inst = this; }

 private:
  static inline Ref<VideoPlayManager> _inst;
};

}  // namespace kvrn
