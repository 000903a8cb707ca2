/*
 * Compares digests, keyed digests, Base64 and URL escapes with fixed expected texts, and random
 * guids with the form they must have. The three ways to a digest, from bytes, in pieces and from a
 * file, have to agree.
 */
#include "engine/base/hash.h"

#include <gtest/gtest.h>

#include <fstream>
#include <set>

#include "engine/base/pattern.h"
#include "support/test_data.h"

using namespace engine;

TEST(Hash, DigestsOfBytesPiecesAndFiles) {
  struct {
    DigestKind kind;
    std::string_view expected;
  } rows[] = {
      {DigestKind::Md5, "900150983cd24fb0d6963f7d28e17f72"},
      {DigestKind::Sha1, "a9993e364706816aba3e25717850c26c9cd0d89d"},
      {DigestKind::Sha256, "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad"},
  };
  std::string path = temporaryFolder() + "/abc";
  // The stream is a temporary, so it is flushed and closed at the end of this statement, before
  // the file is read.
  std::ofstream(path) << "abc";
  for (auto& row : rows) {
    EXPECT_EQ(hex(digest(row.kind, "abc")), row.expected);
    EXPECT_EQ(hex(Digest(row.kind).add("a").add("").add("bc").finish()), row.expected);
    EXPECT_EQ(hex(fileDigest(row.kind, path)), row.expected);
  }
  EXPECT_EQ(hexUpper(digest(DigestKind::Md5, "")), "D41D8CD98F00B204E9800998ECF8427E");
  EXPECT_THROW(fileDigest(DigestKind::Md5, path + "/no"), std::runtime_error);
  // A folder has to fail like a missing file, not give the digest of nothing.
  EXPECT_THROW(fileDigest(DigestKind::Md5, temporaryFolder()), std::runtime_error);
}

TEST(Hash, KeyedDigests) {
  std::string_view text = "The quick brown fox jumps over the lazy dog";
  EXPECT_EQ(hex(hmac(DigestKind::Sha1, "key", text)), "de7c9b85b8b78aa6bc8a7a36f70a90701c9db4d9");
  EXPECT_EQ(hex(hmac(DigestKind::Sha256, "key", text)),
            "f7bc83f430538424b13298e6aa6fb143ef4d59a14946175997479dbc2d1a3cd8");
  EXPECT_EQ(hex(hmac(DigestKind::Sha256, "", "")),
            "b613679a0814d9ec772f95d778c35fc5ff1697c493715653c6c712144292c5ad");
}

TEST(Hash, Base64IsStrict) {
  struct {
    // The last row reaches the two special characters: its bits split into 62, 63, 63, 62.
    std::string_view plain, text;
  } rows[] = {{"", ""}, {"f", "Zg=="}, {"fo", "Zm8="}, {"foo", "Zm9v"}, {"\xFB\xFF\xFE", "+//+"}};
  for (auto& row : rows) {
    EXPECT_EQ(base64(row.plain), row.text);
    EXPECT_EQ(ByteView(fromBase64(row.text)).text(), row.plain);
  }
  EXPECT_EQ(ByteView(fromBase64(" Zm\r\n9v ")).text(), "foo");
  // Blanks and line breaks are skipped, but padding must be complete and at the end. The URL
  // variant with - and _ is refused, and so is a no-break space.
  for (auto text : {"Zg", "Zg=", "Z===", "====", "Zg==Zg==", "Z=g=", "Zm9*", "-_-_", "Zm9v----",
                    "Zm9v\xC2\xA0"}) {
    EXPECT_THROW(fromBase64(text), std::invalid_argument) << text;
  }
}

TEST(Hash, UrlEscapes) {
  // The two differ in more than the slash: one writes hex digits in capitals, the other in small
  // letters and leaves ? and = alone.
  EXPECT_EQ(urlEscape("a b&c=é/~"), "a%20b%26c%3D%C3%A9%2F~");
  EXPECT_EQ(urlPathEscape("a b/é?x=1"), "a%20b/%c3%a9?x=1");
  EXPECT_EQ(urlUnescape("a%20b%26%C3%a9+%2"), "a b&é+%2");
  // A percent sign without two hex digits after it is kept, so nothing here fails: only %41 turns
  // into A.
  EXPECT_EQ(urlUnescape("100%%zz%41%"), "100%%zzA%");
}

TEST(Hash, GuidsAreRandomOnesOfVersion4) {
  // The 4 is the version; the digit from 8 to b marks the variant.
  Pattern form("^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$");
  std::set<std::string> seen;
  for (int i = 0; i < 100; ++i) {
    std::string guid = newGuid();
    EXPECT_TRUE(form.matches(guid)) << guid;
    EXPECT_TRUE(seen.insert(guid).second);
  }
}
