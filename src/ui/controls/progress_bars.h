// Pictures that show how far something has come, from 0 to 1.
#pragma once

#include "engine/scene/scene_object.h"

namespace engine {
class Image;
}

namespace kvrn {

using namespace engine;

// Fills its picture.
class QGUIProgressBar final : public Component {
 public:
  static void describe(Class<QGUIProgressBar>& c);

  Ref<Image> progressBar;

  float Progress() const { return mProgress; }
  void setProgress(float progress);
  void UpdateProgressForce(float progress);  // shows it now and not when the frame is drawn

  void onLateUpdate() override;

 private:
  float mProgress = 1;
};

// The others resize their picture, so that its ends keep their shape.

// Resizes it itself.
class QGUISlicedProgressBar final : public Component {
 public:
  static void describe(Class<QGUISlicedProgressBar>& c);

  // Switches what it has resized off and on again, for pictures that don't follow otherwise.
  static inline bool Fix_Progress_Update = false;

  Ref<Image> progressBar;
  bool bWidth = true;  // or else the height
  float mMaxWidth = 1, mMinWidth = 0;
  float rightBorder = 2;

  float Progress() const { return mProgress; }
  void setProgress(float progress);
  float MaxWidth() const { return mMaxWidth; }
  // The bar with the two objects around it.
  void UpdateProgressContent(float maxWidth);
  void SetProgressWidth(float p);  // in units, whatever the progress
  void SetFrontImage(Image* image) { progressBar = image; }
  void SetMaxWidth(float width) { mMaxWidth = width; }
  void SetMinWidth(float width) { mMinWidth = width; }
  Image* GetProgressBarImg() { return progressBar; }

  void onLateUpdate() override;

 private:
  void draw();

  float mProgress = 1, m_LastProgress = 1;
};

enum class QGUIAdvancedSlicedProgressBarFillMethod : int32_t {
  LeftToRight = 1,
  RightToLeft,
  BottomToTop,
  TopToBottom,
};

// Resizes a mask over it, in any direction.
class QGUIAdvancedSlicedProgressBar final : public Component {
 public:
  static void describe(Class<QGUIAdvancedSlicedProgressBar>& c);

  using FillMethod = QGUIAdvancedSlicedProgressBarFillMethod;
  static inline bool Fix_Progress_Update = false;
  static constexpr float EPS = 0.001f;  // smaller changes are seen with the next larger one

  Ref<RectTransform> backgroundRect, maskRect, progressBarRect;
  FillMethod fillMethod = FillMethod::LeftToRight;
  float leftBorder = 0, rightBorder = 0, topBorder = 0, bottomBorder = 0;
  float maxValue = 0, minValue = 0;  // the length at 1, and the least one

  float Progress() const { return curProgress; }
  void setProgress(float progress);
  float MaxWidth() const { return maxValue; }
  // Lays it out in that length; below 0 in that of the background.
  void Modify(float length);
  void SetBackgroundRect(RectTransform* rect) { backgroundRect = rect; }
  void SetMaskRect(RectTransform* rect) { maskRect = rect; }
  void SetProgressBarRect(RectTransform* rect) { progressBarRect = rect; }
  // Borders below 0 stay as they are.
  void SetFillMethodInfo(FillMethod method, float left, float right, float top, float bottom);
  void SetMaxWidth(float width) { maxValue = width; }
  void SetMinWidth(float width) { minValue = width; }
  void FastFixInEditor() {}

  void onLateUpdate() override;

 private:
  int axis() const { return fillMethod <= FillMethod::RightToLeft ? 0 : 1; }
  void draw();

  float curProgress = 1, m_LastProgress = 1;
};

// Resizes a mask, and all of itself when its length changes.
class QGUIAdpterSlicedProgressBar final : public Component {
 public:
  static void describe(Class<QGUIAdpterSlicedProgressBar>& c);

  static inline bool Fix_Progress_Update = false;

  Ref<RectTransform> Bg, Mask;
  Ref<Image> progressBar;
  float mMaxWidth = 200, mMinWidth = 200;
  float Edge = 2;

  float Progress() const { return mProgress; }
  void setProgress(float progress);
  void UpdateProgressContent(float maxWidth);  // shows the whole length until the next progress
  void SetProgressWidth(float p);
  void SetFrontImage(Image* image) { progressBar = image; }
  void SetMaxWidth(float width) { mMaxWidth = width; }
  void SetMinWidth(float width) { mMinWidth = width; }
  Image* GetProgressBarImg() { return progressBar; }

 private:
  float mProgress = 1;
};

// Gives another rectangle the size of its own.
class QGUISizeFollow final : public Component {
 public:
  static void describe(Class<QGUISizeFollow>& c);

  Ref<RectTransform> TargetRectTransform;
  bool ActiveFollow = false;
  Vec2 AdJustSize{0};  // by so much larger

  void onEnabled() override { onSizeChanged(); }  // it doesn't hear before it is first shown
  void onSizeChanged() override;
};

}  // namespace kvrn
