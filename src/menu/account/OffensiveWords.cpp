#include "menu/account/OffensiveWords.h"

#include <re2/re2.h>

#include "core/StringExtensions.h"
#include "engine/device/Alphabet.h"

namespace {
// Short words that stand inside of harmless ones are left out.
constexpr std::string_view kWords =
    "arsehole arschloch asshole bastard bellend bitch blowjob bollock bukkake bullshit "
    "buttplug cabron chink clitoris cocksuck cojones cumshot cunnilingus cunt deepthroat "
    "dickhead dildo dipshit douchebag dumbass ejaculat enculer faggot felch fellatio "
    "fotze fuck fudgepack gangbang gilipollas gook handjob hitler hurensohn incest "
    "jackass jerkoff jizz kanake knobend kurwa masturbat miststueck motherfuck nazi nigga "
    "nigger nutsack orgasm pedophile pendejo penis pimmel pissoff polack porn pussy "
    "putain queef raghead rapist retard rimjob salope schlampe schwuchtel scrotum shemale "
    "shit siegheil slut smegma spastic swastika testicle tosser towelhead tranny vagina "
    "wanker wetback whore wichser";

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

std::string Pattern() {
  std::string pattern;
  for (const char letter : kWords) pattern += letter == ' ' ? "|" : LookAlikes(letter);
  return pattern;
}
}  // namespace

bool HasOffensiveWord(std::string_view text) {
  static const RE2 words(Pattern());
  return RE2::PartialMatch(Alphabet::ToLower(String_Extensions::RemoveWhitespace(text)), words);
}
