#pragma once

#include "engine/draw/Sprite.h"
#include "ui/binding/DataSubject.h"

/// The deck that the player plays with, kept up to date. Untagged: whether it is valid, its pro's
/// portrait, its class's colour and its name as title. "CurrentDeckIcon" tells whether the player
/// can change it or only look at it.
class CurrentDeckDataSubject : public DataSubject {
 public:
  static constexpr const char* DefaultCharacterSpriteKey = "Static/MissingCharacterSprite";

  void Created() override;
  void Started() override { Publish(); }
  void LanguageChanged() override { Publish(); }

 private:
  void Publish();

  Sprite _spriteEdit, _spritePreview;

  BOOST_DESCRIBE_CLASS(CurrentDeckDataSubject, (DataSubject), (), (), (_spriteEdit, _spritePreview))
};
