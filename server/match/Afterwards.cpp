/*
 * Closes a match: it adds up what both sides did, changes the accounts and makes the result that
 * is shown. CountDeeds gathers the events into the Deeds of each side. Settle takes these in the
 * outcome, works out the rating at stake once, and settles both sides: a person in his account,
 * through SettleWith, and a computer in the result alone. Then people remember whom they met.
 * AsToldTo fits a copy of the result to one viewer. Settle gives the rewards and counts the match
 * whenever it is called, so a match must be settled once.
 */
#include "server/match/Afterwards.h"

#include "protocol/modes/DailyChallenge.h"
#include "protocol/players/ProfileCommands.h"
#include "protocol/progression/MissionCommands.h"
#include "protocol/progression/Rank.h"
#include "server/Balances.h"
#include "server/People.h"
#include "server/Player.h"
#include "server/Profile.h"
#include "server/Rewards.h"
#include "server/match/Audience.h"
#include "server/services/Cards.h"
#include "server/services/Leaderboards.h"
#include "server/services/Missions.h"
#include "server/services/Modes.h"

namespace server::match {
namespace {
constexpr size_t kRecentOpponents = 10;
constexpr int kTokensForWin = 3;
constexpr int kBytesForWin = 4;

/// What the winner gains and the loser loses, after Elo.
int RatingAtStake(int winner, int loser) {
  // The winner's expected score. Equal ratings make it 0.5, and 20 points are at stake. A winner
  // who is 400 ahead was expected to get 0.91, which leaves 4, raised to 5; one who is 400 behind
  // would gain 36, cut to 35.
  const double expected = 1 / (1 + std::pow(10, (loser - winner) / 400.0));
  return std::clamp(int(std::lround(40 * (1 - expected))), 5, 35);
}

/// Against somebody, and not against the house.
bool IsAgainstPeople(GameType type) {
  return type != GameType::Practice && type != GameType::Journey && type != GameType::Tutorial &&
         type != GameType::DailyChallenge;
}

/// Each Tavo is juice. A win adds tokens, and bytes of the Friend that has collected most, of those
/// that have a next level.
std::vector<Reward> RewardsFor(const Player& player, const Plan& plan, int tavos, bool won,
                               const Deeds& deeds) {
  std::vector<Reward> rewards;
  const auto add = [&](std::string_view type, int amount, const char* name) {
    rewards.push_back({.Id = uint32_t(rewards.size() + 1),
                       .Type = std::string(type),
                       .Amount = amount,
                       .Metadata = {.Description = name}});
  };
  // 3 Tavos are 6 juice after a win and 3 after a loss. Practice gives this as well, but nothing
  // of what follows.
  if (tavos > 0) add(RewardType::Tavos, won ? 2 * tavos : tavos, "Tavo Juice");
  if (!won || plan.type == GameType::Practice) return rewards;
  add(RewardType::Tokens, kTokensForWin, "Tokens");
  const auto cards = player.Get<GetClientCardsResponse>();
  // Pairs compare their first part first, so a Friend that can still go up beats one that can't,
  // however many Tavos that one collected; the number decides among equals. When none has a next
  // level, the one with most is still chosen.
  const auto best = std::ranges::max_element(deeds.tavos, {}, [&](const auto& each) {
    return std::pair(NextLevel(cards, uint32_t(each.first->Id())) != nullptr, each.second);
  });
  if (plan.bytesOf || best != deeds.tavos.end()) {
    add(RewardType::CardBytes, kBytesForWin, "Card Bytes");
    // A card that the plan names goes before the best Friend, and is rewarded even if no Friend
    // collected anything.
    rewards.back().Data.Ids = {plan.bytesOf ? plan.bytesOf : best->first->Id()};
  }
  return rewards;
}

void CountMatchForMissions(Player& player, const Seat& seat, int tavos, bool won,
                           const Deeds& deeds) {
  MatchDeeds done{.times = {{Deed::Match, 1},
                            {Deed::Win, won},
                            {Deed::Tavo, tavos},
                            {Deed::FriendPlayed, deeds.friendsPlayed},
                            {Deed::PowerPlayed, deeds.powersPlayed},
                            {Deed::CoinSpent, deeds.coinsSpent},
                            {Deed::FriendLit, deeds.friendsLit}}};
  for (const auto& [card, times] : deeds.played) {
    done.cardsPlayed[card->Id()] = times;
    // Superpowers count as cards played, but not for a class.
    if (!card->IsSuperpower()) done.classesPlayed[card->record.card_class] += times;
  }
  for (const auto& [card, collected] : deeds.tavos) done.tavosByCard[card->Id()] = collected;
  if (won) done.wonWith = seat.deck.CardIds;
  CountForMissions(player, done);
}

/// Of a person or of the computer.
void CountMatch(PlayerDetails& details, const Plan& plan, int tavos, bool won) {
  // TavosToday isn't counted here; for a computer, Settle adds to it.
  details.Stats.Tavos += tavos;
  details.TavosAllTime += tavos;
  // A profile calls them ranked wins.
  if (plan.IsRanked()) ++(won ? details.Stats.Wins : details.Stats.Losses);
  if (won && plan.type == GameType::TeamBuilder) ++details.Stats.TeamBuilderWins;
}

std::vector<ClientRank> RanksFor(const Player& player) {
  return player.Get<GetClientRanksResponse>().Ranks.value_or(std::vector<ClientRank>());
}

/// A rank's rewards are given the first time it is reached.
void ChangeRating(Player& player, int change) {
  PlayerInfoAndStats profile = Profile(player);
  PlayerDetails& details = profile.Details;
  // Taken before the change, as only ranks above it and up to the new rating are new. With a
  // highest of 1000 and a rating of 990, a gain of 20 gives the rewards of a rank at 1005, but not
  // those of one at 1000.
  const int highest = std::max(details.HighestRating, details.Stats.Rating);
  details.Stats.Rating = std::max(details.Stats.Rating + change, 0);
  details.HighestRating = std::max(highest, details.Stats.Rating);
  // Stored before the rewards are given: Give works on the player himself, and storing this copy
  // afterwards could undo what it did to the profile.
  SetProfile(player, profile);
  for (const ClientRank& rank : RanksFor(player)) {
    if (int(rank.Rating) <= highest || int(rank.Rating) > details.Stats.Rating) continue;
    for (const Reward& reward : rank.RewardData.Rewards) Give(player, reward);
  }
}

void RememberOpponent(Player& player, const Seat& opponent, const PlayerDetails& now) {
  const uint32_t id = opponent.info.PlayerId;
  auto circle = player.Get<Circle>();
  std::vector<uint32_t>& recent = circle.RecentOpponents;
  // Removed first, so that somebody met again moves to the front and doesn't stand in the list
  // twice.
  std::erase(recent, id);
  recent.insert(recent.begin(), id);
  recent.resize(std::min(recent.size(), kRecentOpponents));
  player.Set(circle);

  auto others = player.Get<OtherPlayers>();
  // A person has an account of his own. What is kept here is brought up to date only for a
  // computer that the player already knows.
  if (opponent.player || !others.People.contains(id)) return;
  PlayerDetails& known = others.People[id].Details;
  // A new day may have begun during the match.
  const int32_t today = known.TavosToday + now.TavosAllTime - known.TavosAllTime;
  // The day's number grows by as much as the total did. From 40 today and 500 in all, a new total
  // of 512 makes 52 today, or 12 if the day's count was back at 0. It has to be worked out before
  // this line overwrites the old total.
  known = now;
  known.TavosToday = today;
  player.Set(others);
}

/// Whoever gives up at once earns nothing, and gives nothing away.
bool Counts(const State& state, const Outcome& outcome) {
  // With the setting at 3, giving up on day 3 doesn't count, and on day 4 it does.
  return outcome.reason == TerminationNormal ||
         state.day > state.book->Settings().MinRoundToRecordWinLoss;
}

void SettleWith(Player& player, const Plan& plan, const State& state, const Outcome& outcome,
                int ratingChange, PlayerGameResult& result) {
  const Side side = Side(result.Id);
  const bool won = side == outcome.winner;
  // Used twice, before anything is given and after everything is, so that the result shows both
  // ends of the change.
  const auto balances = [&](int32_t& tavos, int32_t& premium, int32_t& tokens,
                            int32_t& activation) {
    tavos = Balance(player, Currency::Tavo);
    premium = Balance(player, Currency::Premium);
    tokens = Balance(player, Currency::Token);
    activation = Balance(player, Currency::Activation);
  };
  balances(result.TavoBalancePrev, result.PremiumBalancePrev, result.TokenBalancePrev,
           result.ActivationBalancePrev);
  result.StatsPrev = Profile(player).Details.Stats;

  if (Counts(state, outcome)) {
    result.MatchRewards = RewardsFor(player, plan, result.Tavos, won, outcome.deeds[side]);
    // What was given takes the place of what was planned, so the result shows omnibytes, for
    // example, where a card could take no more bytes.
    for (Reward& reward : result.MatchRewards) reward = Give(player, reward).RewardResult;
    CountMatchForMissions(player, plan.seats[side], result.Tavos, won, outcome.deeds[side]);
    CountForLeaderboards(player, result.Tavos);
    // Read only now, because the calls above may have changed the profile, and an older copy would
    // overwrite that.
    PlayerInfoAndStats profile = Profile(player);
    CountMatch(profile.Details, plan, result.Tavos, won);
    SetProfile(player, profile);
  }
  // A ranked match moves at least 5 points, so 0 means that it wasn't ranked. ChangeRating reads
  // the profile again, which is why the counts above are stored first.
  if (ratingChange != 0) ChangeRating(player, ratingChange);
  CountForModes(player, {.type = plan.type,
                         .won = won,
                         .tavos = result.Tavos,
                         .seconds = outcome.seconds,
                         .challengeId = plan.challengeId,
                         .journeyNodeId = plan.story ? plan.story->JourneyNodeId : 0,
                         .rewardId = plan.story ? plan.story->Reward.Id : 0});

  // Includes the rewards for new ranks, which ChangeRating gives without adding them to
  // MatchRewards.
  balances(result.TavoBalanceCurr, result.PremiumBalanceCurr, result.TokenBalanceCurr,
           result.ActivationBalanceCurr);
  result.PlayerInfo = Profile(player);
  result.StatsCurr = result.PlayerInfo.Details.Stats;
}
}  // namespace

// Adds to what the deeds already hold, so a match's events can come in several portions, but no
// event may come twice.
void CountDeeds(const Events& events, std::array<Deeds, 2>& deeds) {
  for (const AnyEvent& event : events) {
    if (const auto* played = std::get_if<CardPlayed>(&event)) {
      const PrintedCard& card = *played->card.printed;
      Deeds& own = deeds[played->card.owner];
      ++own.played[&card];
      own.coinsSpent += card.record.cost;
      own.friendsPlayed += card.IsFriend();
      own.powersPlayed += card.record.card_type == CardType::Power;
    } else if (const auto* lit = std::get_if<Energized>(&event)) {
      Deeds& own = deeds[lit->card.owner];
      ++own.friendsLit;
      // The same card can be energized again; its Tavos add up, and RewardsFor looks here for the
      // best Friend.
      own.tavos[lit->card.printed] += lit->tavos;
    }
  }
}

GameOverCommandV2 Settle(const Plan& plan, const State& state, const Outcome& outcome) {
  const Side loser = Opponent(outcome.winner);
  const auto rating = [&](Side side) { return plan.seats[side].info.Details.Stats.Rating; };
  // Both ratings are those of the plan, from before either side is settled. The loser so loses
  // what the winner gains, unless he is stopped at 0.
  const int atStake = plan.IsRanked() ? RatingAtStake(rating(outcome.winner), rating(loser)) : 0;

  std::array<PlayerGameResult, 2> results;
  for (Side side : kSides) {
    const Seat& seat = plan.seats[side];
    const int change = side == loser ? -atStake : atStake;
    PlayerGameResult& result = results[side];
    result = {.PlayerName = seat.info.NameAndHash.GetDisplayName(),
              .Id = IdOf(side),
              .TerminatorId = outcome.reason == TerminationNormal ? PlayerId::Null : IdOf(loser),
              .ProId = seat.deck.ProfessionalId,
              .Tavos = state.sides[side].score,
              .StatsPrev = seat.info.Details.Stats,
              .StatsCurr = seat.info.Details.Stats,
              .TerminationReason = outcome.reason,
              .PlayerInfo = seat.info};
    if (seat.player) {
      SettleWith(*seat.player, plan, state, outcome, change, result);
    } else {
      // Without an account, a computer's new rating and counts are in the result alone, until
      // RememberOpponent keeps them with a person who knows it.
      PlayerDetails& details = result.PlayerInfo.Details;
      PlayerStats& stats = details.Stats;
      stats.Rating = std::max(stats.Rating + change, 0);
      details.HighestRating = std::max(details.HighestRating, stats.Rating);
      if (Counts(state, outcome)) {
        CountMatch(details, plan, result.Tavos, side != loser);
        details.TavosToday += result.Tavos;
      }
      result.StatsCurr = stats;
    }
  }
  // Needs a loop of its own: each side remembers the finished result of the other, and above, the
  // second isn't settled yet when the first is.
  for (Side side : kSides) {
    Player* player = plan.seats[side].player;
    if (!player || !IsAgainstPeople(plan.type)) continue;
    RememberOpponent(*player, plan.seats[Opponent(side)],
                     results[Opponent(side)].PlayerInfo.Details);
  }
  return {.WinnerId = IdOf(outcome.winner),
          .WasRanked = plan.IsRanked(),
          .GameType = plan.type,
          .WinnerResult = results[outcome.winner],
          .LoserResult = results[loser],
          .ChallengeId = plan.challengeId,
          .JourneyNodeId = plan.story ? plan.story->JourneyNodeId : 0};
}

// The results come by value, so what is changed for one viewer doesn't reach the next.
GameOverCommandV2 AsToldTo(Player& viewer, PlayerId id, GameOverCommandV2 results) {
  for (PlayerGameResult* result : {&results.WinnerResult, &results.LoserResult}) {
    if (result->Id == id) {
      // Has to come before the profile and the missions are read, so that they belong to the
      // rounds that have begun by now.
      BeginNewRounds(viewer);
      result->PlayerInfo = Profile(viewer);
      result->Missions = TodaysMissions(viewer).Missions;
      result->EventMissions = TodaysEventMissions(viewer).EventMissions;
      if (results.GameType == GameType::DailyChallenge) {
        result->RewardEntry = viewer.Get<DailyChallengesDetailsRes>().Data->RewardEntry;
      }
    } else if (const Player* other = FindAccount(viewer, result->PlayerInfo.PlayerId)) {
      // Whoever has no account to be found, such as a computer, keeps the details that Settle
      // wrote.
      result->PlayerInfo.Details = Profile(*other).Details;
    }
    // Spectators see neither rewards nor a change: with equal stats before and after, nothing
    // seems to have been won or lost.
    if (id != PlayerId::Spectator) continue;
    result->MatchRewards.clear();
    result->StatsPrev = result->StatsCurr;
  }
  return results;
}

bool ChangesRank(const Player& player, const PlayerGameResult& result) {
  // True when the rating crosses a rank's threshold in either direction. With a rank at 1200,
  // going from 1190 to 1205 or back changes it, and from 1205 to 1215 doesn't.
  return std::ranges::any_of(RanksFor(player), [&](const ClientRank& rank) {
    const int from = int(rank.Rating);
    return (result.StatsPrev.Rating >= from) != (result.StatsCurr.Rating >= from);
  });
}

}  // namespace server::match
