#pragma once

#include "modes/bytezone/ArcadeMachine.h"

class Toggle;

/// A machine in which one light jumps from prize to prize, slower and slower, until the room's clip
/// locks it in. Its jumps are only for the eye: it ends on what the server has drawn.
class RandomMachine : public ShelfMachine {
 public:
  void LockIn() override;
  void PrizeAnticipation(TrackLevelType floor) override;

 protected:
  /// After `TakePull`.
  void StartLight();
  bool CanBePulled() const override { return HasPrizesLeft(); }
  /// Shows all that the pull has won, and ends it.
  Task PresentAll();

  /// How many of a column's prizes, from the lowest, the light may jump to.
  virtual int Reachable(int candidates) const { return candidates; }
  /// Whether a prize in the Penthouse is lit with the others, or stays dark until its own moment.
  virtual bool LightsPenthouseAtOnce() const { return true; }

 private:
  Task RunLight(std::vector<std::vector<VendingSlot*>> candidates);

  // Set in the template.
  float _randomIntervalFrequency = 25;  // jumps a second, at first
  /// What that falls by with each jump, for a second of the frame's time.
  float _randomIntervalDeceleration = 100;

  TaskHandle _light;
  Ref<VendingSlot> _litSlot;
  bool _lockChoice = false;

  BOOST_DESCRIBE_CLASS(RandomMachine, (ShelfMachine), (), (),
                       (_randomIntervalFrequency, _randomIntervalDeceleration))
};

/// Some of its prizes are secrets. What is won is shown close up, and the grand prize gets a second
/// act. The player can also buy all that is left at once.
class SingleRandomMachine : public RandomMachine {
 public:
  /// For one prize or for all, as chosen.
  void PullMachine();
  void ToggleBuyout(bool on);

  void BuyAllDrop() override;
  void DropPrize(bool grand) override;
  void RevealPrize(bool grand) override;
  void PrizeAnticipation(TrackLevelType floor) override;
  void Created() override;

 private:
  void Fill(const ArcadeMachineInstance& machine, const Tracks& tracks) override;
  int Reachable(int candidates) const override { return std::max(candidates - 1, 1); }
  bool LightsPenthouseAtOnce() const override { return false; }
  uint32_t Cost() const { return _buyout ? Machine().BuyoutCost : Machine().PullCost; }
  void OnActivated(const SingleRandomMachineActivated& pull);
  void ShowChoice();
  void OnBoughtOut(const SingleRandomMachineBoughtOut& pull);
  Task ShowCloseUp();
  Task PresentPrize(size_t prize);
  Task PlayBuyout();

  // Set in the template.
  Ref<Toggle> _maxButton;
  Ref<Animator> _buyoutAnim;
  Seconds _buyoutPause = 1;  // while the prizes fall

  bool _buyout = false;

  BOOST_DESCRIBE_CLASS(SingleRandomMachine, (RandomMachine), (PullMachine, ToggleBuyout), (),
                       (_maxButton, _buyoutAnim, _buyoutPause))
};

/// Hides nothing, and can be filled anew.
class VisibleRandomMachine : public RandomMachine {
 public:
  void ActivateMachine();

  void DropPrize(bool grand) override;
  void RevealPrize(bool grand) override { Run(PresentAll()); }
  void Created() override;

 private:
  void SendRefresh() override;
  void OnActivated(const VisibleRandomMachineActivated& pull);
  void OnRefreshed(const VisibleRandomMachineRefreshed& event);

  BOOST_DESCRIBE_CLASS(VisibleRandomMachine, (RandomMachine), (ActivateMachine), (), ())
};
