/*
 * Keeps a sentence about one side's coins up to date. Each handler stores its number and calls
 * Write, which puts the whole text together again from the three stored values, so the messages
 * may come in any order.
 */
#include "match/hud/player/ToolTipTextCurrency.h"

#include "core/GameEventDispatcher.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"
#include "protocol/match/Coins.h"
#include "protocol/match/MatchSettings.h"
#include "ui/widgets/PlayerOwner.h"

REGISTER_COMPONENT(ToolTipTextCurrency);

void ToolTipTextCurrency::Created() {
  Listen(&ToolTipTextCurrency::OnCurrency);
  Listen(&ToolTipTextCurrency::OnIncome);
  Listen(&ToolTipTextCurrency::OnSettings);
  // Shows the default values until the first message arrives.
  Write();
}

void ToolTipTextCurrency::OnCurrency(const SetPlayerCurrencyCommand& command) {
  if (command.player_id != PlayerOwner::IdOf(*this)) return;
  _currentCoinCount = command.value;
  Write();
}

void ToolTipTextCurrency::OnIncome(const SetPlayerIncomeCommand& command) {
  if (command.player_id != PlayerOwner::IdOf(*this)) return;
  _lastCoinsTomorrow = command.income;
  Write();
}

// The settings hold for the whole match, so there is no player to compare.
void ToolTipTextCurrency::OnSettings(const MatchSettingsCommand& command) {
  _maxCurrencyKeptBetweenRounds = command.Settings.MaxCurrencyKeptBetweenRounds;
  Write();
}

// The order of the values has to match the placeholders {0}, {1} and {2}.
void ToolTipTextCurrency::Write() const {
  Get<Text>()->Say(
      "You have <b>{0}</b><sprite name=CoinIcon> left to spend this round. You can carry up to "
      "<b>{1}</b><sprite name=CoinIcon> into the next round. Additionally, next round you'll "
      "receive <b>{2}</b><sprite name=CoinIcon>.",
      {_currentCoinCount, _maxCurrencyKeptBetweenRounds, _lastCoinsTomorrow});
}
