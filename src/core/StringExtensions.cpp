/*
 * Cuts, reshapes and compares UTF-8 texts. What depends on character classes or counts goes
 * through Characters into UTF-32, works there on whole code points and returns through Utf8;
 * searches for tokens and slashes work on the bytes. From and After settle what a failed search
 * returns, ExtensionOf and WithExtension carry the path functions, and LevenshteinDistance over
 * lowered texts drives both guessing functions.
 */
#include "core/StringExtensions.h"

#include <unicode/uchar.h>
#include <unicode/unistr.h>

#include <numeric>

#include "engine/Log.h"
#include "engine/Random.h"

namespace {
// One element for each code point, so a combining accent counts on its own. ICU reads malformed
// UTF-8 as U+FFFD.
std::u32string Characters(std::string_view text) {
  const auto unicode = icu::UnicodeString::fromUTF8({text.data(), int32_t(text.size())});
  std::u32string characters(size_t(unicode.countChar32()), U'\0');
  // Has to start as success: ICU functions do nothing when handed a code that already holds a
  // failure.
  UErrorCode error = U_ZERO_ERROR;
  unicode.toUTF32(reinterpret_cast<UChar32*>(characters.data()), int32_t(characters.size()), error);
  return characters;
}

std::string Utf8(std::u32string_view characters) {
  std::string text;
  icu::UnicodeString::fromUTF32(reinterpret_cast<const UChar32*>(characters.data()),
                                int32_t(characters.size()))
      .toUTF8String(text);
  return text;
}

// Maps one code point to one, so the number of characters stays the same.
std::string Lower(std::string_view text) {
  std::u32string characters = Characters(text);
  for (char32_t& c : characters) c = char32_t(u_tolower(UChar32(c)));
  return Utf8(characters);
}

bool IsUpper(char32_t c) {
  return u_isupper(UChar32(c));
}
bool IsLower(char32_t c) {
  return u_islower(UChar32(c));
}
bool IsLetter(char32_t c) {
  return u_isalpha(UChar32(c));
}
bool IsDigit(char32_t c) {
  return u_isdigit(UChar32(c));
}
bool IsSpace(char32_t c) {
  return u_isUWhiteSpace(UChar32(c));
}
// Symbols are no punctuation here: "-" and "!" count, "+" and "$" don't.
bool IsPunctuation(char32_t c) {
  return u_ispunct(UChar32(c)) && !(U_MASK(u_charType(UChar32(c))) & U_GC_S_MASK);
}

template <class Keep>
std::string Filter(std::string_view text, Keep keep) {
  std::u32string characters = Characters(text);
  std::erase_if(characters, [&](char32_t c) { return !keep(c); });
  return Utf8(characters);
}

// Callers pass the result of find or rfind unchecked; npos keeps the whole text.
std::string From(std::string_view text, size_t place) {
  return std::string(place == std::string_view::npos ? text : text.substr(place));
}

std::string After(std::string_view text, size_t place, size_t length) {
  // npos is ruled out first, because adding to it would wrap around. The strict comparison keeps a
  // text that ends with the token: for "a=" and "=", 1 + 1 isn't below 2.
  const bool found = place != std::string_view::npos && place + length < text.size();
  return std::string(found ? text.substr(place + length) : text);
}

/// Where the extension begins, its dot included.
size_t ExtensionOf(std::string_view path) {
  const size_t name = path.rfind('/') + 1;  // none: 0
  const size_t dot = path.rfind('.');
  // A dot before the last slash belongs to a folder: in "v1.2/readme" the dot is at 2 and the name
  // begins at 5, so there is no extension. A leading dot counts, which makes ".env" all extension.
  return dot == std::string_view::npos || dot < name ? path.size() : dot;
}

// `old` brings its own dot or is empty. The replacement may come either way: "png" and ".png" both
// add ".png".
std::string WithExtension(std::string path, std::string_view old, std::string_view replacement) {
  if (replacement.empty()) return path + std::string(old);
  return path + (replacement.front() == '.' ? "" : ".") + std::string(replacement);
}

// Neighbouring separators give empty pieces, and even an empty text gives one. The pieces are
// views into `text`, which has to outlive them.
std::vector<std::string_view> Split(std::string_view text, char at) {
  std::vector<std::string_view> pieces;
  for (size_t begin = 0;;) {
    const size_t end = std::min(text.find(at, begin), text.size());
    pieces.push_back(text.substr(begin, end - begin));
    if (end == text.size()) return pieces;
    begin = end + 1;
  }
}
}  // namespace

