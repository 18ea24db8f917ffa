#pragma once

#include <functional>
#include <map>
#include <optional>

#include "core/ServiceLocator.h"
#include "core/scenes/ScreenManager.h"
#include "data/cards/CardDatabaseService.h"
#include "data/progression/DiscoveryRoad.h"
#include "engine/reflect/Json.h"
#include "modes/bytezone/VendingSlot.h"
#include "net/Ask.h"
#include "protocol/modes/ArcadeCommands.h"

class Button;
class ByteZoneScreen;

/// Lies over a machine that is pulled, and takes the taps. A new level that is announced late waits
/// until the player has seen his prizes.
class MachineShield : public Component, public ICoversRoad {
  BOOST_DESCRIBE_CLASS(MachineShield, (Component), (), (), ())
};

/// A page of the Byte Zone: a machine with columns of prizes behind its glass, and a button to pull
/// it. It checks that the player can pay, asks the server and plays the answer back; what is won is
/// never decided here. From the tap until the last prize has been seen it takes no other.
///
/// A pull is `BeginPull`, `Await`, and with the answer `BeginSequence`. Then the machine starts a
/// clip of the `ByteZoneScreen`, and the clip calls the machine when its moments come:
///
///     EnergizeStart                LockIn, DropPrize, RevealPrize
///     GrandPrizeReveal             PrizeAnticipation         (the second act, if there is a
///     DropPrize                    DropPrize, RevealPrize     grand prize: one after the other)
///     HitPrize, BuyoutGrandPrize   DropPrize, RevealPrize
///     BuyOutRandom                 BuyAllDrop
///
/// When the player has seen his prizes, `EndSequence` sets it free. A `RollingMachine` keeps its
/// own time and needs none of these calls.
///
/// Its subject has "Title", the time when it goes, the cost of a pull, "RefreshEnabled" and the
/// price "Refresh".
class ArcadeMachine : public Component {
 public:
  // The moments of a pull.
  virtual void LockIn() {}
  virtual void BuyAllDrop() {}
  virtual void DropPrize(bool grand) {}
  virtual void RevealPrize(bool grand) {}
  virtual void PrizeAnticipation(TrackLevelType floor) {}

  void Disabled() override;

  /// Each kind of machine counts its ids by itself.
  uint32_t Id() const { return _machineData.Id; }
  void SkipActivationSequence() { _skipActivationSequence = true; }
  void OnClickInfo();
  /// Asks the player whether he wants to pay for new prizes.
  void OnClickRefresh();

 protected:
  ByteZoneScreen& ByteZone() const;
  DataSubject& Subject() const { return *_dataSubject; }
  const ArcadeMachineInstance& Machine() const { return _machineData; }
  bool IsMine(const ArcadeMachineInstance& machine) const { return machine.Id == _machineData.Id; }
  bool IsBusy() const { return _isBusy; }
  bool IsSkipped() const { return _skipActivationSequence; }

  int TrackCount() const { return int(_tracks.size()); }
  /// Null: the server has named a column, or a floor, that this machine doesn't have.
  SlotTrack* Track(int index) const;
  VendingSlot* Slot(int trackIndex, TrackLevelType floor) const;
  std::vector<VendingSlot*> AllSlots() const;

  /// `machine`: all that it shows, as JSON. False: it shows just that. Otherwise the caller fills
  /// it, and a thumb that is on its way to PULL pays for nothing else.
  bool Takes(const std::string& machine);
  /// All but the prizes: its slots are empty afterwards.
  void ShowMachine(const ArcadeMachineInstance& machine);
  void ShowCost(int64_t tokens);
  virtual bool CanBePulled() const { return true; }
  void UpdatePullButton();

  /// True: the request is to be sent. A player who has too little is led to the exchange.
  bool BeginPull(int64_t tokens);
  /// The machine waits for the event that an answer brings. Without one it is free again.
  template <class Answer>
  void Await(Asked<Answer> request) {
    SetBusy(true);
    request.Then(*this, [this](const auto& reply) {
      if (!reply) SetBusy(false);
    });
  }
  virtual void SendRefresh() {}
  void SetBusy(bool busy);

  /// The answer is there. It must be called at once: the player's cards are about to be read again.
  void BeginSequence(const std::vector<Reward>& rewards);
  void EndSequence();

  // Each lasts until the player has closed the screen.
  /// One tile after the other is unwrapped.
  Task RevealRewards(std::vector<Reward> rewards);
  /// On a band, all at once.
  Task CollectRewards(std::vector<Reward> rewards);
  /// The same; when the first are bytes, as cards whose bars fill.
  Task PresentRewards(std::vector<Reward> rewards);

 private:
  bool CanPay(Currency currency, int64_t cost);
  void MarkSeen(const std::vector<Reward>& rewards);

  // Set in the template.
  std::vector<Ref<SlotTrack>> _tracks;
  Ref<DataSubject> _dataSubject;
  Ref<Button> _activateButton;
  Ref<Object> _clickShield;
  Ref<Animator> _machineAnim;
  std::string _infoHint;

  ArcadeMachineInstance _machineData;
  std::string _shown;  // the same with its prizes
  std::map<uint32_t, PlayerCardData> _cardsBeforePull;
  std::vector<Reward> _unseen;  // of the pull; whoever leaves early gets them shown elsewhere
  bool _isBusy = false;
  bool _skipActivationSequence = false;

  BOOST_DESCRIBE_CLASS(ArcadeMachine, (Component), (OnClickRefresh), (),
                       (_tracks, _dataSubject, _activateButton, _clickShield, _machineAnim,
                        _infoHint))
};

/// A machine that has each prize once, on four floors; the grand prize stands in the Penthouse. A
/// pull wins one of them, or the one below the grand prize and the grand prize with it.
class ShelfMachine : public ArcadeMachine {
 public:
  template <class Instance>
  void Show(const Instance& machine) {
    if (Takes(ToJson(machine))) Fill(machine, machine.Tracks);
  }

 protected:
  using Tracks = std::vector<SingleRandomMachineTrack>;

  /// The Business floor has none.
  static TrackLevelType FloorOf(int position) { return TrackLevelType(position + (position > 0)); }

  virtual void Fill(const ArcadeMachineInstance& machine, const Tracks& tracks);
  /// Whether it has a prize that isn't sold out.
  bool HasPrizesLeft() const { return _hasPrizesLeft; }

  /// False: it was another machine's.
  template <class Event>
  bool TakePull(const Event& pull) {
    if (!IsMine(pull.Machine)) return false;
    TakePull(pull, pull.Machine, pull.Machine.Tracks);
    Takes(ToJson(pull.Machine));  // shown at its end
    return true;
  }
  const RandomPull& Pull() const { return _activatedData; }
  /// Those that the pull has won, in the order in which they are shown.
  const std::vector<Ref<VendingSlot>>& PrizeSlots() const { return _prizeSlots; }
  /// The lights are off, and after a pull the machine shows what is left.
  virtual void Reset();

 private:
  void TakePull(const RandomPull& pull, const ArcadeMachineInstance& machine, const Tracks& tracks);

  RandomPull _activatedData;
  std::vector<Ref<VendingSlot>> _prizeSlots;
  std::optional<std::pair<ArcadeMachineInstance, Tracks>> _afterPull;
  bool _hasPrizesLeft = false;

  BOOST_DESCRIBE_CLASS(ShelfMachine, (ArcadeMachine), (), (), ())
};
