#pragma once

#include <boost/json.hpp>
#include <filesystem>
#include <string>
#include <vector>

/// Turns the project's content into what the game loads: pictures become atlases, everything else
/// is copied, and `catalogue.json` lists all of it. Only what changed is done again.
class Bake {
 public:
  /// `source` is the project, `target` the folder that all its builds share.
  Bake(const std::filesystem::path& source, const std::filesystem::path& target);

  /// Makes everything current. Gives one line for each thing that is wrong with the content.
  std::vector<std::string> Run();
  /// What was done, in a few words; empty when there was nothing to do.
  const std::string& Summary() const { return _summary; }

 private:
  void BakePictures();
  void CopyFiles();
  /// Of the fonts and libraries that players get along with the game.
  void CopyLicences();
  void WriteCatalogue();
  /// The names, sizes and times of all files that pictures are made from.
  std::string PictureSources() const;

  std::filesystem::path _source, _content, _target, _stateFile;
  boost::json::object _rules;
  boost::json::object _files, _keys;
  std::string _summary;
  std::vector<std::string> _problems;

  /// What is remembered from one run to the next: "sources", "pictures" (files, keys, problems),
  /// "sheets", and "copies" with each file's size, time and checksum.
  boost::json::object _state;
};
