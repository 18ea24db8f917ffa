// How clips, eases and curves stand in templates.

#include <charconv>

#include "engine/motion/Clip.h"
#include "engine/reflect/Register.h"

namespace {
// Takes a number from 0 up to that of Hold, or a name. The ease stays as it was if neither fits.
bool ReadEase(const JsonValue& json, Ease& ease) {
  int64_t number = 0;
  if (json.GetInteger(number) && number >= 0 && number <= int64_t(Ease::Hold)) {
    ease = Ease(number);
    return true;
  }
  const std::optional<Ease> named = EaseNamed(json.AsText());
  if (named) ease = *named;
  return named.has_value();
}
void WriteEase(const Ease& ease, JsonWriter& json) {
  json.Text(NameOf(ease));
}
REGISTER_CONVERSION(Ease, "an ease such as \"OutBack\"", ReadEase, WriteEase);

bool ReadCurve(const JsonValue& json, Curve& curve) {
  if (!json.IsList()) return false;
  // Read apart, so that a faulty list leaves the given curve untouched.
  Curve read;
  for (const JsonValue& item : json) {
    if (item.Count() < 2 || item.Count() > 3 || !item[0].IsNumber() || !item[1].IsNumber())
      return false;
    Curve::Key key{float(item[0].AsNumber()), float(item[1].AsNumber())};
    if (item.Count() == 3 && !ReadEase(item[2], key.ease)) return false;
    // Curve::At searches by halves and needs the keys in order. Equal times are allowed and make a
    // jump.
    if (!read.keys.empty() && key.time < read.keys.back().time) return false;
    read.keys.push_back(key);
  }
  curve = std::move(read);
  return true;
}
void WriteCurve(const Curve& curve, JsonWriter& json) {
  json.BeginList();
  for (const Curve::Key& key : curve.keys) {
    json.BeginList();
    json.Float(key.time);
    json.Float(key.value);
    json.Text(NameOf(key.ease));
    json.EndList();
  }
  json.EndList();
}
REGISTER_CONVERSION(Curve, "a curve, [[time, value, ease], ...] in order", ReadCurve, WriteCurve);

std::string_view Trimmed(std::string_view text) {
  const size_t begin = text.find_first_not_of(' ');
  if (begin == text.npos) return {};
  return text.substr(begin, text.find_last_not_of(' ') - begin + 1);
}

bool ReadTerm(std::string_view text, Condition::Term& term) {
  using Is = Condition::Is;
  // Comes before the signs: "!Ready" is a term of its own, while the "!" of "coins != 3" stands
  // further on.
  if (text.starts_with('!')) {
    term = {std::string(Trimmed(text.substr(1))), Is::Off};
    return !term.name.empty();
  }
  // The signs of two letters must come first. In "coins >= 3" a search for ">" would also succeed
  // and leave "= 3", which is no number.
  static constexpr std::pair<std::string_view, Is> signs[] = {
      {"==", Is::Equal}, {"!=", Is::Unequal}, {"<=", Is::AtMost}, {">=", Is::AtLeast},
      {"=", Is::Equal},  {"<", Is::Less},     {">", Is::Greater}};
  for (const auto& [sign, is] : signs) {
    const size_t place = text.find(sign);
    if (place == text.npos) continue;
    term = {std::string(Trimmed(text.substr(0, place))), is};
    const std::string_view number = Trimmed(text.substr(place + sign.size()));
    const auto end = std::from_chars(number.data(), number.data() + number.size(), term.value);
    // The number must fill the whole rest: "3x", nothing at all, or a value too large for an int
    // is refused.
    return !term.name.empty() && end.ec == std::errc() && end.ptr == number.data() + number.size();
  }
  term.name = text;
  return !term.name.empty();
}

// Each text becomes one list of terms. An empty list of texts leaves no terms at all, which
// Animator::Take treats as a free way and Animator::Holds as not fulfilled.
bool ReadCondition(const JsonValue& json, Condition& condition) {
  condition = {};
  const auto add = [&](const JsonValue& one) {
    if (!one.IsText()) return false;
    std::string_view text = one.AsText();
    auto& terms = condition.anyOf.emplace_back();
    while (true) {
      // "Ready & coins > 0" is cut at 6 into "Ready" and " coins > 0"; the blanks are trimmed for
      // each term. After a last "&" an empty term remains, which ReadTerm refuses.
      const size_t end = std::min(text.find('&'), text.size());
      if (!ReadTerm(Trimmed(text.substr(0, end)), terms.emplace_back())) return false;
      if (end == text.size()) return true;
      text.remove_prefix(end + 1);
    }
  };
  if (!json.IsList()) return add(json);
  for (const JsonValue& one : json) {
    if (!add(one)) return false;
  }
  return true;
}
REGISTER_CONVERSION(Condition, "a condition such as \"Ready & coins > 3\"", ReadCondition, nullptr);

bool ReadWays(const JsonValue& json, Ways& ways) {
  ways = {};
  if (json.IsText()) {
    // A lone name gets an empty condition, so it is taken whenever it is asked.
    ways.ways.emplace_back(json.AsText(), Condition());
    return true;
  }
  if (!json.IsObject()) return false;
  // The order of the members is kept, and the animator tries them in that order.
  for (const JsonValue& member : json) {
    Condition condition;
    if (!ReadCondition(member, condition)) return false;
    ways.ways.emplace_back(member.Name(), std::move(condition));
  }
  return true;
}
REGISTER_CONVERSION(Ways, "a state, or states with conditions", ReadWays, nullptr);
}  // namespace

BOOST_DESCRIBE_STRUCT(ClipKey, (), (time, value, ease))
BOOST_DESCRIBE_STRUCT(ClipCall, (), (time, call))
BOOST_DESCRIBE_STRUCT(AnimatorState, (), (on, to, then, loop, length, calls, tracks))
REGISTER_RECORD(ClipKey);
REGISTER_RECORD(ClipCall);
REGISTER_RECORD(AnimatorState);
