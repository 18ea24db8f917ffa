/*
 * Checks the styler that turns plain card texts, terms, states and prices into rich text. Whole
 * strings are compared, tags included, so a change in the markup shows up here.
 */
#include "engine/device/Format.h"
#include "protocol/board/BoardCards.h"
#include "protocol/shop/Currency.h"
#include "ui/text/TextAutoStyler.h"

TEST(TextAutoStylerTest, CardTextsGetIconsAndColors) {
  // Matching heeds case and can take part of a word: Hacker has its first four letters styled and
  // keeps the rest, while hacked stays plain. Tavos and coin give way to a style with nothing in
  // it.
  const std::pair<std::string, std::string> texts[] = {
      {"", ""},
      {"Cosmic", "<style=Cosmic>Cosmic</style>"},
      {"Hacker", "<style=HackedIcon><style=Jargon>Hack</style>er"},
      {"hacked", "hacked"},
      {"Gain 2 Tavos and a coin", "Gain 2 <style=TavoCost></style> and a <style=Coin></style>"},
      {"Mezzanine", "<sprite name=Mezz>Mezzanine"},
      // Names of cards stay as they are.
      {"Mezzagrowth", "Mezzagrowth"},
      {"Bloom Kitten", "Bloom Kitten"},
      {"Bloomseed", "Bloomseed"},
      {"Zapling gun", "Zapling Gun"},
  };
  for (const auto& [plain, styled] : texts) {
    EXPECT_EQ(TextAutoStyler::Format(plain).description, styled);
  }
}

TEST(TextAutoStylerTest, TermsAreExplainedOnceInTheGlossarysOrder) {
  const auto card = TextAutoStyler::Format("Glitches what it Hacks or Hacked");
  EXPECT_EQ(card.unformattedDescription, "Glitches what it Hacks or Hacked");
  // Three words match, but Hacks and Hacked share one tooltip. It comes first although Glitches
  // opens the sentence.
  ASSERT_EQ(card.jargonTooltips.size(), 2);
  EXPECT_EQ(card.jargonTooltips[0],
            "<style=HackedIcon><style=Jargon></style><b>Hack</b>\nTurns an Enemy into an Ally");
  EXPECT_EQ(TextAutoStyler::GetJargonForTerm("Hacks"),
            "<style=HackedIcon><style=Jargon>Hack:</style> Turns an Enemy into an Ally");
  EXPECT_EQ(TextAutoStyler::GetJargonForTerm("Health"), "");
}

TEST(TextAutoStylerTest, StatesAndPricesHaveTheirIcons) {
  using namespace TextAutoStyler;
  ::Format::SetLanguage("en");
  EXPECT_EQ(GetStatusText(GetRemoveReasonText(RemoveCardReason::Eject)),
            "<style=EjectIcon>ejected");
  EXPECT_EQ(GetStatusText(GetRemoveReasonText(RemoveCardReason::Reset)), "reset");
  EXPECT_EQ(GetRemoveReasonText(RemoveCardReason::Power), "");

  // The word for free replaces a zero without any style; without such a word the zero is styled
  // like other amounts.
  EXPECT_EQ(FormatCost(0u, Currency::Tavo, "FREE"), "FREE");
  EXPECT_EQ(FormatCost(0u, Currency::Tavo), "<style=SoftCurrencyCost>0</style>");
  // The comma follows the language set above.
  EXPECT_EQ(FormatCost(1500u, Currency::Premium), "<style=CreditsCost>1,500</style>");
  EXPECT_EQ(FormatCost("much", Currency::Unknown), "much");
  // The suffix joins the style's name, and a free price takes the style without an icon.
  EXPECT_EQ(FormatCostWithSuffix(0u, Currency::Activation, "Disabled", "FREE"),
            "<style=NoIconCostDisabled>FREE</style>");
  EXPECT_EQ(FormatCostWithSuffix(25u, Currency::Activation, "Disabled"),
            "<style=ActivationCostDisabled>25</style>");
}
