/*
 * Leads a match from its open choices to its decks: mode, map, group, pros, board, draft. Enter
 * asks for what is open or, where the plan already has the answer, takes it and goes on at once;
 * the Take functions record a choice and lead to the next step. Hear brings the players' answers,
 * and Tick decides when the deadline has passed. Only team builder matches go through group and
 * pros; others get from the map straight to the board.
 */
#include "server/match/Preparation.h"

#include "protocol/lobby/GameModeOffer.h"
#include "protocol/lobby/ProfessionalOffer.h"
#include "protocol/match/PlayerActions.h"
#include "protocol/match/Turns.h"

namespace server::match {
namespace {
/// What comes next covers the search before the choice fades, or it would be seen between the two.
constexpr int kChoiceShown = 1300;
constexpr int kVersusShown = 3000;
/// The client shows no clock for a choice, so there has to be time to read every superpower.
constexpr int kTimeToChoose = 60'000;
/// Friends talk about it first.
constexpr int kTimeToAgree = 120'000;
constexpr size_t kProsOffered = 3;

bool CanBeChosen(GameMode mode) {
  return mode == GameMode::Constructed || mode == GameMode::TeamBuilder;
}
}  // namespace

// The calls nest: with mode and map settled, a constructed match gets from the first Enter, in the
// constructor, all the way to the revealed board.
void Preparation::Enter(Step step) {
  const Catalogue& catalogue = _table.catalogue;
  Plan& plan = _table.plan;
  _step = step;
  // An old deadline would make Tick decide the new step too early; asking sets a new one.
  _deadline.reset();
  if (step == Step::Mode) {
    if (plan.mode != GameMode::None) return TakeMode(plan.mode, 0);
    OfferGameModesCommand offer{.all_game_modes = {catalogue.modes}};
    std::erase_if(offer.all_game_modes.game_modes,
                  [](const GameModeDbRecord& mode) { return !CanBeChosen(mode.id); });
    Ask(offer);
  } else if (step == Step::Map) {
    if (plan.map) return TakeMap(*plan.map, 0);
    const std::span maps = catalogue.CommonMaps();
    Ask(MapOfferCommand{.mapDb = {{maps.begin(), maps.end()}}});
  } else if (step == Step::Group) {
    if (plan.mode != GameMode::TeamBuilder) return OpenBoard();
    if (plan.group) return TakeGroup(*plan.group);
    Ask(OfferTeamBuilderDecksCommand{.decks = catalogue.groups});
  } else if (step == Step::Pros) {
    OfferPros();
  }
}

template <class Offer>
void Preparation::Ask(Offer offer) {
  _table.audience.To(IdOf(0), offer);
  _table.audience.ToAllBut(IdOf(0), Offer{});
  StartWaiting();
}

/// No clock is seen before the draft: whoever keeps only the computer waiting may read in peace.
void Preparation::StartWaiting() {
  const Plan& plan = _table.plan;
  // Without a deadline, Tick never chooses for the player.
  if (!plan.IsBetweenPeople()) return;
  const int time = plan.type == GameType::FriendMatch ? kTimeToAgree : kTimeToChoose;
  // Counted from the end of what is still being shown, so watching the last choice costs no time.
  _deadline = _table.audience.ShownUntil() + Milliseconds(time);
}

void Preparation::Hear(Side side, const AnyCommand& command) {
  const Catalogue& catalogue = _table.catalogue;
  if (const auto* pick = command.As<SelectCardCommand>(); pick && _step == Step::Draft) {
    _draft->Pick(side, pick->card_id);
    // Closes the draft right after its last pick instead of at the next tick.
    return Tick();
  }
  if (const auto* pro = command.As<SelectProfessionalCommand>(); pro && _step == Step::Pros) {
    // The offer is kept after a choice, so that he may change it while the other side still
    // thinks. Against the computer the first choice already opens the board, and later ones are
    // ignored because the step has changed.
    if (std::ranges::count(_offeredPros[side], pro->selected_professional) != 0) {
      TakePro(side, pro->selected_professional);
    }
    return;
  }
  if (side != 0) return;
  // The client sends whole records; only their names count.
  if (const auto* mode = command.As<GameModeSelectedCommand>(); mode && _step == Step::Mode) {
    const GameMode id = mode->game_mode_selected.id;
    if (CanBeChosen(id)) TakeMode(id, kChoiceShown);
  } else if (const auto* map = command.As<MapSelectedCommand>(); map && _step == Step::Map) {
    const std::span maps = catalogue.CommonMaps();
    // The chances come from the catalogue's record, not from the one the client sent.
    const auto found = std::ranges::find(maps, map->map_selected.name, &MapDbRecord::name);
    if (found != maps.end()) TakeMap(*found, kChoiceShown);
  } else if (const auto* group = command.As<TeamBuilderDeckSelectedCommand>();
             group && _step == Step::Group) {
    const auto found = std::ranges::find(catalogue.groups, group->team_builder_deck_selected.id,
                                         &TeamBuilderDeckDbRecord::id);
    if (found != catalogue.groups.end()) TakeGroup(*found);
  }
}

void Preparation::Tick() {
  // The draft keeps its own time; _deadline is empty while it runs.
  if (_step == Step::Draft) {
    _draft->Tick();
    if (!_draft->IsOver()) return;
    _draft->Close();
    return Enter(Step::Over);
  }
  if (!_deadline || _table.audience.Now() < *_deadline) return;
  Dice& dice = _table.state.dice;
  // The mode isn't left to the dice.
  if (_step == Step::Mode) return TakeMode(GameMode::Constructed, kChoiceShown);
  if (_step == Step::Map) return TakeMap(dice.OneOf(_table.catalogue.CommonMaps()), kChoiceShown);
  if (_step == Step::Group) return TakeGroup(dice.OneOf(_table.catalogue.groups));
  // With both waiting, side 0 gets a pro first, and side 1's then opens the board. If only one
  // waits, the choice that the other has made stays.
  for (Side side : kSides) {
    if (_awaitsPro[side]) TakePro(side, dice.OneOf(_offeredPros[side]));
  }
}

void Preparation::TellTimeLeft(PlayerId id, TimeSpan delay) {
  if (_draft) _draft->TellTimeLeft(id, delay);
}

void Preparation::Skip() {
  _draft->PickAll();
  Tick();
}

void Preparation::TakeMode(GameMode mode, int length) {
  _table.plan.mode = mode;
  _table.teller.ShowMode(_table.audience, length);
  Enter(Step::Map);
}

void Preparation::TakeMap(const MapDbRecord& map, int length) {
  // Done for a map that the plan came with too, since the state needs the rooms' chances either
  // way.
  SetMap(_table.state, map);
  _table.plan.map = map;
  _table.teller.ShowMap(_table.audience, length);
  Enter(Step::Group);
}

void Preparation::TakeGroup(const TeamBuilderDeckDbRecord& group) {
  _table.audience.ToAll(TeamBuilderDeckSelectedCommand{.team_builder_deck_selected = group},
                        kChoiceShown);
  _table.plan.group = group;
  Enter(Step::Pros);
}

/// The pros of the group's classes are among them. The computer keeps its own.
void Preparation::OfferPros() {
  for (Side side : kSides) {
    if (!_table.plan.seats[side].player) continue;
    std::vector<ProfessionalDbRecord> pros = _table.catalogue.pros;
    _table.state.dice.Shuffle(pros);
    // Matching pros move to the front, still in shuffled order, before the cut to three. If 2
    // match, the third place goes to some other pro; if 5 match, three of those are offered.
    std::ranges::stable_partition(pros, [&](const ProfessionalDbRecord& pro) {
      return std::ranges::count(_table.plan.group->card_pools, int(pro.CardClass)) != 0;
    });
    pros.resize(std::min(pros.size(), kProsOffered));
    for (const ProfessionalDbRecord& pro : pros) _offeredPros[side].push_back(pro.id);
    _awaitsPro[side] = true;
    _table.audience.To(IdOf(side), OfferProfessionalsCommand{.professionals = pros});
  }
  if (!_awaitsPro[0] && !_awaitsPro[1]) return OpenBoard();
  _table.audience.To(PlayerId::Spectator, OfferProfessionalsCommand{});
  StartWaiting();
}

void Preparation::TakePro(Side side, int proId) {
  DeckModel& deck = _table.plan.seats[side].deck;
  deck.ProfessionalId = proId;
  deck.SuperpowerIds = _table.catalogue.Pro(proId).DefaultSuperpowers;
  _awaitsPro[side] = false;
  if (!_awaitsPro[Opponent(side)]) OpenBoard();
}

void Preparation::OpenBoard() {
  const Plan& plan = _table.plan;
  Teller& teller = _table.teller;
  // It is laid out and its scenery loaded while the pros meet.
  teller.ShowBoard(_table.audience);
  teller.ShowPros(_table.audience, kVersusShown);
  if (plan.mode == GameMode::TeamBuilder) {
    _draft = MakeDeckDraft(_table);
  } else {
    // These modes bring finished decks, which go into the state now; a team builder's have yet to
    // be drafted.
    for (Side side : kSides) {
      const DeckModel& deck = plan.seats[side].deck;
      SetDeck(_table.state, side, deck.CardIds, deck.ChosenSuperpowers());
    }
    if (plan.draftsHands) {
      // The draft shows the superpower beside the cards.
      Events events;
      DealSuperpowers(_table.state, &events);
      teller.Tell(events);
      _draft = MakeHandDraft(_table);
    }
  }
  if (_draft) _draft->Open();
  teller.Reveal(_table.audience);
  _table.audience.ToAll(SetMatchPhaseCommand{.Phase = "Start", .CurrentPlayerId = PlayerId::Null});
  Enter(_draft ? Step::Draft : Step::Over);
  // Started last, when the step is already Draft and Hear lets picks through.
  if (_draft) _draft->Start();
}

}  // namespace server::match
