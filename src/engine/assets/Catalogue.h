#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/Math.h"

/// What the content folder offers: which keys there are, in which files, and what must be
/// downloaded for a label. The build's bake step writes it as `catalogue.json` beside the files,
/// and its checksum as `catalogue.version`. The field names there are these, and what is 0 is left
/// out:
///
///     "Icons[Coin]": {"kind": "Sprite", "file": "pictures/kit.png",
///                     "part": {"x": 12, "y": 860, "width": 90, "height": 90},
///                     "size": {"x": 96, "y": 96}, "trimmed": {"x": 3, "y": 3, "z": 3, "w": 3}}
struct Catalogue {
  /// A file below the content's base address, by its relative path.
  struct File {
    int64_t size = 0;
    std::string sha256;
    std::vector<std::string> labels;
  };

  enum class Kind {
    Sprite,
    Template,
    Skeleton,
    Animations,
    Particles,
    Material,
    Text,
    Sounds,
    Other
  };

  /// A key, "Folder/Name" or "Sheet[Entry]", and where it is found.
  struct Entry {
    Kind kind = Kind::Other;
    std::string file;
    // For sprites: pixels in the file from its upper left, and the sizes of `Sprite` in units. An
    // atlas has 4 x 4 white pixels in its upper left corner, for shapes of one colour.
    Box part;
    Vec2 size;
    Vec4 trimmed;
    Vec4 border;
  };

  std::map<std::string, File, std::less<>> files;
  std::map<std::string, Entry, std::less<>> keys;
};
