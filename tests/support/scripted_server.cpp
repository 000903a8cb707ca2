/*
 * Plays a server on a loopback port, with one thread that accepts and one more per connection. A
 * connection thread wraps its socket in a Peer, through TLS if the server is secure, and hands it
 * to `serve_`. For HTTP that is serveHttp, which reads a request, records it, picks the scripted
 * answer and writes it. The test's thread and the connection threads share the answers, the
 * requests and the count of releases under `mutex_`, and `changed_` wakes whoever waits for a
 * release or for the end.
 */
#include "support/scripted_server.h"

#include <arpa/inet.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>
#include <signal.h>
#include <sys/socket.h>
#include <unistd.h>

#include "engine/base/files.h"
#include "engine/base/text.h"
#include "engine/web/host_names.h"
#include "support/test_data.h"

namespace {

// No test reaches beyond this machine.
const bool staysHere = [] {
  engine::stayOnThisMachine();
  // Clients that heed this variable then dial directly, even where the environment names a proxy.
  setenv("no_proxy", "*", 1);
  return true;
}();

// A new key with a certificate for 127.0.0.1 and "localhost" that it has signed itself.
struct Identity {
  EVP_PKEY* key = EVP_EC_gen("P-256");
  X509* certificate = X509_new();
  std::string file = temporaryFolder() + "/certificate.pem";

  Identity() {
    // Versions count from zero, so 2 means X.509 version 3, the first that may carry extensions.
    X509_set_version(certificate, 2);
    ASN1_INTEGER_set(X509_get_serialNumber(certificate), 1);
    X509_gmtime_adj(X509_getm_notBefore(certificate), -3600);
    X509_gmtime_adj(X509_getm_notAfter(certificate), 3600);
    X509_set_pubkey(certificate, key);
    X509_NAME* name = X509_get_subject_name(certificate);
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC,
                               reinterpret_cast<const unsigned char*>("localhost"), -1, -1, 0);
    X509_set_issuer_name(certificate, name);
    // Clients compare the address they dialled with these names. An IP address needs an entry of
    // its own kind; as a DNS name it wouldn't match.
    X509_EXTENSION* names =
        X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, "IP:127.0.0.1,DNS:localhost");
    X509_add_ext(certificate, names, -1);
    X509_EXTENSION_free(names);
    // The signature covers the fields above, so it has to come after the last of them.
    X509_sign(certificate, key, EVP_sha256());
    BIO* out = BIO_new_file(file.c_str(), "w");
    PEM_write_bio_X509(out, certificate);
    BIO_free(out);
  }
};

// Made at the first use and left alive until the process ends. The certificate in the file and the
// one that the servers show are therefore the same.
const Identity& identity() {
  static const Identity& identity = *new Identity;
  return identity;
}

SSL_CTX* secureContext() {
  static SSL_CTX* context = [] {
    SSL_CTX* made = SSL_CTX_new(TLS_server_method());
    SSL_CTX_use_certificate(made, identity().certificate);
    SSL_CTX_use_PrivateKey(made, identity().key);
    return made;
  }();
  return context;
}

// The value of `name="..."` in a header.
std::string quoted(const std::string& header, const std::string& name) {
  // The leading "; " keeps a search for `name` from ending up inside `filename="..."`.
  size_t start = header.find("; " + name + "=\"");
  if (start == std::string::npos) return "";
  // Skips the name and the four characters around it: "; " before, and the equals sign and quote
  // after.
  start += name.size() + 4;
  return header.substr(start, header.find('"', start) - start);
}

std::map<std::string, std::string> parseHeaders(const std::string& text) {
  std::map<std::string, std::string> headers;
  for (const std::string& line : engine::split(text, "\r\n")) {
    size_t colon = line.find(':');
    if (colon == std::string::npos) continue;
    // Keys are in lower case because the lookups here are. Of a repeated header the last value
    // stays.
    headers[engine::lowerInvariant(line.substr(0, colon))] =
        engine::trim(std::string_view(line).substr(colon + 1));
  }
  return headers;
}

