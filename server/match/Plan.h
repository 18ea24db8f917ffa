#pragma once

#include <functional>

#include "engine/device/DateTime.h"
#include "protocol/collection/DeckModel.h"
#include "protocol/collection/ProfessionalDbRecord.h"
#include "protocol/lobby/GameModeDbRecord.h"
#include "protocol/lobby/MapOffer.h"
#include "protocol/lobby/TeamBuilderDeckOffer.h"
#include "protocol/players/PlayerInfoAndStats.h"
#include "server/match/rules/Computer.h"
#include "server/match/rules/Position.h"

namespace server {
class GameData;
class Player;
}  // namespace server

namespace server::match {

/// Tells the time in UTC.
using Clock = std::function<DateTime()>;
constexpr TimeSpan Milliseconds(int64_t count) {
  return {count * (TimeSpan::kTicksPerSecond / 1000)};
}

/// All that matches are made of, read from the game's data.
struct Catalogue {
  explicit Catalogue(const GameData& data);

  /// The first one when there is no such pro.
  const ProfessionalDbRecord& Pro(int id) const;
  /// By its place in the list, from 1. The first one when there is no such map.
  const MapDbRecord& Map(int id) const;
  /// Those for normal matches.
  std::span<const MapDbRecord> CommonMaps() const;
  GameModeDbRecord Mode(GameMode id) const;
  /// What the computer plays with this pro: his ready-made deck, or else the cards of his class.
  DeckModel DeckOf(int proId) const;

  RuleBook book;
  std::vector<ProfessionalDbRecord> pros;
  std::vector<MapDbRecord> maps;
  std::vector<GameModeDbRecord> modes;
  std::vector<TeamBuilderDeckDbRecord> groups;
  std::vector<DeckModel> readyMadeDecks;
  /// What stands on a pro's card when he plays in person.
  std::map<int32_t, PlayerDetails> proProfiles;
};

void SetMap(State& state, const MapDbRecord& map);

/// Who sits on one side of a match.
struct Seat {
  Player* player = nullptr;  ///< none: the computer
  PlayerInfoAndStats info;
  /// With the pro and the skins. A drafted one gets its cards later.
  DeckModel deck;
  /// How far the player has levelled his cards' shine, by card.
  std::map<int32_t, int32_t> shine;
  Difficulty difficulty = Difficulty::Normal;
  /// How many moves in a hundred he makes as the easiest opponent does.
  int oversights = 0;
};

/// The wallpaper that everybody has.
constexpr const char* kFirstBackground = "DefaultCyberCity";

/// What a match is to be. Side 0 chooses what is still open when it begins.
struct Plan {
  GameType type = GameType::Practice;
  GameMode mode = GameMode::Constructed;  ///< `None`: open
  std::optional<MapDbRecord> map;
  std::string background = kFirstBackground;
  /// What a team builder's decks are drafted from.
  std::optional<TeamBuilderDeckDbRecord> group;
  /// Players pick their first hands from the top of their decks.
  bool draftsHands = false;
  bool timed = false;
  std::array<Seat, 2> seats;

  /// The card whose bytes a win brings. None: the Friend that has collected most.
  int32_t bytesOf = 0;
  uint32_t challengeId = 0;
  /// Who is said to watch, besides those who really do.
  std::vector<std::string> crowd;
  /// Of a scenario.
  std::optional<MatchMetaDataCommand> story;
  /// The match goes on from here, without offers, drafts or dealing.
  std::optional<Position> position;

  bool IsRanked() const { return type == GameType::Ranked; }
  bool IsBetweenPeople() const { return seats[0].player && seats[1].player; }
  /// Whether a draft has a clock. Without a timer, nobody who keeps only the computer waiting is
  /// hurried.
  bool HurriesDrafts() const { return timed || IsBetweenPeople(); }
  /// He hasn't played a ranked match yet.
  bool IsNewcomer(Side side) const {
    const PlayerStats& past = seats[side].info.Details.Stats;
    return timed && seats[side].player && past.Wins + past.Losses == 0;
  }
};

}  // namespace server::match
