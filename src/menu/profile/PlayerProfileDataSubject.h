#pragma once

#include <optional>

#include "protocol/players/PlayerInfoAndStats.h"
#include "ui/binding/DataSubject.h"

struct LocalPlayerInfoUpdated;

/// A player as others see them. It publishes the name, the title and the theme's picture without a
/// tag, "ProfileThemeColor" and "ThemeDarkMode", and the favourites "Pro", "Friend", "Power" and
/// "Skin". When it shows the player at this device, it follows what they change.
class PlayerProfileDataSubject : public DataSubject {
 public:
  void Created() override;

  /// Light grey for a theme that names none.
  static Color ColorOf(const PlayerThemeRecord& theme);
  void SetPlayerData(const PlayerInfoAndStats& playerInfo);

 private:
  void OnLocalPlayerInfoUpdated(const LocalPlayerInfoUpdated& event);

  bool _initializeWithLocalPlayer = false;
  std::optional<uint32_t> _shownPlayerId;

  BOOST_DESCRIBE_CLASS(PlayerProfileDataSubject, (DataSubject), (), (),
                       (_initializeWithLocalPlayer))
};
