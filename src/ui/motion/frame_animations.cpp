/*
 * Plays numbered sprites or materials on an Image like a flip book, and drives the font size of a
 * Label from a field. InitSpriteAniInfo requests the frames; when the last request is answered
 * they are stored and begin() lets onUpdate step through them. Steps need both bInitialized, which
 * tells that loading has ended, and IsPlaying, which the playback methods switch. Sprites and
 * materials share change(), where index -1 means the default frame. The counter load_ keeps late
 * answers of older requests from taking effect.
 */
#include "ui/motion/frame_animations.h"

#include "core/logger.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/frame/clock.h"
#include "engine/render/material.h"
#include "engine/render/textures/sprite.h"
#include "engine/scene/renewal.h"
#include "resources/resource_manager.h"
#include "ui/controls/key_info.h"

namespace kvrn {

// --- Playing ---

void FrameAnimation::onCreated() {
  ImageSource = object().get<Image>();
  // Makes the next change() enable the image again.
  ImageSourceEnabled = false;
}

void FrameAnimation::onUpdate() {
  if (!bInitialized || !IsPlaying || FrameCount() == 0) return;
  mDelta += engine::clock().frameTime();
  // At 20 FPS and 0.04 s per update the product is 0.8, then 1.6, so every second update steps.
  // Written with a negation, the test also holds still for an FPS of zero or NaN.
  if (!(mDelta * FPS > 1)) return;
  mDelta = 0;  // a late frame is no reason to leave out others
  // From the default frame at -1 a step forward gives 0. With five frames, a step forward from 4
  // gives 5 and one back from 0 gives -1; both leave the range and are settled by Loop below.
  const int32_t count = FrameCount(), next = mCurFrame + (Foward ? 1 : -1);
  if (next >= 0 && next < count) return show(next);
  // Without Loop the last frame shown stays on the image.
  if (!Loop)
    IsPlaying = false;
  else
    show(next < 0 ? count - 1 : 0);
}

// Sets only direction and switch, so playing goes on from the current frame. Rewind() is the one
// that starts at frame 0.
void FrameAnimation::Play() { IsPlaying = Foward = true; }

void FrameAnimation::PlayReverse() {
  IsPlaying = true;
  Foward = false;
}

void FrameAnimation::Pause(bool setDefault) {
  IsPlaying = false;
  if (setDefault) show(-1);
}

// Leaves Foward alone, so a reversed animation goes on in reverse.
void FrameAnimation::Resume() { IsPlaying = true; }

void FrameAnimation::Stop() {
  if (FrameCount() > 0) show(-1);
  // With bInitialized cleared, Play() or Resume() alone moves nothing until it is set again, as
  // begin() does.
  IsPlaying = bInitialized = false;
}

void FrameAnimation::Rewind() {
  // Returns before IsPlaying is touched, so nothing is set playing without an image.
  if (!ImageSource) return;
  show(0);
  IsPlaying = Foward = true;
}

template <class T>
void FrameAnimation::change(int32_t index, const std::vector<Ref<T>>& frames,
                            const Ref<T>& defaultFrame, void (*put)(Image& image, T* frame)) {
  if (!ImageSource) {
    IsPlaying = false;
    return;
  }
  // An index out of range changes nothing, not even mCurFrame. -1 passes even when there are no
  // frames, so the default can be shown before loading. std::ssize is signed, which keeps -1 from
  // turning into a huge number in the comparison.
  if (index < -1 || index >= std::ssize(frames)) return;
  // Enables the image only with the first frame after onCreated. If other code hides it later, the
  // following frames don't show it again.
  if (!std::exchange(ImageSourceEnabled, true)) ImageSource->setEnabled(true);
  put(*ImageSource, index < 0 ? defaultFrame : frames[index]);
  mCurFrame = index;
  // Has to follow put(), as the size is to be that of the new picture.
  if (bNativeSize) ImageSource->setNativeSize();
}

// --- Loading ---

template <class T>
void FrameAnimation::load(int32_t frameCount, const std::string& imagePrefix, const char* extension,
                          const Callback<void(const std::vector<Ref<T>>&)>& arrived) {
  constexpr int32_t kMostFrames = 4000;
  if (frameCount > kMostFrames) {
    D::LogErrorFormat("{0} frames {1} are too many: the first {2} are loaded", frameCount,
                      imagePrefix, kMostFrames);
    frameCount = kMostFrames;
  }
  std::vector<Ref<PromiseOf<T>>> loads;
  // File numbers start at 1 but frame indices at 0: three frames of "fly" with ".png" are
  // fly_1.png to fly_3.png and become frames 0 to 2. The paths are kept so that release() can give
  // them back.
  for (int32_t i = 1; i <= frameCount; ++i) {
    mLoadList.push_back(imagePrefix + "_" + std::to_string(i) + extension);
    loads.push_back(ResourceManager::Instance()->GetAsset<T>(mLoadList.back(), this));
  }
  // Tells whether the component still exists and no later load() or release() has raised load_. If
  // a second load makes it 2, the answer to the first still holds 1 and is dropped. The number is
  // taken before subscribing, because loaded assets can answer at once.
  auto isLast = [self = Ref(this), load = ++load_] { return self && self->load_ == load; };
  Promise::All(loads)->OnPromiseEvent(
      [=](const std::vector<Ref<T>>& frames) {
        // The callbacks passed in hold a bare this, so they may run only after this test.
        if (isLast()) arrived(frames);
      },
      [=, self = Ref(this)](const Failure& failure) {
        if (!isLast()) return;
        ResourceManager::Instance()->LogException()(failure);
        // A failed load counts as ended too. The frames were cleared before loading, so onUpdate
        // finds none to step through.
        self->bInitialized = true;
      });
}

// The frames must be stored before this call, or change() rejects index 0. IsPlaying is not set
// here: a Play() made during loading takes effect now.
void FrameAnimation::begin() {
  if (ImageSource) show(0);
  bInitialized = true;
}

void FrameAnimation::release() {
  // Makes answers still on their way fail isLast(), so they can't bring back frames that are given
  // up here.
  ++load_;
  // The list is emptied before the walk, so a second call gives nothing back twice.
  for (auto& path : std::exchange(mLoadList, {})) {
    ResourceManager::Instance()->DestroyOrCancelAsset(path, this);
  }
}

// --- QGUISpriteAnimation ---

QGUISpriteAnimation::QGUISpriteAnimation() {
  if (auto& fix = constructorHotfix<QGUISpriteAnimation>) fix(this);
}

// Hides an image that has no frame yet; change() enables it with the first one.
void QGUISpriteAnimation::onStarted() {
  // It may show a frame already: those that are loaded come at once.
  if (ImageSource && !ImageSource->overrideSprite()) ImageSource->setEnabled(false);
}

void QGUISpriteAnimation::InitSpriteAniInfo(float fpsValue, int32_t frameCount,
                                            const std::string& imagePrefix) {
  if (auto& fix = hotfix<&QGUISpriteAnimation::InitSpriteAniInfo>) {
    return fix(this, fpsValue, frameCount, imagePrefix);
  }
  // A call without frames or prefix leaves the running animation as it is, unlike the one for
  // materials.
  if (frameCount <= 0 || imagePrefix.empty()) return;
  FPS = fpsValue;
  // Brings FrameCount() to 0, so onUpdate stands still until the new frames are in, even if
  // bInitialized is left over from an earlier load.
  SpriteFrames.clear();
  load<Sprite>(frameCount, imagePrefix, ".png", [this](const std::vector<Ref<Sprite>>& frames) {
    SpriteFrames = frames;
    begin();
  });
}

void QGUISpriteAnimation::SetSprite(int32_t idx) {
  if (auto& fix = hotfix<&QGUISpriteAnimation::SetSprite>) return fix(this, idx);
  change<Sprite>(idx, SpriteFrames, m_DefaultSprite,
                 [](Image& image, Sprite* sprite) { image.setOverrideSprite(sprite); });
}

// This and the following wrappers give the shared playback methods hotfix slots, which
// FrameAnimation's own versions don't have.
void QGUISpriteAnimation::Play() {
  if (auto& fix = hotfix<&QGUISpriteAnimation::Play>) return fix(this);
  FrameAnimation::Play();
}
void QGUISpriteAnimation::PlayReverse() {
  if (auto& fix = hotfix<&QGUISpriteAnimation::PlayReverse>) return fix(this);
  FrameAnimation::PlayReverse();
}
void QGUISpriteAnimation::Pause(bool setDefault) {
  if (auto& fix = hotfix<&QGUISpriteAnimation::Pause>) return fix(this, setDefault);
  FrameAnimation::Pause(setDefault);
}
void QGUISpriteAnimation::Resume() {
  if (auto& fix = hotfix<&QGUISpriteAnimation::Resume>) return fix(this);
  FrameAnimation::Resume();
}
void QGUISpriteAnimation::Stop() {
  if (auto& fix = hotfix<&QGUISpriteAnimation::Stop>) return fix(this);
  FrameAnimation::Stop();
}
void QGUISpriteAnimation::Rewind() {
  if (auto& fix = hotfix<&QGUISpriteAnimation::Rewind>) return fix(this);
  FrameAnimation::Rewind();
}
int32_t QGUISpriteAnimation::FrameCount() const {
  if (auto& fix = hotfix<&QGUISpriteAnimation::FrameCount>) return fix(this);
  return static_cast<int32_t>(SpriteFrames.size());
}

// --- QGUIMaterialAnimation ---

void QGUIMaterialAnimation::onCreated() {
  // Must come first, since it finds the ImageSource used below.
  FrameAnimation::onCreated();
  if (ImageSource && m_DefaultMaterial) ImageSource->setMaterial(m_DefaultMaterial);
}

void QGUIMaterialAnimation::InitSpriteAniInfo(float fpsValue, int32_t frameCount,
                                              const std::string& imagePrefix) {
  // Old materials are given back and the image is hidden before the arguments are tested, so a
  // call with no frames still clears the picture.
  release();
  if (ImageSource) ImageSource->setEnabled(false);
  if (frameCount <= 0 || imagePrefix.empty()) return;
  FPS = fpsValue;
  const LatestRequest request(object(), imagePrefix);
  MaterialFrames.clear();
  load<Material>(frameCount, imagePrefix, ".mat",
                 [this, request](const std::vector<Ref<Material>>& frames) {
                   if (!request.isLatest()) return;  // something else is to be shown there
                   MaterialFrames = frames;
                   begin();
                   // change() enables the image only once, so after an earlier animation it would
                   // stay hidden without this.
                   if (ImageSource) ImageSource->setEnabled(true);
                 });
}

void QGUIMaterialAnimation::SetMaterial(int32_t idx) {
  change<Material>(idx, MaterialFrames, m_DefaultMaterial,
                   [](Image& image, Material* material) { image.setMaterial(material); });
}

// --- QGUITextSizeAnimation ---

void QGUITextSizeAnimation::onCreated() {
  if (!TextCom) TextCom = object().get<Label>();
  // Starts from the label's own size, so that the first onLateUpdate doesn't alter it.
  if (TextCom) TextSize = TextCom->fontSize();
}

// Renewed components look up their image or label again. onCreated is virtual, so a material
// animation also puts its default material back.
static const ListenerId renewing[] = {
    onRenewed<FrameAnimation>([](FrameAnimation& self) { self.onCreated(); }),
    onRenewed<QGUITextSizeAnimation>([](QGUITextSizeAnimation& self) { self.onCreated(); })};

void QGUITextSizeAnimation::onLateUpdate() {
  // Written on every late update, so a size set directly on the label doesn't last; change
  // TextSize instead.
  if (TextCom) TextCom->setFontSize(TextSize);
}

// --- Descriptions ---

void FrameAnimation::describe(Class<FrameAnimation>& c) {
  c.name("FrameAnimation").base<Component>();
  c.fields<&FrameAnimation::FPS, &FrameAnimation::IsPlaying, &FrameAnimation::Foward,
           &FrameAnimation::Loop, &FrameAnimation::bNativeSize>();
  // These two belong to the current run and are not stored.
  c.field<&FrameAnimation::bInitialized>().stored(false);
  c.field<&FrameAnimation::mCurFrame>().stored(false);
  c.methods<&FrameAnimation::Play, &FrameAnimation::PlayReverse, &FrameAnimation::Pause,
            &FrameAnimation::Resume, &FrameAnimation::Stop, &FrameAnimation::Rewind>();
  c.property<&FrameAnimation::FrameCount>();
}

void QGUISpriteAnimation::describe(Class<QGUISpriteAnimation>& c) {
  c.name("QGUISpriteAnimation").base<FrameAnimation>();
  c.fields<&QGUISpriteAnimation::m_DefaultSprite, &QGUISpriteAnimation::SpriteFrames>();
  c.methods<&QGUISpriteAnimation::InitSpriteAniInfo, &QGUISpriteAnimation::SetSprite,
            &QGUISpriteAnimation::Play, &QGUISpriteAnimation::PlayReverse,
            &QGUISpriteAnimation::Pause, &QGUISpriteAnimation::Resume, &QGUISpriteAnimation::Stop,
            &QGUISpriteAnimation::Rewind>();
  c.property<&QGUISpriteAnimation::FrameCount>();
}

void QGUIMaterialAnimation::describe(Class<QGUIMaterialAnimation>& c) {
  // The playback methods come from the base description; only what this class adds is listed.
  c.name("QGUIMaterialAnimation").base<FrameAnimation>();
  c.fields<&QGUIMaterialAnimation::m_DefaultMaterial, &QGUIMaterialAnimation::MaterialFrames>();
  c.methods<&QGUIMaterialAnimation::InitSpriteAniInfo, &QGUIMaterialAnimation::SetMaterial>();
}

void QGUITextSizeAnimation::describe(Class<QGUITextSizeAnimation>& c) {
  c.name("QGUITextSizeAnimation").base<Component>();
  c.fields<&QGUITextSizeAnimation::TextCom, &QGUITextSizeAnimation::TextSize>();
}

}  // namespace kvrn
