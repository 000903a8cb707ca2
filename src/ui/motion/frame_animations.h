// Pictures that follow one another on an image.
#pragma once

#include "engine/scene/scene_object.h"

namespace engine {
class Image;
class Label;
class Material;
class Sprite;
}  // namespace engine

namespace kvrn {

using namespace engine;

// The playing; what a frame is, the classes below know.
class FrameAnimation : public Component {
 public:
  static void describe(Class<FrameAnimation>& c);

  float FPS = 5;
  bool IsPlaying = false;
  bool Foward = true;
  bool Loop = false;
  bool bNativeSize = false;   // the image takes the size of each frame
  bool bInitialized = false;  // the frames are there, or won't come
  int32_t mCurFrame = 0;      // -1 is the default one

  void Play();
  void PlayReverse();
  void Pause(bool setDefault);
  void Resume();
  void Stop();  // until frames are loaded again
  void Rewind();

  virtual int32_t FrameCount() const = 0;

  void onCreated() override;
  void onUpdate() override;
  void onReleased() override { release(); }

 protected:
  // Shows a frame of the list, or the default one for -1.
  virtual void show(int32_t index) = 0;
  // The same for any kind of frame; `put` brings it onto the image.
  template <class T>
  void change(int32_t index, const std::vector<Ref<T>>& frames, const Ref<T>& defaultFrame,
              void (*put)(Image& image, T* frame));
  // Asks for "run_1.png", "run_2.png" and so on, as an owner of its own: others may show the same.
  // Only the last call ends in `arrived`.
  template <class T>
  void load(int32_t frameCount, const std::string& imagePrefix, const char* extension,
            const Callback<void(const std::vector<Ref<T>>&)>& arrived);
  // The frames are there.
  void begin();
  // Gives back what was asked for, once.
  void release();

  Ref<Image> ImageSource;

 private:
  bool ImageSourceEnabled = false;
  float mDelta = 0;                    // since the last frame
  std::vector<std::string> mLoadList;  // what was asked for
  int32_t load_ = 0;                   // counts them
};

class QGUISpriteAnimation final : public FrameAnimation {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<QGUISpriteAnimation>& c);
  QGUISpriteAnimation();

  Ref<Sprite> m_DefaultSprite;
  std::vector<Ref<Sprite>> SpriteFrames;

  // Loads that many frames, named after the prefix.
  void InitSpriteAniInfo(float fpsValue, int32_t frameCount, const std::string& imagePrefix);
  void SetSprite(int32_t idx);
  void Play();
  void PlayReverse();
  void Pause(bool setDefault);
  void Resume();
  void Stop();
  void Rewind();

  int32_t FrameCount() const override;
  void onStarted() override;

 private:
  void show(int32_t index) override { SetSprite(index); }
};

// For frames that are effects. The last one asked for wins, whatever it was asked of the image.
class QGUIMaterialAnimation final : public FrameAnimation {
 public:
  static void describe(Class<QGUIMaterialAnimation>& c);

  Ref<Material> m_DefaultMaterial;
  std::vector<Ref<Material>> MaterialFrames;

  void InitSpriteAniInfo(float fpsValue, int32_t frameCount, const std::string& imagePrefix);
  void SetMaterial(int32_t idx);

  int32_t FrameCount() const override { return static_cast<int32_t>(MaterialFrames.size()); }
  void onCreated() override;

 private:
  void show(int32_t index) override { SetMaterial(index); }
};

// Gives its text the size that a clip moves.
class QGUITextSizeAnimation final : public Component {
 public:
  static void describe(Class<QGUITextSizeAnimation>& c);

  Ref<Label> TextCom;
  int32_t TextSize = 0;

  void onCreated() override;
  void onLateUpdate() override;
};

}  // namespace kvrn
