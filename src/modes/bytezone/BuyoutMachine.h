#pragma once

#include "engine/ui/controls/Toggle.h"
#include "modes/bytezone/ArcadeMachine.h"

/// A row of toggles, one for each column of a machine.
class ArcadeToggleGroup : public ToggleGroup {
 public:
  /// Each toggle tells its changes here.
  void OnToggleChanged(bool isOn);
  /// Does nothing when there is no such toggle.
  void SetToggleInteractable(int index, bool interactable);

  /// With the index of the one that was switched on.
  Event<int> onToggleChangedCallback;

 private:
  BOOST_DESCRIBE_CLASS(ArcadeToggleGroup, (ToggleGroup), (OnToggleChanged, onToggleChangedCallback),
                       (), ())
};

/// The player chooses a column, which lights up, and the pull gives him one of its prizes. A column
/// is played until its grand prize is gone.
class BuyoutMachine : public ShelfMachine {
 public:
  static constexpr int kNoColumn = -1;

  void OnColumnToggle(int index);
  void ActivateMachine();
  void DisableAllVFX();

  void Created() override;
  void DropPrize(bool grand) override;
  void RevealPrize(bool grand) override { Run(CollectPrizes()); }

 private:
  void Fill(const ArcadeMachineInstance& machine, const Tracks& tracks) override;
  bool CanBePulled() const override { return _selectedTrack != kNoColumn; }
  void LightColumn(const SlotTrack& track, bool isChosen);
  void OnActivated(const BuyoutMachineActivated& pull);
  Task CollectPrizes();

  Ref<ArcadeToggleGroup> _trackToggles;

  int _selectedTrack = kNoColumn;
  bool _pulledColumnHasMore = false;

  BOOST_DESCRIBE_CLASS(BuyoutMachine, (ShelfMachine), (OnColumnToggle, ActivateMachine), (),
                       (_trackToggles))
};
