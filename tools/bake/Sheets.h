#pragma once

#include <boost/json.hpp>
#include <filesystem>
#include <string>
#include <vector>

#include "Order.h"

/// Which pictures share an atlas, and how large they are drawn: one entry of `sheets` in
/// `bake.jsonc`.
struct SheetRule {
  std::string name, label;
  /// Patterns of keys, `*` for anything; the first rule with a match takes the picture.
  std::vector<std::string> keys;
  /// The width of the picture where it is shown largest, in units of the canvas, so in pixels on a
  /// phone 1080 wide. Or else pixels for each unit of the drawing.
  double shown = 0, scale = 1;
  int padding = 2;
  /// An atlas for each group, or a file for each picture.
  bool grouped = false, single = false;
  /// They join each other or cover something: their edges are as hard as they are drawn.
  bool ground = false;
};

std::vector<SheetRule> ReadSheetRules(const boost::json::array& rules);
bool Matches(std::string_view pattern, std::string_view text);

/// Draws pictures into atlases. What is unchanged since the last time is not drawn again.
class Sheets {
 public:
  struct Result {
    /// As in the catalogue: the atlas files, and the entry of each key.
    boost::json::object files, keys;
    /// One line for each picture that couldn't be drawn and shows a placeholder.
    std::vector<std::string> problems;
    int drawn = 0;
  };

  /// `known` is what `Known` gave the last time; `version` changes when drawing itself does.
  Sheets(std::filesystem::path folder, boost::json::object known, std::string version)
      : _folder(std::move(folder)), _known(std::move(known)), _version(std::move(version)) {}

  Result Bake(const std::vector<Order>& orders, const std::vector<SheetRule>& rules);
  const boost::json::object& Known() const { return _known; }

 private:
  std::filesystem::path _folder;
  boost::json::object _known;
  std::string _version;
};
