#include "engine/web/download_handler.h"

namespace engine {

void DownloadHandler::describe(Class<DownloadHandler>& c) {
  c.name("DownloadHandler");
  c.method<&DownloadHandler::receiveData>();
  c.method<&DownloadHandler::completeContent>();
  c.method<&DownloadHandler::getData>();
  c.method<&DownloadHandler::getProgress>();
  c.method<&DownloadHandler::dispose>();
}

}  // namespace engine
