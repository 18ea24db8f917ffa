#pragma once

#include <functional>
#include <vector>

#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"
#include "engine/ui/touch/Pointer.h"
#include "ui/kit/animation/SlideInBehavior.h"

class Button;
class ChallengeWindow;
class Text;
class WidgetFillTimer;
struct MatchInvitationUserMessage;
struct ReceivedMatchInvitationUserMessage;

/// The notice that drops in when a friend wants to play. It can be tapped, or pushed back out. It
/// stands beside the scroll view that moves it.
class ChallengeNotification : public Component, public DragHandler {
 public:
  void Initialize(const MatchInvitationUserMessage& message, std::function<void()> onClick,
                  std::function<void()> onDismiss);
  void Show();
  void Hide();
  void OnClickNotification();

  void OnBeginDrag(PointerEvent& event) override;
  void OnDrag(PointerEvent&) override {}
  void OnEndDrag(PointerEvent& event) override;

 private:
  // Set in the template.
  Ref<Button> _button;
  Ref<Text> _invitationText, _matchText;
  Ref<ScrollView> _scrollView;
  Ref<GroupFade> _fade;

  std::function<void()> _onClick, _onDismiss;
  Tween _sliding, _fading;

  BOOST_DESCRIBE_CLASS(ChallengeNotification, (Component), (OnClickNotification), (),
                       (_button, _invitationText, _matchText, _scrollView, _fade))
};

/// What is left of a notice that was pushed away: a tab at the screen's edge.
class ChallengeNotificationSmall : public SlideInBehavior {
 public:
  void Initialize(std::function<void()> onClick) { _onClick = std::move(onClick); }
  void Show() override;
  void Hide() override;
  void OnClick();

 private:
  Ref<Button> _button;
  Ref<GroupFade> _fade;  // beyond the safe area's edge it could still be seen, and its mark touched

  std::function<void()> _onClick;

  BOOST_DESCRIBE_CLASS(ChallengeNotificationSmall, (SlideInBehavior), (OnClick), (),
                       (_button, _fade))
};

/// Where the menu tells of another player's challenge, above all of its pages, until that is
/// answered, withdrawn or has run out.
class ChallengeNotificationScreen : public Component {
 public:
  void Created() override;

 private:
  void OnInvitationMessage(const ReceivedMatchInvitationUserMessage& event);
  void Handle(const MatchInvitationUserMessage& message);
  void ShowInvitation(const MatchInvitationUserMessage& message);
  void HideAll();

  // Set in the template.
  Ref<ChallengeNotification> _notification;
  Ref<ChallengeNotificationSmall> _smallNotification;
  Ref<ChallengeWindow> _challengeWindow;
  std::vector<Ref<WidgetFillTimer>> _timers;

  BOOST_DESCRIBE_CLASS(ChallengeNotificationScreen, (Component), (), (),
                       (_notification, _smallNotification, _challengeWindow, _timers))
};
