/*
 * Rolls a number over the columns of a machine and drops the prizes on the floors that the pull's
 * event names. The chosen boost is an index into the service's multipliers; changing it redraws
 * the cost, prizes and chances, and a pull sends that index. The answer comes back as an event,
 * which `PlayPull` plays from start to end: the columns lock from first to last, the prizes drop,
 * the rewards are revealed and the sequence ends. The two concrete machines add their own
 * requests, events and art.
 */
#include "modes/bytezone/VendingMachines.h"

#include <charconv>

#include "core/GameEventDispatcher.h"
#include "data/cards/CardUtilities.h"
#include "data/modes/ArcadeService.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/EnumName.h"
#include "engine/reflect/Register.h"
#include "engine/scene/World.h"
#include "engine/ui/controls/Control.h"
#include "modes/bytezone/ByteZoneScreen.h"
#include "ui/binding/LookElements.h"
#include "ui/binding/ValueElements.h"

REGISTER_COMPONENT(RollingMachine);
REGISTER_COMPONENT(VendingMachine);
REGISTER_COMPONENT(ClassVendingMachine);

namespace {
/// By its name, or by its number.
std::optional<CardClass> ParseCardClass(const std::string& text) {
  CardClass named{};
  if (EnumFromName(text, named)) return named;
  int32_t number = 0;
  const char* last = text.data() + text.size();
  const auto [end, error] = std::from_chars(text.data(), last, number);
  // `from_chars` stops at the first character that isn't a digit without reporting an error, so
  // "7x" is refused only by the check of `end`.
  if (error != std::errc() || end != last) return std::nullopt;
  return CardClass(number);
}
}  // namespace

bool RollingMachine::TakesWithMultipliers(const std::string& machine) {
  // The multipliers are joined to the machine's text, so a change in them alone also makes a
  // different text.
  return Takes(machine + ToJson(GetService<ArcadeService>()->ActivationMultipliers()));
}

void RollingMachine::Fill(const ArcadeMachineInstance& machine,
                          const std::vector<VendingMachineTrack>& tracks) {
  ShowMachine(machine);
  const ArcadeMachineMetadata& looks = machine.DisplayMetadata;
  Subject().Set(AssetKeyDataElement(ArtKey(looks.ExteriorAssetKey, "shell")), "Shell");
  Subject().Set(AssetKeyDataElement(ArtKey(looks.InteriorAssetKey, "interior")), "Interior");
  _shownTracks = tracks;
  // This comes last, because `ShowPrizes` reads the tracks stored just above.
  ShowBoost();
}

// With multipliers 1, 2 and 5, boost 2 gives 5; an index past the end gives 1.
int32_t RollingMachine::Multiplier() const {
  const auto& multipliers = GetService<ArcadeService>()->ActivationMultipliers();
  return _activationBoost < std::ssize(multipliers) ? multipliers[size_t(_activationBoost)] : 1;
}

void RollingMachine::SetBoost(int boost) {
  if (IsBusy()) return;
  if (boost >= std::ssize(GetService<ArcadeService>()->ActivationMultipliers())) {
    PlayMachineSound(*this, "Token Fail");
    return;
  }
  // Boosts count from 0 and the sounds' levels from 1: boost 1 plays "Level 2".
  PlayMachineSound(*this, boost == 0 ? "Refresh Button Pressed"
                                     : fmt::format("Token Insert - Level {}", boost + 1));
  _activationBoost = boost;
  ShowBoost();
}

void RollingMachine::ShowBoost() {
  // There may be fewer multipliers now.
  if (_activationBoost >= std::ssize(GetService<ArcadeService>()->ActivationMultipliers()))
    _activationBoost = 0;
  _resetButton->SetInteractable(_activationBoost > 0);
  ShowCost(Cost());
  ShowPrizes();
  ShowMultipliers();
}

void RollingMachine::ShowPrizes() {
  for (const VendingMachineTrack& track : _shownTracks) {
    for (size_t i = 0; i < track.Rewards.size(); ++i) {
      // A reward's place in the list is its floor, so the entries that are passed over still
      // count.
      const auto floor = TrackLevelType(i);
      // This is a copy, since `Obscured` is changed below and `_shownTracks` must keep the
      // original for the next redraw.
      ArcadeMachineReward prize = track.Rewards[i];
      if (prize.Type.empty() || floor == TrackLevelBusiness || floor == TrackLevelPenthouse)
        continue;
      VendingSlot* slot = Slot(track.TrackIndex, floor);
      if (!slot) continue;
      prize.Obscured &= HidesObscuredPrizes();
      const std::vector<int32_t>& chances = track.ActivationProbabilities;
      slot->ShowPrize(prize, Multiplier());
      slot->ShowChance(floor, i < chances.size() ? chances[i] : 0);
      slot->SetInspectable(!prize.Obscured);
      slot->Subject().Set(IntDataElement(_activationBoost), "Multiplier");
    }
  }
}

void RollingMachine::ShowMultipliers() {
  const auto& factors = GetService<ArcadeService>()->ActivationMultipliers();
  const int count = int(factors.size());
  while (_multipliers->ChildCount() > count) _multipliers->Child(count)->Discard();
  while (_multipliers->ChildCount() < count) Instantiate(_multiplierTemplate, _multipliers);
  for (int i = 0; i < count; ++i) {
    DataSubject& step = *_multipliers->Child(i)->Get<DataSubject>();
    step.Set(IntDataElement(factors[size_t(i)]), "Factor");
    // With boost 1 of three steps, 0 and 1 are inserted and 1 is chosen.
    step.Set(BoolDataElement(i <= _activationBoost), "Inserted");
    step.Set(BoolDataElement(i == _activationBoost), "Chosen");
  }
}

