#pragma once

#include "engine/reflect/Property.h"

/// The field that a clip's track animates: "scale" of the animator's own node, "@Icon.Image.color"
/// of one below it. Empty, with the reason in `error`, when there is none.
Property FindTrackTarget(Object& animated, std::string_view path, std::string& error);
