// The teller's other half: how things are now.

#include "protocol/board/BoardAnimations.h"
#include "protocol/board/BoardCards.h"
#include "protocol/board/DrawnAndPlayedCards.h"
#include "protocol/lobby/GameModeOffer.h"
#include "protocol/lobby/MatchRequests.h"
#include "protocol/lobby/ProfessionalOffer.h"
#include "protocol/match/Coins.h"
#include "protocol/match/MatchPlayers.h"
#include "protocol/match/MatchScene.h"
#include "protocol/match/PlayerChoices.h"
#include "protocol/match/Scores.h"
#include "protocol/match/Turns.h"
#include "server/match/Slots.h"
#include "server/match/Teller.h"

namespace server::match {
namespace {
constexpr int kRevealTime = 1200;
// In seconds, while kRevealTime is in milliseconds.
constexpr float kMarkSeconds = 0.3f;

// Sorted because set_difference in GoneFromPack needs both lists in order. The order of the cards
// is lost that way, so the ids that ShowPack sends don't give it away. Of several copies each
// keeps its id.
template <class Cards>
std::vector<int32_t> IdsOf(const Cards& cards) {
  std::vector<int32_t> ids;
  for (const PrintedCard* card : cards) ids.push_back(card->Id());
  std::ranges::sort(ids);
  return ids;
}
}  // namespace

void Teller::ShowMatch(Audience& to, const std::string& matchId) const {
  to.ToAll(MatchIdCommand{.MatchId = matchId});
  for (PlayerId id : kViews) to.To(id, SetCurrentPlayerIdCommand{.value = id});
  to.ToAll(MatchSettingsCommand{.Settings = _state.book->Settings()});
  if (_plan.story) to.ToAll(*_plan.story);
}

void Teller::ShowMode(Audience& to, int length) const {
  to.ToAll(GameModeSelectedCommand{.game_mode_selected = _catalogue.Mode(_plan.mode),
                                   .GameType = _plan.type},
           length);
}

void Teller::ShowMap(Audience& to, int length) const {
  to.ToAll(MapSelectedCommand{.map_selected = *_plan.map}, length);
}

void Teller::ShowPros(Audience& to, int length) const {
  ShowSelectedProfessionalsCommand pros{.UseAnimatedPortraits = true};
  // In the order of the seats, so that the two lists match place by place.
  for (const Seat& seat : _plan.seats) {
    pros.selected_professionals.push_back(_catalogue.Pro(seat.deck.ProfessionalId));
    pros.PlayerStats.push_back(seat.info);
  }
  to.ToAll(pros, length);
}

void Teller::ShowBoard(Audience& to) const {
  const MatchSettings& settings = _state.book->Settings();
  to.ToAll(LoadAudioBankCommand{.bank_name = "Match"});
  to.ToAll(SetBackgroundCommandV2{.PrefabPath = _plan.background});
  const auto lay = [&](const CardSlotData& slot) {
    to.ToAll(PopulateOrInstantiateCardSlotCommand{.card_slot_data = slot});
  };
  for (int column = 0; column < kColumns; ++column) {
    // Goes over the five levels and not just the floors, since the line between two of them is a
    // slot too.
    for (int level = 0; level < kLevels; ++level) {
      lay(BoardSlot(_state, column, TrackLevelType(level)));
    }
  }
  for (Side side : kSides) {
    for (int place = 0; place < int(kHandSize); ++place) lay(HandSlot(side, place));
  }
  to.ToAll(SetScoreToWinCommand{.ScoreToWin = settings.TavosToWin});
  to.ToAll(
      SetSuperpowerIntervalsCommand{.superpower_thresholds = settings.SuperpowerHeartThresholds});
  to.ToAll(SetMaxCurrencyCommand{.max_currency = settings.MaxCurrency});
  for (Side side : kSides) {
    to.ToAll(SetPlayerInfoCommand{.PlayerId = IdOf(side), .Info = _plan.seats[side].info});
    // The present score and not 0, so this also fits a match that is already under way.
    to.ToAll(SetPlayerScoreCommand{.player_id = IdOf(side), .value = _state.sides[side].score});
  }
}

void Teller::ShowDay(Audience& to) const {
  // The history comes first, so that what the state says afterwards has the last word, such as the
  // round number.
  for (const AnyCommand& each : _history) to.ToAll(each);
  to.ToAll(SetRoundNumCommand{.value = _state.day - 1});
  for (Room room = 0; room < kRooms; ++room) {
    const Card& card = _state.rooms[room];
    if (!card) continue;
    to.ToAll(InstantiateCardCommand{.card_data = FaceOf(card, RoomSlot(_state, room), _plan)});
  }
  for (int column = 0; column < kColumns; ++column) {
    const Light light = _state.lights[column];
    // A rolled column needs nothing beyond the slots that ShowBoard lays.
    if (light.kind != Light::Kind::Rolled) ShowLight(to, column, light);
  }
  for (Side side : kSides) {
    const Holdings& own = _state.sides[side];
    const PlayerId id = IdOf(side);
    // The cards come from the state but their places from the told record, so the two must agree:
    // this is for a moment when no events are waiting to be told.
    for (const Card& card : own.hand) ShowInHand(to, card);
    to.ToAll(SetPlayerCurrencyCommand{.player_id = id, .value = own.coins});
    to.ToAll(SetPlayerIncomeCommand{.income = _state.Income(_state.day + 1), .player_id = id});
    if (own.blocked) {
      to.ToAll(SetPlayerIsBlockedFromCollectingHeartsTodayCommand{.player_id = id, .value = true});
    }
  }
  ShowHandSizes(to);
  ShowPacks(to);
}

void Teller::Reveal(Audience& to) const {
  ShowMusic(to);
  to.ToAll(RevealBoardCommand{}, kRevealTime);
}

void Teller::ShowTurn(Audience& to, bool isNew) const {
  const PlayerId id = _state.winner ? PlayerId::Null : IdOf(_state.current);
  to.ToAll(SetPlayerTurnCommand{.CurrentPlayerId = id, .TurnIndex = _state.turn});
  // Once the match is decided, nobody gets a phase or cards to drag.
  if (_state.winner) return;
  // While the same player stays on turn, TellTurn passes false: the phase isn't sent again, and
  // just the playable cards are refreshed.
  if (isNew) {
    to.ToAll(SetMatchPhaseCommand{.Phase = "Turn",
                                  .Index = _state.turn,
                                  .CurrentPlayerId = id,
                                  .OpponentPassed = _state.sides[Opponent(_state.current)].passed});
    // A card that was played as the line broke hasn't darkened the others.
    DarkenHand(to, Opponent(_state.current));
  }
  // Two lists for the player on turn: the first holds the cards that can go into at least one
  // room, the second the whole hand with a flag for each. Of three cards with one playable they
  // have 1 and 3 entries.
  SetCardIsDraggableCommand draggable{.value = true};
  SetCardsPlayableCommand playable;
  for (const Card& card : _state.sides[_state.current].hand) {
    const bool canPlay = !PlayableRooms(_state, card).empty();
    if (canPlay) draggable.card_ids.push_back(card.id);
    playable.cards.push_back({card.id, canPlay});
  }
  to.To(id, draggable);
  to.To(id, playable);
}

// The card must already have its place in the told hand, so PutInHand goes first.
void Teller::ShowInHand(Audience& to, const Card& card) const {
  const CardSlotData slot = SlotInHand(card.owner, card.id);
  to.To(IdOf(card.owner), InstantiateCardCommand{.card_data = FaceOf(card, slot, _plan)});
  to.ToAllBut(IdOf(card.owner), InstantiateCardCommand{.card_data = BackOf(card, slot)});
}

// Counts the told hand and not the state, so the number keeps step with what is seen. Seven cards
// in ten places leave three zeros: 10 - 3 = 7.
void Teller::ShowHandSizes(Audience& to) const {
  const auto size = [&](Side side) {
    return int32_t(kHandSize) - int32_t(std::ranges::count(_hands[side], 0));
  };
  to.ToAll(UpdatePlayerHandCardCount{.player0CardsInHand = size(0), .player1CardsInHand = size(1)});
}

void Teller::ShowPacks(Audience& to) const {
  for (Side side : kSides) {
    for (bool forItself : {false, true}) ShowPack(to, side, forItself);
  }
}

void Teller::ShowPack(Audience& to, Side side, bool forItself) const {
  const SetPackTrackerWidgetCommand pack{.player_id = IdOf(side),
                                         .cards_in_pack = IdsOf(_state.sides[side].pack),
                                         .cards_drawn_from_pack = GoneFromPack(side, forItself)};
  forItself ? to.To(IdOf(side), pack) : to.ToAllBut(IdOf(side), pack);
}

/// What somebody has drawn would give his hand away, so the others learn only how many cards that
/// is, and those that he has played.
std::vector<int32_t> Teller::GoneFromPack(Side side, bool forItself) const {
  std::vector<int32_t> drawn;
  // The pack without the deck, copy by copy: pack {3, 3, 5, 8} and deck {3, 8} leave {3, 5}.
  std::ranges::set_difference(IdsOf(_state.sides[side].pack), IdsOf(_state.sides[side].deck),
                              std::back_inserter(drawn));
  if (forItself) return drawn;
  // After the pack was shuffled anew, more may have been played than drawn since.
  const std::vector<int32_t>& played = _playedFromPack[side];
  // With four drawn and {5, 3} played, the others get 5, 3 and two hidden ids. With two drawn and
  // six played, the last two played are taken, so the copy stays within the list.
  const size_t known = std::min(played.size(), drawn.size());
  std::ranges::fill(drawn, CardDbRecord::kHiddenId);
  std::copy(played.end() - known, played.end(), drawn.begin());
  return drawn;
}

void Teller::ShowLight(Audience& to, int column, Light light, int length) const {
  PlayCardSlotFinancialEffectCommand marks;
  for (int floor = 0; floor < kFloors; ++floor) {
    using enum FinancialAnimationType;
    const bool isTarget = light.kind == Light::Kind::Overridden && light.floor == Floor(floor);
    CardSlotData slot = RoomSlot(_state, RoomAt(column, Floor(floor)));
    // A rolled light leaves the chance that RoomSlot has given; the other kinds bring their own
    // for each floor.
    if (light.kind != Light::Kind::Rolled) slot.probability = light.Chance(Floor(floor));
    to.ToAll(PopulateOrInstantiateCardSlotCommand{.card_slot_data = slot});
    // In an overridden column one floor is the Target and the others are Default; in a suspended
    // one each is Frozen.
    marks.card_slot_effects.push_back({slot,
                                       isTarget                               ? Target
                                       : light.kind == Light::Kind::Suspended ? Frozen
                                                                              : Default,
                                       kMarkSeconds});
  }
  to.ToAll(marks, length);
}

void Teller::ShowMusic(Audience& to) const {
  // Each viewer gets the command with his own id in it. The track follows the teller's flag, so
  // whoever comes after dusk hears the dusk loop at once.
  for (PlayerId id : kViews) {
    to.To(id, SetCurrentMusicTrackCommand{.player_id = id,
                                          .track_name = _isDusk ? "MatchDuskLoop" : "MatchDayLoop",
                                          .parameters = {{"Tension", _isDusk ? 1.f : 0.f}}});
  }
}

}  // namespace server::match
