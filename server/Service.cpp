/*
 * Keeps the lists that all services fill from their constructors, and looks up in them the
 * function that answers a request.
 */
#include "server/Service.h"

namespace server {

// A local static is built at the first call, so services that are constructed before main, in
// whatever order, find their list ready.
std::vector<DataFile>& Service::Files() {
  static std::vector<DataFile> files;
  return files;
}
std::vector<ChosenBy>& Service::Choices() {
  static std::vector<ChosenBy> choices;
  return choices;
}
std::map<std::type_index, Service::Handler>& Service::Handlers() {
  static std::map<std::type_index, Handler> handlers;
  return handlers;
}
std::map<std::type_index, Service::Handler>& Service::DevelopersHandlers() {
  static std::map<std::type_index, Handler> handlers;
  return handlers;
}

const Service::Handler* Service::Find(const TypeInfo& request, bool inDevelopment) {
  // A request that has no developers' function gets the ordinary one in development too.
  const bool isTools = inDevelopment && DevelopersHandlers().contains(*request.cppType);
  const auto& handlers = isTools ? DevelopersHandlers() : Handlers();
  const auto found = handlers.find(*request.cppType);
  return found == handlers.end() ? nullptr : &found->second;
}

std::vector<void (*)(Player&)>& Service::Happenings() {
  static std::vector<void (*)(Player&)> happenings;
  return happenings;
}

}  // namespace server
