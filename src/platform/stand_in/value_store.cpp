#include "platform/stand_in/value_store.h"

#include <openssl/evp.h>
#include <openssl/rand.h>

#include "engine/base/files.h"
#include "engine/base/hash.h"
#include "engine/base/log.h"

using namespace engine;

namespace kvrn {
namespace {

constexpr size_t keySize = 32, nonceSize = 12, tagSize = 16;

Bytes randomBytes(size_t count) {
  Bytes bytes(count);
  if (RAND_bytes(bytes.data(), static_cast<int>(count)) != 1) {
    throw std::runtime_error("the system gives no random bytes");
  }
  return bytes;
}

struct Cipher {
  std::unique_ptr<EVP_CIPHER_CTX, void (*)(EVP_CIPHER_CTX*)> context{EVP_CIPHER_CTX_new(),
                                                                     EVP_CIPHER_CTX_free};
  // AES-256 in a mode that also notices every change.
  Cipher(bool encrypts, const Bytes& key, const uint8_t* nonce) {
    EVP_CipherInit_ex(context.get(), EVP_aes_256_gcm(), nullptr, key.data(), nonce, encrypts);
  }
  Bytes run(ByteView from) {
    Bytes to(from.size());
    int count = 0;
    EVP_CipherUpdate(context.get(), to.data(), &count, from.data(), static_cast<int>(from.size()));
    return to;
  }
  bool finish() {
    uint8_t rest[tagSize];
    int count = 0;
    return EVP_CipherFinal_ex(context.get(), rest, &count) == 1;
  }
};

// Nonce, tag, encrypted text.
std::string encrypt(const Bytes& key, const std::string& text) {
  Bytes sealed = randomBytes(nonceSize);
  Cipher cipher(true, key, sealed.data());
  Bytes body = cipher.run(text);
  cipher.finish();
  sealed.resize(nonceSize + tagSize);
  EVP_CIPHER_CTX_ctrl(cipher.context.get(), EVP_CTRL_GCM_GET_TAG, tagSize,
                      sealed.data() + nonceSize);
  sealed.insert(sealed.end(), body.begin(), body.end());
  return base64(sealed);
}

std::string decrypt(const Bytes& key, const std::string& text) {
  Bytes sealed = fromBase64(text);
  if (sealed.size() < nonceSize + tagSize) throw std::runtime_error("a stored secret is damaged");
  Cipher cipher(false, key, sealed.data());
  Bytes body = cipher.run(ByteView(sealed).subspan(nonceSize + tagSize));
  EVP_CIPHER_CTX_ctrl(cipher.context.get(), EVP_CTRL_GCM_SET_TAG, tagSize,
                      sealed.data() + nonceSize);
  if (!cipher.finish()) throw std::runtime_error("a stored secret is damaged");
  return std::string(ByteView(body).text());
}

}  // namespace

ValueStore::ValueStore(std::string folder)
    : folder_(std::move(folder)), values_(folder_.empty() ? "" : folder_ + "/values.json", 0600) {}

std::string ValueStore::load(const std::string& name) {
  std::lock_guard lock(mutex_);
  return values_.getText(name);
}

void ValueStore::save(const std::string& name, const std::string& value) {
  std::lock_guard lock(mutex_);
  values_.set(name, value);
  if (!folder_.empty()) makeFolder(folder_);
  values_.save();
}

std::string ValueStore::loadSecret(const std::string& name) {
  std::string sealed = load(name);
  return sealed.empty() ? "" : decrypt(key(), sealed);
}

void ValueStore::saveSecret(const std::string& name, const std::string& value) {
  save(name, value.empty() ? "" : encrypt(key(), value));
}

const Bytes& ValueStore::key() {
  std::lock_guard lock(mutex_);
  if (!key_.empty()) return key_;
  std::string path = folder_ + "/values.key";
  if (!folder_.empty() && fileExists(path)) {
    Bytes stored = readBytes(path);
    if (stored.size() == keySize) return key_ = std::move(stored);
    log::error("the key of the secrets is damaged");
    moveFile(path, path + ".damaged");
  }
  Bytes fresh = randomBytes(keySize);
  if (!folder_.empty()) {
    makeFolder(folder_);
    replaceFile(path, fresh, 0600);
  }
  return key_ = std::move(fresh);
}

}  // namespace kvrn
