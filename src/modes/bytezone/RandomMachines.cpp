/*
 * Plays a pull of the machines with a jumping light, from the button to the last prize. A request
 * goes to the arcade service and its answer comes back as an event; `TakePull` accepts it, and
 * `StartLight` starts the room's clip and the light. From then on the clip sets the pace through
 * `LockIn`, `PrizeAnticipation`, `DropPrize` and `RevealPrize`. These steps share `Pull()` and
 * `PrizeSlots()`, so `Reset` has to wait until the last prize has been presented. Buying out takes
 * a shorter course without a light.
 */
#include "modes/bytezone/RandomMachines.h"

#include "core/GameEventDispatcher.h"
#include "data/modes/ArcadeService.h"
#include "engine/Random.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "engine/scene/World.h"
#include "engine/ui/controls/Toggle.h"
#include "modes/bytezone/ByteZoneScreen.h"
#include "modes/bytezone/ScreenArcadeRewardReveal.h"

REGISTER_COMPONENT(SingleRandomMachine);
REGISTER_COMPONENT(VisibleRandomMachine);

void RandomMachine::StartLight() {
  if (Pull().RewardIndices.empty()) return Reset();
  if (PrizeSlots().size() != Pull().RewardIndices.size()) {
    Run(PresentAll());  // there is no slot to light, but the prizes are the player's
    return;
  }

  // Columns that are sold out are left out whole, so `RunLight` finds at least one slot in
  // whichever column it draws.
  std::vector<std::vector<VendingSlot*>> candidates;
  size_t soldOut = 0;
  for (int column = 0; column < TrackCount(); ++column) {
    std::vector<VendingSlot*> slots = Track(column)->GetAllSlots();
    soldOut += std::erase_if(slots, std::mem_fn(&VendingSlot::IsSoldOut));
    if (!slots.empty()) candidates.push_back(std::move(slots));
  }
  // The less there is to choose from, the less there is to wait for.
  const float gone = float(soldOut) / float(AllSlots().size());
  // With 6 of 12 slots sold out, `gone` is 0.5 and the speed 1 + 5 * 0.25 = 2.25.
  ByteZone().EnergizeStart(*this, PrizeSlots().size() > 1, 1 + 5 * gone * gone);
  for (VendingSlot* slot : AllSlots()) slot->AnimateEnergizeOn();
  _lockChoice = false;
  if (!candidates.empty()) _light = Run(RunLight(std::move(candidates)));
}

// At 25 jumps a second the first pause is 0.04 seconds. With frames of 1/60 second each jump takes
// off about 1.67, so the next pause is 1 / 23.33, about 0.043. A skip ends the loop, and the light
// then locks in without waiting for the clip.
Task RandomMachine::RunLight(std::vector<std::vector<VendingSlot*>> candidates) {
  Random& random = Random::Current();
  for (float frequency = _randomIntervalFrequency; !IsSkipped();) {
    if (_litSlot) _litSlot->AnimateOn(false);
    const auto& column = candidates[size_t(random.Int(0, int(candidates.size())))];
    _litSlot = column[size_t(random.Int(0, Reachable(int(column.size()))))];
    _litSlot->AnimateOn(true);
    co_await Pause(frequency > 0 ? 1 / frequency : 0);
    frequency -= float(GetWorld().Time().delta) * _randomIntervalDeceleration;
  }
  LockIn();
}

void RandomMachine::LockIn() {
  // Both the clip and a skipped light come here. The first does the work, and `StartLight` clears
  // the flag for the next pull.
  if (std::exchange(_lockChoice, true)) return;
  // Not only at its next jump: the last of them are long, and the prize drops meanwhile.
  _light.Stop();
  ByteZone().FallSilent();
  // The light may rest on a winning slot, so it goes out first; afterwards it would darken a
  // winner.
  if (_litSlot) _litSlot->AnimateOn(false);
  const VendingSlot* penthouse = Slot(Pull().TrackIndex, TrackLevelPenthouse);
  // Won by itself, it has no show of its own later.
  const bool penthouseWaits = !LightsPenthouseAtOnce() && PrizeSlots().size() > 1;
  for (const Ref<VendingSlot>& slot : PrizeSlots()) {
    if (slot.Get() == penthouse && penthouseWaits) continue;
    slot->AnimateOn(true);
    slot->AnimateEnergizeHit();
  }
}

void RandomMachine::PrizeAnticipation(TrackLevelType floor) {
  if (VendingSlot* slot = Slot(Pull().TrackIndex, floor)) {
    slot->AnimateOn(true);
    slot->AnimateEnergizeHit();
  }
}

Task RandomMachine::PresentAll() {
  co_await PresentRewards(Pull().Rewards);
  Reset();
}

void SingleRandomMachine::Created() {
  Listen(&SingleRandomMachine::OnActivated);
  Listen(&SingleRandomMachine::OnBoughtOut);
}

