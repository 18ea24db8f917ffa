#pragma once

#include <string>

#include "engine/scene/Component.h"
#include "protocol/lobby/GameModes.h"
#include "protocol/menu/Carousel.h"

class RewardWidget;
class Text;

/// What the buttons of all modes have in common: one look while the mode is open, and another that
/// says when it will be.
class ModeButton : public Component {
 public:
  void InjectData(bool isUnlocked, const std::string& lockedText);

 protected:
  /// Remembers how the player has seen the mode. True, and reported: it is open for the first time.
  bool RecordUnlock(GameType type, bool isUnlocked);
  /// The one of the `PvpChallengeDataSubject` beside it.
  uint32_t ChallengeId() const;
  void StartPvpChallenge();

 private:
  // Set in the template.
  Ref<Text> _lockedTextMesh = MayBeMissing;
  Ref<Object> _rootLocked = MayBeMissing;
  Ref<Object> _rootUnlocked = MayBeMissing;

  BOOST_DESCRIBE_CLASS(ModeButton, (Component), (), (),
                       (_lockedTextMesh, _rootLocked, _rootUnlocked))
};

/// Leads to the screen of a mode. It sparkles when the player first sees it open, and shows the
/// prize of today's challenge or of a finished run. A `DataSubject` beside it is told the "Header"
/// of what the mode offers today.
class UnlockableModeButton : public ModeButton {
 public:
  void Initialize();
  void OnClick();

  void Enabled() override { Run(InitializeWhenLoaded()); }

 private:
  Task InitializeWhenLoaded();
  /// The mode may open while the player is on another page, or on a screen that covers this one.
  Task PlayUnlockFXOnceSeen();
  bool IsSeen() const;
  void InitDailyChallengeRewardUI();
  void InitCentralCircuitRewardUI();
  void StartPractice();
  void StartDailyChallengeV2();

  // Set in the template.
  GameType _gameType = GameType::Unknown;
  Ref<Object> _unlockParticles = MayBeMissing;
  Ref<RewardWidget> _rewardWidget = MayBeMissing;

  CarouselMessage _gameData;
  bool _isListening = false;

  BOOST_DESCRIBE_CLASS(UnlockableModeButton, (ModeButton), (OnClick), (),
                       (_gameType, _unlockParticles, _rewardWidget))
};

/// Leads to one challenge against other players. Some are open whatever the player's level.
class UnlockableModeButtonPvpChallenge : public ModeButton {
 public:
  void OnClick() { StartPvpChallenge(); }

  void Started() override;

 private:
  void Refresh() { Run(InitializeWhenLoaded()); }
  Task InitializeWhenLoaded();

  BOOST_DESCRIBE_CLASS(UnlockableModeButtonPvpChallenge, (ModeButton), (OnClick), (), ())
};

/// Shows today's team, and plays from there.
void OpenTeamBuilder(const Component& context);
/// Opens the screen for how far the player's run is: its invitation, its map or its summary.
void OpenCentralCircuit(const Component& context);
