/*
 * Plays videos into a texture, which an image shows through a material. The manager's load methods
 * get or add a VideoEntity on the image's object. That sets up player, texture and material, hides
 * the image and notes the video in loading_; a routine then prepares the video and puts it on the
 * image. As loading_ stays set until that has happened, onEnabled can start the routine afresh if
 * the object was inactive in between.
 */
#include "media/sound/video_play_manager.h"

#include "core/logger.h"
#include "engine/canvas/draw_slot.h"
#include "engine/canvas/image.h"
#include "engine/scene/scene_object.h"
#include "engine/video/video_player.h"
#include "launch/patch/patch_mgr.h"
#include "resources/pools/resource_mgr.h"
#include "ui/controls/key_info.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

// --- One widget ---

void VideoEntity::ActiveEntity(Image* img, const std::string& videoPath, int32_t width,
                               int32_t height) {
  const Ref<VideoPlayManager> manager = VideoPlayManager::Inst();
  // A material of its own for each call, so that setting the main texture doesn't change what
  // other widgets show.
  ActiveEntityWithMat(img, make<Material>(manager ? manager->rtShader.get() : nullptr), videoPath,
                      width, height);
}

void VideoEntity::ActiveEntityWithMat(Image* img, Material* mat, const std::string& videoPath,
                                      int32_t width, int32_t height) {
  if (!img || !mat) return D::LogError("VideoEntity: no image or no material for " + videoPath);
  // A texture from an earlier call is kept whatever the new size: after 640 by 360, a video asked
  // for at 1280 by 720 is still stretched into the first texture.
  if (!rt) rt = TargetPool::take(width, height);
  rtMat = mat;
  rtMat->setMainTexture(rt);

  videoPlayer = object().getOrAdd<VideoPlayer>();
  // The routine below starts the video itself, once it is prepared and the image has its material.
  videoPlayer->playsWhenEnabled = false;
  videoPlayer->loops = true;
  videoPlayer->waitsForFirstFrame = true;
  videoPlayer->target = rt;
  videoPlayer->hasSound = false;
  videoPlayer->aspect = VideoAspect::Stretch;
  videoPlayer->setSpeed(1);

  _img = img;
  _img->setMaterial(nullptr);
  _img->drawSlot().setHidden(true);  // it may be white until the sprite is there
  // The callback holds its own reference and tests it, since the image may be gone when the sprite
  // arrives.
  UIManager::Motor_QGUIImageLoadSpriteNew(_img, "empty", UIManager::LOADSPRITE_OWNER_NAME,
                                          [img = _img](bool) {
                                            if (img) img->drawSlot().setHidden(false);
                                          });
  loading_ = videoPath;
  // On an inactive object nothing starts yet: loading_ keeps the video until the object is
  // enabled.
  if (isActive()) onEnabled();
}

// A window may be hidden while its video is being prepared.
void VideoEntity::onEnabled() {
  // Nothing is waiting: the video is already shown, or the entity has been shut down.
  if (loading_.empty()) return;
  // Otherwise two routines could wait on the same player, for instance when a second video is
  // asked for while the first is being prepared.
  stopRoutine(coroutine);
  coroutine = startRoutine(*this, showWhenPrepared());
}

Routine VideoEntity::showWhenPrepared() {
  videoPlayer->setClip(nullptr);
  videoPlayer->setUrl(PatchMgr::MediaPath() + loading_);
  videoPlayer->stop();
  videoPlayer->prepare();
  while (videoPlayer && !videoPlayer->isPrepared()) co_await nextFrame();
  // The empty sprite may still be on its way.
  const LatestRequest video(object(), std::exchange(loading_, ""));
  // Image and player are tested again because either may have been destroyed during the wait. The
  // sprite gives way to the material only now, as the texture had no picture of this video before.
  if (_img) {
    _img->setSprite(nullptr);
    _img->setMaterial(rtMat);
    _img->drawSlot().setHidden(false);
  }
  if (videoPlayer) videoPlayer->play();
}

void VideoEntity::DestroyEntity() {
  if (videoPlayer) videoPlayer->stop();
  DestroyRenderTexture();
  // Keeps a later onEnabled from starting the video again.
  loading_.clear();
  stopRoutine(std::exchange(coroutine, nullptr));
}

void VideoEntity::DestroyRenderTexture() {
  if (_img) {
    _img->setMaterial(nullptr);
    _img->drawSlot().setHidden(false);
  }
  // The material may belong to the caller and live on. It lets go of the texture before that
  // returns to the pool, or it would show what the next user draws there.
  if (rtMat) rtMat->setMainTexture(nullptr);
  if (rt) TargetPool::giveBack(rt);
  CResourceMgr::Inst().UnloadUnusedAssets();
}

void VideoEntity::onReleased() {
  if (rt) TargetPool::giveBack(rt);
}

void VideoEntity::describe(Class<VideoEntity>& c) {
  c.name("VideoEntity").base<Component>();
  c.methods<&VideoEntity::ActiveEntity, &VideoEntity::ActiveEntityWithMat,
            &VideoEntity::DestroyEntity, &VideoEntity::DestroyRenderTexture>();
}

// --- For the scripts ---

static VideoEntity* entityOf(Image* img) {
  if (!img) D::LogError("VideoPlayManager: there is no image to play the video in");
  return img ? img->object().getOrAdd<VideoEntity>() : nullptr;
}

void VideoPlayManager::LoadVideo(Image* img, const std::string& videoPath, int32_t width,
                                 int32_t height) {
  if (auto* entity = entityOf(img)) entity->ActiveEntity(img, videoPath, width, height);
}

void VideoPlayManager::LoadVideoByMaterial(Image* img, Material* mat, const std::string& videoPath,
                                           int32_t width, int32_t height) {
  if (auto* entity = entityOf(img)) entity->ActiveEntityWithMat(img, mat, videoPath, width, height);
}

void VideoPlayManager::DestroyVideo(SceneObject* go) {
  if (!go) return;
  // The entity goes before the player, because DestroyEntity still stops the player and ends the
  // routine that waits for it.
  if (auto* entity = go->get<VideoEntity>()) {
    entity->DestroyEntity();
    destroyNow(entity);  // the next video may come in this frame
  }
  // Also removed at once, so that getOrAdd doesn't hand this player to the next video.
  destroyNow(go->get<VideoPlayer>());
  const LatestRequest none(*go, "");  // the empty sprite may still be on its way
  if (auto* img = go->get<Image>()) img->setSprite(nullptr);
}

void VideoPlayManager::describe(Class<VideoPlayManager>& c) {
  c.name("VideoPlayManager").base<Component>();
  c.property<&VideoPlayManager::Inst>();
  c.field<&VideoPlayManager::rtShader>();
  c.methods<&VideoPlayManager::LoadVideo, &VideoPlayManager::LoadVideoByMaterial,
            &VideoPlayManager::DestroyVideo>();
}

}  // namespace kvrn
