/*
 * Carries a pull through the steps that the machines share: the check of the balance, the wait for
 * the answer and its clip, the screens with the prizes, and the return to rest. `SetBusy` marks
 * both ends of that time; it locks the button, raises the shield and holds the page.
 * `BeginSequence` notes the prizes in `_unseen`, the reward screens cross them off, and `Disabled`
 * hands on the rest. `ShelfMachine` adds the slots that won and the stock to show afterwards.
 */
#include "modes/bytezone/ArcadeMachine.h"

#include "core/ShowPopup.h"
#include "data/currency/CurrencyService.h"
#include "data/modes/ArcadeService.h"
#include "data/shop/PurchaseService.h"
#include "engine/Log.h"
#include "engine/device/Texts.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "engine/ui/controls/Control.h"
#include "modes/bytezone/ByteZoneScreen.h"
#include "modes/bytezone/ScreenCardBytesCollected.h"
#include "progression/rewards/RewardRevealScreen.h"
#include "progression/rewards/ScreenRewardsCollected.h"
#include "ui/binding/PriceElements.h"
#include "ui/binding/ValueElements.h"
#include "ui/text/TextAutoStyler.h"
#include "ui/ways/Explain.h"
#include "ui/widgets/BusyGroup.h"

REGISTER_COMPONENT(MachineShield);
REGISTER_COMPONENT(ArcadeMachine);

ByteZoneScreen& ArcadeMachine::ByteZone() const {
  return *FindAbove<ByteZoneScreen>();
}

SlotTrack* ArcadeMachine::Track(int index) const {
  if (index >= 0 && index < TrackCount()) return _tracks[size_t(index)].Get();
  LogError("{} has no track {}", GetObject().Name(), index);
  return nullptr;
}

VendingSlot* ArcadeMachine::Slot(int trackIndex, TrackLevelType floor) const {
  const SlotTrack* track = Track(trackIndex);
  return track ? track->GetSlot(floor) : nullptr;
}

std::vector<VendingSlot*> ArcadeMachine::AllSlots() const {
  std::vector<VendingSlot*> slots;
  for (const Ref<SlotTrack>& track : _tracks)
    std::ranges::copy(track->GetAllSlots(), std::back_inserter(slots));
  return slots;
}

// `_shown` takes the new text in either case. Two calls in a row with the same JSON return true,
// then false, so an update that changes nothing doesn't refill the slots.
bool ArcadeMachine::Takes(const std::string& machine) {
  if (std::exchange(_shown, machine) == machine) return false;
  if (ByteZone().IsOpen() && !_isBusy) _activateButton->Get<BusyGroup>()->Rest();
  return true;
}

void ArcadeMachine::ShowMachine(const ArcadeMachineInstance& machine) {
  _machineData = machine;
  _dataSubject->Set(StringDataElement(machine.DisplayMetadata.Title), "Title");
  _dataSubject->Set(TimeDataElement(machine.Expiration));
  _dataSubject->Set(BoolDataElement(machine.RefreshEnabled), "RefreshEnabled");
  if (machine.RefreshEnabled) {
    _dataSubject->Set(CurrencyDataElement(machine.RefreshCurrency, AsPrice(machine.RefreshCost), 0),
                      "Refresh");
  }
  ShowCost(machine.PullCost);
  for (VendingSlot* slot : AllSlots()) slot->ShowNothing();
}

void ArcadeMachine::ShowCost(int64_t tokens) {
  _dataSubject->Set(CurrencyDataElement(Currency::Token, AsPrice(tokens), 0));
}

// Reads two things that change independently, so whoever changes `_isBusy` or the outcome of
// `CanBePulled` has to call this afterwards.
void ArcadeMachine::UpdatePullButton() {
  _activateButton->SetInteractable(!_isBusy && CanBePulled());
}

void ArcadeMachine::OnClickInfo() {
  Explain(*this, _infoHint, true);
}

