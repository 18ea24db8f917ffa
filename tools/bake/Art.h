#pragma once

#include <boost/json.hpp>
#include <filesystem>
#include <map>
#include <string>
#include <vector>

#include "Drawing.h"
#include "FriendArt.h"

/// Reads a JSON file that may have comments. Throws with the file's name when it is broken.
boost::json::value ReadJson(const std::filesystem::path& file);
std::string ReadText(const std::filesystem::path& file);

/// The game's vector art: what each picture key shows, put together from files, friends, pros and
/// layers as `pictures.json` says.
class Art {
 public:
  explicit Art(std::filesystem::path folder);

  /// A file below the art folder, read once. Throws when it is missing.
  const Drawing& File(const std::string& name);
  /// What `pictures.json` has for the key, or a file. Throws with the reason when it can't be made.
  Drawing Find(const std::string& key);
  /// All keys of `pictures.json`.
  const boost::json::object& Pictures() const { return _pictures; }

  /// One layer of a pro ("back", "arms", "body" or "face") in a mood and in the colours of home or
  /// away.
  Drawing ProLayer(const std::string& pro, const std::string& layer, const std::string& mood,
                   bool away);
  const boost::json::object& Pros() const { return _pros.at("pros").as_object(); }
  const boost::json::array& Moods() const { return _pros.at("moods").as_array(); }
  const FriendArt& Friends() const { return _friends; }
  const std::filesystem::path& Folder() const { return _folder; }

 private:
  Drawing Make(const boost::json::value& recipe);
  Drawing MakePro(const boost::json::object& recipe);
  Drawing MakeLayers(const boost::json::object& recipe);

  std::filesystem::path _folder;
  std::map<std::string, Drawing, std::less<>> _files;
  boost::json::object _pictures, _pros;
  FriendArt _friends;
  int _depth = 0;
};
