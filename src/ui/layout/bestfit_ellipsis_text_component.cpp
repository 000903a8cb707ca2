/*
 * Replaces a label's text with Ellipsis when a trial layout shows that best fit would go below
 * _minSize. The check runs whenever the label rebuilds its mesh, from onCreated until onDestroyed.
 * The replaced text isn't kept here.
 */
#include "ui/layout/bestfit_ellipsis_text_component.h"

#include "core/logger.h"
#include "engine/canvas/label.h"
#include "engine/scene/scene_object.h"

namespace kvrn {

void BestfitEllipsisTextComponent::onCreated() {
  _targetText = object().get<Label>();
  if (!_targetText) return D::LogError("_targetText is nil", this);
  // By then, layouts have given it its room.
  listener_ = _targetText->meshRebuilt.add([self = Ref(this)] {
    if (self) self->check();
  });
}

void BestfitEllipsisTextComponent::onDestroyed() {
  if (!_targetText) return D::LogError("_targetText is nil", this);
  _targetText->meshRebuilt.remove(listener_);
}

void BestfitEllipsisTextComponent::check() {
  // Setting the ellipsis can rebuild the mesh and lead back here, where the first test ends it.
  if (_targetText->text() == Ellipsis || !_targetText->bestFit()) return;
  TextSettings settings = _targetText->settingsFor(_targetText->pixelAdjustedRect().size());
  settings.scaleFactor = 1;
  settings.color = kWhite;  // colours make no difference
  // Fonts often come later than their texts.
  if (!trial_.layout(_targetText->text(), settings)) return;
  const int size = trial_.bestFitSize();
  // With a _minSize of 10, a size of 9 is replaced and 10 stays.
  if (size != 0 && size < _minSize) _targetText->setText(Ellipsis);
}

void BestfitEllipsisTextComponent::describe(Class<BestfitEllipsisTextComponent>& c) {
  c.name("BestfitEllipsisTextComponent").base<Component>();
  c.field<&BestfitEllipsisTextComponent::_minSize>();
}

}  // namespace kvrn
