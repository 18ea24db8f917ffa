#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "engine/scene/Task.h"
#include "engine/scene/Template.h"
#include "protocol/match/GameOver.h"

class Animator;
class CardByteRevealWidget;
class DataSubject;
class LayoutElement;
class MissionWidget;
class PlayerProfileDataSubject;
class RewardWidget;
class WidgetRating;
struct SetRoundNumCommand;

/// The results have closed over the board, and over all that lay before it.
struct ResultsCoverMatch {};

/// The end of a match. The board stands for a moment, then a poster drops with the result and both
/// pros, the rewards pop up, the rating runs, and the buttons rise; a tap skips ahead. A mode with
/// a screen of its own takes over from there.
///
/// It sleeps in the match's scene until the server says that the game is over. A spectator sees the
/// result from the first player's side.
class WinScreenAnimator : public Component {
 public:
  void Created() override;

  /// A later result takes the place of the earlier one.
  void OnGameOverCommand(const GameOverCommandV2& command);
  /// All has been shown. It stays so.
  bool InEndState = false;

  static std::string GetTerminationMessage(const std::string& leaver, TerminationType reason);
  static bool DidLocalPlayersRatingChange(const PlayerGameResult& result) {
    return result.StatsCurr.Rating != result.StatsPrev.Rating;
  }

  // The moments of the animation. After a skip one may come again.
  void TellThatItCovers();
  void TriggerReveals() { Reach(Moment::Rewards); }
  void OnShowRatingProgress() { Reach(Moment::Rating); }
  void OnShowEndState() { Reach(Moment::End); }

  // The controls.
  void OnSkip();
  /// Folds the results away to show the board, and back.
  void ToggleResults();
  void ClickLeave();
  void ClickPlayAgain();
  void ClickMissions();
  void ClickByteZone();
  void InspectPlayer() { Inspect(LocalResult()); }
  void InspectOpponent() { Inspect(OpponentResult()); }

  void ShowButtons();

 private:
  enum class Moment { None, Rewards, Rating, End };

  const PlayerGameResult& LocalResult() const;
  const PlayerGameResult& OpponentResult() const;
  bool IsSpectator() const;

  void OnRound(const SetRoundNumCommand&) { _hasBegun = true; }
  void OnCentralCircuitShowButtonCommand(const CentralCircuitShowButtonCommand& command);
  /// Whatever lies over the match makes way for its end. What is opened from the results stays.
  void UncoverMatch();
  void PublishResult();
  void PublishMaxRank(int32_t rating);
  void SpawnReward(const Reward& reward);
  void ShowBytes();
  void InitializePlayerWidgets(PlayerProfileDataSubject& panel, const PlayerGameResult& result,
                               bool samePro, bool won);
  void InitializeMissionWidget();
  /// The missions and the Byte Zone. Their places are kept, so that nothing moves when they come.
  void ShowShortcuts(bool shown);
  void SetToggleButton(bool shown);
  void SetReplayButton(bool shown);
  void Inspect(const PlayerGameResult& result);

  void TellWhoLeft();
  void StartPresentation();
  /// One result from the board to the end state. A later one stops it.
  Task Present();
  void SetUpResults();
  Task WaitUnlessSkipped(Seconds length);
  void Reach(Moment moment) { _reached = std::max(_reached, moment); }
  Task UntilReached(Moment moment);
  Task RevealRewards();
  Task ShowRatings();
  /// Its flag has to be seen before the player can go on.
  bool BringsNewRank() const;
  Task ShowRatingChange();
  void ShowEndState();

  // In AfterTheMatch.cpp.
  void ReportResult() const;
  /// Whether the results end with the buttons that start another match.
  bool OffersAnotherMatch() const;
  /// Whether the buttons come next. Otherwise a tap still skips ahead, wherever it lands.
  bool EndsWithButtons() const;
  /// Whether the mode's own screen comes over them.
  bool LeadsToModeScreen() const;
  /// For a game type whose results lead elsewhere: how they do. None: the player gets the buttons
  /// that start another match.
  struct FollowUp {
    GameType type;
    void (WinScreenAnimator::*open)();  ///< null: a script goes on
  };
  static const FollowUp* FollowUpOf(GameType type);
  void OpenFollowUp();
  void ShowCentralCircuit();
  void LeaveRunsMap();
  void ShowDailyChallengeV2();
  void ShowPvpChallenge();
  void ShowJourneyNode();
  /// When it can't be had, the player gets the buttons.
  template <class Screen, class Fill>
  void OpenScreen(Fill fill);
  void PlayNext(const AnyCommand& request);
  /// From the pop-up that refuses another match.
  void LeaveToEditDeck();
  void LeaveFor(std::function<Task()> onceInMenu);
  /// For screens that may outlive this one.
  std::function<void()> Later(void (WinScreenAnimator::*operation)());

  // Set in the template.
  Ref<DataSubject> _resultsSubject;
  Ref<Animator> _animator;
  Ref<PlayerProfileDataSubject> _playerProfile;
  Ref<PlayerProfileDataSubject> _opponentProfile;
  Ref<WidgetRating> _ratingWidget;
  Ref<WidgetRating> _ratingMax;
  Ref<Object> _rewardsContainer;
  Template<RewardWidget> _rewardTemplate;
  Template<> _bytesTemplate;
  Ref<Object> _missionRow;
  Ref<MissionWidget> _missionWidget;
  Ref<Object> _noMissionText;
  Ref<Object> _byteZoneButton;
  Ref<Object> _byteZonePlace;
  Ref<LayoutElement> _toggleButtonRoot;
  Ref<Object> _replayButton;

  GameOverCommandV2 _gameOverCommand;
  TaskHandle _presentation;
  Moment _reached = Moment::None;  // by the animation
  std::vector<Ref<CardByteRevealWidget>> _reveals;
  /// Otherwise the board is bare, and nobody looks at it.
  bool _hasBegun = false;
  bool _wasVictory = false;
  bool _shouldShowCentralCircuitButton = false;
  bool _skipRequested = false;
  bool _isFolded = false;
  bool _awaitsNotice = false;

  BOOST_DESCRIBE_CLASS(WinScreenAnimator, (Component),
                       (TellThatItCovers, TriggerReveals, OnShowRatingProgress, OnShowEndState,
                        OnSkip, ToggleResults, ClickLeave, ClickPlayAgain, ClickMissions,
                        ClickByteZone, InspectPlayer, InspectOpponent, ShowButtons),
                       (),
                       (_resultsSubject, _animator, _playerProfile, _opponentProfile, _ratingWidget,
                        _ratingMax, _rewardsContainer, _rewardTemplate, _bytesTemplate, _missionRow,
                        _missionWidget, _noMissionText, _byteZoneButton, _byteZonePlace,
                        _toggleButtonRoot, _replayButton))
};
