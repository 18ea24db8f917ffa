#include "menu/social/WidgetContactCard.h"

#include "core/GameEventDispatcher.h"
#include "data/player/PlayerInfoService.h"
#include "engine/reflect/Register.h"
#include "menu/people/ContactInteractions.h"
#include "menu/people/ScreenPlayerStatsInspector.h"
#include "menu/people/WidgetPlayerStats.h"
#include "menu/profile/PlayerProfileDataSubject.h"

REGISTER_COMPONENT(WidgetContactCard);

void WidgetContactCard::Created() {
  Listen(&WidgetContactCard::OnOtherPlayer);
}

void WidgetContactCard::Initialize(const PlayerInfoAndStats& player) {
  _player = player;
  if (_playerData) _playerData->SetPlayerData(player);
  if (_playerStats) _playerStats->Initialize(player, false);
  if (_contactInteractions) _contactInteractions->Initialize(player, false);
}

void WidgetContactCard::ClickOnOpenPlayerCard() {
  GetService<PlayerInfoService>()->RequestPlayerInfo(int32_t(_player.PlayerId));
}

void WidgetContactCard::OnOtherPlayer(const OtherPlayerInfoReceived& event) {
  if (event.PlayerInfoAndStats.PlayerId != _player.PlayerId) return;
  _player = event.PlayerInfoAndStats;
  if (_playerData) _playerData->SetPlayerData(_player);
  InspectPlayer(*this, _player, ContactActions::Shown);
}
