#include "server/tutorial/Script.h"

#include "server/Player.h"
#include "server/match/Hall.h"
#include "server/match/Plans.h"

namespace server::tutorial {
namespace {
constexpr int kMax = 3, kDuDevi = 7;
constexpr int kSunnySide = 1;

// The player's cards, and the opponent's.
constexpr int kSpike = 1, kMiniBoost = 102, kDC = 100, kVolt = 3, kOverheater = 7;
constexpr int kSuperBoost = 75, kPocketSun = 201;
constexpr int kSkint = 21, kStar = 82, kDuke = 22, kClipboard = 24;
constexpr int kYarHarHar = 204, kTrapDoor = 205;

// Rolls that light these floors in every column of the map.
constexpr int kMezzanine = 1, kLobby = 40, kBasement = 100;

// The client lets DC and Overheater into any open room that the last roll has lit. The rolls leave
// one such room for each, and bring the opponent to his 6 Tavos in the third night.
constexpr Beat kScript[] = {
    Lesson{"PresentIntro"},
    Morning{},
    Turn{},
    Lesson{"PresentIncome"},
    Cue{"PresentPlayCard", kSpike, "L2"},
    OpponentPlays{kSkint, "B3"},
    Pass{},
    Lesson{"PresentEnergizing"},
    Night{{kBasement, kLobby, kBasement, kLobby}, "ExplainHealth"},
    Daybreak{},  // 1 : 1

    Morning{},
    Turn{},
    Lesson{"PresentPips"},
    OpponentPlays{kStar, "M1"},
    Turn{},
    Cue{"PresentLevels", kMiniBoost, "L2"},
    Pass{},
    Night{{kMezzanine, kLobby, kBasement, kBasement}},
    Daybreak{},  // 3 : 5

    Morning{},
    Turn{},
    Cue{"ExplainAbilities", kDC, "L1"},
    OpponentPlays{kDuke, "B4"},
    Pass{},
    Lesson{"Round3PreEnergize"},
    Night{{kLobby, kLobby, kBasement, kLobby}},
    Daybreak{},  // 9 : 6
    Lesson{"PresentSuperpowers"},

    Morning{},
    OpponentPlays{kClipboard, "M3"},
    Turn{},
    Cue{"PlaySuperBoost", kSuperBoost, "L2"},
    Pass{},
    Turn{},
    Cue{"PlayOverheater", kOverheater, "L4"},
    Lesson{"PresentNoCoins"},
    Night{{kLobby, kLobby, kMezzanine, kLobby}},
    Daybreak{},  // 23 : 9
    End{"OnGameOver"},
};

/// Day by day. Mini Boost draws a card too, and so does Clipboard.
const std::array<std::vector<int32_t>, 2> kDraws = {
    {{kSpike, kMiniBoost, kDC, kVolt, kOverheater}, {kSkint, kStar, kDuke, kClipboard, kSkint}}};
/// The first of a pro's three is left out: it would be in the hand before it is explained.
const std::array<std::vector<int32_t>, 2> kSuperpowers = {
    {{kSuperBoost, kPocketSun}, {kYarHarHar, kTrapDoor}}};
}  // namespace

std::span<const Beat> Script() {
  return kScript;
}

match::Plan PlanOfScript(Player& player) {
  const match::Catalogue& catalogue = player.GetHall().GetCatalogue();
  match::Plan plan{.type = GameType::Tutorial,
                   .mode = GameMode::Scenario,
                   .map = catalogue.Map(kSunnySide),
                   .seats = {match::SeatOf(player),
                             match::SeatOfPro(kDuDevi, match::Difficulty::Easy, catalogue)},
                   // The dashboard's first lesson levels this card.
                   .bytesOf = kMiniBoost};
  plan.seats[0].deck.ProfessionalId = kMax;
  return plan;
}

match::State FirstState(const match::RuleBook& book, const match::Plan& plan) {
  match::State state{.book = &book};
  SetMap(state, *plan.map);
  for (const match::Side side : match::kSides) {
    // With so few cards left in the pack, the first hand counts as dealt: each comes by itself.
    SetDeck(state, side, plan.seats[side].deck.CardIds, kSuperpowers[side]);
    match::Pile& deck = state.sides[side].deck;
    deck.clear();
    for (const int32_t id : kDraws[side]) deck.push_back(book.Find(id));
  }
  return state;
}

}  // namespace server::tutorial
