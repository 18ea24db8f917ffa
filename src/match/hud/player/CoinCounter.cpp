/*
 * Shows a side's coins as sockets and a number, and plays changes to them in order. A new maximum
 * rebuilds the sockets, while currency commands for this owner queue in _changes, which one
 * PlayChanges task works off from the front. A missed command makes SkipChanges jump to the newest
 * value instead. CurrentCoinCount is shared by all of these and also serves as the index of the
 * next socket to fill, with Fitting keeping it within the row. Match settings must come before the
 * maximum, since a socket's group is chosen when it is made.
 */
#include "match/hud/player/CoinCounter.h"

#include "core/GameEventDispatcher.h"
#include "core/audio/AudioManagerService.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Text.h"
#include "match/hud/player/CoinSlot.h"
#include "net/playback/ScheduledCommand.h"
#include "protocol/board/CardDragEvents.h"
#include "protocol/match/MatchSettings.h"
#include "ui/widgets/PlayerOwner.h"

REGISTER_COMPONENT(CoinCounter);

namespace {
/// More couldn't be told apart in the row.
constexpr int kMostSlots = 30;
constexpr int kHighestGainNote = 10;
/// How long a counter that hides is still seen.
constexpr Seconds kLinger = 0.5;
}  // namespace

void CoinCounter::Enabled() {
  Listen(&CoinCounter::OnMatchSettings);
  Listen(&CoinCounter::OnSetMaxCurrencyCommand);
  Listen(&CoinCounter::OnSetPlayerCurrencyCommand);
  Listen(&CoinCounter::OnSetPlayerIncomeCommand);
  Listen(&CoinCounter::OnSetCoinSlotGlow);
  Listen(&CoinCounter::OnResetCoinSlotGlow);
  FadeOut();
}

void CoinCounter::OnMatchSettings(const MatchSettingsCommand& command) {
  _maxCurrencyKeptBetweenRounds = command.Settings.MaxCurrencyKeptBetweenRounds;
}

void CoinCounter::OnSetMaxCurrencyCommand(const SetMaxCurrencyCommand& command) {
  for (const Ref<CoinSlot>& slot : std::exchange(_coinSlots, {})) slot->GetObject().Discard();
  for (int i = 0; i < std::min(command.max_currency, kMostSlots); ++i) {
    // With a maximum of 6 and 2 kept, sockets 0 and 1 go to the carry-over group and 2 to 5 to the
    // other.
    const bool isKept = i < _maxCurrencyKeptBetweenRounds;
    CoinSlot& slot = Instantiate(_coinTemplate, isKept ? _carryOverCoinsGroup : _coinsGroup);
    slot.SetCanCarryOver(isKept);
    _coinSlots.emplace_back(slot);
  }
  _carryOverCoinsGroup->SetActive(_maxCurrencyKeptBetweenRounds > 0);
  // The new sockets hold neither coins nor marks, so both are put back at once, without animation.
  ShowCoins(CurrentCoinCount);
  MarkTomorrow();
}

void CoinCounter::OnSetPlayerCurrencyCommand(
    const ScheduledCommand<SetPlayerCurrencyCommand>& change) {
  if (change->player_id != PlayerOwner::IdOf(*this)) return;
  // Queued before the check for a missed command, because SkipChanges takes its value from the
  // back of the queue.
  _changes.push_back(*change.TCommand());
  if (change.WasMissed) return SkipChanges();
  // A task that is already running reaches the new change by itself; a second one would move the
  // same coins.
  if (!_playing.Running()) _playing = Run(PlayChanges());
}

Task CoinCounter::PlayChanges() {
  // A change leaves the queue only after it has been played and has lingered. Until then
  // SkipChanges can still find its final value, even if no other change waits.
  for (; !_changes.empty(); _changes.pop_front()) {
    FadeIn();
    co_await PlayChange(_changes.front());
    co_await Pause(kLinger);
    FadeOut();
  }
}

void CoinCounter::SkipChanges() {
  _playing.Stop();
  if (!_changes.empty()) ShowCoins(_changes.back().value);
  _changes.clear();
  FadeOut();
}

