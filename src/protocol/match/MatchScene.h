#pragma once

#include <string>
#include <vector>

#include "protocol/Command.h"
#include "protocol/match/PlayerId.h"

/// How a match looks and sounds.

struct SetBackgroundCommandV2 : ICommand {
  std::string PrefabPath;  ///< the key of its template
};

/// The board appears.
struct RevealBoardCommand : ICommand {};

struct SetShowDeckDisplayAreaCommand : ICommand {
  bool show = false;
};

struct MusicTrackParameter {
  std::string name;
  float value = 0;
};

struct SetCurrentMusicTrackCommand : ICommand {
  PlayerId player_id = PlayerId::P0;
  std::string track_name;
  std::vector<MusicTrackParameter> parameters;
};

/// Sounds that only this match needs.
struct LoadAudioBankCommand : ICommand {
  std::string bank_name;
};
