/*
 * Shows tips on a few panels that take turns. The manager takes the front panel from its list to
 * show a tip, and puts the one shown before at the back while it slides out. When that slide ends,
 * Reset parks the panel at the start and marks it ready again.
 */
#include "match/start/MatchmakingTips.h"

#include "core/ServiceLocator.h"
#include "engine/Random.h"
#include "engine/device/Texts.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"

REGISTER_COMPONENT(MatchmakingTip);
REGISTER_COMPONENT(MatchmakingTipsManager);

void MatchmakingTip::Init(Rect& start, Rect& target, Rect& finish) {
  _startPos = start;
  _targetPos = target;
  _finishPos = finish;
  Reset();
}

void MatchmakingTip::Reset() {
  IsReady = true;
  GetRect().SetLocalPosition(_startPos->LocalPosition());
}

void MatchmakingTip::Show(const std::string& userName, const std::string& text) {
  IsReady = false;
  _tipText->SetText(text);
  _usernameText->SetText(Texts::Say(userName));
  _userTag->SetActive(!userName.empty());
  SlideTo(*_targetPos);
}

void MatchmakingTip::Hide() {
  // Reset has to wait for the end of the slide: it moves the panel back to the start at once, and
  // lets the manager use it again.
  Sequence(this).Append(SlideTo(*_finishPos)).Call(&MatchmakingTip::Reset);
}

Tween MatchmakingTip::SlideTo(const Rect& place) {
  return MoveLocalTo(*this, place.LocalPosition(), 0.5).Ease(Ease::OutCirc);
}

void MatchmakingTipsManager::Started() {
  for (const Ref<MatchmakingTip>& panel : _notifications) {
    panel->Init(*_notificationStartPos, *_notificationTargetPos, *_notificationFinishPos);
  }
  LoadTips();
  ShowNextTip();
}

void MatchmakingTipsManager::LoadTips() {
  const auto& service = *GetService<GameTipsService>();
  if (!service.Tips()) return;
  _tips = *service.Tips();
  Random::Current().Shuffle(_tips);
  // The clamp keeps the count within the tips there are: 10 wanted out of 4 gives 4, and a
  // negative number gives none.
  _tips.resize(size_t(std::clamp(service.ShowCount(), 0, int(_tips.size()))));
}

void MatchmakingTipsManager::ShowNextTip() {
  // The panel on show is out of the list, so it takes at least two for the tips to change.
  if (_tips.empty() || _notifications.empty()) return;
  // The index begins at -1, so three tips come as 0, 1, 2 and then 0 again.
  _tipIndex = (_tipIndex + 1) % int(_tips.size());
  if (!_notifications.front()->IsReady) return;
  if (_notification) _notifications.emplace_back(_notification)->Hide();
  _notification = _notifications.front();
  _notifications.erase(_notifications.begin());
  const GameTip& tip = _tips[size_t(_tipIndex)];
  _notification->Show(tip.UserName, tip.Text);
}
