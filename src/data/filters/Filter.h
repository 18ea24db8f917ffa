#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

#include "core/ComparableList.h"

class CardCollection;
class CosmeticDatabaseService;
class DeckDatabaseService;
struct CardDbRecord;
struct CosmeticPlayerInfo;
struct DeckModel;

namespace re2 {
class RE2;
}

/// What cards, skins and decks can be narrowed down by.
enum class FilterType : int32_t {
  Class,
  Rarity,
  CardOwnership,
  CosmeticOwnership,
  Set,
  CosmeticEquipped,
  CardType,
  Cost,
  Health,
  PlayBoundary,
  Keyword,
  Trigger,
  Text,
  Pro,
  DeckType,
  Favorite,
};

/// How many of a stage's values must match, or of a filter's stages must pass. With `Exact` that is
/// all, and what the player takes back is ruled out.
enum class FilterMode : int32_t { None, Any, All, Exact };

/// What a record shows to a filter, and what players ask for: a number, yes or no, an enumeration's
/// value, a text, or a group of values. The default one is no answer.
class FilterValue {
 public:
  FilterValue() = default;
  template <class T>
  requires std::is_integral_v<T> || std::is_enum_v<T> FilterValue(T value)
      : _value(int64_t(value)), _type(&typeid(T)) {}                 // NOLINT: it is one
  FilterValue(std::string text) : _value(std::move(text)) {}         // NOLINT
  FilterValue(std::string_view text) : _value(std::string(text)) {}  // NOLINT
  FilterValue(const char* text) : _value(std::string(text)) {}       // NOLINT
  template <class T>
  FilterValue(const ComparableList<T>& group) : _type(&typeid(T)) {  // NOLINT
    Group& copy = _value.emplace<Group>(Group{{}, group.Name});
    copy.Contents.reserve(group.Contents.size());
    for (T each : group.Contents) copy.Contents.push_back(int64_t(each));
  }

  bool IsAnswer() const { return _value.index() != 0; }
  /// Of numbers, yes and no, and enumerations.
  template <class T>
  T As() const {
    const int64_t* number = std::get_if<int64_t>(&_value);
    return number ? T(*number) : T();
  }
  /// "Friend", "Bloom", "3"
  std::string ToString() const;

  /// Whether this answer is what was asked for. Groups match when they share a value; a text is
  /// searched for what the player typed, a regular expression if it is one.
  bool Matches(const FilterValue& wanted) const;
  bool operator==(const FilterValue& other) const { return _value == other._value; }

 private:
  using Group = ComparableList<int64_t>;

  bool Finds(const std::string& text) const;

  std::variant<std::monostate, int64_t, std::string, Group> _value;
  const std::type_info* _type = nullptr;  // of the number, or of a group's values
  // The text as a pattern, once it was searched for.
  mutable std::shared_ptr<const re2::RE2> _pattern;
};

/// What is asked for of one type. A value is wanted or excluded, never both, and the order is that
/// in which the player chose.
struct FilterStage {
  std::vector<FilterValue> Values;
  std::vector<FilterValue> NotValues;
  FilterMode Mode = FilterMode::Any;
  /// The values are one range, and go together.
  bool GroupStage = false;

  // By value: callers walk through these very lists.
  void AddValue(FilterValue value, bool negative);
  void RemoveValue(FilterValue value);
};

// What the protocol's records show to a filter. The last argument knows what the player has.
FilterValue FilterValueOf(const CardDbRecord& card, FilterType stageType,
                          const CardCollection& collection);
FilterValue FilterValueOf(const DeckModel& deck, FilterType stageType,
                          const DeckDatabaseService& decks);
FilterValue FilterValueOf(const CosmeticPlayerInfo& skin, FilterType stageType,
                          const CosmeticDatabaseService& cosmetics);

/// One of those records, or a class with `FilterValue FilterStage(FilterType stageType) const`.
template <class T>
concept IFilterable = std::is_same_v<T, CardDbRecord> || std::is_same_v<T, DeckModel> ||
    std::is_same_v<T, CosmeticPlayerInfo> || requires {
  &T::FilterStage;
};
struct NoContext {};

