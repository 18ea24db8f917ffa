#pragma once

#include <boost/json/fwd.hpp>
#include <filesystem>
#include <memory>
#include <string>

#include "engine/device/DateTime.h"

namespace server {

/// Turns texts like "+26h" in the value, a field of this name, into dates counted from `began`.
void SetDates(boost::json::value& value, DateTime began, std::string_view name = {});

/// What the server answers on the first day: the files of `data`, which `data/README.md` explains.
class GameData {
 public:
  /// Dates like "+26h" count from `began`.
  GameData(std::filesystem::path folder, DateTime began);
  ~GameData();

  /// The file is the answer that is named here; or it has several, each under its own name. Those
  /// that are there already get its members in addition, or in place of theirs. A name like
  /// "/Answer/List/*/Field" sets that field alone; it has to be there.
  void Read(const std::string& file, const std::string& answer = {});

  /// The data that belong to an answer, or null.
  const boost::json::value* Find(std::string_view answer) const;

  /// What a developer has changed; the files stay as they are. `place` leads to a map, or to a list
  /// of records that begin with their id, as "/Abilities/Cards" does. Null takes the entry away.
  void Edit(const std::string& place, int32_t id, const boost::json::value& entry);
  /// The entries of this place are the files' again.
  void DropEdits(const std::string& place);
  /// To be kept, and done again after a restart.
  const boost::json::object& Edits() const { return *_edits; }
  void Redo(const boost::json::object& edits);
  /// Whether there was an edit since the last question.
  bool TakeChanged() { return std::exchange(_changed, false); }

 private:
  boost::json::object Parse(const std::string& file) const;

  std::filesystem::path _folder;
  DateTime _began;
  std::unique_ptr<boost::json::object> _answers;
  std::unique_ptr<boost::json::object> _edits;     // by place and id
  std::unique_ptr<boost::json::object> _unedited;  // by place
  bool _changed = false;
};

}  // namespace server
