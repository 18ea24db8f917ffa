/*
 * Narrows down records by stages, each holding the wanted and the excluded values of one
 * `FilterType`. Setters reach a stage through `StageOf`, which makes it on demand, while lookups
 * use `TryGetStage` and make nothing. Both kinds of `PassThrough` end in `Passes`, which asks a
 * callback for the record's answer, has `Satisfies` compare it with both lists and combines the
 * stages by the filter mode. `Matches` is called on the answer, but for texts the wanted value
 * does the searching, because it keeps the compiled pattern.
 */
#include "data/filters/Filter.h"

#include <re2/re2.h>

#include "engine/reflect/EnumName.h"
#include "engine/reflect/Register.h"

REGISTER_ENUM(FilterType, Class, Rarity, CardOwnership, CosmeticOwnership, Set, CosmeticEquipped,
              CardType, Cost, Health, PlayBoundary, Keyword, Trigger, Text, Pro, DeckType,
              Favorite);
REGISTER_ENUM(FilterMode, None, Any, All, Exact);

const FilterValue Filter::WILDCARD = -1;

namespace {
/// What a player types must not cost more than this, whatever it would repeat.
constexpr int64_t kMostPatternMemory = 1 << 20;

std::shared_ptr<const re2::RE2> PatternFrom(const std::string& text) {
  re2::RE2::Options options;
  options.set_log_errors(false);
  options.set_max_mem(kMostPatternMemory);
  auto pattern = std::make_shared<const re2::RE2>(text, options);
  if (pattern->ok()) return pattern;
  // A text that is no valid pattern, such as "Really?!(", is searched for as it stands.
  options.set_literal(true);
  return std::make_shared<const re2::RE2>(text, options);
}

bool Holds(const std::vector<FilterValue>& values, const FilterValue& value) {
  return std::find(values.begin(), values.end(), value) != values.end();
}

void Put(std::vector<FilterValue>& values, const FilterValue& value) {
  if (!Holds(values, value)) values.push_back(value);
}

/// Whether an answer satisfies a stage's wanted values or, `excluded`, steers clear of the others.
bool Satisfies(const FilterValue& answer, const std::vector<FilterValue>& values, FilterMode mode,
               bool excluded) {
  // Stays true for an empty list, so a stage that only wants or only excludes is decided by the
  // list that has values.
  bool satisfied = true;
  for (const FilterValue& value : values) {
    if (value == Filter::WILDCARD) return true;
    satisfied = answer.Matches(value) != excluded;
    // `Any` stops at the first success, `All` and `Exact` at the first failure. With 2 and 3
    // wanted and the answer 3, `Any` goes on after 2 and ends true at 3, while `All` ends false at
    // 2.
    if (satisfied ? mode == FilterMode::Any : mode == FilterMode::All || mode == FilterMode::Exact)
      break;
  }
  return satisfied;
}
}  // namespace

std::string FilterValue::ToString() const {
  if (const Group* group = std::get_if<Group>(&_value)) return group->Name;
  if (const std::string* text = std::get_if<std::string>(&_value)) return *text;
  if (!IsAnswer()) return {};
  const int64_t number = As<int64_t>();
  if (*_type == typeid(bool)) return number ? "True" : "False";
  return EnumName(*_type, number);
}

bool FilterValue::Matches(const FilterValue& wanted) const {
  if (const std::string* text = std::get_if<std::string>(&_value)) return wanted.Finds(*text);
  const Group* group = std::get_if<Group>(&_value);
  // Compares the stored values alone: `_type` doesn't count, so an enumerator with the value 3
  // equals the number 3.
  if (!group) return *this == wanted;
  if (const Group* other = std::get_if<Group>(&wanted._value)) return group->CompareTo(*other) == 0;
  const int64_t* number = std::get_if<int64_t>(&wanted._value);
  return number && group->CompareTo(*number) == 0;
}

// Case counts in both searches. Cards and decks answer with `Alphabet::ToLower` texts, so what the
// player typed has to arrive in lower case, too.
bool FilterValue::Finds(const std::string& text) const {
  const std::string* typed = std::get_if<std::string>(&_value);
  if (!typed) return false;
  // "Cats (new)" is a pattern, too, and one that doesn't find itself.
  if (text.find(*typed) != std::string::npos) return true;
  // Compiled on first need and kept, since the same wanted value meets many records of a long
  // list.
  if (!_pattern) _pattern = PatternFrom(*typed);
  return re2::RE2::PartialMatch(text, *_pattern);
}

