#pragma once

#include <cstdint>
#include <string>

/// The rows of the board, from the ground up.
enum class TrackLevelType : int32_t {
  TrackLevelBasement,
  TrackLevelBusiness,
  TrackLevelLobby,
  TrackLevelMezzanine,
  TrackLevelPenthouse,
};
using enum TrackLevelType;

enum class CardLocationType : int32_t {
  InDraftPlayer0,
  InDraftPlayer1,
  InInventoryPlayer0,
  InInventoryPlayer1,
  InTrack,
  InGraveyard_Unused,
  InDeckDisplayPlayer0,
  InDeckDisplayPlayer1,
  InPlayHistory,
};

/// A place where a card can lie during a match.
struct CardSlotData {
  int32_t id = 0;
  CardLocationType location_type = CardLocationType::InDraftPlayer0;
  TrackLevelType location_index = TrackLevelBasement;  ///< the row
  int32_t track_id = 0;                                ///< the column
  int32_t probability = 0;

  std::string ToString() const;
};
