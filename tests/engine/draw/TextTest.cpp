/*
 * Follows text from its markup to the quads on screen. ParseRichText splits it into runs of one
 * look, TextLayout breaks these into lines and places a quad for each visible character, and the
 * Text component turns the quads into a mesh. Fonts, styles, the glyph atlas and the log sink are
 * shared by all tests in the process, so a test that changes one of them has to put it back.
 * Letters outside the usual set arrive some time after they are first asked for, which is why some
 * tests wait.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>

#include "engine/Log.h"
#include "engine/draw/Mesh.h"
#include "engine/draw/text/Font.h"
#include "engine/draw/text/GlyphAtlas.h"
#include "engine/draw/text/Look.h"
#include "engine/draw/text/RichText.h"
#include "engine/draw/text/TextLayout.h"
#include "engine/ui/Text.h"
#include "tests/engine/Waiting.h"
#include "tests/engine/ui/Stage.h"

using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

namespace {
/// The lines that are logged while it lives.
struct LogLines : std::vector<std::string> {
  // The sink keeps a pointer to this object, so it must stay where it was made. There is one sink:
  // an inner LogLines would silence an outer one when it ends.
  LogLines() {
    SetLogSink([this](LogLevel, std::string_view line) { emplace_back(line); });
  }
  ~LogLines() { SetLogSink({}); }
};

/// The runs as "look:signs", icons as their picture in brackets.
std::string Describe(std::string_view text, bool plain = false, const char* capitals = nullptr) {
  RichText rich;
  ParseRichText(text, plain, capitals, rich);
  std::string told;
  for (size_t i = 0; i < rich.runs.size(); ++i) {
    const RichText::Run& run = rich.runs[i];
    // A run stores just its start; it ends where the next one starts, the last one with the signs.
    const size_t end = i + 1 < rich.runs.size() ? rich.runs[i + 1].start : rich.signs.size();
    if (i > 0) told += '|';
    std::string look;
    if (run.bold) look += 'b';
    if (run.italic) look += 'i';
    if (run.struck) look += 's';
    if (run.weight > 0) look += fmt::format("w{}", run.weight);
    if (run.units > 0) look += fmt::format("u{}", run.units);
    if (run.size != 1) look += fmt::format("x{:.3}", run.size);
    // An icon in the default color is told without one, so that expected strings name a color only
    // where the markup chose it.
    if (run.hasColor && !(run.icon && run.color == Color()))
      look += fmt::format("#{:02X}{:02X}{:02X}", int(run.color.r * 255 + 0.5f),
                          int(run.color.g * 255 + 0.5f), int(run.color.b * 255 + 0.5f));
    if (run.link >= 0) look += "@" + rich.links[size_t(run.link)];
    if (!look.empty()) told += look + ":";
    if (run.icon) {
      told += "[" + run.icon->picture + "]";
      continue;
    }
    for (size_t at = run.start; at < end; ++at) {
      const char16_t sign = rich.signs[at];
      told += sign < 0x80 ? std::string(1, char(sign)) : fmt::format("\\{:X}", int(sign));
    }
  }
  return told;
}

TextLayout Laid(std::string_view text, Vec2 box, const TextOptions& options = {},
                std::string_view style = "body") {
  // Options that a caller leaves out keep their defaults, which wrap the text and center it both
  // ways in the box.
  TextLayout layout;
  layout.SetText(text);
  layout.SetStyle(FindTextStyle(style));
  layout.SetOptions(options);
  layout.SetBox(box);
  return layout;
}
}  // namespace

TEST(RichText, UnderstandsTheGamesMarkup) {
  // The pictures are looked up by the icons' names, so the cases hold when the look sheet gives an
  // icon another picture.
  const std::string health = "[" + FindTextIcon("HealthIcon")->picture + "]";
  const std::string coin = "[" + FindTextIcon("CoinIcon")->picture + "]";
  const std::string lock = "[" + FindTextIcon("LockIcon")->picture + "]";
  const std::string hacked = "[" + FindTextIcon("HackedIcon")->picture + "]";
  const std::string credits = "[" + FindTextIcon("CreditsIcon")->picture + "]";
  // A size in percent or em becomes a factor (x0.65), a bare number becomes units (u30). A closing
  // tag without an opening one vanishes, while a tag that isn't understood stays as text. Both
  // "\r\n" and a lone "\r" become one "\n", a tab becomes a blank and other control characters are
  // dropped.
  const struct {
    std::string_view text;
    std::string seen;
  } cases[] = {
      {"plain & simple", "plain & simple"},
      {"<b>When <i>Played</b>:</i> x", "b:When |bi:Played|i::| x"},
      {"+1 <style=Health></style>, ok", "+1 |" + health + "|, ok"},
      // The keyword's style closes, its icon's never does.
      {"<style=HackedIcon><style=Jargon>Hack</style>er", hacked + "|b:Hack|er"},
      {"not enough <style=Credits></style>!", "not enough |" + credits + "|Credits!"},
      {"Cost <sprite name=\"CoinIcon\"> 3", "Cost |" + coin + "| 3"},
      {"<sprite name=CoinIcon><sprite name=CoinIcon>", coin + "|" + coin},
      {"<sprite name=\"LockIcon\" tint=1> now", lock + "| now"},
      {"<sprite name=\"CoinIcon\" color=\"#333333\">", "#333333:" + coin},
      {"-5<size=65%>%</size>", "-5|x0.65:%"},
      {"A<size=.6em><color=#4C4C4C>#12</color></size>", "A|x0.6#4C4C4C:#12"},
      {"<size=30>GO</size>\nnow", "u30:GO|\nnow"},
      {"<font-weight=200>thin", "w200:thin"},
      {"<link=\"https://a.b/c?d=e\">here</link>.", "@https://a.b/c?d=e:here|."},
      {"<s>100</s> 80", "s:100| 80"},
      {"</b></style></color>fine", "fine"},
      {"1 < 2 > 0 <3 <huh> <size=big> <color=none> <",
       "1 < 2 > 0 <3 <huh> <size=big> <color=none> <"},
      {"a\r\nb\rc\td\x01", "a\nb\nc d"},
  };
  for (const auto& [text, seen] : cases) EXPECT_EQ(Describe(text), seen) << text;

  // Plain text keeps its tags as signs to be seen.
  EXPECT_EQ(Describe("<b>Momo</b>", true), "<b>Momo</b>");
  // Capitals follow the language and may lengthen the text: the German sharp s becomes two
  // letters. Tags are not touched, or the bold run would be lost.
  EXPECT_EQ(Describe("Stra\u00DFe \u00E9 <b>x", false, "de"), "STRASSE \\C9 |b:X");
  // In Turkish the capital of i keeps its dot (U+0130); what follows the hyphen in the language's
  // name doesn't change that.
  EXPECT_EQ(Describe("Bitir", false, "tr-draft"), "B\\130T\\130R");
  // Escaped markup shows as written and can't end the bold run around it.
  EXPECT_EQ(Describe("<b>" + EscapeMarkup("<size=900>Me<3") + "</b>!"), "b:<size=900>Me<3|!");
}

TEST(RichText, TakesAnyBytesInLinearTime) {
  // FF can't begin a character and C3 lacks its second byte, so each becomes one U+FFFD and the
  // bracket after them survives. The cut-off pair E2 82 at the end becomes a single one.
  EXPECT_EQ(Describe("a\xFF\xC3(\xE2\x82"), "a\\FFFD\\FFFD(\\FFFD");

  // Each of these takes minutes where something looks ahead over and over.
  for (const std::string_view part : {"<", "<b>", "<style=Jargon>", "<link=a", "<size=200%>",
                                      "\"=", "x\u0301", "\u05D0a", "a \n"}) {
    std::string text;
    while (text.size() < 200'000) text += part;
    // The box is far too small for this much text, so the shortening with an ellipsis is put to
    // the test along with the parsing and line breaking.
    TextLayout layout = Laid(text, {500, 100}, {.overflow = TextOverflow::Ellipsis});
    EXPECT_GE(layout.LineCount(), 1) << part;
    EXPECT_GT(layout.PreferredSize(300).y, 0) << part;
  }
}

TEST(TextLayout, PreferredSizesAreThoseThatHoldTheText) {
  for (const std::string_view text :
       {"Your deck is invalid! Edit it in the deck builder and try again to proceed.",
        "One\nTwo three four five six\n", "Gain <b>2</b><sprite name=CoinIcon> and <size=60%>more",
        "\u4F60\u597D\u4E16\u754C\u4F60\u597D\u4E16\u754C\u4F60\u597D"}) {
    TextLayout layout = Laid(text, {});
    const Vec2 natural = layout.PreferredSize();
    layout.SetBox(natural);
    const int lines = layout.LineCount();
    // In a box of just its natural size nothing may wrap, so only the line breaks in the text
    // count. The second text has two, the last of them at its end, and so has three lines, one of
    // them empty.
    EXPECT_EQ(lines, 1 + std::count(text.begin(), text.end(), '\n')) << text;

    // At 60% of the natural width the text has to wrap, which makes it taller; the 0.1 allows for
    // rounding.
    const Vec2 narrow = layout.PreferredSize(natural.x * 0.6f);
    EXPECT_LE(narrow.x, natural.x * 0.6f + 0.1f) << text;
    EXPECT_GT(narrow.y, natural.y) << text;
    layout.SetBox(narrow);
    EXPECT_GT(layout.LineCount(), lines) << text;
    // Without an argument the answer doesn't depend on the box, which is the narrow one by now.
    EXPECT_EQ(layout.PreferredSize(), natural) << text;
    // Quads have room around their letters and may stick out at the edges, so their centers are
    // compared.
    for (const TextQuad& quad : layout.Quads()) {
      EXPECT_GE(quad.box.Center().x, 0) << text;
      EXPECT_LE(quad.box.Center().x, narrow.x) << text;
      EXPECT_GE(quad.box.Center().y, 0) << text;
      EXPECT_LE(quad.box.Center().y, narrow.y) << text;
    }
  }
  // A word that is too long is cut; without wrapping nothing is.
  EXPECT_GT(Laid("Mezzagrowthmezzagrowth", {100, 400}).LineCount(), 2);
  EXPECT_EQ(Laid("Two words", {100, 400}, {.wrap = false}).LineCount(), 1);
  // Nobody has given the box a size yet.
  EXPECT_EQ(Laid("Two words", {}).LineCount(), 1);
}

TEST(TextLayout, AParagraphsLastWordIsNotLeftAlone) {
  const auto lettersBelow = [](std::string_view text, bool plain) {
    // At 85% of its natural width each text needs two lines, and filling the first one greedily
    // would leave the last word alone.
    const float width = Laid(text, {}).PreferredSize().x * 0.85f;
    TextLayout layout = Laid(text, {width, 400}, {.plain = plain});
    EXPECT_EQ(layout.LineCount(), 2) << text;
    // The two lines stand around the middle of the box, 400 high with y growing upwards, so a
    // center below 200 belongs to the second line. Blanks have no quads: two words of four letters
    // below give 8, one gives 4.
    return std::ranges::count_if(layout.Quads(),
                                 [](const TextQuad& quad) { return quad.box.Center().y < 200; });
  };
  EXPECT_EQ(lettersBelow("noon moon soon noon", false), 8);
  EXPECT_EQ(lettersBelow("noon moon soon noon", true), 4) << "what is being typed doesn't jump";
  EXPECT_EQ(lettersBelow("noonmoonmoon a soon noon", false), 9) << "nor is a letter above";
  EXPECT_EQ(lettersBelow("no moonmoonmoon noon", false), 4)
      << "the line above stays the longer one";
}

TEST(TextLayout, ANumberStaysWithWhatItCounts) {
  for (const std::string_view counted :
       {"<style=Health></style>.", "damage", "<style=ZapIcon>Zapling</style>"}) {
    // The width grows in small steps so that the line's end falls before, inside and after the
    // number and its word.
    for (float width = 200; width < 700; width += 10) {
      TextLayout layout = Laid(fmt::format("When Played: +1 {} there", counted), {width, 400});
      const auto isAt = [](uint32_t at) {
        return [at](const TextQuad& quad) { return quad.character == at; };
      };
      const auto quads = layout.Quads();
      // Character 14 is the 1 of "+1". The blank after it has no quad, so the next quad is the
      // icon or the word's first letter. Were that on a new line, it would start further left than
      // the number.
      const auto number = std::ranges::find_if(quads, isAt(14)), after = std::next(number);
      ASSERT_NE(after, quads.end());
      EXPECT_LT(number->box.x, after->box.x) << counted << " at " << width;
    }
  }
}

TEST(TextLayout, StandsWhereItWasAligned) {
  const Vec2 box{600, 200};
  for (const std::string_view style : {"heading", "label"}) {
    // The room around a letter is the same on all sides, so its middle is the letter's.
    TextLayout layout = Laid("H", box, {}, style);
    ASSERT_THAT(layout.Quads(), SizeIs(1));
    const float size = FindTextStyle(style).size;
    EXPECT_NEAR(layout.Quads()[0].box.Center().y, 100, 0.015f * size) << style;
    EXPECT_NEAR(layout.Quads()[0].box.Center().x, 300, 0.03f * size) << style;
    // The nine values run through the columns left, center and right, row by row from the top. So
    // 5 is column 2 and row 1: beyond x = 400 and at middle height. As y grows upwards, row 0 is
    // the one above 150.
    for (int align = 0; align < 9; ++align) {
      layout.SetOptions({.align = TextAlign(align)});
      const Vec2 at = layout.Quads()[0].box.Center();
      EXPECT_EQ(at.x < 200 ? 0 : at.x > 400 ? 2 : 1, align % 3);
      EXPECT_EQ(at.y > 150 ? 0 : at.y < 50 ? 2 : 1, align / 3);
    }
  }
}

TEST(TextLayout, TooLongTextIsShortenedOrShrinks) {
  const std::string_view text = "This long sentence has no room in such a small box, not at all";
  // The box has room for two lines, and the text ends early to fit.
  TextLayout layout = Laid(text, {300, 110}, {.overflow = TextOverflow::Ellipsis});
  EXPECT_EQ(layout.LineCount(), 2);
  EXPECT_LT(layout.CharacterCount(), 40);
  EXPECT_LE(layout.Quads().back().box.Center().x, 300);

  // SetOptions replaces all options, so the ellipsis is gone. Given a smallest size the text
  // shrinks instead, just until every character fits.
  layout.SetOptions({.smallestSize = 10});
  EXPECT_EQ(layout.CharacterCount(), int(text.size()));
  EXPECT_LT(layout.FontSize(), 35);
  EXPECT_GT(layout.FontSize(), 15);
  // The limit wins over the fit: at 10 the size fell below 35, now it stops there.
  layout.SetOptions({.smallestSize = 35});
  EXPECT_FLOAT_EQ(layout.FontSize(), 35);
  layout.SetOptions({.wrap = false, .smallestSize = 35});
  EXPECT_LT(layout.CharacterCount(), 30) << "a line that is still too long ends early";
  // With room enough, the size returns to the style's own: shrinking starts anew from there and
  // leaves no trace.
  layout.SetBox({3000, 110});
  EXPECT_FLOAT_EQ(layout.FontSize(), FindTextStyle("body").size);
}

TEST(TextLayout, RevealsCharacterByCharacter) {
  TextLayout layout = Laid("Hi <b>you</b>\n<style=Health></style> \u00E9e\u0301", {600, 200});
  // The line break doesn't count, the icon counts as one, and so does the e with its combining
  // accent: 6 + 1 + 1 + 2 = 10. The two blanks aren't drawn, which leaves 8 quads.
  EXPECT_EQ(layout.CharacterCount(), 10);
  EXPECT_THAT(layout.Quads(0), IsEmpty());
  EXPECT_THAT(layout.Quads(2), SizeIs(2));
  EXPECT_THAT(layout.Quads(4), SizeIs(3)) << "the blank counts, but isn't drawn";
  ASSERT_THAT(layout.Quads(7), SizeIs(6));
  EXPECT_EQ(layout.Quads(7).back().icon, FindTextIcon("HealthIcon"));
  EXPECT_THAT(layout.Quads(), SizeIs(8));
}

TEST(TextLayout, FindsTheLinkUnderAPoint) {
  TextLayout layout =
      Laid("Read <link=\"https://a.b\">this</link> or <link=c>that</link>", {900, 100});
  std::string links;
  for (const TextQuad& quad : layout.Quads()) {
    const std::string_view link = layout.LinkAt(quad.box.Center());
    // One sign for each drawn character: a dash outside links, otherwise the last letter of the
    // link's target, which is b for the first and c for the second.
    links += link.empty() ? '-' : link.back();
    EXPECT_EQ(layout.CharacterAt(quad.box.Center()), int(quad.character));
  }
  EXPECT_EQ(links, "----bbbb--cccc");
  // Both points are inside the box but beside or above the line.
  EXPECT_EQ(layout.LinkAt({2, 50}), "");
  EXPECT_EQ(layout.LinkAt({450, 99}), "");
}

TEST(TextLayout, CaretsStandBetweenCharacters) {
  const std::string text =
      "Gr\u00F6\u00DFe e\u0301 \U0001F1E9\U0001F1EA\nand so on, over several lines";
  // The accented e and the flag take several code points but count as one character each, so no
  // caret may stand within them.
  TextLayout layout = Laid(text, {260, 400}, {.align = TextAlign::UpperLeft, .plain = true});
  ASSERT_GT(layout.LineCount(), 2);
  int carets = 0;
  for (size_t at = 0;; at = NextCharacter(text, at), ++carets) {
    const Box caret = layout.CaretBox(at);
    EXPECT_EQ(layout.CaretAt(caret.Center()), at);
    if (at > 0) EXPECT_EQ(NextCharacter(text, PreviousCharacter(text, at)), at);
    // Leaves only after the checks, so the caret behind the last character is tested too, while
    // the count stays that of the characters.
    if (at == text.size()) break;
  }
  EXPECT_EQ(carets, CountCharacters(text));
  EXPECT_EQ(NextWord(text, 0), text.find("e\u0301"));
  EXPECT_EQ(PreviousWord("one two", 7), 4u);
  EXPECT_GT(Laid("", {100, 100}).CaretBox(0).height, 30) << "an empty field has a caret too";

  // Hebrew begins at the right.
  TextLayout hebrew = Laid("\u05E9\u05DC\u05D5\u05DD", {400, 100});
  // Offsets are bytes: four letters of two bytes each put the text's end at 8, which is on the
  // left here.
  EXPECT_GT(hebrew.CaretBox(0).x, hebrew.CaretBox(8).x + 50);

  const std::string sentence = EscapeMarkup("\u05E9\u05DC\u05D5\u05DD") + " has resigned";
  TextLayout english = Laid(sentence, {900, 100});
  // The sentence starts with Hebrew and yet runs from left to right, so its end lies to the right
  // of the name.
  EXPECT_GT(english.CaretBox(sentence.size()).x, english.CaretBox(3).x + 50)
      << "a name in Hebrew doesn't turn it round";
}

TEST(TextLayout, ALetterLooksTheSameBesideAnEmoji) {
  const auto width = [](std::string_view text) { return Laid(text, {}).PreferredSize().x; };
  // The two need different fonts. If the letter were taken from the emoji's font, or spaced by it,
  // the pair would not be as wide as its parts.
  EXPECT_NEAR(width("\U0001F525\u0416"), width("\U0001F525") + width("\u0416"), 0.1f);
}

TEST(TextLayout, RareLettersArriveLater) {
  TextLayout layout = Laid("ab\u9F8D", {400, 100});
  ASSERT_THAT(layout.Quads(), SizeIs(2)) << "the usual ones are there at once";
  uint32_t before = 0;
  ASSERT_TRUE(WaitUntil([&] {
    // The version is read before the quads, so "before" keeps the last one at which the letter was
    // still missing. It must differ afterwards, since that is how a user of the layout learns to
    // fetch the quads again.
    const uint32_t version = layout.Version();
    if (layout.Quads().size() == 3) return true;
    before = version;
    return false;
  }));
  EXPECT_NE(layout.Version(), before);
  EXPECT_GT(GlyphAtlas::Shared().TakeChanges().count, 0);
  const TextQuad& quad = layout.Quads()[2];
  int brightest = 0;
  // Scaling uv by the atlas's side gives texels; the loop walks along one row through the middle
  // of the letter.
  for (int x = 0; x < int(quad.uv.width * GlyphAtlas::kSide); ++x) {
    const auto row = size_t(quad.uv.Center().y * GlyphAtlas::kSide);
    const auto column = size_t(quad.uv.x * GlyphAtlas::kSide) + size_t(x);
    brightest =
        std::max<int>(brightest, GlyphAtlas::Shared().Texels()[row * GlyphAtlas::kSide + column]);
  }
  EXPECT_GT(brightest, 128) << "there is ink where the letter is said to be";
}

TEST(Text, ALetterThatComesWhileTheMeshIsBuiltPushesNoneOut) {
  Stage stage;
  Text& text = Stage::Box("Text", stage.root, {400, 100}).Add<Text>();
  for (int i = 0; i < 200; ++i) {
    // The three bytes spell U+5000 to U+50C7: for i = 199 they are E5 83 87. A new letter each
    // round gives 200 chances for one to arrive in the midst of building.
    const std::string rare = {'\xE5', char(0x80 + i / 64), char(0x80 + i % 64)};
    text.SetText(rare + "ab");
    const auto isWhole = [&] {
      stage.Frame();
      // Three letters with four vertices each. A mesh that was measured for two quads and then
      // filled from three would lose the b.
      return text.GetMesh()->Vertices().size() == 3 * 4;
    };
    ASSERT_TRUE(WaitUntil(isWhole)) << text.GetText();
  }
}

TEST(Text, LettersThatComeWhileItIsHiddenAreThereWhenItShowsAgain) {
  Stage stage;
  Text& text = Stage::Box("Text", stage.root, {400, 100}).Add<Text>();
  // A letter that no other test here uses: one that is already in the atlas would not come late.
  text.SetText("\u9F99");
  stage.Frame();
  text.GetMesh();
  text.GetObject().SetActive(false);
  // Another layout tells when the letter has arrived, as the hidden text isn't asked. The frame
  // after it passes while the text is still hidden, so the text has to catch up when it is shown.
  ASSERT_TRUE(WaitUntil([] { return Laid("\u9F99", {400, 100}).Quads().size() == 1; }));
  stage.Frame();
  text.GetObject().SetActive(true);
  stage.Frame();
  EXPECT_EQ(text.GetMesh()->Vertices().size(), 4u);
}

TEST(Look, NamesColorsAndStyles) {
  const struct {
    std::string_view text;
    Color color;
  } cases[] = {{"ink", Color::Hex(0x14213D)}, {"ink 28%", Color::Hex(0x14213D, 0.28f)},
               {"white 0%", {1, 1, 1, 0}},    {"#F9504A", Color::Hex(0xF9504A)},
               {"#fff", {1, 1, 1, 1}},        {"#00000080", {0, 0, 0, 128 / 255.f}}};
  for (const auto& [text, color] : cases) {
    const Color found = ParseColor(text);
    EXPECT_NEAR(found.r, color.r, 1e-4f) << text;
    EXPECT_NEAR(found.b, color.b, 1e-4f) << text;
    EXPECT_NEAR(found.a, color.a, 1e-4f) << text;
  }
  LogLines log;
  // Wrong names give a glaring color each time but are logged once each: six lookups, two lines.
  for (int again = 0; again < 3; ++again) {
    EXPECT_EQ(ParseColor("inkk"), ParseColor("#FF00FF"));
    EXPECT_EQ(FindTextStyle("headnig").color, ParseColor("#FF00FF"));
  }
  EXPECT_THAT(log, SizeIs(2));
  Color color;
  // A hex color needs 3, 6 or 8 digits, and the share after a name needs its percent sign and may
  // not exceed 100.
  for (const std::string_view wrong :
       {"", "#", "#12345", "#1234567890", "ink 28", "ink 280%", "%", "#-12345"})
    EXPECT_FALSE(ParseColor(wrong, color)) << wrong;
}

TEST(Look, TheGamesOwnSheetAndFontsAreWhole) {
  LogLines log;
  EXPECT_TRUE(LoadLook(SOURCE_DIR "/content/Look.jsonc"));
  EXPECT_TRUE(LoadFonts(SOURCE_DIR "/build/content/fonts"));
  EXPECT_THAT(log, IsEmpty());
}

TEST(Fonts, AMissingOneIsReplaced) {
  EXPECT_EQ(FindFont("Cabin", 600)->Name(), "Cabin-SemiBold.otf");
  // The nearest weight stands in for one the family doesn't have.
  EXPECT_EQ(FindFont("Cabin", 900)->Name(), "Cabin-Bold.otf");
  bool slant = false;
  EXPECT_EQ(FindFont("League Spartan", 800, true, &slant)->Name(), "LeagueSpartan-ExtraBold.otf");
  // Tells the caller to slant the letters itself, as the font found is an upright one.
  EXPECT_TRUE(slant);
  EXPECT_NE(FindFont("No such family", 600), nullptr);

  const std::string folder = testing::TempDir() + "fonts-without-cabin";
  std::filesystem::create_directories(folder);
  for (const auto& file : std::filesystem::directory_iterator(SOURCE_DIR "/build/content/fonts"))
    if (file.path().filename() != "Cabin-SemiBold.otf")
      std::filesystem::copy(file, folder, std::filesystem::copy_options::overwrite_existing);
  {
    // The inner block gives the log sink back before the full set is loaded again.
    LogLines log;
    EXPECT_FALSE(LoadFonts(folder));
    ASSERT_THAT(log, SizeIs(1));
    EXPECT_THAT(log[0], HasSubstr("Cabin-SemiBold.otf"));
    // One missing file makes LoadFonts return false, but the other fonts are loaded and fill the
    // gap.
    EXPECT_EQ(FindFont("Cabin", 600)->Name(), "Cabin-Bold.otf");
    EXPECT_THAT(Laid("abc", {400, 100}).Quads(), SizeIs(3));
  }
  // Later tests need the full set, and it is loaded before the folder is deleted so that no font
  // in use comes from there.
  EXPECT_TRUE(LoadFonts(SOURCE_DIR "/build/content/fonts"));
  std::filesystem::remove_all(folder);
}
