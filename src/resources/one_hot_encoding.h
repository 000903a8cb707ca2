// A set of small numbers as a row of bits, and its text form.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace kvrn {

class OneHotEncoding {
 public:
  OneHotEncoding() = default;
  // Rounded up to whole bytes; all bits are clear.
  explicit OneHotEncoding(int32_t count);
  // What ToString has written. Another text is logged and gives no bits.
  explicit OneHotEncoding(const std::string& text);

  int32_t Length() const { return static_cast<int32_t>(m_BitArray.size()); }
  // Exactly so many; new ones are clear. Throws for an impossible length.
  void resize(int32_t length);

  // Indices outside are ignored.
  void Add(int32_t index) { set(index, true); }
  void Remove(int32_t index) { set(index, false); }
  bool Get(int32_t index) const { return has(index) && m_BitArray[index]; }
  bool has(int32_t index) const { return index >= 0 && index < Length(); }

  // Takes over the other's bits when it has the same length.
  void Or(const OneHotEncoding& other);
  bool IsEmpty() const;  // no bit is set
  void Clear();
  // Base64; the lowest bit of the first byte comes first.
  std::string ToString() const;

 private:
  void set(int32_t index, bool value) {
    if (has(index)) m_BitArray[index] = value;
  }

  std::vector<bool> m_BitArray;
};

}  // namespace kvrn
