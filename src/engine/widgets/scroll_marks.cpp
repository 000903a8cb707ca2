/*
 * Registers two component kinds by name, with Component as base and without fields or methods to
 * describe.
 */
#include "engine/widgets/scroll_marks.h"

namespace engine {

void PullToRefreshBehaviour::describe(Class<PullToRefreshBehaviour>& c) {
  c.name("PullToRefreshBehaviour").base<Component>();
}
void CircularScrollView::describe(Class<CircularScrollView>& c) {
  c.name("CircularScrollView").base<Component>();
}

}  // namespace engine
