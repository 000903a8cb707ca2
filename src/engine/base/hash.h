// Digests, and the texts that bytes travel in.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "engine/base/bytes.h"

struct evp_md_ctx_st;

namespace engine {

enum class DigestKind { Md5, Sha1, Sha256 };

// A digest fed piece by piece.
class Digest {
 public:
  explicit Digest(DigestKind kind);
  Digest& add(ByteView bytes);
  // Ends the digest: nothing can be added afterwards.
  Bytes finish();

 private:
  std::unique_ptr<evp_md_ctx_st, void (*)(evp_md_ctx_st*)> context_;
};

Bytes digest(DigestKind kind, ByteView bytes);
// The digest of a file, read piece by piece. Throws FileError when it can't be read.
Bytes fileDigest(DigestKind kind, const std::string& path);
Bytes hmac(DigestKind kind, ByteView key, ByteView bytes);

std::string hex(ByteView bytes);
std::string hexUpper(ByteView bytes);
// The MD5 in lower-case digits.
std::string md5Text(ByteView bytes);

// Base64 with padding. Decoding takes white space and nothing else beside it, and throws
// std::invalid_argument on a malformed text.
std::string base64(ByteView bytes);
Bytes fromBase64(std::string_view text);

// One byte for each 16-bit unit, "?" for units from `end` on: ASCII ends at 0x80, ISO-8859-1 at
// 0x100.
std::string singleBytes(std::string_view text, int end);

// Everything but letters, digits and "-_.~" as "%" and two digits: for one value in an address or
// in a form.
std::string urlEscape(std::string_view text);
// Everything but the visible ASCII characters as "%" and two digits in lower case: makes a whole
// address safe to send without changing its parts.
std::string urlPathEscape(std::string_view text);
// A "%" without two digits stays as it is.
std::string urlUnescape(std::string_view text);

// A new random identifier: "0f8fad5b-d9cb-469f-a165-70867728950e".
std::string newGuid();

}  // namespace engine
