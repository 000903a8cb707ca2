// Work that one thread leaves for another.
#pragma once

#include <deque>
#include <memory>
#include <mutex>
#include <vector>

namespace kvrn {

// Any thread adds; one thread runs them, in the order in which they came. What a command throws is
// logged, and the next one runs.
class CommandList {
 public:
  template <class F>
  void AddCommand(F command) {
    auto added = std::make_unique<Command<F>>(std::move(command));
    std::lock_guard lock(m_Lock);
    m_Commands.push_back(std::move(added));
  }

  void Execute();
  // Of the main thread: stops when the frame's budget is spent. The rest comes first next time.
  void ExecuteWithPerformanceCheck();

 private:
  struct ICommand {
    virtual ~ICommand() = default;
    virtual void Execute() = 0;
  };
  template <class F>
  struct Command final : ICommand {
    explicit Command(F body) : body(std::move(body)) {}
    void Execute() override { body(); }
    F body;
  };

  void takeNew();
  void runNext();

  std::mutex m_Lock;
  std::vector<std::unique_ptr<ICommand>> m_Commands;
  std::vector<std::unique_ptr<ICommand>> m_Commands_Back;   // empty, with room
  std::deque<std::unique_ptr<ICommand>> m_DelayedCommands;  // taken, and not yet run
};

}  // namespace kvrn
