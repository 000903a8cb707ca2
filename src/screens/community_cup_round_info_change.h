// The sign in the scene of a cup.
#pragma once

#include "engine/frame/routine.h"
#include "engine/render/textures/texture.h"
#include "engine/scene/component.h"

namespace kvrn {

using namespace engine;

class CommunityCupRoundInfoChange final : public Component {
 public:
  static void describe(Class<CommunityCupRoundInfoChange>& c);

  std::vector<Ref<Texture>> roundInfoTextureList, billboardTextureList;
  float displayTime = 20;    // seconds that each picture of the billboard is seen
  int32_t displayIndex = 0;  // the one that is seen now

  // Show one picture of the lists, counted from 0.
  void SetRoundInfo(int32_t index);
  void SetBillboardInfo(int32_t index);
  // Shows the billboard's pictures in turn.
  void StartPlayBillboard(float newDisplayTime);

  void onDisabled() override { stopRoutine(billboard_); }

 private:
  void show(const std::vector<Ref<Texture>>& textures, int32_t index, const char* operation);

  RoutineHandle billboard_;
};

}  // namespace kvrn
