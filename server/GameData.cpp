/*
 * Loads hand-written JSON files into one object of answers by name, fixing relative dates while
 * parsing, and lets single entries be changed at run time. Read merges in the order of its calls,
 * so a path can only set what was read before it. Edit changes the merged answers, and keeps
 * beside them the edits and a copy of each place from before its first edit, which DropEdits puts
 * back. Redo works on the merged answers too, so it has to come after the files.
 */
#include "server/GameData.h"

#include <boost/json/parse.hpp>
#include <charconv>

#include "engine/device/Files.h"
#include "server/Days.h"

namespace json = boost::json;

namespace server {
namespace {
/// "+26h", "-2d", "+30m", counted from the moment that the thing begins. Days ahead end at
/// midnight.
std::optional<DateTime> ReadDate(std::string_view text, DateTime began) {
  if (text.size() < 3 || (text[0] != '+' && text[0] != '-')) return {};
  int64_t number = 0;
  const char* last = text.data() + text.size() - 1;
  // The digits have to reach right up to the unit, so "+2 days" stays an ordinary text.
  if (std::from_chars(text.data() + 1, last, number).ptr != last) return {};
  if (text[0] == '-') number = -number;
  switch (*last) {
    case 'm':
      return began + TimeSpan::FromMinutes(number);
    case 'h':
      return began + TimeSpan::FromHours(number);
    case 'd':
      // "+2d" from 15:00 ends at the second midnight, 33 hours later. "+0d" and days back keep the
      // time of day.
      return number > 0 ? Midnight(began.ticks / kDay.ticks + number)
                        : began + TimeSpan::FromDays(number);
    default:
      return {};
  }
}

/// Sets what stands at "/Field/0/Other" below it. A step "*" leads to everything that is there.
void SetAll(json::value& in, std::string_view place, const json::value& to) {
  if (place.empty()) {
    in = to;
    return;
  }
  const size_t end = std::min(place.find('/', 1), place.size());
  const std::string_view rest = place.substr(end);
  if (place.substr(0, end) != "/*") return SetAll(in.at_pointer(place.substr(0, end)), rest, to);
  if (json::array* list = in.if_array()) {
    for (json::value& each : *list) SetAll(each, rest, to);
  } else {
    for (auto& each : in.as_object()) SetAll(each.value(), rest, to);
  }
}

/// "/Answer/Field" among the answers.
json::value& At(json::object& answers, std::string_view place) {
  const size_t end = std::min(place.find('/', 1), place.size());
  return answers.at(place.substr(1, end - 1)).at_pointer(place.substr(end));
}
}  // namespace

void SetDates(json::value& value, DateTime began, std::string_view name) {
  if (json::array* list = value.if_array()) {
    // Items get no name, so a date in a list becomes text even if the list's field begins with
    // "Unix".
    for (json::value& item : *list) SetDates(item, began);
  } else if (json::object* object = value.if_object()) {
    for (auto& member : *object) SetDates(member.value(), began, member.key());
  } else if (const json::string* text = value.if_string()) {
    const std::optional<DateTime> date = ReadDate(*text, began);
    if (!date) return;
    value =
        name.starts_with("Unix") ? json::value(date->ToUnixSeconds()) : json::value(date->ToText());
  }
}

GameData::GameData(std::filesystem::path folder, DateTime began)
    : _folder(std::move(folder)),
      _began(began),
      _answers(std::make_unique<json::object>()),
      _edits(std::make_unique<json::object>()),
      _unedited(std::make_unique<json::object>()) {}
GameData::~GameData() = default;

json::object GameData::Parse(const std::string& file) const {
  const std::string path = (_folder / file).string();
  const std::optional<std::string> text = ReadWholeFile(path);
  if (!text) throw std::runtime_error(path + " can't be read");
  json::parse_options handWritten;
  handWritten.allow_comments = handWritten.allow_trailing_commas = true;
  boost::system::error_code wrong;
  json::value parsed = json::parse(*text, wrong, {}, handWritten);
  if (wrong || !parsed.is_object())
    throw std::runtime_error(path + " is no JSON object: " + wrong.message());
  SetDates(parsed, _began);
  return std::move(parsed.get_object());
}

void GameData::Read(const std::string& file, const std::string& answer) {
  json::object content = Parse(file);
  if (!answer.empty()) {
    (*_answers)[answer] = std::move(content);
    return;
  }
  for (auto& each : content) {
    const std::string_view place = each.key();
    if (place.starts_with('/')) {
      const size_t end = std::min(place.find('/', 1), place.size());
      try {
        SetAll(_answers->at(place.substr(1, end - 1)), place.substr(end), each.value());
      } catch (const std::exception&) {
        throw std::runtime_error((_folder / file).string() + ": there is nothing at " +
                                 std::string(place));
      }
      continue;
    }
    json::value& known = (*_answers)[each.key()];
    // A name that is new is null here and takes the value whole. A list that was there is
    // replaced, not joined.
    if (!known.is_object()) {
      known = std::move(each.value());
      continue;
    }
    // Merged one level deep: an object within a member replaces the earlier one entirely.
    for (auto& member : each.value().as_object()) {
      known.get_object()[member.key()] = std::move(member.value());
    }
  }
}

const json::value* GameData::Find(std::string_view answer) const {
  return _answers->if_contains(answer);
}

void GameData::Edit(const std::string& place, int32_t id, const json::value& entry) {
  json::value& entries = At(*_answers, place);
  const std::string key = std::to_string(id);
  // emplace succeeds only at the first edit of a place, so the copy shows it before any edit. It
  // has to be made before `entries` changes. A null entry is recorded too, or Redo couldn't take
  // it away again.
  if (_unedited->emplace(place, entries).second) (*_edits)[place] = json::object();
  _edits->at(place).as_object()[key] = entry;
  _changed = true;

  if (json::object* map = entries.if_object()) {
    entry.is_null() ? void(map->erase(key)) : void((*map)[key] = entry);
    return;
  }
  json::array& list = entries.as_array();
  auto found = std::ranges::find_if(
      list, [&](const json::value& record) { return record.as_object().begin()->value() == id; });
  // erase gives the position after the old record, so its successor is inserted just where it
  // stood. An id that isn't there yet goes to the end.
  if (found != list.end()) found = list.erase(found);
  if (!entry.is_null()) list.insert(found, entry);
}

void GameData::DropEdits(const std::string& place) {
  if (!_edits->erase(place)) return;
  At(*_answers, place) = _unedited->at(place);
  _unedited->erase(place);
  _changed = true;
}

void GameData::Redo(const json::object& edits) {
  for (const auto& [place, entries] : edits) {
    // A place that the files no longer have makes Edit throw, and the edits after it aren't made.
    for (const auto& [id, entry] : entries.as_object()) Edit(place, std::stoi(id), entry);
  }
}

}  // namespace server
