#pragma once

#include <numbers>

#include "engine/scene/Template.h"
#include "modes/bytezone/ArcadeMachine.h"

/// A machine whose columns are all rolled at once. A marker sweeps over each column's pips, the
/// columns stop one after the other, and the floors that stay lit drop their prizes. More tokens
/// multiply the cost and every prize alike.
///
/// Its subject also has its pictures, "Shell" and "Interior".
class RollingMachine : public ArcadeMachine {
 public:
  void InsertToken() { SetBoost(_activationBoost + 1); }
  void ResetTokens() { SetBoost(0); }
  /// Which of the service's multipliers.
  void SetBoost(int boost);
  void ActivateMachine();

 protected:
  template <class Instance>
  void ShowLatest(const Instance& machine) {
    if (TakesWithMultipliers(ToJson(machine))) Fill(machine, machine.Tracks);
  }
  void Fill(const ArcadeMachineInstance& machine, const std::vector<VendingMachineTrack>& tracks);
  Task PlayPull(VendingPull pull);

  virtual void SendPull(int boost) = 0;
  /// `named`: what the server calls it. `part`: "shell" or "interior".
  virtual std::string ArtKey(const std::string& named, std::string_view part) const = 0;
  virtual bool HidesObscuredPrizes() const = 0;

 private:
  bool TakesWithMultipliers(const std::string& machine);
  int32_t Multiplier() const;
  int64_t Cost() const { return int64_t(Machine().PullCost) * Multiplier(); }
  void ShowBoost();
  void ShowPrizes();
  void ShowMultipliers();
  std::vector<VendingSlot*> WonSlots(const VendingPull& pull, int column) const;
  void LockColumn(const VendingPull& pull, int column);

  // Set in the template.
  Seconds _energizeDuration = 5;             // until the last column stops
  double _rollSpeed = 4 * std::numbers::pi;  // radians a second
  Seconds _dropPause = 0.75;                 // before and after the prizes drop
  Seconds _dropInterval = 0.05;              // from column to column
  Ref<Button> _resetButton;
  Ref<Object> _multipliers;
  /// Gets its "Factor", and whether it is "Inserted" and "Chosen".
  Template<DataSubject> _multiplierTemplate;

  std::vector<VendingMachineTrack> _shownTracks;
  int _activationBoost = 0;

  BOOST_DESCRIBE_CLASS(RollingMachine, (ArcadeMachine), (InsertToken, ResetTokens, ActivateMachine),
                       (),
                       (_energizeDuration, _rollSpeed, _dropPause, _dropInterval, _resetButton,
                        _multipliers, _multiplierTemplate))
};

/// The plain one.
class VendingMachine : public RollingMachine {
 public:
  /// `ordinal` counts the vending machines from 1, and chooses its looks if the server doesn't.
  void Show(const VendingMachineInstance& machine, int ordinal);

  void Created() override;

 private:
  void OnActivated(const VendingMachineActivated& pull);
  void SendPull(int boost) override;
  std::string ArtKey(const std::string& named, std::string_view part) const override;
  bool HidesObscuredPrizes() const override { return false; }

  int _standardVariants = 2;  // that have been drawn
  int _ordinal = 1;

  BOOST_DESCRIBE_CLASS(VendingMachine, (RollingMachine), (), (), (_standardVariants))
};

/// With the looks and the cards of one class. It keeps some prizes secret, and can be filled anew.
class ClassVendingMachine : public RollingMachine {
 public:
  void Show(const ClassVendingMachineInstance& machine) { ShowLatest(machine); }

  void Created() override;

 private:
  void OnActivated(const ClassVendingMachineActivated& pull);
  void OnRefreshed(const ClassVendingMachineRefreshed& event);
  void SendPull(int boost) override;
  void SendRefresh() override;
  std::string ArtKey(const std::string& named, std::string_view part) const override;
  bool HidesObscuredPrizes() const override { return true; }

  BOOST_DESCRIBE_CLASS(ClassVendingMachine, (RollingMachine), (), (), ())
};
