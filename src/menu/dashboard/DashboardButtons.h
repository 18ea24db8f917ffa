#pragma once

#include <memory>

#include "engine/scene/Component.h"
#include "menu/navigation/MainMenuNavigation.h"

class Animator;
class Image;
class Material;
class Particles;
class Text;

/// PLAY: a ranked match with the selected deck, if that can be played.
class RankedButton : public Component {
 public:
  void StartRankedPlay();
  ::Particles* Particles() const { return _particles.Get(); }

 private:
  Ref<::Particles> _particles;

  BOOST_DESCRIBE_CLASS(RankedButton, (Component), (StartRankedPlay), (), (_particles))
};

/// Marks the missions' button while rewards wait there, and explains the first one to a newcomer.
class MissionsDashboardButton : public Component {
 public:
  void Enabled() override;

 private:
  void Refresh();
  Task ExplainReward();

  // Set in the template.
  Ref<Object> _notification;
  bool _ignoreFirstNotification = false;  // for a place that shows one finished mission itself

  TaskHandle _explaining;

  BOOST_DESCRIBE_CLASS(MissionsDashboardButton, (Component), (), (),
                       (_notification, _ignoreFirstNotification))
};

/// The event that is on: its picture, and how long it lasts or that there is something to claim.
/// It has a mark until the player has looked at this event.
class SpecialMissionsDashboardButton : public Component {
 public:
  void OnClick();

  void Enabled() override;

 private:
  void Refresh();
  Task CountDown();
  void ShowNotification();

  // Set in the template.
  Ref<Object> _notification;
  Ref<Object> _checkmark;
  Ref<Object> _labelTimer;
  Ref<Object> _labelClaim;

  BOOST_DESCRIBE_CLASS(SpecialMissionsDashboardButton, (Component), (OnClick), (),
                       (_notification, _checkmark, _labelTimer, _labelClaim))
};

/// The machine that leads into the Byte Zone: a shadow with its price until the player has the
/// tokens, then it bursts into colour.
class ByteZoneDashboardButton : public Component {
 public:
  void OnClick();

  void Started() override;

 private:
  void OnTabChanged(const MainMenuNavigation::TabChangedEvent& event);
  void ShowLock();
  void ShowRequirement();
  void CelebrateUnlock();
  void OpenBehindLoadingScreen();

  // Set in the template.
  Ref<Image> _buttonGraphic;
  Color _lockedColor{0, 0, 0, 1};
  std::shared_ptr<Material> _lockedMaterial;
  Ref<Text> _lockedText;
  Ref<Particles> _unlockParticles;
  Ref<Animator> _anim;

  bool _isLocked = true;

  BOOST_DESCRIBE_CLASS(ByteZoneDashboardButton, (Component), (OnClick), (),
                       (_buttonGraphic, _lockedColor, _lockedMaterial, _lockedText,
                        _unlockParticles, _anim))
};