std::vector<ScriptedServer::Part> parseParts(const ScriptedServer::Request& request) {
  std::vector<ScriptedServer::Part> parts;
  auto type = request.headers.find("content-type");
  if (type == request.headers.end() || !type->second.starts_with("multipart/form-data"))
    return parts;
  // The line break before a boundary belongs to it, not to the bytes of the part. The body gets
  // one in front, so that its first boundary is found the same way.
  std::string boundary = "\r\n--" + type->second.substr(type->second.find("boundary=") + 9);
  // What stands between two boundaries; the first and the last piece lie outside.
  std::vector<std::string> pieces = engine::split("\r\n" + request.body, boundary);
  // Two parts give four pieces: an empty one, the two parts, and the "--" that closes the body.
  // Only 1 and 2 are read.
  for (size_t i = 1; i + 1 < pieces.size(); ++i) {
    size_t body = pieces[i].find("\r\n\r\n");
    auto headers = parseHeaders(pieces[i].substr(0, body));
    const std::string& place = headers["content-disposition"];
    parts.push_back({quoted(place, "name"), quoted(place, "filename"), headers["content-type"],
                     pieces[i].substr(body + 4)});
  }
  return parts;
}

}  // namespace

ScriptedServer::ScriptedServer(Kind kind)
    : ScriptedServer([this](Peer& peer) { serveHttp(peer); }, kind) {}

