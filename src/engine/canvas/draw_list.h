// What a canvas draws, from back to front.
#pragma once

#include <vector>

#include "engine/base/geometry.h"
#include "engine/canvas/batcher.h"

namespace engine {

class Canvas;
class ClipRect;
class DrawSlot;
class FadeGroup;
class ShapeMask;

class DrawList {
 public:
  explicit DrawList(Canvas& canvas) : canvas_(canvas) {}

  // Who is in it, and in which order, is to be found out again.
  void treeChanged() {
    treeChanged_ = true;
    ++treeVersion_;
  }
  uint32_t treeVersion() const { return treeVersion_; }
  // One of its slots has something else to draw.
  void changed() { isToClip_ = isToBuild_ = true; }

  // One for each graphic that is active.
  const std::vector<DrawSlot*>& slots();
  // The canvases below this one that have a sorting of their own, in the order of the tree.
  const std::vector<Canvas*>& nested();

  // Tells the graphics what clips them, where that has changed.
  void clip();

  // Up to date at the call.
  Batcher& batches();

 private:
  // Indices of the nearest group, clip rectangle and mask above; -1 for none.
  struct Place {
    int group = 0, clip = -1, mask = -1;
    int shaderChannels = 0;
  };
  // What is asked for each item in each frame is kept side by side: on the way to it lies memory
  // that would have to be fetched.
  struct Item {
    DrawSlot* slot;
    Transform* transform;
    ParticleHost* host;  // when its graphic is one
    Place place;
    bool isSeen;  // shapes of masks may be hidden
  };
  struct Group {
    FadeGroup* group;
    int parent;
    float alpha;  // together with those above
  };
  struct Clip {
    ClipRect* clip;
    int parent;
    Rect visible;  // together with those above
    bool isNew;
  };
  struct Mask {
    DrawSlot* shape;
    int parent;
  };

  void collect();
  void collect(Transform& transform, Place place);
  void findMoves();
  void findFades();
  void build();
  void changeMask(int from, int to, const Mat4& toCanvas);
  int countMasks(int mask) const;
  Mat4 placeOf(const Item& item, const Mat4& toCanvas) const;

  Canvas& canvas_;
  std::vector<Item> items_;
  std::vector<DrawSlot*> slots_;
  std::vector<Canvas*> nested_;
  std::vector<Group> groups_;  // the first one stands for all that are above the canvas
  std::vector<Clip> clips_;
  std::vector<Mask> masks_;
  Batcher batcher_;
  uint32_t moves_ = 0;  // what Transform::moves was when all places were looked at
  bool treeChanged_ = true;
  uint32_t treeVersion_ = 0;
  bool isToClip_ = true, isToBuild_ = true;
  // The frame in which it was built while letters were on the move; they get sharp when they rest.
  int64_t movingIn_ = 0;
};

}  // namespace engine
