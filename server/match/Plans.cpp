/*
 * Puts together who sits on each side of a match and what they play with. PlanFor makes a base
 * plan with a person in seat 0, which the team and scenario plans then change. A seat without a
 * player pointer is played by the computer, and the check of the decks passes over it. Seek fills
 * seat 1 with such an opponent, runs Admit and only then hands the plan to the hall.
 */
#include "server/match/Plans.h"

#include <boost/json/serialize.hpp>
#include <boost/json/value.hpp>

#include "protocol/collection/CosmeticCommands.h"
#include "protocol/collection/DeckCommands.h"
#include "protocol/collection/PlayerCardData.h"
#include "protocol/menu/Articles.h"
#include "protocol/menu/Carousel.h"
#include "protocol/progression/Milestone.h"
#include "server/People.h"
#include "server/Player.h"
#include "server/Profile.h"
#include "server/match/Hall.h"

namespace server::match {
namespace {
constexpr int kHardFromRating = 1100;
/// By `Difficulty`: a pro's badge tells how hard he tries.
constexpr std::array kProRatings = {250, 750, 1400};
/// Of this many who are nearest by rating, any may come, except those who came just before.
constexpr size_t kNearest = 4;
constexpr size_t kJustMet = 2;
/// The computer's pros have numbers that no account gets.
constexpr uint32_t kFirstProPlayerId = 9000;

/// With this many the computer plays about as well as people of this rating: none from 900 on, and
/// up to 200 it never thinks.
int OversightsAt(int rating) {
  // Integer division: 550 gives 350 / 7 = 50, 895 gives 0, and 1000 gives -14, which the clamp
  // lifts to 0.
  return std::clamp((900 - rating) / 7, 0, 100);
}

/// Somebody whose rating can't tell yet how good he is gets opponents by what he has won so far.
int RatingToMeet(const PlayerStats& past) {
  const int wins = int(past.Wins), losses = int(past.Losses);
  // 3 wins and 1 loss add 600 * 2 / 6 = 200; no matches add 0. The 2 in the divisor avoids a
  // division by zero and keeps the shift below 600 either way. The counts were made signed above,
  // so more losses than wins lower the result.
  return past.Rating + 600 * (wins - losses) / (wins + losses + 2);
}

std::map<int32_t, int32_t> ShineOf(const Player& player) {
  std::map<uint32_t, PlayerCardData> cards;
  FromJson(boost::json::serialize(player.Find("GetClientCardsResponse")->at("PlayerCards")), cards);
  std::map<int32_t, int32_t> shine;
  for (const auto& [id, card] : cards) shine[int32_t(id)] = card.Unlocks.GetShaderLevel();
  return shine;
}

/// The road gives more of them, named by their pictures: "Wallpapers/SnowIndoors".
std::vector<std::string> BackgroundsOf(const Player& player) {
  std::vector<std::string> names = {kFirstBackground};
  const auto road = player.Get<CheckPlayerMilestonesResponse>();
  for (const PlayerMilestone& stop : road.AllMilestones) {
    if (!stop.Achieved) continue;
    for (const BackgroundReward& reward : stop.Rewards.BackgroundRewards) {
      // Without a slash, find gives npos, and npos + 1 is 0, so the whole name stays.
      names.push_back(reward.Thumbnail.substr(reward.Thumbnail.find('/') + 1));
    }
  }
  return names;
}

int NumberIn(const boost::json::value& record, std::string_view field) {
  return record.at(field).to_number<int>();
}

/// 0 leaves the seat its own.
void Equip(Seat& seat, int proId, int deckId, const Catalogue& catalogue) {
  // The deck goes first, because it brings its own pro, whom proId may then replace.
  const auto deck = std::ranges::find(catalogue.readyMadeDecks, uint32_t(deckId), &DeckModel::Id);
  if (deck != catalogue.readyMadeDecks.end()) seat.deck = *deck;
  // Returning here keeps the superpowers of a deck whose pro already fits. A change of pro below
  // sets his default ones but leaves the cards as they are.
  if (proId == 0 || proId == seat.deck.ProfessionalId) return;
  const ProfessionalDbRecord& pro = catalogue.Pro(proId);
  seat.deck.ProfessionalId = pro.id;
  seat.deck.SuperpowerIds = pro.DefaultSuperpowers;
}

/// Cards for which the deck has no skin wear those that the player has chosen for everywhere.
DeckModel DressedDeckOf(Player& player) {
  DeckModel deck = player.Get<GetPlayerDecksResponse>().SelectedDeck;
  const CardCosmeticDatabase wardrobe =
      player.Get<GetAllCardCosmeticsResponse>().Cosmetics.value_or(CardCosmeticDatabase());
  // Only owned skins are gone through, so a global choice that the player doesn't own is never put
  // on.
  for (const CosmeticPlayerInfo& skin : wardrobe.GetOwnedCosmetics()) {
    const CardCosmeticDbRecord& record = skin.Record;
    if (std::ranges::count(wardrobe.GlobalCardCosmetics, record.CosmeticId) > 0 &&
        !deck.GetDeckCosmetic(record.CardId).IsValid())
      deck.EquipCosmetic({record.CosmeticId, record.CardId});
  }
  return deck;
}

void RefuseDeck(Player& player, const DeckModel& deck) {
  player.GetHall().Leave(player);
  // The scene changes before the popup is sent, so that the popup is read in the menu.
  player.ChangeScene("MainMenuMapScene", ChangeSceneReason::DefaultToMenu);
  Popup why;
  why.Title = "Invalid Deck";
  why.Data = {.BodyText = deck.InvalidReason, .CloseButton = true};
  player.Send(DirectPopupCommandV2{.Popup = why});
}
}  // namespace

Seat SeatOf(Player& player) {
  return {.player = &player,
          .info = Profile(player),
          .deck = DressedDeckOf(player),
          .shine = ShineOf(player)};
}

Seat SeatOf(const PlayerInfoAndStats& person, const Catalogue& catalogue) {
  // From 1100 on he is Hard and, being above 900, has no oversights; 1099 is still Normal.
  const int rating = person.Details.Stats.Rating;
  return {.info = person,
          .deck = catalogue.DeckOf(person.Details.CustomProfile.Favorites.Pro),
          .difficulty = rating >= kHardFromRating ? Difficulty::Hard : Difficulty::Normal,
          .oversights = OversightsAt(rating)};
}

Seat SeatOfPro(int proId, Difficulty difficulty, const Catalogue& catalogue) {
  // For an unknown proId this is the first pro, so the rest goes by pro.id.
  const ProfessionalDbRecord& pro = catalogue.Pro(proId);
  const uint32_t id = kFirstProPlayerId + uint32_t(pro.id);
  PlayerInfoAndStats info{.NameAndHash = {.Name = pro.DisplayName, .HashId = int32_t(id)},
                          .PlayerId = id};
  const auto profile = catalogue.proProfiles.find(pro.id);
  if (profile != catalogue.proProfiles.end()) info.Details = profile->second;
  // This must follow the profile, whose Details would otherwise overwrite the rating.
  info.Details.Stats.Rating = kProRatings.at(size_t(difficulty));
  return {.info = info, .deck = catalogue.DeckOf(pro.id), .difficulty = difficulty};
}

Seat StrangerFor(Player& player, int rating) {
  Hall& hall = player.GetHall();
  std::vector<PlayerInfoAndStats> free;
  for (const auto& [id, person] : PeopleOfData(player)) {
    if (person.Presence.CurrentMatch.Id.empty()) free.push_back(person);
  }
  if (free.empty()) return SeatOfPro(0, Difficulty::Normal, hall.GetCatalogue());
  // Distance counts in both directions: for 1000, people at 960 and 1040 are equally near and keep
  // their order.
  std::ranges::stable_sort(free, {}, [&](const PlayerInfoAndStats& person) {
    return std::abs(person.Details.Stats.Rating - rating);
  });
  free.resize(std::min(free.size(), kNearest));
  std::vector<uint32_t> justMet = player.Get<Circle>().RecentOpponents;
  // Fewer are barred than are free, so somebody is left to draw: with 2 free only the first recent
  // opponent counts, with 1 none. The list isn't empty here, so size() - 1 can't wrap.
  justMet.resize(std::min({justMet.size(), kJustMet, free.size() - 1}));
  std::erase_if(free, [&](const auto& person) { return Has(justMet, person.PlayerId); });
  return SeatOf(hall.GetDice().OneOf(free), hall.GetCatalogue());
}

Plan PlanFor(Player& player, GameType type, GameMode mode) {
  Hall& hall = player.GetHall();
  // Seat 1 stays a default one, without player or deck, until somebody fills it.
  return {.type = type,
          .mode = mode,
          .map = hall.GetDice().OneOf(hall.GetCatalogue().CommonMaps()),
          .background = hall.GetDice().OneOf(BackgroundsOf(player)),
          .seats = {SeatOf(player)}};
}

Plan PlanOfTodaysTeam(Player& player, GameType type) {
  Plan plan = PlanFor(player, type, GameMode::TeamBuilder);
  const auto carousel = player.Get<CarouselInfoResponse>();
  for (const TeamBuilderDeckDbRecord& group : player.GetHall().GetCatalogue().groups) {
    for (const CarouselMessage& page : *carousel.Messages) {
      // If no page names a group, it stays open and side 0 is asked during the preparation. If
      // several match, the last one found stays.
      if (page.GameData.TeamBuilderDeckId == group.id) plan.group = group;
    }
  }
  return plan;
}

std::optional<Plan> PlanOfScenario(Player& player, GameType type, int scenarioId,
                                   Difficulty difficulty) {
  const boost::json::value* answer =
      player.Find("GetScenarioDataResponse", std::to_string(scenarioId));
  const boost::json::value* scenario =
      answer ? answer->as_object().if_contains("ScenarioData") : nullptr;
  if (!scenario) return {};
  const Catalogue& catalogue = player.GetHall().GetCatalogue();
  const boost::json::value& sides = scenario->at("PlayerData");

  Plan plan = PlanFor(player, type, GameMode::Scenario);
  // Replaces the map that PlanFor drew.
  plan.map = catalogue.Map(NumberIn(*scenario, "MapId"));
  plan.story = {.Title = std::string(scenario->at("Name").as_string()),
                .Description = std::string(scenario->at("Description").as_string())};
  const auto equip = [&](Side side) {
    const boost::json::value& own = sides.at(size_t(side));
    Equip(plan.seats[side], NumberIn(own, "ProfessionalID"), NumberIn(own, "DeckID"), catalogue);
  };
  // Seat 0 must be equipped first, since a mirror match takes over its pro and its deck.
  equip(0);
  const bool isMirror = scenario->at("MirrorMatch").as_bool();
  const int otherPro =
      isMirror ? plan.seats[0].deck.ProfessionalId : NumberIn(sides.at(1), "ProfessionalID");
  // This replaces the whole seat, so its oversights, name and deck can only be set afterwards.
  plan.seats[1] = SeatOfPro(otherPro, difficulty, catalogue);
  // Nobody can choose another opponent here, and everybody should win in a few tries.
  plan.seats[1].oversights = OversightsAt(plan.seats[0].info.Details.Stats.Rating) / 2;
  if (const boost::json::value* name = answer->as_object().if_contains("Opponent")) {
    plan.seats[1].info.NameAndHash.Name = std::string(name->as_string());
    plan.seats[1].info.Anonymous = true;  // no player chose it, so the client may translate it
  }
  if (isMirror) {
    plan.seats[1].deck = plan.seats[0].deck;
  } else {
    equip(1);
  }
  return plan;
}

bool Admit(const Plan& plan) {
  // A team builder's decks are drafted later, so what is selected now doesn't matter.
  const bool isValid =
      plan.mode == GameMode::TeamBuilder || std::ranges::all_of(plan.seats, [](const Seat& seat) {
        return !seat.player || seat.deck.IsValid;
      });
  for (const Seat& seat : plan.seats) {
    if (isValid || !seat.player) continue;
    // One invalid deck stops the match for both sides. Somebody whose own deck is fine is sent
    // back without being told that it is invalid.
    if (seat.deck.IsValid) {
      Refuse(*seat.player);
    } else {
      RefuseDeck(*seat.player, seat.deck);
    }
  }
  return isValid;
}

void Seek(Plan plan) {
  // The player lives outside the plan, so this reference still holds once the plan has been moved
  // away.
  Player& player = *plan.seats[0].player;
  plan.timed = true;
  plan.seats[1] = StrangerFor(player, RatingToMeet(plan.seats[0].info.Details.Stats));
  if (Admit(plan)) player.GetHall().Seek(std::move(plan));
}

void Refuse(Player& player) {
  player.GetHall().Leave(player);
  player.ChangeScene("MainMenuMapScene", ChangeSceneReason::FailedToCreateMatch);
}

}  // namespace server::match
