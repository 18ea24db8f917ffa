#pragma once

#include "data/filters/Filter.h"
#include "engine/scene/Component.h"

enum class CardsSorts { Upgradeable, Card_Level, Class, Name, Cost, Health, Recently_Unlocked };

/// The collection's cards, sorted and filtered.
class CardsCollectionScreen : public Component {
 public:
  void Initialize();
  void SetSort(CardsSorts sort);
  void SetFilter(FilterType type, const FilterValue& value);

 private:
  BOOST_DESCRIBE_CLASS(CardsCollectionScreen, (Component), (), (), ())
};
