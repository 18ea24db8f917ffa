#pragma once

#include <functional>

#include "core/scenes/CoversMenu.h"
#include "core/scenes/ScreenManager.h"
#include "data/player/PlayerProfileCustomizationService.h"
#include "ui/screens/WidgetOwner.h"

class OverlayScreen;
class PlayerCardFavoriteOption;
class PlayerCardThemeOption;
class PlayerCardTitleOption;
class ScrollView;
class Text;

/// A window with all that the player can choose for one part of his profile.
class ProfileChoiceScreen : public WidgetOwner, public ICoversMenu {
 public:
  void Open();
  void Close() override;
  void SetOnClose(std::function<void()> action) { _actionClosed = std::move(action); }

 protected:
  virtual void Opened() {}
  virtual bool HasChoice() const { return _options->GetObject().ChildCount() > 0; }
  /// Few options get a lower window. Also when some come after it has opened.
  void FitWindow();

  Ref<Rect> _options;

 private:
  Ref<OverlayScreen> _screen;
  Ref<Rect> _frame;
  Ref<Object> _noneYet;
  float _greatestHeight = 1840;
  std::function<void()> _actionClosed;

  BOOST_DESCRIBE_CLASS(ProfileChoiceScreen, (WidgetOwner), (Close), (_options),
                       (_screen, _frame, _noneYet, _greatestHeight))
};

/// Opens one of those below; `what` is for its `Init`.
template <std::derived_from<ProfileChoiceScreen> Screen, class... What>
void OpenProfileChoice(const Component& context, What... what) {
  context.GetService<ScreenManager>()->Get<Screen>([what...](Screen& screen) {
    screen.GetObject().SetActive(true);
    screen.Init(what...);
    screen.Open();
  });
}

class ScreenSelectPlayerCardTheme : public ProfileChoiceScreen {
 public:
  /// Lists the player's themes.
  void Init();

  void Enabled() override;

 private:
  Template<PlayerCardThemeOption> _btnTemplate;

  BOOST_DESCRIBE_CLASS(ScreenSelectPlayerCardTheme, (ProfileChoiceScreen), (), (), (_btnTemplate))
};

class ScreenSelectPlayerTitle : public ProfileChoiceScreen {
 public:
  /// Lists the player's titles.
  void Init();

  void Enabled() override;

 private:
  Template<PlayerCardTitleOption> _btnTemplate;

  BOOST_DESCRIBE_CLASS(ScreenSelectPlayerTitle, (ProfileChoiceScreen), (), (), (_btnTemplate))
};

/// Lists "none", and then what the player owns of one kind. Once open, it scrolls to the favourite.
class ScreenSelectPlayerFavorite : public ProfileChoiceScreen {
 public:
  void Init(FavoriteType type);

  void Enabled() override;

 private:
  void Opened() override;
  /// Besides "none".
  bool HasChoice() const override { return _options->GetObject().ChildCount() > 1; }
  void Show();
  void ListPros();
  void ListSkins();
  void ListCards();

  // Set in the template.
  Template<PlayerCardFavoriteOption> _btnTemplate;
  Ref<Text> _screenTitle;
  Ref<ScrollView> _scroll;
  float _scrollMargin = 55;  // from the window's upper edge to the favourite's middle

  FavoriteType _type = FavoriteType::Pro;

  BOOST_DESCRIBE_CLASS(ScreenSelectPlayerFavorite, (ProfileChoiceScreen), (), (),
                       (_btnTemplate, _screenTitle, _scroll, _scrollMargin))
};