void SingleRandomMachine::Fill(const ArcadeMachineInstance& machine, const Tracks& tracks) {
  ShelfMachine::Fill(machine, tracks);
  ShowChoice();
  _maxButton->SetInteractable(HasPrizesLeft());
}

void SingleRandomMachine::ToggleBuyout(bool on) {
  _buyout = on;
  PlayMachineSound(*this, on ? "Refresh Button Pressed" : "Token Insert - Level 1");
  _buyoutAnim->Set("IsOn", on);
  ShowChoice();
}

void SingleRandomMachine::ShowChoice() {
  ShowCost(Cost());
  for (VendingSlot* slot : AllSlots()) slot->AnimateSelectable(_buyout && !slot->IsSoldOut());
}

void SingleRandomMachine::PullMachine() {
  if (!BeginPull(Cost())) return;
  ArcadeService& arcade = *GetService<ArcadeService>();
  if (_buyout) {
    Await(arcade.BuyoutSingleRandomMachine(Machine().Id));
  } else {
    Await(arcade.ActivateSingleRandomMachine(Machine().Id));
  }
}

void SingleRandomMachine::OnActivated(const SingleRandomMachineActivated& pull) {
  if (TakePull(pull)) StartLight();
}

void SingleRandomMachine::PrizeAnticipation(TrackLevelType floor) {
  RandomMachine::PrizeAnticipation(floor);
  // The base has just lit the Penthouse, which `LockIn` leaves dark when there is another prize.
  if (floor == TrackLevelPenthouse) ByteZone().DropPrize();
}

void SingleRandomMachine::DropPrize(bool grand) {
  if (PrizeSlots().empty()) return;
  // With a single prize, front and back are the same slot.
  VendingSlot& slot = grand ? *PrizeSlots().back() : *PrizeSlots().front();
  if (grand) slot.AnimateEnergizeHit(true);
  slot.DropPrize(grand);
}

void SingleRandomMachine::RevealPrize(bool grand) {
  if (PrizeSlots().empty()) return;
  Run(grand ? PresentPrize(PrizeSlots().size() - 1) : ShowCloseUp());
}

Task SingleRandomMachine::ShowCloseUp() {
  co_await GetService<ScreenManager>()->Show<ScreenArcadeRewardReveal>(
      [this](ScreenArcadeRewardReveal& closeUp) {
        closeUp.Present(PrizeSlots().front()->Subject(), false, {});
      });
  co_await PresentPrize(0);
}

// Of two prizes, 0 finds one still to come and starts the second act, where `RevealPrize(true)`
// presents 1 and resets. A single prize resets at once. A slot without a matching reward skips the
// presentation but still moves the pull on.
Task SingleRandomMachine::PresentPrize(size_t prize) {
  if (prize < Pull().Rewards.size()) {
    const std::vector<Reward> alone(1, Pull().Rewards[prize]);
    co_await PresentRewards(alone);
  }
  PrizeSlots()[prize]->AnimateOn(false);
  if (prize + 1 == PrizeSlots().size()) {
    Reset();
  } else {
    ByteZone().GrandPrizeReveal();
  }
}

void SingleRandomMachine::OnBoughtOut(const SingleRandomMachineBoughtOut& pull) {
  if (TakePull(pull)) Run(PlayBuyout());
}

Task SingleRandomMachine::PlayBuyout() {
  if (!Pull().Rewards.empty()) {
    ByteZone().BuyOutRandom();
    ByteZone().SetEnergizedMachine(*this);
    co_await Pause(_buyoutPause);
    co_await RevealRewards(Pull().Rewards);
  }
  Reset();
}

void SingleRandomMachine::BuyAllDrop() {
  for (VendingSlot* slot : AllSlots()) {
    // This goes by the slots' present state: if the machine were refilled before the fall, what
    // was just bought would count as sold out and stay still.
    if (!slot->IsSoldOut()) slot->AnimateAllFall();
  }
}

void VisibleRandomMachine::Created() {
  Listen(&VisibleRandomMachine::OnActivated);
  Listen(&VisibleRandomMachine::OnRefreshed);
}

void VisibleRandomMachine::ActivateMachine() {
  if (BeginPull(Machine().PullCost))
    Await(GetService<ArcadeService>()->ActivateVisibleRandomMachine(Machine().Id));
}

void VisibleRandomMachine::OnActivated(const VisibleRandomMachineActivated& pull) {
  if (TakePull(pull)) StartLight();
}

void VisibleRandomMachine::DropPrize(bool) {
  if (!PrizeSlots().empty()) PrizeSlots().front()->DropPrize();
}

void VisibleRandomMachine::SendRefresh() {
  Await(GetService<ArcadeService>()->RefreshVisibleRandomMachine(Machine().Id));
}

void VisibleRandomMachine::OnRefreshed(const VisibleRandomMachineRefreshed& event) {
  if (!IsMine(event.Machine)) return;
  Show(event.Machine);
  // The reveal comes after `Show`, so that it uncovers the new prizes and not the old ones.
  for (VendingSlot* slot : AllSlots()) slot->AnimateReveal();
  SetBusy(false);
}
