#pragma once

#include <boost/json.hpp>
#include <string>
#include <vector>

#include "Drawing.h"

/// The edges of a picture that keep their size when its middle is stretched.
struct Edges {
  double left = 0, bottom = 0, right = 0, top = 0;
  bool operator==(const Edges&) const = default;
};

/// One nine-slice picture of the kit: a button, a panel, a tray. `rect` is what designers measure;
/// the drawing is larger where a shadow sticks out.
struct Plate {
  std::string name;
  Drawing drawing;
  Frame rect;
  Edges border;
};

/// All plates of `plates.jsonc`, each in its colours and states. Throws with the plate's name when
/// a recipe is wrong.
std::vector<Plate> MakePlates(const boost::json::object& recipes);