// A check with side effects: a shortfall of 30 plays a sound, opens the exchange for just those 30
// and returns false, while 0 or less returns true. If the service has no balance for the currency,
// it refuses silently.
bool ArcadeMachine::CanPay(Currency currency, int64_t cost) {
  if (!CurrencyService::HasBalance(currency)) return false;
  PurchaseService& purchases = *GetService<PurchaseService>();
  const int32_t missing = purchases.Shortfall(currency, uint32_t(AsPrice(cost)));
  if (missing <= 0) return true;
  PlayMachineSound(*this, "Token Fail");
  purchases.ShowDivudaExchange({currency, missing});
  return false;
}

bool ArcadeMachine::BeginPull(int64_t tokens) {
  // `CanPay` stands last because it may open the exchange, which a machine that is busy or not
  // ready must not do.
  if (_isBusy || !CanBePulled() || !CanPay(Currency::Token, tokens)) return false;
  PlayMachineSound(*this, "Press Energize");
  return true;
}

void ArcadeMachine::OnClickRefresh() {
  const Currency currency = _machineData.RefreshCurrency;
  const uint32_t cost = _machineData.RefreshCost;
  if (_isBusy || !_machineData.RefreshEnabled || !CanPay(currency, cost)) return;
  // Both are checked again on the tap, since the popup may still be open when the machine is gone
  // or busy.
  const auto buy = [self = Ref(*this)](PopUp&) {
    if (!self || self->_isBusy) return;
    PlayMachineSound(*self, "Press Energize");
    self->SendRefresh();
  };
  // The popup is bound to the contents it was opened for: once `_shown` changes, the price it
  // quotes may be out of date, and `IsCurrent` returns false.
  ShowPopup(
      *this, "Confirm Purchase",
      {.BodyText = Texts::Say("Refresh the contents of this machine for {0} <style={1}></style>",
                              {cost, CurrencyService::GetIconNameStyleFromCurrency(currency)}),
       .ButtonTexts = {TextAutoStyler::FormatCost(std::to_string(cost), currency)},
       .CloseButton = true,
       .ColorScheme = PopupData::ColorSchemeOptions::CurrencyShop,
       .ButtonActions = {buy},
       .IsCurrent = [self = Ref(*this), shown = _shown] {
         return self && !self->_isBusy && self->_shown == shown;
       }});
}

void ArcadeMachine::SetBusy(bool busy) {
  _isBusy = busy;
  _clickShield->SetActive(busy);
  UpdatePullButton();
  if (busy) {
    ByteZone().HoldPageOf(*this);
  } else {
    ByteZone().ReleasePage();
  }
}

void ArcadeMachine::BeginSequence(const std::vector<Reward>& rewards) {
  _unseen = rewards;
  GetService<CurrencyService>()->HoldBack(rewards);
  _cardsBeforePull = GetService<CardDatabaseService>()->PlayerCards();
  _skipActivationSequence = false;
  SetBusy(true);
  _machineAnim->Set("Working", true);
}

// Crosses off one entry for each reward, not all equal ones: if `_unseen` holds two identical
// rewards and a third, seeing one of the twins leaves two entries. A reward that isn't in the list
// is passed over.
void ArcadeMachine::MarkSeen(const std::vector<Reward>& rewards) {
  for (const Reward& reward : rewards) {
    const auto seen = std::ranges::find_if(_unseen, [&](const Reward& each) {
      return each.Id == reward.Id && each.Type == reward.Type && each.Amount == reward.Amount;
    });
    if (seen != _unseen.end()) _unseen.erase(seen);
  }
}

// Either service may be null here. The exchange empties `_unseen`, so a machine that is disabled
// twice hands its prizes on once.
void ArcadeMachine::Disabled() {
  if (auto* currencies = GetService<CurrencyService>(); currencies && _isBusy)
    currencies->ShowAll();
  // Not only when it is destroyed: by then he may be at the next scene, where nobody expects them.
  if (auto* arcade = GetService<ArcadeService>()) arcade->ShowElsewhere(std::exchange(_unseen, {}));
}

void ArcadeMachine::EndSequence() {
  for (const Ref<SlotTrack>& track : _tracks) track->ShowRoll(SlotTrack::kNoRoll);
  _machineAnim->Set("Working", false);
  ByteZone().EnergizeStop();
  GetService<CurrencyService>()->ShowAll();
  // Last, because it lets the page go, and the screen then shows the machines anew on the next
  // frame.
  SetBusy(false);
}

