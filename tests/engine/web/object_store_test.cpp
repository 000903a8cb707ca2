/*
 * Uploads objects to a server inside the test and checks the headers, the signature and the way
 * that failures are told. The helper put() turns the callback into a plain return value by
 * blocking on a promise, which works because the callback comes on another thread than the main
 * one.
 */
#include "engine/web/object_store.h"

#include <gtest/gtest.h>

#include <future>
#include <sstream>

#include "engine/base/hash.h"
#include "engine/base/main_thread.h"
#include "support/scripted_server.h"
#include "support/test_clock.h"

namespace engine {
namespace {

// Tells when it goes.
struct Content : std::istringstream {
  // The flag belongs to the caller and must outlive the stream, which sets it when destroyed.
  Content(const std::string& text, bool& closed) : std::istringstream(text), closed(closed) {}
  ~Content() override { closed = true; }
  bool& closed;
};

std::string put(const ObjectStore& store, const std::string& key, const std::string& text,
                ObjectAccess access = ObjectAccess::BucketDefault) {
  std::promise<std::string> result;
  bool closed = false;
  store.put("voices", key, std::make_unique<Content>(text, closed), access,
            [&](int64_t status, const std::string& error) {
              // The store has to let go of the content before it reports, so a caller may then
              // reuse or delete the source.
              EXPECT_TRUE(closed);
              EXPECT_FALSE(onMainThread());
              result.set_value(error.empty() ? std::to_string(status) : "error");
            });
  return result.get_future().get();
}

TEST(ObjectStore, PutsSignedObjects) {
  TestClock clock;
  ScriptedServer server;
  server.answer("PUT", "/voices/2024/a%20b.amr", "");
  server.answer("PUT", "/voices/denied", ScriptedServer::Answer{403, "no", {}});
  ObjectStore store({server.address(), "id", "secret"});
  EXPECT_EQ(put(store, "2024/a b.amr", std::string(100'000, 'v'), ObjectAccess::Private), "200");
  EXPECT_EQ(put(store, "denied", "x"), "403");

  auto requests = server.take();
  EXPECT_EQ(requests[0].body, std::string(100'000, 'v'));
  EXPECT_EQ(requests[0].headers["date"], "Fri, 01 Mar 2024 12:00:00 GMT");
  // The signed path has the plain space, while the request itself asks for a%20b.amr.
  std::string signedText =
      "PUT\n\napplication/octet-stream\nFri, 01 Mar 2024 12:00:00 GMT\n"
      "x-oss-object-acl:private\n/voices/2024/a b.amr";
  EXPECT_EQ(requests[0].headers["authorization"],
            "OSS id:" + base64(hmac(DigestKind::Sha1, "secret", signedText)));
  // With BucketDefault the access header is left out altogether.
  EXPECT_EQ(requests[1].headers.count("x-oss-object-acl"), 0u);

  // A signer set by the user takes the place of the built-in signature, and its headers are sent
  // as they are.
  store.sign = [](auto& account, auto& upload) {
    return NamedTexts{{"Authorization", account.keyId + " " + upload.key}};
  };
  put(store, "denied", "x");
  EXPECT_EQ(server.take()[0].headers["authorization"], "id denied");
}

TEST(ObjectStore, Failures) {
  // The temporary server ends with this declaration, so nobody listens at its address any more.
  ObjectStore nowhere({"", "id", "secret"}), closed({ScriptedServer().address(), "id", "secret"});
  // A store without an address throws from the call itself; a refused connection is told through
  // the callback.
  EXPECT_THROW(put(nowhere, "a", "x"), std::runtime_error);
  EXPECT_EQ(put(closed, "a", "x"), "error");
}

}  // namespace
}  // namespace engine
