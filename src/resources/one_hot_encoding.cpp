/*
 * Keeps a set of small numbers as bits and turns it into Base64 and back, eight bits to a byte.
 * The text holds no length, so a row read back is as long as its whole bytes.
 */
#include "resources/one_hot_encoding.h"

#include "core/logger.h"
#include "engine/base/hash.h"

namespace kvrn {

// A count of 10 gives (10 + 7) / 8 * 8 = 16 bits; a negative one gives none.
OneHotEncoding::OneHotEncoding(int32_t count) : m_BitArray((std::max(count, 0) + 7) / 8 * 8) {}

OneHotEncoding::OneHotEncoding(const std::string& text) {
  try {
    const Bytes bytes = fromBase64(text);
    m_BitArray.resize(bytes.size() * 8);
    for (size_t i = 0; i < m_BitArray.size(); ++i) m_BitArray[i] = bytes[i / 8] >> i % 8 & 1;
  } catch (const std::invalid_argument&) {
    D::LogErrorFormat("base65 decode error:{0}", text);
  }
}

void OneHotEncoding::resize(int32_t length) {
  if (length < 0) throw std::invalid_argument("a row of bits can't have a negative length");
  m_BitArray.resize(length);
}

void OneHotEncoding::Or(const OneHotEncoding& other) {
  if (other.Length() != Length()) return;
  for (int32_t i = 0; i < Length(); ++i) {
    if (other.m_BitArray[i]) m_BitArray[i] = true;
  }
}

bool OneHotEncoding::IsEmpty() const {
  return std::find(m_BitArray.begin(), m_BitArray.end(), true) == m_BitArray.end();
}

void OneHotEncoding::Clear() { m_BitArray.assign(m_BitArray.size(), false); }

std::string OneHotEncoding::ToString() const {
  Bytes bytes((m_BitArray.size() + 7) / 8);
  // With 10 bits of which 0 and 9 are set, the bytes become 1 and 2.
  for (size_t i = 0; i < m_BitArray.size(); ++i) bytes[i / 8] |= m_BitArray[i] << i % 8;
  return base64(bytes);
}

}  // namespace kvrn
