#pragma once

#include <GLES3/gl3.h>

#include <string>
#include <string_view>
#include <vector>

#include "engine/draw/Shader.h"

/// Where a program finds the only picture of a stroke, and the masks. Below are a run's textures.
constexpr int kOnlyPictureUnit = 14, kMaskUnit = 15;

/// A setting that a program reads from the material.
struct Uniform {
  enum class Kind { Number, Vector, Texture, Part, Place };
  Kind kind;
  GLint location;
  GLint unit = 0;
  std::string name;
};

/// A shader as the graphics card runs it, and where it takes what it needs from.
struct Program {
  GLuint id = 0;
  GLint toPixels = -1, clips = -1, masks = -1, textures = -1, used = -1, toLocal = -1, size = -1;
  std::vector<Uniform> settings;
};

struct ProgramKey {
  /// The shader's.
  std::string_view name;
  bool masked = false;
  Brush brush = Brush::Any;
  auto operator<=>(const ProgramKey&) const = default;
};

/// All that may be needed, the most common ones last.
std::vector<ProgramKey> AllPrograms();

/// Compiles it, and leaves it in use. `paint` is the shader's own code. Without an `id` it can't be
/// used, and the log says why.
Program Link(const ProgramKey& key, std::string_view paint);

/// The driver of machines without a graphics card. It runs well what cards don't, and the other way
/// round.
bool DrawsOnProcessor();
