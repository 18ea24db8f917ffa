/*
 * Copies a tree in two passes, because a reference may point to an object that is copied later.
 * The first pass makes objects, rectangles and components, writes the fields without links, and
 * notes each original's id beside its counterpart; fields with links are only listed. The notes
 * are then sorted by id, and the second pass copies the listed fields and redirects what they
 * refer to. A reference to something outside the copied tree finds no counterpart and keeps its
 * target.
 */
#include "engine/scene/TreeCopy.h"

#include "engine/reflect/Call.h"
#include "engine/scene/Guard.h"
#include "engine/scene/World.h"

namespace {
using Kind = TypeInfo::Kind;

/// How each field of a class is copied, worked out once.
struct Plan {
  // Hold no references, so they can be written while the tree is still growing.
  std::vector<const FieldInfo*> plain;
  // May hold references, directly or deeper inside, so they wait until every counterpart is known.
  std::vector<const FieldInfo*> links;
};

// A field that has neither links nor a copy function is in neither list, and the new component
// keeps its default. The map is never destroyed, and growing it doesn't move its elements, so the
// returned reference stays valid.
const Plan& PlanFor(const TypeInfo& type) {
  static auto& plans = *new std::unordered_map<const TypeInfo*, Plan>;
  auto [found, isNew] = plans.try_emplace(&type);
  if (isNew) {
    for (const FieldInfo& field : type.fields) {
      const TypeInfo& value = field.Type();
      if (value.HasLinks()) {
        found->second.links.push_back(&field);
      } else if (field.copy) {
        found->second.plain.push_back(&field);
      }
    }
  }
  return found->second;
}
}  // namespace

TreeCopy::TreeCopy(Object& original, Object* parent) {
  World& world = parent ? parent->GetWorld() : World::Current();
  _root = &CopyObject(original, parent, world);
  _root->Attach(parent);
  _root->_rect.Spoil();  // a setter may have asked for sizes already
  const auto byId = [](const Pair& a, const Pair& b) { return a.original < b.original; };
  // Find searches by halves, so the order must be right before the first CopyLinks. Ids that
  // already ascend save the sorting.
  if (!std::is_sorted(_pairs.begin(), _pairs.end(), byId)) {
    std::sort(_pairs.begin(), _pairs.end(), byId);
  }
  for (const Link& link : _links) CopyLinks(link);
}

Object& TreeCopy::CopyObject(Object& original, Object* parent, World& world) {
  Object& copy = *new Object(original._name, world);
  copy._parent = parent;
  copy._active = original._active;
  copy._layer = original._layer;
  Rect& rect = copy._rect;
  const Rect& from = original._rect;
  rect._anchorMin = from._anchorMin;
  rect._anchorMax = from._anchorMax;
  rect._pivot = from._pivot;
  rect._anchoredPosition = from._anchoredPosition;
  rect._sizeDelta = from._sizeDelta;
  rect._depth = from._depth;
  rect._rotation = from._rotation;
  rect._scale = from._scale;
  // Object and rectangle have ids of their own, so each gets an entry, and a reference to either
  // finds its counterpart.
  _pairs.push_back({original.GetId(), &copy, nullptr});
  _pairs.push_back({from.GetId(), &copy, &rect});
  copy._components.reserve(original._components.size());
  for (const auto& component : original._components) CopyComponent(*component, copy);
  copy._children->reserve(original._children->size());
  for (Object* child : *original._children) {
    // Doomed children are left out together with everything below them. They get no counterpart,
    // so CopyOf gives null for them.
    if (child->_doomed) continue;
    copy._children->push_back(&CopyObject(*child, &copy, world));
  }
  return copy;
}

void TreeCopy::CopyComponent(Component& original, Object& owner) {
  const ComponentType& type = *original._type;
  Component& copy = *type.make();
  owner._components.emplace_back(&copy);
  // Owner and type are set before any field is written, since writing may run a setter that uses
  // them.
  copy._object = &owner;
  copy._type = &type;
  copy._switchedOn = original._switchedOn;
  // Noted before the return below, so references to a component without a description are
  // redirected too.
  _pairs.push_back({original.GetId(), &owner, &copy});
  if (!type.info) return;
  const TypeInfo& info = type.info();
  const Plan& plan = PlanFor(info);
  const void* from = info.Of(original);
  void* to = info.Of(copy);
  for (const FieldInfo* field : plan.plain) {
    Guarded(&copy, "copying a field", [&] { info.Write(to, *field, field->In(from)); });
  }
  for (const FieldInfo* field : plan.links) _links.push_back({&info, field, &original, &copy});
}

