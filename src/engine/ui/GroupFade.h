#pragma once

#include "engine/draw/Affine.h"
#include "engine/scene/Component.h"

/// Fades or tints a whole branch, makes its controls inert, or lets touches through it: switches
/// that know nothing of each other. Groups inside groups multiply their alphas and tints, and a
/// branch responds (or blocks) only while all groups around it let it.
class GroupFade : public Component {
 public:
  /// How a branch that gives way under a finger is drawn: moved, about its middle in another size,
  /// and darker. Layouts, animations and touches have it where it was.
  struct Give {
    Vec2 offset;
    float scale = 1;
    float tone = 1;
    bool operator==(const Give&) const = default;
  };
  float Alpha() const { return _alpha; }
  void SetAlpha(float alpha);
  /// Something else shows how far its alpha is, as an `Iris` does: it is drawn solid meanwhile.
  void SetSolid(bool solid);
  /// Everything below keeps its own hue, and its own colour for whoever asks for it or changes it.
  Color Tint() const { return _tint; }
  void SetTint(Color tint);
  /// What the colours of the branch are multiplied by when it is drawn.
  Color DrawnTint() const;
  /// Controls below keep their own switch; they look and act as off while this is.
  bool Interactable() const { return _interactable; }
  void SetInteractable(bool interactable);
  /// They act as off at once, but look so only after `SetInteractable(false)`, or when touched.
  void SetInert();
  bool BlocksTouches() const { return _blocksTouches; }
  void SetBlocksTouches(bool blocks) { _blocksTouches = blocks; }
  void SetGive(const Give& give);
  /// Where it is drawn, from where it is.
  Affine Displacement() const;

  /// What all groups on the object and above make together.
  static float AlphaOf(const Object& object);
  static bool LetsInteract(const Object& object);

  void Enabled() override;
  void Disabled() override;

 private:
  void TellControls();

  float _alpha = 1;
  Color _tint;
  bool _solid = false;
  bool _interactable = true;
  bool _isUnseen = false;  // nothing shows yet that it isn't
  bool _blocksTouches = true;
  Give _give;

  BOOST_DESCRIBE_CLASS(GroupFade, (Component), (SetAlpha, SetInteractable, SetBlocksTouches), (),
                       (_alpha, _interactable, _blocksTouches))
};
