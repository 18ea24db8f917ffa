/*
 * Gives each entity a slot and an id, and clears the slot when the entity ends, so that a handle
 * only has to compare its id with the slot's.
 */
#include "engine/scene/Ref.h"

#include <boost/core/demangle.hpp>
#include <vector>

namespace {
struct Slots {
  std::vector<Entity::Id> living{0};  // slot 0 stays empty: id 0 is nobody
  std::vector<uint32_t> free;
  uint64_t generation = 0;
};

// Never destroyed: entities may outlive every static object of the program.
Slots& AllSlots() {
  static Slots& slots = *new Slots;
  return slots;
}
}  // namespace

Entity::Entity() {
  Slots& slots = AllSlots();
  uint32_t slot;
  if (slots.free.empty()) {
    slot = uint32_t(slots.living.size());
    slots.living.push_back(0);
    // The vector may have moved in memory.
    _living = slots.living.data();
  } else {
    slot = slots.free.back();
    slots.free.pop_back();
  }
  // Slot 1 used again gets a higher generation, so its id differs and old handles stay dead.
  _id = ++slots.generation << 32 | slot;
  _living[slot] = _id;
}

Entity::~Entity() {
  EndHandles();
  AllSlots().free.push_back(uint32_t(_id));
}

void Entity::EndHandles() {
  if (_living[uint32_t(_id)] == _id) _living[uint32_t(_id)] = 0;
}

DeadReference::DeadReference(const std::type_info& type)
    : std::logic_error("used a " + boost::core::demangle(type.name()) +
                       " that is gone, or was never set: a template fills only the fields that "
                       "BOOST_DESCRIBE_CLASS names") {}
