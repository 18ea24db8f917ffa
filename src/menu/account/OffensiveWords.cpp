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

const std::string kBlank = "[\\s\\p{Z}]";

/// Any of the words, also with blanks between the letters if `spaced`.
std::string PatternOf(std::string_view words, bool spaced = false) {
  std::string pattern;
  for (const char letter : words) {
    if (letter == ' ') {
      pattern += '|';
    } else {
      pattern += spaced ? "(?:" + LookAlikes(letter) + kBlank + "*)+" : LookAlikes(letter);
    }
  }
  return "(?:" + pattern + ")";
}
}  // namespace

bool HasOffensiveWord(std::string_view text) {
  static const RE2 within(PatternOf(kWords));
  // Over several words it begins or ends with one of them, unlike in Rabbit Champ or Vince Stone.
  static const std::string spaced = PatternOf(kWords, true);
  static const RE2 across("(?:^|" + kBlank + ")" + spaced + "|" + spaced + "(?:$|" + kBlank + ")");
  static const RE2 alone("(?:^|\\s)" + PatternOf(kWholeWords) + "(?:$|\\s)");
  const std::string name = Alphabet::ToLower(text);
  return RE2::PartialMatch(name, within) || RE2::PartialMatch(name, across) ||
         RE2::PartialMatch(name, alone) ||
         RE2::FullMatch(String_Extensions::RemoveWhitespace(name), alone);
}
