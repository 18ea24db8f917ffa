#pragma once

#include <string_view>
#include <vector>

#include "core/scenes/CoversMenu.h"
#include "engine/scene/Component.h"
#include "engine/scene/Template.h"
#include "engine/sound/Sound.h"

class Animator;
class ArcadeMachine;
class BuyoutMachine;
class ClassVendingMachine;
class PageScrollView;
class SingleRandomMachine;
class VendingMachine;
class VisibleRandomMachine;
struct ArcadeServiceError;
struct SpeechBubbleLineCommand;

/// The player has seen the machines that there are now.
struct ByteZoneOpened {};
/// He doesn't want to watch the rest of a pull.
struct SkipEnergizeAnimation {};

/// One of the arcade's sounds, by the end of its name: "Token Fail".
SoundInstance PlayMachineSound(const Component& player, std::string_view name);

/// The arcade: a room with a page for each machine. It is also the stage of a pull, whose course is
/// described at `ArcadeMachine`.
class ByteZoneScreen : public Component, public ICoversMenu, public IFadesAway {
 public:
  void Open();
  /// Behind the loading screen.
  void Close() override;
  bool IsClosing() const override { return _isClosing; }
  bool IsOpening() const { return _isOpening; }
  /// Its opening animation is over.
  bool IsOpen() const { return _isOpen; }

  // For the machines. Those from `EnergizeStart` on play the room's clips.
  /// The room turns to this machine, and can't be paged until `ReleasePage`.
  void HoldPageOf(const ArcadeMachine& machine);
  void ReleasePage();
  /// `holdForGrandPrize`: `GrandPrizeReveal` will follow the first prize.
  void EnergizeStart(ArcadeMachine& machine, bool holdForGrandPrize, float speed);
  /// The working machine has chosen its prizes.
  void FallSilent();
  void EnergizeStop();
  /// Before one of the clips below, instead of `EnergizeStart`.
  void SetEnergizedMachine(ArcadeMachine& machine);
  void GrandPrizeReveal();
  void DropPrize();
  void BuyOutRandom();
  void BuyoutGrandPrize();
  void HitPrize();

  // For the room's clips. Each `Trigger` calls the machine that is pulled. `grand` is 1 or 0.
  void TransitionInFinished();
  void TriggerLockIn();
  void TriggerPrizeAnticipation(int floor);
  void TriggerDropPrize(int grand);
  void TriggerBuyAllDrop();
  void TriggerRevealPrize(int grand);
  void PlayCameraWhooshSFX();
  void DestroySelf() { GetObject().Destroy(); }

  // For its controls.
  void SkipEnergizeAnim();
  /// Explains the machine that is seen.
  void OnClickInfo();
  void OnSelectionPageChangedEvent(int page);

  void Enabled() override { _isOpening = true; }
  void RectChanged() override;
  void Destroyed() override;

 private:
  /// Others may have come in the place of those that have expired, the player has earned one more,
  /// or he has used them on another device.
  void ShowMachines();
  Task ShowLateMachines();
  /// Those on the last pages, to which the room turns.
  Task ExplainMachines();
  /// A machine keeps its page for as long as it is there.
  template <class Machine, class Instance>
  Machine& PageOf(const Instance& machine, const Template<Machine>& source,
                  std::vector<Object*>& pages);
  void OnScroll(Vec2 position);
  void OnSpeechBubbleLine(const SpeechBubbleLineCommand& line);
  void OnServiceError(const ArcadeServiceError&) { Close(); }

  // Set in the template.
  Ref<PageScrollView> _machineCarousel;
  Ref<Rect> _background;
  Ref<Animator> _screenAnim;
  Ref<Object> _skipButton;
  Template<VendingMachine> _vendingMachineTemplate;
  Template<ClassVendingMachine> _classVendingMachineTemplate;
  Template<SingleRandomMachine> _singleRandomMachineTemplate;
  Template<BuyoutMachine> _buyoutMachineTemplate;
  Template<VisibleRandomMachine> _visibleRandomMachineTemplate;

  Ref<ArcadeMachine> _energizedMachine;
  SoundInstance _workingSound;  // goes on until the machine has chosen
  bool _isOpening = false;
  bool _isOpen = false;
  bool _isClosing = false;
  int _heardPage = 0;

  BOOST_DESCRIBE_CLASS(ByteZoneScreen, (Component),
                       (Open, Close, TransitionInFinished, TriggerLockIn, TriggerPrizeAnticipation,
                        TriggerDropPrize, TriggerBuyAllDrop, TriggerRevealPrize,
                        PlayCameraWhooshSFX, DestroySelf, SkipEnergizeAnim, OnClickInfo,
                        OnSelectionPageChangedEvent),
                       (),
                       (_machineCarousel, _background, _screenAnim, _skipButton,
                        _vendingMachineTemplate, _classVendingMachineTemplate,
                        _singleRandomMachineTemplate, _buyoutMachineTemplate,
                        _visibleRandomMachineTemplate))
};

/// The mark on the way into the Byte Zone while it has machines that the player hasn't seen.
class ByteZoneBreadcrumb : public Component {
 public:
  void Evaluate();

  void Enabled() override;
  void Started() override { Evaluate(); }

 private:
  Ref<Object> _alert;

  BOOST_DESCRIBE_CLASS(ByteZoneBreadcrumb, (Component), (), (), (_alert))
};
