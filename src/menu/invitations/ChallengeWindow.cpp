/*
 * Shows the challenge in a window that grows out of the last touch, and passes on the player's
 * answer. Initialize stores the handlers for both answers and must come before Show. Either button
 * ends in Answer, which needs a connection, calls the handler and closes the window; accepting
 * first waits in PlayWhenSaved.
 */
#include "menu/invitations/ChallengeWindow.h"

#include "core/ServiceLocator.h"
#include "engine/draw/text/TextLayout.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Camera.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Control.h"
#include "engine/ui/touch/Pointers.h"
#include "menu/social/WidgetContactCard.h"
#include "net/NetworkedConnection.h"
#include "protocol/lobby/MatchInvitation.h"
#include "ui/ways/Play.h"

REGISTER_COMPONENT(ChallengeWindow);

void ShowRequest(const MatchInvitationUserMessage& message, Text& request, Text& matchType) {
  // The name is the player's own text and goes into markup, so it is escaped.
  request.Say("<b>{0}</b> has requested a match!",
              {EscapeMarkup(message.InviterInfo.NameAndHash.GetDisplayName())});
  matchType.SetText(message.MatchTypeString());
}

void ChallengeWindow::Initialize(const MatchInvitationUserMessage& message, Action onAccept,
                                 Action onDecline) {
  _onAccept = std::move(onAccept);
  _onDecline = std::move(onDecline);
  playerCard->Initialize(message.InviterInfo);
  ShowRequest(message, *requestText, *matchText);
}

void ChallengeWindow::Show() {
  // A window that is still closing would otherwise be switched off when that movement ends.
  _movement.Stop();
  GetObject().SetActive(true);
  SetButtonsInteractable(true);
  _content->SetScale(0);
  fadeImage->SetAlpha(0);
  // Out of what was tapped.
  const Vec2 origin = ScreenToLocal(GetRect(), Pointers::Of(GetWorld()).LastTouch());
  // Both inserts start at 0, so dimming, growing and moving share the same 0.3 seconds.
  _movement = Sequence(this)
                  .Append(FadeTo(*fadeImage, _dimming, 0.3))
                  .Insert(0, ScaleTo(*_content, 1, 0.3).Ease(Ease::OutBounce))
                  .Insert(0, MoveTo(*_content, {0, 0}, 0.3).From(origin).Ease(Ease::OutCubic));
}

void ChallengeWindow::Hide() {
  // An accept that still waits for the save must not go out after the challenge has been
  // withdrawn.
  _accepting.Stop();
  _movement.Stop();
  SetButtonsInteractable(false);
  // The fade starts at 0.1 and takes 0.2, so it ends together with the shrinking at 0.3.
  _movement = Sequence(this)
                  .Append(ScaleTo(*_content, 0, 0.3).Ease(Ease::InQuad))
                  .Insert(0.1, FadeTo(*fadeImage, 0, 0.2))
                  .OnComplete([this] { GetObject().SetActive(false); });
}

void ChallengeWindow::OnClickAccept() {
  // The connection is tested here and again in Answer, because it may be lost during the wait.
  if (CanAnswer()) _accepting = PlayWhenSaved(*this, [this] { Answer(_onAccept); });
}

bool ChallengeWindow::CanAnswer() const {
  return GetService<NetworkedConnection>()->IsNetworkAndServerReachable(true);
}

// Takes a copy, so the handler stays alive even if its call leads to a new Initialize.
void ChallengeWindow::Answer(Action answer) {
  if (!CanAnswer()) return;
  if (answer) answer();
  Hide();
}

void ChallengeWindow::SetButtonsInteractable(bool interactable) {
  acceptButton->SetInteractable(interactable);
  declineButton->SetInteractable(interactable);
}
