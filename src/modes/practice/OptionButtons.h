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
  Ref<Graphic> DropBorder, Border, HeaderDivider;
  Color _borderDeselectedColor{0.5f, 0.5f, 0.5f}, _borderSelectedColor{1, 0, 1};
  Color _headerDeselectedColor{0, 0, 0}, _headerSelectedColor{1, 1, 1};
  std::string _TextDeselectedMaterial, _TextSelectedMaterial;
  Ref<Rect> Halftone;
  Ref<Text> Header, Desc;

  BOOST_DESCRIBE_CLASS(MatchOptionsModeButton, (Component), (ModeOption, Button), (),
                       (DropBorder, Border, HeaderDivider, _borderDeselectedColor,
                        _borderSelectedColor, _headerDeselectedColor, _headerSelectedColor,
                        _TextDeselectedMaterial, _TextSelectedMaterial, Halftone, Header, Desc))
};

/// A pro to practise against. The chosen one steps forward; a locked one is grey, and tells the
/// level that brings it.
class MatchOpponentProButton : public Component {
 public:
  /// What differs between the chosen pro and the others.
  struct Look {
    float lighten = 0;  ///< of a grey portrait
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
  Ref<Image> proImg;
  Ref<Text> nameText;
  Ref<Graphic> _ground;
  Seconds transitionTime = 0.1;
  Ref<Object> _lockedRoot, _unlockedRoot;
  Ref<Text> _lockedText;
  Ref<GroupFade> backingOn;
  Ref<Graphic> backingOff;
  Ref<Rect> proMaskRect;
  Look _selected, _deselected;

  PictureLoad _portrait;

  BOOST_DESCRIBE_CLASS(MatchOpponentProButton, (Component), (button), (),
                       (proImg, nameText, _ground, transitionTime, _lockedRoot, _unlockedRoot,
                        _lockedText, backingOn, backingOff, proMaskRect, _selected, _deselected))
};
