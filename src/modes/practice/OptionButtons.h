#pragma once

#include <string>

#include "engine/scene/Component.h"
#include "protocol/lobby/GameModes.h"
#include "ui/binding/PictureLoad.h"

class Button;
class Graphic;
class GroupFade;
class Image;
class Text;

enum class Animated { No, Yes };

/// A game mode to choose for a practice or a friend match.
class MatchOptionsModeButton : public Component {
 public:
  void SetSelected(bool on, Animated animated);
  void SetInteractable(bool interactable);

  GameMode ModeOption = GameMode::None;
  bool IsSelected = false;
  Ref<::Button> Button;

 private:
  // Set in the template.
  Ref<Graphic> _dropBorder, _border, _headerDivider;
  Color _borderDeselectedColor{0.5f, 0.5f, 0.5f}, _borderSelectedColor{1, 0, 1};
  Color _headerDeselectedColor{0, 0, 0}, _headerSelectedColor{1, 1, 1};
  std::string _textDeselectedMaterial, _textSelectedMaterial;
  Ref<Rect> _halftone;
  Ref<Text> _header, _desc;

  BOOST_DESCRIBE_CLASS(MatchOptionsModeButton, (Component), (ModeOption, Button), (),
                       (_dropBorder, _border, _headerDivider, _borderDeselectedColor,
                        _borderSelectedColor, _headerDeselectedColor, _headerSelectedColor,
                        _textDeselectedMaterial, _textSelectedMaterial, _halftone, _header, _desc))
};

/// A pro to practise against. The chosen one steps forward, the others are pale; a locked one tells
/// the level that brings it.
class MatchOpponentProButton : public Component {
 public:
  /// What differs between the chosen pro and the others.
  struct Look {
    float lighten = 0;  ///< white in the portrait
    Color nameColor;
    std::string nameMaterial;
    float portraitScale = 1;
    Color portraitColor;
    float nameTop = 0.3f;  ///< where the name ends and the portrait begins, 0 to 1 from the foot
  };

  void Enabled() override { SetSelected(IsSelected, Animated::Yes); }

  void SetSelected(bool on, Animated animated);
  void SetLocked(bool locked, int unlockLevelRequirement);
  void SetProfessionalImageAndNameAsync(int32_t proId);

  bool IsSelected = false;
  Ref<Button> button;

 private:
  // Set in the template.
  Ref<Image> _proImg;
  Ref<Text> _nameText;
  Ref<Graphic> _ground;
  Seconds _transitionTime = 0.1;
  Ref<Object> _lockedRoot, _unlockedRoot;
  Ref<Text> _lockedText;
  Ref<GroupFade> _backingOn;
  Ref<Graphic> _backingOff;
  Ref<Rect> _proMaskRect;
  Look _selected, _deselected;

  PictureLoad _portrait;

  BOOST_DESCRIBE_CLASS(MatchOpponentProButton, (Component), (button), (),
                       (_proImg, _nameText, _ground, _transitionTime, _lockedRoot, _unlockedRoot,
                        _lockedText, _backingOn, _backingOff, _proMaskRect, _selected, _deselected))
};