Task ArcadeMachine::RevealRewards(std::vector<Reward> rewards) {
  if (rewards.empty()) co_return;
  const auto reveal = [&](RewardRevealScreen& screen) {
    screen.Initialize(rewards, _cardsBeforePull);
    screen.StartSequence();
    MarkSeen(rewards);
  };
  co_await GetService<ScreenManager>()->Show<VendingMachineRewardRevealScreen>(reveal);
}

Task ArcadeMachine::CollectRewards(std::vector<Reward> rewards) {
  if (rewards.empty()) co_return;
  const auto collect = [&](ScreenRewardsCollected& screen) {
    screen.Present(rewards, false, false);
    MarkSeen(rewards);
  };
  co_await GetService<ScreenManager>()->Show<ScreenRewardsCollected>(collect);
}

// The first reward decides. Bytes, tokens, bytes gives a card screen with two entries and then a
// band with the tokens; tokens, bytes goes to the band as it is. The partition is stable, so each
// group keeps its order.
Task ArcadeMachine::PresentRewards(std::vector<Reward> rewards) {
  if (rewards.empty() || rewards.front().Type != RewardType::CardBytes) {
    co_await CollectRewards(rewards);
    co_return;
  }
  // That screen has tiles for cards only: what came along with them is shown afterwards.
  const auto rest = std::ranges::stable_partition(
      rewards, [](const Reward& reward) { return reward.Type == RewardType::CardBytes; });
  const std::vector<Reward> bytes(rewards.begin(), rest.begin()), others(rest.begin(), rest.end());
  const auto show = [&](ScreenCardBytesCollected& screen) {
    screen.Present(bytes, {});
    MarkSeen(bytes);
  };
  co_await GetService<ScreenManager>()->Show<ScreenCardBytesCollected>(show);
  co_await CollectRewards(others);
}

// Relies on `ShowMachine` having emptied the slots: a prize without a type, or for a place that
// this machine lacks, is skipped. Through `FloorOf`, positions 0, 1, 2 and 3 become floor values
// 0, 2, 3 and 4. A sold-out prize is shown but doesn't count as left.
void ShelfMachine::Fill(const ArcadeMachineInstance& machine, const Tracks& tracks) {
  ShowMachine(machine);
  _hasPrizesLeft = false;
  for (const SingleRandomMachineTrack& track : tracks) {
    for (size_t i = 0; i < track.Rewards.size(); ++i) {
      const ArcadeMachineReward& prize = track.Rewards[i];
      VendingSlot* slot = prize.Type.empty() ? nullptr : Slot(track.TrackIndex, FloorOf(int(i)));
      if (!slot) continue;
      slot->ShowPrize(prize);
      slot->SetInspectable(!prize.Obscured);
      _hasPrizesLeft |= !prize.SoldOut;
    }
  }
  UpdatePullButton();
}

void ShelfMachine::TakePull(const RandomPull& pull, const ArcadeMachineInstance& machine,
                            const Tracks& tracks) {
  BeginSequence(pull.Rewards);
  _activatedData = pull;
  _afterPull = {machine, tracks};
  _prizeSlots.clear();
  // A position without a slot is left out, so `PrizeSlots` can be shorter than `RewardIndices`.
  for (const int32_t position : pull.RewardIndices) {
    if (VendingSlot* slot = Slot(pull.TrackIndex, FloorOf(position)))
      _prizeSlots.emplace_back(slot);
  }
}

void ShelfMachine::Reset() {
  for (VendingSlot* slot : AllSlots()) {
    slot->AnimateEnergizeOff();
    slot->AnimateSelectable(false);
  }
  // The busy state must end before `Fill`: the override in `BuyoutMachine` clears the chosen
  // column through `OnColumnToggle`, which does nothing while the machine is busy.
  EndSequence();
  if (const auto left = std::exchange(_afterPull, std::nullopt)) Fill(left->first, left->second);
}
