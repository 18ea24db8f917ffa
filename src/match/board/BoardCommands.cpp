/*
 * Receives the server's commands about the board as events and turns them into calls on the card
 * manager, the cards' controllers and the slots. Most handlers fetch their card through one
 * look-up that first ends its flight from the hand, so that they work on the view that stays. A
 * change to a slot of another kind makes the view anew, after which the old controller must not be
 * used; within one kind the same view moves. When a card goes, its last animation is started
 * before its id is forgotten.
 */
#include <algorithm>

#include "cards/CardViewBoard.h"
#include "cards/card/CardExpandedView.h"
#include "core/GameEventDispatcher.h"
#include "core/audio/AudioManagerService.h"
#include "engine/Log.h"
#include "engine/reflect/EnumName.h"
#include "engine/reflect/Register.h"
#include "match/board/CardManager.h"
#include "match/board/CardSlot.h"
#include "match/board/cards/CardMatchController.h"
#include "net/playback/ScheduledCommand.h"
#include "protocol/board/CardAbilityAnimations.h"
#include "protocol/match/GameOver.h"
#include "protocol/match/MatchEvents.h"
#include "protocol/match/PlayerActions.h"
#include "protocol/match/PlayerChoices.h"
#include "protocol/match/Scores.h"
#include "ui/kit/animation/VFXUtil.h"

namespace {

using enum CardLocationType;
using Report = CardManager::Report;
// Passed to the setters that keep a state on the card and are also to show it on the board.
constexpr auto kShowOnBoard = CardMatchController::UpdateBoard::Yes;

/// Shows what the server says of cards and slots: one `On` for each of its commands. A command
/// about something that isn't there leaves a line in the log and changes nothing.
class BoardCommands : public Component {
 public:
  void Enabled() override {
    ListenTo<PopulateOrInstantiateCardSlotCommand, InstantiateCardCommand, UpdateCardCommand,
             MoveCardCommand, ScheduledCommand<DestroyCardCommand>,
             ScheduledCommand<RemoveCardCommand>, SetCardIsDraggableCommand,
             SetCardIsSelectableCommand, SetCardsPlayableCommand, GameOverCommandV2>();
    ListenTo<AnimateApplyDamageAbilityCommand, AnimateAddHealthAbilityCommand,
             AnimateReduceHandCostAbilityCommand, ScheduledCommand<AnimateChangeOwnerOfCardCommand>,
             ScheduledCommand<AnimateGlitchedCommand>, ScheduledCommand<AnimateFracturedCommand>,
             AnimateAddBloomifyCommand, SetBloomifyCountCommand, SetOnceADayLimitCommand,
             ScheduledCommand<PlayPowerAnimationCommand>,
             ScheduledCommand<PlayAbilityAnimationCommand>, ScheduledCommand<PlayAbilityVFXCommand>,
             ScriptedCardEffectCommand>();
    ListenTo<PlayCardActivationAnimationCommandV3, FractureActivationCommand,
             ScheduledCommand<PlayCardSlotAnimationCommand>,
             ScheduledCommand<PlayCardSlotAnimationCommandV2>, PlayCardSlotFinancialEffectCommand,
             SlotNotificationCommand>();
  }

 private:
  // Naming the command picks the `On` overload with that parameter. A new command therefore needs
  // both: its overload and an entry in one of the lists above, without which the overload is never
  // registered.
  template <class... Commands>
  void ListenTo() {
    (Listen<BoardCommands, Commands>(&BoardCommands::On), ...);
  }

  /// A friend that is still on its way from the hand lands first: that makes a new view of it.
  CardMatchController* Landed(int32_t cardId) const {
    // The check keeps an unknown id from being dereferenced and from being logged twice. The
    // second look-up is needed because landing puts another view under the same id, and the
    // controller from before would be the old one.
    if (_cards->HasCard(cardId)) _cards->GetCardMCById(cardId)->Land();
    return _cards->GetCardMCById(cardId);
  }
  /// For the commands in which -1 stands for nobody.
  CardMatchController* CardIfAny(int32_t cardId) const {
    // Answered before any look-up, so that nobody leaves no error in the log, whereas an unknown
    // id does.
    return cardId == -1 ? nullptr : Landed(cardId);
  }
  // Null has three causes here: nobody was meant, the id is unknown, or the card has no view on
  // the board. Callers treat them alike and do nothing.
  CardViewBoard* FriendIfAny(int32_t cardId) const {
    const auto* card = CardIfAny(cardId);
    return card ? card->BoardView() : nullptr;
  }

