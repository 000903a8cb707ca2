// A cover that is scratched off with the finger.
#pragma once

#include "engine/frame/tween.h"
#include "engine/scene/scene_object.h"

namespace engine {
class Image;
class Material;
}  // namespace engine

namespace kvrn {

using namespace engine;

class ScratchCardTouchState;
class ScratchMaskPool;

enum class EraserState { eStart, eErasing, eErasedAll, eLock, ePointerClicked };

// Hands the stroke to the material of the cover, as points in the world; its shader clears the
// cover around them. Each of the "_ScratchPoints" packs two points, "_ScratchPointNum" tells how
// many of them are in use. The scripts decide when enough has been uncovered.
class UIEraserTexture : public Component {
 public:
  static void describe(Class<UIEraserTexture>& c);

  Ref<Image> m_ScratchImg;                  // the cover
  std::vector<Ref<Material>> maskMat;       // others that hear of the number of points
  int32_t maxCount = 20;                    // of packed points
  float sampleFreq = 0.1f;                  // the least distance between two points, in the world
  float alphaDuration = 0.5f;               // of fading the whole cover
  std::vector<Vec4> _DefaultScratchPoints;  // the way of the automatic mode
  Ref<ScratchCardTouchState> touchState;
  Ref<ScratchMaskPool> m_MaskPool;
  // Hears that a stroke has begun (4), and in every frame that the automatic way is at its end (2).
  Callback<void(int32_t)> OnStateChanged;

  EraserState EraseState() const { return m_CurState; }
  void setEraseState(EraserState state) { m_CurState = state; }
  bool Moving() const { return bIsMoving; }
  void setMoving(bool moving) { bIsMoving = moving; }
  bool AutoMove() const { return bIsAutoMove; }
  void setAutoMove(bool automatic) { bIsAutoMove = automatic; }
  int32_t ScratchGridCount() const { return m_ScratchGridCount; }  // for the scripts
  void setScratchGridCount(int32_t count) { m_ScratchGridCount = count; }

  void SetState(int32_t iState);
  // The cover is whole again, and a stroke may begin.
  virtual void ResetEraserState();
  // The next step of the automatic way.
  virtual void AutoGenerateMaskGo();
  // The stroke has come to a point of the screen.
  void GenerateMaskGo(Vec2 pos);
  void EraseAll();
  void ResetBaseParameters();

  // --- The cells of the card that were touched ---
  void ResetScratchMarkInfo();
  int32_t GetCurrMarkCount();
  int32_t GetMaxMarkCount();
  void DumpMarkInfo();

  void onStarted() override { ResetEraserState(); }
  void onUpdate() override;
  void onDestroyed() override;

 protected:
  // A way through the designed points, and where the material finds it.
  struct Path {
    std::vector<Vec4> points;
    int32_t index = 0;  // of a single point
  };
  void follow(Path& path, const char* countName, const char* pointsName);
  void clear(Path& path) const;
  Material* cover() const;  // none without one of its own
  void tellMasks(int32_t count);

 private:
  int32_t m_ScratchGridCount = 0;
  EraserState m_CurState = EraserState::eStart;
  bool bIsMoving = false, bIsAutoMove = false;
  Path stroke_;
};

// Keeps the automatic way apart from the finger's, and fades the cover out at the end.
class UIEraserTextureAutoOpt final : public UIEraserTexture {
 public:
  static void describe(Class<UIEraserTextureAutoOpt>& c);

  void UpdateScratchImage();  // takes the image of its own object for a cover
  void EraseAllByTween();
  void ResetEraserState() override;
  void AutoGenerateMaskGo() override;

  void onDisabled() override { endFade(); }

 private:
  void endFade();

  Path way_;
  Ref<Tween> fade_;
};

}  // namespace kvrn
