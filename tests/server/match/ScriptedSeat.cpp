/*
 * Plays one client's part against a server over a real socket and models the match as that client
 * would know it. The socket's handler unwraps each message and passes it to Hear, which records it
 * and gives it to the three Follow methods; they check it against the model, update the model and
 * queue answers to offers. Nothing is answered until Act sends the queue or makes one move.
 * CatchUp is what delivers messages, so a test takes turns between CatchUp and Act. The checks
 * compare with what came before, so the order of commands matters.
 */
#include "tests/server/match/ScriptedSeat.h"

#include <gtest/gtest.h>

#include "protocol/CommandConverter.h"
#include "protocol/board/BoardAnimations.h"
#include "protocol/board/BoardCards.h"
#include "protocol/board/CardAbilityAnimations.h"
#include "protocol/board/CardAssist.h"
#include "protocol/board/DrawnAndPlayedCards.h"
#include "protocol/lobby/GameModeOffer.h"
#include "protocol/lobby/MapOffer.h"
#include "protocol/lobby/MatchRequests.h"
#include "protocol/lobby/ProfessionalOffer.h"
#include "protocol/lobby/TeamBuilderDeckOffer.h"
#include "protocol/match/Coins.h"
#include "protocol/match/MatchPlayers.h"
#include "protocol/match/PlayerActions.h"
#include "protocol/match/PlayerChoices.h"
#include "protocol/match/Scores.h"
#include "protocol/match/Turns.h"
#include "protocol/session/ChangeScene.h"
#include "protocol/session/SequencedCommand.h"
#include "protocol/session/Session.h"
#include "tests/engine/Waiting.h"

