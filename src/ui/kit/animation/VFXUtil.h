#pragma once

#include <string>

#include "engine/scene/Object.h"

/// Loads an effect by its key, such as "VFX/FX_Distortion_Portal_Out", and lets it play under the
/// parent if that is still there. The effect removes itself, or ends with the parent.
namespace VFXUtil {
void PlayVFX(Component& context, Object& parent, const std::string& vfxAddress);
}
