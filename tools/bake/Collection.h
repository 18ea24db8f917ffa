#pragma once

#include <boost/json.hpp>
#include <filesystem>
#include <string>
#include <vector>

#include "Order.h"
#include "Skeletons.h"

/// Every picture that the game can ask for, and every character that moves.
struct Collection {
  std::vector<Order> orders;
  std::vector<Skeletons::File> skeletons;
  /// One line for each picture that can't be made.
  std::vector<std::string> problems;
};

/// `art` holds the drawings, `data` the game's cards, skins and pros. `folders` says which folders
/// have a key for each of their files, as {"icons": "Icons[*]"}.
Collection CollectPictures(const std::filesystem::path& art, const std::filesystem::path& data,
                           const boost::json::object& folders);
