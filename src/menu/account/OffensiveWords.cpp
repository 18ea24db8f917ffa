#include "menu/account/OffensiveWords.h"

#include <re2/re2.h>

#include "core/StringExtensions.h"
#include "engine/device/Alphabet.h"

namespace {
// Found anywhere in a name, with blanks or without.
constexpr std::string_view kWords =
    "arsehole arschloch asshole bastard bellend bitch blowjob bollock bukkake bullshit "
    "buttplug cabron clitoris cocksuck cojones cumshot cunnilingus cunt deepthroat "
    "dickhead dildo dipshit douchebag dumbass ejaculat enculer faggot felch fellatio "
    "fotze fuck fudgepack gangbang gilipollas handjob hitler horseshit hurensohn incest "
    "jackass jerkoff jizz kanake knobend kurwa masturbat miststueck motherfuck nigga "
    "nigger nutsack orgasm pedophile pendejo penis pimmel pissoff porn pussy "
    "putain queef raghead retard rimjob salope schlampe schwuchtel scrotum shemale "
    "shitface shithead shitty siegheil slut smegma spastic swastika testicle tosser "
    "towelhead tranny vagina wanker wetback whore wichser";
// These also stand inside of harmless names: Chinchilla, Goo King, Nina Zimmermann, Therapist,
// Kinoshita.
constexpr std::string_view kWholeWords = "chink gook nazi rapist shit";

/// What else is read as this letter. Each may be repeated.
std::string LookAlikes(char letter) {
  switch (letter) {
    case 'a':
      return "[a@4]+";
    case 'i':
      return "[i1]+";
    case 'e':
      return "[e3]+";
    case 'o':
      return "[o0]+";
    case 'l':
      return "[l1]+";
    case 's':
      return "[s$52z]+";
    case 't':
      return "[t+7]+";
    case 'c':
    case 'k':
      return "(?:ck|[ckq])+";
    case 'g':
      return "[g6]+";
    case 'b':
      return "[b8]+";
    case 'f':
      return "(?:ph|f)+";
    default:
      return std::string(1, letter) + "+";
  }
}

/// Any of the words.
std::string PatternOf(std::string_view words) {
  std::string pattern;
  for (const char letter : words) pattern += letter == ' ' ? "|" : LookAlikes(letter);
  return "(?:" + pattern + ")";
}
}  // namespace

bool HasOffensiveWord(std::string_view text) {
  static const RE2 within(PatternOf(kWords));
  static const RE2 first("^" + PatternOf(kWords));
  static const RE2 last(PatternOf(kWords) + "$");
  static const RE2 whole("^" + PatternOf(kWholeWords) + "$");
  static const RE2 word("([^\\s\\p{Z}]+)");
  const std::string name = Alphabet::ToLower(text);
  if (RE2::PartialMatch(name, within)) return true;
  // Over several words it begins or ends with one of them, unlike in Rabbit Champ or Vince Stone.
  std::string before, after = String_Extensions::RemoveWhitespace(name);
  if (RE2::PartialMatch(after, whole)) return true;
  re2::StringPiece rest(name);
  for (std::string next; RE2::FindAndConsume(&rest, word, &next);) {
    if (RE2::PartialMatch(next, whole) || RE2::PartialMatch(after, first)) return true;
    before += next;
    after.erase(0, next.size());
    if (RE2::PartialMatch(before, last)) return true;
  }
  return false;
}
