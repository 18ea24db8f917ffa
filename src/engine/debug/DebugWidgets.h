#pragma once

#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "engine/device/Input.h"

/// What the debug panel is made of, in the game's colours and for a finger. All of it stands
/// between `DebugOverlay::Begin` and `End`. A width of 0 is what is left of the line. Titles,
/// large buttons and the names of facts and letters are said in the player's language.
class DebugWidgets {
 public:
  enum class Kind { Option, Plain, Primary, Off };
  enum class Tone { Normal, Quiet, Warning, Error };

  /// Fills the screen; what stands on it keeps clear of notches.
  void BeginSheet(const Box& safeArea);
  void EndSheet();
  /// What stands in it is scrolled by dragging, even over its buttons. It leaves room for one row
  /// of buttons below.
  void BeginList(const char* name);
  void EndList();

  /// True when it was tapped; a drag across it isn't a tap, and a button that is off takes none.
  bool Button(const std::string& label, Kind kind, float width = 0);
  /// The one that is chosen afterwards.
  size_t Tabs(std::span<const char* const> labels, size_t chosen);
  /// With its name at the left. True when it was changed and the editing has ended.
  bool Field(const std::string& label, std::span<char> text, bool isNumber);
  /// For several sentences, which are broken into lines as they are typed.
  void Letter(const std::string& label, std::span<char> text);

  void Title(const char* text);
  void Heading(std::string_view text);
  void Words(std::string_view text, Tone tone = Tone::Normal);
  void Fact(const char* name, const std::string& value);
  /// Bars from 0 to `most`, the first at the left.
  void Bars(std::span<const float> values, float most);

  /// Of a line that two widgets share.
  static float HalfWidth();
  /// The middle of a button, tab or field in the last sheet, from the upper left of the screen.
  /// It may be scrolled out of sight.
  std::optional<Vec2> PlaceOf(std::string_view label) const;

 private:
  /// Takes the room, and says whether it was tapped.
  bool Touchable(const std::string& label, Vec2 size);
  void NotePlace(const std::string& label);

  std::map<std::string, Vec2, std::less<>> _places;
};
