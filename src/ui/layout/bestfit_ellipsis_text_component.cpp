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
  TextSettings settings = _targetText->settingsFor(_targetText->pixelAdjustedRect().size());
  settings.scaleFactor = 1;
  TextLayout& layout = _targetText->textLayout();
  layout.invalidate();
  if (!layout.layout(_targetText->text(), settings)) {
    return D::LogError("Failed to generate fit size", this);
  }
  const int size = layout.bestFitSize();
  if (size != 0 && size < _minSize) _targetText->setText(Ellipsis);
}

void BestfitEllipsisTextComponent::describe(Class<BestfitEllipsisTextComponent>& c) {
  c.name("BestfitEllipsisTextComponent").base<Component>();
  c.field<&BestfitEllipsisTextComponent::_minSize>();
}

}  // namespace kvrn
