/*
 * Turns plain card texts into rich ones by search and replace, and puts status words and prices
 * into styles. Format runs the sets of one fixed glossary in order over the same string, so each
 * set sees the markup of those before it, and gathers a tooltip for each keyword set it met.
 * GetJargonForTerm looks up the same glossary without changing a text. The status functions lead
 * from a removal reason to a word and from a word to its icon. Styled prices all end in the
 * FormatCostWithSuffix that takes a text.
 */
#include "ui/text/TextAutoStyler.h"

#include <fmt/format.h>

#include "data/currency/CurrencyService.h"
#include "engine/Letters.h"
#include "engine/device/Format.h"
#include "engine/device/Texts.h"
#include "protocol/board/BoardCards.h"

namespace {
constexpr std::string_view kStyleEnd = "</style>";

// One rule of the glossary: a found term becomes prefix, term and suffix, or just prefix and
// suffix with dropTerm. The terms and the suffix are views, here of string literals, so what they
// point to must live as long as the glossary.
struct ReplacementSet {
  /// Of two that begin at the same letter, the first is meant.
  std::vector<std::string_view> terms;
  std::string prefix;
  std::string_view suffix = {};
  bool dropTerm = false;
  // Empty for sets without a tooltip; otherwise markup, the last term, a colon and the meaning,
  // which TooltipOf takes apart again.
  std::string jargonEntry = {};
};

ReplacementSet ClassName(std::string_view name) {
  return {{name}, fmt::format("<style={}>", name), kStyleEnd};
}
ReplacementSet Level(std::string_view name) {
  return {{name}, fmt::format("<sprite name={}>", name)};
}
ReplacementSet Icon(std::string_view style, std::vector<std::string_view> terms) {
  // The icon replaces the word: "Tavos" leaves an empty TavoCost style behind.
  return {std::move(terms), fmt::format("<style={}>", style), kStyleEnd, true};
}
/// The last term is the one that the tooltip explains.
ReplacementSet Keyword(std::string_view icon, std::vector<std::string_view> terms,
                       std::string_view meaning) {
  const std::string prefix = fmt::format("<style={}><style=Jargon>", icon);
  // Built before the return, where the terms are moved away.
  const std::string entry = fmt::format("{}{}:</style> {}", prefix, terms.back(), meaning);
  return {std::move(terms), prefix, kStyleEnd, false, entry};
}
/// A card's name that holds a term gets its plain letters back.
ReplacementSet Name(std::string_view styled, std::string name) {
  // The term here is text that is already styled, so it must match what ClassName, Level or
  // Keyword produce letter for letter; a change to their markup has to be repeated in the names.
  return {{styled}, std::move(name), {}, true};
}

/// Each works on what the ones before it have made.
const std::vector<ReplacementSet>& Glossary() {
  // The order matters: names stand last because they undo what the sets above have done, as in
  // "Zapling gun", where "Zap" is found inside a longer word. The list is built once, at the first
  // call.
  static const std::vector<ReplacementSet> glossary{
      ClassName("Duvo"),
      ClassName("Cosmic"),
      ClassName("Floral"),
      ClassName("Cyber"),
      ClassName("Distortion"),
      ClassName("Energy"),
      ClassName("Magic"),
      ClassName("Moxie"),
      Level("Penthouse"),
      Level("Mezz"),
      Level("Lobby"),
      Level("Basement"),
      Keyword("HackedIcon", {"Hacked", "Hacks", "Hack"}, "Turns an Enemy into an Ally"),
      Keyword("ZapIcon", {"Zap"}, "Removes Collected <style=Tavos></style>"),
      Keyword("ErasedIcon", {"Deleted", "Deletes", "Delete"},
              "Destroys without triggering the <b>When Destroyed</b> ability"),
      Keyword("SuspendIcon", {"Suspended", "Suspends", "Suspend"},
              "Prevents a column from Energizing this round"),
      Keyword("GlitchIcon", {"Glitched", "Glitches", "Glitch"},
              "Blocks until end of Round: +<style=Health></style>, +<style=BloomIcon></style>, "
              "Abilities, & <style=TransformIcon>Transformation</style>"),
      Keyword("EjectIcon", {"Ejected", "Ejects", "Eject"}, "Returns a Friend to its owner's hand"),
      Keyword("TransformIcon", {"Transformed", "Transforms", "Transform"},
              "Turns a Friend into another Friend and triggers its <b>When Played</b> ability"),
      Keyword("BloomIcon", {"Blooms", "Bloom"},
              "Gives <style=Health></style> to a Friend equal to its <style=BloomIcon></style> "
              "count when energized"),
      Keyword("FractureIcon", {"Fractured", "Fractures", "Fracture"},
              "A Fractured Friend can’t collect <style=Tavos></style>. It can still Energize and "
              "activate abilities"),
      Keyword("RepositionIcon", {"Repositioned", "Repositions", "Reposition"},
              "Move a Friend to an open spot within its playable boundary"),
      Keyword("OverrideIcon", {"Overrode", "Overrides", "Override"},
              "Sets a column to energize to that spot"),
      Icon("Health", {"Health"}),
      Icon("TavoCost", {"Tavos", "Tavo"}),
      Icon("Coin", {"Coins", "Coin", "coins", "coin"}),
      Name("<style=BloomIcon><style=Jargon>Bloom</style> Kitten", "Bloom Kitten"),
      Name("<style=BloomIcon><style=Jargon>Bloom</style> Cat", "Bloom Cat"),
      Name("<style=BloomIcon><style=Jargon>Bloom</style> Queen", "Bloom Queen"),
      Name("<style=BloomIcon><style=Jargon>Bloom</style> King", "Bloom King"),
      Name("<style=BloomIcon><style=Jargon>Bloom</style>er", "Bloomer"),
      Name("<style=BloomIcon><style=Jargon>Blooms</style>eed", "Bloomseed"),
      Name("<style=Magic>Magic</style> Seeds", "Magic Seeds"),
      Name("<style=ZapIcon><style=Jargon>Zap</style>ling gun", "Zapling Gun"),
      Name("Super <style=ZapIcon><style=Jargon>Zap</style>", "Super Zap"),
      Name("<sprite name=Mezz>Mezzagrowth", "Mezzagrowth"),
      Name("<style=GlitchIcon><style=Jargon>Glitch</style>i", "Glitchi"),
  };
  return glossary;
}

/// The nearest term from a place on; its length is 0 when there is none.
struct Match {
  // Larger than any real position, so the first hit replaces it, while a failed search, which
  // gives the same value, doesn't.
  size_t start = std::string::npos;
  size_t length = 0;
};
Match FindTerm(const std::string& text, const ReplacementSet& set, size_t from) {
  Match best;
  for (std::string_view term : set.terms) {
    const size_t found = text.find(term, from);
    // Strictly less, so a tie goes to the term listed first. In "Hacks an Enemy" both "Hacks" and
    // "Hack" begin at 0; "Hacks" wins, and no "s" is left outside the style. This is why longer
    // forms must come before shorter ones.
    if (found < best.start) best = {found, term.size()};
  }
  return best;
}

std::string TooltipOf(const ReplacementSet& set) {
  std::string_view meaning = set.jargonEntry;
  // Cuts off the heading, up to the first end tag and the blank after it; for "Zap" the rest
  // begins at "Removes". It needs a set with a jargon entry, as there is no end tag to find in an
  // empty one.
  meaning.remove_prefix(meaning.find(kStyleEnd) + kStyleEnd.size() + 1);
  return fmt::format("{}{}<b>{}</b>\n{}", set.prefix, set.suffix, set.terms.back(),
                     Texts::Say(meaning));
}
}  // namespace