namespace server::match {
namespace {
// Picture leaves out slots from this id on, and a spectator must see the cards in them openly:
// slot 40 gets a line, slot 41 doesn't.
constexpr int32_t kFirstDraftSlot = 41;

// Makes keys for _numbers, such as "P0 score" for the player with id 0. FollowTable spells out "P0
// holds" and "P1 holds" itself, so a change of form has to be made there too.
std::string OfPlayer(PlayerId id, std::string_view what) {
  return fmt::format("P{} {}", int(id), what);
}
}  // namespace

ScriptedSeat::ScriptedSeat(std::string url, std::string uid, std::string token)
    : _url(std::move(url)), _uid(std::move(uid)), _token(std::move(token)) {
  // A failed ASSERT leaves only Connect, so the seat is constructed all the same and the test runs
  // on with the failure noted.
  Connect();
}

// Works for the first connection and again after Disconnect. Cards, numbers and the last sync id
// outlive the old socket, which lets a new session tell the server where this seat left off.
void ScriptedSeat::Connect() {
  std::string error;
  _socket = WebSocket::Create(_url + "/connect", error);
  // The handler keeps this, so the seat must stay at its address while the socket lives. It is set
  // before Open so that no message can come without it.
  _socket->OnMessage([this](std::string_view text) {
    ServerOriginatingHeader header;
    AnyCommand command = CommandConverter::UnmarshalCommand(text, header);
    // Numbered commands must rise but may skip: after 7, a 9 passes and another 7 fails. Commands
    // numbered 0 or less are neither checked nor remembered.
    if (header.syncId > 0) {
      EXPECT_GT(header.syncId, std::exchange(_lastSyncId, header.syncId)) << "it came twice";
    }
    if (const auto* timed = command.As<SequencedCommand>()) {
      const double seconds = timed->command_sequence_data->duration / 1000.0;
      // Heard before its time is added: if the wrapped command itself starts a night, the entry in
      // nights has to exist first. A duration of 1500 then adds 1.5 seconds to it, while a command
      // that ends the night adds nothing.
      Hear(timed->command_header);
      if (_isNight) nights.back() += seconds;
    } else {
      Hear(command);
    }
  });
  _socket->Open();
  ASSERT_TRUE(WaitUntil([this] { return _socket->GetState() == WebSocket::State::Open; }));
  Send(SessionStartRequest{.Uid = _uid, .Token = _token});
  // Brings in the answer to the session request, which is read next. The latest one counts,
  // because heard still holds those of earlier connections.
  CatchUp();
  if (Heard<SessionStartResponse>().back().RejoinMatch) {
    // The last match this seat heard of is the one to rejoin. If it has heard of none, it sends an
    // empty id.
    const auto matches = Heard<MatchIdCommand>();
    Send(MatchRejoinRequest{.LastSyncId = _lastSyncId,
                            .MatchId = matches.empty() ? "" : matches.back().MatchId});
    CatchUp();
  }
}

void ScriptedSeat::Send(const AnyCommand& command) {
  _socket->Send(CommandConverter::MarshalCommand(command));
}

// Uses a heartbeat as a marker: once its answer is here, whatever the server sent before that
// answer has been delivered too. Hear counts the answers, and the wait ends when the count has
// grown. Without a socket there is nothing to wait for.
void ScriptedSeat::CatchUp() {
  if (!_socket) return;
  const int before = _heartbeats;
  Send(HeartbeatRequest{});
  ASSERT_TRUE(WaitUntil([&] {
    _socket->DeliverMessages();
    return _heartbeats > before;
  }));
}

// Sends the queued answers and then makes one move at most. A card to select comes before the turn
// and returns early, so _isMyTurn is kept for a later call.
void ScriptedSeat::Act() {
  if (!_socket) return;
  // The queue is emptied as it is taken, so no answer goes out twice.
  for (const AnyCommand& answer : std::exchange(_answers, {})) Send(answer);
  for (const auto& [id, card] : _cards) {
    if (card.InteractionState.IsSelectable) return Send(SelectCardCommand{.card_id = id});
  }
  // Cleared on use, so each SetPlayerTurnCommand leads to one drag or one pass, however often Act
  // is called.
  if (!std::exchange(_isMyTurn, false)) return;
  for (const auto& [id, card] : _cards) {
    if (!card.InteractionState.IsDraggable) continue;
    // Only asks where the card may go. The reply makes FollowQuestions queue the move itself,
    // which the next Act sends.
    return Send(GetPlayableCardSlotsCommand{{.TurnIndex = turn}, id});
  }
  Send(PassTurnCommand{.TurnIndex = turn});
}

// A sorted set, so two pictures can be compared whatever order the commands came in. Whether a
// card is selectable isn't part of it.
std::set<std::string> ScriptedSeat::Picture() const {
  std::set<std::string> lines = {fmt::format("I am {}", int(_id))};
  for (const auto& [id, slot] : _slots) {
    if (id < kFirstDraftSlot) lines.insert(fmt::format("slot {} {}%", id, slot.probability));
  }
  for (const auto& [id, card] : _cards) {
    lines.insert(fmt::format("{} in {}: P{} {} {} bloom {}{}{}{}{}", id, card.card_slot.id,
                             int(card.owner_id), card.card_db_record.name, card.current_health,
                             card.bloomify_count, card.is_glitched ? " glitched" : "",
                             card.is_fractured ? " fractured" : "",
                             card.has_been_triggered ? " used" : "",
                             card.InteractionState.IsDraggable ? " draggable" : ""));
  }
  for (const auto& [name, number] : _numbers) {
    // Zeros are dropped, so a number that went back to 0 looks the same as one never heard of.
    if (number != 0) lines.insert(fmt::format("{} {}", name, number));
  }
  return lines;
}

// Cards are searched by rising id, so the lowest id wins among cards of the same name; 0 means
// that there is none.
int32_t ScriptedSeat::CardId(std::string_view name) const {
  for (const auto& [id, card] : _cards) {
    if (card.card_db_record.name == name) return id;
  }
  return 0;
}

void ScriptedSeat::Hear(const AnyCommand& command) {
  if (command.As<HeartbeatResponse>()) {
    ++_heartbeats;
    return;
  }
  // Recorded before it is followed, because the checks in Known and Place print heard.back() as
  // the command at fault.
  heard.push_back(command);
  EXPECT_FALSE(command.As<RequestFailedCommand>()) << command.ToJson();
  const auto* scene = command.As<ChangeSceneCommand>();
  // A new match or a change of scene starts with an empty table, and leftover cards would fail the
  // checks for duplicates. A scene change for a rejoin keeps what is known. The turn and the
  // nights are not reset here.
  if (command.As<MatchIdCommand>() || (scene && scene->Reason != ChangeSceneReason::RejoinMatch)) {
    _slots.clear();
    _cards.clear();
    _numbers.clear();
    _answers.clear();
    results.reset();
  }
  FollowCards(command);
  FollowTable(command);
  FollowQuestions(command);
}

// Fails the test if the card is unknown but still returns an entry, a blank one, so that the rest
// can run. Called without using the result, it is purely a check that the client has the card.
CardData& ScriptedSeat::Known(int32_t cardId) {
  EXPECT_TRUE(_cards.contains(cardId)) << heard.back().Name() << heard.back().ToJson();
  return _cards[cardId];
}

// Puts a card into a slot that must be known and free of other cards. The card has to be in _cards
// under its own id already, since that is how the loop tells it from the others.
void ScriptedSeat::Place(CardData& card, int32_t slotId) {
  EXPECT_TRUE(_slots.contains(slotId)) << heard.back().ToJson();
  for (const auto& [id, other] : _cards) {
    EXPECT_TRUE(id == card.id || other.card_slot.id != slotId) << heard.back().ToJson();
  }
  card.card_slot = _slots[slotId];
  // Cards on the track are open to everyone, others only to their owner. For the seat of P0, a
  // card of P1 off the track must be hidden and one of its own must not be. A spectator sees the
  // draft slots openly too.
  const bool isInTheOpen = card.card_slot.location_type == CardLocationType::InTrack ||
                           (_id == PlayerId::Spectator && slotId >= kFirstDraftSlot);
  EXPECT_EQ(card.IsHidden(), !isInTheOpen && card.owner_id != _id) << heard.back().ToJson();
}

void ScriptedSeat::FollowCards(const AnyCommand& command) {
  if (const auto* slot = command.As<PopulateOrInstantiateCardSlotCommand>()) {
    _slots[slot->card_slot_data.id] = slot->card_slot_data;
  } else if (const auto* made = command.As<InstantiateCardCommand>()) {
    const CardData& card = made->card_data;
    EXPECT_FALSE(_cards.contains(card.id)) << command.ToJson();
    // Stored first, as Place expects to find the card in the map.
    Place(_cards[card.id] = card, card.card_slot.id);
  } else if (const auto* updated = command.As<UpdateCardCommand>()) {
    const CardData& card = updated->card_data;
    Place(Known(card.id) = card, card.card_slot.id);
  } else if (const auto* played = command.As<AnimatePlayedCard>()) {
    CardData& card = Known(played->card_id);
    // Compared before the next line overwrites the card, and its old slot with it.
    EXPECT_EQ(card.card_slot.id, played->slot_id_origin);
    card = played->Card;
    // Out of its old slot, so that another card can be placed there. Only a Friend gets a new
    // slot; other cards stay known without one until they are removed.
    card.card_slot = {};
    if (card.card_db_record.card_type == CardType::Friend) Place(card, played->slot_id_destination);
  } else if (const auto* moved = command.As<MoveCardCommand>()) {
    EXPECT_EQ(Known(moved->card_id).card_slot.id, moved->origin_slot_id);
    Place(Known(moved->card_id), moved->slot_id);
  } else if (const auto* removed = command.As<RemoveCardCommand>()) {
    EXPECT_EQ(_cards.erase(removed->card_id), 1u);
  } else if (const auto* destroyed = command.As<DestroyCardCommand>()) {
    EXPECT_EQ(_cards.erase(destroyed->card_id), 1u);
  } else if (const auto* gain = command.As<AnimateAddHealthAbilityCommand>()) {
    Known(gain->card_id_affected).current_health = gain->card_affected_new_health;
  } else if (const auto* loss = command.As<AnimateApplyDamageAbilityCommand>()) {
    Known(loss->card_id_affected).current_health = loss->card_affected_new_health;
    // -1 stands for damage that no card caused, so there is no card to check.
    if (loss->card_id_causing != -1) Known(loss->card_id_causing);
  } else if (const auto* bloom = command.As<SetBloomifyCountCommand>()) {
    Known(bloom->card_id).bloomify_count = bloom->bloomify_count;
  } else if (const auto* glitch = command.As<AnimateGlitchedCommand>()) {
    Known(glitch->CardIdAffected).is_glitched = glitch->Glitched;
  } else if (const auto* fracture = command.As<AnimateFracturedCommand>()) {
    Known(fracture->CardIdAffected).is_fractured = fracture->Fractured;
  } else if (const auto* limit = command.As<SetOnceADayLimitCommand>()) {
    Known(limit->card_id).has_been_triggered = limit->met_once_a_day_limit;
  } else if (const auto* hack = command.As<AnimateChangeOwnerOfCardCommand>()) {
    Known(hack->card_id_affected).owner_id = hack->new_owner;
  } else if (const auto* effect = command.As<PlayAbilityVFXCommand>()) {
    Known(effect->CardId);
  } else if (const auto* tavos = command.As<AnimateChangeHeartsInBankAbilityCommand>()) {
    Known(tavos->card_id_causing);
  } else if (const auto* draw = command.As<AnimateHiddenDrawnCard>()) {
    Known(draw->SourceCardId);
  } else if (const auto* drag = command.As<SetCardIsDraggableCommand>()) {
    for (int32_t id : drag->card_ids) Known(id).InteractionState.IsDraggable = drag->value;
  } else if (const auto* select = command.As<SetCardIsSelectableCommand>()) {
    Known(select->card_id).InteractionState.IsSelectable = select->value;
  }
}

void ScriptedSeat::FollowTable(const AnyCommand& command) {
  if (const auto* id = command.As<SetCurrentPlayerIdCommand>()) {
    // Place judges what is hidden by this id, and the turn is compared with it, so it has to come
    // before the cards and turns that it applies to.
    _id = id->value;
  } else if (const auto* score = command.As<SetPlayerScoreCommand>()) {
    _numbers[OfPlayer(score->player_id, "score")] = score->value;
  } else if (const auto* coins = command.As<SetPlayerCurrencyCommand>()) {
    _numbers[OfPlayer(coins->player_id, "coins")] = coins->value;
  } else if (const auto* income = command.As<SetPlayerIncomeCommand>()) {
    _numbers[OfPlayer(income->player_id, "income")] = income->income;
  } else if (const auto* pass = command.As<SetPlayerHasPassedTheirTurnCommand>()) {
    _numbers[OfPlayer(pass->player_id, "passed")] = pass->value;
  } else if (const auto* block = command.As<SetPlayerIsBlockedFromCollectingHeartsTodayCommand>()) {
    _numbers[OfPlayer(block->player_id, "blocked")] = block->value;
  } else if (const auto* pack = command.As<SetPackTrackerWidgetCommand>()) {
    _numbers[OfPlayer(pack->player_id, "drawn")] = int(pack->cards_drawn_from_pack.size());
  } else if (const auto* hands = command.As<UpdatePlayerHandCardCount>()) {
    _numbers["P0 holds"] = hands->player0CardsInHand;
    _numbers["P1 holds"] = hands->player1CardsInHand;
  } else if (const auto* round = command.As<SetRoundNumCommand>()) {
    _numbers["round"] = round->value;
  } else if (const auto* marks = command.As<PlayCardSlotFinancialEffectCommand>()) {
    for (const FinancialAnimationInfo& mark : marks->card_slot_effects) {
      // Default gives 0, so Picture shows no line for a slot with that mark, while other types
      // give a number other than 0.
      _numbers[fmt::format("mark on {}", mark.card_slot.id)] =
          int(FinancialAnimationType::Default) - int(mark.animation_type);
    }
  } else if (const auto* next = command.As<SetPlayerTurnCommand>()) {
    // Kept twice: as a number for Picture and as the TurnIndex that this seat's moves carry.
    _numbers["turn"] = turn = next->TurnIndex;
    _isMyTurn = next->CurrentPlayerId == _id;
  } else if (const auto* phase = command.As<SetMatchPhaseCommand>()) {
    _isNight = phase->Phase == "Energize";
    // Opens a new entry at 0, to which the handler in Connect adds the durations of the commands
    // that follow.
    if (_isNight) nights.push_back(0);
  } else if (const auto* over = command.As<GameOverCommandV2>()) {
    results = *over;
  }
}

// Turns an offer into the answer that Act will send. Assigning replaces the queue, so a newer
// question drops an older one that is still unanswered; empty offers of modes, maps or decks
// change nothing.
void ScriptedSeat::FollowQuestions(const AnyCommand& command) {
  if (const auto* modes = command.As<OfferGameModesCommand>()) {
    if (modes->all_game_modes.game_modes.empty()) return;
    _answers = {GameModeSelectedCommand{.game_mode_selected = modes->all_game_modes.game_modes[0]}};
  } else if (const auto* maps = command.As<MapOfferCommand>()) {
    if (!maps->mapDb.maps.empty()) _answers = {MapSelectedCommand{{}, maps->mapDb.maps[0]}};
  } else if (const auto* groups = command.As<OfferTeamBuilderDecksCommand>()) {
    if (!groups->decks.empty()) _answers = {TeamBuilderDeckSelectedCommand{{}, groups->decks[0]}};
  } else if (const auto* pros = command.As<OfferProfessionalsCommand>()) {
    _answers = {SelectProfessionalCommand{{}, pros->professionals.at(0).id}};
  } else if (const auto* rooms = command.As<SendPlayableCardSlotsCommand>()) {
    if (rooms->card_slot_ids.empty()) return;
    // Finds the same card that Act asked about, as both take the first draggable one by rising id.
    // This holds while the cards' draggable state hasn't changed in between.
    const int32_t card = std::ranges::find_if(_cards, [](const auto& each) {
                           return each.second.InteractionState.IsDraggable;
                         })->first;
    _answers = {MoveCardCommand{{.TurnIndex = turn}, card, rooms->card_slot_ids.back()}};
  }
}

}  // namespace server::match
