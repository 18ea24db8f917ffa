/*
 * Defines the vocabulary for cards: their class, their type, what their abilities do and when
 * these fire. Card records and filters store these values, and rewards are chosen by card type.
 * Values count up from 0 in the order written, so inserting or moving an enumerator renumbers
 * those after it.
 */
#pragma once

#include <cstdint>
#include <string>

/// The families of cards. Players see them in another order: `CardGroupingControl` has it.
enum class CardClass : int32_t {
  // The default in CardDbRecord and in the class filter of CardAbilityTrigger.
  CardClassNil,
  CardClassDuvo,
  CardClassEnergy,
  CardClassMoxie,
  CardClassFloral,
  CardClassCyber,
  CardClassDistortion,
  CardClassCosmic,
  CardClassMagic,
};
using enum CardClass;

// Not opened with `using enum` as CardClass is: short names such as Nil and Power would otherwise
// land in the global namespace.
enum class CardType : int32_t { Nil, Friend, Power, Superpower };

/// What an ability does. The catalogue gives abilities by these names.
enum class CardAbilities : int32_t {
  // Being first it is 0, which is also what a value-initialized CardAbilities holds.
  UnknownAbility,
  ResetToStartingHealthAbility,
  AddHealthAbility,
  AddHealthBasedOnFriendCount,
  ModifyHealthByPercentageAbility,
  ApplyDamageAbility,
  ApplyDamageOnRandomCardsAbility,
  ReceiveCardAbility,
  DrawCardAbility,
  ChangeHeartsInBankAbility,
  BlockHeartBankingAbility,
  EjectCardAbility,
  RemoveCardAbility,
  TransformCardAbility,
  DestroyCardAbility,
  SpawnFriendAbility,
  AddBloomAbility,
  BloomAbility,
  MoveCardAbility,
  AdjustIncomeAbility,
  AdjustCoinsAbility,
  SetBusinessMaxEnergizationAbility,
  SetBusinessResultAbility,
  FreezeBusinessAbility,
  RemoveFinancialEffectAbility,
  HackAbility,
  GlitchAbility,
  CopyFriendAbility,
  ResetCardAbility,
  SetHealthAbility,
  RemainPlayersTurnAbility,
  FractureAbility,
  AbsorbAbility,
};

/// When an ability fires.
enum class AbilityTrigger : int32_t {
  // The trigger of a default CardAbilityTrigger.
  AbilityTriggerNil,
  OnRoundStart,
  OnPlay,
  OnPlayedOtherCardBeforeOnPlay,
  OnPlayedOtherCardAfterOnPlay,
  OnStartEnergizing,
  OnThisCardActivated,
  OnOtherCardActivated,
  OnThisCardDestroyed,
  OnThisCardDamaged,
  OnOtherCardDoesDamage,
  OnFriendAddsCardToYourHand,
  OnBusinessFrozen,
  OnBloomAbilityAdded,
  OnBloomAbilityTriggered,
  OnThisCardGainsHealth,
  OnThisCardMoved,
  OnOtherCardDestroyed,
};

/// "Duvo"
std::string ShortNameOf(CardClass cardClass);
