#pragma once

#include <memory>

#include "engine/scene/Component.h"

class Material;
class Mesh;
struct TypeInfo;

// In templates a material is a shader's name, or its settings:
// {"shader": "Halftone", "_Color": "lagoon", "_Color2": "mint"}.
namespace detail {
template <class T>
struct Shape;
template <>
struct Shape<std::shared_ptr<Material>> {
  static const TypeInfo& Get();
};
}  // namespace detail

/// Something that is drawn in the rectangle of its object: a picture, a text, a shape. Later
/// siblings cover earlier ones, children cover their parents.
class Graphic : public Component {
 public:
  explicit Graphic(Color color = {}) : _color(color) {}

  Color GetColor() const { return _color; }
  void SetColor(Color color);
  float Alpha() const { return _color.a; }
  void SetAlpha(float alpha) { SetColor(_color.WithAlpha(alpha)); }

  /// None is the plain picture. Others may share it: what only this graphic is to show is set on
  /// its `OwnMaterial`.
  const std::shared_ptr<Material>& GetMaterial() const { return _material; }
  void SetMaterial(std::shared_ptr<Material> material);
  Material& OwnMaterial();

  /// Whether fingers meet it or reach what is behind.
  bool BlocksTouches() const { return _blocksTouches; }
  void SetBlocksTouches(bool blocks) { _blocksTouches = blocks; }
  /// Whether the clips and masks around it cut it; an effect may fly over their edges.
  bool IsMaskable() const { return _maskable; }
  void SetMaskable(bool maskable);
  /// Whether a touch at this point of the world is on the graphic: by default, in its rectangle.
  virtual bool HitTest(Vec3 world) const;

  /// What it draws now, in the units of its rectangle.
  const std::shared_ptr<Mesh>& GetMesh();

 protected:
  /// Fills the empty mesh, in the units of the rectangle around its pivot. The colour is not its
  /// concern, see `MeshTint`.
  virtual void BuildMesh(Mesh& mesh) = 0;
  /// What the mesh is multiplied by when it is drawn. A graphic that paints its colours into the
  /// mesh returns white here, and calls `ChangeLook` in `ColorChanged`.
  virtual Color MeshTint() const { return _color; }
  virtual void ColorChanged() {}
  /// It looks different: the mesh is built anew before the next drawing. A new size needs no call.
  void ChangeLook();

 private:
  friend class Painter;
  friend class Shadow;

  Color _color;
  std::shared_ptr<Material> _material;
  bool _ownsMaterial = false;
  bool _blocksTouches = true;
  bool _maskable = true;

  std::shared_ptr<Mesh> _mesh;
  Box _meshBox;  // the rectangle it was built for
  bool _meshDue = true;

  BOOST_DESCRIBE_CLASS(Graphic, (Component),
                       (SetColor, SetAlpha, SetMaterial, SetBlocksTouches, SetMaskable), (),
                       (_color, _material, _blocksTouches, _maskable))
};

/// Draws the graphic beside it once more behind it: moved, in a colour of its own.
class Shadow : public Component {
 public:
  Color GetColor() const { return _color; }
  void SetColor(Color color);
  Vec2 Distance() const { return _distance; }
  void SetDistance(Vec2 distance);

  void Enabled() override { TellGraphic(); }
  void Disabled() override { TellGraphic(); }

 private:
  void TellGraphic();

  Color _color{0.08f, 0.13f, 0.24f, 0.28f};
  Vec2 _distance{0, -10};

  BOOST_DESCRIBE_CLASS(Shadow, (Component), (SetColor, SetDistance), (), (_color, _distance))
};
