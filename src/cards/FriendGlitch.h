#pragma once

#include <memory>

#include "engine/scene/Component.h"

class Image;
class Material;
class SpineCharacter;

/// The glitch that a friend in a room may suffer: its character, or the picture in its place,
/// flashes, tears and jerks until it is over. The times and sizes of that are the material's.
class FriendGlitch : public Component {
 public:
  void Begin();
  void End();
  /// At once, without a last flash.
  void Clear();
  bool IsOn() const { return _isOn; }

  void Enabled() override { _isOn ? Begin() : Clear(); }

 private:
  Task Tear();
  Task Heal();
  Task Flash(std::shared_ptr<Material> material);

  // Set in the template.
  std::shared_ptr<Material> glitchMaterial;
  Ref<SpineCharacter> _character;
  Ref<Image> characterImage;
  Ref<Object> _glitchEchoes;  // copies of the character, behind it

  bool _isOn = false;
  std::shared_ptr<Material> _torn;  // that it wears
  TaskHandle _glitch;               // its beginning, its loop or its end

  BOOST_DESCRIBE_CLASS(FriendGlitch, (Component), (), (),
                       (glitchMaterial, _character, characterImage, _glitchEchoes))
};
