#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Math.h"
#include "engine/draw/Sprite.h"

struct Shader;

/// How a graphic is painted when its picture alone won't do: the name of a shader and its settings.
/// Graphics share a material, and a change shows on all of them; one that wants its own takes a
/// `Copy`, which costs next to nothing until it is changed.
///
///     auto material = std::make_shared<Material>("Halftone");
///     material->SetColor("_Color", dark);
///     material->SetTextureScale("_HalftonePattern", {12, 6});
///
/// The shaders and their settings:
/// - "Picture": `_Color` tints, as in all the others unless said otherwise.
/// - "Grayscale": a white graphic keeps its colours, a black one is grey; `_Lighten` adds white.
/// - "Glow": adds its light to what is behind.
/// - "Shadow": the graphic with its silhouette behind it, moved by `_ShadowOffset` (units), in
///   `_ShadowColor`.
/// - "Halftone": dots between two colours, `_Color` below and `_Color2` above; `_HalftonePattern`
///   holds the dots (without one they are drawn), its scale says how many there are.
/// - "Bag": the bag `_Bag` (or the graphic's own picture), its sea green dyed in `_Color`, with
///   `_Friend` printed on it at `_FriendPlace` (x, y, width, height from 0 to 1).
/// - "Tiled": `_MainTex` (or the graphic's own picture) side by side, `_Tile` times a unit. The
///   position counts `_Scale` times; `_Offset` times `_Speed` moves it.
/// - "Stripes": slanted stripes in `_Color`, `_Color2` between them; `Stripe_Thickness` 0 to 1.
///   `_Tile` is their number.
/// - "Glitch": rows torn `_OffsetAmount` times the width apart, as `_DistortTex` says; broken
///   colours by `_HardMixOpacity` and `_PatternOverlayOpacity`; white by `_FlashPct`.
/// The first four are drawn together with all other pictures; each of the others costs a draw run.
class Material {
 public:
  explicit Material(std::string_view shader = "Picture");
  Material(const Material&) = delete;
  Material& operator=(const Material&) = delete;

  std::shared_ptr<Material> Copy() const;
  std::string_view ShaderName() const;

  /// What was never set has the shader's own value. Names that it doesn't know are kept.
  float GetFloat(std::string_view name) const { return GetVector(name).x; }
  Vec4 GetVector(std::string_view name) const;
  Color GetColor(std::string_view name) const;
  Sprite GetTexture(std::string_view name) const;
  Vec2 GetTextureScale(std::string_view name) const;
  Vec2 GetTextureOffset(std::string_view name) const;
  bool Has(std::string_view name) const;

  /// A float fills all parts of a setting that is a vector.
  void SetFloat(std::string_view name, float value) {
    SetVector(name, {value, value, value, value});
  }
  void SetVector(std::string_view name, Vec4 value);
  void SetColor(std::string_view name, Color value) {
    SetVector(name, {value.r, value.g, value.b, value.a});
  }
  /// A part of an atlas serves as well as a texture of its own.
  void SetTexture(std::string_view name, const Sprite& sprite);
  void SetTextureScale(std::string_view name, Vec2 scale);
  void SetTextureOffset(std::string_view name, Vec2 offset);

  /// Settings for every shader that asks for them, such as `_GameTime`.
  static void SetGlobalFloat(std::string_view name, float value);
  static float GetGlobalFloat(std::string_view name);

  const Shader& GetShader() const { return *_shader; }
  /// The highest number of changes of any material: when it stands still, none has changed.
  static uint64_t LatestRevision();

 private:
  struct Setting {
    std::string name;
    Vec4 value;
    Sprite texture;
    Vec2 scale{1, 1}, offset;
  };
  using Settings = std::vector<Setting>;

  Setting& Change(std::string_view name);
  const Setting* Find(std::string_view name) const;
  Vec4 Default(std::string_view name) const;

  const Shader* _shader;
  // Shared by copies until one of them changes.
  std::shared_ptr<Settings> _settings;
};
