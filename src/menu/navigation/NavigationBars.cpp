#include "menu/navigation/NavigationBars.h"

#include "engine/motion/Animator.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/PageScrollView.h"
#include "menu/navigation/MainMenuNavigation.h"

REGISTER_COMPONENT(MainMenuNavButton);
REGISTER_COMPONENT(DashboardHeader);

void MainMenuNavButton::ToggleState(bool isChosen) {
  if (_image) TintTo(*_image, isChosen ? _colorButtonActive : _colorButtonInactive, _fadeTime);
  if (_text) TintTo(*_text, isChosen ? _colorTextActive : _colorTextInactive, _fadeTime);
  if (_selectedBar) FadeTo(*_selectedBar, isChosen ? 1 : 0, _fadeTime);
  _animatedIcon->Play(isChosen ? "activate" : "inactivate");
}

Color DashboardHeader::ColorAt(std::span<const Color> colors, float position) {
  const float place =
      std::isfinite(position) ? std::clamp(position, 0.f, 1.f) * float(colors.size() - 1) : 0;
  return Lerp(colors[size_t(std::floor(place))], colors[size_t(std::ceil(place))],
              place - std::floor(place));
}

void DashboardHeader::Started() {
  PageScrollView& pages = *FindAbove<MainMenuNavigation>()->ScrollSnap();
  pages.changed.Add(this, &DashboardHeader::Paint);
  Paint(pages.NormalizedPosition());
}

void DashboardHeader::MakeRoomForShop() {
  const Rect& bar = GetObject().Parent()->GetRect();
  const auto& pages = FindAbove<MainMenuNavigation>()->ScrollSnap();
  const Rect& shop = pages->Page(int(MenuPage::Shop)).GetRect();
  const float end = bar.ToLocal(shop.ToWorld(Vec3(shop.LocalBox().Right(), 0))).x;
  const float covered = std::clamp(end - bar.LocalBox().x, 0.f, bar.Width());
  // What it shows stays where it is.
  GetRect().SetOffsets({covered, GetRect().OffsetMin().y}, GetRect().OffsetMax());
  _headerContent->SetOffsets({-covered, 0}, {0, 0});
}

void DashboardHeader::Paint(Vec2 position) {
  if (!_headerColors.empty()) _headerImage->SetColor(ColorAt(_headerColors, position.x));
  MakeRoomForShop();
}
