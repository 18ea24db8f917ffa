#pragma once

#include <optional>

#include "engine/scene/Component.h"
#include "engine/scene/Task.h"
#include "protocol/match/GameOver.h"
#include "ui/ways/TogglePauseButton.h"

class Button;
class JourneyNodeDetails;
class OverlayScreen;
struct ConnectionStateChanged;
struct MatchMetaDataCommand;
struct SetCurrentPlayerIdCommand;
struct ShowSelectedProfessionalsCommand;

/// The cog at the top of a match, and the menu that it opens: resume, missions, report a bug, sign
/// in for a guest, and the way out. A player resigns, after a question; a spectator, or a player
/// whose match is over, just leaves. The match runs on behind the menu.
class PauseButtonAndScreen : public Component {
 public:
  void Created() override;
  void Enabled() override;

  void SetPause(bool paused);
  static void OpenBugReporter(const Component& context);

  // The buttons.
  void TogglePause() { SetPause(!_isPaused); }
  void Resume() { SetPause(false); }
  void ClickQuit();
  void ClickSignIn();
  void ClickReportBug();
  void ClickMissions();

 private:
  /// `Exit` until the server has said who sits at this device.
  enum class Quit { Exit, Resign, Leave };

  void OnPlayerId(const SetCurrentPlayerIdCommand& command);
  void OnGameOver(const GameOverCommandV2& command);
  void OnPros(const ShowSelectedProfessionalsCommand& command);
  void OnMetaData(const MatchMetaDataCommand& command);
  void OnTogglePauseButton(const TogglePauseButton& event);
  void OnConnection(const ConnectionStateChanged& event);

  void SetQuit(Quit quit);
  void ShowButtons();
  bool IsUserAnonymous() const;
  bool AllowTutorialSkip() const;
  void AskToResign();
  Task Resign(bool exitToMainMenu);
  Task AwaitResults();
  Task SignIn();

  // Set in the template.
  Ref<Object> _pauseToggleButton;
  Ref<OverlayScreen> _screen;
  Ref<Button> _quitButton;
  Ref<Object> _signInButton;
  Ref<Object> _fieldResearchButton;
  Ref<Object> _resignParent;
  Ref<JourneyNodeDetails> _journeyNodeDetails;

  bool _isPaused = false;
  bool _hasResigned = false;  ///< until the match is over: the server may not have heard it yet
  Quit _quit = Quit::Exit;
  /// What was played, once it is over: the presence manager forgets it then.
  std::optional<GameType> _endedGameType;
  TaskHandle _signIn;

  BOOST_DESCRIBE_CLASS(PauseButtonAndScreen, (Component),
                       (SetPause, TogglePause, Resume, ClickQuit, ClickSignIn, ClickReportBug,
                        ClickMissions),
                       (),
                       (_pauseToggleButton, _screen, _quitButton, _signInButton,
                        _fieldResearchButton, _resignParent, _journeyNodeDetails))
};

/// A second cog, for a player who waits on a page that covers the first.
class PauseMenuButton : public Component {
 public:
  void Open();

 private:
  BOOST_DESCRIBE_CLASS(PauseMenuButton, (Component), (Open), (), ())
};

/// Opens the missions right above a screen of the match, if the server can be reached.
void OpenMissionsAbove(const Component& screen);
