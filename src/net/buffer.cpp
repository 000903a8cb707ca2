/*
 * Keeps bytes in one array, where 0 <= m_Head <= m_Tail <= size and the unread bytes lie between
 * the two marks. Writing goes through append, which asks CanWrite for room; reading by TryGet goes
 * through find, which gives a place only when all the bytes asked for are there. Making room can
 * move or reallocate the storage, so pointers and offsets taken before it no longer fit.
 * CBufferMgr passes used buffers back from one thread to another.
 */
#include "net/buffer.h"

#include <fmt/format.h>

#include "core/logger.h"

namespace kvrn {

int CBuffer::checked(int length) {
  if (length < 0) throw std::out_of_range("a negative length: " + std::to_string(length));
  return length;
}

std::string CBuffer::printdata() const {
  std::string text;
  for (uint8_t byte : unread()) text += fmt::format(" {:x}", byte);
  return text;
}

void CBuffer::moveWriteIndex(int len) {
  if (checked(len) > int(m_Buffer.size()) - m_Tail) {
    throw std::out_of_range("more bytes than there is room for");
  }
  m_Tail += len;
}

const uint8_t* CBuffer::find(int start, int length) const {
  // Added in 64 bits, as two large ints would overflow.
  const bool isThere = int64_t{checked(start)} + checked(length) <= DataLength();
  return isThere ? m_Buffer.data() + m_Head + start : nullptr;
}

bool CBuffer::Peek(Bytes& buf, int fromIndex) const {
  const uint8_t* found = find(fromIndex, int(buf.size()));
  if (found) std::copy_n(found, buf.size(), buf.begin());
  return found;
}

bool CBuffer::Skip(int len) {
  if (len == 0 || !Peek(len)) return false;
  m_Head += len;
  return true;
}

bool CBuffer::CopyBytes(Bytes& ret, int offset, int len) const {
  ret.clear();
  if (!find(offset, len)) return false;
  ret.assign(m_Buffer.begin() + offset, m_Buffer.begin() + offset + len);
  return true;
}

bool CBuffer::CopyBytesNoAlloc(Bytes& buffer, int offset, int len) const {
  if (!find(offset, len)) return false;
  if (buffer.size() < size_t(len)) {
    D::LogException(std::out_of_range("the array is too short for the bytes"));
    return false;
  }
  std::copy_n(m_Buffer.begin() + offset, len, buffer.begin());
  return true;
}

int CBuffer::append(ByteView bytes) {
  if (bytes.size() > size_t(m_MaxBufferLen) || !CanWrite(int(bytes.size()))) return 0;
  std::copy(bytes.begin(), bytes.end(), writePlace());
  m_Tail += int(bytes.size());
  return int(bytes.size());
}

int CBuffer::Write(ByteView buf, int len) {
  if (size_t(checked(len)) > buf.size()) throw std::out_of_range("more bytes than there are");
  return append({buf.data(), size_t(len)});
}

template <class Length>
int CBuffer::appendBlock(ByteView bytes, const char* operation, int counted) {
  if (bytes.size() > std::numeric_limits<Length>::max()) {
    throw std::length_error(
        fmt::format("{}:data length is over max length:{}", operation, bytes.size()));
  }
  // Room for the length and the bytes is asked for together, so that no length is left without its
  // block. "abc" with a one-byte length takes 4 bytes; Write answers 3 + 1 = 4, WriteuBytes 3 + 0
  // = 3.
  if (!CanWrite(int(sizeof(Length) + bytes.size()))) return 0;
  Write(static_cast<Length>(bytes.size()));
  return append(bytes) + counted;
}
// The template is defined here and not in the header, so each length type used there needs its
// line.
template int CBuffer::appendBlock<uint8_t>(ByteView, const char*, int);
template int CBuffer::appendBlock<uint16_t>(ByteView, const char*, int);

template <class Length, class Block>
bool CBuffer::getBlock(Block& ret, int& start) const {
  ret = Block();
  // Works on a copy, so that `start` stays put when the block is incomplete. For 3, 'a', 'b', 'c'
  // at 0, `next` becomes 1 and `start` 4.
  int next = start;
  Length length;
  if (!TryGet(length, next)) return false;
  const uint8_t* found = find(next, length);
  if (!found) return false;
  ret.assign(found, found + length);
  start = next + length;
  return true;
}
template bool CBuffer::getBlock<uint8_t>(std::string&, int&) const;
template bool CBuffer::getBlock<uint16_t>(std::string&, int&) const;
template bool CBuffer::getBlock<int32_t>(std::string&, int&) const;
template bool CBuffer::getBlock<uint8_t>(Bytes&, int&) const;
template bool CBuffer::getBlock<uint16_t>(Bytes&, int&) const;
template bool CBuffer::getBlock<int32_t>(Bytes&, int&) const;

// `size` is what is added, not the new total; 0 only closes the gap at the front. The limit is
// tested before anything moves.
bool CBuffer::Resize(int size) {
  if (int64_t(m_Buffer.size()) + checked(size) > m_MaxBufferLen) return false;
  const int length = DataLength();
  if (m_Head > 0) std::memmove(m_Buffer.data(), m_Buffer.data() + m_Head, length);
  m_Head = 0;
  m_Tail = length;
  m_Buffer.resize(m_Buffer.size() + size);
  return true;
}

bool CBuffer::CanWrite(int len) {
  int free = int(m_Buffer.size()) - m_Tail;
  if (free >= checked(len)) return true;
  // Moving is tried before growing. With 1024 bytes, head 100 and tail 1000, a request for 200
  // finds 24 free; moving makes that 124, and 76 are added.
  if (m_Head > 0) Resize(0);
  free = int(m_Buffer.size()) - m_Tail;
  return free >= len || Resize(len - free);
}

bool CBuffer::optimizeAndResize(int target) {
  if (checked(target) < writeableBytes()) return true;
  if (m_Head > 0) Resize(0);
  if (target < writeableBytes()) return true;
  // Near the limit the growth is cut to what is left, so true does not promise room for the whole
  // target.
  const int64_t wanted = int64_t{2} * target, possible = m_MaxBufferLen - int(m_Buffer.size());
  return possible > 0 && Resize(int(std::min(wanted, possible)));
}

void CBuffer::Encrypt(uint8_t& cipher) {
  for (int i = m_Head; i < m_Tail; ++i) {
    const uint8_t plain = m_Buffer[i];
    m_Buffer[i] = plain ^ cipher;
    // The key moves on by the plain byte: with key 5, a 3 becomes 3 ^ 5 = 6 and the key 8.
    cipher += plain;
  }
}

void CBuffer::Decrypt(int size, uint8_t& cipher) {
  if (!Peek(size)) throw std::out_of_range("more bytes than there are");
  // The right side is done first and yields the plain byte: 6 ^ 5 = 3, then the key becomes 5 + 3
  // = 8, as in Encrypt.
  for (int i = m_Tail - size; i < m_Tail; ++i) cipher += m_Buffer[i] ^= cipher;
}

CBufferMgr& CBufferMgr::Inst() {
  static CBufferMgr& manager = *new CBufferMgr;
  return manager;
}

BufferPtr CBufferMgr::CreateBuffer() {
  // m_Cache belongs to one thread and needs no lock; the lock is taken just to swap in the
  // returned buffers.
  if (m_Cache.empty()) {
    std::lock_guard lock(m_Lock);
    m_Cache.swap(m_ReleaseList);
  }
  if (m_Cache.empty()) return std::make_unique<CBuffer>();
  BufferPtr buffer = std::move(m_Cache.back());
  m_Cache.pop_back();
  return buffer;
}

void CBufferMgr::ReleaseBuffer(BufferPtr buffer) {
  buffer->CleanUp();
  std::lock_guard lock(m_Lock);
  // With 32 waiting, a further buffer is freed. Those kept retain the storage they have grown to.
  if (m_ReleaseList.size() < kMaxWaiting) m_ReleaseList.push_back(std::move(buffer));
}

}  // namespace kvrn
