/*
 * Lets the player pick a column and pull one of its prizes. `OnColumnToggle` lights the column and
 * notes it in `_selectedTrack`, which opens the button, and `ActivateMachine` sends it along.
 * `OnActivated` takes the answer and starts one of two clips, whose calls lead through `DropPrize`
 * and `RevealPrize` to `CollectPrizes`, and so back to `Fill`.
 */
#include "modes/bytezone/BuyoutMachine.h"

#include <ranges>

#include "core/GameEventDispatcher.h"
#include "data/modes/ArcadeService.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "modes/bytezone/ByteZoneScreen.h"

REGISTER_COMPONENT(ArcadeToggleGroup);
REGISTER_COMPONENT(BuyoutMachine);

namespace {
/// Where the grand prize stands among a column's prizes.
constexpr size_t kGrandPrizePosition = 3;

// With `positions` at 3 the grand prize is left out; with 4 it counts too.
bool HasPrizeToWin(const SingleRandomMachineTrack& track, size_t positions) {
  return std::ranges::any_of(
      track.Rewards | std::views::take(positions),
      [](const ArcadeMachineReward& prize) { return !prize.Type.empty() && !prize.SoldOut; });
}
}  // namespace

// A change to off is dropped. The sibling index serves as the column's number, so the toggles must
// stand in the order of the tracks.
void ArcadeToggleGroup::OnToggleChanged(bool isOn) {
  if (isOn && Active()) onToggleChangedCallback.Raise(Active()->GetObject().SiblingIndex());
}

void ArcadeToggleGroup::SetToggleInteractable(int index, bool interactable) {
  if (index < 0 || index >= GetObject().ChildCount()) return;
  GetObject().Child(index)->Get<Toggle>()->SetInteractable(interactable);
}

void BuyoutMachine::Created() {
  Listen(&BuyoutMachine::OnActivated);
}

// All toggles are locked first, so a column that the server doesn't list stays locked. The choice
// is cleared last, which also puts out the lights and locks the button.
void BuyoutMachine::Fill(const ArcadeMachineInstance& machine, const Tracks& tracks) {
  ShelfMachine::Fill(machine, tracks);
  for (VendingSlot* slot : AllSlots()) slot->SetInspectable(false);
  _trackToggles->SetAllOff();
  for (int column = 0; column < TrackCount(); ++column)
    _trackToggles->SetToggleInteractable(column, false);
  for (const SingleRandomMachineTrack& track : tracks)
    _trackToggles->SetToggleInteractable(track.TrackIndex,
                                         HasPrizeToWin(track, kGrandPrizePosition));
  OnColumnToggle(kNoColumn);
}

// The button opens only if the column still has its grand prize. If that is sold out in column 1,
// `_selectedTrack` becomes -1 and the pull stays locked.
void BuyoutMachine::OnColumnToggle(int index) {
  if (IsBusy()) return;
  for (int column = 0; column < TrackCount(); ++column)
    LightColumn(*Track(column), column == index);
  const VendingSlot* grandPrize = index < 0 ? nullptr : Slot(index, TrackLevelPenthouse);
  _selectedTrack = grandPrize && !grandPrize->IsSoldOut() ? index : kNoColumn;
  if (CanBePulled()) PlayMachineSound(*this, "Slot Selected");
  UpdatePullButton();
}

void BuyoutMachine::LightColumn(const SlotTrack& track, bool isChosen) {
  if (auto* lighting = track.Get<TrackLightingController>())
    lighting->ToggleTrackLighting(isChosen);
  const VendingSlot* grandPrize = track.GetSlot(TrackLevelPenthouse);
  for (VendingSlot* slot : track.GetAllSlots()) {
    const bool isLit = isChosen && !slot->IsSoldOut() && !slot->IsObscured();
    // The grand prize is treated apart: when its column is chosen while the prize on the Mezzanine
    // is obscured, its animations are left as they are.
    if (slot != grandPrize || !isLit) {
      slot->AnimateSelected(isLit);
      slot->AnimateSelectable(isLit);
    } else if (!track.GetSlot(TrackLevelMezzanine)->IsObscured()) {
      slot->AnimateSelectable(true);
      PlayMachineSound(*this, "Penthouse Highlight");
    }
    slot->ActivateParticles(isChosen);
  }
}

void BuyoutMachine::ActivateMachine() {
  if (BeginPull(Machine().PullCost))
    Await(GetService<ArcadeService>()->ActivateBuyoutMachine(Machine().Id, _selectedTrack));
}

void BuyoutMachine::OnActivated(const BuyoutMachineActivated& pull) {
  if (!TakePull(pull)) return;
  _pulledColumnHasMore = std::ranges::any_of(pull.Machine.Tracks, [&](const auto& track) {
    return track.TrackIndex == pull.TrackIndex && HasPrizeToWin(track, kGrandPrizePosition + 1);
  });
  ByteZone().SetEnergizedMachine(*this);
  for (VendingSlot* slot : AllSlots()) slot->AnimateEnergizeOnBO();
  if (PrizeSlots().size() > 1) {
    ByteZone().BuyoutGrandPrize();
  } else {
    ByteZone().HitPrize();
  }
}

void BuyoutMachine::DropPrize(bool) {
  // The argument doesn't matter here: of two slots the last one falls as the grand prize, and a
  // single slot falls as an ordinary one.
  for (const Ref<VendingSlot>& slot : PrizeSlots())
    slot->DropPrize(PrizeSlots().size() > 1 && slot == PrizeSlots().back());
}

Task BuyoutMachine::CollectPrizes() {
  co_await CollectRewards(Pull().Rewards);
  Reset();
  // `Reset` fills the machine and sets all toggles anew, so this one has to be set after it.
  _trackToggles->SetToggleInteractable(Pull().TrackIndex, _pulledColumnHasMore);
}

// The screen calls this when it closes. The lights go out, but the chosen column stays noted.
void BuyoutMachine::DisableAllVFX() {
  for (int column = 0; column < TrackCount(); ++column) {
    if (auto* lighting = Track(column)->Get<TrackLightingController>())
      lighting->DisableTrackLighting();
  }
  for (VendingSlot* slot : AllSlots()) {
    slot->ActivateParticles(false);
    slot->AnimateSelected(false);
    slot->AnimateSelectable(false);
  }
}
