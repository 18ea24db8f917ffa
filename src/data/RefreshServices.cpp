#include "data/RefreshServices.h"

#include "data/DatabaseService.h"

void RefreshServices(const Component& context, std::initializer_list<std::string_view> services) {
  const std::vector<const ServiceType*> all = DataServices::All();
  std::vector<const ServiceType*> wanted;
  for (std::string_view name : services) {
    const auto found =
        std::ranges::find(all, name, [](const ServiceType* each) { return each->type->name; });
    if (found != all.end()) wanted.push_back(*found);
  }
  for (auto* service : ServiceLocator::I()->GetAll<IDatabaseService>(wanted, &context)) {
    service->Request({});
  }
}
