#include "server/Service.h"

namespace server {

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
std::vector<void (*)(Player&)>& Service::Happenings() {
  static std::vector<void (*)(Player&)> happenings;
  return happenings;
}

}  // namespace server
