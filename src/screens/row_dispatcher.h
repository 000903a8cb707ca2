// Fills the rows of all long lists.
#pragma once

#include "engine/widgets/loop_list.h"

namespace kvrn {

using namespace engine;

class RowTemplate;

// Has every row view on and below a row's object show the item.
class RowDispatcher final : public RowProvider {
 public:
  static void describe(Class<RowDispatcher>& c);

  void provide(Transform* row, int index) override;

 private:
  // A row that is being filled. When its list asks for it again meanwhile, it is filled once more
  // at the end: what the first filling still writes would be of the old item.
  struct Filling {
    Filling(std::vector<Filling*>& all, Transform* row) : row(row), all_(all) {
      all.push_back(this);
    }
    ~Filling() { all_.pop_back(); }

    Transform* const row;
    std::optional<int> next;

   private:
    std::vector<Filling*>& all_;
  };
  static void fill(SceneObject& row, int index);

  std::vector<Filling*> running_;
};

}  // namespace kvrn
