// What hooks a script function to an event of a widget, and takes it off again.
#pragma once

#include "engine/object/description.h"

namespace kvrn {

using namespace engine;

class MotorActionDataBase : public Object {
 public:
  static void describe(Class<MotorActionDataBase>& c);

  // The next handle. None is ever used twice.
  static inline int32_t m_FuncIndex = 1;
  static int32_t GenNewFuncIndex() { return m_FuncIndex++; }

  virtual void RegistAction() = 0;
  virtual void UnregistAction() = 0;
};

}  // namespace kvrn
