#pragma once

#include "core/scenes/CoversMenu.h"
#include "menu/profile/PlayerFavoriteView.h"
#include "protocol/players/PlayerInfoAndStats.h"

class OverlayScreen;
class PlayerProfileDataSubject;

/// The editor of the player's profile: theme, title and four favourites, each with a list to choose
/// from. It shows a choice once the server has taken it.
class CustomizeProfileScreen : public Component, public ICoversMenu {
 public:
  void Init(const PlayerInfoAndStats& playerInfo);
  void Open();
  void Close() override;

  void OnClickEditTheme();
  void OnClickEditTitle();
  void OnClickEditFavorite(FavoriteType favoriteType);

  void Created() override;

 private:
  void FollowLocalPlayer();

  // Set in the template.
  Ref<OverlayScreen> _screen;
  Ref<PlayerProfileDataSubject> _playerData;  // its observers draw the theme and the title
  Ref<Text> _playerNameText;
  Ref<PlayerFavoriteView> _favoritePro, _favoriteSkin, _favoritePower, _favoriteFriend;

  BOOST_DESCRIBE_CLASS(CustomizeProfileScreen, (Component),
                       (Close, OnClickEditTheme, OnClickEditTitle, OnClickEditFavorite), (),
                       (_screen, _playerData, _playerNameText, _favoritePro, _favoriteSkin,
                        _favoritePower, _favoriteFriend))
};