  // Slots and cards come, move and go.

  void On(const PopulateOrInstantiateCardSlotCommand& command) {
    // Whoever fills the slot has to mark the offer as consumed during the dispatch, because it is
    // read right afterwards. An offer that nobody takes ends as an error in the log.
    const ConsumableCommand<PopulateOrInstantiateCardSlotCommand> offer{command};
    DispatchEvent(offer);
    if (offer.Consumed) return;
    LogError("InstantiateCardSlotCommand was dispatched by not handled: {}",
             command.card_slot_data.ToString());
  }

  void On(const InstantiateCardCommand& command) {
    const CardData& card = command.card_data;
    // A repeated command for a known card makes no second view. The data it brings is dropped too;
    // changes come by `UpdateCardCommand`.
    if (_cards->HasCard(card.id)) return;
    if (CardSlot* slot = _cards->GetCardSlotById(card.card_slot.id, Report::Yes)) {
      _cards->AddCard(*slot, card);
    }
  }

  void On(const UpdateCardCommand& command) {
    CardMatchController* card = Landed(command.card_data.id);
    if (!card) return LogError("Couldn't find card to update!");
    CardDataSubject& subject = card->CDSubject();
    // The old slot has to be looked up before the new data is parsed. Afterwards the card would
    // already name the new slot, both would be the same, and a change of kind would go unnoticed.
    const CardSlot* from = _cards->GetCardSlot(subject.GetCardSlotData());
    CardSlot* to = _cards->GetCardSlot(command.card_data.card_slot);
    subject.ParseCardData(command.card_data);
    card->EvaluateStates();
    card->RefreshBoardView();
    if (auto* view = card->BoardView()) view->ShowStates();
    // It gets into the house only by a move.
    if (from && to && KindOf(*from) != KindOf(*to) && KindOf(*to) != InTrack) {
      // From an inventory to a deck display, for example, the kinds differ and the card is made
      // anew here. From an inventory to a room they differ as well, but that is left to
      // `MoveCardCommand`. The new view gets its data from the old one, which is why the update
      // comes first.
      _cards->RecreateCard(subject, *to);
    }
  }

  void On(const MoveCardCommand& command) {
    CardMatchController* card = Landed(command.card_id);
    if (!card) return LogError("Unable to find card, cannot move this card");
    CardSlot* to = _cards->GetCardSlotById(command.slot_id, Report::Yes);
    if (!to) return LogError("Unable to find destination card slot, cannot move this card");

    CardDataSubject& subject = card->CDSubject();
    // Only a friend that goes from room to room counts as moved; one that comes in from elsewhere
    // doesn't make this sound.
    if (subject.GetCardType() == CardType::Friend && KindOf(*to) == InTrack &&
        subject.GetCardSlotLocationType() == InTrack) {
      GetService<AudioManagerService>()->PlaySfxFriend("Friend Moved");
    }

    CardSlot* from = _cards->GetCardSlotById(command.origin_slot_id, Report::Yes);
    // The command's origin goes first, and the card's own slot stands in when that id is unknown.
    // If neither is found, the card is treated as if it came from another kind of slot.
    if (!from) from = _cards->GetCardSlot(subject.GetCardSlotData());
    if (!from || KindOf(*from) != KindOf(*to)) {
      // From `InInventoryPlayer0` to `InTrack`, say, the card needs another template, so a new
      // view replaces it. `card` and `subject` belong to the old view, hence the return.
      _cards->RecreateCard(subject, *to);
      return;
    }

    card->FinishMoving();
    // No greeting yet: a plain move calls it further down, a journey by portal only once the card
    // has come out. A card of a draft gets none.
    card->SetSlotParent(to, CardMatchController::Greeting::No);
    // The draft's screen moves a picked card itself, so here it is just put in its place at once.
    if (KindOf(*from) == InDraftPlayer0 || KindOf(*from) == InDraftPlayer1) {
      card->UpdateAnchors(true);
    } else if (command.Flavor == AbilityFlavor::FlavorDistortion) {
      MoveByPortal(*card, *from, *to);
    } else {
      // The anchors wait for the end of the movement; the states and the greeting don't.
      card->MoveToSlot().Call([card] { card->UpdateAnchors(false); });
      card->EvaluateStates();
      card->Greet(*to);
    }
  }

