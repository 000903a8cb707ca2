// A server on this machine that answers what a test tells it.
#pragma once

#include <condition_variable>
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <thread>
#include <utility>
#include <vector>

struct bio_st;

class ScriptedServer {
 public:
  enum class Kind { Plain, Secure };

  struct Answer {
    int status = 200;
    std::string body;
    // Besides "Content-Length", or in its place: a larger one makes a cut body.
    std::vector<std::pair<std::string, std::string>> headers;
    bool held = false;  // until release()
    size_t heldAt = 0;  // after so many bytes of the body; 0 is before everything
  };

  struct Part {
    std::string name, fileName, type, bytes;
  };
  struct Request {
    std::string method, path, query;
    std::map<std::string, std::string> headers;  // names in lower case
    std::string body;
    std::vector<Part> parts;  // of a multipart body
  };

  // One connection, for a server of raw bytes. Everything ends with the server.
  class Peer {
   public:
    std::string read(size_t count);                    // shorter at the end of the connection
    std::string readUntil(const std::string& ending);  // with the ending
    void write(std::string_view bytes);
    void hold();  // until release()

   private:
    friend class ScriptedServer;
    ScriptedServer* server;
    bio_st* stream;
  };

  // Speaks HTTP. A secure one shows a certificate that only certificateFile() vouches for.
  explicit ScriptedServer(Kind kind = Kind::Plain);
  // Calls `serve` for every connection, on a thread of its own, and closes the connection after it.
  explicit ScriptedServer(std::function<void(Peer&)> serve, Kind kind = Kind::Plain);
  ~ScriptedServer();

  int port() const { return port_; }
  std::string address(const std::string& path = "") const;  // "http://127.0.0.1:1234" + path

  // The next answer for a method and path; the last one repeats. Without any it is 404.
  void answer(const std::string& method, const std::string& path, Answer answer);
  void answer(const std::string& method, const std::string& path, const std::string& body) {
    answer(method, path, Answer{200, body, {}, false});
  }
  // From now on this answer alone.
  void answerOnly(const std::string& method, const std::string& path, Answer answer);
  // Answers what has no answer of its own, on the thread of the connection.
  void answerOthers(std::function<Answer(const Request&)> answer);
  // Lets one held answer go, now or when its request comes.
  void release();

  // What was asked since the last call.
  std::vector<Request> take();

  static std::string certificateFile();

 private:
  void listen();
  void serveHttp(Peer& peer);
  void waitForRelease();

  std::function<void(Peer&)> serve_;
  Kind kind_;
  int socket_, port_;
  std::mutex mutex_;
  std::condition_variable changed_;
  bool ending_ = false;
  int released_ = 0;
  std::map<std::pair<std::string, std::string>, std::vector<Answer>> answers_;
  std::function<Answer(const Request&)> answerOthers_;
  std::vector<Request> requests_;
  std::vector<int> connections_;
  std::vector<std::thread> threads_;
};
