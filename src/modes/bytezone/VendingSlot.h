#pragma once

#include <vector>

#include "engine/scene/Component.h"
#include "protocol/board/CardPlaces.h"
#include "protocol/modes/ArcadeMachines.h"
#include "ui/binding/DataSubject.h"

class Animator;
class EnergizeRollObserver;
class PipValueIndicatorObserver;
struct SkipEnergizeAnimation;

/// One place behind a machine's glass, with a prize on its shelf. It darkens while the machine
/// works, lights up when it is hit, and lets its prize drop.
///
/// Its subject has the prize, "HasPrize", "Obscured" and "SoldOut"; in vending machines also
/// "Probability" and "Multiplier".
class VendingSlot : public Component {
 public:
  DataSubject& Subject() const { return *_dataSubject; }

  void ShowPrize(const ArcadeMachineReward& prize, int32_t multiplier = 1);
  void ShowNothing();
  /// In percent. The column's rolls light the slot while they would win it.
  void ShowChance(TrackLevelType floor, int probability);
  /// Whether a tap opens the details of the card or the currency.
  void SetInspectable(bool inspectable) { _isInspectable = inspectable; }
  void Inspect();

  bool IsSoldOut() const { return _prize.SoldOut; }
  bool IsObscured() const { return _prize.Obscured; }

  void AnimateEnergizeOn();
  void AnimateEnergizeOff();
  /// The prize alone shivers, and the lights stay as they are.
  void AnimateEnergizeOnBO();
  void AnimateEnergizeOffBO();
  void AnimateEnergizeHit(bool grand = false);
  void DropPrize(bool grand = false);
  /// Hit and dropped in one.
  void AnimateAllFall();
  void AnimateOn(bool on);
  void AnimateSelectable(bool value);
  void AnimateSelected(bool value);
  void AnimateReveal();
  void ActivateParticles(bool on);

  void Enabled() override;

 private:
  void OnSkip(const SkipEnergizeAnimation& event);

  // Set in the template.
  Ref<DataSubject> _dataSubject;
  Ref<Animator> _lightingAnim, _prizeAnim, _particleAnim;
  Ref<EnergizeRollObserver> _rollObserver = MayBeMissing;
  Ref<PipValueIndicatorObserver> _pips = MayBeMissing;

  ArcadeMachineReward _prize;
  bool _isInspectable = false;

  BOOST_DESCRIBE_CLASS(VendingSlot, (Component), (Inspect, AnimateOn), (),
                       (_dataSubject, _lightingAnim, _prizeAnim, _particleAnim, _rollObserver,
                        _pips))
};

/// For the clips of a slot's prize.
class VendingSlotSFX : public Component {
 public:
  void PlayDropSFX();

 private:
  BOOST_DESCRIBE_CLASS(VendingSlotSFX, (Component), (PlayDropSFX), (), ())
};

struct TrackSlot {
  TrackLevelType Type = TrackLevelBasement;
  Ref<VendingSlot> Slot;
};

/// A column of a machine: a slot on each of its floors. Its subject has the "Roll".
class SlotTrack : public Component {
 public:
  static constexpr int kNoRoll = -1;

  /// Null, and an error: the column has no such floor.
  VendingSlot* GetSlot(TrackLevelType floor) const;
  std::vector<VendingSlot*> GetAllSlots() const;
  /// Where the markers of its slots stand, from 0 to 100.
  void ShowRoll(int roll);

 private:
  // Set in the template.
  std::vector<TrackSlot> _configuredSlots;
  Ref<DataSubject> _dataSubject;

  BOOST_DESCRIBE_CLASS(SlotTrack, (Component), (), (), (_configuredSlots, _dataSubject))
};

/// The light behind a column that the player has chosen.
class TrackLightingController : public Component {
 public:
  void ToggleTrackLighting(bool on);
  void DisableTrackLighting();

 private:
  // Set in the template.
  Ref<Animator> _trackLighting;
  Ref<Object> _container;

  BOOST_DESCRIBE_CLASS(TrackLightingController, (Component), (), (), (_trackLighting, _container))
};
