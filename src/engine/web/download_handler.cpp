#include "engine/web/download_handler.h"

namespace engine {

void DownloadHandler::describe(Class<DownloadHandler>& c) {
  c.name("DownloadHandler");
  c.method<&DownloadHandler::receiveData>("receiveData");
  c.method<&DownloadHandler::completeContent>("completeContent");
  c.method<&DownloadHandler::getData>("getData");
  c.method<&DownloadHandler::getProgress>("getProgress");
  c.method<&DownloadHandler::dispose>("dispose");
}

}  // namespace engine
