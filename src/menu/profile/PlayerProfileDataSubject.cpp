/*
 * Turns a player record into the values that the observers of a profile draw. SetPlayerData
 * publishes all of them in one go and remembers whose they are, and that id decides whether a
 * later change of the local player concerns this subject.
 */
#include "menu/profile/PlayerProfileDataSubject.h"

#include "core/GameEventDispatcher.h"
#include "core/scenes/SceneExtensions.h"
#include "data/player/PlayerInfoService.h"
#include "engine/draw/text/Look.h"
#include "engine/reflect/Register.h"
#include "ui/binding/LookElements.h"
#include "ui/binding/ValueElements.h"

REGISTER_COMPONENT(PlayerProfileDataSubject);

namespace {
constexpr Color kPlainTheme = Color::Hex(0xD5DADD);
/// On a theme up to this bright, texts are light.
constexpr float kDarkThemeLuminance = 0.4294737f;
}  // namespace

void PlayerProfileDataSubject::Created() {
  DataSubject::Created();
  Listen(&PlayerProfileDataSubject::OnLocalPlayerInfoUpdated);
  if (!_initializeWithLocalPlayer) return;
  const auto& players = *GetService<PlayerInfoService>();
  // If the local player isn't known yet, nothing is published here, and the first
  // LocalPlayerInfoUpdated that finds him known does it.
  if (players.HasLocalPlayerInfo()) SetPlayerData(players.LocalPlayerInfo());
}

void PlayerProfileDataSubject::OnLocalPlayerInfoUpdated(const LocalPlayerInfoUpdated&) {
  const auto& players = *GetService<PlayerInfoService>();
  if (!players.HasLocalPlayerInfo()) return;
  const PlayerInfoAndStats& me = players.LocalPlayerInfo();
  // Once somebody is shown, only his own id counts, so another player's profile is never replaced
  // by the local one. Before that, the template's flag decides.
  if (_shownPlayerId ? _shownPlayerId == me.PlayerId : _initializeWithLocalPlayer)
    SetPlayerData(me);
}

Color PlayerProfileDataSubject::ColorOf(const PlayerThemeRecord& theme) {
  Color color;
  // A colour that can't be parsed gives the plain theme, so callers always get one they can use.
  return ParseColor(theme.ColorHex, color) ? color : kPlainTheme;
}

void PlayerProfileDataSubject::SetPlayerData(const PlayerInfoAndStats& playerInfo) {
  _shownPlayerId = playerInfo.PlayerId;
  const PlayerCustomProfile& profile = playerInfo.Details.CustomProfile;
  const Color theme = ColorOf(profile.Theme);
  Set(AssetKeyDataElement(profile.Theme.AssetKey));
  Set(ColorDataElement(theme), "ProfileThemeColor");
  // The limit itself still counts as dark.
  Set(BoolDataElement(Color_Extensions::GetLuminance(theme) <= kDarkThemeLuminance),
      "ThemeDarkMode");
  Set(TitleDataElement(profile.Title.title));
  Set(PlayerNameDataElement(playerInfo));
  Set(IntDataElement(profile.Favorites.Pro), "Pro");
  Set(IntDataElement(profile.Favorites.Friend), "Friend");
  Set(IntDataElement(profile.Favorites.Power), "Power");
  Set(IntDataElement(profile.Favorites.Skin), "Skin");
}
