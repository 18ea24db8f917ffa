#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "protocol/Command.h"

enum class LevelType : int32_t { StandardPlayable, Business };

/// One column of a map, from the ground up.
struct TrackData {
  std::vector<int32_t> activation_probabilities;  ///< percent
  std::vector<LevelType> level_types;
};

struct MapDbRecord {
  std::string name;
  std::string description;
  std::vector<TrackData> tracks;
};

struct MapDatabase {
  std::vector<MapDbRecord> maps;
};

/// Empty for the player who doesn't choose.
struct MapOfferCommand : ICommand {
  MapDatabase mapDb;
};

/// The player's choice, and the server's word that it is the one.
struct MapSelectedCommand : ICommand {
  MapDbRecord map_selected;
};
