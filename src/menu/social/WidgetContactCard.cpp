#include "menu/social/WidgetContactCard.h"

#include "core/GameEventDispatcher.h"
#include "data/player/PlayerInfoService.h"
#include "engine/reflect/Register.h"
#include "engine/ui/touch/Pointers.h"
#include "menu/people/ContactInteractions.h"
#include "menu/people/ScreenPlayerStatsInspector.h"
#include "menu/people/WidgetPlayerStats.h"
#include "menu/profile/PlayerProfileDataSubject.h"
#include "menu/social/ScreenContactsList.h"
#include "net/Ask.h"
#include "ui/widgets/BusyGroup.h"

REGISTER_COMPONENT(WidgetContactCard);

void WidgetContactCard::Initialize(const PlayerInfoAndStats& player) {
  // Somebody has come or gone while a finger was on the card: it meant the one who was here before.
  if (player.PlayerId != _player.PlayerId) Pointers::Of(GetWorld()).LetGoOf(GetObject());
  _player = player;
  if (_playerData) _playerData->SetPlayerData(player);
  if (_playerStats) _playerStats->Initialize(player, false);
  if (_contactInteractions) _contactInteractions->Initialize(player, false);
}

void WidgetContactCard::ClickOnOpenPlayerCard() {
  const auto asked = GetService<PlayerInfoService>()->RequestPlayerInfo(int32_t(_player.PlayerId));
  if (auto* card = Get<BusyGroup>()) card->While(asked);
  auto* list = FindAbove<ContactCardList>();
  if (list) list->LastTapped = _player.PlayerId;
  asked.Then(*this, [this, list](const auto& reply) {
    if (!reply) return;
    const PlayerInfoAndStats& player = *reply.Answer.PlayerInfoAndStats;
    // In a list the card may show somebody else by now, who has come online above him.
    const bool isStillHis = player.PlayerId == _player.PlayerId;
    if (isStillHis) {
      _player = player;
      if (_playerData) _playerData->SetPlayerData(_player);
    }
    if (list ? list->LastTapped != player.PlayerId : !isStillHis) return;
    if (IsStillThere(*this)) InspectPlayer(*this, player, ContactActions::Shown);
  });
}
