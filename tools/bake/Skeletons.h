#pragma once

#include <boost/json.hpp>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "Art.h"
#include "Order.h"

/// One friend of the cards with all it can wear.
struct Character {
  std::string name;
  std::string cardClass;
  Friend plain;
  struct Skin {
    std::string name;
    /// The collection that the skin belongs to: its friends share colours and headgear.
    std::string set;
    Friend look;
  };
  std::vector<Skin> skins;
};

/// Makes the characters' skeletons, in the format of `SkeletonData`, and collects the parts that
/// they are put together from. A part that looks the same on several friends is one picture.
class Skeletons {
 public:
  struct File {
    std::string key, path, json;
  };

  explicit Skeletons(Art& art) : _art(art) {}

  void AddFriend(const Character& character);
  void AddPro(const std::string& name);
  /// A single picture that moves as a whole, as the icons of the menu do.
  void AddPicture(const std::string& name, const boost::json::object& recipe);

  const std::vector<File>& Files() const { return _files; }
  /// The pictures of all parts, each in the group of those who use it, or in "Common".
  std::vector<Order> Parts() const;

 private:
  struct Used {
    Drawing drawing;
    std::set<std::string> groups;
  };

  std::string PartKey(const std::string& file, Drawing drawing, const std::string& group);

  Art& _art;
  std::vector<File> _files;
  std::map<std::string, Used> _parts;
};
