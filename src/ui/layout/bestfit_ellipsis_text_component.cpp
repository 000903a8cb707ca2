#include "ui/layout/bestfit_ellipsis_text_component.h"

#include "core/logger.h"
#include "engine/canvas/label.h"
#include "engine/scene/scene_object.h"

namespace kvrn {

void BestfitEllipsisTextComponent::onCreated() {
  _targetText = object().get<Label>();
  if (!_targetText) return D::LogError("_targetText is nil", this);
  listener_ = _targetText->verticesDirtied.add([self = Ref(this)] {
    if (self) self->check();
  });
}

void BestfitEllipsisTextComponent::onDestroyed() {
  if (!_targetText) return D::LogError("_targetText is nil", this);
  _targetText->verticesDirtied.remove(listener_);
}

void BestfitEllipsisTextComponent::check() {
  if (_targetText->text() == Ellipsis || !_targetText->bestFit()) return;
  if (std::exchange(isChecking_, true)) return;  // letters that are new to the font change it, too
  TextSettings settings = _targetText->settingsFor(_targetText->pixelAdjustedRect().size());
  settings.scaleFactor = 1;
  settings.color = kWhite;  // colours make no difference
  // Fonts often come later than their texts.
  const bool hasFont = trial_.layout(_targetText->text(), settings);
  isChecking_ = false;
  if (!hasFont) return;
  const int size = trial_.bestFitSize();
  if (size != 0 && size < _minSize) _targetText->setText(Ellipsis);
}

void BestfitEllipsisTextComponent::describe(Class<BestfitEllipsisTextComponent>& c) {
  c.name("BestfitEllipsisTextComponent").base<Component>();
  c.field<&BestfitEllipsisTextComponent::_minSize>();
}

}  // namespace kvrn
