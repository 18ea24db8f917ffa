/*
 * Puts commands with random fields into a player's match. A public method picks a group of command
 * types, PlayOneOf picks one of them, Play builds it and hands it to the player, and Scramble
 * fills its fields by walking the type's description. Each decision on the way, from the group to
 * the last field, goes through Choose, which uses up the fuzzer's bytes before it turns to the
 * random generator. So the order of the calls to Choose decides what a given input means.
 */
#include "tests/harness/Nonsense.h"

#include "protocol/board/BoardAnimations.h"
#include "protocol/board/BoardCards.h"
#include "protocol/board/CardAbilityAnimations.h"
#include "protocol/board/CardAssist.h"
#include "protocol/board/DrawnAndPlayedCards.h"
#include "protocol/lobby/Draft.h"
#include "protocol/lobby/GameModeOffer.h"
#include "protocol/lobby/MapOffer.h"
#include "protocol/lobby/ProfessionalOffer.h"
#include "protocol/lobby/TeamBuilderDeckOffer.h"
#include "protocol/match/Coins.h"
#include "protocol/match/GameOver.h"
#include "protocol/match/MatchPlayers.h"
#include "protocol/match/MatchScene.h"
#include "protocol/match/MatchSettings.h"
#include "protocol/match/PlayerActions.h"
#include "protocol/match/PlayerChoices.h"
#include "protocol/match/ProfessionalMoments.h"
#include "protocol/match/Scores.h"
#include "protocol/match/SpeechBubbleCommands.h"
#include "protocol/match/Turns.h"
#include "protocol/shop/EmoteCommands.h"
#include "protocol/tutorial/TutorialCommands.h"
#include "server/Player.h"

