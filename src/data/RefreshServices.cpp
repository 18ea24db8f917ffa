/*
 * Looks up data services by name and has each ask the server again, without waiting for the
 * answers.
 */
#include "data/RefreshServices.h"

#include "data/DatabaseService.h"

void RefreshServices(const Component& context, std::initializer_list<std::string_view> services) {
  std::vector<const ServiceType*> wanted;
  for (std::string_view name : services) {
    // A name that isn't found is skipped without a log entry.
    if (const ServiceType* type = DataServices::Find(name)) wanted.push_back(type);
  }
  for (auto* service : ServiceLocator::I()->GetAll<IDatabaseService>(wanted, &context)) {
    service->Request({});
  }
}
