/*
 * Fills the profile editor from one player record and opens a list of choices for each part of it.
 * The click handlers draw nothing in the editor themselves: LocalPlayerInfoUpdated leads through
 * FollowLocalPlayer back to Init, which sets every part again from the service's record.
 */
#include "menu/profile/CustomizeProfileScreen.h"

#include "core/ListenToAny.h"
#include "data/player/PlayerInfoService.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"
#include "menu/profile/PlayerProfileDataSubject.h"
#include "menu/profile/ProfileChoiceScreens.h"
#include "ui/screens/OverlayScreen.h"

REGISTER_COMPONENT(CustomizeProfileScreen);

void CustomizeProfileScreen::Created() {
  ListenToAny<LocalPlayerInfoUpdated>(*this, &CustomizeProfileScreen::FollowLocalPlayer);
}

void CustomizeProfileScreen::FollowLocalPlayer() {
  Init(GetService<PlayerInfoService>()->LocalPlayerInfo());
}

void CustomizeProfileScreen::Init(const PlayerInfoAndStats& playerInfo) {
  _playerData->SetPlayerData(playerInfo);
  _playerNameText->SetText(playerInfo.NameAndHash.ToString());
  const CustomProfileFavorites& favorites = playerInfo.Details.CustomProfile.Favorites;
  // By its record: a new tile would take the id 0 for what it shows already.
  _favoritePro->Init(GetService<ProfessionalDatabaseService>()->GetRecord(favorites.Pro));
  // A new tile stands at id 0 and type Pro, so these three are drawn even for id 0, because their
  // type differs.
  _favoriteSkin->Init(favorites.Skin, FavoriteType::Skin);
  _favoritePower->Init(favorites.Power, FavoriteType::Power);
  _favoriteFriend->Init(favorites.Friend, FavoriteType::Friend);
}

void CustomizeProfileScreen::Open() {
  _screen->Open();
}

void CustomizeProfileScreen::Close() {
  // Destruction is left to the overlay's callback, so that the window isn't gone before the
  // overlay reports it closed.
  _screen->Close([this] { GetObject().Destroy(); });
}

void CustomizeProfileScreen::OnClickEditTheme() {
  OpenProfileChoice<ScreenSelectPlayerCardTheme>(*this);
}

void CustomizeProfileScreen::OnClickEditTitle() {
  OpenProfileChoice<ScreenSelectPlayerTitle>(*this);
}

void CustomizeProfileScreen::OnClickEditFavorite(FavoriteType favoriteType) {
  OpenProfileChoice<ScreenSelectPlayerFavorite>(*this, favoriteType);
}
