/*
 * Shows a map's chances in two ways. `MapWidget` discards its columns and builds new ones from
 * templates, with a square for each level. `SimplifiedMapWidget` fills the columns and tiles that
 * its template has, and logs an error when the map needs more. Tracks list their levels from the
 * ground up, so `MapWidget`, whose rows count from the top, turns them round.
 */
#include "ui/widgets/MapWidget.h"

#include "engine/Log.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Text.h"

REGISTER_COMPONENT(ProbabilitySquare);
REGISTER_COMPONENT(MapWidget);
REGISTER_COMPONENT(MapWidgetTile);
REGISTER_COMPONENT(MapWidgetColumn);
REGISTER_COMPONENT(SimplifiedMapWidget);

namespace {
// These fit a track of five levels. Row 3 has no name, and its colour follows from the chance.
constexpr int kPenthouseRow = 0, kMezzanineRow = 1, kLobbyRow = 2, kBasementRow = 4;
constexpr float kBusinessLineHeight = 4;
constexpr Color kUnlitRoom{1, 0.72f, 1};
}  // namespace

void MapWidget::SetMap(const MapDbRecord& map) {
  _mapRecord = map;
  Build();
  if (!mapNameText) return;
  mapNameText->GetObject().SetActive(mapNameTextEnabled);
  mapNameText->SetText(map.name);
}

void MapWidget::Build() {
  for (Object* column : _columns->Children()) column->Discard();
  for (const TrackData& track : _mapRecord.tracks) {
    Object& column = Instantiate(_columnTemplate, _columns);
    const int levels = int(track.activation_probabilities.size());
    for (int row = 0; row < levels; ++row) {
      // Of five levels, row 0 shows level 4 and row 4 shows level 0.
      const auto level = size_t(levels - 1 - row);
      // There may be fewer types than chances: a level without a type is an ordinary room.
      const bool isBusiness =
          level < track.level_types.size() && track.level_types[level] == LevelType::Business;
      AddSquare(column, row, isBusiness ? -1 : track.activation_probabilities[level]);
    }
  }
}

void MapWidget::AddSquare(Object& column, int row, int32_t chance) {
  ProbabilitySquare& room = Instantiate(_squareTemplate, column);
  room.number->SetText(chance == 0 ? "-" : std::to_string(chance));
  room.number->GetObject().SetActive(chance >= 0);
  if (chance < 0) room.layout->SetPreferredHeight(kBusinessLineHeight);
  const Color color = ColorOf(row, chance);
  (_colorText ? *room.number : *room.square).SetColor(color);
  if (!room.pip) return;
  room.pip->GetObject().SetActive(_showPips && chance > 0);
  room.pip->SetColor(color);
  room.pip->SetFillAmount(float(chance) / 100);
  // The Basement is lit by the other end of the roll.
  if (row == kBasementRow) room.pip->GetRect().SetScale({-1, 1, 1});
}

// The row goes before the chance: a Lobby with the chance 0 still has the Lobby's colour.
Color MapWidget::ColorOf(int row, int32_t chance) const {
  if (row == kMezzanineRow) return _mezzanineColor;
  if (row == kLobbyRow) return _lobbyColor;
  if (row == kBasementRow) return _basementColor;
  if (row == kPenthouseRow || chance == 0) return kUnlitRoom;
  if (chance < 0) return {0.5f, 0.5f, 0.5f};
  // From pale red to pale green: 50 gives {0.75, 0.75, 0.5}, and 100 or more {0.5, 1, 0.5}.
  const float share = std::min(float(chance) / 100, 1.f);
  return {1 - share / 2, 0.5f + share / 2, 0.5f};
}

void MapWidgetTile::SetProbability(int32_t percent) {
  if (probabilityText) probabilityText->SetText(std::to_string(percent));
  if (fill) fill->SetFillAmount(float(percent) / 100);
}

void MapWidgetColumn::SetTrackData(const TrackData& track) {
  std::vector<int32_t> chances = track.activation_probabilities;
  const auto& types = track.level_types;
  const auto business = std::ranges::find(types, LevelType::Business) - types.begin();
  // Without a Business line `business` is the number of types, which the upper bound rules out.
  // With one at 1, the chances {45, 0, 40, 30, 20} become {45, 40, 30, 20} and need four tiles.
  if (business > 0 && business < std::min(std::ssize(types), std::ssize(chances))) {
    chances.erase(chances.begin() + business);
  }
  for (size_t i = 0; i < chances.size(); ++i) {
    if (i == tiles.size()) {
      return LogError(
          "Somehow TrackData contains more rows than are configured in editor. Rows {} and above "
          "will not initialize",
          i);
    }
    tiles[i]->SetProbability(chances[i]);
  }
}

void SimplifiedMapWidget::SetMap(const MapDbRecord& map) {
  for (size_t i = 0; i < map.tracks.size(); ++i) {
    if (i == tracks.size()) {
      return LogError(
          "Somehow MapDbRecord contains more columns than are configured in editor. Track {} and "
          "above will not initialize",
          i);
    }
    tracks[i]->SetTrackData(map.tracks[i]);
  }
}
