/*
 * Holds the themes and titles for decorating a profile, and sends what the player chooses.
 * `Choose` sends a choice as a wish, and `ShowWishes` lays the open wishes over the profile that
 * `PlayerInfoService` keeps, so that it shows before the server has answered. An answer or a
 * failure has the profile read again. When that arrives, `ShowWishes` runs once more, so that
 * older data doesn't hide a wish that is still open.
 */
#include "data/player/PlayerProfileCustomizationService.h"

#include "core/ListenToAny.h"
#include "core/analytics/AnalyticsWrapper.h"
#include "data/player/PlayerInfoService.h"
#include "engine/Log.h"
#include "engine/reflect/EnumName.h"
#include "engine/reflect/Register.h"

REGISTER_ENUM(FavoriteType, Pro, Skin, Friend, Power);

REGISTER_DATABASE_SERVICE(PlayerProfileCustomizationService);

int32_t CustomProfileFavorites::*FavoriteField(FavoriteType type) {
  using All = CustomProfileFavorites;
  // The value of the enum is the index, so the order must be that of `FavoriteType`: `Power` is 3
  // and gets the fourth field. The index isn't checked, and a new kind needs its entry here.
  static constexpr int32_t All::*kFields[] = {&All::Pro, &All::Skin, &All::Friend, &All::Power};
  return kFields[size_t(type)];
}

void PlayerProfileCustomizationService::Initialize() {
  Listen(&PlayerProfileCustomizationService::OnActiveThemes);
  Listen(&PlayerProfileCustomizationService::OnPlayerThemes);
  Listen(&PlayerProfileCustomizationService::OnTitles);
  ListenToAny<SetPlayerThemeResponse, SetPlayerTitleResponse, SetPlayerFavoritesResponse>(
      *this, &PlayerProfileCustomizationService::ReadProfile);
  // While a choice is unanswered, a profile that arrives is older than it.
  ListenToAny<LocalPlayerInfoUpdated>(*this, &PlayerProfileCustomizationService::ShowWishes);
}

std::vector<AnyCommand> PlayerProfileCustomizationService::GetStartupCommands() {
  return {GetActiveThemesRequest{}, GetPlayerThemesRequest{}, GetPlayerTitlesRequest{}};
}

void PlayerProfileCustomizationService::OnActiveThemes(const GetActiveThemesResponse& response) {
  _activeThemes = response.Themes;
  ExecuteLoad();
}

void PlayerProfileCustomizationService::OnPlayerThemes(const GetPlayerThemesResponse& response) {
  if (_playerThemes) {
    // Publishes one event for each number above the old one, from the highest down: from 3 themes
    // to 5 it sends 5, then 4. This must happen before the old list is replaced. The first list
    // after loading only sets the start.
    for (size_t count = response.Themes.size(); count > _playerThemes->size(); --count) {
      AnalyticsWrapper::PublishAnalyticsEvent(
          *this, AnalyticsWrapper::ProfilesOwned + std::to_string(count));
    }
  }
  _playerThemes = response.Themes;
  ExecuteLoad();
}

void PlayerProfileCustomizationService::OnTitles(const GetPlayerTitlesResponse& response) {
  _titles = response.Titles;
  ExecuteLoad();
}

void PlayerProfileCustomizationService::ReadProfile() {
  GetService<PlayerInfoService>()->RequestLocalPlayerInfo();
}

template <Command Answer>
Asked<Answer> PlayerProfileCustomizationService::Choose(const AnyCommand& request) {
  // On failure the profile is read again, to replace the choice that was shown too early with what
  // the server has.
  const auto asked = Ask<Answer>(
      *this, request, {.IsWish = true, .OnFailure = [this](const auto&) { ReadProfile(); }});
  // Has to come after `Ask`, since it shows the wishes that are open by then.
  ShowWishes();
  return asked;
}

Asked<SetPlayerThemeResponse> PlayerProfileCustomizationService::SetTheme(uint32_t themeId) {
  return Choose<SetPlayerThemeResponse>(SetPlayerThemeRequest{.ThemeID = themeId});
}
Asked<SetPlayerTitleResponse> PlayerProfileCustomizationService::SetTitle(uint32_t titleId) {
  return Choose<SetPlayerTitleResponse>(SetPlayerTitleRequest{.TitleID = titleId});
}

void PlayerProfileCustomizationService::SetFavorite(FavoriteType type, int32_t recordId) {
  const auto* player = GetService<PlayerInfoService>();
  if (!player->HasLocalPlayerInfo()) {
    return LogWarning("[Profile] {} {} isn't set: the other favourites aren't known yet",
                      EnumName(type), recordId);
  }
  // The request carries all four favourites, so the other three come from the profile. That
  // already shows open wishes: pro 12 and then skin 5, chosen quickly, sends both in the second
  // request.
  CustomProfileFavorites favorites = player->LocalPlayerInfo().Details.CustomProfile.Favorites;
  favorites.*FavoriteField(type) = recordId;
  SetFavorites(favorites);
}

void PlayerProfileCustomizationService::SetFavorites(const CustomProfileFavorites& favorites) {
  Choose<SetPlayerFavoritesResponse>(SetPlayerFavoritesRequest{.Favorites = favorites});
}

void PlayerProfileCustomizationService::ShowWishes() {
  auto* player = GetService<PlayerInfoService>();
  PlayerCustomProfile profile = player->LocalPlayerInfo().Details.CustomProfile;
  // Reads the copy by reference, so that a second call sees what the wishes have changed. Ids are
  // enough to tell the records apart.
  const auto facts = [&profile] {
    const CustomProfileFavorites& all = profile.Favorites;
    return std::tuple(profile.Title.title_id, profile.Theme.ID, all.Pro, all.Skin, all.Friend,
                      all.Power);
  };
  const auto before = facts();
  // Themes and titles are wished by id, but the profile holds whole records, so they are looked up
  // in the player's own lists. If the list or the id isn't there, the profile keeps what it has.
  // Of two wishes of the same kind the later in the list wins.
  for (const AnyCommand& wish : Wishes(*this)) {
    if (const auto* favorites = wish.As<SetPlayerFavoritesRequest>()) {
      profile.Favorites = favorites->Favorites;
    } else if (const auto* title = wish.As<SetPlayerTitleRequest>(); title && _titles) {
      const auto found = std::ranges::find(*_titles, title->TitleID, &PlayerTitleRecord::title_id);
      if (found != _titles->end()) profile.Title = *found;
    } else if (const auto* theme = wish.As<SetPlayerThemeRequest>(); theme && _playerThemes) {
      const auto found = std::ranges::find(*_playerThemes, theme->ThemeID, &PlayerThemeRecord::ID);
      if (found != _playerThemes->end()) profile.Theme = *found;
    }
  }
  // `ShowCustomProfile` sends the event that brings control back here. The second time nothing
  // differs any more, and that ends it.
  if (facts() != before) player->ShowCustomProfile(profile);
}

void PlayerProfileCustomizationService::Unload() {
  // With no list left, the next one counts as the first again and publishes nothing.
  _playerThemes.reset();
  _activeThemes.reset();
  _titles.reset();
  DatabaseService::Unload();
}
