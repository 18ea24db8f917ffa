#pragma once

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/Component.h"
#include "engine/scene/Rect.h"
#include "engine/scene/Ref.h"

class World;

/// Whether a search also looks at what is switched off.
enum class Search { Active, All };

/// What moving to another parent keeps: where the object is in the world, or in its parent.
enum class Keep { World, Local };

/// A loop over children that survives any change made inside it: it sees those that were there when
/// it began.
class ChildList {
 public:
  using List = std::vector<Object*>;
  explicit ChildList(std::shared_ptr<const List> list) : _list(std::move(list)) {}
  auto begin() const { return _list->begin(); }
  auto end() const { return _list->end(); }

 private:
  std::shared_ptr<const List> _list;
};

/// A node of the scene: a name, a rectangle, a place among its siblings, and components that make
/// it something. Objects belong to the world; everybody else holds `Ref`s.
class Object final : public Entity {
 public:
  /// A new, empty, active object, last below the parent or, without one, at the top of the world.
  static Object& Create(std::string name, Object* parent = nullptr);
  static Object& Create(std::string name, World& world);

  const std::string& Name() const { return _name; }
  void SetName(std::string name) { _name = std::move(name); }

  /// The object's own switch; it counts only while all ancestors are on.
  bool IsActive() const { return _active; }
  bool IsActiveInHierarchy() const { return _activeInHierarchy; }
  void SetActive(bool active);

  Rect& GetRect() { return _rect; }
  World& GetWorld() const { return *_world; }

  Object* Parent() const { return _parent; }
  Object& Root();
  void SetParent(Object* parent, Keep keep = Keep::Local);
  bool IsBelow(const Object& ancestor) const;  ///< or is the ancestor itself
  ChildList Children() const { return ChildList(_children); }
  int ChildCount() const { return int(_children->size()); }
  Object* Child(int index) const { return (*_children)[size_t(index)]; }
  int SiblingIndex() const;
  /// Moves it among its siblings; -1 is the last place, which is drawn on top.
  void SetSiblingIndex(int index);

  /// The camera layer, for the object alone or with all that is below it.
  int Layer() const { return _layer; }
  void SetLayer(int layer, bool wholeBranch = false);

  template <class T>
  T& Add() {
    return static_cast<T&>(Add(ComponentType::Of<T>()));
  }
  /// Hooks run within the call when the object is active.
  Component& Add(const ComponentType& type);
  std::span<const std::unique_ptr<Component>> Components() const { return _components; }

  template <class T>
  T* Get() const;
  template <class T>
  T& GetOrAdd() {
    T* found = Get<T>();
    return found ? *found : Add<T>();
  }
  template <class T>
  std::vector<T*> GetAll() const;
  /// The first here or below, depth first.
  template <class T>
  T* Find(Search search = Search::Active) const;
  template <class T>
  std::vector<T*> FindAll(Search search = Search::Active) const;
  /// The nearest here or above, even on objects that are switched off.
  template <class T>
  T* FindAbove() const;
  /// The nearest above, never here.
  template <class T>
  T* FindInAncestors() const {
    return _parent ? _parent->FindAbove<T>() : nullptr;
  }
  /// The first below with this name, depth first, even when switched off.
  Object* FindByName(std::string_view name) const;

  /// Calls `visit` here and below, parents first, until it returns true.
  template <class Visit>
  bool Walk(Search search, Visit&& visit) const;

  /// Gone at the end of the frame: until then searches find it and handles stay valid.
  void Destroy();
  /// The same, but it leaves the tree and is switched off at once.
  void Discard();
  bool IsDoomed() const { return _doomed; }
  /// Its destruction has begun: searches from outside pass it by.
  bool IsLeaving() const { return _leaving; }

 private:
  friend class World;
  friend class Component;
  friend class Rect;
  friend class TreeCopy;

  Object(std::string name, World& world);
  ~Object() override;

  ChildList::List& ChildrenToChange();
  void Attach(Object* parent);
  void Detach();
  /// Brings the branch in line with the switches above it: first all flags, then the hooks.
  void UpdateActive();
  void SpreadActive(bool active);
  void RunActivationHooks();
  void RunDeactivationHooks();
  void RunDueHooks();
  /// Runs what is due of `Created` and `Enabled`, and of `Disabled`.
  void WakeComponent(Component& component);
  void RestComponent(Component& component);
  void ParentHasChanged();
  void EndComponent(Component& component);
  void Remove(Component& component);
  void BeginLeaving();
  /// A hook has moved it out of a tree that is being destroyed: it lives on.
  void Stay();
  void RunDestroyedHooks();
  void Free();

  std::string _name;
  World* _world;
  Object* _parent = nullptr;
  std::shared_ptr<ChildList::List> _children;
  Rect _rect;
  std::vector<std::unique_ptr<Component>> _components;
  int _layer = 0;
  bool _active = true;
  bool _activeInHierarchy = false;
  bool _doomed = false;
  bool _leaving = false;
};

template <class T>
T* Object::Get() const {
  for (const auto& component : _components) {
    if (T* found = component->As<T>()) return found;
  }
  return nullptr;
}

template <>
inline Rect* Object::Get<Rect>() const {
  return const_cast<Rect*>(&_rect);
}

template <class T>
std::vector<T*> Object::GetAll() const {
  std::vector<T*> found;
  for (const auto& component : _components) {
    if (T* one = component->As<T>()) found.push_back(one);
  }
  return found;
}

template <class Visit>
bool Object::Walk(Search search, Visit&& visit) const {
  if (search == Search::Active && !_activeInHierarchy) return false;
  if (visit(*this)) return true;
  for (const Object* child : *_children) {
    // From outside, a tree that is being destroyed isn't there any more.
    if (child->_leaving && !_leaving) continue;
    if (child->Walk(search, visit)) return true;
  }
  return false;
}

template <class T>
T* Object::Find(Search search) const {
  T* found = nullptr;
  Walk(search, [&](const Object& object) { return (found = object.Get<T>()) != nullptr; });
  return found;
}

template <class T>
std::vector<T*> Object::FindAll(Search search) const {
  std::vector<T*> found;
  Walk(search, [&](const Object& object) {
    for (T* one : object.GetAll<T>()) found.push_back(one);
    return false;
  });
  return found;
}

template <class T>
T* Object::FindAbove() const {
  for (const Object* object = this; object; object = object->_parent) {
    if (T* found = object->Get<T>()) return found;
  }
  return nullptr;
}

template <class T>
T* Component::Get() const {
  return _object->Get<T>();
}
template <class T>
T* Component::Find() const {
  return _object->Find<T>(Search::All);
}
template <class T>
T* Component::FindAbove() const {
  return _object->FindAbove<T>();
}
