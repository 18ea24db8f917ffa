#pragma once

#include <memory>

#include "engine/scene/Component.h"

class Material;
class Mesh;

/// Something that is drawn in the rectangle of its object: a picture, a text, a shape. Later siblings
/// cover earlier ones, children cover their parents.
class Graphic : public Component {
 public:
  Color GetColor() const { return _color; }
  void SetColor(Color color);
  /// None is the plain picture.
  const std::shared_ptr<Material>& GetMaterial() const { return _material; }
  void SetMaterial(std::shared_ptr<Material> material);

  /// Whether fingers meet it or reach what is behind.
  bool BlocksTouches() const { return _blocksTouches; }
  void SetBlocksTouches(bool blocks) { _blocksTouches = blocks; }
  /// Whether a touch at this point of the world is on the graphic: by default, in its rectangle.
  virtual bool HitTest(Vec3 world) const;

 protected:
  /// Fills the mesh, in the units of the rectangle around its pivot.
  virtual void BuildMesh(Mesh& mesh) = 0;
  /// It looks different: the mesh is built anew before the next drawing.
  void ChangeLook() { _meshDue = true; }

 private:
  Color _color;
  std::shared_ptr<Material> _material;
  bool _blocksTouches = true;
  bool _meshDue = true;

  BOOST_DESCRIBE_CLASS(Graphic, (Component), (SetColor, SetBlocksTouches), (),
                       (_color, _blocksTouches))
};
