/*
 * Turns a request for a status word into a label that rises and fades at an anchor.
 * `PlayStatusEffectText` only dispatches a command; the animator hears it, looks for a free
 * height, makes the label from its template and starts it. The labels are its own children, which
 * is how it finds those still rising.
 */
#include "match/hud/turn/Notification.h"

#include "core/GameEventDispatcher.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Text.h"
#include "engine/ui/UiRoot.h"
#include "protocol/match/MatchEvents.h"
#include "ui/kit/UI.h"

REGISTER_COMPONENT(Notification);
REGISTER_COMPONENT(NotificationAnimator);

void Notification::PlayStatusEffectText(const Component& requester, Object& anchor,
                                        const std::string& text) {
  if (text.empty()) return;
  requester.DispatchEvent(NotificationCommand{.message = text, .anchorNode = anchor});
}

void Notification::Execute(const std::string& text) {
  _text->SetText(text);
  auto& group = GetObject().GetOrAdd<GroupFade>();
  group.SetAlpha(0);
  // With the default times the word is fully visible from 0.2 s to 1.0 s, and its fade ends
  // together with the rise at 1.2 s.
  Sequence(this)
      .Append(MoveLocalTo(*this, _positionOffset, _duration).Relative().Ease(_curvePosition))
      .Insert(0, FadeTo(group, 1, _fadeTime))
      .Insert(_duration - _fadeTime, FadeTo(group, 0, _fadeTime))
      .OnEnd([this] { GetObject().Destroy(); });
}

void NotificationAnimator::Enabled() {
  Listen(&NotificationAnimator::OnNotification);
}

void NotificationAnimator::OnNotification(const NotificationCommand& command) {
  if (!command.anchorNode) return;
  Vec3 place = command.anchorNode->GetRect().WorldPosition();
  // Several things can happen to a friend at once: the later word goes above the one that still
  // rises from there.
  for (const Notification* earlier : GetObject().FindAll<Notification>()) {
    const auto corners = earlier->GetRect().WorldCorners();
    const float height = corners[2].y - corners[0].y;
    const Vec3 way = place - (corners[0] + corners[2]) / 2;
    // For an earlier word 20 high with its centre 5 below, `place` goes up by 15, which leaves the
    // centres 20 apart. The next word in the loop is measured against the raised place.
    if (std::abs(way.x) < height && std::abs(way.y) < height) place.y += height - way.y;
  }
  Notification& words = Instantiate(_notificationTemplate, *this);
  words.Execute(command.message);
  UI::ConstrainRectTransformToViewport(words.GetRect(), place, UiRoot::Of(GetObject()),
                                       GetRect().WorldPosition().z);
}
