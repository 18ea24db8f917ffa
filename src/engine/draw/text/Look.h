#pragma once

#include <string>
#include <string_view>

#include "engine/Math.h"

/// The game's style sheet, `content/Look.jsonc`: colours, text styles and icons by the names that
/// designers and templates use. It is read when first asked for, or earlier with `LoadLook`. A
/// wrong name gives one log line and a fallback that nobody overlooks.

/// How a text is drawn. Lengths marked "of the size" grow with the text.
struct TextStyle {
  std::string font = "Cabin";
  int weight = 600;
  float size = 40;
  Color color;
  /// How far the outline reaches beyond the letters, of the size. 0: none.
  float outline = 0;
  Color outlineColor{0, 0, 0, 1};
  /// Where the shadow falls, of the size. It has the outline's shape. Clear: none.
  Vec2 shadow;
  Color shadowColor{0, 0, 0, 0};
  /// From one baseline to the next, of the size.
  float lineHeight = 1.3f;
  /// Between letters, of the size.
  float spacing = 0;
  /// Shows the text in capitals, whatever it was written in.
  bool capitals = false;
  /// Whose capitals: the Turkish i keeps its dot. Empty: the player's language.
  std::string language;
  /// What `<b>` looks like, if not just bolder: another family and, unless clear, a colour.
  std::string strongFont;
  Color strongColor{0, 0, 0, 0};
  bool operator==(const TextStyle&) const = default;
};

/// A picture that stands in a line of text like a letter.
struct TextIcon {
  /// The key of the picture among the assets.
  std::string picture;
  /// Height, of the size of the text around it, and width as a share of the height.
  float size = 1.15f;
  float aspect = 1;
  /// Drawn in the colour of the text around it rather than in its own.
  bool tint = false;
  bool operator==(const TextIcon&) const = default;
};

/// What `<style=X>` does to the text inside. An empty pair draws the icon, and `name` if there is
/// one.
struct MarkupStyle {
  const TextIcon* icon = nullptr;
  /// What an empty pair writes after its icon: "Tavo Juice".
  std::string name;
  bool bold = false;
  bool hasColor = false;
  Color color;
  /// Multiplies the icon's own colours: switched-off prices.
  Color iconColor;
};

/// Reads the style sheet. False, with a log line, when the file can't be used; what was loaded
/// before then stays.
bool LoadLook(const std::string& path);

/// A named colour, with its alpha if that isn't full: "mint", "ink 28%"; or "#14213D", "#14213D80".
Color ParseColor(std::string_view text);
/// The same without a word in the log: false when it isn't a colour.
bool ParseColor(std::string_view text, Color& color);

/// "hero", "heading", "body", "button" and so on.
const TextStyle& FindTextStyle(std::string_view name);

/// Null when there is none of that name.
const MarkupStyle* FindMarkupStyle(std::string_view name);
const TextIcon* FindTextIcon(std::string_view name);
