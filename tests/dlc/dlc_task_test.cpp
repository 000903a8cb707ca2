/*
 * Moves named downloads through the queue on a clock that the tests step by hand, and checks when
 * each starts, what its caller hears and what a time limit ends. A request goes in through ask(),
 * the start function notes its name and keeps its finish callback, and end() later answers in the
 * download's place. The tests compare the two traces this leaves, started and heard. The last test
 * puts real downloads behind the queue, so that two callers can share one.
 */
#include "dlc/dlc_task.h"

#include "dlc/packages_fixture.h"

namespace kvrn {
namespace {

using Detail = DLC_Download_Detail;
using Queue = DLCTask<bool, Detail>;

struct DlcTaskTest : PackagesTest {
  void ask(const std::string& name) {
    queue.Enqueue(name, [=, this](bool succeeded, Detail) {
      heard += name + (succeeded ? "+" : "-");
      // Thrown after the answer is noted, so heard shows that the queue got this far and the later
      // starts show that it went on.
      if (name == "x") throw std::runtime_error("the window is gone");
    });
  }
  void end(const std::string& name) { ends[name](true, Detail::Succeed); }
  std::string started, heard;
  std::map<std::string, Queue::OnFinish> ends;
  Queue queue{DLC_Task_Type::DLC_Download,
              [this](const std::string& name, const OnDLCBegin&, const OnDLCProgress&,
                     const Queue::OnFinish& finish) {
                started += name;
                ends[name] = finish;
              },
              false, Detail::Error};
};

TEST_F(DlcTaskTest, SixRunAndTheOthersWaitForTheirTurn) {
  for (std::string name : {"a", "b", "c", "x", "e", "f", "g", "h", "i", "j"}) ask(name);
  EXPECT_EQ(started, "abcxef");
  // Counted before j itself joins: g, h and i wait.
  log.expect("下载DLC的任务 j 放入队列（当前：6/6 等待：3）... Id:10");
  end("b");
  EXPECT_EQ(started, "abcxef");  // one frame later
  clock.step(0.02);
  EXPECT_EQ(started, "abcxefg");
  // A caller that fails keeps nobody waiting.
  end("x");
  end("a");
  clock.step(0.02);
  EXPECT_EQ(started, "abcxefghi");
  EXPECT_EQ(heard, "b+x+a+");
  log.expect("the window is gone");
}

TEST_F(DlcTaskTest, AnAnswerInsideTheStart) {
  std::string seen;
  Queue hasty{DLC_Task_Type::DLC_Download,
              [&](const std::string& name, const OnDLCBegin&, const OnDLCProgress&,
                  const Queue::OnFinish& finish) {
                finish(true, Detail::Newest);
                seen += name;
              },
              false, Detail::Error};
  // finish() runs before the name is added to seen, so this inner request starts and ends in full
  // first.
  hasty.Enqueue("first", [&](bool, Detail) { hasty.Enqueue("second ", {}); });
  EXPECT_EQ(seen, "second first");
}

TEST_F(DlcTaskTest, GivesUpAfterTheTimeLimit) {
  DLCMgr::MAX_TASK_NUM = 1;
  DLCMgr::MAX_WAIT_TASK_TIME = 3;
  ask("a");
  ask("b");
  clock.step(2.9);
  EXPECT_EQ(heard, "");
  // 2.9 and 0.2 make 3.1, past the limit of 3.
  clock.step(0.2);
  EXPECT_EQ(heard, "a-");
  log.expect("a 下载DLC的任务 长时间3.1");
  clock.step(0.02);
  EXPECT_EQ(started, "ab");
  clock.step(2.9);  // its own time began with its start
  EXPECT_EQ(heard, "a-");
  end("b");
  // Passes b's limit too: a task that has answered isn't given up afterwards.
  clock.step(0.2);
  EXPECT_EQ(heard, "a-b+");
  // An answer that comes too late is still one.
  end("a");
  EXPECT_EQ(heard, "a-b+a+");
  log.expect("dlc===DLCTask can not find task：id=1");
}

// Giving up ends the download that the request has begun, and no other one.
TEST_F(DlcTaskTest, OnlyItsOwnDownloadEndsWithARequest) {
  DLCMgr::MAX_WAIT_TASK_TIME = 3;
  const Files files = filesOf(1, 1, 1000);
  auto note = [this](const char* who) {
    return [=, this](bool succeeded, Detail) { heard += who + std::string(succeeded ? "+" : "-"); };
  };
  // Either another caller has begun the download and the request joins it, or the request begins
  // its own.
  for (bool joins : {true, false}) {
    heard = "";
    const std::string package = joins ? "joined" : "own";
    publishPatch(offered, package, 2, files);
    const std::string patch = "android/dlc_packages/" + package + "/patches/2.fpk";
    server.fail("GET", patch, FolderServer::Fault::Stall, 100);
    if (joins) DLCCore::Download(package, {}, {}, note("other"));
    DLCMgr::Download(package, {}, {}, note("queued"));
    size_t asked = 0;
    ASSERT_TRUE(clock.stepUntil([&] {
      for (auto& request : server.take()) asked += request.method == "GET" && request.path == patch;
      return asked > 0;
    }));
    clock.step(3.1);
    EXPECT_EQ(heard, "queued-");
    log.expect("强行结束");
    if (!joins) {
      // The package is free again.
      DLCMgr::Download(package, {}, {}, note("again"));
      ASSERT_TRUE(clock.stepUntil([&] { return heard != "queued-"; }));
      EXPECT_EQ(heard, "queued-again+");
    } else {
      // Giving up has left the shared download alone, so both of its callers still hear the end,
      // queued for the second time.
      clock.step(8.1, 2);  // the server stands still, and the other one is asked
      ASSERT_TRUE(clock.stepUntil([&] { return heard != "queued-"; }));
      EXPECT_EQ(heard, "queued-other+queued+");
      log.expect("can not find task");
    }
    EXPECT_EQ(Phone::filesOn(package), files);
  }
}

}  // namespace
}  // namespace kvrn