ScriptedServer::ScriptedServer(std::function<void(Peer&)> serve, Kind kind)
    : serve_(std::move(serve)),
      kind_(kind),
      socket_(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
  // Port 0 lets the system choose a free one, which getsockname then writes into `address`.
  sockaddr_in address{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
  socklen_t length = sizeof address;
  auto* any = reinterpret_cast<sockaddr*>(&address);
  if (bind(socket_, any, length) || ::listen(socket_, 64) || getsockname(socket_, any, &length)) {
    throw std::runtime_error("no server");
  }
  port_ = ntohs(address.sin_port);
  threads_.emplace_back([this] { listen(); });
}

ScriptedServer::~ScriptedServer() {
  std::vector<std::thread> threads;
  {
    std::lock_guard lock(mutex_);
    ending_ = true;
    changed_.notify_all();
    // Shutting down wakes threads that are blocked in accept or read, but keeps the descriptors
    // open. Their numbers can't be given to other files while a thread still uses them.
    shutdown(socket_, SHUT_RDWR);
    for (int connection : connections_) shutdown(connection, SHUT_RDWR);
  }
  threads_.front().join();  // after this one no other is added
  // The lock is no longer held here, as a connection thread needs it for its last steps.
  for (size_t i = 1; i < threads_.size(); ++i) threads_[i].join();
  close(socket_);
}

void ScriptedServer::listen() {
  while (true) {
    int connection = accept4(socket_, nullptr, nullptr, SOCK_CLOEXEC);
    std::lock_guard lock(mutex_);
    // Checked under the lock: a connection accepted just as the server ends would miss the
    // shutdown of `connections_`, and its thread might then be joined in vain.
    if (connection < 0 || ending_) {
      if (connection >= 0) close(connection);
      return;
    }
    connections_.push_back(connection);
    threads_.emplace_back([this, connection] {
      // Writing to a client that has gone is no reason to end the process.
      sigset_t pipe;
      sigemptyset(&pipe);
      sigaddset(&pipe, SIGPIPE);
      pthread_sigmask(SIG_BLOCK, &pipe, nullptr);
      Peer peer;
      peer.server = this;
      // The stream doesn't own the socket. It is closed below, together with its removal from the
      // list, so that the destructor can't shut down a number that has been reused.
      peer.stream = BIO_new_socket(connection, BIO_NOCLOSE);
      if (kind_ == Kind::Secure) {
        // The 0 makes this the server's side. The handshake happens with the first read or write.
        peer.stream = BIO_push(BIO_new_ssl(secureContext(), 0), peer.stream);
      }
      serve_(peer);
      if (kind_ == Kind::Secure) BIO_ssl_shutdown(peer.stream);
      BIO_free_all(peer.stream);
      std::lock_guard lock(mutex_);
      std::erase(connections_, connection);
      close(connection);
    });
  }
}

std::string ScriptedServer::Peer::read(size_t count) {
  std::string text(count, '\0');
  size_t length = 0;
  while (length < count) {
    int got = BIO_read(stream, text.data() + length, static_cast<int>(count - length));
    if (got <= 0) break;
    length += got;
  }
  text.resize(length);
  return text;
}

// Goes byte by byte so as to take nothing beyond the ending; a request's body stays in the stream
// for the next read.
std::string ScriptedServer::Peer::readUntil(const std::string& ending) {
  std::string text;
  while (!text.ends_with(ending)) {
    std::string next = read(1);
    if (next.empty()) break;
    text += next;
  }
  return text;
}

void ScriptedServer::Peer::write(std::string_view bytes) {
  while (!bytes.empty()) {
    int sent = BIO_write(stream, bytes.data(), static_cast<int>(bytes.size()));
    if (sent <= 0) return;
    bytes.remove_prefix(sent);
  }
}

void ScriptedServer::Peer::hold() { server->waitForRelease(); }

void ScriptedServer::waitForRelease() {
  std::unique_lock lock(mutex_);
  // Releases are counted, so one that comes before its request isn't lost. The end of the server
  // lets waiting threads go as well, or it couldn't join them.
  changed_.wait(lock, [this] { return ending_ || released_ > 0; });
  --released_;
}

void ScriptedServer::release() {
  std::lock_guard lock(mutex_);
  ++released_;
  changed_.notify_all();
}

void ScriptedServer::serveHttp(Peer& peer) {
  std::string head = peer.readUntil("\r\n\r\n");
  std::vector<std::string> first = engine::split(head.substr(0, head.find("\r\n")), " ");
  // Without a method, a target and a version the connection closes unanswered.
  if (first.size() != 3) return;
  Request request;
  request.method = first[0];
  size_t query = first[1].find('?');
  request.path = first[1].substr(0, query);
  if (query != std::string::npos) request.query = first[1].substr(query + 1);
  request.headers = parseHeaders(head);
  if (auto length = request.headers.find("content-length"); length != request.headers.end()) {
    request.body = peer.read(std::stoul(length->second));
  }
  request.parts = parseParts(request);

  Answer answer{404, "", {}, false};
  std::function<Answer(const Request&)> others;
  {
    std::lock_guard lock(mutex_);
    auto& answers = answers_[{request.method, request.path}];
    if (!answers.empty())
      answer = answers.front();
    else
      others = answerOthers_;
    // With answers A and B queued, three requests get A, B and B.
    if (answers.size() > 1) answers.erase(answers.begin());
    requests_.push_back(request);
  }
  // Called without the lock, so that the function may itself call the server, for instance to
  // script another answer.
  if (others) answer = others(request);
  if (answer.held && !answer.heldAt) waitForRelease();

  std::string text =
      "HTTP/1.1 " + std::to_string(answer.status) + " Scripted\r\nConnection: close\r\n";
  bool hasBody = answer.status != 204 && answer.status != 304;
  for (auto& [name, value] : answer.headers) {
    text += name + ": " + value + "\r\n";
    // A length given by the test replaces the computed one. With "100" over a body of 10 bytes,
    // the connection closes 90 bytes early.
    if (engine::equalIgnoringCase(name, "Content-Length")) hasBody = false;
  }
  if (hasBody) text += "Content-Length: " + std::to_string(answer.body.size()) + "\r\n";
  peer.write(text + "\r\n");
  if (request.method == "HEAD") return;
  const std::string_view body = answer.body;
  // With `heldAt` 4, "abcdefgh" goes out as "abcd", then "efgh" after the release. With 0 this
  // writes nothing and the last write sends the whole body.
  peer.write(body.substr(0, answer.heldAt));
  if (answer.held && answer.heldAt) waitForRelease();
  peer.write(body.substr(std::min(answer.heldAt, body.size())));
}

std::string ScriptedServer::address(const std::string& path) const {
  return (kind_ == Kind::Secure ? "https" : "http") + std::string("://127.0.0.1:") +
         std::to_string(port_) + path;
}

void ScriptedServer::answer(const std::string& method, const std::string& path, Answer answer) {
  std::lock_guard lock(mutex_);
  answers_[{method, path}].push_back(std::move(answer));
}

void ScriptedServer::answerOnly(const std::string& method, const std::string& path, Answer answer) {
  std::lock_guard lock(mutex_);
  answers_[{method, path}] = {std::move(answer)};
}

void ScriptedServer::answerOthers(std::function<Answer(const Request&)> answer) {
  std::lock_guard lock(mutex_);
  answerOthers_ = std::move(answer);
}

std::vector<ScriptedServer::Request> ScriptedServer::take() {
  std::lock_guard lock(mutex_);
  return std::exchange(requests_, {});
}

std::string ScriptedServer::certificateFile() { return identity().file; }
