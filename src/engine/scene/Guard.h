#pragma once

#include <exception>
#include <string>

#include "engine/scene/Component.h"

/// Calls something that belongs to a component. What it throws is logged with the owner's name, and
/// the frame goes on.
void LogFailure(const Component* owner, const char* what, const std::exception& error);

template <class Call>
void Guarded(const Component* owner, const char* what, Call&& call) {
  try {
    call();
  } catch (const std::exception& error) {
    LogFailure(owner, what, error);
  }
}
