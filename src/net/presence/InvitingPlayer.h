#pragma once

struct PlayerInfoAndStats;

// What invitations to friend matches have to know of the player. The data services, which are built
// on the connection, answer.

class ILocalPlayer {
 public:
  virtual ~ILocalPlayer() = default;
  virtual const PlayerInfoAndStats& LocalPlayerInfo() const = 0;
};

class IDeckValidation {
 public:
  virtual ~IDeckValidation() = default;
  /// Whether a match can be played with the selected deck; if not, a pop-up says why.
  virtual bool PreMatchDeckValidation() = 0;
};
