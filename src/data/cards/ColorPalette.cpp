/*
 * Answers which colour stands for a card class, a rank, a class's bytes or a shader level. Class
 * colours come from the style sheet by way of ColorsOf, which keeps them after the first call, and
 * then pass through Saturated. The legible pair picks between a class's primary and alternate
 * colour with one shared test, so text and background get opposite choices. Ranks, bytes and
 * levels are looked up in fixed tables through At, which gives a fallback for an index outside the
 * table. Section headings have a table of their own, searched by name.
 */
#include "data/cards/ColorPalette.h"

#include <array>
#include <span>
#include <utility>

#include "data/cards/CardUtilities.h"
#include "engine/Log.h"
#include "engine/draw/text/Look.h"

namespace {
constexpr Color Hex(uint32_t rgb) {
  return Color::Hex(rgb);
}

/// By class, from Nil on.
constexpr std::array<Color, 9> bytes{Hex(0x73539F), Hex(0x590D05), Hex(0xFF7F3B),
                                     Hex(0x1E3D69), Hex(0x0B271B), Hex(0x28A7A6),
                                     Hex(0x929A98), Hex(0x43148D), Hex(0xA53C54)};
// Indexed by rank from 0, so ranks 0 to 6 have a colour and the order of the entries matters.
constexpr std::array<Color, 7> tiers{Hex(0xC3D7DB), Hex(0xFFD641), Hex(0xFF9600), Hex(0x50EF00),
                                     Hex(0x00BAFF), Hex(0xFF15FF), Hex(0x692AF7)};
// Level 1 is the first entry; ShaderLevelColor subtracts one before it looks here.
constexpr std::array<Color, 3> levels{Hex(0x0098CE), Hex(0xFE7A20), Hex(0x0036FE)};

/// Headings are on other grounds than cards, so theirs differ.
constexpr std::pair<std::string_view, Color> kHeadings[] = {
    {"Floral", Hex(0xB8E400)}, {"Energy", Hex(0xFFDB13)},     {"Duvo", Hex(0xB32A00)},
    {"7", Hex(0x7C7D7F)},      {"Distortion", Hex(0xEAF2F0)}, {"Cosmic", Hex(0x9C34E8)},
    {"Cyber", Hex(0x7AFFFF)},  {"Magic", Hex(0xFF93AB)},      {"Moxie", Hex(0x9BC4FF)}};

// The check for a negative index must come before the cast to size_t, which would turn -1 into a
// huge index.
Color At(std::span<const Color> colors, int index, Color otherwise) {
  return index >= 0 && index < int(colors.size()) ? colors[size_t(index)] : otherwise;
}

// Mixes the colour with its own grey, weighted by how bright each channel looks. The weights add
// up to 1, so a colour that is grey already stays as it is. A saturation of 0 gives the grey, 1
// the full colour, and values outside that range are clamped: 1.5 acts as 1.
Color Saturated(Color color, float saturation) {
  const float grey = 0.299f * color.r + 0.587f * color.g + 0.114f * color.b;
  const float share = std::clamp(saturation, 0.f, 1.f);
  return {std::lerp(grey, color.r, share), std::lerp(grey, color.g, share),
          std::lerp(grey, color.b, share)};
}

// These defaults are what index 0 of the table in ColorsOf keeps, and so what an unknown class
// gets.
struct ClassColors {
  Color primary = Hex(0xFF4DE1);
  Color alternate = Hex(0x14DBFF);
};

/// As the style sheet has them, which is asked only once; for no class, those above.
const ClassColors& ColorsOf(CardClass cardClass) {
  // Filled on the first call and kept until the program ends, so the style sheet must be ready by
  // then; a later change to it isn't seen here. The loop starts at 1 to leave the defaults for no
  // class. For Duvo it asks for "Duvo" and "Duvo alternate".
  static const auto colors = [] {
    std::array<ClassColors, size_t(CardClassMagic) + 1> all;
    for (size_t i = 1; i < all.size(); ++i) {
      const std::string name = CardUtilities::GetNameFromCardClass(CardClass(i));
      all[i] = {ParseColor(name), ParseColor(name + " alternate")};
    }
    return all;
  }();
  // Anything outside the table, such as a class number that this build doesn't know, falls back to
  // entry 0 instead of reading past the end.
  const bool known = cardClass > CardClassNil && cardClass <= CardClassMagic;
  return colors[known ? size_t(cardClass) : 0];
}

/// Their primary colour is too pale to be read.
bool IsPale(CardClass cardClass) {
  return cardClass == CardClassFloral || cardClass == CardClassCyber ||
         cardClass == CardClassDistortion;
}
}  // namespace

Color ColorPalette::GetColorFromCardClass(CardClass cardClass, float saturation) {
  return Saturated(ColorsOf(cardClass).primary, saturation);
}
Color ColorPalette::GetAlternateColorFromCardClass(CardClass cardClass, float saturation) {
  return Saturated(ColorsOf(cardClass).alternate, saturation);
}
Color ColorPalette::GetLegibleColorFromCardClass(CardClass cardClass) {
  return IsPale(cardClass) ? GetAlternateColorFromCardClass(cardClass)
                           : GetColorFromCardClass(cardClass);
}
// Must stay the mirror of GetLegibleColorFromCardClass: for Cyber the text takes the alternate and
// this gives the primary, for Duvo the other way round.
Color ColorPalette::GetLegibleColorInverseFromCardClass(CardClass cardClass) {
  return IsPale(cardClass) ? GetColorFromCardClass(cardClass)
                           : GetAlternateColorFromCardClass(cardClass);
}

// The name must match exactly, capitals included. An unknown one is logged and gives a colour with
// all four values 0.
Color ColorPalette::GetPrimaryClassColorFromString(std::string_view stringClass) {
  for (const auto& [name, color] : kHeadings) {
    if (name == stringClass) return color;
  }
  LogError("Cannot find primary class name in deck builder: {}", stringClass);
  return {0, 0, 0, 0};
}

Color ColorPalette::RankedTierColor(int rank) {
  return At(tiers, rank, {0, 0, 0});
}
Color ColorPalette::BytesSubColor(CardClass type) {
  return At(bytes, int(type), {});
}
// Levels count from 1: level 3 reads index 2, while 0 or 4 falls outside the table and gives the
// grey.
Color ColorPalette::ShaderLevelColor(int shaderLevel) {
  return At(levels, shaderLevel - 1, Hex(0xA2A2A4));
}
