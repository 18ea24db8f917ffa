#pragma once

#include <vector>

#include "engine/reflect/TypeInfo.h"
#include "engine/scene/Object.h"

/// Copies objects with all that is described of them: templates into the world, live objects beside
/// themselves. References that point into the copied tree point into the copy afterwards.
class TreeCopy {
 public:
  /// The copy is attached and complete, but its hooks wait for `Activate`.
  TreeCopy(Object& original, Object* parent);
  Object& Root() const { return *_root; }
  void Activate() { _root->UpdateActive(); }

  /// The counterpart of an object of the original tree, or null.
  Object* CopyOf(const Object& original) const;

 private:
  struct Pair {
    Entity::Id original;
    Object* object;
    Component* component;
  };
  struct Link {
    const TypeInfo* type;
    const FieldInfo* field;
    Component* from;
    Component* to;
  };

  Object& CopyObject(Object& original, Object* parent, World& world);
  void CopyComponent(Component& original, Object& owner);
  void CopyLinks(const Link& link);
  void Map(const TypeInfo& type, void* value) const;
  const Pair* Find(Entity::Id original) const;

  Object* _root;
  std::vector<Pair> _pairs;  // by the original's id
  std::vector<Link> _links;
};