  /// The card whirls away in one room and out again in the other.
  void MoveByPortal(CardMatchController& card, CardSlot& from, CardSlot& to) {
    // The callbacks below keep a copy of this, since they run when this function has long
    // returned. For the same reason it may capture nothing that is local here.
    const auto openPortal = [&card](const CardSlot& slot, const char* sound) {
      VFXUtil::PlayVFX(card, slot.LowerEffectRoot(), "VFX/FX_Distortion_Portal_Out");
      card.GetService<AudioManagerService>()->PlaySfxPower(sound);
    };
    openPortal(from, "MoveOut");

    CardViewBoard* view = card.BoardView();
    const Sequence journey(card);
    if (view) journey.Append(view->HideStats());
    // Joined, the card leaves while its stats are being hidden. What is appended waits its turn:
    // the jump to the other room, coming out, the greeting and last the stats. Without a board
    // view only the steps for the stats fall away.
    journey.Join(card.AnimatePortalOut())
        .Call([&card, openPortal, to = Ref(to)] {
          // Unseen, it needs no time for the way.
          card.UpdateAnchors(true);
          // The slot is held by a `Ref` because it can go while the card is under way. The card
          // still comes out then, but without a portal, a sound or a greeting.
          if (to) openPortal(*to, "MoveIn");
        })
        .Append(card.AnimatePortalIn())
        .Call([&card, to = Ref(to)] {
          if (to) card.Greet(*to);
        });
    if (view) journey.Append(view->ShowStats());
    card.SetMovement(journey);
  }

  void On(const ScheduledCommand<DestroyCardCommand>& command) {
    CardMatchController* card = Landed(command->card_id);
    if (!card) return;
    card->DoDestroyAnimation(command.DurationMs);
    // This only forgets the id, so the view can play its animation to the end. Later commands with
    // the id no longer find the card.
    _cards->RemoveCard(command->card_id);
  }

  void On(const ScheduledCommand<RemoveCardCommand>& command) {
    CardMatchController* card = Landed(command->card_id);
    // While a deck is built the id is forgotten without an animation. For a card that isn't there
    // the removal below does nothing.
    if (card && command->RemoveReason != RemoveCardReason::DeckBuilding) {
      card->DoRemoveAnimation(command.DurationMs, command->RemoveReason);
    }
    _cards->RemoveCard(command->card_id);
  }

  // What the player may do.

  void On(const SetCardIsDraggableCommand& command) {
    // This and the next two handlers look cards up without landing them, so a friend on its way
    // from the hand flies on. An unknown id is logged, and the rest of the list still gets its
    // value.
    for (const int32_t id : command.card_ids) {
      if (auto* card = _cards->GetCardMCById(id)) card->SetIsDraggable(command.value);
    }
  }

  void On(const SetCardIsSelectableCommand& command) {
    if (auto* card = _cards->GetCardMCById(command.card_id)) card->SetIsSelectable(command.value);
  }

  void On(const SetCardsPlayableCommand& command) {
    for (const auto& [id, playable] : command.cards) {
      if (auto* card = _cards->GetCardMCById(id)) card->SetIsPlayable(playable);
    }
  }

  void On(const GameOverCommandV2& command) {
    // Of the board, a pack or the history: a finger that still holds it would keep it above the
    // results.
    for (auto* large : _cards->GetObject().FindAll<CardExpandedViewController>()) {
      large->HideExpandedView();
    }
    for (CardDataSubject* subject : _cards->GetCardsWhere([](const auto&) { return true; })) {
      CardMatchController& card = *subject->MatchController();
      if (card.IsOnBoard()) {
        // With P0 as the winner, P0's friends get true and P1's get false. Cards on the board keep
        // their flags; those elsewhere lose all three below.
        card.BoardView()->AnimateGameOver(command.WinnerId == subject->GetOwner());
        continue;
      }
      card.SetIsPlayable(false);
      card.SetIsDraggable(false);
      card.SetIsSelectable(false);
    }
  }

