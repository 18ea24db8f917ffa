#pragma once

#include <string>

#include "core/ServiceLocator.h"
#include "engine/draw/Sprite.h"
#include "engine/ui/touch/Pointer.h"

class Button;
class Graphic;
class Image;
class MultiToggle;
class Text;
class Toggle;
struct HidePercentageOverlayCommand;
struct HideRowLabelsCommand;
struct SetShowBoardPercentCommand;
struct ShowPercentageOverlayCommand;
struct ShowRowLabelsCommand;

// What is written on the house, and the settings by which the player has more or less of it.

/// Remembers when the player wants to see the rooms' chances: always, while he drags a card, or
/// never.
class ShowBoardPercentService : public Component, public IContainerService {
 public:
  static constexpr std::string_view ShowPercentPrefKey = "ShowBoardPercent";
  static constexpr std::string_view ShowPercentOnDragPrefKey = "ShowBoardPercentOnDrag";

  void Created() override;

  bool ShowBoardPercent() const;
  bool ShowBoardPercentOnDrag() const;
  /// The board follows at once.
  void SetShowPercent(bool show);
  void SetShowPercentOnDrag(bool show);

 private:
  void OnButton(const SetShowBoardPercentCommand& command);
};

/// Its object is there while the chances are always shown.
class PercentageOverlayShowHide : public Component {
 public:
  void Started() override;

 private:
  void OnShow(const ShowPercentageOverlayCommand&);
  void OnHide(const HidePercentageOverlayCommand&);

  BOOST_DESCRIBE_CLASS(PercentageOverlayShowHide, (Component), (), (), ())
};

/// A press asks for the opposite of what is set.
class PercentageOverlayButton : public Component, public PressHandler {
 public:
  void OnPointerDown(PointerEvent& event) override;

  BOOST_DESCRIBE_CLASS(PercentageOverlayButton, (Component), (), (), ())
};

/// The setting for the chances, as three choices: always, while dragging, never.
class SettingToggleBoardPercentages : public Component {
 public:
  void Enabled() override;
  void Started() override { Enabled(); }

 private:
  void OnMultiToggleChanged(int index);

  Ref<MultiToggle> _mToggle;

  BOOST_DESCRIBE_CLASS(SettingToggleBoardPercentages, (Component), (), (), (_mToggle))
};

/// The sign of a floor, at the house's left wall. A tap shows the floor's name.
class RowLabel : public Component {
 public:
  void Enabled() override;
  void SetVisible(bool visible);

 private:
  void OnShow(const ShowRowLabelsCommand&) { SetVisible(true); }
  void OnHide(const HideRowLabelsCommand&) { SetVisible(false); }

  Ref<Graphic> _image;
  Ref<Graphic> _fill;
  Ref<Button> _tooltipButton;

  BOOST_DESCRIBE_CLASS(RowLabel, (Component), (SetVisible), (), (_image, _fill, _tooltipButton))
};

/// The setting for those signs.
class SettingToggleRowLabels : public Component {
 public:
  void Enabled() override;

 private:
  void OnToggleChanged(bool on);

  Ref<Toggle> _toggle;

  BOOST_DESCRIBE_CLASS(SettingToggleRowLabels, (Component), (), (), (_toggle))
};

/// A floor that can be ticked: its frame and its name light up with the toggle beside it.
class PlayableBoundaryCheckboxToggle : public Component {
 public:
  void EachFrame() override;

 private:
  // Set in the template.
  Ref<Graphic> textBacking;
  Ref<Image> frameImage;
  Ref<Text> labelText;
  std::string textDefaultMat, textOntMat;  // text styles, for their outlines
  Sprite frameDefaultSprite, frameOnSprite;
  Color backingColorDefault, backingColorOn;
  Color textColorDefault, textColorOn;

  std::optional<bool> cachedIsOn;

  BOOST_DESCRIBE_CLASS(PlayableBoundaryCheckboxToggle, (Component), (), (),
                       (textBacking, frameImage, labelText, textDefaultMat, textOntMat,
                        frameDefaultSprite, frameOnSprite, backingColorDefault, backingColorOn,
                        textColorDefault, textColorOn))
};
