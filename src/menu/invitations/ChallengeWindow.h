#pragma once

#include <functional>

#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"

class Button;
class Text;
class WidgetContactCard;
struct MatchInvitationUserMessage;

/// "Ada has requested a match!" and "CONSTRUCTED - NOT TIMED", in the player's language.
void ShowRequest(const MatchInvitationUserMessage& message, Text& request, Text& matchType);

/// Shows who has challenged the player, and to what; he accepts or declines. Without a connection
/// he can do neither, and it stays open.
class ChallengeWindow : public Component {
 public:
  using Action = std::function<void()>;

  void Initialize(const MatchInvitationUserMessage& message, Action onAccept, Action onDecline);
  void Show();
  void Hide();

  void OnClickAccept();
  void OnClickDecline() { Answer(_onDecline); }

 private:
  bool CanAnswer() const;
  void Answer(Action answer);
  void SetButtonsInteractable(bool interactable);

  // Set in the template.
  Ref<WidgetContactCard> playerCard;
  Ref<Text> requestText, matchText;
  Ref<Image> fadeImage;
  float _dimming = 0.3f;
  Ref<Button> acceptButton, declineButton;
  Ref<Rect> _content;

  Action _onAccept, _onDecline;
  TaskHandle _accepting;  // until the server has the deck that he has just made
  Tween _movement;

  BOOST_DESCRIBE_CLASS(ChallengeWindow, (Component), (OnClickAccept, OnClickDecline), (),
                       (playerCard, requestText, matchText, fadeImage, _dimming, acceptButton,
                        declineButton, _content))
};
