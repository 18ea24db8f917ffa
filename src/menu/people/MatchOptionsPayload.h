#pragma once

#include "modes/practice/OptionsPayload.h"
#include "protocol/lobby/MatchInvitation.h"

class WidgetContactCard;

/// The player chooses how to play against a friend, and invites them.
class MatchOptionsPayload : public OptionsPayload {
 public:
  MatchOptionsPayload();

  void Initialize(const PlayerInfoAndStats& invited);
  void Open();

  GameMode GetMode() const;
  MatchPreferences GetMatchPreferences() const;
  void SendRequest();

 private:
  Ref<WidgetContactCard> _opponentCard;

  PlayerInfoAndStats opponent;

  BOOST_DESCRIBE_CLASS(MatchOptionsPayload, (OptionsPayload), (SendRequest), (), (_opponentCard))
};
