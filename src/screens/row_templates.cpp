#include "screens/row_templates.h"

namespace kvrn {

void RowTemplate::describe(Class<RowTemplate>& c) {
  c.name("RowTemplate").base<Component>();
  c.field<&RowTemplate::m_Index>();
  c.method<&RowTemplate::GetIndex>();
  c.method<&RowTemplate::GetGo>();
}

}  // namespace kvrn
