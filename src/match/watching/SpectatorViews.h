#pragma once

#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "protocol/match/PlayerId.h"

class Button;
class Text;
struct InGameSpectatorUpdateCommand;
struct SetCurrentPlayerIdCommand;

/// A part of the match screen that is only for those who play, or only for those who watch. For the
/// others it is destroyed.
class PlayerOrSpectatorView : public Component {
 public:
  void Created() override;

 private:
  void OnSetCurrentPlayerId(const SetCurrentPlayerIdCommand& command);

  PlayerId PlayerType = PlayerId::P0;  // any but `Spectator` stands for both players

  BOOST_DESCRIBE_CLASS(PlayerOrSpectatorView, (Component), (), (), (PlayerType))
};

/// Puts the house where it stands for players, or for spectators.
class PlayerOrSpectatorBoardRepositioner : public Component {
 public:
  void Created() override;
  void SetPosition(PlayerId viewer);

 private:
  void OnSetCurrentPlayerId(const SetCurrentPlayerIdCommand& command);

  Ref<Rect> board, playerBoardPosition, spectatorBoardPosition;
  bool checkOnStart = false;

  BOOST_DESCRIBE_CLASS(PlayerOrSpectatorBoardRepositioner, (Component), (), (),
                       (board, playerBoardPosition, spectatorBoardPosition, checkOnStart))
};

/// A badge with the number of some people. Unfolded, it shows their names one after the other.
class PlayerListWidget : public Component {
 public:
  void Started() override;

  void Refresh(std::vector<std::string> names);
  void ToggleSize(bool expanded);

  /// It begins folded, and a tap unfolds it.
  bool CanBeToggled = false;

 private:
  void StartNames();
  Task ShowNames();

  // Set in the template.
  Ref<Text> browsingCountText, browsingNameText;
  Ref<Object> namePanel;
  Ref<Button> background;

  std::vector<std::string> _browsingNames;
  TaskHandle _names;
  bool _expanded = true;

  BOOST_DESCRIBE_CLASS(PlayerListWidget, (Component), (CanBeToggled), (),
                       (browsingCountText, browsingNameText, namePanel, background))
};

/// Shows who watches the match, while somebody does.
class InGameSpectatorInfo : public Component {
 public:
  void Created() override;
  void Enabled() override;

 private:
  void OnSpectators(const InGameSpectatorUpdateCommand& command);

  Ref<PlayerListWidget> browsingPlayersWidget;

  BOOST_DESCRIBE_CLASS(InGameSpectatorInfo, (Component), (), (), (browsingPlayersWidget))
};