TextAutoStyler::FormattedCardDescription TextAutoStyler::Format(std::string_view unformatted) {
  FormattedCardDescription result{std::string(unformatted), std::string(unformatted), {}};
  // The sets edit the description in place, while unformattedDescription keeps the plain text.
  std::string& text = result.description;
  for (const ReplacementSet& set : Glossary()) {
    bool met = false;
    size_t from = 0;
    while (true) {
      // Goes by letters, not by whole words, and case counts: "coin" and "Coin" are separate
      // terms.
      const Match match = FindTerm(text, set, from);
      if (match.length == 0) break;
      met = true;
      const std::string term = set.dropTerm ? "" : text.substr(match.start, match.length);
      const std::string styled = fmt::format("{}{}{}", set.prefix, term, set.suffix);
      text.replace(match.start, match.length, styled);
      // Continues behind the new markup. Searched again, it would yield "Hacked" from the style
      // name HackedIcon, and the loop would never end.
      from = match.start + styled.size();
    }
    if (met && !set.jargonEntry.empty()) result.jargonTooltips.push_back(TooltipOf(set));
  }
  return result;
}

std::string TextAutoStyler::GetJargonForTerm(std::string_view inTerm) {
  for (const ReplacementSet& set : Glossary()) {
    // Each form of a term leads to the same entry: "Hacked" gives the one headed "Hack". The
    // spelling must match exactly.
    if (std::find(set.terms.begin(), set.terms.end(), inTerm) != set.terms.end()) {
      return set.jargonEntry;
    }
  }
  return {};
}

