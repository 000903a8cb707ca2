// Bytes, and a view of them that every text, list or array of bytes converts to.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

using Bytes = std::vector<uint8_t>;

class ByteView : public std::span<const uint8_t> {
 public:
  ByteView() = default;
  ByteView(const void* data, size_t size) : span(static_cast<const uint8_t*>(data), size) {}
  ByteView(std::span<const uint8_t> bytes) : span(bytes) {}
  ByteView(const Bytes& bytes) : span(bytes) {}
  ByteView(std::string_view text) : ByteView(text.data(), text.size()) {}
  ByteView(const std::string& text) : ByteView(text.data(), text.size()) {}
  ByteView(const char* text) : ByteView(std::string_view(text)) {}

  // The same bytes taken as text.
  std::string_view text() const { return {reinterpret_cast<const char*>(data()), size()}; }
  Bytes copy() const { return {begin(), end()}; }
};

}  // namespace engine
