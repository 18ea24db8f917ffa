#pragma once

#include "engine/scene/Component.h"

class LocalizedText;
class Object;
class WidgetFillTimer;
struct CancelMatchmakingResponse;
struct PreMatchInfo;
struct ReceivedMatchInvitationUserMessage;
struct RevealBoardCommand;

/// Tells the player what he waits for, until the match's board is revealed. As long as
/// there is no match yet he can give up; somebody who has challenged a friend sees the time that
/// the friend has left.
class MatchStartScreen : public Component {
 public:
  void Created() override;
  void OnCancel();

 private:
  void OnPreMatchInfo(const PreMatchInfo& info);
  void WaitForFriend();
  void OnMatchInvitationUserMessage(const ReceivedMatchInvitationUserMessage& event);
  void OnCancelMatchmakingResponse(const CancelMatchmakingResponse& response);
  void OnRevealBoard(const RevealBoardCommand& command);

  // Set in the template.
  Ref<Object> _findingMatchRootTransform;
  Ref<LocalizedText> _findingMatchLoc;
  Ref<WidgetFillTimer> _findingMatchTimer;
  Ref<Object> _cancelButton;

  BOOST_DESCRIBE_CLASS(MatchStartScreen, (Component), (OnCancel), (),
                       (_findingMatchRootTransform, _findingMatchLoc, _findingMatchTimer,
                        _cancelButton))
};