void TreeCopy::CopyLinks(const Link& link) {
  const FieldInfo& field = *link.field;
  const TypeInfo& type = field.Type();
  void* from = field.In(link.type->Of(*link.from));
  void* to = field.In(link.type->Of(*link.to));
  if (type.kind == Kind::Event) {
    type.calls(to) = type.calls(from);
    return Map(type, to);
  }
  if (!field.copy) return;
  if (!field.setter) {
    field.copy(to, from);
    return Map(type, to);
  }
  // With a setter, the references are redirected in a temporary first. The setter then runs once,
  // with the final value, and doesn't see the original's objects.
  const std::unique_ptr<void, void (*)(void*)> value(type.make(), type.free);
  field.copy(value.get(), from);
  Map(type, value.get());
  Guarded(link.to, "copying a field",
          [&] { link.type->Write(link.type->Of(*link.to), field, value.get()); });
}

// Redirects references inside a value that is already copied, descending through records, lists,
// maps and optionals. It changes the value in place, so it must not be given the original's.
void TreeCopy::Map(const TypeInfo& type, void* value) const {
  const auto mapCall = [this](Call& call) {
    const Pair* pair = Find(call.From().GetId());
    if (pair) call.SetFrom(*pair->component);
    if (!call.Argument() || !call.ArgumentType()->ref) return;
    const TypeInfo& held = *call.ArgumentType();
    // The argument is replaced by a redirected duplicate rather than changed, because the
    // original's call may share it.
    std::shared_ptr<void> argument(held.make(), held.free);
    held.assign(argument.get(), call.Argument());
    Map(held, argument.get());
    call.SetArgument(std::move(argument));
  };
  switch (type.kind) {
    case Kind::Ref:
      if (const Pair* pair = Find(type.ref->get(value))) {
        type.ref->set(value, pair->object, pair->component);
      }
      break;
    case Kind::Call:
      mapCall(*static_cast<Call*>(value));
      break;
    case Kind::Event:
      for (Call& call : type.calls(value)) mapCall(call);
      break;
    case Kind::Record:
      for (const FieldInfo& field : type.fields) {
        if (field.Type().HasLinks()) Map(field.Type(), field.In(value));
      }
      break;
    case Kind::List:
      for (size_t i = 0, count = type.list->size(value); i < count; ++i) {
        Map(type.list->item(), type.list->at(value, i));
      }
      break;
    case Kind::Map: {
      // The callback captures nothing, so the copier and the item type travel through the context
      // pointer. Only the map's values are redirected, not its keys.
      const std::pair<const TreeCopy*, const TypeInfo*> context(this, &type.map->item());
      type.map->each(value, const_cast<void*>(static_cast<const void*>(&context)),
                     [](void* with, const void*, const void* item) {
                       const auto& [copy, itemType] = *static_cast<decltype(context)*>(with);
                       copy->Map(*itemType, const_cast<void*>(item));
                     });
      break;
    }
    case Kind::Optional:
      type.holder->part(value);
      if (const void* held = type.holder->get(value)) {
        Map(type.holder->item(), const_cast<void*>(held));
      }
      break;
    default:
      break;
  }
}

// With the ids 4, 7 and 9, a search for 8 lands on 9, which differs, so the result is null.
const TreeCopy::Pair* TreeCopy::Find(Entity::Id original) const {
  auto found = std::lower_bound(_pairs.begin(), _pairs.end(), original,
                                [](const Pair& pair, Entity::Id id) { return pair.original < id; });
  return found != _pairs.end() && found->original == original ? &*found : nullptr;
}

Object* TreeCopy::CopyOf(const Object& original) const {
  const Pair* pair = Find(original.GetId());
  return pair ? pair->object : nullptr;
}
