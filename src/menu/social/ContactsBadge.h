#pragma once

#include "engine/scene/Component.h"

class Animator;
class Text;

/// Counts the requests for friendship that wait, and the friends who are online if it has a text
/// for them. With nothing to count it shrinks away.
class WidgetContactRequestAlert : public Component {
 public:
  void Enabled() override;

 private:
  void Refresh();

  // Set in the template.
  Ref<Text> _requestCount;
  Ref<Text> _onlineCount = MayBeMissing;
  Ref<Animator> _animator = MayBeMissing;

  BOOST_DESCRIBE_CLASS(WidgetContactRequestAlert, (Component), (), (),
                       (_requestCount, _onlineCount, _animator))
};

/// Fetches the player's contacts when its scene starts.
class ContactsListServiceInitializer : public Component {
 public:
  void Started() override;

 private:
  BOOST_DESCRIBE_CLASS(ContactsListServiceInitializer, (Component), (), (), ())
};
