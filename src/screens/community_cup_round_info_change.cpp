/*
 * Puts pictures from two lists on the one material of a sign, either a chosen one or the
 * billboard's in turn. Both setters go through show, so they replace each other's picture. The
 * billboard runs as a routine whose handle is kept, so that a new start or the disabling of the
 * component can stop it.
 */
#include "screens/community_cup_round_info_change.h"

#include "core/logger.h"
#include "engine/render/renderer.h"
#include "engine/scene/scene_object.h"

namespace kvrn {

void CommunityCupRoundInfoChange::SetRoundInfo(int32_t index) {
  show(roundInfoTextureList, index, "SetRoundInfo");
}

void CommunityCupRoundInfoChange::SetBillboardInfo(int32_t index) {
  show(billboardTextureList, index, "SetBillboardInfo");
}

void CommunityCupRoundInfoChange::show(const std::vector<Ref<Texture>>& textures, int32_t index,
                                       const char* operation) {
  auto* renderer = object().get<MeshRenderer>();
  Material* material = renderer ? renderer->ownMaterial() : nullptr;
  const bool isKnown = index >= 0 && index < static_cast<int32_t>(textures.size());
  // The sign keeps its last picture then. A missing material is reported before a wrong index.
  if (!material || !isKnown) {
    return D::LogErrorFormat("CommunityCupRoundInfoChange {0} fail! {1}", operation,
                             material ? "Out of index!" : "meshRenderer is null");
  }
  material->setMainTexture(textures[index]);
}

namespace {

Routine showInTurn(Ref<CommunityCupRoundInfoChange> sign) {
  while (true) {
    sign->SetBillboardInfo(sign->displayIndex);
    // Read anew in each round, so a changed time counts from the next wait on.
    co_await seconds(sign->displayTime);
    const auto count = static_cast<int32_t>(sign->billboardTextureList.size());
    // With 3 pictures, 2 is followed by 0. The test for an empty list avoids a remainder by zero.
    sign->displayIndex = count > 0 ? (sign->displayIndex + 1) % count : sign->displayIndex + 1;
  }
}

}  // namespace

void CommunityCupRoundInfoChange::StartPlayBillboard(float newDisplayTime) {
  // A time of zero or less leaves a running billboard as it is.
  if (newDisplayTime <= 0) return;
  displayTime = newDisplayTime;
  // Otherwise two routines would advance the same index. The new one begins at the current
  // displayIndex, not at 0.
  stopRoutine(billboard_);
  billboard_ = startRoutine(*this, showInTurn(this));
}

void CommunityCupRoundInfoChange::describe(Class<CommunityCupRoundInfoChange>& c) {
  c.name("CommunityCupRoundInfoChange").base<Component>();
  c.fields<&CommunityCupRoundInfoChange::roundInfoTextureList,
           &CommunityCupRoundInfoChange::billboardTextureList,
           &CommunityCupRoundInfoChange::displayTime, &CommunityCupRoundInfoChange::displayIndex>();
  c.methods<&CommunityCupRoundInfoChange::SetRoundInfo,
            &CommunityCupRoundInfoChange::SetBillboardInfo,
            &CommunityCupRoundInfoChange::StartPlayBillboard>();
}

}  // namespace kvrn
