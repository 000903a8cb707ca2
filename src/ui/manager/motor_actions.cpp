#include "ui/manager/motor_actions.h"

namespace kvrn {

void MotorActionDataBase::describe(Class<MotorActionDataBase>& c) {
  c.name("Kvrn.UI.MotorActionDataBase").base<Object>();
  c.field<&MotorActionDataBase::m_FuncIndex>();
  c.method<&MotorActionDataBase::GenNewFuncIndex>();
  c.method<&MotorActionDataBase::RegistAction>();
  c.method<&MotorActionDataBase::UnregistAction>();
}

}  // namespace kvrn
