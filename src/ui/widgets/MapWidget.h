#pragma once

#include <vector>

#include "engine/scene/Component.h"
#include "engine/scene/Template.h"
#include "protocol/lobby/MapOffer.h"

class Graphic;
class Image;
class LayoutElement;
class Text;

/// One room of a `MapWidget`.
class ProbabilitySquare : public Component {
 public:
  Ref<Graphic> square;
  Ref<Text> number;
  Ref<Image> pip = MayBeMissing;  ///< a bar, filled as far as the chance goes
  Ref<LayoutElement> layout;

  BOOST_DESCRIBE_CLASS(ProbabilitySquare, (Component), (square, number, pip, layout), (), ())
};

/// A map as a small house: a column for each track, and in each room its chance to be lit. The
/// Business line is a thin stripe.
class MapWidget : public Component {
 public:
  void SetMap(const MapDbRecord& map);
  void Build();

 private:
  /// Rows count from the top; the Business line has a chance below 0.
  void AddSquare(Object& column, int row, int32_t chance);
  Color ColorOf(int row, int32_t chance) const;

  // Set in the template.
  bool _colorText = true;  // else the square gets the row's colour
  Ref<Text> mapNameText = MayBeMissing;
  bool mapNameTextEnabled = false;
  bool _showPips = false;
  Color _basementColor{1, 0.5130438f, 0.495283f};
  Color _lobbyColor{0.122332f, 0.9245283f, 0};
  Color _mezzanineColor{0.7096226f, 0.95f, 0.613182f};
  Ref<Object> _columns;
  Template<> _columnTemplate;
  Template<ProbabilitySquare> _squareTemplate;

  MapDbRecord _mapRecord;

  BOOST_DESCRIBE_CLASS(MapWidget, (Component), (), (),
                       (_colorText, mapNameText, mapNameTextEnabled, _showPips, _basementColor,
                        _lobbyColor, _mezzanineColor, _columns, _columnTemplate, _squareTemplate))
};

/// A room of a `SimplifiedMapWidget`.
class MapWidgetTile : public Component {
 public:
  void SetProbability(int32_t percent);

 private:
  Ref<Image> fill = MayBeMissing;
  Ref<Text> probabilityText = MayBeMissing;

  BOOST_DESCRIBE_CLASS(MapWidgetTile, (Component), (), (), (fill, probabilityText))
};

class MapWidgetColumn : public Component {
 public:
  void SetTrackData(const TrackData& track);

 private:
  std::vector<Ref<MapWidgetTile>> tiles;  // from the ground up

  BOOST_DESCRIBE_CLASS(MapWidgetColumn, (Component), (), (), (tiles))
};

/// A map on the rooms that its template has, without the Business line.
class SimplifiedMapWidget : public Component {
 public:
  void SetMap(const MapDbRecord& map);

 private:
  std::vector<Ref<MapWidgetColumn>> tracks;

  BOOST_DESCRIBE_CLASS(SimplifiedMapWidget, (Component), (), (), (tracks))
};
