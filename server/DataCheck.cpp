#include "server/DataCheck.h"

#include <algorithm>
#include <boost/json/value.hpp>
#include <set>

#include "engine/device/Files.h"
#include "engine/reflect/Json.h"
#include "server/GameData.h"
#include "server/Service.h"

namespace fs = std::filesystem;
namespace json = boost::json;

namespace server {
namespace {
constexpr const char* kNewcomers = "newcomer.json";
/// The name that a scenario's pro plays under; clients learn it when the match begins.
constexpr const char* kServersOwn = "Opponent";

/// Lists and maps that services read by themselves, and the record of their entries.
constexpr std::pair<std::string_view, std::string_view> kEntries[] = {
    {"CardMissions", "Mission"},
    {"CentralCircuitStations", "CentralCircuitStatus"},
    {"ProProfiles", "PlayerDetails"},
    {"PvpChallengeRules", "PvpChallengeRules"},
    {"SubmitCreatorCodeResponse", "SubmitCreatorCodeResponse"}};

class DataReader : public JsonReader {
 public:
  explicit DataReader(std::vector<std::string>& faults) : _faults(faults) {
    _refusesUnknown = true;
  }

  void ReadFile(const std::string& path, const std::string& answer) {
    _file = path;
    const std::string text = ReadWholeFile(path).value_or("");
    const JsonDocument document(text, handWrittenJson);
    if (!document) {
      _faults.push_back(fmt::format("{}:{}: {}", path, document.ErrorLine(), document.Error()));
      return;
    }
    Lines lines;
    CheckIds(document.Root(), lines);
    if (!answer.empty()) return ReadAnswer(answer, document.Root());
    for (const JsonValue& each : document.Root()) {
      // A path sets a single field; the server doesn't start when it leads nowhere.
      if (!each.Name().starts_with('/')) ReadAnswer(each.Name(), each);
    }
  }

  /// Once all files are read: what a card does stands in a different file from the card.
  void CheckAbilities() {
    for (const auto& [id, place] : _abilities) {
      if (!_cards.contains(id))
        _faults.push_back(fmt::format("{}: no card has the id {}", place, id));
    }
  }

 private:
  void ReadAnswer(std::string_view name, const JsonValue& value) {
    const auto own = std::ranges::find(kEntries, name, [](const auto& each) { return each.first; });
    const bool isOwn = own != std::end(kEntries);
    const TypeInfo* type = FindRecord(isOwn ? own->second : name);
    if (!type || name.ends_with("Request")) {
      std::vector<std::string_view> names;
      for (const TypeInfo* each : AllRecords()) {
        if (!each->name.ends_with("Request")) names.push_back(each->name);
      }
      for (const auto& each : kEntries) names.push_back(each.first);
      return Say(value, fmt::format("there is no answer {}{}, or its record lacks REGISTER_RECORD",
                                    name, Suggestion(name, names)));
    }
    if (name == "Abilities") {
      for (const JsonValue& cards : value) {
        for (const JsonValue& each : cards) _abilities.emplace_back(each.Name(), Place(each));
      }
    }
    _answer = name;
    // There may be several of one answer: by what is asked for, by the day, or taken in turn.
    const bool isChosen = isOwn || std::ranges::count(Service::Choices(), name, &ChosenBy::answer);
    if (!value.IsList() && !(isChosen && value.IsObject())) return ReadOne(value, *type);
    for (const JsonValue& each : value) ReadOne(each, *type);
  }
  void ReadOne(const JsonValue& value, const TypeInfo& type) {
    const std::shared_ptr<void> record(type.make(), type.free);
    Read(value, type, record.get());
  }

  /// The line in which something stands: a "name" and what it is, or an id's name and value.
  using Lines = std::map<std::pair<std::string_view, std::string>, int>;

  /// An object's names, and the ids with which a list's records begin, may stand there only once;
  /// those by which offers are bought and missions claimed, only once in the file.
  void CheckIds(const JsonValue& value, Lines& inFile) {
    Lines here;
    for (const JsonValue& each : value) {
      CheckIds(each, inFile);
      if (value.IsObject()) {
        Take(here, each, "name", std::string(each.Name()));
        if (each.Name() == "Uuid" || each.Name() == "PlayerDataId")
          Take(inFile, each, each.Name(), IdOf(each));
      } else if (each.IsObject() && each.Count() > 0) {
        const JsonValue& first = *each.begin();
        if (first.Name() != "id" && first.Name() != "Id" && first.Name() != kCardId) continue;
        Take(here, each, first.Name(), IdOf(first));
        if (first.Name() == kCardId) _cards.insert(IdOf(first));
      }
    }
  }
  void Take(Lines& lines, const JsonValue& value, std::string_view name, const std::string& id) {
    const auto [taken, isNew] = lines.emplace(std::pair(name, id), value.Line());
    if (isNew) return;
    Say(value, fmt::format("the {} {} is taken in line {}: choose one that is free", name, id,
                           taken->second));
  }
  static std::string IdOf(const JsonValue& value) {
    int64_t number = 0;
    return value.GetInteger(number) ? std::to_string(number) : std::string(value.AsText());
  }

  void Fault(const JsonValue& value, const std::string& where, const std::string& what) override {
    if (where == kServersOwn) return;
    // Dates are written as a distance, even where a number is sent.
    json::value date(value.AsText());
    SetDates(date, DateTime::UtcNow());
    if (value.IsText() && (!date.is_string() || date.get_string() != value.AsText())) return;
    // Without a path it is the answer itself, or one of several.
    const std::string_view entry = value.Name().empty() ? _answer : value.Name();
    Say(value, fmt::format("{}: {}", where.empty() ? entry : where, what));
  }
  void Say(const JsonValue& value, const std::string& what) {
    _faults.push_back(fmt::format("{}: {}", Place(value), what));
  }
  std::string Place(const JsonValue& value) const {
    return fmt::format("{}:{}", _file, value.Line());
  }

  static constexpr std::string_view kCardId = "card_template_id";

  std::string _file;
  std::string_view _answer;
  std::vector<std::string>& _faults;
  std::set<std::string, std::less<>> _cards;
  std::vector<std::pair<std::string, std::string>> _abilities;  // card and place
};
}  // namespace

std::vector<std::string> FaultsInData(const fs::path& folder) {
  std::vector<std::string> faults;
  DataReader reader(faults);
  std::vector<DataFile> files = Service::Files();
  files.push_back({kNewcomers});
  for (const auto& each : fs::directory_iterator(folder)) {
    const std::string path = each.path().string(), name = each.path().filename().string();
    if (!name.ends_with(".json")) continue;
    const auto used = std::ranges::find(files, name, &DataFile::file);
    if (used != files.end()) {
      reader.ReadFile(path, used->answer);
      continue;
    }
    faults.push_back(
        fmt::format("{}: no service reads it; one in server/services has to begin with "
                    "DataFile{{\"{}\"}}",
                    path, name));
  }
  reader.CheckAbilities();
  return faults;
}

}  // namespace server
