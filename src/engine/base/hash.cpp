/*
 * Computes digests through OpenSSL and writes bytes as hexadecimal, Base64, percent escapes or
 * identifiers, reading some of these back. Digests of byte arrays and of files both go through
 * Digest, whose context is the only state that lasts between calls. Add all pieces in order, then
 * finish once. Failures that check sees become std::runtime_error, while a malformed Base64 text
 * throws std::invalid_argument.
 */
#include "engine/base/hash.h"

#include <fmt/format.h>
#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <openssl/rand.h>

#include <charconv>
#include <stdexcept>

#include "engine/base/files.h"
#include "engine/base/text.h"

namespace engine {

namespace {

const EVP_MD* algorithm(DigestKind kind) {
  switch (kind) {
    case DigestKind::Md5:
      return EVP_md5();
    case DigestKind::Sha1:
      return EVP_sha1();
    case DigestKind::Sha256:
      break;
  }
  return EVP_sha256();
}

// OpenSSL returns 1 for success; 0 and negative values are failures.
void check(int succeeded) {
  if (succeeded != 1) throw std::runtime_error("the cryptography library failed");
}

template <class Keep>
std::string percentEscape(std::string_view text, std::string (*hex)(ByteView), Keep keep) {
  std::string escaped;
  // Works on bytes, not characters: "é" in UTF-8 becomes two escapes, "%C3%A9" with hexUpper.
  for (char c : text) escaped += keep(c) ? std::string(1, c) : '%' + hex(std::string_view(&c, 1));
  return escaped;
}

}  // namespace

Digest::Digest(DigestKind kind) : context_(EVP_MD_CTX_new(), EVP_MD_CTX_free) {
  check(EVP_DigestInit_ex(context_.get(), algorithm(kind), nullptr));
}

Digest& Digest::add(ByteView bytes) {
  check(EVP_DigestUpdate(context_.get(), bytes.data(), bytes.size()));
  return *this;
}

Bytes Digest::finish() {
  // The library writes the whole digest without asking for the room, so the size must be right
  // beforehand.
  Bytes result(EVP_MD_CTX_get_size(context_.get()));
  check(EVP_DigestFinal_ex(context_.get(), result.data(), nullptr));
  return result;
}

Bytes digest(DigestKind kind, ByteView bytes) { return Digest(kind).add(bytes).finish(); }

Bytes fileDigest(DigestKind kind, const std::string& path) {
  File file(path, FileMode::Read);
  Digest digest(kind);
  // Keeps memory at 64 KiB however long the file is; a read of 0 bytes ends the loop.
  Bytes buffer(1 << 16);
  while (size_t size = file.read(buffer.data(), buffer.size())) digest.add({buffer.data(), size});
  return digest.finish();
}

Bytes hmac(DigestKind kind, ByteView key, ByteView bytes) {
  Bytes result(EVP_MD_get_size(algorithm(kind)));
  if (!HMAC(algorithm(kind), key.data(), static_cast<int>(key.size()), bytes.data(), bytes.size(),
            result.data(), nullptr)) {
    check(0);
  }
  return result;
}

std::string hex(ByteView bytes) { return fmt::format("{:02x}", fmt::join(bytes, "")); }
std::string hexUpper(ByteView bytes) { return fmt::format("{:02X}", fmt::join(bytes, "")); }
std::string md5Text(ByteView bytes) { return hex(digest(DigestKind::Md5, bytes)); }

std::string base64(ByteView bytes) {
  // Four characters for every three bytes begun: 4 bytes give (4 + 2) / 3 * 4 = 8. The library
  // also writes a final zero, which falls on the string's own terminator.
  std::string text((bytes.size() + 2) / 3 * 4, '\0');
  EVP_EncodeBlock(reinterpret_cast<uint8_t*>(text.data()), bytes.data(),
                  static_cast<int>(bytes.size()));
  return text;
}

Bytes fromBase64(std::string_view text) {
  std::string digits;
  digits.reserve(text.size());
  for (char c : text) {
    if (std::string_view(" \t\r\n").find(c) == std::string_view::npos) digits += c;
  }
  // "QQ==" has padding 2: it decodes to 3 bytes, of which the last 2 are only filling and are cut
  // off below.
  size_t padding = digits.size() - (digits.find_last_not_of('=') + 1);
  Bytes bytes(digits.size() / 4 * 3);
  // The library takes "=" for a digit anywhere, and leaves out "-" at the end.
  bool valid = digits.size() % 4 == 0 && padding <= 2 &&
               digits.find('=') >= digits.size() - padding &&
               EVP_DecodeBlock(bytes.data(), reinterpret_cast<const uint8_t*>(digits.data()),
                               static_cast<int>(digits.size())) == std::ssize(bytes);
  if (!valid) throw std::invalid_argument("not a Base64 text");
  bytes.resize(bytes.size() - padding);
  return bytes;
}

std::string singleBytes(std::string_view text, int end) {
  std::string bytes;
  for (char16_t unit : utf16(text)) bytes += unit < end ? static_cast<char>(unit) : '?';
  return bytes;
}

std::string urlEscape(std::string_view text) {
  return percentEscape(text, hexUpper, [](char c) {
    return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') ||
           std::string_view("-_.~").find(c) != std::string_view::npos;
  });
}

std::string urlPathEscape(std::string_view text) {
  // "%" itself is kept, so escapes already there aren't escaped twice: "a b%20c" becomes
  // "a%20b%20c".
  return percentEscape(text, hex, [](char c) { return c >= '!' && c <= '~'; });
}

std::string urlUnescape(std::string_view text) {
  std::string plain;
  for (size_t i = 0; i < text.size(); ++i) {
    uint8_t byte = text[i];
    const char* digits = text.data() + i + 1;
    // Both digits must be there and be hexadecimal: "%41%4" gives "A%4". A "+" stays a plus.
    if (byte == '%' && i + 2 < text.size() &&
        std::from_chars(digits, digits + 2, byte, 16).ptr == digits + 2) {
      i += 2;
    } else {
      // from_chars may have stored a first digit before stopping, as the 4 of "%4G", so the "%" is
      // fetched again.
      byte = text[i];
    }
    plain += static_cast<char>(byte);
  }
  return plain;
}

std::string newGuid() {
  uint8_t bytes[16];
  check(RAND_bytes(bytes, sizeof bytes));
  bytes[6] = 0x40 | (bytes[6] & 0x0F);  // version 4: random
  // The top two bits become 10, the variant, so this byte's first digit is 8, 9, a or b.
  bytes[8] = 0x80 | (bytes[8] & 0x3F);
  std::string text = hex({bytes, sizeof bytes});
  // Positions count the hyphens already inserted, so the order must stay ascending; 32 digits
  // become 36 characters.
  for (size_t hyphen : {8, 13, 18, 23}) text.insert(hyphen, "-");
  return text;
}

}  // namespace engine
