#include "core/app/game_main.h"

namespace kvrn {

void GameMain::describe(Class<GameMain>& c) {
  c.name("GameMain").base<Component>();
  c.field<&GameMain::Inst>();
}

}  // namespace kvrn
