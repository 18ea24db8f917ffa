/*
 * Turns the state of one shelf in a machine into values on its data subject and parameters on its
 * animators. ShowPrize keeps the prize it is given, and Inspect, IsSoldOut and IsObscured later
 * answer from that copy, so a slot has to be filled before they mean anything. The Animate methods
 * hold no state of their own here; they only set or trigger names on the animators for the lights,
 * the prize and the particles. SlotTrack finds the slots of a column by floor and publishes its
 * roll.
 */
#include "modes/bytezone/VendingSlot.h"

#include "cards/rewards/ScreenCurrencyDetails.h"
#include "collection/details/CardDetailsLevel.h"
#include "core/GameEventDispatcher.h"
#include "data/cards/CardDatabaseService.h"
#include "data/currency/CurrencyService.h"
#include "data/decks/DeckDatabaseService.h"
#include "engine/Log.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/EnumName.h"
#include "engine/reflect/Register.h"
#include "modes/bytezone/ByteZoneScreen.h"
#include "protocol/progression/Reward.h"
#include "ui/binding/PriceElements.h"
#include "ui/binding/RollObservers.h"
#include "ui/binding/ValueElements.h"

BOOST_DESCRIBE_STRUCT(TrackSlot, (), (Type, Slot))
REGISTER_RECORD(TrackSlot);

REGISTER_COMPONENT(VendingSlot);
REGISTER_COMPONENT(VendingSlotSFX);
REGISTER_COMPONENT(SlotTrack);
REGISTER_COMPONENT(TrackLightingController);

namespace {
/// Machines have two words for the soft currency: that of all rewards, and one of their own.
Currency CurrencyOfPrize(const ArcadeMachineReward& prize) {
  // The general reward type is asked first, and the machines' own word is tried only when that
  // gives Unknown.
  const Currency currency = RewardType::ToCurrency(prize.Type);
  return currency != Currency::Unknown
             ? currency
             : CurrencyService::GetCurrencyFromVendingRewardType(prize.Type);
}
}  // namespace

void VendingSlot::Enabled() {
  Listen(&VendingSlot::OnSkip);
}

// The multiplier changes only the amount on display: a prize of 50 with a multiplier of 3 is shown
// as 150, while _prize still holds 50.
void VendingSlot::ShowPrize(const ArcadeMachineReward& prize, int32_t multiplier) {
  _prize = prize;
  _dataSubject->Set(CurrencyDataElement(CurrencyOfPrize(prize), int32_t(prize.Amount) * multiplier,
                                        int32_t(prize.Identifier)));
  _dataSubject->Set(BoolDataElement(true), "HasPrize");
  _dataSubject->Set(BoolDataElement(prize.Obscured), "Obscured");
  _dataSubject->Set(BoolDataElement(prize.SoldOut), "SoldOut");
}

// Resetting _prize also resets what IsSoldOut and IsObscured return. The subject's "Obscured" and
// "SoldOut" keep their last values until the next ShowPrize, so "HasPrize" is the one that tells
// an empty shelf.
void VendingSlot::ShowNothing() {
  _prize = {};
  _isInspectable = false;
  _dataSubject->Set(BoolDataElement(false), "HasPrize");
  ShowChance(TrackLevelBasement, 0);
}

void VendingSlot::ShowChance(TrackLevelType floor, int probability) {
  _dataSubject->Set(IntDataElement(probability), "Probability");
  // Both observers may be missing from a template, hence the checks. They get the floor along with
  // the chance.
  if (_rollObserver) _rollObserver->SetRange(int(floor), probability);
  if (_pips) _pips->SetRange(int(floor), probability);
}

void VendingSlot::Inspect() {
  if (!_isInspectable) return;
  const Currency currency = CurrencyOfPrize(_prize);
  if (currency != Currency::CardByte) {
    ScreenCurrencyDetails::Show(*this, currency);
  } else if (const auto* card =
                 GetService<CardDatabaseService>()->TryGetRecord(_prize.Identifier)) {
    CardDetailsLevel::OpenDetails(*this, *card, &GetRect(), nullptr, {});
  }
}

void VendingSlot::AnimateEnergizeOn() {
  _lightingAnim->Set("Energize", true);
  AnimateEnergizeOnBO();
}

// Clears "On" as well, so a slot that was lit by a hit doesn't stay lit after the machine has
// stopped.
void VendingSlot::AnimateEnergizeOff() {
  AnimateOn(false);
  _lightingAnim->Set("Energize", false);
  AnimateEnergizeOffBO();
}

void VendingSlot::AnimateEnergizeOnBO() {
  _prizeAnim->Set("Energize", true);
}

void VendingSlot::AnimateEnergizeOffBO() {
  _prizeAnim->Set("Energize", false);
}

void VendingSlot::AnimateEnergizeHit(bool grand) {
  _lightingAnim->Trigger("Hit");
  if (grand) _lightingAnim->Trigger("HitGrandPrize");
}

void VendingSlot::DropPrize(bool grand) {
  _prizeAnim->Trigger(grand ? "HitGrandPrize" : "Hit");
}

void VendingSlot::AnimateAllFall() {
  AnimateSelectable(false);
  AnimateEnergizeOn();
  AnimateEnergizeHit();
  DropPrize();
}

void VendingSlot::AnimateOn(bool on) {
  _lightingAnim->Set("On", on);
}

void VendingSlot::AnimateSelectable(bool value) {
  _lightingAnim->Set("Selectable", value);
}

void VendingSlot::AnimateSelected(bool value) {
  _lightingAnim->Set("Selected", value);
}

void VendingSlot::AnimateReveal() {
  _lightingAnim->Trigger("Reveal");
}

void VendingSlot::ActivateParticles(bool on) {
  _particleAnim->Set("ColumnOn", on);
}

void VendingSlot::OnSkip(const SkipEnergizeAnimation&) {
  _lightingAnim->Trigger("Skip");
  _prizeAnim->Trigger("Skip");
}

void VendingSlotSFX::PlayDropSFX() {
  PlayMachineSound(*this, "Item Landing");
}

// The first entry with this floor wins. The result can be null, so callers have to check it.
VendingSlot* SlotTrack::GetSlot(TrackLevelType floor) const {
  const auto found = std::ranges::find(_configuredSlots, floor, &TrackSlot::Type);
  if (found != _configuredSlots.end()) return found->Slot.Get();
  LogError("No slot of track level type {} exists on this track", EnumName(floor));
  return nullptr;
}

std::vector<VendingSlot*> SlotTrack::GetAllSlots() const {
  std::vector<VendingSlot*> slots;
  for (const TrackSlot& each : _configuredSlots) slots.push_back(each.Slot.Get());
  return slots;
}

void SlotTrack::ShowRoll(int roll) {
  _dataSubject->Set(IntDataElement(roll), "Roll");
}

void TrackLightingController::ToggleTrackLighting(bool on) {
  _trackLighting->Set("TrackLightOn", on);
}

void TrackLightingController::DisableTrackLighting() {
  _container->SetActive(false);
}
