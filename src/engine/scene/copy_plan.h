// How the stored fields of a class are copied. Worked out once for each class.
#pragma once

#include "engine/object/description.h"

namespace engine {

class CopyPlan {
 public:
  static const CopyPlan& of(const ClassInfo& kind);

  // What stands for an object in the copy: its fellow, or itself when it isn't part of what is
  // being copied.
  using Fellow = std::function<Object*(Object*)>;

  // Both objects are of the plan's class. Functions are left as they are: who listens at run time
  // belongs to the source alone.
  void copy(void* to, const void* from, const Fellow& fellow) const;
  // The same for a copy that has been used: only what has changed is set again.
  void restore(void* to, const void* from, const Fellow& fellow) const;

 private:
  explicit CopyPlan(const ClassInfo& kind);
  void copyFields(void* to, const void* from, const Fellow& fellow, bool isUsed) const;

  struct Bytes {
    ptrdiff_t offset;
    size_t size;
  };
  std::vector<Bytes> bytes_;                // neighbours are one piece
  std::vector<const FieldInfo*> assigned_;  // whole values
  std::vector<const FieldInfo*> linked_;    // values with references that may point into the copy
  std::vector<const FieldInfo*> properties_;
};

}  // namespace engine
