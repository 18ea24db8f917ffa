#include "server/DataCheck.h"

#include <algorithm>
#include <boost/json/value.hpp>

#include "engine/device/Files.h"
#include "engine/reflect/Json.h"
#include "server/GameData.h"
#include "server/Service.h"

namespace fs = std::filesystem;
namespace json = boost::json;

namespace server {
namespace {
constexpr const char* kNewcomers = "newcomer.json";
/// Under which name a scenario's pro plays; clients are told when the match begins.
constexpr const char* kServersOwn = "Opponent";

class DataReader : public JsonReader {
 public:
  DataReader(std::string file, std::vector<std::string>& faults)
      : _file(std::move(file)), _faults(faults) {
    _handWritten = true;
  }

  /// Of an answer there may be several: by what is asked for, by the day, or taken in turn.
  void ReadAnswer(std::string_view name, const JsonValue& value) {
    CheckIds(value);
    const TypeInfo* type = FindRecord(name);
    if (!type) return;
    bool isOne = false;
    for (const JsonValue& each : value) isOne |= type->Field(each.Name()) != nullptr;
    if (isOne) return ReadOne(value, *type);
    for (const JsonValue& each : value) ReadOne(each, *type);
  }

 private:
  void ReadOne(const JsonValue& value, const TypeInfo& type) {
    const std::shared_ptr<void> record(type.make(), type.free);
    Read(value, type, record.get());
  }

  /// In a list of records that begin with their id, each has its own.
  void CheckIds(const JsonValue& value) {
    std::map<int64_t, int> lines;
    for (const JsonValue& each : value) {
      CheckIds(each);
      if (!value.IsList() || !each.IsObject() || each.Count() == 0) continue;
      const JsonValue& first = *each.begin();
      int64_t id = 0;
      if (!IsId(first.Name()) || !first.GetInteger(id)) continue;
      const auto [taken, isNew] = lines.emplace(id, each.Line());
      if (isNew) continue;
      Say(each, fmt::format("the {} {} is taken in line {}: choose one that is free", first.Name(),
                            id, taken->second));
    }
  }
  static bool IsId(std::string_view name) {
    return name == "id" || name == "Id" || name == "card_template_id";
  }

  void Fault(const JsonValue& value, const std::string& where, const std::string& what) override {
    if (where == kServersOwn) return;
    // Dates are written as a distance, also where a number is sent.
    json::value date(value.AsText());
    SetDates(date, DateTime::UtcNow());
    if (value.IsText() && (!date.is_string() || date.get_string() != value.AsText())) return;
    Say(value, where + ": " + what);
  }
  void Say(const JsonValue& value, const std::string& what) {
    _faults.push_back(fmt::format("{}:{}: {}", _file, value.Line(), what));
  }

  std::string _file;
  std::vector<std::string>& _faults;
};
}  // namespace

std::vector<std::string> FaultsInData(const fs::path& folder) {
  std::vector<std::string> faults;
  for (const auto& each : fs::directory_iterator(folder)) {
    const std::string path = each.path().string(), name = each.path().filename().string();
    if (!name.ends_with(".json") || name == kNewcomers) continue;
    const auto used = std::ranges::find(Service::Files(), name, &DataFile::file);
    if (used == Service::Files().end()) {
      faults.push_back(fmt::format(
          "{}: no service reads it; one in server/services has to begin with DataFile{{\"{}\"}}",
          path, name));
      continue;
    }
    const std::string text = ReadWholeFile(path).value_or("");
    const JsonDocument document(text, handWrittenJson);
    if (!document) {
      faults.push_back(fmt::format("{}:{}: {}", path, document.ErrorLine(), document.Error()));
      continue;
    }
    DataReader reader(path, faults);
    if (!used->answer.empty()) {
      reader.ReadAnswer(used->answer, document.Root());
      continue;
    }
    for (const JsonValue& answer : document.Root()) reader.ReadAnswer(answer.Name(), answer);
  }
  return faults;
}

}  // namespace server
