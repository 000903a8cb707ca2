/*
 * Describes the base handler's five overridable methods to the engine's object system; request()
 * is not among them.
 */
#include "engine/web/download_handler.h"

namespace engine {

void DownloadHandler::describe(Class<DownloadHandler>& c) {
  c.name("DownloadHandler");
  c.methods<&DownloadHandler::receiveData, &DownloadHandler::completeContent,
            &DownloadHandler::getData, &DownloadHandler::getProgress, &DownloadHandler::dispose>();
}

}  // namespace engine
