/*
 * Gives the board's rows, the kinds of places and the slot itself to reflection, and prints a slot
 * for people to read.
 */
#include "protocol/board/CardPlaces.h"

#include "engine/reflect/EnumName.h"
#include "engine/reflect/Register.h"

REGISTER_ENUM(TrackLevelType, TrackLevelBasement, TrackLevelBusiness, TrackLevelLobby,
              TrackLevelMezzanine, TrackLevelPenthouse);
REGISTER_ENUM(CardLocationType, InDraftPlayer0, InDraftPlayer1, InInventoryPlayer0,
              InInventoryPlayer1, InTrack, InGraveyard_Unused, InDeckDisplayPlayer0,
              InDeckDisplayPlayer1, InPlayHistory);
BOOST_DESCRIBE_STRUCT(CardSlotData, (), (id, location_type, location_index, track_id, probability))
REGISTER_RECORD(CardSlotData);

// Row and kind of place appear by name, the column as a number: "cardSlotData (id: 7, loc:
// InTrack, row: TrackLevelLobby, col: 2)". The probability isn't printed.
std::string CardSlotData::ToString() const {
  return fmt::format("cardSlotData (id: {}, loc: {}, row: {}, col: {})", id,
                     EnumName(location_type), EnumName(location_index), track_id);
}
