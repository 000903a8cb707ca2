// Bytes that are added at the end and used up at the front, and a store of them for calls to the
// servers.
#pragma once

#include <cstring>
#include <memory>
#include <mutex>

#include "engine/base/bytes.h"

namespace kvrn {

using namespace engine;

// Grows up to its limit. Numbers are little-endian, texts UTF-8. Places and lengths come from
// outside: a negative one throws std::out_of_range. For one thread at a time.
class CBuffer {
 public:
  static constexpr int DEFAULT_BUFFER_SIZE = 1024, MAX_BUFFER_SIZE = 512 * 1024;

  explicit CBuffer(int BufferLen = DEFAULT_BUFFER_SIZE, int MaxBufferLen = MAX_BUFFER_SIZE)
      : m_Buffer(BufferLen), m_MaxBufferLen(MaxBufferLen) {}
  // Of a fixed size. `moveWriteIndex` says how much of it is filled.
  explicit CBuffer(Bytes data) : m_Buffer(std::move(data)), m_MaxBufferLen(m_Buffer.size()) {}

  const Bytes& Data() const { return m_Buffer; }
  int Offset() const { return m_Head; }  // of the first unread byte
  int DataLength() const { return m_Tail - m_Head; }
  ByteView unread() const { return {m_Buffer.data() + m_Head, size_t(DataLength())}; }
  std::string printdata() const;  // the unread bytes, for logs

  // Others may put bytes straight at the end, and then say how many.
  int writeIndex() const { return m_Tail; }
  uint8_t* writePlace() { return m_Buffer.data() + m_Tail; }
  int writeableBytes() const { return int(m_Buffer.size()) - m_Tail - 1; }
  void moveWriteIndex(int len);

  bool Peek(int len) const { return DataLength() >= checked(len); }
  // Fills `buf`, counted from the first unread byte.
  bool Peek(Bytes& buf, int fromIndex) const;
  bool Skip(int len);
  void CleanUp() { m_Head = m_Tail = 0; }
  // Here `offset` counts from the start of the storage.
  bool CopyBytes(Bytes& ret, int offset, int len) const;
  bool CopyBytesNoAlloc(Bytes& buffer, int offset, int len) const;

  // --- Adding ---
  // Answers the number of bytes, 0 when there is no room.

  template <class T>
  requires std::is_arithmetic_v<T>
  int Write(T data) { return append({&data, sizeof data}); }
  int Write(const Bytes& buf) { return append(buf); }
  int Write(ByteView buf, int len);  // the first ones

  // With the length in front, in 1 or 2 bytes. What is too long for it throws std::length_error.
  int Write(std::string_view data) { return appendBlock<uint8_t>(data, "Write", 1); }
  int WriteWString(std::string_view data) { return appendBlock<uint16_t>(data, "WriteWString", 2); }
  // These don't count the length's own bytes.
  int WriteuBytes(const Bytes& buf) { return appendBlock<uint8_t>(buf, "WriteuBytes", 0); }
  int WriteUBytes(const Bytes& buf) { return appendBlock<uint16_t>(buf, "WriteUBytes", 0); }

  // --- Reading ---
  // At `start`, counted from the first unread byte, which moves on. Nothing is used up. When bytes
  // are missing the value is neutral and the answer false.

  template <class T>
  requires std::is_arithmetic_v<T>
  bool TryGet(T& ret, int& start) const {
    uint8_t bytes[sizeof(T)] = {};
    const uint8_t* found = find(start, sizeof(T));
    if (found) std::memcpy(bytes, found, sizeof(T)), start += sizeof(T);
    if constexpr (std::is_same_v<T, bool>)
      ret = bytes[0] != 0;
    else
      std::memcpy(&ret, bytes, sizeof(T));
    return found;
  }
  // With a length of 1, 2 or 4 bytes in front.
  bool TryGet(std::string& ret, int& start) const { return getBlock<uint8_t>(ret, start); }
  bool TryGetWString(std::string& ret, int& start) const { return getBlock<uint16_t>(ret, start); }
  bool TryGetAString(std::string& ret, int& start) const { return getBlock<int32_t>(ret, start); }
  bool TryGetBytes(Bytes& ret, int& start) const { return getBlock<uint8_t>(ret, start); }
  bool TryGetUBytes(Bytes& ret, int& start) const { return getBlock<uint16_t>(ret, start); }
  bool TryGetABytes(Bytes& ret, int& start) const { return getBlock<int32_t>(ret, start); }

  // --- Room ---

  // Moves the unread bytes to the front and adds that much room; false beyond the limit.
  bool Resize(int size);
  // Sees to it that so many bytes can be added.
  bool CanWrite(int len);
  // For a stream with so many bytes waiting: more than it needs now, as far as the limit allows.
  bool optimizeAndResize(int target);

  // --- Scrambling ---
  // The key goes on from call to call. Servers expect it; it protects nothing.

  void Encrypt(uint8_t& cipher);            // all that is unread
  void Decrypt(int size, uint8_t& cipher);  // the last ones

 private:
  static int checked(int length);
  const uint8_t* find(int start, int length) const;  // none when some are missing
  int append(ByteView bytes);
  template <class Length>
  int appendBlock(ByteView bytes, const char* operation, int counted);
  template <class Length, class Block>
  bool getBlock(Block& ret, int& start) const;

  Bytes m_Buffer;
  int m_MaxBufferLen;
  int m_Head = 0, m_Tail = 0;
};

using BufferPtr = std::unique_ptr<CBuffer>;

// The main thread takes buffers, the network's thread brings them back.
class CBufferMgr {
 public:
  static CBufferMgr& Inst();

  BufferPtr CreateBuffer();
  void ReleaseBuffer(BufferPtr buffer);

 private:
  static constexpr size_t kMaxWaiting = 32;

  std::vector<BufferPtr> m_Cache;  // of the main thread
  std::mutex m_Lock;
  std::vector<BufferPtr> m_ReleaseList;
};

}  // namespace kvrn
