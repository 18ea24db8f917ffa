#pragma once

#include <span>
#include <string>
#include <string_view>

#include "engine/Math.h"

/// One way of painting graphics: what it is called, its settings and its code. A new one needs an
/// entry in the table of Shader.cpp only.
struct Shader {
  /// What the common program does for a graphic, so that it needn't break the draw run.
  enum class Effect { Picture, Grayscale, Glow, Shadow, Silhouette, Own };

  struct Default {
    std::string_view name;
    Vec4 value;
  };

  std::string_view name;
  Effect effect = Effect::Own;
  std::span<const Default> defaults;
  /// For `Own`: `vec4 Paint()` and the settings that it reads, as uniforms.
  std::string_view code;

  static std::span<const Shader> All();
  /// An unknown name gives the plain picture, with a line in the log.
  static const Shader& Find(std::string_view name);
};

/// Which triangles a program can fill: all, or only one kind. A driver that draws on the processor
/// computes every branch of the common program for every pixel. A `Picture` comes from one texture,
/// is neither grey nor a silhouette, and doesn't repeat.
enum class Brush : uint8_t { Any, Color, Picture };

/// A driver that draws on the processor is slow with whatever crosses the viewport's border, so
/// there the viewport is this many times as large as the target, which lies in its middle.
constexpr int kProcessorReach = 3;

/// What a program is made of.
struct ShaderOptions {
  bool onProcessor = false;
  /// Whether the driver chooses among the textures by their number. Only newer versions of the
  /// language allow it, and only software drivers do it well.
  bool byNumber = false;
  int textures = 1;
  /// Masks cost a look at one more texture for every pixel.
  bool masked = false;
  /// A shader's code; empty for the plain picture.
  std::string_view paint;
  Brush brush = Brush::Any;
};
std::string VertexCode(const ShaderOptions& options);
std::string FragmentCode(const ShaderOptions& options);