/// What a player has chosen to see of a long list, as stages by type.
///
///     filter.AddFilter(FilterType::Cost, 3).AddFilter(FilterType::Class, CardClassDuvo);
///     CardList shown = filter.PassThrough(allCards, FilterMode::All, true, cardDatabase);
///
/// With `All` a record must pass every stage, with `Any` one is enough. A filter without stages
/// answers `open`.
class Filter {
 public:
  /// Matches every answer.
  static const FilterValue WILDCARD;

  Filter& AddFilter(FilterType type, const FilterValue& value, bool negative = false);
  /// Makes an empty stage, which everything passes, when there is none.
  Filter& AffirmFilter(FilterType type);
  /// The stage goes with its last wanted value, and a range goes whole.
  Filter& RemoveFilter(FilterType type, const FilterValue& value);
  Filter& RemoveStage(FilterType type);
  void ClearFilters() { _stages.clear(); }
  void SetStageMode(FilterType type, FilterMode mode);

  /// Adds the other's stages to these. Those without values are left out.
  Filter& CopyFilters(const Filter& original);
  Filter Copy() const { return Filter().CopyFilters(*this); }

  // Null when there is none; good until a stage is added or removed.
  FilterStage* TryGetStage(FilterType type);
  const FilterStage* TryGetStage(FilterType type) const;
  const std::vector<FilterValue>* TryGetStageValues(FilterType type) const;
  const std::vector<std::pair<FilterType, FilterStage>>& TypeStageDic() const { return _stages; }
  /// Whether anything is wanted; what is only excluded doesn't count.
  bool HasFilters() const;
  bool HasFiltersForStage(FilterType type) const;

  template <IFilterable Item, class Context = NoContext>
  bool PassThrough(const Item& item, FilterMode filterMode, bool open, const Context& context = {},
                   FilterMode stageModeOverride = FilterMode::None) const;
  /// Those that pass, in their order: copies of records; of pointers to them, the pointers.
  template <class Items, class Context = NoContext>
  requires(!IFilterable<Items>) auto PassThrough(const Items& items, FilterMode filterMode,
                                                 bool open, const Context& context = {}) const;
  /// For answers that are already known; a missing one is no answer.
  bool PassThrough(const std::map<FilterType, FilterValue>& filterMaterial, FilterMode filterMode,
                   bool open, FilterMode stageModeOverride = FilterMode::None) const;

 private:
  using Answers = std::function<FilterValue(FilterType)>;

  FilterStage& StageOf(FilterType type);
  bool Passes(const Answers& answers, FilterMode filterMode, bool open,
              FilterMode stageModeOverride) const;

  std::vector<std::pair<FilterType, FilterStage>> _stages;  // in the order in which they were made
};

template <IFilterable Item, class Context>
bool Filter::PassThrough(const Item& item, FilterMode filterMode, bool open, const Context& context,
                         FilterMode stageModeOverride) const {
  const auto answers = [&](FilterType type) -> FilterValue {
    if constexpr (requires { item.FilterStage(type); }) {
      return item.FilterStage(type);
    } else if constexpr (requires { FilterValueOf(item, type); }) {
      return FilterValueOf(item, type);
    } else {
      return FilterValueOf(item, type, context);
    }
  };
  return Passes(answers, filterMode, open, stageModeOverride);
}

template <class Items, class Context>
requires(!IFilterable<Items>) auto Filter::PassThrough(const Items& items, FilterMode filterMode,
                                                       bool open, const Context& context) const {
  std::vector<std::decay_t<decltype(*std::begin(items))>> passed;
  for (const auto& each : items) {
    bool passes;
    if constexpr (std::is_pointer_v<std::decay_t<decltype(each)>>) {
      passes = PassThrough(*each, filterMode, open, context);
    } else {
      passes = PassThrough(each, filterMode, open, context);
    }
    if (passes) passed.push_back(each);
  }
  return passed;
}