namespace harness {

void Nonsense::AboutCardsAndSlots() {
  // Seldom, or there would soon be no card left.
  if (Choose(100) == 0) return PlayOneOf<DestroyCardCommand, RemoveCardCommand>();
  // With fuzzer input, only the bytes 0, 100 and 200 lead to the two commands above, as Choose
  // takes the byte modulo 100; the other 253 end here.
  PlayOneOf<InstantiateCardCommand, UpdateCardCommand, MoveCardCommand, AnimatePlayedCard,
            AnimateDrawnCard, AnimateHiddenDrawnCard, SetCardIsDraggableCommand,
            SetCardIsSelectableCommand, SetCardVisibilityCommand, AnimateAddHealthAbilityCommand,
            AnimateApplyDamageAbilityCommand, AnimateReduceHandCostAbilityCommand,
            AnimateChangeOwnerOfCardCommand, AnimateAddBloomifyCommand, SetBloomifyCountCommand,
            AnimateGlitchedCommand, AnimateFracturedCommand, FractureActivationCommand,
            PlayAbilityAnimationCommand, PlayAbilityVFXCommand, PlayPowerAnimationCommand,
            ScriptedCardEffectCommand, SetOnceADayLimitCommand, PlayCardSlotAnimationCommand,
            PlayCardSlotAnimationCommandV2, PlayCardSlotFinancialEffectCommand,
            SlotNotificationCommand>();
}

// The draws are nested, so their shares multiply: about 50 in 100 go to cards and slots, 2.5 to
// the rare ones, 12 to what surrounds the match and 35.5 to the long list at the end.
void Nonsense::AboutAnything() {
  if (Choose(2) == 0) return AboutCardsAndSlots();
  // Seldom, as all that follows would miss its room or its side.
  if (Choose(20) == 0) {
    return PlayOneOf<PopulateOrInstantiateCardSlotCommand, SetCurrentPlayerIdCommand,
                     ShowSelectedProfessionalsCommand, RevealBoardCommand, TriggerRoutineCommand,
                     GameOverCommandV2>();
  }
  // What comes before the board, and what people say and hear.
  if (Choose(4) == 0) {
    return PlayOneOf<
        OfferGameModesCommand, GameModeSelectedCommand, MapOfferCommand, MapSelectedCommand,
        OfferTeamBuilderDecksCommand, TeamBuilderDeckSelectedCommand, OfferProfessionalsCommand,
        ShowStandardDraftCommand, HideStandardDraftCommand, SetStandardDraftWaitingCommand,
        SetTeamBuilderDraftShownCommand, SetTeamBuilderDraftWaitingCommand, SetDraftTimerCommand,
        PlayEmoteCommandV2, PlayTapEmoteCommand, PlayProTapEmoteCommand, SpeechBubbleCommand,
        InGameSpectatorUpdateCommand, SetShowDeckDisplayAreaCommand, SetCurrentMusicTrackCommand,
        MatchMetaDataCommand, CentralCircuitShowButtonCommand, LoadAudioBankCommand>();
  }
  PlayOneOf<SendPlayableCardSlotsCommand, SendTargetedLocationCardSlotCommand,
            SendAffectedCardSlotsForAllSlotsCommand, ClearPlayableCardSlotsCommand,
            SetCardSlotsSelectableCommand, SetCardsPlayableCommand, PlayBoardAnimationCommand,
            PlayProbabilityAnimationCommand, PlayProbabilityAnimationCommandV2,
            PlayCardActivationAnimationCommandV3, AnimateChangeHeartsInBankAbilityCommand,
            AnimateAbsorbAbilityCommand, SetPlayerScoreCommand, SetScoreToWinCommand,
            SetSuperpowerIntervalsCommand, SetPlayerIsBlockedFromCollectingHeartsTodayCommand,
            MatchSettingsCommand, SetMaxCurrencyCommand, SetPlayerCurrencyCommand,
            SetPlayerIncomeCommand, SetRoundNumCommand, SetMatchPhaseCommand, SetPlayerTurnCommand,
            SetPlayerTurnTimerCommand, SetPlayerHasPassedTheirTurnCommand,
            SetPlayerIsExpectedToAutoPassTheirTurnCommand, UpdatePlayerHandCardCount,
            SetPackTrackerWidgetCommand, RecordLastCardPlayedCommand, SetPlayerInfoCommand,
            ProfessionalEmoteCommand, ProfessionalSplashMomentCommand, SetBackgroundCommandV2>();
}

// The header only declares this template and Play, so they can be used just in this file, where
// their bodies are.
template <class... Commands>
void Nonsense::PlayOneOf() {
  // Play<Command> takes no argument, so its variants share one pointer type and fit in an array.
  // That lets a number drawn at run time pick a type fixed at compile time.
  constexpr std::array kPlays{&Nonsense::Play<Commands>...};
  (this->*kPlays[Choose(kPlays.size())])();
}

template <class Command>
void Nonsense::Play() {
  // The braces give each field a defined value, which stays wherever Scramble leaves a field
  // alone.
  Command command{};
  // The delay drawn below runs from -50 to 149. Choose returns an unsigned number, so it is cast
  // to int before 50 is taken off, or it would wrap around.
  Scramble(TypeOf<Command>(), &command);
  // Most come in one frame; some have a little time, or less than none.
  _player.Play(command, Choose(4) == 0 ? int(Choose(200)) - 50 : 0);
}

// `value` must point to a living object of exactly this type, since the casts below trust
// `type.kind`.
void Nonsense::Scramble(const TypeInfo& type, void* value, int depth) {
  static constexpr const char* kTexts[] = {
      "", "Volt", "HackAbility", "<size=", "../%s{}", "Turn", "Round", "Energize"};
  static constexpr float kShares[] = {0, 0.3f, 1, -1, 1e30f};
  // The list must not be empty, and that holds for `_numbers` too: Choose would divide by zero.
  const auto oneOf = [this](const auto& list) { return list[Choose(std::size(list))]; };

  using enum TypeInfo::Kind;
  switch (type.kind) {
    case Bool:
      *static_cast<bool*>(value) = Choose(2);
      break;
    // The other half runs from -1 to 9, so it also gives values that an enumeration may lack. Both
    // halves together give 0, 1 or 2 about 64 times in 100.
    case Enum:
      // Half of them are among the first three, which every enumeration has.
      StoreInteger(type, value, Choose(2) ? int64_t(Choose(3)) : int64_t(Choose(11)) - 1);
      break;
    case Int:
    case Unsigned:
      StoreInteger(type, value, oneOf(_numbers));
      break;
    case Float:
      // A floating-point field of another size keeps its value, as writing four bytes into it
      // would garble it.
      if (type.size == sizeof(float)) *static_cast<float*>(value) = oneOf(kShares);
      break;
    case Text:
      *static_cast<std::string*>(value) = oneOf(kTexts);
      break;
    case Record:
      for (const FieldInfo& field : type.fields) Scramble(field.Type(), field.In(value), depth + 1);
      break;
    case List:
      // Up to three items, but none below depth 4, which ends types that hold lists of themselves:
      // command 0, list 1, item 2, list 3, item 4, and the list at 5 stays empty. Choose isn't
      // called then, so no input byte is spent.
      type.list->resize(value, depth > 4 ? 0 : Choose(4));
      for (size_t i = 0; i < type.list->size(value); ++i) {
        Scramble(type.list->item(), type.list->at(value, i), depth + 1);
      }
      break;
    case Optional:
      if (Choose(2)) Scramble(type.holder->item(), type.holder->fill(value), depth + 1);
      break;
    default:
      break;
  }
}

// `count` must be above 0. The modulo favours low results a little: for 100, the results 0 to 55
// each belong to three bytes, 56 to 99 to two.
size_t Nonsense::Choose(size_t count) {
  if (_input.empty()) return size_t(_chance.Int(0, int(count)));
  const uint8_t byte = _input.front();
  _input = _input.subspan(1);
  return byte % count;
}

}  // namespace harness
