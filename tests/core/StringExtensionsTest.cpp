/*
 * Checks the text helpers with tables of inputs and expected results, and then the counting and
 * guessing ones.
 */
#include "core/StringExtensions.h"
#include "engine/Log.h"

namespace {
using namespace String_Extensions;

TEST(StringExtensions, CutsAndWritesTexts) {
  // The results are worked out while the table is built. RemoveUpTo keeps the mark it cuts at, the
  // Including forms drop it, and a mark at the very end leaves the text whole. A dot in a folder's
  // name is no extension, so a.b/c stays as it is.
  const struct {
    std::string result;
    const char* expected;
  } cases[] = {
      {RemoveUpTo("a/b/c", "/"), "/b/c"},
      {RemoveUpToLast("a/b/c", "/"), "/c"},
      {RemoveUpToAndIncluding("a/b", "/"), "b"},
      {RemoveUpToAndIncluding("ab/", "/"), "ab/"},
      {RemoveUpToAndIncludingLast("a/b/c", "/"), "c"},
      {RemoveFromStartingAt("card (old)", " ("), "card"},
      {RemoveCloneSuffix("Row(Clone)"), "Row"},
      {LongestSharedPrefixWith("Größe", "Grün"), "Gr"},
      {RemoveFileName("a/b.c/d"), "a/b.c"},
      {RemoveExtension("a.b/c"), "a.b/c"},
      {AddSuffixToFileName("a/b.png", "_alt"), "a/b_alt.png"},
      {AddSuffixToFileName("a/b.png", "_alt", "svg"), "a/b_alt.svg"},
      {RemoveSuffixFromFileName("b_alt.png", "_alt"), "b.png"},
      {FriendlyFormat("maxHealth2"), "Max Health 2"},
      {FriendlyFormat("überGroß"), "Über Groß"},
      {SplitCamelCase("HelloWorld"), " Hello World"},
      {MakeCommaDelineatedList(std::vector<std::string>{"a", "b", "c"}), "a, b and c"},
      {MakeCommaDelineatedList(std::vector<std::string>{}), ""},
      {Splice("aa bb  cc", 6), "aa\nbb cc"},
      {Splice("aa bb cc", 0), "aa bb cc"},
      {Splice("aa bb cc", -1), "aa\nbb\ncc"},
      {SimplifyWordProcessorPunctuation("a\r\nb\rc\n\rd ’`“”"), "a\nb\nc\nd ''\"\""},
      {GetEscapeSequence(u'é'), "\\u00E9"},
      {RemoveNonNumeric("v1.2 b"), "1.2"},
      {RemoveWhitespace(" a\t b "), "ab"},
      {GetFirstLettersOfWords("Zip the 3rd Cat", 3, false), "ztr"},
  };
  for (const auto& each : cases) EXPECT_EQ(each.result, each.expected);

  std::string prefix, alpha, suffix;
  // Only the ends are trimmed: the digit within a1b stays. The bars in the joined text show where
  // the three parts meet.
  GetAlphaTrimPunctuationAndDigits("(a1b)12!", prefix, alpha, suffix);
  EXPECT_EQ(prefix + "|" + alpha + "|" + suffix, "(|a1b|)12!");
}

TEST(StringExtensions, CountsAndGuesses) {
  EXPECT_TRUE(IsAllCaps("BOSS 2!"));
  // Without a letter nothing counts as capitals, neither an empty text nor digits.
  EXPECT_FALSE(IsAllCaps("Boss") || IsAllCaps("") || IsAllCaps("12"));
  EXPECT_EQ(CountWords("ab"), 0);
  EXPECT_EQ(CountWords("abc"), 1);
  EXPECT_EQ(CountWords("a b"), 2);
  EXPECT_EQ(CharacterUseCount("aba", U'a'), 1);
  // Two letters are exchanged, k for s and e for i, and a g is added.
  EXPECT_EQ(LevenshteinDistance("kitten", "sitting"), 3);

  // An empty sink keeps what the search logs out of the test's output.
  SetLogSink([](LogLevel, std::string_view) {});
  const std::vector<std::string> cards = {"Blue Card", "Red Card", "Red Carpet"};
  // The answer is an index, and -1 stands for no match, as with an empty text.
  EXPECT_EQ(ClosestToUserString("red", cards), 1);
  EXPECT_EQ(ClosestToUserString("", cards), -1);
  SetLogSink({});
  // This one gives a pointer, which is null when there is nothing to pick from.
  EXPECT_EQ(*PickNearestStringInArray(cards, "bleu card"), "Blue Card");
  EXPECT_EQ(PickNearestStringInArray({}, "x"), nullptr);
}
}  // namespace
