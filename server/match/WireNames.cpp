/*
 * Translates the rules' own vocabulary of effects, moments and card classes into the protocol's
 * enum values. The three functions are independent lookups without shared state: one switches on
 * the effect, the other two index tables by the enum's numeric value. Several rule words may end
 * up as one protocol value, so the result can't be turned back into an ability.
 */
#include "server/match/WireNames.h"

namespace server::match {

// Only `does`, `perFriend` and `pick` matter here; amounts, targets and conditions leave the name
// unchanged.
CardAbilities WireName(const Ability& ability) {
  using enum CardAbilities;
  // Without a `default`, compilers that check switches over enums can warn when a new `Effect` has
  // no case.
  switch (ability.does) {
    // clang-format off
    case Effect::AddHealth: return ability.perFriend ? AddHealthBasedOnFriendCount : AddHealthAbility;
    case Effect::DoubleHealth: return ModifyHealthByPercentageAbility;
    case Effect::SetHealth: return SetHealthAbility;
    case Effect::Heal: case Effect::ResetHealth: return ResetToStartingHealthAbility;
    // Only `Random` has a name of its own: `Weakest` and `Strongest` share the plain one with
    // `All`.
    case Effect::Damage: return ability.pick == Pick::Random ? ApplyDamageOnRandomCardsAbility : ApplyDamageAbility;
    case Effect::Absorb: return AbsorbAbility;
    case Effect::AddBloom: return AddBloomAbility;
    case Effect::Bloom: return BloomAbility;
    case Effect::Destroy: return DestroyCardAbility;
    case Effect::Delete: return RemoveCardAbility;
    case Effect::Eject: return EjectCardAbility;
    case Effect::Transform: return TransformCardAbility;
    case Effect::Copy: return CopyFriendAbility;
    case Effect::Reset: return ResetCardAbility;
    case Effect::Hack: return HackAbility;
    case Effect::Glitch: return GlitchAbility;
    case Effect::Fracture: return FractureAbility;
    case Effect::Reposition: case Effect::ToPenthouse: case Effect::FloorUp: return MoveCardAbility;
    case Effect::ComeBack: return SpawnFriendAbility;
    case Effect::ReturnToHand: case Effect::Receive: return ReceiveCardAbility;
    case Effect::Draw: return DrawCardAbility;
    case Effect::Coins: return AdjustCoinsAbility;
    case Effect::Collect: case Effect::Zap: return ChangeHeartsInBankAbility;
    case Effect::Block: return BlockHeartBankingAbility;
    case Effect::PlayAgain: return RemainPlayersTurnAbility;
    case Effect::Override: return SetBusinessResultAbility;
    case Effect::Suspend: case Effect::SuspendOthers: return FreezeBusinessAbility;
      // clang-format on
  }
  // Reached only by a value that is none of the enumerators.
  return UnknownAbility;
}

AbilityTrigger WireName(When when) {
  using enum AbilityTrigger;
  // In the order of `When`.
  constexpr AbilityTrigger kTriggers[] = {OnPlay,
                                          OnRoundStart,
                                          OnStartEnergizing,
                                          OnThisCardActivated,
                                          OnThisCardDestroyed,
                                          OnThisCardDamaged,
                                          OnThisCardMoved,
                                          OnPlayedOtherCardAfterOnPlay,
                                          OnOtherCardDestroyed,
                                          OnBloomAbilityTriggered,
                                          AbilityTriggerNil};
  // There is no bounds check, so a new `When` needs its entry at the same position: `Night` is 2
  // and gives `OnStartEnergizing`.
  return kTriggers[int(when)];
}

AbilityFlavor FlavorOf(CardClass cardClass) {
  using enum AbilityFlavor;
  // In the order of `CardClass`.
  constexpr AbilityFlavor kFlavors[] = {FlavorNone,       FlavorDuvo,   FlavorEnergy,
                                        FlavorMoxie,      FlavorFloral, FlavorCyber,
                                        FlavorDistortion, FlavorCosmic, FlavorMagic};
  // As `size_t` a negative value becomes huge, so one comparison rejects both ends: with nine
  // entries, 9 and -1 both give `FlavorNone`.
  return size_t(cardClass) < std::size(kFlavors) ? kFlavors[int(cardClass)] : FlavorNone;
}

}  // namespace server::match