Task CoinCounter::PlayChange(SetPlayerCurrencyCommand change) {
  auto& audio = *GetService<AudioManagerService>();
  // The row first goes to the state before the change: a value of 5 with a delta of 2 shows 3,
  // then fills sockets 3 and 4. The subtraction is done in 64 bits so that it can't overflow.
  ShowCoins(Fitting(int64_t(change.value) - change.delta));
  for (int gained = 1; CurrentCoinCount < Fitting(change.value); ++gained) {
    _coinSlots[size_t(CurrentCoinCount)]->ReceiveCoin(true);
    SetCount(CurrentCoinCount + 1);
    audio.PlaySfxUI("Coins Gained")
        .SetParameter("Coin Gain", float(std::min(gained, kHighestGainNote)));
    co_await Pause(0.3);
  }
  // The count drops before the socket is looked up, since the last filled socket has the index
  // count minus one. Fitting is asked again each time because the row may be rebuilt during a
  // pause.
  while (Fitting(CurrentCoinCount) > Fitting(change.value)) {
    SetCount(Fitting(CurrentCoinCount) - 1);
    _coinSlots[size_t(CurrentCoinCount)]->SpendCoin(true);
    audio.PlaySfxUI("Coins Lost");
    co_await Pause(change.currency_type == SetCurrencyCmdType::Clamped ? 0.15 : 0.2);
  }
  // The number may exceed the row: 35 coins fill 30 sockets, and the text then goes to 35.
  SetCount(change.value);
}

int CoinCounter::Fitting(int64_t coins) const {
  return int(std::clamp<int64_t>(coins, 0, std::ssize(_coinSlots)));
}

void CoinCounter::ShowCoins(int coins) {
  for (int i = 0; const Ref<CoinSlot>& slot : _coinSlots) {
    const bool isFilled = i++ < coins;
    // Sockets that are already right are passed over, so that a coin still on its way to the right
    // state isn't cut short.
    if (!slot || slot->GetHasCoin() == isFilled) continue;
    isFilled ? slot->ReceiveCoin(false) : slot->SpendCoin(false);
  }
  SetCount(coins);
}

void CoinCounter::SetCount(int coins) {
  CurrentCoinCount = coins;
  if (_counterText) _counterText->SetText(std::to_string(coins));
}

void CoinCounter::OnSetPlayerIncomeCommand(const SetPlayerIncomeCommand& command) {
  if (command.player_id != PlayerOwner::IdOf(*this)) return;
  _income = command.income;
  MarkTomorrow();
  if (!_coinsTomorrowText) return;
  Text& line = *_coinsTomorrowText;
  line.Say("Get {0}<sprite name=\"CoinIcon\"> next round", {_income});
  // Completed first, or the new pulse would start from a half-faded, half-scaled line. The two
  // yoyo loops go out and back in 0.3 s.
  _tomorrowPulse.Complete();
  _tomorrowPulse = Sequence(this)
                       .Append(TintTo(line, {1, 1, 1, 0}, 0.15))
                       .Join(ScaleTo(line, 0.7f, 0.15).Relative())
                       .Loops(2, Loop::Yoyo);
}

// Called for new income and for new sockets, as either may come first; without sockets Fitting
// gives 0 and nothing is marked.
void CoinCounter::MarkTomorrow() {
  for (int i = 0; i < Fitting(_income); ++i) _coinSlots[size_t(i)]->SetCoinsTomorrowIcon(true);
}

void CoinCounter::OnSetCoinSlotGlow(const SetCoinSlotGlow& glow) {
  // With 5 coins and a cost of 2 this is 3, so sockets 3 and 4 glow. A cost above the coins gives
  // a negative index, and every filled socket glows.
  const int64_t firstSpent =
      std::ranges::count_if(_coinSlots, [](const auto& slot) { return slot->GetHasCoin(); }) -
      glow.numCoins;
  for (int i = 0; const Ref<CoinSlot>& slot : _coinSlots) {
    slot->SetGlow(i++ >= firstSpent && slot->GetHasCoin());
  }
  FadeIn();
}

void CoinCounter::OnResetCoinSlotGlow(const ResetCoinSlotGlow&) {
  for (const Ref<CoinSlot>& slot : _coinSlots) slot->SetGlow(false);
  Run(FadeOutAfterDrag());
}

Task CoinCounter::FadeOutAfterDrag() {
  co_await Pause(kLinger);
  // A change that began during the pause keeps the counter in sight; PlayChanges fades it out when
  // it is done.
  if (!_playing.Running()) FadeOut();
}

void CoinCounter::ToggleShowCoins() {
  // Flipped before fading, because FadeOut does nothing while the flag is set.
  _forceShowCoinLayout = !_forceShowCoinLayout;
  _forceShowCoinLayout ? FadeIn() : FadeOut();
}

void CoinCounter::FadeIn() {
  if (!_onlyShowWhenSpending || !_groupFader) return;
  _groupFader->SetAlpha(1);
  _groupFader->SetBlocksTouches(true);
}

void CoinCounter::FadeOut() {
  if (!_onlyShowWhenSpending || !_groupFader || _forceShowCoinLayout) return;
  _groupFader->SetAlpha(0);
  _groupFader->SetBlocksTouches(false);
}
