#pragma once

#include <string>
#include <vector>

namespace harness {
class Game;

/// Loads and instantiates the templates of these keys, and lists all that is wrong in them, one
/// line each: what the builder finds (fields, references, calls, pictures, nested templates), and
/// what would show only while the game runs (styles, markup, data tags, sounds, text keys, the
/// nodes that clips animate). The game must have begun.
std::vector<std::string> CheckTemplates(Game& game, const std::vector<std::string>& keys);

/// Of all files in `content/templates`.
std::vector<std::string> AllTemplateKeys();

}  // namespace harness
