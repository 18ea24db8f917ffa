#include "match/start/MatchStartScreen.h"

#include "core/GameEventDispatcher.h"
#include "engine/reflect/Register.h"
#include "engine/ui/LocalizedText.h"
#include "net/presence/PresenceManager.h"
#include "protocol/lobby/MatchRequests.h"
#include "protocol/match/MatchScene.h"
#include "ui/kit/bars/WidgetFillTimer.h"
#include "ui/popups/NewsFeedService.h"

REGISTER_COMPONENT(MatchStartScreen);

void MatchStartScreen::Created() {
  _findingMatchRootTransform->SetActive(false);
  Listen(&MatchStartScreen::OnPreMatchInfo);
  Listen(&MatchStartScreen::OnMatchInvitationUserMessage);
  Listen(&MatchStartScreen::OnCancelMatchmakingResponse);
  Listen(&MatchStartScreen::OnRevealBoard);
}

void MatchStartScreen::OnPreMatchInfo(const PreMatchInfo& info) {
  const char* otherwise = info.GameMode == GameMode::None ? "game.matchmaking.waitingOpponent"
                                                          : "game.matchmaking.searching";
  _findingMatchLoc->SetKey(info.StatusKey.empty() ? otherwise : info.StatusKey);
  _findingMatchRootTransform->SetActive(true);
  _cancelButton->SetActive(info.CanCancelFromWaiting);
  const bool challenges =
      info.MatchInvitation && GetService<PresenceManager>()->IsSender(*info.MatchInvitation);
  _findingMatchTimer->GetObject().SetActive(challenges);
  if (challenges) WaitForFriend();
}

void MatchStartScreen::WaitForFriend() {
  constexpr Seconds kTime = PresenceManager::KInviteSendDuration;
  _findingMatchTimer->StartTimer(kTime, {});
  GetService<PresenceManager>()->StartMatchInvitationTimeout(kTime, 0);
}

void MatchStartScreen::OnMatchInvitationUserMessage(
    const ReceivedMatchInvitationUserMessage& event) {
  if (event.Message.State != InvitationState::Rejected) return;
  auto popup = std::make_shared<Popup>();
  popup->Data.BodyText = "Match request declined!";
  popup->Data.ColorScheme = PopupData::ColorSchemeOptions::Warning;
  popup->Data.ButtonTexts = {"Leave"};
  popup->Data.ButtonActions = {
      [presence = Ref<PresenceManager>(GetService<PresenceManager>())](PopUp&) {
        if (presence) presence->ExitToMainMenu({.inShowLoadingBanner = true});
      }};
  GetService<NewsFeedService>()->ShowArticle(std::move(popup));
}

void MatchStartScreen::OnCancel() {
  GetService<PresenceManager>()->RequestToQuitMatchmaking();
}

void MatchStartScreen::OnCancelMatchmakingResponse(const CancelMatchmakingResponse& response) {
  if (response.Success) GetObject().Destroy();
}

void MatchStartScreen::OnRevealBoard(const RevealBoardCommand&) {
  GetObject().Destroy();
}
