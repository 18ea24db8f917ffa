#pragma once

#include "data/progression/DiscoveryRoad.h"
#include "ui/screens/WidgetOwner.h"

class Animator;
class EmoteUnlockView;
class GroupFade;
struct Emote;

/// An emote that was bought rocks in confetti for three seconds, and pops.
class EmoteUnlockedScreen : public WidgetOwner, public ICoversRoad {
 public:
  /// As soon as the player is there to see it.
  static void Show(const Component& context, uint32_t emoteId);
  /// Instead of the one that is being celebrated.
  void PlayUnlockSequence(const Emote& emote);

 private:
  Task Celebrate();

  // Set in the template.
  Template<EmoteUnlockView> _emoteUnlockViewTemplate;
  Ref<GroupFade> _screenFadeGroup;
  Ref<Rect> _spawnLocation;
  Ref<Animator> _unlockAnimation;

  TaskHandle _runningCelebration;

  BOOST_DESCRIBE_CLASS(EmoteUnlockedScreen, (WidgetOwner), (), (),
                       (_emoteUnlockViewTemplate, _screenFadeGroup, _spawnLocation,
                        _unlockAnimation))
};
