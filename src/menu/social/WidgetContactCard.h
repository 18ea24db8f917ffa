#pragma once

#include "engine/scene/Component.h"
#include "protocol/players/PlayerInfoAndStats.h"

class ContactInteractions;
class PlayerProfileDataSubject;
class WidgetPlayerStats;

/// Another player, in a list of contacts or in an invitation. Its template says how much of them it
/// shows, and whether it has buttons.
class WidgetContactCard : public Component {
 public:
  void Initialize(const PlayerInfoAndStats& player);
  /// Asks for their latest profile, and shows it in a pop-up when it has come.
  void ClickOnOpenPlayerCard();
  uint32_t PlayerId() const { return _player.PlayerId; }

 private:
  // Set in the template.
  Ref<PlayerProfileDataSubject> _playerData = MayBeMissing;
  Ref<WidgetPlayerStats> _playerStats = MayBeMissing;
  Ref<ContactInteractions> _contactInteractions = MayBeMissing;

  PlayerInfoAndStats _player;

  BOOST_DESCRIBE_CLASS(WidgetContactCard, (Component), (ClickOnOpenPlayerCard), (),
                       (_playerData, _playerStats, _contactInteractions))
};
