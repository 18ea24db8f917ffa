#pragma once

#include <cstdint>
#include <limits>
#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "engine/Math.h"
#include "engine/draw/text/Look.h"

enum class TextAlign : uint8_t {
  UpperLeft,
  Upper,
  UpperRight,
  Left,
  Center,
  Right,
  LowerLeft,
  Lower,
  LowerRight
};

/// What happens to text that is too long for its box.
enum class TextOverflow : uint8_t { Show, Ellipsis };

/// How a text fills its box.
struct TextOptions {
  TextAlign align = TextAlign::Center;
  TextOverflow overflow = TextOverflow::Show;
  bool wrap = true;
  /// Shows markup as it was typed. For names and whatever else players wrote.
  bool plain = false;
  /// When set, the text takes the largest size up to the style's that fits, but none below this. A
  /// single line that is still too long then ends with an ellipsis.
  float smallestSize = 0;
  bool strikethrough = false;
  bool operator==(const TextOptions&) const = default;
};

/// One rectangle to draw: a letter from the glyph atlas, or an icon.
struct TextQuad {
  /// In the text's box, from its lower left corner, y up.
  Box box;
  /// In the glyph atlas, y down. Icons are drawn whole.
  Box uv;
  /// How much further right the upper edge stands than the lower: leaning letters.
  float slant = 0;
  /// The size of this letter. Outline and shadow are shares of it.
  float size = 0;
  /// Its own colour from the markup; otherwise it takes the text's.
  bool hasColor = false;
  Color color;
  /// Null for letters.
  const TextIcon* icon = nullptr;
  /// Which character it belongs to, counted from 0.
  uint32_t character = 0;

  /// The colour to draw it in, when the text as a whole has this one. Alpha always counts.
  Color Tint(Color text) const {
    if (hasColor) return color.WithAlpha(color.a * text.a);
    return icon && !icon->tint ? Color{1, 1, 1, text.a} : text;
  }
};

/// A text laid out in its box: broken into lines, aligned, ready to draw. Setters are cheap when
/// nothing changes, and the work is done when the first question needs it. Colours, outline and
/// shadow don't concern it: changing them costs no layout.
class TextLayout {
 public:
  TextLayout();
  ~TextLayout();
  TextLayout(TextLayout&&) noexcept;
  TextLayout& operator=(TextLayout&&) noexcept;

  void SetText(std::string_view text);
  void SetStyle(const TextStyle& style);
  void SetOptions(const TextOptions& options);
  void SetBox(Vec2 size);

  /// The size that the text would like to have, or its size when it may be at most this wide.
  Vec2 PreferredSize(float width = std::numeric_limits<float>::infinity());

  /// What to draw, in reading order; at most the given number of characters.
  std::span<const TextQuad> Quads(int visibleCharacters = std::numeric_limits<int>::max());
  /// Changes whenever `Quads` would give other ones, letters that came late included.
  uint32_t Version();

  /// Characters as a reader counts them, spaces and icons included, line feeds not.
  int CharacterCount();
  int LineCount();
  /// The size after `smallestSize` had its say.
  float FontSize();

  /// The id of the link under a point of the box; empty when there is none.
  std::string_view LinkAt(Vec2 point);
  /// The character under a point, or -1.
  int CharacterAt(Vec2 point);

  /// Carets stand between characters, at byte positions of the text that was set.
  size_t CaretAt(Vec2 point);
  /// A caret's place: x, the foot and the height of its line; the width is 0.
  Box CaretBox(size_t position);

 private:
  struct State;
  std::unique_ptr<State> _state;
};

/// What players wrote, to be put into a text with markup: it shows there as it stands.
std::string EscapeMarkup(std::string_view text);

/// Steps through a text as readers see it: a flag or an accented letter is one character, however
/// many bytes it takes. For carets and for limits on what players type.
size_t NextCharacter(std::string_view text, size_t position);
size_t PreviousCharacter(std::string_view text, size_t position);
size_t NextWord(std::string_view text, size_t position);
size_t PreviousWord(std::string_view text, size_t position);
int CountCharacters(std::string_view text);
