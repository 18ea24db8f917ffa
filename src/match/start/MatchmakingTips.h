#pragma once

#include <string>
#include <vector>

#include "data/game/GameTipsService.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"

class Text;

/// A panel with another player's advice. It slides in from its start, and out to its finish.
class MatchmakingTip : public Component {
 public:
  void Init(Rect& start, Rect& target, Rect& finish);
  void Reset();
  void Show(const std::string& userName, const std::string& text);
  void Hide();

  /// It is parked, and can show the next tip.
  bool IsReady = false;

 private:
  Tween SlideTo(const Rect& place);

  Ref<Text> _tipText;
  Ref<Text> _usernameText;
  Ref<Object> _userTag;  // around the name

  Ref<Rect> _startPos, _targetPos, _finishPos;

  BOOST_DESCRIBE_CLASS(MatchmakingTip, (Component), (), (), (_tipText, _usernameText, _userTag))
};

/// Passes the wait for a match with a few tips, picked by chance, on panels that take turns.
class MatchmakingTipsManager : public Component {
 public:
  void Started() override;

  /// After the last comes the first again.
  void ShowNextTip();

 private:
  void LoadTips();

  Ref<Rect> _notificationStartPos, _notificationTargetPos, _notificationFinishPos;
  /// Those that wait for their turn, the next one first.
  std::vector<Ref<MatchmakingTip>> _notifications;

  std::vector<GameTip> _tips;
  int _tipIndex = -1;
  Ref<MatchmakingTip> _notification;

  BOOST_DESCRIBE_CLASS(MatchmakingTipsManager, (Component), (ShowNextTip), (),
                       (_notificationStartPos, _notificationTargetPos, _notificationFinishPos,
                        _notifications))
};