std::string TextAutoStyler::GetIconStyle(std::string_view status) {
  static constexpr std::pair<std::string_view, std::string_view> icons[] = {
      {"hacked", "HackedIcon"},  {"glitched", "GlitchIcon"},   {"fractured", "FractureIcon"},
      {"bloom", "BloomIcon"},    {"suspended", "SuspendIcon"}, {"transformed", "TransformIcon"},
      {"deleted", "ErasedIcon"}, {"ejected", "EjectIcon"},     {"overrode", "OverrideIcon"}};
  for (const auto& [known, icon] : icons) {
    // Only opens the style; GetStatusText puts the word behind it.
    if (SameLetters(known, status)) return fmt::format("<style={}>", icon);
  }
  return {};
}

std::string TextAutoStyler::GetStatusText(std::string_view status) {
  // A status without an icon, such as "reset", comes out as the bare word.
  return GetIconStyle(status).append(status);
}

std::string TextAutoStyler::GetRemoveReasonText(RemoveCardReason reason) {
  // "deleted", "transformed" and "ejected" are also keys of the table in GetIconStyle, so they
  // have to change together.
  switch (reason) {
    case RemoveCardReason::Erase:
      return "deleted";
    case RemoveCardReason::Transform:
      return "transformed";
    case RemoveCardReason::Eject:
      return "ejected";
    case RemoveCardReason::Reset:
      return "reset";
    default:
      return {};
  }
}

std::string TextAutoStyler::FormatCost(std::string_view inText, Currency inCurrency) {
  // An unknown currency means no style at all here, whereas FormatCostWithSuffix adds one in any
  // case.
  if (inCurrency == Currency::Unknown) return std::string(inText);
  return FormatCostWithSuffix(inText, inCurrency, {});
}

std::string TextAutoStyler::FormatCost(uint32_t inCost, Currency inCurrency,
                                       std::string_view inNoCostText) {
  // The substitute is returned as given, without a style. A zero without a substitute is written
  // like any other number.
  if (inCost == 0 && !inNoCostText.empty()) return std::string(inNoCostText);
  return FormatCost(Format::Number(inCost, "N0"), inCurrency);
}

std::string TextAutoStyler::FormatCostWithSuffix(std::string_view inText, Currency inCurrency,
                                                 std::string_view inSuffix) {
  return fmt::format("<style={}>{}</style>",
                     CurrencyService::GetIconStyleFromCurrency(inCurrency, inSuffix), inText);
}

std::string TextAutoStyler::FormatCostWithSuffix(uint32_t inCost, Currency inCurrency,
                                                 std::string_view inSuffix,
                                                 std::string_view inNoCostText) {
  if (inCost == 0 && !inNoCostText.empty()) {
    // Unlike in FormatCost, the substitute goes through Texts::Say and gets a style: that of
    // Currency::Unknown with the suffix, not that of the given currency.
    return FormatCostWithSuffix(Texts::Say(inNoCostText), Currency::Unknown, inSuffix);
  }
  return FormatCostWithSuffix(Format::Number(inCost, "N0"), inCurrency, inSuffix);
}
