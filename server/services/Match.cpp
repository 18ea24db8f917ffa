#include "server/match/Match.h"

#include "protocol/lobby/GameModeOffer.h"
#include "protocol/lobby/MatchRequests.h"
#include "protocol/lobby/ProfessionalOffer.h"
#include "protocol/match/PlayerActions.h"
#include "protocol/tutorial/TutorialCommands.h"
#include "server/Service.h"
#include "server/match/Hall.h"
#include "server/match/Plans.h"
#include "server/services/Modes.h"
#include "server/tutorial/FirstMatch.h"

namespace server {
namespace {

// Asking for one. The other modes' services begin their own.

void Practice(Player& player, const MatchPlayPracticeRequest& request) {
  using match::Difficulty;
  const bool isOpen =
      request.GameMode != GameMode::Constructed && request.GameMode != GameMode::TeamBuilder;
  match::Plan plan =
      match::PlanFor(player, GameType::Practice, isOpen ? GameMode::None : request.GameMode);
  plan.timed = request.TimerEnabled;
  plan.seats[1] = SeatOfPro(request.OpponentProId,
                            Difficulty(std::clamp(request.Difficulty, 0, int(Difficulty::Hard))),
                            player.GetHall().GetCatalogue());
  if (Admit(plan)) player.GetHall().Begin(std::move(plan));
}

void PlayRanked(Player& player, const MatchPlayRankedRequest&) {
  Seek(match::PlanFor(player, GameType::Ranked, GameMode::Constructed));
}

void PlayTeamBuilder(Player& player, const MatchPlayTeamBuilderRequest&) {
  Seek(match::PlanOfTodaysTeam(player, GameType::TeamBuilder));
}

/// Too late when the match has begun.
CancelMatchmakingResponse GiveUp(Player& player, const CancelMatchmakingRequest&) {
  const match::Match* match = player.GetHall().MatchOf(player);
  if (match && !match->IsOver() && match->Find(player) != PlayerId::Spectator) return {};
  player.GetHall().Leave(player);
  return {.Success = true};
}

// In it.

template <class Said>
void TellMatch(Player& player, const Said& command) {
  if (match::Match* match = player.GetHall().MatchOf(player)) match->Hear(player, command);
  if (auto* first = player.GetHall().FirstMatchOf(player)) first->Hear(command);
}

/// Whoever has closed the game at the results begins at home, not with yesterday's victory. But a
/// journey's rewards are claimed there first.
bool IsDoneWith(const Player& player, const match::Match& match) {
  const auto& story = match.GetPlan().story;
  return match.HasReadResults(player) &&
         !(story && HasJourneyRewardsWaiting(player, story->JourneyNodeId));
}

void Rejoin(Player& player, const MatchRejoinRequest& request) {
  if (match::Match* match = player.GetHall().MatchOf(player)) {
    const bool isStillThere = request.MatchId == match->Id();
    if (!isStillThere && IsDoneWith(player, *match)) return player.GetHall().Welcome(player);
    // What he has heard of another match, maybe before a restart of the server, says nothing here.
    match->Rejoin(player, isStillThere ? request.LastSyncId : -1);
  } else if (player.GetHall().FirstMatchOf(player)) {
    player.GetHall().Welcome(player);
  } else if (player.InMatch()) {
    // Commands sent to him by hand leave no picture of a match to give.
    player.ChangeScene("GameSceneContainer", ChangeSceneReason::RejoinMatch);
    player.Replay(request.LastSyncId);
  } else {
    player.ChangeScene("MainMenuMapScene", ChangeSceneReason::FailedToRejoin);
  }
}

void Quit(Player& player, const MatchQuitCommand& request) {
  match::Match* match = player.GetHall().MatchOf(player);
  if (match && !request.TerminateConnection && match->Find(player) != PlayerId::Spectator) {
    match->Resign(player);
  } else {
    player.GetHall().Leave(player);
  }
}

const Service matches{
    DataFile{"abilities.json", "Abilities"},
    // A newcomer's decks take the place of the player's.
    DataFile{"decks.json", "ReadyMadeDecks"}, Practice, PlayRanked, PlayTeamBuilder, GiveUp,
    TellMatch<GameModeSelectedCommand>, TellMatch<MapSelectedCommand>,
    TellMatch<TeamBuilderDeckSelectedCommand>, TellMatch<SelectProfessionalCommand>,
    TellMatch<SelectCardCommand>, TellMatch<MoveCardCommand>, TellMatch<PassTurnCommand>,
    TellMatch<SelectSlotCommand>, TellMatch<CardDragCanceledCommand>,
    TellMatch<GetTargetedLocationCardSlotsCommand>, TellMatch<GetPlayableCardSlotsCommand>,
    TellMatch<GetAffectedCardSlotsCommand>, TellMatch<UserCompletedProgressionCommand>,
    TellMatch<ProgressTutorialRequest>, Rejoin, Quit};
}  // namespace
}  // namespace server
