#pragma once

#include <initializer_list>
#include <string_view>

class Component;

/// Has these data services ask the server anew, in this order, because something that the player
/// did has changed their data:
///
///     RefreshServices(*this, {"CurrencyService", "MissionsService"});
///
/// They are named, not included: most of them refresh each other.
void RefreshServices(const Component& context, std::initializer_list<std::string_view> services);
