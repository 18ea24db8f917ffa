/*
 * Plays a side's coin changes one at a time. Commands for this side go into a queue, from which a
 * single task takes the front one, builds its animation and waits for it to end. A command that
 * was missed empties the queue, completes the running animation and shows the last value at once.
 * A second, independent component writes the income text.
 */
#include "match/hud/player/PlayerCurrencyText.h"

#include "core/GameEventDispatcher.h"
#include "engine/reflect/Register.h"
#include "engine/scene/Template.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "net/playback/ScheduledCommand.h"
#include "ui/widgets/PlayerOwner.h"

REGISTER_COMPONENT(PlayerCurrencyText);
REGISTER_COMPONENT(PlayerCurrencyTomorrowText);

namespace {
/// In a larger change each coin stands for several.
constexpr int64_t kMostFlyingCoins = 20;
// A flight outlasts this gap, so several coins are in the air together; 20 coins take 19 * 0.2 +
// 0.66 = 4.46 seconds.
constexpr Seconds kBetweenCoins = 0.2;
constexpr Seconds kFlight = 0.66;
constexpr Seconds kFade = 0.2;
}  // namespace

// The effect is just the model that AddFlights copies, so it stays hidden itself.
void PlayerCurrencyText::Created() {
  _coinDeltaEffect->SetActive(false);
}

void PlayerCurrencyText::Enabled() {
  Listen(&PlayerCurrencyText::OnSetCurrency);
  _processing = Run(ProcessChanges());
}

// The task is stopped first, so that completing the change does not carry it on to the next one.
// Changes still queued are kept and play when the component is enabled again.
void PlayerCurrencyText::Disabled() {
  _processing.Stop();
  _change.Complete();
}

// The change is queued before the check for a missed one, since SkipChanges takes the number to
// show from the back of the queue.
void PlayerCurrencyText::OnSetCurrency(const ScheduledCommand<SetPlayerCurrencyCommand>& change) {
  if (change->player_id != PlayerOwner::IdOf(*this)) return;
  _currencyChangesToProcess.push_back(*change.TCommand());
  if (change.WasMissed) return SkipChanges();
  if (!_processing.Running()) _processing = Run(ProcessChanges());
}

Task PlayerCurrencyText::ProcessChanges() {
  while (!_currencyChangesToProcess.empty()) {
    _change = Animate(_currencyChangesToProcess.front());
    _currencyChangesToProcess.pop_front();
    co_await _change;
  }
}

// The queue is emptied before the running change completes, so the waiting task finds nothing more
// to play. The final number is written last, over whatever the completed animation has shown.
void PlayerCurrencyText::SkipChanges() {
  const auto skipped = std::exchange(_currencyChangesToProcess, {});
  _change.Complete();
  if (!skipped.empty()) Show(skipped.back().value);
}

// A zero delta must return before AddFlights, which divides by the number of coins.
Sequence PlayerCurrencyText::Animate(const SetPlayerCurrencyCommand& change) {
  if (change.animation_type == SetCurrencyAnimType::Clamped) {
    return Sequence(this)
        .Append(Pulse(change.delta > 0, Ease::InOutCubic))
        .Call([this, coins = change.value] { Show(coins); });
  }
  if (change.animation_type != SetCurrencyAnimType::Changed || change.delta == 0) {
    Show(change.value);
    return {};
  }
  const Sequence flights(this);
  AddFlights(flights, change);
  return flights;
}

void PlayerCurrencyText::AddFlights(const Sequence& sequence,
                                    const SetPlayerCurrencyCommand& change) {
  // Going up by 45 to 50 starts at 5 and sends 20 coins: the first brings the number to 5 + 45 * 1
  // / 20 = 7, the last to exactly 50, as the division leaves no remainder there.
  const int64_t before = int64_t(change.value) - change.delta;
  const int64_t count = std::min(std::abs(int64_t(change.delta)), kMostFlyingCoins);
  const bool isGain = change.delta > 0;
  const Vec3 from = (isGain ? _coinDeltaFlightTarget : _icon)->WorldPosition();
  const Vec3 to = (isGain ? _icon : _coinDeltaFlightTarget)->WorldPosition();
  Show(before);
  for (int64_t k = 0; k < count; ++k) {
    const Ref<Object> coin = Instantiate(*_coinDeltaEffect);
    coin->SetSiblingIndex(0);
    coin->GetRect().SetWorldPosition(from);
    const Seconds start = Seconds(k) * kBetweenCoins;
    sequence.CallAt(start, [coin] { coin->SetActive(true); });
    sequence.Insert(
        start,
        MoveWorldTo(coin->GetRect(), to, kFlight).Ease(isGain ? Ease::InCirc : Ease::OutCirc));
    if (auto* image = coin->Get<Image>()) {
      sequence.Insert(start + kFlight - kFade, FadeTo(*image, 0, kFade));
    }
    const int64_t coins = before + change.delta * (k + 1) / count;
    // A gain counts when the coin lands, a loss when it leaves.
    sequence.CallAt(isGain ? start + kFlight : start, [this, coins, isGain] {
      Show(coins);
      // Completing the previous pulse keeps two of them from scaling the same object at once.
      _pulse.Complete();
      _pulse = Pulse(isGain, isGain ? Ease::InOutCubic : Ease::InOutQuad);
    });
    sequence.CallAt(start + kFlight, [coin] { coin->SetActive(false); });
    // Not earlier: a sequence ends with anything that it moves.
    sequence.CallAt(Seconds(count - 1) * kBetweenCoins + kFlight, [coin] { coin->Destroy(); });
  }
}

Tween PlayerCurrencyText::Pulse(bool isGain, Ease ease) {
  return ScaleTo(_icon->GetObject().Parent()->GetRect(), isGain ? 1.2f : 0.8f, 0.1)
      .From(1)
      .Ease(ease)
      .Loops(2, Loop::Yoyo);
}

// Keeps what is on display, so during flights GetCurrentCurrency gives the intermediate number,
// not the final one.
void PlayerCurrencyText::Show(int64_t coins) {
  _shown = int(coins);
  _textMesh->SetText(std::to_string(coins));
}

void PlayerCurrencyTomorrowText::Enabled() {
  Listen(&PlayerCurrencyTomorrowText::OnSetPlayerIncome);
}

void PlayerCurrencyTomorrowText::OnSetPlayerIncome(const SetPlayerIncomeCommand& command) {
  if (command.player_id != PlayerOwner::IdOf(*this)) return;
  Get<Text>()->Say(_prependText + "{0}" + _appendText, {command.income});
}
