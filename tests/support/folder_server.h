// A server on this machine that offers the files of a folder, as badly as a test wants.
#pragma once

#include "support/scripted_server.h"

class FolderServer {
 public:
  explicit FolderServer(std::string folder);

  std::string address(const std::string& path = "") const;  // "http://127.0.0.1:1234/" + path

  // Places count from the first byte of the answer's body.
  enum class Fault {
    Cut,        // the connection ends there
    Stall,      // nothing more comes from there on; at 0 not even headers
    Short,      // the answer ends there as if that were all
    WrongByte,  // the byte there is another one
    Whole,      // the whole file, whatever part was asked for
    Elsewhere,  // the part that was asked for, said to be another one
    LoginPage,  // of a network that wants to know its guest, in place of the file
    ErrorPage,
  };
  // What goes wrong with the next answer of that kind; further faults wait for their turn.
  void fail(const std::string& method, const std::string& path, Fault fault, size_t place = 0);

  struct Served {
    std::string method, path;
    size_t from, bytes;  // the part of the file that was sent
    int status;
  };
  // What was served since the last call.
  std::vector<Served> take();

 private:
  ScriptedServer::Answer answer(const ScriptedServer::Request& request);

  std::string folder_;
  std::mutex mutex_;
  std::map<std::pair<std::string, std::string>, std::vector<std::pair<Fault, size_t>>> faults_;
  std::vector<Served> served_;
  ScriptedServer server_;  // ends first, and its threads with it
};
