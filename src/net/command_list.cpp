/*
 * Collects commands under a lock and runs them outside it, so that adding does not wait for a
 * running command.
 */
#include "net/command_list.h"

#include "core/logger.h"
#include "core/performance_mgr.h"

namespace kvrn {

void CommandList::takeNew() {
  {
    std::lock_guard lock(m_Lock);
    m_Commands.swap(m_Commands_Back);
  }
  // Goes behind what was left over last time, which keeps the order.
  std::move(m_Commands_Back.begin(), m_Commands_Back.end(), std::back_inserter(m_DelayedCommands));
  m_Commands_Back.clear();
}

void CommandList::runNext() {
  // A command may run the list itself.
  std::unique_ptr<ICommand> command = std::move(m_DelayedCommands.front());
  m_DelayedCommands.pop_front();
  D::guarded([&] { command->Execute(); });
}

void CommandList::Execute() {
  // What is added while these run waits until the list is taken again.
  takeNew();
  while (!m_DelayedCommands.empty()) runNext();
}

void CommandList::ExecuteWithPerformanceCheck() {
  const CPerformanceMgr& budget = CPerformanceMgr::Inst();
  if (budget.IsBusy()) return;
  takeNew();
  while (!m_DelayedCommands.empty() && !budget.IsBusy()) runNext();
}

}  // namespace kvrn
