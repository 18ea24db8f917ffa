#pragma once

#include <boost/json/value.hpp>
#include <filesystem>
#include <map>
#include <string>

#include "engine/device/DateTime.h"

namespace server {

/// What the server answers on the first day: the files of `data`, which `data/README.md` explains.
class GameData {
 public:
  /// Dates like "+26h" count from `began`.
  GameData(std::filesystem::path folder, DateTime began);

  /// The file is the answer that is named here; or it has several, each under its own name. Those
  /// that are there already get its members in addition, or in place of theirs.
  void Read(const std::string& file, const std::string& answer = {});

  /// The data that belong to an answer, or null.
  const boost::json::value* Find(std::string_view answer) const;

 private:
  boost::json::object Parse(const std::string& file) const;

  std::filesystem::path _folder;
  DateTime _began;
  std::map<std::string, boost::json::value, std::less<>> _answers;
};

}  // namespace server