namespace String_Extensions {

std::string RemoveSuffix(std::string_view text, std::string_view suffix) {
  return std::string(text.ends_with(suffix) ? text.substr(0, text.size() - suffix.size()) : text);
}
std::string RemovePrefix(std::string_view text, std::string_view prefix) {
  return std::string(text.starts_with(prefix) ? text.substr(prefix.size()) : text);
}
std::string RemoveUpTo(std::string_view text, std::string_view token) {
  return From(text, text.find(token));
}
std::string RemoveUpToLast(std::string_view text, std::string_view token) {
  return From(text, text.rfind(token));
}
std::string RemoveUpToAndIncluding(std::string_view text, std::string_view token) {
  return After(text, text.find(token), token.size());
}
std::string RemoveUpToAndIncludingLast(std::string_view text, std::string_view token) {
  return After(text, text.rfind(token), token.size());
}
std::string RemoveFromStartingAt(std::string_view text, std::string_view slice) {
  // When nothing is found, npos serves as the length and keeps everything.
  return std::string(text.substr(0, text.find(slice)));
}
std::string RemoveAll(std::string_view text, std::string_view token) {
  std::string rest(text);
  // An empty token is found at once and erases nothing, so the loop below would never end.
  if (token.empty()) return rest;
  // The search goes on from the gap, not from before it, so a token formed by the closing gap can
  // stay: "aabb" without "ab" leaves "ab".
  for (size_t at = 0; (at = rest.find(token, at)) != rest.npos;) rest.erase(at, token.size());
  return rest;
}

std::string Trim(std::string_view text) {
  const std::u32string characters = Characters(text);
  const auto first = std::ranges::find_if_not(characters, IsSpace);
  // base() lies one past the last character to keep. In a text of nothing but white space, `first`
  // is the end and `last` the beginning, hence the test below.
  const auto last = std::find_if_not(characters.rbegin(), characters.rend(), IsSpace).base();
  return first < last ? Utf8({first, last}) : "";
}

std::string RemoveCloneSuffix(std::string_view text) {
  return RemoveSuffix(text, "(Clone)");
}
bool EndsWithInsensitive(std::string_view text, std::string_view suffix) {
  return Lower(text).ends_with(Lower(suffix));
}
// Comparing code points keeps a character's bytes together: "é" and "è" share their first byte,
// but not a prefix.
std::string LongestSharedPrefixWith(std::string_view text, std::string_view other) {
  const std::u32string a = Characters(text), b = Characters(other);
  const auto end = std::mismatch(a.begin(), a.end(), b.begin(), b.end()).first;
  return Utf8({a.data(), size_t(end - a.begin())});
}

std::string RemoveFileName(std::string_view path) {
  return std::string(path.substr(0, path.rfind('/')));
}
std::string GetFileName(std::string_view path) {
  // Without a slash, npos + 1 wraps to 0 and the whole path is the name.
  return std::string(path.substr(path.rfind('/') + 1));
}
std::string RemoveExtension(std::string_view path) {
  return std::string(path.substr(0, ExtensionOf(path)));
}
// "art/card.png" with "_big" gives "art/card_big.png", and with "jpg" as replacement
// "art/card_big.jpg".
std::string AddSuffixToFileName(std::string_view path, std::string_view suffix,
                                std::string_view replacementExtension) {
  return WithExtension(RemoveExtension(path) + std::string(suffix), path.substr(ExtensionOf(path)),
                       replacementExtension);
}
// The suffix is looked for once the extension is off; if it isn't there, the extension may still
// be replaced.
std::string RemoveSuffixFromFileName(std::string_view path, std::string_view suffix,
                                     std::string_view replacementExtension) {
  return WithExtension(RemoveSuffix(RemoveExtension(path), suffix), path.substr(ExtensionOf(path)),
                       replacementExtension);
}

std::string FriendlyFormat(std::string_view text) {
  const std::u32string characters = Characters(UppercaseFirst(text));
  std::u32string spaced;
  for (size_t i = 0; i < characters.size(); ++i) {
    const char32_t c = characters[i];
    // Only a small letter followed by a capital or a digit opens a gap, so runs stay together:
    // "HPMax20" reads "HPMax 20".
    if (i > 0 && IsLower(characters[i - 1]) && (IsUpper(c) || IsDigit(c))) spaced += U' ';
    spaced += c;
  }
  return Utf8(spaced);
}

std::string SplitCamelCase(std::string_view text) {
  std::u32string spaced;
  for (char32_t c : Characters(text)) {
    // Small means a to z here, so digits and accented letters get a space too.
    if (c < U'a' || c > U'z') spaced += U' ';
    spaced += c;
  }
  return Utf8(spaced);
}

std::string UppercaseFirst(std::string_view text) {
  std::u32string characters = Characters(text);
  if (!characters.empty()) characters[0] = char32_t(u_toupper(UChar32(characters[0])));
  return Utf8(characters);
}

std::string MakeCommaDelineatedList(std::span<const std::string> texts) {
  std::string list;
  for (size_t i = 0; i < texts.size(); ++i) {
    if (i > 0) list += i + 1 == texts.size() ? " and " : ", ";
    list += texts[i];
  }
  return list;
}

std::string Splice(std::string_view text, int lineLength) {
  std::string spliced;
  int count = 0, lastLine = 0, words = 0;
  for (std::string_view word : Split(text, ' ')) {
    // Skipping the empty pieces folds repeated spaces into one separator.
    if (word.empty()) continue;
    count += int(Characters(word).size()) + 1;
    const int line = lineLength == 0 ? 0 : lineLength == -1 ? words : count / lineLength;
    if (words++ > 0) spliced += line == lastLine ? " " : "\n";
    lastLine = line;
    spliced += word;
  }
  return spliced;
}

std::string SimplifyWordProcessorPunctuation(std::string_view text) {
  const std::u32string characters = Characters(text);
  std::u32string plain;
  for (size_t i = 0; i < characters.size(); ++i) {
    const char32_t c = characters[i], next = i + 1 < characters.size() ? characters[i + 1] : U'\0';
    // Either order of the pair becomes one line end. This has to come before the test for a lone
    // '\r', which would leave the '\n' to be added again.
    if ((c == U'\n' && next == U'\r') || (c == U'\r' && next == U'\n')) {
      plain += U'\n';
      ++i;
    } else if (c == U'\r') {
      plain += U'\n';
    } else if (c == 0xFFFD || c == 0x2019 || c == U'`') {
      plain += U'\'';
    } else if (c == 0x201C || c == 0x201D) {
      plain += U'"';
    } else {
      plain += c;
    }
  }
  return Utf8(plain);
}

std::string GetEscapeSequence(char16_t character) {
  return fmt::format("\\u{:04X}", int(character));
}

bool IsAllCaps(std::string_view text) {
  const std::u32string letters = Characters(
      Filter(text, [](char32_t c) { return !IsPunctuation(c) && !IsDigit(c) && !IsSpace(c); }));
  // "123!" has nothing left and is not all caps. Symbols aren't filtered out, so "A+B" fails at
  // the "+".
  return !letters.empty() && std::all_of(letters.begin(), letters.end(), IsUpper);
}

std::string RemoveNonNumeric(std::string_view text) {
  // Every dot stays and a minus sign goes: "-1.5kg" reads "1.5".
  return Filter(text, [](char32_t c) { return c == U'.' || (c >= U'0' && c <= U'9'); });
}
std::string RemoveWhitespace(std::string_view text) {
  return Filter(text, [](char32_t c) { return !IsSpace(c); });
}

// Digits are cut at the end only: "(Deck-12!)" gives "(", "Deck" and "-12!)". The front is scanned
// first, so punctuation alone all goes to `prefix`.
void GetAlphaTrimPunctuationAndDigits(std::string_view text, std::string& prefix,
                                      std::string& alpha, std::string& suffix) {
  const std::u32string characters = Characters(text);
  size_t begin = 0, end = characters.size();
  while (begin < end && IsPunctuation(characters[begin])) ++begin;
  while (end > begin && (IsPunctuation(characters[end - 1]) || IsDigit(characters[end - 1]))) --end;
  const std::u32string_view all = characters;
  prefix = Utf8(all.substr(0, begin));
  alpha = Utf8(all.substr(begin, end - begin));
  suffix = Utf8(all.substr(end));
}

int CountWords(std::string_view text) {
  const std::u32string characters = Characters(text);
  int count = characters.size() > 2 ? 1 : 0;
  for (size_t i = 1; i < characters.size(); ++i) {
    const char32_t c = characters[i];
    // Counts steps from white space into a word, so double spaces add nothing, nor does a word
    // that starts with a symbol such as "+".
    count += IsSpace(characters[i - 1]) && (IsLetter(c) || IsDigit(c) || IsPunctuation(c));
  }
  return count;
}

std::string GetFirstLettersOfWords(std::string_view text, int count, bool pad) {
  std::u32string letters;
  bool expected = true;
  for (char32_t c : Characters(text)) {
    if (int(letters.size()) >= count) break;
    if (IsSpace(c)) {
      // Stays set past digits and punctuation until a letter comes: "3rd (big) Zip" gives "rbz".
      expected = true;
    } else if (expected && IsLetter(c)) {
      letters += char32_t(u_tolower(UChar32(c)));
      expected = false;
    }
  }
  while (pad && int(letters.size()) < count) letters += char32_t(RandomChar());
  return Utf8(letters);
}

char RandomChar() {
  return char('a' + Random::Current().Int(0, 26));
}

int CharacterUseCount(std::string_view text, char32_t character) {
  const std::u32string characters = Characters(text);
  // The empty case has to be caught, since begin() + 1 would lie beyond the end.
  return characters.empty() ? 0
                            : int(std::count(characters.begin() + 1, characters.end(), character));
}

int LevenshteinDistance(std::string_view s, std::string_view t) {
  const std::u32string a = Characters(s), b = Characters(t);
  // Holds a single row of the distance table: row[j] is the distance from the part of `s` read so
  // far to the first j characters of `t`. The extra place is for none of them, so back() also
  // works for an empty `t`.
  std::vector<int> row(b.size() + 1);
  std::iota(row.begin(), row.end(), 0);
  for (size_t i = 1; i <= a.size(); ++i) {
    int diagonal = std::exchange(row[0], int(i));
    for (size_t j = 1; j <= b.size(); ++j) {
      const int substituted = diagonal + (a[i - 1] != b[j - 1]);
      diagonal = row[j];
      // row[j] still belongs to the previous round, row[j - 1] already to this one; `diagonal`
      // saved the value that was overwritten in between.
      row[j] = std::min({row[j] + 1, row[j - 1] + 1, substituted});
    }
  }
  return row.back();
}

const std::string* PickNearestStringInArray(std::span<const std::string> options,
                                            std::string_view desired) {
  const std::string wanted = Lower(desired);
  const auto distance = [&](const std::string& option) {
    return LevenshteinDistance(Lower(option), wanted);
  };
  // Among equally near options the first wins. The result points into `options` and lives no
  // longer than they do.
  const auto nearest = std::min_element(
      options.begin(), options.end(), [&](auto& a, auto& b) { return distance(a) < distance(b); });
  return nearest == options.end() ? nullptr : &*nearest;
}

int ClosestToUserString(std::string_view inUserString, std::span<const std::string> inOptions) {
  if (inUserString.empty() || inOptions.empty()) return -1;
  constexpr int kWordHit = 15;
  const std::string typed = Lower(inUserString);
  // These are views into `typed`, which has to stay unchanged. A double space gives an empty word,
  // found in every name, which shifts all scores alike.
  const std::vector<std::string_view> words = Split(typed, ' ');
  int best = -1, bestScore = 0;
  std::string winner, names;
  for (size_t i = 0; i < inOptions.size(); ++i) {
    const std::string name = Lower(inOptions[i]);
    names += name + "\n";
    const auto hits = std::count_if(words.begin(), words.end(), [&](std::string_view word) {
      return name.find(word) != std::string::npos;
    });
    // The lowest score wins. For "fire deck", "Fire Mage Deck" scores 5 - 2 * 15 = -25 and beats
    // "Dire Deck" with 1 - 15 = -14. A word also hits inside a longer one.
    const int score = LevenshteinDistance(typed, name) - kWordHit * int(hits);
    // The first option is taken whatever its score, which may be positive; later a tie keeps the
    // earlier one.
    if (best < 0 || score < bestScore) {
      best = int(i);
      bestScore = score;
      winner = name;
    }
  }
  LogInfo("Interpreted {} as {} [dist: {}]\nAll Options:\n{}", inUserString, winner, bestScore,
          names);
  return best;
}

}  // namespace String_Extensions
