/*
 * Runs the challenges between players from entry to reward. A player enters, free or for a price,
 * plays matches whose results arrive through CountForPvpChallenge, and resets a completed run
 * before he enters again. The state lives in the stored GetActivePvpChallengesResponse. Entry,
 * reset and results go through Change, which first lets GetActive renew what has ended.
 */
#include "engine/reflect/Register.h"
#include "protocol/lobby/MatchRequests.h"
#include "protocol/modes/PvpChallenge.h"
#include "server/Balances.h"
#include "server/Days.h"
#include "server/Profile.h"
#include "server/Rewards.h"
#include "server/Service.h"
#include "server/match/Hall.h"
#include "server/match/Match.h"
#include "server/match/Plans.h"
#include "server/services/Modes.h"

namespace server {
/// How the matches of a tournament begin.
struct PvpChallengeRules : ICommand {
  // Has no effect when DraftsDecks is set, since the plan then comes from today's team.
  bool OffersMode = false;
  bool OffersMap = false;
  bool DraftsHands = false;
  bool DraftsDecks = false;
};
BOOST_DESCRIBE_STRUCT(PvpChallengeRules, (ICommand),
                      (OffersMode, OffersMap, DraftsHands, DraftsDecks))
REGISTER_RECORD(PvpChallengeRules);

namespace {
using Challenges = GetActivePvpChallengesResponse;

/// When one is over, it begins anew, and for everybody from the start.
Challenges GetActive(Player& player, const GetActivePvpChallengesRequest&) {
  auto known = player.Get<Challenges>();
  // A match that has begun before the end still counts.
  const match::Match* match = MatchOf(player, GameType::PvpChallenge);
  if (match && !match->IsOver()) return known;
  for (PvpChallenge& each : known.Challenges) {
    const DateTime end = NextEnd(each.End, kWeek);
    // An unchanged end means that the challenge still runs.
    if (end == each.End) continue;
    std::vector<RewardEntry> won;
    for (const auto& [wins, entry] : each.Status.RewardEntries) won.push_back(entry);
    // Has to come before the new status is stored, because the claim looks for the entries in the
    // player's stored data. Those claimed earlier are skipped there.
    GiveUnclaimed(player, std::move(won));
    each.End = end;
    // Completed starts from zero again, so the free entries come back; Unlocked is carried over.
    each.Status = {.ChallengeId = each.Id, .Unlocked = each.Status.Unlocked};
    player.Set(known);
  }
  return known;
}

/// Changes the player's status in one of them, unless `change` gives a reason against it.
template <class Answer, class F>
Answer Change(Player& player, uint32_t challengeId, F change) {
  Challenges known = GetActive(player, {});
  const auto challenge = std::ranges::find(known.Challenges, challengeId, &PvpChallenge::Id);
  Answer answer;
  answer.ChallengeId = challengeId;
  answer.Error = challenge == known.Challenges.end() ? "It is over." : change(*challenge);
  // With an error nothing is stored, so whatever `change` did to the copy is dropped.
  if (answer.Error.empty()) {
    answer.Status = challenge->Status;
    player.Set(known);
  }
  return answer;
}

EnterPvpChallengeResponse Enter(Player& player, const EnterPvpChallengeRequest& request) {
  return Change<EnterPvpChallengeResponse>(
      player, request.ChallengeId, [&](PvpChallenge& challenge) {
        PvpChallengeStatus& status = challenge.Status;
        const EntryCost& cost = challenge.EntryCost;
        if (status.PaidToEnter) return "You are in it.";
        // Counts completed runs, not entries: with one free entry the first run costs nothing, and
        // the next is paid for once Completed is 1.
        const bool isFree = int64_t(status.Completed) < challenge.FreeEntries;
        if (!isFree && !Pay(player, cost.Type, int32_t(cost.Amount))) return "Not enough.";
        status.PaidToEnter = true;
        return "";
      });
}

ResetPvpChallengeResponse Reset(Player& player, const ResetPvpChallengeRequest& request) {
  return Change<ResetPvpChallengeResponse>(player, request.ChallengeId,
                                           [](PvpChallenge& challenge) {
                                             PvpChallengeStatus& status = challenge.Status;
                                             if (!challenge.IsCompleted()) return "It isn't over.";
                                             // The new status has no entries, so rewards not yet
                                             // collected would be lost.
                                             if (status.HasClaimableRewards())
                                               return "There are rewards to collect.";
                                             // Wins, losses and the payment are cleared, so he has
                                             // to enter again. Completed stays, or each reset
                                             // would bring back the free entries.
                                             status = {.ChallengeId = challenge.Id,
                                                       .Completed = status.Completed,
                                                       .Unlocked = status.Unlocked};
                                             return "";
                                           });
}

/// Each number of wins may earn a reward.
void Win(PvpChallenge& challenge) {
  constexpr uint32_t kFirstEntry = 82000;
  const uint32_t wins = ++challenge.Status.Wins;
  const auto reward = challenge.Rewards.find(wins);
  if (reward == challenge.Rewards.end()) return;
  // Five wins in challenge 3 give the entry 82000 + 300 + 5 = 82305. Ids of neighboring challenges
  // stay apart while wins are below 100.
  challenge.Status.RewardEntries[wins] = {.Id = kFirstEntry + challenge.Id * 100 + wins,
                                          .RewardId = reward->second.Id};
}

/// Each challenge has its own way into a match.
void PlayChallenge(Player& player, const MatchPlayPvpChallengeRequest& request) {
  // A match of it that he is still in is lost, and may have been his last.
  player.GetHall().Leave(player);
  // Read after leaving, because GetActive renews nothing while a match of this mode is still going
  // on, and an earlier copy would miss the loss.
  const Challenges known = GetActive(player, {});
  const auto challenge =
      std::ranges::find(known.Challenges, request.ChallengeId, &PvpChallenge::Id);
  if (challenge == known.Challenges.end() || !challenge->Status.PaidToEnter ||
      challenge->IsCompleted()) {
    return match::Refuse(player);
  }
  const auto rules = player.Get<PvpChallengeRules>(std::to_string(challenge->Id));
  // Drafted decks take the plan of today's team; otherwise GameMode::None leaves the mode open
  // when the rules offer a choice.
  match::Plan plan =
      rules.DraftsDecks ? match::PlanOfTodaysTeam(player, GameType::PvpChallenge)
                        : match::PlanFor(player, GameType::PvpChallenge,
                                         rules.OffersMode ? GameMode::None : GameMode::Constructed);
  if (rules.OffersMap) plan.map.reset();
  plan.draftsHands = rules.DraftsHands;
  plan.challengeId = challenge->Id;
  Seek(std::move(plan));
}

const Service pvpChallenges{GetActive, Enter, Reset, PlayChallenge};
}  // namespace

void CountForPvpChallenge(Player& player, const MatchResult& result) {
  const auto progress = Change<RecordPvpChallengeProgressResponse>(
      player, result.challengeId, [&](PvpChallenge& challenge) {
        PvpChallengeStatus& status = challenge.Status;
        // A result that comes after the run is completed, or without an entry, changes nothing.
        if (!status.PaidToEnter || challenge.IsCompleted()) return "You aren't in it.";
        if (result.won) {
          Win(challenge);
        } else {
          ++status.Losses;
        }
        if (!challenge.IsCompleted()) return "";
        // Reached once in a run, since the check above turns away a completed one.
        ++status.Completed;
        PlayerInfoAndStats profile = Profile(player);
        ++profile.Details.PVPChallengeCompletions;
        SetProfile(player, profile);
        return "";
      });
  // Sent even when the result was refused; the answer then holds the error.
  player.Send(progress);
}

}  // namespace server
