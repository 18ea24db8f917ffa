#pragma once

#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

/// Helpers for texts. Letters, digits, punctuation and capitals are those of Unicode, and
/// characters are counted, not bytes. Most of them work and are tested, but have no caller yet.
namespace String_Extensions {

// Cutting. What isn't found leaves the text as it is.
std::string RemoveSuffix(std::string_view text, std::string_view suffix);
std::string RemovePrefix(std::string_view text, std::string_view prefix);
/// From the first (or last) occurrence of the token on, which stays.
std::string RemoveUpTo(std::string_view text, std::string_view token);
inline std::string RemovePreceding(std::string_view text, std::string_view token) {
  return RemoveUpTo(text, token);
}
std::string RemoveUpToLast(std::string_view text, std::string_view token);
/// What follows the token; a token at the very end stays, with all before it.
std::string RemoveUpToAndIncluding(std::string_view text, std::string_view token);
std::string RemoveUpToAndIncludingLast(std::string_view text, std::string_view token);
std::string RemoveFromStartingAt(std::string_view text, std::string_view slice);
/// Every occurrence of it.
std::string RemoveAll(std::string_view text, std::string_view token);
/// Without white space at both ends.
std::string Trim(std::string_view text);
std::string RemoveCloneSuffix(std::string_view text);
bool EndsWithInsensitive(std::string_view text, std::string_view suffix);
std::string LongestSharedPrefixWith(std::string_view text, std::string_view other);

// Paths.
std::string RemoveFileName(std::string_view path);
std::string GetFileName(std::string_view path);
std::string RemoveExtension(std::string_view path);
std::string AddSuffixToFileName(std::string_view path, std::string_view suffix,
                                std::string_view replacementExtension = {});
std::string RemoveSuffixFromFileName(std::string_view path, std::string_view suffix,
                                     std::string_view replacementExtension = {});

// Writing out.
/// "maxHealth2" reads "Max Health 2".
std::string FriendlyFormat(std::string_view text);
/// A space before everything that isn't a small letter: "HelloWorld" reads " Hello World".
std::string SplitCamelCase(std::string_view text);
std::string UppercaseFirst(std::string_view text);
/// "Zip", "Zip and Momo", "Zip, Momo and Gasket".
std::string MakeCommaDelineatedList(std::span<const std::string> texts);
/// Wraps words anew; 0 puts them on one line, -1 each on its own.
std::string Splice(std::string_view text, int lineLength);
/// Plain quotes and line ends.
std::string SimplifyWordProcessorPunctuation(std::string_view text);
std::string GetEscapeSequence(char16_t character);

// Looking inside.
bool IsAllCaps(std::string_view text);
std::string RemoveNonNumeric(std::string_view text);
std::string RemoveWhitespace(std::string_view text);
/// The punctuation in front, the punctuation and digits at the end, and what is between.
void GetAlphaTrimPunctuationAndDigits(std::string_view text, std::string& prefix,
                                      std::string& alpha, std::string& suffix);
/// Texts of up to two characters have no first word: "ab" has none, "a b" two.
int CountWords(std::string_view text);
std::string GetFirstLettersOfWords(std::string_view text, int count, bool pad);
char RandomChar();
/// The first character doesn't count.
int CharacterUseCount(std::string_view text, char32_t character);

// Guessing what somebody meant.
int LevenshteinDistance(std::string_view s, std::string_view t);
/// Null without options.
const std::string* PickNearestStringInArray(std::span<const std::string> options,
                                            std::string_view desired);
/// The place of the option that was meant, or -1. Whole words that occur in a name count much.
int ClosestToUserString(std::string_view inUserString, std::span<const std::string> inOptions);

}  // namespace String_Extensions
