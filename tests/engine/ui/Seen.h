#pragma once

#include <string>
#include <string_view>

#include "engine/scene/Object.h"
#include "engine/ui/Text.h"

// What a player finds on the screen.

/// The active object of this name, or null.
inline Object* FindSeen(const Object& root, std::string_view name) {
  Object* found = nullptr;
  root.Walk(Search::Active, [&](const Object& object) {
    if (object.Name() == name) found = const_cast<Object*>(&object);
    return found != nullptr;
  });
  return found;
}

/// What the first text there says. Null has none.
inline std::string ReadText(const Object* object) {
  auto* text = object ? object->Find<Text>() : nullptr;
  return text ? text->GetText() : "";
}
