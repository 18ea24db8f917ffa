#pragma once

#include <vector>

#include "engine/scene/Component.h"

class Graphic;
class PlayerProfileDataSubject;
struct SetMatchPhaseCommand;
struct SetPlayerHasPassedTheirTurnCommand;
struct SetPlayerInfoCommand;
struct SetPlayerProfessionalsAndColor;
struct ShowSelectedProfessionalsCommand;

// What makes a half of the match screen somebody's own. All stand below a `PlayerOwner`.

/// Dyes pictures in the first colour of the side's pro; each stays as clear as it is.
class PlayerBackgroundColor : public Component {
 public:
  void Enabled() override;

 private:
  void OnProsAndColors(const SetPlayerProfessionalsAndColor& pros);

  std::vector<Ref<Graphic>> _images;

  BOOST_DESCRIBE_CLASS(PlayerBackgroundColor, (Component), (), (), (_images))
};

/// Gives the graphic beside it one of the two colours of the side's pro.
class SetToProColor : public Component {
 public:
  void Enabled() override;

 private:
  void OnProsAndColors(const SetPlayerProfessionalsAndColor& pros);

  bool _useAltColor = false;

  BOOST_DESCRIBE_CLASS(SetToProColor, (Component), (), (), (_useAltColor))
};

/// The stamp on the portrait of whoever has passed. It changes only while turns are played: what is
/// heard between them waits for the next turn.
class PlayerHasPassedText : public Component {
 public:
  void Created() override;

 private:
  void OnSetPlayerHasPassedTheirTurn(const SetPlayerHasPassedTheirTurnCommand& command);
  void OnSetMatchPhaseCommand(const SetMatchPhaseCommand& command);
  void Evaluate();

  bool _canChangeState = false;
  bool _passedState = false;
  bool _desiredPassedState = false;

  BOOST_DESCRIBE_CLASS(PlayerHasPassedText, (Component), (), (), ())
};

/// Tells the side's profile subject who plays there.
class MatchPlayerInfo : public Component {
 public:
  void Enabled() override;

 private:
  void OnSetPlayerInfoCommand(const SetPlayerInfoCommand& command);
  void OnShowSelectedProfessionalsCommand(const ShowSelectedProfessionalsCommand& command);

  Ref<PlayerProfileDataSubject> _dataSubject;

  BOOST_DESCRIBE_CLASS(MatchPlayerInfo, (Component), (), (), (_dataSubject))
};
