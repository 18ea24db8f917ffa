/*
 * Keeps the component types, by class and by name. Register and OfClass both fill the table by
 * class, which owns them, but only Register enters a name, so Find and All don't see the others.
 */
#include "engine/scene/ComponentType.h"

#include <map>
#include <memory>
#include <stdexcept>
#include <typeindex>
#include <unordered_map>

namespace {
struct Registry {
  std::map<std::string, const ComponentType*, std::less<>> byName;
  std::unordered_map<std::type_index, std::unique_ptr<ComponentType>> byClass;
};

Registry& Types() {
  // Never deleted, so the types outlast all static objects at exit.
  static Registry& registry = *new Registry;
  return registry;
}
}  // namespace

const ComponentType* ComponentType::Find(std::string_view name) {
  auto found = Types().byName.find(name);
  return found == Types().byName.end() ? nullptr : found->second;
}

std::vector<const ComponentType*> ComponentType::All() {
  std::vector<const ComponentType*> all;
  for (const auto& [name, type] : Types().byName) all.push_back(type);
  return all;
}

const ComponentType& ComponentType::Register(ComponentType type) {
  auto& kept = Types().byClass[*type.cppType];
  // An entry that OfClass made earlier is overwritten in place, so references to it stay good.
  if (!kept) kept = std::make_unique<ComponentType>();
  *kept = std::move(type);
  if (!Types().byName.emplace(kept->name, kept.get()).second) {
    throw std::logic_error("two components are named " + kept->name);
  }
  return *kept;
}

const ComponentType& ComponentType::OfClass(const std::type_info& type,
                                            ComponentType (*describe)()) {
  auto& kept = Types().byClass[type];
  if (!kept) kept = std::make_unique<ComponentType>(describe());
  return *kept;
}
