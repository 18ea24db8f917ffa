#pragma once

#include <string>

#include "engine/scene/Component.h"

class Image;
class Text;

/// The look of one of the deck builder's tabs, beside its toggle: label and ground change their
/// colours when it is chosen.
class DeckBuilderTabToggle : public Component {
 public:
  void ToggleState(bool inState);

  void Created() override;

 private:
  // Set in the template.
  Ref<Text> _text = MayBeMissing;
  Ref<Image> _selectedBacking = MayBeMissing;
  Color _colorTextActive, _colorTextInactive;
  std::string _textMaterialActive, _textMaterialInActive;  // text styles
  Color _colorBackgroundActive;
  Color _colorBackgroundInactive{0, 0, 0, 1};
  Seconds _fadeTime = 0.2;

  BOOST_DESCRIBE_CLASS(DeckBuilderTabToggle, (Component), (), (),
                       (_text, _selectedBacking, _colorTextActive, _colorTextInactive,
                        _textMaterialActive, _textMaterialInActive, _colorBackgroundActive,
                        _colorBackgroundInactive, _fadeTime))
};
