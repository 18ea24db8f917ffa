#pragma once

#include <functional>
#include <vector>

#include "core/scenes/CoversMenu.h"
#include "engine/scene/Component.h"
#include "engine/scene/Template.h"
#include "protocol/modes/CentralCircuit.h"

class Button;
class InProgressNodeInformation;
class LossTracker;
class OverlayScreen;
class ProgressMapNode;
class ProgressMapPath;
class SimplifiedMapWidget;
class Text;

// Each of the two takes one press, and closes when the player goes to mend his deck.

/// Invites the player to a run, tells its rules, and leads to its map. It asks the server nothing,
/// and closes when he has begun a run on another device.
class ScreenCentralCircuitSplash : public Component, public ICoversMenu {
 public:
  void Initialize() { GetObject().SetActive(true); }
  void OnClick();
  void Close() override;

  void Started() override;

 private:
  void ShowRules();

  // Set in the template.
  Ref<OverlayScreen> _screen;
  Ref<Button> _mainButton;
  Ref<Text> _splashText;

  bool _isProcessing = false;

  BOOST_DESCRIBE_CLASS(ScreenCentralCircuitSplash, (Component), (OnClick, Close), (),
                       (_screen, _mainButton, _splashText))
};

/// The map of a run: the stops that are passed and the next one with its house, the time, the
/// losses, and the button that starts the next match. It closes when he has ended that run, or
/// begun it, on another device.
class ScreenCentralCircuitProgress : public Component, public ICoversMenu {
 public:
  void Initialize() { GetObject().SetActive(true); }
  /// After a match: a second button, which does this.
  void ShowLeaveButton(std::function<void()> action);
  void SetOnClose(std::function<void()> action) { _actionClosed = std::move(action); }
  void OnClickContinue();
  void OnClickLeave();
  void Close() override;

  void Started() override;

 private:
  void OnStatus();
  void ShowRun(const CentralCircuitStatus& status);
  void ShowStop(const CentralCircuitStatus& status);

  // Set in the template.
  Ref<OverlayScreen> _screen;
  std::vector<Ref<ProgressMapNode>> _mapNodes;
  std::vector<Ref<ProgressMapPath>> _mapPaths;  // each from its node to the next
  Template<LossTracker> _lossTrackerTemplate;
  Ref<Object> _lossTrackers;
  Ref<Text> _duration;
  Ref<InProgressNodeInformation> _enRouteNodeInformation, _endLineNodeInformation;
  Ref<SimplifiedMapWidget> _boardPreview;
  Ref<Object> _leaveButton;
  Ref<Text> _mainButtonText;

  std::function<void()> _actionLeave, _actionClosed;
  CentralCircuitStatus::State _state = CentralCircuitStatus::State::NotStarted;  // as it opened
  bool _isProcessing = false;

  BOOST_DESCRIBE_CLASS(ScreenCentralCircuitProgress, (Component),
                       (OnClickContinue, OnClickLeave, Close), (),
                       (_screen, _mapNodes, _mapPaths, _lossTrackerTemplate, _lossTrackers,
                        _duration, _enRouteNodeInformation, _endLineNodeInformation, _boardPreview,
                        _leaveButton, _mainButtonText))
};
