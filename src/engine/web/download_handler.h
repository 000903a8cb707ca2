// Takes the body of a web request piece by piece. A base for classes that keep it their own way.
#pragma once

#include <optional>

#include "engine/object/description.h"

namespace engine {

class WebRequest;

// The request calls it on the main thread. Status and headers can be read from the first call on,
// and error pages come too. The request holds its handler, so a handler must not hold the request:
// that is what request() is for.
class DownloadHandler : public Object {
 public:
  static void describe(Class<DownloadHandler>& c);

  // Answering false ends the request with a network error, and so does a failure.
  virtual bool receiveData(const Bytes& bytes, int count) = 0;
  // The whole body has come, maybe an empty one. Not called after a network error.
  virtual void completeContent() {}
  // What the request gives as its body.
  virtual std::optional<Bytes> getData() { return {}; }
  // 0..1; below 0 the request reckons itself.
  virtual float getProgress() { return -1; }
  // Lets go of files and buffers, at the latest when the request goes. May be called again.
  virtual void dispose() {}

  // None once it has gone.
  WebRequest* request() const { return request_; }

 private:
  friend class WebRequest;
  WebRequest* request_ = nullptr;
};

}  // namespace engine
