/*
 * Colours the tabs at the menu's foot and the top bar. A tab is told from outside whether it is
 * chosen. The header measures where the pages stand each time their scroll view reports a change,
 * and derives its colour and its left edge from that alone.
 */
#include "menu/navigation/NavigationBars.h"

#include <map>

#include "engine/motion/Animator.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/PageScrollView.h"
#include "menu/navigation/MainMenuNavigation.h"
#include "ui/ways/GoTo.h"

REGISTER_COMPONENT(MainMenuNavButton);
REGISTER_COMPONENT(DashboardHeader);

void MainMenuNavButton::ToggleState(bool isChosen) {
  if (_image) TintTo(*_image, isChosen ? _colorButtonActive : _colorButtonInactive, _fadeTime);
  if (_text) TintTo(*_text, isChosen ? _colorTextActive : _colorTextInactive, _fadeTime);
  if (_selectedBar) FadeTo(*_selectedBar, isChosen ? 1 : 0, _fadeTime);
  _animatedIcon->Play(isChosen ? "activate" : "inactivate");
}

// Three colours and position 0.25 give place 0.5, halfway between the first two. At position 1
// floor and ceil both give the last index, so nothing past the end is read.
Color DashboardHeader::ColorAt(std::span<const Color> colors, float position) {
  const float place =
      std::isfinite(position) ? std::clamp(position, 0.f, 1.f) * float(colors.size() - 1) : 0;
  return Lerp(colors[size_t(std::floor(place))], colors[size_t(std::ceil(place))],
              place - std::floor(place));
}

void DashboardHeader::Started() {
  _pages = FindAbove<MainMenuNavigation>()->ScrollSnap();
  _pages->changed.Add(this, &DashboardHeader::Paint);
  Paint();
}

// Measured against the parent, since Paint moves this object's own left edge.
float DashboardHeader::PlaceOf(MenuPage page) const {
  const Rect& bar = GetObject().Parent()->GetRect();
  const Rect& rect = _pages->Page(int(page)).GetRect();
  return (bar.ToLocal(rect.ToWorld(Vec3(rect.LocalBox().x, 0))).x - bar.LocalBox().x) / bar.Width();
}

void DashboardHeader::Paint() {
  // From left to right; there are two at most.
  std::map<float, Color> seen;
  // Pages at -0.25 and 0.75 give position 0.25: a quarter of the way from the left colour to the
  // right one.
  for (size_t i = 0; i < _headerColors.size(); ++i) {
    const float place = PlaceOf(MenuPage(i));
    if (std::abs(place) < 1) seen[place] = _headerColors[i];
  }
  std::vector<Color> colors;
  for (const auto& [place, color] : seen) colors.push_back(color);
  if (!colors.empty()) _headerImage->SetColor(ColorAt(colors, -seen.begin()->first));

  // With the shop at -0.75 a quarter of the width is covered, at 0 all of it.
  const float covered =
      std::clamp(PlaceOf(MenuPage::Shop) + 1, 0.f, 1.f) * GetObject().Parent()->GetRect().Width();
  // What it shows stays where it is.
  GetRect().SetOffsets({covered, GetRect().OffsetMin().y}, GetRect().OffsetMax());
  _headerContent->SetOffsets({-covered, 0}, {0, 0});
}
