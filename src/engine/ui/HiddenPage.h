#pragma once

class Object;

/// Whether a `UiRoot` on the object or above it is switched off. Characters, endless clips and
/// endless effects rest there until their page is back.
bool IsOnHiddenPage(const Object& object);
