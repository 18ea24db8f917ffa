/*
 * Starts matches and looks into them through the player's hall. A plan is made for the player, an
 * opponent is put into its seat 1, and `Hall::Begin` takes the plan over.
 */
#include "server/Matches.h"

#include "server/Player.h"
#include "server/match/Hall.h"
#include "server/match/Match.h"
#include "server/match/Plans.h"

namespace server {

void BeginMatch(Player& player, GameMode mode, GameType type) {
  match::Plan plan = match::PlanFor(player, type, mode);
  // The opponent is chosen by the rating in seat 0, so the plan has to be made first.
  plan.seats[1] = match::StrangerFor(player, plan.seats[0].info.Details.Stats.Rating);
  // A plan that isn't admitted is dropped, and the caller isn't told.
  if (Admit(plan)) player.GetHall().Begin(std::move(plan));
}

std::string BeginMatchFrom(Player& player, const std::string& position) {
  constexpr int kDrDuvo = 7;
  match::Hall& hall = player.GetHall();
  const std::string error = hall.SetNextPosition(player, position);
  // An error returns before he leaves the match that he is in.
  if (!error.empty()) return error;
  hall.Leave(player);
  player.ChangeScene("GameSceneContainer", ChangeSceneReason::RejoinMatchReloadForSyncBatch);
  match::Plan plan = match::PlanFor(player, GameType::Practice, GameMode::Constructed);
  plan.seats[1] = SeatOfPro(kDrDuvo, match::Difficulty::Normal, hall.GetCatalogue());
  hall.Begin(std::move(plan));
  return {};
}

std::string SetNextPosition(Player& player, const std::string& position) {
  return player.GetHall().SetNextPosition(player, position);
}

std::vector<std::string> MatchFacts(const Player& player) {
  const match::Match* match = player.GetHall().MatchOf(player);
  return match ? Facts(match->TrueState()) : std::vector<std::string>();
}

}  // namespace server