void FilterStage::AddValue(FilterValue value, bool negative) {
  Put(negative ? NotValues : Values, value);
  // Keeps a value from standing in both lists: excluding 3 where 3 and 4 are wanted leaves 4
  // wanted and 3 excluded.
  std::erase(negative ? Values : NotValues, value);
}

void FilterStage::RemoveValue(FilterValue value) {
  // The erasure happens in any mode, but just `Exact` turns it into an exclusion. There, removing
  // a wanted 3 excludes it, and removing it once more finds it no longer wanted and lifts the
  // exclusion.
  if (std::erase(Values, value) > 0 && Mode == FilterMode::Exact) {
    Put(NotValues, value);
  } else {
    std::erase(NotValues, value);
  }
}

FilterStage* Filter::TryGetStage(FilterType type) {
  for (auto& [each, stage] : _stages) {
    if (each == type) return &stage;
  }
  return nullptr;
}

const FilterStage* Filter::TryGetStage(FilterType type) const {
  return const_cast<Filter*>(this)->TryGetStage(type);
}

const std::vector<FilterValue>* Filter::TryGetStageValues(FilterType type) const {
  const FilterStage* stage = TryGetStage(type);
  return stage ? &stage->Values : nullptr;
}

FilterStage& Filter::StageOf(FilterType type) {
  if (FilterStage* stage = TryGetStage(type)) return *stage;
  return _stages.emplace_back(type, ::FilterStage()).second;
}

Filter& Filter::AddFilter(FilterType type, const FilterValue& value, bool negative) {
  StageOf(type).AddValue(value, negative);
  return *this;
}

Filter& Filter::AffirmFilter(FilterType type) {
  // Once there is a stage, `open` no longer decides, and under `Any` a still empty one lets every
  // record through.
  StageOf(type);
  return *this;
}

Filter& Filter::RemoveFilter(FilterType type, const FilterValue& value) {
  FilterStage* stage = TryGetStage(type);
  if (!stage) return *this;
  if (!stage->GroupStage) stage->RemoveValue(value);
  return stage->GroupStage || stage->Values.empty() ? RemoveStage(type) : *this;
}

Filter& Filter::RemoveStage(FilterType type) {
  std::erase_if(_stages, [&](const auto& each) { return each.first == type; });
  return *this;
}

void Filter::SetStageMode(FilterType type, FilterMode mode) {
  StageOf(type).Mode = mode;
}

Filter& Filter::CopyFilters(const Filter& original) {
  for (const auto& [type, source] : original._stages) {
    for (const FilterValue& value : source.Values) AddFilter(type, value);
    for (const FilterValue& value : source.NotValues) AddFilter(type, value, true);
    // `AddFilter` has made the stage if the source had values. An empty source stage makes none,
    // yet its mode and `GroupStage` still replace those of a stage that was here before.
    if (FilterStage* stage = TryGetStage(type)) {
      stage->Mode = source.Mode;
      stage->GroupStage = source.GroupStage;
    }
  }
  return *this;
}

bool Filter::HasFilters() const {
  return std::any_of(_stages.begin(), _stages.end(),
                     [](const auto& each) { return !each.second.Values.empty(); });
}

bool Filter::HasFiltersForStage(FilterType type) const {
  const FilterStage* stage = TryGetStage(type);
  return stage && !stage->Values.empty();
}

bool Filter::PassThrough(const std::map<FilterType, FilterValue>& filterMaterial,
                         FilterMode filterMode, bool open, FilterMode stageModeOverride) const {
  const auto answers = [&](FilterType type) {
    const auto found = filterMaterial.find(type);
    return found != filterMaterial.end() ? found->second : FilterValue();
  };
  return Passes(answers, filterMode, open, stageModeOverride);
}

bool Filter::Passes(const Answers& answers, FilterMode filterMode, bool open,
                    FilterMode stageModeOverride) const {
  if (_stages.empty()) return open;
  for (const auto& [type, stage] : _stages) {
    bool passes = stage.Values.empty() && stage.NotValues.empty();
    if (!passes) {
      const FilterValue answer = answers(type);
      const FilterMode mode =
          stageModeOverride == FilterMode::None ? stage.Mode : stageModeOverride;
      // No answer fails here even if the stage only excludes. So does -1, which equals `WILDCARD`:
      // a wanted `WILDCARD` lets in any answer but that one.
      passes = answer.IsAnswer() && answer != WILDCARD &&
               Satisfies(answer, stage.Values, mode, false) &&
               Satisfies(answer, stage.NotValues, mode, true);
    }
    if (passes && filterMode == FilterMode::Any) return true;
    if (!passes && filterMode == FilterMode::All) return false;
  }
  return filterMode == FilterMode::All;
}
