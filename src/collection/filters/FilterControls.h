#pragma once

#include <functional>

#include "data/filters/Filter.h"
#include "engine/scene/Component.h"
#include "engine/scene/Event.h"
#include "engine/ui/controls/Toggle.h"

class Text;

/// What a value is called in the player's language. Keywords are called as on his cards: some, such
/// as "Glitch", are the same in every language, and the others have a text.
std::string ReadFilterName(FilterType type, const std::string& name);
void ShowFilterName(Text& text, FilterType type, const std::string& name);

/// One value that the player can ask for, with the toggle beside it.
class FilterToggle : public Component {
 public:
  FilterType Type = FilterType::Class;
  FilterValue Value;

  void SetToggleFilter(FilterType type, FilterValue value);
  /// It passes a filter that asks for its value.
  FilterValue FilterStage(FilterType stageType) const;
  Toggle& GetToggle() const { return *Get<Toggle>(); }

 private:
  BOOST_DESCRIBE_CLASS(FilterToggle, (Component), (), (), ())
};

/// A switch that is on while a stage is in one mode.
class FilterModeToggle : public Component {
 public:
  void SetModeState(FilterMode mode, bool notify);
  Toggle& GetToggle() const { return *Get<Toggle>(); }

 private:
  FilterMode _onMode = FilterMode::Any;

  BOOST_DESCRIBE_CLASS(FilterModeToggle, (Component), (), (), (_onMode))
};

/// The title of a group of toggles, maybe with a switch for how they count together.
class FilterHeader : public Component {
 public:
  void SetText(std::string_view text);
  /// The filter is the screen's, and outlives the header.
  void LinkToFilter(Filter& filter, FilterType type);
  // One of the two switches, set as the linked stage is.
  void SetExactToggleState(std::function<void(bool)> onChanged);
  void SetAnyAllToggleState();
  /// As for a stage that is yet to be made.
  void ResetSwitches();

  void OnToggleExclusive(bool isExact) { SetMode(isExact ? FilterMode::Exact : FilterMode::Any); }
  void OnToggleAnyAll(bool isAny) { SetMode(isAny ? FilterMode::Any : FilterMode::All); }
  /// The stage has another mode.
  Event<> modeChanged;

 private:
  void ShowSwitch(FilterModeToggle& shown);
  void SetMode(FilterMode mode);

  // Set in the template.
  Ref<Text> _label;
  Ref<Object> _exactToggleParent, _anyAllToggleParent;
  Ref<FilterModeToggle> _exactToggle, _anyAllToggle;

  Filter* _linkedFilter = nullptr;
  FilterType _type = FilterType::Class;

  BOOST_DESCRIBE_CLASS(FilterHeader, (Component), (OnToggleExclusive, OnToggleAnyAll), (),
                       (_label, _exactToggleParent, _anyAllToggleParent, _exactToggle,
                        _anyAllToggle))
};

BOOST_DESCRIBE_ENUM(FilterMode, None, Any, All, Exact)
