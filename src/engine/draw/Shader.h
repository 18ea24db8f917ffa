#pragma once

#include <span>
#include <string>
#include <string_view>

#include "engine/Math.h"

/// One way of painting graphics: what it is called, its settings and its code. A new one needs an
/// entry in the table of Shader.cpp only.
struct Shader {
  /// What the common program does for a graphic, so that it needn't break the draw run.
  enum class Effect { Picture, Grayscale, Glow, Shadow, Own };

  struct Default {
    std::string_view name;
    Vec4 value;
  };

  std::string_view name;
  Effect effect = Effect::Own;
  std::span<const Default> defaults;
  /// For `Own`: `vec4 Paint()` and the settings that it reads, as uniforms.
  std::string_view code;

  /// An unknown name gives the plain picture, with a line in the log.
  static const Shader& Find(std::string_view name);
};

/// The two halves of every program. `textures` is how many it can choose from, `paint` a shader's
/// code, empty for the plain picture. With `byNumber` the driver chooses, which only newer versions of
/// the language allow, and only software drivers do well.
std::string VertexCode(bool byNumber);
std::string FragmentCode(bool byNumber, int textures, std::string_view paint);
