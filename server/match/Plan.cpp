/*
 * Builds typed records from the game's JSON answers in the constructor and then serves lookups
 * from memory. A lookup for an unknown number yields a usable record, so callers have no empty
 * result to handle. References and spans handed out stay valid only as long as the catalogue does.
 * SetMap carries a map's chances over into a match's state.
 */
#include "server/match/Plan.h"

#include <boost/json/serialize.hpp>
#include <boost/json/value.hpp>

#include "engine/reflect/Json.h"
#include "server/GameData.h"

namespace server::match {
namespace {
constexpr size_t kCommonMaps = 8;

/// `path` leads into the answer: "/mapDb/maps".
template <class T>
T ReadData(const GameData& data, std::string_view answer, std::string_view path) {
  // An empty path selects the whole answer; a path that isn't there makes at_pointer throw.
  T value;
  FromJson(boost::json::serialize(data.Find(answer)->at_pointer(path)), value);
  return value;
}
}  // namespace

Catalogue::Catalogue(const GameData& data)
    : book(ReadData<std::vector<CardDbRecord>>(data, "GetClientCardsResponse", "/Cards"),
           ReadData<Abilities>(data, "Abilities", ""),
           ReadData<MatchSettings>(data, "MatchSettingsCommand", "/Settings")),
      pros(ReadData<decltype(pros)>(data, "GetProfessionalDatabaseResponse",
                                    "/ProfessionalDb/professionals")),
      maps(ReadData<decltype(maps)>(data, "MapOfferCommand", "/mapDb/maps")),
      modes(ReadData<decltype(modes)>(data, "MatchGameModesResponse", "/GameModeDb/game_modes")),
      groups(ReadData<decltype(groups)>(data, "OfferTeamBuilderDecksCommand", "/decks")),
      readyMadeDecks(ReadData<decltype(readyMadeDecks)>(data, "ReadyMadeDecks", "/Decks")),
      proProfiles(ReadData<decltype(proProfiles)>(data, "ProProfiles", "")) {
  // Later searches by pro or by deck number see only what is left here.
  std::erase_if(readyMadeDecks, [](const auto& deck) { return deck.DeckType != DeckType::Pro; });
}

const ProfessionalDbRecord& Catalogue::Pro(int id) const {
  const auto found = std::ranges::find(pros, id, &ProfessionalDbRecord::id);
  return found == pros.end() ? pros.at(0) : *found;
}

const MapDbRecord& Catalogue::Map(int id) const {
  // With 8 maps, 3 gives index 2, while 0, -1 and 9 give index 0. The test against 1 also keeps 0
  // from wrapping round when 1 is taken off.
  return maps.at(id >= 1 && size_t(id) <= maps.size() ? size_t(id) - 1 : 0);
}

std::span<const MapDbRecord> Catalogue::CommonMaps() const {
  return std::span(maps).first(std::min(kCommonMaps, maps.size()));
}

GameModeDbRecord Catalogue::Mode(GameMode id) const {
  const auto found = std::ranges::find(modes, id, &GameModeDbRecord::id);
  return found == modes.end() ? GameModeDbRecord{.id = id} : *found;
}

DeckModel Catalogue::DeckOf(int proId) const {
  // Pro may fall back to the first one, so everything below goes by pro.id and not by proId.
  const ProfessionalDbRecord& pro = Pro(proId);
  const auto readyMade = std::ranges::find(readyMadeDecks, pro.id, &DeckModel::ProfessionalId);
  if (readyMade != readyMadeDecks.end()) return *readyMade;
  DeckModel deck{.SuperpowerIds = pro.DefaultSuperpowers, .ProfessionalId = pro.id};
  for (const PrintedCard& card : book.Cards()) {
    if (card.record.active && !card.IsSuperpower() && card.record.card_class == pro.CardClass) {
      deck.CardIds.push_back(card.Id());
    }
  }
  return deck;
}

void SetMap(State& state, const MapDbRecord& map) {
  // Tracks are indexed by column, probabilities by level; at() throws if the map lacks one.
  for (Room room = 0; room < kRooms; ++room) {
    state.chances[room] = map.tracks.at(size_t(ColumnOf(room)))
                              .activation_probabilities.at(size_t(LevelOf(FloorOf(room))));
  }
}

}  // namespace server::match
