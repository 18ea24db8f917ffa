#pragma once

#include <optional>
#include <vector>

#include "data/DatabaseService.h"
#include "net/Ask.h"
#include "protocol/CommandConverter.h"
#include "protocol/players/PlayerCustomProfile.h"
#include "protocol/players/ProfileCommands.h"

/// What a player can like best.
enum class FavoriteType : int32_t { Pro, Skin, Friend, Power };
/// Where a profile has the id of its favourite of this kind.
int32_t CustomProfileFavorites::*FavoriteField(FavoriteType type);

/// How players decorate the profile that others see: a backdrop, a title and four favourites. What
/// is chosen now is in the player's profile, which is asked for anew after each choice.
class PlayerProfileCustomizationService : public DatabaseService {
 public:
  using Themes = std::vector<PlayerThemeRecord>;
  using TitleList = std::vector<PlayerTitleRecord>;

  void Initialize() override;

  // None until the server has sent them. The player's own, and of themes also all that there are.
  const std::optional<Themes>& PlayerThemes() const { return _playerThemes; }
  const std::optional<Themes>& ActiveThemes() const { return _activeThemes; }
  const std::optional<TitleList>& Titles() const { return _titles; }

  Asked<SetPlayerThemeResponse> SetTheme(uint32_t themeId);
  Asked<SetPlayerTitleResponse> SetTitle(uint32_t titleId);
  /// Keeps the other three. Nothing happens before the player's profile is there.
  void SetFavorite(FavoriteType type, int32_t recordId);
  void SetFavorites(const CustomProfileFavorites& favorites);

  std::vector<AnyCommand> GetStartupCommands() override;
  bool IsLoaded() const override { return _playerThemes && _activeThemes; }
  void Unload() override;

 private:
  void OnActiveThemes(const GetActiveThemesResponse& response);
  void OnPlayerThemes(const GetPlayerThemesResponse& response);
  void OnTitles(const GetPlayerTitlesResponse& response);
  template <Command Answer>
  Asked<Answer> Choose(const AnyCommand& request);
  void ReadProfile();
  /// In the player's profile.
  void ShowWishes() override;

  std::optional<Themes> _playerThemes;
  std::optional<Themes> _activeThemes;
  std::optional<TitleList> _titles;
};
