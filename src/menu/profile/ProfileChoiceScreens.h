#pragma once

#include <functional>

#include "core/scenes/CoversMenu.h"
#include "core/scenes/ScreenManager.h"
#include "data/player/PlayerProfileCustomizationService.h"
#include "ui/kit/scrolling/SmartScrollRect.h"
#include "ui/screens/WidgetOwner.h"

class Button;
class OverlayScreen;
class Text;

/// A window with all that the player can choose for one part of his profile.
class ProfileChoiceScreen : public WidgetOwner, public ICoversMenu {
 public:
  void Open();
  void Close() override;
  void SetOnClose(std::function<void()> action) { _actionClosed = std::move(action); }

 protected:
  /// `show` gets an option and one of the choices. Few of them get a lower window. What the player
  /// has scrolled to stays when he has got more.
  template <class Option, class Choice, class Show>
  void List(const std::vector<Choice>& choices, Show show) {
    _scroll->RepositionAction = [choices, show](int index, Rect& cell) {
      std::invoke(show, *cell.Get<Option>(), choices[size_t(index)]);
    };
    ShowOptions(int(choices.size()));
  }
  virtual void Opened() {}

  Ref<SmartScrollRect> _scroll;
  Ref<Object> _noneYet;

 private:
  void ShowOptions(int count);

  Ref<OverlayScreen> _screen;
  Template<Button> _btnTemplate;
  Ref<Rect> _frame;
  float _greatestHeight = 1840;
  std::function<void()> _actionClosed;

  BOOST_DESCRIBE_CLASS(ProfileChoiceScreen, (WidgetOwner), (Close), (_scroll, _noneYet),
                       (_screen, _btnTemplate, _frame, _greatestHeight))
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

  BOOST_DESCRIBE_CLASS(ScreenSelectPlayerCardTheme, (ProfileChoiceScreen), (), (), ())
};

class ScreenSelectPlayerTitle : public ProfileChoiceScreen {
 public:
  /// Lists the player's titles.
  void Init();

  void Enabled() override;

  BOOST_DESCRIBE_CLASS(ScreenSelectPlayerTitle, (ProfileChoiceScreen), (), (), ())
};

/// Lists "none", and then what the player owns of one kind. Once open, it scrolls to the favourite.
class ScreenSelectPlayerFavorite : public ProfileChoiceScreen {
 public:
  void Init(FavoriteType type);

  void Enabled() override;

 private:
  void Opened() override;
  void Show();
  void ListPros();
  void ListSkins();
  void ListCards();

  // Set in the template.
  Ref<Text> _screenTitle;
  float _scrollMargin = 55;  // from the window's upper edge to the favourite's middle

  FavoriteType _type = FavoriteType::Pro;
  std::vector<int32_t> _ids;  // 0 is "none"

  BOOST_DESCRIBE_CLASS(ScreenSelectPlayerFavorite, (ProfileChoiceScreen), (), (),
                       (_screenTitle, _scrollMargin))
};