  // Abilities.

  void On(const AnimateApplyDamageAbilityCommand& command) {
    CardMatchController* card = CardIfAny(command.card_id_affected);
    if (!card) return;
    CardIfAny(command.card_id_causing);  // an unknown id leaves its line in the log
    // The last argument says whether the card did this to itself: 7 causing and 7 affected give
    // true, -1 causing gives false. The look-up above also lands a causing friend that is still
    // flying, before the damage is shown.
    card->AnimateApplyDamage(command.card_affected_new_health,
                             command.card_id_causing == command.card_id_affected);
  }

  void On(const AnimateAddHealthAbilityCommand& command) {
    CardMatchController* card = CardIfAny(command.card_id_affected);
    if (!card) return;
    // Unlike with damage, the causing card is only compared by its id here, neither landed nor
    // looked up.
    card->AnimateAddHealth(command.card_affected_new_health,
                           command.card_id_causing == command.card_id_affected, command.IsBlooming);
  }

  void On(const AnimateReduceHandCostAbilityCommand& command) {
    if (auto* card = CardIfAny(command.card_id_affected)) {
      card->AnimateReduceCost(command.card_affected_new_cost);
    }
  }

  void On(const ScheduledCommand<AnimateChangeOwnerOfCardCommand>& command) {
    // -1 has no special meaning in this command. `Landed` is asked directly, so it would be logged
    // like any unknown id.
    if (auto* card = Landed(command->card_id_affected)) {
      card->AnimateChangeOwner(command->new_owner, command.DurationS());
    }
  }

  void On(const ScheduledCommand<AnimateGlitchedCommand>& command) {
    CardMatchController* card = Landed(command->CardIdAffected);
    if (!card) return;
    // The state goes to the card first and the animation to its view afterwards. A card that has
    // no board view still keeps the state.
    card->SetGlitched(command->Glitched, kShowOnBoard);
    if (auto* view = card->BoardView()) view->AnimateGlitched(command->Glitched);
  }

  void On(const ScheduledCommand<AnimateFracturedCommand>& command) {
    CardMatchController* card = Landed(command->CardIdAffected);
    if (!card) return;
    card->SetFractured(command->Fractured, kShowOnBoard);
    if (auto* view = card->BoardView()) view->AnimateFractured(command->Fractured);
  }

  void On(const AnimateAddBloomifyCommand& command) {
    if (auto* view = FriendIfAny(command.card_id_affected)) {
      view->AnimateAddBloomify(command.card_id_affected == command.card_id_causing);
    }
  }

  void On(const SetBloomifyCountCommand& command) {
    if (auto* card = CardIfAny(command.card_id)) {
      // The count goes to the controller and not to the board view, so a card without such a view
      // gets it too.
      card->SetBloomifyCount(command.bloomify_count, kShowOnBoard);
    }
  }

  void On(const SetOnceADayLimitCommand& command) {
    if (auto* card = CardIfAny(command.card_id)) {
      card->SetDailyLimit(command.is_limited, command.met_once_a_day_limit, kShowOnBoard);
    }
  }

  void On(const ScheduledCommand<PlayPowerAnimationCommand>& command) {
    if (auto* card = Landed(command->card_id)) card->PlayPowerSFX();
  }

  void On(const ScheduledCommand<PlayAbilityAnimationCommand>& command) {
    if (auto* card = Landed(command->CardId)) {
      card->PlayAbilityAnimation(command->AbilityName, command->TriggerName, command.DurationMs);
    }
  }

  void On(const ScheduledCommand<PlayAbilityVFXCommand>& command) {
    CardMatchController* card = Landed(command->CardId);
    CardSlot* to = _cards->GetCardSlotById(command->DestinationSlotId);
    // An unknown destination ends this without a line of its own; a missing card is named together
    // with its ability and trigger. The effect is played only towards slots of the house, and any
    // other destination is passed over.
    if (!to) return;
    if (!card) {
      LogError(
          "OnPlayAbilityVFX failed to find card with ID: {} Ability: {} Trigger: {} SlotID: {}",
          command->CardId, command->AbilityName, command->TriggerName, command->DestinationSlotId);
    } else if (KindOf(*to) == InTrack) {
      card->PlayAbilityVFX(command->AbilityName, command->TriggerName, *to, command.DurationMs);
    }
  }

