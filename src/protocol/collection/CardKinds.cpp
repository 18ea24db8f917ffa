/*
 * Registers the enums that classify cards, abilities and triggers, and shortens class names for
 * display and keys. The lists repeat the enumerators of the header, so the two have to be changed
 * together.
 */
#include "protocol/collection/CardKinds.h"

#include "engine/reflect/EnumName.h"
#include "engine/reflect/Register.h"

REGISTER_ENUM(CardClass, CardClassNil, CardClassDuvo, CardClassEnergy, CardClassMoxie,
              CardClassFloral, CardClassCyber, CardClassDistortion, CardClassCosmic,
              CardClassMagic);
REGISTER_ENUM(CardType, Nil, Friend, Power, Superpower);
// The names are spelled exactly as in the enum, as ClientCardAbilityInformation holds an ability
// by its name and not by its value.
REGISTER_ENUM(CardAbilities, UnknownAbility, ResetToStartingHealthAbility, AddHealthAbility,
              AddHealthBasedOnFriendCount, ModifyHealthByPercentageAbility, ApplyDamageAbility,
              ApplyDamageOnRandomCardsAbility, ReceiveCardAbility, DrawCardAbility,
              ChangeHeartsInBankAbility, BlockHeartBankingAbility, EjectCardAbility,
              RemoveCardAbility, TransformCardAbility, DestroyCardAbility, SpawnFriendAbility,
              AddBloomAbility, BloomAbility, MoveCardAbility, AdjustIncomeAbility,
              AdjustCoinsAbility, SetBusinessMaxEnergizationAbility, SetBusinessResultAbility,
              FreezeBusinessAbility, RemoveFinancialEffectAbility, HackAbility, GlitchAbility,
              CopyFriendAbility, ResetCardAbility, SetHealthAbility, RemainPlayersTurnAbility,
              FractureAbility, AbsorbAbility);
// Triggers, unlike abilities, are held as enum values in CardAbilityTrigger.
REGISTER_ENUM(AbilityTrigger, AbilityTriggerNil, OnRoundStart, OnPlay,
              OnPlayedOtherCardBeforeOnPlay, OnPlayedOtherCardAfterOnPlay, OnStartEnergizing,
              OnThisCardActivated, OnOtherCardActivated, OnThisCardDestroyed, OnThisCardDamaged,
              OnOtherCardDoesDamage, OnFriendAddsCardToYourHand, OnBusinessFrozen,
              OnBloomAbilityAdded, OnBloomAbilityTriggered, OnThisCardGainsHealth, OnThisCardMoved,
              OnOtherCardDestroyed);

// Cuts the nine characters of "CardClass" off the registered name: "CardClassDuvo" becomes "Duvo".
// A name that doesn't start with the prefix is returned whole, so substr can't cut into it.
std::string ShortNameOf(CardClass cardClass) {
  constexpr std::string_view kPrefix = "CardClass";
  const std::string name = EnumName(cardClass);
  return name.starts_with(kPrefix) ? name.substr(kPrefix.size()) : name;
}
