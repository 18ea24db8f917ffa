#pragma once

#include "core/scenes/CoversMenu.h"
#include "engine/scene/Component.h"
#include "protocol/collection/CardKinds.h"

class AnimatePositionToFromNormalized;
class Animator;
class Image;
class Text;
struct JourneyDistrict;
struct JourneyScreenToggled;

/// The map of the journey. It zooms towards the district that the player enters, and back when he
/// leaves that. Switching it on opens it.
class JourneyMap : public Component, public ICoversMenu, public IFadesAway {
 public:
  void Close() override;
  bool IsClosing() const override { return _isClosing; }
  void SetOnClose(std::function<void()> action) { _actionClosed = std::move(action); }
  void DestroySelf() { GetObject().Destroy(); }

  void Started() override;
  void Destroyed() override { RaiseLevelRing(false); }

 private:
  void CountLocations();
  void OnJourneyScreenToggled(const JourneyScreenToggled& event);
  void RaiseLevelRing(bool above);

  // Set in the template.
  Ref<Text> _locationTracker;
  Ref<Animator> _animator;
  /// On the art with its districts, which rests in its parent's middle.
  Ref<AnimatePositionToFromNormalized> _mapWrapper;

  std::function<void()> _actionClosed;
  bool _isClosing = false;

  BOOST_DESCRIBE_CLASS(JourneyMap, (Component), (Close, DestroySelf), (),
                       (_locationTracker, _animator, _mapWrapper))
};

/// A district on the map: a tap enters it. Locked, it lies in fog with the level that opens it.
class WidgetDistrict : public Component {
 public:
  void OnClick();

  void Enabled() override;

 private:
  const JourneyDistrict& District() const;
  void ShowLock();
  void UpdateNotification();

  CardClass _districtClass = CardClassNil;
  /// Counts when it has no class.
  int32_t _classlessDistrictID = 0;
  std::vector<Ref<Text>> _districtNames;
  Ref<Text> _unlockText;
  Ref<Image> _districtColor, _classIcon;
  Ref<Object> _unlockedRoot, _lockedRoot, _notification;
  bool _hideIfLocked = false;

  BOOST_DESCRIBE_CLASS(WidgetDistrict, (Component), (OnClick), (),
                       (_districtClass, _classlessDistrictID, _districtNames, _unlockText,
                        _districtColor, _classIcon, _unlockedRoot, _lockedRoot, _notification,
                        _hideIfLocked))
};

/// On the dashboard's way to the map: the picture of the latest place that the player hasn't
/// visited.
class JourneyDashButton : public Component {
 public:
  void Enabled() override;

 private:
  void Refresh();
  Task UpdatePicture();

  Ref<Image> _locationImg;
  /// Is there while there is a picture.
  Ref<Object> _locationFrame;

  BOOST_DESCRIBE_CLASS(JourneyDashButton, (Component), (), (), (_locationImg, _locationFrame))
};
