/*
 * Builds the scene's tree, moves and switches its branches, and runs the hooks of the components
 * in it. `Attach` and `Detach` leave the active flags alone, so `SetParent` follows them with
 * `UpdateActive`, which sets the flags of the branch and then runs hooks. Hooks may move or switch
 * things again, so the passes check parent and flags anew on the way down. Destroying goes in
 * steps, from `Destroy`, which only lists the object, to `Free`, which deletes the branch.
 */
#include "engine/scene/Object.h"

#include "engine/scene/Guard.h"
#include "engine/scene/World.h"

Object::Object(std::string name, World& world)
    : _name(std::move(name)), _world(&world), _children(std::make_shared<ChildList::List>()) {
  _rect._object = this;
  _rect._type = &ComponentType::Of<Rect>();
}

Object::~Object() = default;

Object& Object::Create(std::string name, Object* parent) {
  if (!parent) return Create(std::move(name), World::Current());
  Object& object = *new Object(std::move(name), parent->GetWorld());
  object.Attach(parent);
  object.UpdateActive();
  return object;
}

Object& Object::Create(std::string name, World& world) {
  Object& object = *new Object(std::move(name), world);
  object.Attach(nullptr);
  object.UpdateActive();
  return object;
}

// Changes to a child list go through here. A `ChildList` shares the pointer, so a count above one
// means that a loop may still be running, and the change goes to a copy.
ChildList::List& Object::ChildrenToChange() {
  // Somebody is looping over them: he keeps the old list.
  if (_children.use_count() > 1) _children = std::make_shared<ChildList::List>(*_children);
  return *_children;
}

void Object::Attach(Object* parent) {
  _parent = parent;
  (parent ? parent->ChildrenToChange() : _world->RootsToChange()).push_back(this);
  _world->OrderChanged();
  if (parent) parent->_rect.ChildrenChanged();
  _rect.Spoil();
  // One that was going down with its old tree is saved by a parent that isn't leaving, or by the
  // top of the world, unless it is doomed itself.
  if (_leaving && !_doomed && !(parent && parent->_leaving)) Stay();
}

// Leaves the object in no list at all, so `Attach` has to follow. `_parent` is cleared last
// because the lines before still need it.
void Object::Detach() {
  std::erase(_parent ? _parent->ChildrenToChange() : _world->RootsToChange(), this);
  _world->OrderChanged();
  if (_parent) _parent->_rect.ChildrenChanged();
  _rect.LeaveParent();
  _parent = nullptr;
}

Object& Object::Root() {
  Object* root = this;
  while (root->_parent) root = root->_parent;
  return *root;
}

bool Object::IsBelow(const Object& ancestor) const {
  for (const Object* object = this; object; object = object->_parent) {
    if (object == &ancestor) return true;
  }
  return false;
}

void Object::SetParent(Object* parent, Keep keep) {
  if (parent == _parent) return;
  if (parent && parent->IsBelow(*this)) {
    throw std::invalid_argument(_name + " can't move into " + parent->_name +
                                ", which is below it");
  }
  // Copied before `Detach`, as the cached matrix and size are computed anew under the next parent.
  const Matrix before = _rect.ToWorld();
  const Vec2 size = _rect.Size();
  Detach();
  Attach(parent);
  if (keep == Keep::World) _rect.PlaceInWorld(before, size);
  UpdateActive();
  RunDueHooks();
  ParentHasChanged();
}

void Object::ParentHasChanged() {
  for (size_t i = 0; i < _components.size(); ++i) {
    Component& component = *_components[i];
    if (!component._created) continue;
    Guarded(&component, "ParentChanged", [&] { component.ParentChanged(); });
  }
  for (Object* child : Children()) child->ParentHasChanged();
}

int Object::SiblingIndex() const {
  const ChildList::List& siblings = _parent ? *_parent->_children : *_world->_roots;
  return int(std::find(siblings.begin(), siblings.end(), this) - siblings.begin());
}

void Object::SetSiblingIndex(int index) {
  const int now = SiblingIndex();
  ChildList::List& siblings = _parent ? _parent->ChildrenToChange() : _world->RootsToChange();
  const int last = int(siblings.size()) - 1;
  index = index < 0 ? last : std::min(index, last);
  if (index == now) return;
  // The index is the final place, since the object is taken out first: in A B C D, moving A to 2
  // leaves B C D and then gives B C A D.
  siblings.erase(siblings.begin() + now);
  siblings.insert(siblings.begin() + index, this);
  _world->OrderChanged();
  if (_parent) _parent->_rect.ChildrenChanged();
}

void Object::SetLayer(int layer, bool wholeBranch) {
  _layer = layer;
  if (!wholeBranch) return;
  for (Object* child : *_children) child->SetLayer(layer, true);
}

Object* Object::FindByName(std::string_view name) const {
  const Object* found = nullptr;
  Walk(Search::All, [&](const Object& object) {
    if (&object != this && object._name == name) found = &object;
    return found != nullptr;
  });
  return const_cast<Object*>(found);
}

Component& Object::Add(const ComponentType& type) {
  if (!type.make) throw std::invalid_argument("a " + type.name + " can't be added");
  Component& component = *type.make();
  _components.emplace_back(&component);
  // Owner and type come before `WakeComponent`, whose hooks may ask for them.
  component._object = this;
  component._type = &type;
  WakeComponent(component);
  return component;
}

