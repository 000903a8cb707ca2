#include "net/buffer.h"

#include <gmock/gmock.h>

#include "core/performance_mgr.h"
#include "net/command_list.h"
#include "support/captured_log.h"

namespace kvrn {
namespace {

Bytes letters(int count) {
  Bytes bytes(count);
  for (int i = 0; i < count; ++i) bytes[i] = uint8_t('a' + i % 26);
  return bytes;
}

std::string failure(const std::function<void()>& body) {
  try {
    body();
    return "none";
  } catch (const std::exception& error) {
    return error.what();
  }
}

TEST(Buffer, GrowsByWhatIsMissing) {
  CBuffer buffer;
  EXPECT_EQ(buffer.writeableBytes(), 1023);
  EXPECT_EQ(buffer.Write(letters(2000)), 2000);
  EXPECT_EQ(buffer.Data().size(), 2000u);
  EXPECT_EQ(buffer.Write(uint8_t{1}), 1);
  EXPECT_EQ(buffer.Data().size(), 2001u);

  EXPECT_TRUE(buffer.Skip(100));
  EXPECT_EQ(buffer.Write(letters(50)), 50);  // what was used up at the front makes room
  EXPECT_EQ(buffer.Data().size(), 2001u);
  EXPECT_EQ(buffer.Offset(), 0);
  EXPECT_EQ(buffer.unread()[0], letters(101)[100]);

  CBuffer full;
  full.Write(uint16_t{7});
  EXPECT_EQ(full.Write(Bytes(CBuffer::MAX_BUFFER_SIZE - 1)), 0);
  EXPECT_EQ(full.DataLength(), 2);
  EXPECT_EQ(full.Data().size(), 1024u);
  EXPECT_EQ(full.Write(Bytes(CBuffer::MAX_BUFFER_SIZE - 2)), CBuffer::MAX_BUFFER_SIZE - 2);
  EXPECT_EQ(full.Write(true), 0);
}

TEST(Buffer, MakesRoomForAStreamUpToItsLimit) {
  CBuffer buffer;
  EXPECT_TRUE(buffer.optimizeAndResize(300'000));
  EXPECT_EQ(buffer.Data().size(), size_t(CBuffer::MAX_BUFFER_SIZE));
  buffer.moveWriteIndex(CBuffer::MAX_BUFFER_SIZE - 1);
  EXPECT_FALSE(buffer.optimizeAndResize(1));
  EXPECT_FALSE(buffer.Resize(1));
}

TEST(Buffer, ReadsWhatIsThere) {
  CBuffer buffer;
  buffer.Write(uint32_t{0x01020304});
  buffer.Write("ab");
  buffer.WriteWString("");
  buffer.WriteuBytes({9, 8});
  buffer.Write(uint8_t{2});
  EXPECT_EQ(buffer.printdata(), " 4 3 2 1 2 61 62 0 0 2 9 8 2");

  int start = 0;
  uint16_t low;
  std::string text = "old", empty = "old";
  Bytes bytes;
  bool flag = false;
  EXPECT_TRUE(buffer.TryGet(low, start));
  start += 2;
  EXPECT_TRUE(buffer.TryGet(text, start));
  EXPECT_TRUE(buffer.TryGetWString(empty, start));
  EXPECT_TRUE(buffer.TryGetBytes(bytes, start));
  EXPECT_TRUE(buffer.TryGet(flag, start));
  EXPECT_EQ(low, 0x0304);
  EXPECT_EQ(text + "|" + empty, "ab|");
  EXPECT_EQ(bytes, (Bytes{9, 8}));
  EXPECT_TRUE(flag);
  EXPECT_EQ(start, 13);

  start = 10;
  int32_t number = 5;
  EXPECT_FALSE(buffer.TryGet(number, start));  // three bytes are left
  EXPECT_EQ(number, 0);
  start = 12;
  EXPECT_FALSE(buffer.TryGet(text, start));  // the length is there, the text isn't
  EXPECT_EQ(text, "");
  EXPECT_EQ(start, 12);

  EXPECT_FALSE(buffer.Skip(0));
  EXPECT_FALSE(buffer.Skip(14));
  EXPECT_TRUE(buffer.Skip(4));
  EXPECT_TRUE(buffer.Peek(bytes, 1));
  EXPECT_EQ(bytes, (Bytes{'a', 'b'}));
  EXPECT_TRUE(buffer.CopyBytes(bytes, 0, 3));  // counted from the start of the storage
  EXPECT_EQ(bytes, (Bytes{4, 3, 2}));
  EXPECT_FALSE(buffer.CopyBytes(bytes, 7, 3));
}

TEST(Buffer, RefusesWrongLengths) {
  CBuffer buffer;
  EXPECT_EQ(buffer.Write(std::string(255, 'x')), 256);
  EXPECT_EQ(failure([&] { buffer.Write(std::string(256, 'x')); }),
            "Write:data length is over max length:256");
  EXPECT_EQ(failure([&] { buffer.WriteUBytes(Bytes(65536)); }),
            "WriteUBytes:data length is over max length:65536");
  EXPECT_EQ(buffer.DataLength(), 256);

  buffer.CleanUp();
  buffer.Write(int32_t{-1});
  buffer.Write(letters(100));
  int start = 0;
  std::string text;
  EXPECT_THROW(buffer.TryGetAString(text, start), std::out_of_range);
  start = INT32_MAX - 1;
  EXPECT_FALSE(buffer.TryGet(text, start));
  EXPECT_THROW(buffer.Skip(-1), std::out_of_range);
  EXPECT_THROW(buffer.moveWriteIndex(2000), std::out_of_range);
}

TEST(Buffer, ScramblesWithARunningKey) {
  const Bytes plain = letters(10);
  CBuffer sent;
  sent.Write(plain);
  uint8_t key = 0;
  sent.Encrypt(key);
  EXPECT_EQ(sent.unread()[0], 'a');
  EXPECT_EQ(sent.unread()[1], 'b' ^ 'a');
  EXPECT_EQ(sent.unread()[2], uint8_t('c' ^ ('a' + 'b')));

  CBuffer received;
  uint8_t readKey = 0;
  for (int from = 0; from < 10; from += 3) {
    const int count = std::min(3, 10 - from);
    received.Write(ByteView(sent.unread().subspan(from)), count);
    received.Decrypt(count, readKey);
  }
  EXPECT_EQ(received.unread().copy(), plain);
  EXPECT_EQ(readKey, key);
}

TEST(Buffer, StoreKeepsALimitedNumber) {
  auto& store = CBufferMgr::Inst();
  std::vector<CBuffer*> given;
  for (int i = 0; i < 33; ++i) {
    auto buffer = std::make_unique<CBuffer>();
    buffer->Write(true);
    given.push_back(buffer.get());
    store.ReleaseBuffer(std::move(buffer));
  }
  std::vector<BufferPtr> taken;
  for (int i = 31; i >= 0; --i) {
    taken.push_back(store.CreateBuffer());
    EXPECT_EQ(taken.back().get(), given[i]);
    EXPECT_EQ(taken.back()->DataLength(), 0);
  }
  EXPECT_EQ(store.CreateBuffer()->Data().size(), 1024u);
}

TEST(CommandList, GoesOnInOrderWhenTheBudgetAllows) {
  CapturedLog log;
  CommandList list;
  auto& budget = CPerformanceMgr::Inst();
  std::string ran;
  list.AddCommand([&] {
    ran += 'a';
    for (int i = 0; i < 5; ++i) budget.Consume(EPerformanceConsume::HUGE);
  });
  list.AddCommand([&]() -> void { throw std::runtime_error("the second one failed"); });
  list.AddCommand([&] {
    ran += 'c';
    list.ExecuteWithPerformanceCheck();
  });
  list.ExecuteWithPerformanceCheck();
  list.AddCommand([&] { ran += 'd'; });
  list.ExecuteWithPerformanceCheck();
  EXPECT_EQ(ran, "a");
  budget.Update(16);
  list.ExecuteWithPerformanceCheck();
  EXPECT_EQ(ran, "acd");
  log.expect("the second one failed");
}

}  // namespace
}  // namespace kvrn
