/*
 * Leads an invitation to a match from its arrival to its end, through three views: the notice, the
 * small tab and the window. ShowInvitation hands all three their handlers before it shows the
 * notice. A tap on the notice or the tab opens the window, and pushing the notice away brings out
 * the tab. An answer, a withdrawal or the timeout ends in HideAll, which closes whatever is open.
 */
#include "menu/invitations/ChallengeNotificationScreen.h"

#include "core/GameEventDispatcher.h"
#include "core/audio/AudioManagerService.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Control.h"
#include "engine/ui/controls/ScrollView.h"
#include "menu/invitations/ChallengeWindow.h"
#include "net/presence/PresenceManager.h"
#include "ui/kit/bars/WidgetFillTimer.h"

REGISTER_COMPONENT(ChallengeNotification);
REGISTER_COMPONENT(ChallengeNotificationSmall);
REGISTER_COMPONENT(ChallengeNotificationScreen);

namespace {
// At the scroll position 1 the notice is in view, at 0 above the screen.
constexpr float kLeastPositionToStay = 0.75f;
constexpr float kGreatestSpeedToStay = 50;
constexpr float kFlyingOffSpeed = 1000;
}  // namespace

void ChallengeNotification::Initialize(const MatchInvitationUserMessage& message,
                                       std::function<void()> onClick,
                                       std::function<void()> onDismiss) {
  _onClick = std::move(onClick);
  _onDismiss = std::move(onDismiss);
  ShowRequest(message, *_invitationText, *_matchText);
}

void ChallengeNotification::Show() {
  // ShowInvitation calls HideAll just before this, so a fade is under way whose end would switch
  // the notice off again.
  _fading.Stop();
  _sliding.Stop();
  GetObject().SetActive(true);
  _fade->SetAlpha(1);
  // A notice that was flung away may still have speed, which would work against the slide.
  _scrollView->StopMovement();
  _scrollView->SetNormalizedPosition({0, 0});
  _sliding = ScrollTo(*_scrollView, {0, 1}, 0.3);
  _button->SetInteractable(true);
}

void ChallengeNotification::Hide() {
  // At once, so that the fading notice can't be tapped.
  _button->SetInteractable(false);
  _fading.Stop();
  _fading = FadeTo(*_fade, 0, 0.2).OnComplete(this, [this] { GetObject().SetActive(false); });
}

void ChallengeNotification::OnClickNotification() {
  if (_onClick) _onClick();
  Hide();
}

void ChallengeNotification::OnBeginDrag(PointerEvent&) {
  // The finger has taken over: the slide must not pull against it, and letting go must not count
  // as a tap.
  _sliding.Stop();
  _button->SetInteractable(false);
}

void ChallengeNotification::OnEndDrag(PointerEvent&) {
  // The challenge has ended under the finger.
  if (_fading.Running() || !GetObject().IsActive()) return;
  const float speed = _scrollView->Velocity().y;
  // At position 0.9 and speed 30 the notice springs back. At 0.9 and speed 200 it leaves, and so
  // it does at 0.5 even when let go at rest.
  if (_scrollView->NormalizedPosition().y >= kLeastPositionToStay &&
      speed <= kGreatestSpeedToStay) {
    _scrollView->StopMovement();
    _sliding = ScrollTo(*_scrollView, {0, 1}, 0.2);
    return _button->SetInteractable(true);
  }
  if (_onDismiss) _onDismiss();
  // A push at 200 is raised to 1000, while a flick at 1500 keeps its own speed.
  _scrollView->SetVelocity({0, std::max(speed, kFlyingOffSpeed)});
  Hide();
}

void ChallengeNotificationSmall::Show() {
  SlideInBehavior::Show();
  FadeTo(*_fade, 1, 0.1);
  _fade->SetBlocksTouches(true);
  _button->SetInteractable(true);
}

void ChallengeNotificationSmall::Hide() {
  // Asked before the base class hides the tab. HideAll also comes here when the tab was never out,
  // and then there is nothing to fade.
  if (IsShowing()) FadeTo(*_fade, 0, 0.2);
  SlideInBehavior::Hide();
  _fade->SetBlocksTouches(false);
  _button->SetInteractable(false);
}

void ChallengeNotificationSmall::OnClick() {
  if (_onClick) _onClick();
  Hide();
}

void ChallengeNotificationScreen::Created() {
  // The invitation may have come before this screen existed, and its event won't be sent for it
  // again.
  if (const auto* pending = GetService<PresenceManager>()->MatchInvitation()) Handle(*pending);
  Listen(&ChallengeNotificationScreen::OnInvitationMessage);
}

void ChallengeNotificationScreen::OnInvitationMessage(
    const ReceivedMatchInvitationUserMessage& event) {
  Handle(event.Message);
}

void ChallengeNotificationScreen::Handle(const MatchInvitationUserMessage& message) {
  switch (message.State) {
    case InvitationState::Created:
      return ShowInvitation(message);
    case InvitationState::Rejected:
    case InvitationState::Accepted:
    case InvitationState::Canceled:
      return HideAll();
    default:
      return;
  }
}

void ChallengeNotificationScreen::ShowInvitation(const MatchInvitationUserMessage& message) {
  auto* presence = GetService<PresenceManager>();
  // He may have been away from the menu meanwhile.
  const Seconds left = presence->TimeLeftFor(message);
  // One that has run out is turned down without a sound, and the views stay as they are.
  if (left <= 0) return presence->RejectMatchInvitation(message);
  GetService<AudioManagerService>()->PlaySfxUI("Friendly Match Request Received");

  const auto openWindow = [this] { _challengeWindow->Show(); };
  _notification->Initialize(message, openWindow, [this] { _smallNotification->Show(); });
  _smallNotification->Initialize(openWindow);
  // The handlers keep copies of the message, since the answer comes long after this call has
  // returned.
  _challengeWindow->Initialize(
      message, [=] { presence->AcceptMatchInvitation(message); },
      [=] { presence->RejectMatchInvitation(message); });
  // Clears the tab and the window of an earlier invitation. It must come before Show, or the new
  // notice would fade out at once.
  HideAll();
  _notification->Show();
  for (const Ref<WidgetFillTimer>& timer : _timers) {
    // Given both the full time and what is left, since the invitation may be taken up late.
    timer->StartTimer(PresenceManager::KInviteReceiveDuration, left, {});
  }
  // The timeout runs in the presence service and may outlast this screen, so the callback tests
  // its reference first.
  presence->StartMatchInvitationTimeout(left, left - PresenceManager::KInviteEndWarning,
                                        [screen = Ref(this)] {
                                          if (screen) screen->HideAll();
                                        });
}

void ChallengeNotificationScreen::HideAll() {
  _notification->Hide();
  _smallNotification->Hide();
  _challengeWindow->Hide();
}
