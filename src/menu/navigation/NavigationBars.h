#pragma once

#include <span>
#include <vector>

#include "engine/scene/Component.h"

class Animator;
class Graphic;
class Image;
class PageScrollView;
class Text;
enum class MenuPage;

/// One tab of the bar at the menu's foot. The chosen one lights up, and its icon jumps.
class MainMenuNavButton : public Component {
 public:
  void ToggleState(bool isChosen);

 private:
  // Set in the template.
  Ref<Image> _image = MayBeMissing;
  Ref<Text> _text = MayBeMissing;
  Ref<Image> _selectedBar = MayBeMissing;
  Ref<Animator> _animatedIcon;  // "activate" leads to "idle_on", "inactivate" to "idle_off"
  Color _colorTextActive, _colorTextInactive, _colorButtonActive, _colorButtonInactive;
  Seconds _fadeTime = 0.2;

  BOOST_DESCRIBE_CLASS(MainMenuNavButton, (Component), (), (),
                       (_image, _text, _selectedBar, _animatedIcon, _colorTextActive,
                        _colorTextInactive, _colorButtonActive, _colorButtonInactive, _fadeTime))
};

/// The ground of the top bar, with the player's card. Each page has its colour; those of the two
/// that are seen blend. The shop has an awning there, which covers them as it comes in.
class DashboardHeader : public Component {
 public:
  /// `position` goes from 0, the first of the colours, to 1. There is at least one.
  static Color ColorAt(std::span<const Color> colors, float position);

  void Started() override;

 private:
  void Paint();
  /// How far right of the bar's left edge a page begins, in widths of the bar.
  float PlaceOf(MenuPage page) const;

  // Set in the template.
  std::vector<Color> _headerColors;
  Ref<Image> _headerImage;
  Ref<Rect> _headerContent;

  Ref<PageScrollView> _pages;

  BOOST_DESCRIBE_CLASS(DashboardHeader, (Component), (), (),
                       (_headerColors, _headerImage, _headerContent))
};
