#pragma once

#include <span>
#include <vector>

#include "engine/scene/Component.h"
#include "engine/scene/Template.h"
#include "engine/ui/Image.h"

/// How many friends, powers and superpowers.
struct PipGraphColumnData {
  int Type1Pips = 0;
  int Type2Pips = 0;
  int Type3Pips = 0;

  bool operator==(const PipGraphColumnData&) const = default;
};

/// A stack of pips: the friends at the bottom, then the powers, then the superpowers.
class PipGraphWidgetColumn : public Component {
 public:
  void InjectData(const PipGraphColumnData& data);

 private:
  // Set in the template.
  Ref<Rect> _pips;
  Template<Image> _pipTemplate;
  Color _pipType1Color, _pipType2Color, _pipType3Color;
  Seconds _stackInterval = 0.03;

  std::vector<Ref<Image>> _pipImages;  // from the bottom

  BOOST_DESCRIBE_CLASS(PipGraphWidgetColumn, (Component), (), (),
                       (_pips, _pipTemplate, _pipType1Color, _pipType2Color, _pipType3Color,
                        _stackInterval))
};

/// The columns below it, from left to right.
class PipGraphWidget : public Component {
 public:
  /// Columns without an entry are empty.
  void DisplayCardData(std::span<const PipGraphColumnData> columns);
  int GetNumCategories() const;

 private:
  BOOST_DESCRIBE_CLASS(PipGraphWidget, (Component), (), (), ())
};

/// A rating as a row of pips, of which the first ones are lit: `Type1Pips` of them.
class PipRatingsGraphWidgetRow : public Component {
 public:
  void InjectData(const PipGraphColumnData& data);

 private:
  // Set in the template.
  Ref<Object> _pips;
  Color _color;

  BOOST_DESCRIBE_CLASS(PipRatingsGraphWidgetRow, (Component), (), (), (_pips, _color))
};