  void On(const ScriptedCardEffectCommand& command) {
    CardMatchController* card = Landed(command.CardId);
    if (card && command.Effect == ScriptedCardEffectScaleUp) {
      // Yoyo runs every second loop backwards, so the card swings between its present scale and
      // 1.5 instead of jumping back at the end of each loop.
      ScaleTo(*card, 1.5f, 1).Loops(Forever, Loop::Yoyo);
    }
  }

  // The night, and what else happens to rooms.

  void On(const PlayCardActivationAnimationCommandV3& command) {
    if (auto* view = FriendIfAny(command.card_id)) view->AnimateActivation();
  }

  void On(const FractureActivationCommand& command) {
    if (auto* view = FriendIfAny(command.CardId)) view->AnimateActivationFractured();
  }

  void On(const ScheduledCommand<PlayCardSlotAnimationCommand>& command) {
    AnimateSlot(command->card_slot, command->animation, command.DurationS());
  }

  void On(const ScheduledCommand<PlayCardSlotAnimationCommandV2>& command) {
    const std::vector<CardSlotData>& listed = command->card_slots;
    for (const CardSlotData& data : listed) {
      AnimateSlot(data, command->animation, command.DurationS());
    }
    // Only a roll goes on from here, to show a miss in the rooms it left out. If 3 of 12 rooms are
    // listed, the other 9 play it. An empty list stops here, or every room would show a miss.
    if (listed.empty() || command->animation != AnimCardSlotShowRoll) return;
    for (CardSlot* room : _cards->TrackSlots()) {
      // A room counts as listed only if id, probability and place all agree. The slots above were
      // found by id alone, so one that is listed with another probability plays the miss as well.
      const auto isRoom = [&own = room->GetCardSlotData()](const CardSlotData& data) {
        return data.id == own.id && data.probability == own.probability &&
               CardSlot::GetUniqueIdentifiersFromCardSlotData(data) ==
                   CardSlot::GetUniqueIdentifiersFromCardSlotData(own);
      };
      if (std::ranges::none_of(listed, isRoom)) {
        room->PlayCardSlotAnimation(AnimCardSlotShowRollMiss, command.DurationS());
      }
    }
  }

  void AnimateSlot(const CardSlotData& data, AnimCardSlot animation, Seconds duration) {
    CardSlot* slot = _cards->GetCardSlot(data);
    if (!slot) return;
    LogInfo(">>> Card slot data: {}, {}, {}, {}", EnumName(data.location_type), data.track_id,
            EnumName(data.location_index), EnumName(animation));
    slot->PlayCardSlotAnimation(animation, duration);
  }

  void On(const PlayCardSlotFinancialEffectCommand& command) {
    using enum FinancialAnimationType;
    for (const FinancialAnimationInfo& effect : command.card_slot_effects) {
      CardSlot* slot = _cards->GetCardSlot(effect.card_slot);
      if (!slot || effect.animation_type == Bounds) continue;
      // Each effect sets both marks, so they never stay on together: Frozen switches the frozen
      // mark on and the target off, Target does the reverse, and any other type clears both.
      // Bounds was skipped above and leaves them as they are.
      effect.animation_type == Frozen ? slot->AnimateFrozenOn() : slot->AnimateFrozenOff();
      effect.animation_type == Target ? slot->AnimateFinancialTargetOn()
                                      : slot->AnimateFinancialTargetOff();
    }
  }

  void On(const SlotNotificationCommand& command) {
    if (const CardSlot* slot = _cards->GetCardSlotById(command.slot_id, Report::Yes)) {
      // The message is tied to the slot's anchor, so without the slot it isn't shown, and the
      // look-up logs the id.
      DispatchEvent(NotificationCommand{{}, command.message, slot->StatusAnchor()});
    }
  }

  // Asks for the slot's place and not for its data, because a room of the house has a place before
  // it has an id.
  static CardLocationType KindOf(const CardSlot& slot) {
    return slot.GetCardSlotIdentifiers().location_type;
  }

  // Set in the template.
  Ref<CardManager> _cards;

  BOOST_DESCRIBE_CLASS(BoardCommands, (Component), (), (), (_cards))
};

}  // namespace

REGISTER_COMPONENT(BoardCommands);
