/*
 * Puts drawings together from a folder of SVG files and JSON recipes. Find looks a key up in the
 * pictures: a recipe goes to Make, which chooses between a file, a friend, a pro and a stack of
 * layers, and any other key is read as a file. Layers come back to Find, so recipes can nest.
 * Drawings gather the names of the files they were made from, and mistakes in files or recipes end
 * in exceptions.
 */
#include "Art.h"

#include <fmt/format.h>

#include <cctype>
#include <fstream>
#include <sstream>
#include <stdexcept>

#include "engine/JsonFault.h"
#include "engine/Letters.h"

// Reads in binary mode, so line ends stay as they are. An empty file gives an empty string.
std::string ReadText(const std::filesystem::path& file) {
  std::ifstream in(file, std::ios::binary);
  if (!in) throw std::runtime_error(fmt::format("there is no file {}", file.string()));
  std::ostringstream text;
  text << in.rdbuf();
  return std::move(text).str();
}

boost::json::value ReadJson(const std::filesystem::path& file) {
  boost::json::parse_options options;
  options.allow_comments = true;
  options.allow_trailing_commas = true;
  boost::json::error_code error;
  const std::string text = ReadText(file);
  boost::json::value value = boost::json::parse(text, error, {}, options);
  // The text is gone through again with the same options to describe the fault, so comments and
  // trailing commas aren't blamed.
  if (error) throw std::runtime_error(file.string() + ": " + JsonFault(text, options));
  return value;
}

// The initialisers read _folder, so it has to be declared before the others. The callback keeps
// this, which ties the friends to the address of this Art.
Art::Art(std::filesystem::path folder)
    : _folder(std::move(folder)),
      _pictures(ReadJson(_folder / "pictures.json").as_object()),
      _pros(ReadJson(_folder / "pros/pros.json").as_object()),
      _friends(ReadJson(_folder / "friends/friends.json").as_object(),
               [this](const std::string& name) -> const Drawing& { return File(name); }) {}

const Drawing& Art::File(const std::string& name) {
  auto found = _files.find(name);
  if (found != _files.end()) return found->second;
  Drawing drawing;
  try {
    drawing = ReadSvg(ReadText(_folder / name));
  } catch (const std::runtime_error& error) {
    std::string reason = error.what();
    // The name is put in front only where the message lacks it; that of a missing file already
    // holds the path.
    throw std::runtime_error(reason.find(name) == reason.npos ? name + " " + reason : reason);
  }
  drawing.files = {name};
  // Only a drawing that could be read is kept, so a failed file is tried again at the next call.
  return _files.emplace(name, std::move(drawing)).first->second;
}

Drawing Art::Find(const std::string& key) {
  const auto* recipe = _pictures.if_contains(key);
  if (!recipe) return File(key);
  // Layers may show other keys, and those again; one that shows itself would never end.
  struct Depth {
    int& depth;
    // Runs on an exception too, so a picture that failed doesn't use up depth for the next one.
    ~Depth() { --depth; }
  } depth{++_depth};
  // Twenty levels pass and the next one throws, whether or not it is a real circle.
  if (_depth > 20) throw std::runtime_error("it is a layer of itself");
  return Make(*recipe);
}

Drawing Art::Make(const boost::json::value& recipe) {
  if (recipe.is_string()) return File(std::string(recipe.as_string()));
  const auto& fields = recipe.as_object();
  Drawing drawing;
  if (fields.contains("friend")) {
    drawing = _friends.Whole(_friends.Described(fields.at("friend").as_object()));
  } else if (fields.contains("pro")) {
    drawing = MakePro(fields);
  } else if (fields.contains("layers")) {
    drawing = MakeLayers(fields);
  } else {
    throw std::runtime_error("it isn't a file and has no friend, pro or layers");
  }
  // A box given as a list replaces the frame. Given as a string it is the name of a box of the
  // pro, which MakePro has already looked up.
  if (const auto* box = fields.if_contains("box"); box && box->is_array()) {
    const auto& sides = box->as_array();
    drawing.frame = {sides.at(0).to_number<double>(), sides.at(1).to_number<double>(),
                     sides.at(2).to_number<double>(), sides.at(3).to_number<double>()};
  }
  return drawing;
}

Drawing Art::MakePro(const boost::json::object& recipe) {
  std::string name(recipe.at("pro").as_string());
  const auto* pro = Pros().if_contains(name);
  if (!pro) throw std::runtime_error("there is no pro " + name);
  bool away = recipe.contains("away") && recipe.at("away").as_bool();

  Drawing drawing{"", _friends.Canvas(), {}};
  for (const auto& layer : pro->at("layers").as_array()) {
    std::string part(layer.as_string());
    // A field named after the layer picks its mood: with "eyes": "shut" the layer eyes is read
    // from the file ending in -eyes-shut.svg, and without it from the one ending in -eyes.svg.
    const auto* mood = recipe.if_contains(part);
    Drawing one = ProLayer(name, part, mood ? std::string(mood->as_string()) : "", away);
    drawing.shapes += one.shapes;
    drawing.files.merge(one.files);
  }
  // Added last, so these things are drawn over the pro's layers.
  drawing.shapes += _friends.ThingShapes(FriendArt::ReadThings(recipe, "front"), drawing.files);
  if (const auto* box = recipe.if_contains("box"); box && box->is_string()) {
    const auto& sides = pro->at(box->as_string()).as_array();
    drawing.frame = {sides.at(0).to_number<double>(), sides.at(1).to_number<double>(),
                     sides.at(2).to_number<double>(), sides.at(3).to_number<double>()};
  }
  return drawing;
}

Drawing Art::ProLayer(const std::string& pro, const std::string& layer, const std::string& mood,
                      bool away) {
  // This is a copy, so the recoloring below leaves the drawing kept by File as it was, and home
  // and away can share it.
  Drawing drawing =
      File("pros/" + InLowerCase(pro) + "-" + layer + (mood.empty() ? "" : "-" + mood) + ".svg");
  const auto& colors = Pros().at(pro).at(away ? "away" : "home").as_array();
  drawing.shapes = Recolored(drawing.shapes, _friends.Colors(FriendArt::ReadPalette(colors)));
  return drawing;
}

Drawing Art::MakeLayers(const boost::json::object& recipe) {
  const auto& size = recipe.at("size").as_array();
  Drawing drawing{"", {0, 0, size.at(0).to_number<double>(), size.at(1).to_number<double>()}, {}};
  // An entry is a list: a key, three numbers, a fourth number that is 0 when left out, and colors
  // to exchange. Colors are found by position, so they need the fourth number before them.
  for (const auto& entry : recipe.at("layers").as_array()) {
    const auto& layer = entry.as_array();
    Drawing shown = Find(std::string(layer.at(0).as_string()));
    if (layer.size() > 5) {
      Recoloring colors;
      for (const auto& [from, to] : layer[5].as_object())
        colors[std::string(from)] = to.as_string();
      shown.shapes = Recolored(shown.shapes, colors);
    }
    drawing.shapes += Placed(shown, layer.at(1).to_number<double>(),
                             layer.at(2).to_number<double>(), layer.at(3).to_number<double>(),
                             layer.size() > 4 ? layer[4].to_number<double>() : 0);
    drawing.files.merge(shown.files);
  }
  return drawing;
}