void RollingMachine::ActivateMachine() {
  if (BeginPull(Cost())) SendPull(_activationBoost);
}

std::vector<VendingSlot*> RollingMachine::WonSlots(const VendingPull& pull, int column) const {
  std::vector<VendingSlot*> won;
  // The pull may list fewer columns than the machine has; the rest have won nothing.
  if (column >= std::ssize(pull.ActivatedTrackLevels)) return won;
  for (const TrackLevelType floor : pull.ActivatedTrackLevels[size_t(column)]) {
    if (VendingSlot* slot = Slot(column, floor)) won.push_back(slot);
  }
  return won;
}

void RollingMachine::LockColumn(const VendingPull& pull, int column) {
  const bool wasRolled = column < std::ssize(pull.RolledProbabilities);
  // The display counts the other way round from the pull: a rolled 30 is shown as 70.
  Track(column)->ShowRoll(wasRolled ? 100 - pull.RolledProbabilities[size_t(column)]
                                    : SlotTrack::kNoRoll);
  for (VendingSlot* slot : WonSlots(pull, column)) slot->AnimateEnergizeHit();
}

// The pull is taken by value because the task goes on over many frames, after the event that
// brought it may be gone.
Task RollingMachine::PlayPull(VendingPull pull) {
  BeginSequence(pull.Rewards);
  ByteZone().EnergizeStart(*this, false, 1);
  for (VendingSlot* slot : AllSlots()) slot->AnimateEnergizeOn();

  const int columns = TrackCount();
  int locked = 0;
  for (Seconds elapsed = 0; locked < columns && !IsSkipped();) {
    elapsed += GetWorld().Time().delta;
    // The sine swings between -1 and 1, so the number runs between 0 and 100, the same for all
    // columns still rolling.
    const int roll = int(std::sin(elapsed * _rollSpeed) * 50 + 50);
    for (int column = locked; column < columns; ++column) Track(column)->ShowRoll(roll);
    // With 4 columns the first locks at a quarter of the duration, the second at half. At most one
    // locks in a frame; after a skip the loop below locks the rest at once.
    if (elapsed >= _energizeDuration / columns * (locked + 1)) LockColumn(pull, locked++);
    co_await NextFrame();
  }
  while (locked < columns) LockColumn(pull, locked++);
  ByteZone().FallSilent();

  if (!IsSkipped()) co_await Pause(_dropPause);
  for (int column = 0; column < columns; ++column) {
    for (VendingSlot* slot : WonSlots(pull, column)) slot->DropPrize();
    // This pause stays even after a skip, and for a column without a prize, so the columns drop
    // one after the other.
    co_await Pause(_dropInterval);
  }
  if (!IsSkipped()) co_await Pause(_dropPause);

  co_await RevealRewards(pull.Rewards);
  for (VendingSlot* slot : AllSlots()) slot->AnimateEnergizeOff();
  EndSequence();
}

void VendingMachine::Created() {
  Listen(&VendingMachine::OnActivated);
}

void VendingMachine::Show(const VendingMachineInstance& machine, int ordinal) {
  // `ArtKey` reads the ordinal, so it is set before the machine is shown.
  _ordinal = ordinal;
  ShowLatest(machine);
}

std::string VendingMachine::ArtKey(const std::string& named, std::string_view part) const {
  if (!named.empty()) return named;
  // Ordinals count from 1 and the variants repeat: if there were 3, the fourth machine would get
  // variant 1 again.
  const int variant = (_ordinal - 1) % _standardVariants + 1;
  return fmt::format("VM_Standard[VM_StandardVariant{}_{}]", variant, part);
}

void VendingMachine::SendPull(int boost) {
  Await(GetService<ArcadeService>()->ActivateVendingMachine(Machine().Id, boost));
}

void VendingMachine::OnActivated(const VendingMachineActivated& pull) {
  if (IsMine(pull.VendingMachine)) Run(PlayPull(pull));
}

void ClassVendingMachine::Created() {
  Listen(&ClassVendingMachine::OnActivated);
  Listen(&ClassVendingMachine::OnRefreshed);
}

std::string ClassVendingMachine::ArtKey(const std::string& named, std::string_view part) const {
  const std::optional<CardClass> cardClass = ParseCardClass(named);
  // Text that names no class is taken as a finished key and used unchanged.
  if (!cardClass) return named;
  return fmt::format("VM_{0}[VM_{0}_{1}]", CardUtilities::GetNameFromCardClass(*cardClass), part);
}

void ClassVendingMachine::SendPull(int boost) {
  Await(GetService<ArcadeService>()->ActivateClassVendingMachine(Machine().Id, boost));
}

void ClassVendingMachine::SendRefresh() {
  Await(GetService<ArcadeService>()->RefreshClassVendingMachine(Machine().Id));
}

void ClassVendingMachine::OnActivated(const ClassVendingMachineActivated& pull) {
  if (IsMine(pull.ClassVendingMachine)) Run(PlayPull(pull));
}

void ClassVendingMachine::OnRefreshed(const ClassVendingMachineRefreshed& event) {
  // An event for another machine must not redraw this one or end its busy state.
  if (!IsMine(event.Machine)) return;
  Show(event.Machine);
  for (VendingSlot* slot : AllSlots()) slot->AnimateReveal();
  SetBusy(false);
}
