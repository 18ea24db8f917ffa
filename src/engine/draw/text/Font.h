#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

/// One face of a font file. Shaping and drawing know what is inside; others only hand it on.
class Font {
 public:
  struct Face;

  explicit Font(std::unique_ptr<Face> face);
  ~Font();

  const std::string& Name() const;
  bool Has(char32_t sign) const;
  /// The middle of the capitals above the baseline, of the size. Texts are centred by it.
  float CapitalsMiddle() const;
  /// Which font this is in the fonts list and in the glyph atlas.
  int Index() const;

  const Face& Inside() const { return *_face; }

 private:
  std::unique_ptr<Face> _face;
};

/// Opens the fonts that the build put into `folder`. Otherwise it is done when a font is first
/// asked for, from `build/content/fonts`. A font that is missing gives one log line; the next best
/// takes its place.
bool LoadFonts(const std::string& folder);

/// The face of a family that comes nearest to the weight. `slant` says whether the caller must lean
/// the letters itself, because the family has no italics. Null only when there is no font at all.
const Font* FindFont(std::string_view family, int weight, bool italic = false,
                     bool* slant = nullptr);

/// The first of the fallback faces that has the sign, which `lacking` lacks; null when none has.
const Font* FindFallbackFont(char32_t sign, const Font& lacking);
