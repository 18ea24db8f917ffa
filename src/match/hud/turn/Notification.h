#pragma once

#include <string>

#include "engine/motion/Ease.h"
#include "engine/scene/Component.h"
#include "engine/scene/Template.h"

class GroupFade;
class Text;
struct NotificationCommand;

/// A word that rises from a friend or a room and fades: "hacked", "ejected".
class Notification : public Component {
 public:
  /// Asks for one at the anchor's place; an empty text for none.
  static void PlayStatusEffectText(const Component& requester, Object& anchor,
                                   const std::string& text);

  /// Rises from where it is, and is destroyed at the end.
  void Execute(const std::string& text);

 private:
  Ref<Text> _text;
  Vec3 _positionOffset{0, 15, 0};
  Curve _curvePosition{{{0, 0}, {1, 1}}};
  Seconds _fadeTime = 0.2;
  Seconds _duration = 1.2;

  BOOST_DESCRIBE_CLASS(Notification, (Component), (), (),
                       (_text, _positionOffset, _curvePosition, _fadeTime, _duration))
};

/// Makes the words that are asked for, above the house and whole on the screen.
class NotificationAnimator : public Component {
 public:
  void Enabled() override;

 private:
  void OnNotification(const NotificationCommand& command);

  Template<Notification> _notificationTemplate;

  BOOST_DESCRIBE_CLASS(NotificationAnimator, (Component), (), (), (_notificationTemplate))
};
