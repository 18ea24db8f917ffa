/*
 * Gives developers three shortcuts: a match against a bot, a series of matches between bots, and a
 * score of their choice. The first two start from PlanFor and replace seats with AnyBot; the third
 * changes the match that the player is in.
 */
#include "protocol/devtools/DeveloperCommands.h"
#include "server/People.h"
#include "server/Service.h"
#include "server/match/Hall.h"
#include "server/match/Match.h"
#include "server/match/Plans.h"

namespace server {
namespace {
constexpr int kMostTournamentMatches = 50;
constexpr int kHighestCheatedScore = 999;

match::Seat AnyBot(match::Hall& hall) {
  const match::Catalogue& catalogue = hall.GetCatalogue();
  return SeatOfPro(hall.GetDice().OneOf(catalogue.pros).id, match::Difficulty::Normal, catalogue);
}

void StartBotMatch(Player& player, const BotStartMatchCommand& request) {
  // Every mode other than TeamBuilder is played as Constructed.
  const bool drafts = request.Mode == GameMode::TeamBuilder;
  match::Plan plan = match::PlanFor(player, GameType::Practice,
                                    drafts ? GameMode::TeamBuilder : GameMode::Constructed);
  plan.seats[1] = AnyBot(player.GetHall());
  // Asked before Leave, so the player stays where he is when the plan isn't admitted.
  if (!Admit(plan)) return;
  player.GetHall().Leave(player);
  player.ChangeScene("GameSceneContainer", ChangeSceneReason::RejoinMatchReloadForSyncBatch);
  player.GetHall().Begin(std::move(plan));
}

/// Bots play each other, and the lobby lists their matches.
void StartBotTournament(Player& player, const BotStartTournamentCommand& request) {
  match::Hall& hall = player.GetHall();
  // A Count of 80 gives 50 matches; 0 or less gives none.
  for (int i = 0; i < std::min(request.Count, kMostTournamentMatches); ++i) {
    match::Plan plan = match::PlanFor(player, GameType::Practice, GameMode::Constructed);
    plan.seats = {AnyBot(hall), AnyBot(hall)};
    hall.BeginLive(player, std::move(plan));
  }
}

void CheatScore(Player& player, const CheatSetScoreCommand& request) {
  match::Match* match = player.GetHall().MatchOf(player);
  if (!match) return;
  const bool isSecond = match->Find(player) == PlayerId::P1;
  // The side is relative to who asks. For P1, Player means side 1 and the opponent side 0; for P0
  // it is the reverse. A score of 1200 becomes 999, and -5 becomes 0.
  match->SetScore(isSecond == (request.WhichPlayer == CheatPlayer::Player) ? 1 : 0,
                  std::clamp(request.Score, 0, kHighestCheatedScore));
}

const Service cheats{ForDevelopers{}, StartBotMatch, StartBotTournament, CheatScore};
}  // namespace
}  // namespace server
