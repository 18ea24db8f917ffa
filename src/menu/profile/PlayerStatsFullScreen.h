#pragma once

#include <map>
#include <string>
#include <vector>

#include "core/scenes/CoversMenu.h"
#include "engine/draw/Sprite.h"
#include "menu/profile/PlayerFavoriteView.h"
#include "protocol/collection/DeckModel.h"
#include "protocol/players/PlayerInfoAndStats.h"
#include "ui/screens/WidgetOwner.h"

class Button;
class Graphic;
class LayoutElement;
class OverlayScreen;
class PlayerProfileDataSubject;
class WidgetRanking;

/// One card of a deck's banner.
class DeckCardThumb : public Component {
 public:
  Ref<Image> BG, CardImage;

 private:
  BOOST_DESCRIBE_CLASS(DeckCardThumb, (Component), (BG, CardImage), (), ())
};

/// A deck at a glance: its pro, and its cards in small, on the class's colour. A tap shows the
/// cards.
class DeckBannerSimple : public Component {
 public:
  /// Without cards it can't be tapped.
  void Init(const DeckModel& record, const std::string& playerName);
  void OpenPreview();

 private:
  // Set in the template.
  Ref<Image> _proThumbnail;
  Ref<Graphic> _classColorBacking;
  Ref<Object> _deckCards;
  Sprite _friendBacking, _powerBacking;
  Ref<Button> _button;

  DeckModel _deck;
  std::string _playerName;

  BOOST_DESCRIBE_CLASS(DeckBannerSimple, (Component), (OpenPreview), (),
                       (_proThumbnail, _classColorBacking, _deckCards, _friendBacking,
                        _powerBacking, _button))
};

/// A player's whole profile: theme, handle and title, rank, deck, favourites, and the figures of
/// every mode. The player's own leads to its editor, and follows what is changed there.
class PlayerStatsFullScreen : public WidgetOwner, public ICoversMenu {
 public:
  void Init(const PlayerInfoAndStats& playerInfo);
  void Open();
  void Close() override;
  void CopyPlayerIDToClipboard();
  void OnClickEditProfile();

  void Enabled() override;

 private:
  void Show();
  void ShowTheme();
  void PublishFigures();
  void SetFavorites(const CustomProfileFavorites& favorites);
  void SetFavorite(int32_t recordId, FavoriteType type);
  void SizeFavoritesArea();
  void FetchDeck();
  bool IsLocalPlayer() const;

  // Set in the template.
  Ref<OverlayScreen> _screen;
  Ref<PlayerProfileDataSubject> _playerData;  // its observers draw the theme and all figures
  Ref<Text> _playerName;
  Ref<WidgetRanking> _rankingWidget;
  Ref<Object> _IDCopiedConfirmation, _editProfileButton;
  Ref<DeckBannerSimple> _currentDeck;
  Ref<Object> _favoritesSectionRoot;
  Ref<LayoutElement> _favoritesArea;
  Ref<Rect> _favoritesLayout;
  Template<PlayerFavoriteView> _favoriteTemplate;
  float _favoritesScale = 1;  // of the area's height, which is 250 for all four

  PlayerInfoAndStats _player;
  DeckModel _othersDeck;  // no service keeps it
  std::map<FavoriteType, Ref<PlayerFavoriteView>> _favoriteViews;

  BOOST_DESCRIBE_CLASS(PlayerStatsFullScreen, (WidgetOwner),
                       (Close, CopyPlayerIDToClipboard, OnClickEditProfile), (),
                       (_screen, _playerData, _playerName, _rankingWidget, _IDCopiedConfirmation,
                        _editProfileButton, _currentDeck, _favoritesSectionRoot, _favoritesArea,
                        _favoritesLayout, _favoriteTemplate, _favoritesScale))
};