void Object::SetActive(bool active) {
  if (_active == active) return;
  _active = active;
  UpdateActive();
}

void Object::UpdateActive() {
  const bool active = _active && !_leaving && (!_parent || _parent->_activeInHierarchy);
  if (active == _activeInHierarchy) return;
  // All flags first: a hook that looks around sees the whole branch as it will be.
  SpreadActive(active);
  if (_parent) _parent->_rect.ChildrenChanged();
  if (active) {
    RunActivationHooks();
  } else {
    RunDeactivationHooks();
  }
}

void Object::SpreadActive(bool active) {
  _activeInHierarchy = active;
  _world->OrderChanged();
  for (Object* child : *_children) {
    if (child->_active && child->_activeInHierarchy != active) child->SpreadActive(active);
  }
}

void Object::RunDueHooks() {
  // Moved by a hook while its old branch was being switched: that passes it by now.
  if (_activeInHierarchy) {
    RunActivationHooks();
  } else {
    RunDeactivationHooks();
  }
}

void Object::RunActivationHooks() {
  // By index: a hook may add components. One that switches the object off ends this.
  for (size_t i = 0; i < _components.size() && _activeInHierarchy; ++i) {
    WakeComponent(*_components[i]);
  }
  for (Object* child : Children()) {
    if (!_activeInHierarchy) return;
    // The loop runs over the old list, so a child may have been moved or switched by a sibling's
    // hook.
    if (child->_parent == this && child->_activeInHierarchy) child->RunActivationHooks();
  }
}

void Object::RunDeactivationHooks() {
  for (size_t i = 0; i < _components.size() && !_activeInHierarchy; ++i) {
    RestComponent(*_components[i]);
    // Asked again because `Disabled` may have switched the object back on, and then its tasks go
    // on.
    if (!_activeInHierarchy) _components[i]->StopTasks();
  }
  for (Object* child : Children()) {
    if (_activeInHierarchy) return;
    if (child->_parent == this && !child->_activeInHierarchy) child->RunDeactivationHooks();
  }
}

void Object::WakeComponent(Component& component) {
  if (!_activeInHierarchy || component._leaving) return;
  // Set before the call, so `Created` runs once at most, even when it throws or leads back here.
  if (!std::exchange(component._created, true)) {
    Guarded(&component, "Created", [&] { component.Created(); });
  }
  // `Created` may have switched off the object or the component, or a pass within it may have
  // enabled it already.
  if (!_activeInHierarchy || !component._switchedOn || component._enabled) return;
  component._enabled = true;
  _world->EnterFrame(component);
  _rect.ComponentSwitched(component, true);
  component._insideEnabled = true;
  Guarded(&component, "Enabled", [&] { component.Enabled(); });
  component._insideEnabled = false;
}

void Object::RestComponent(Component& component) {
  if (!std::exchange(component._enabled, false)) return;
  _world->LeaveFrame(component);
  _rect.ComponentSwitched(component, false);
  Guarded(&component, "Disabled", [&] { component.Disabled(); });
  ++component._enabledPeriod;
}

void Object::Destroy() {
  if (std::exchange(_doomed, true)) return;
  _world->_doomedObjects.push_back(*this);
}

void Object::Discard() {
  // Dooming it comes first: otherwise `Attach` could let a leaving object `Stay`.
  Destroy();
  if (_parent) {
    Detach();
    Attach(nullptr);
  }
  SetActive(false);
  RunDueHooks();
}

void Object::BeginLeaving() {
  _leaving = true;
  for (Object* child : *_children) child->BeginLeaving();
}

void Object::Stay() {
  _leaving = false;
  for (Object* child : *_children) {
    if (child->_doomed) {
      _world->_doomedObjects.push_back(*child);  // the tree would have taken it along
    } else {
      child->Stay();
    }
  }
}

// The components here get their `Destroyed` before this ends their handles, so they can still
// reach one another. Children come after that, when handles on this object already test false.
void Object::RunDestroyedHooks() {
  for (size_t i = 0; i < _components.size(); ++i) EndComponent(*_components[i]);
  for (const auto& component : _components) component->EndHandles();
  _rect.EndHandles();
  EndHandles();
  for (Object* child : Children()) {
    if (child->_parent == this) child->RunDestroyedHooks();
  }
}

void Object::EndComponent(Component& component) {
  // Keeps `WakeComponent` from enabling it again, should a hook switch things on.
  component._leaving = true;
  component.StopTasks();
  if (component._created) Guarded(&component, "Destroyed", [&] { component.Destroyed(); });
}

// The order matters: `Disabled`, then `Destroyed`, then dead handles, then the memory. The
// reference is invalid once this returns.
void Object::Remove(Component& component) {
  RestComponent(component);
  EndComponent(component);
  component.EndHandles();
  _world->OrderChanged();
  std::erase_if(_components, [&](const auto& each) { return each.get() == &component; });
}

// Children go first, since their list dies with this object. Nothing may touch the object after
// `delete this`.
void Object::Free() {
  for (Object* child : *_children) child->Free();
  delete this;
}
