#pragma once

#include <functional>

#include "data/filters/Filter.h"
#include "engine/scene/Component.h"
#include "engine/scene/Event.h"
#include "engine/scene/Template.h"

class Button;
class Text;

/// One thing that a list is narrowed down to, in words: "Energy", "Cost 2-5+".
class SelectedFilterChip : public Component {
 public:
  // The ends of the sliders, which stand for all that is higher too.
  static constexpr int kCostCap = 5;
  static constexpr int kHealthCap = 6;

  /// With an action it has a cross, and can be tapped away.
  void Init(FilterType type, const FilterStage& stage, const FilterValue& value,
            std::function<void()> onClick);
  static std::string parseChipToString(const Component& context, FilterType type,
                                       const FilterStage& stage, const FilterValue& value);

 private:
  // Set in the template.
  Ref<Text> _text;
  Ref<Button> _button;
  Ref<Object> _cross;

  BOOST_DESCRIBE_CLASS(SelectedFilterChip, (Component), (), (), (_text, _button, _cross))
};

/// A filter as a row of chips, which is only there while it has some.
class CurrentFiltersScrollView : public Component {
 public:
  /// The player has tapped a chip away: its owner takes the value out of the filter.
  Event<FilterType, const FilterValue&> ChipClickAction;

  void UpdateChips(const Filter& filter, bool interactable);
  bool HasChips() const { return !_chips.empty(); }

  void Created() override { UpdateVisibility(); }

 private:
  void UpdateVisibility();

  // Set in the template.
  Template<SelectedFilterChip> _chipTemplate;
  Ref<Rect> _contentRoot;
  Ref<Object> _wrapper;

  std::vector<Ref<SelectedFilterChip>> _chips;

  BOOST_DESCRIBE_CLASS(CurrentFiltersScrollView, (Component), (), (),
                       (_chipTemplate, _contentRoot, _wrapper))
};
