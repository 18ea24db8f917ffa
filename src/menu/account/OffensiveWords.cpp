#include "menu/account/OffensiveWords.h"

#include <re2/re2.h>

#include "core/StringExtensions.h"
#include "engine/device/Alphabet.h"

namespace {
// Chosen so that few harmless names hold one: "chink" would forbid Chinchilla, "nazi" Ignazio. A
// capital is read as this letter alone.
constexpr std::string_view kWords =
    "arrombad arschgeige arschgesicht arschkriech arschloch arsehole arselick arsewipe "
    "asshat asshole asslick asswipe ballsack bastard bestiality blowjob blyat bollock "
    "branleur buceta bukkake bullcrap butthole buttplug cabron cameltoe caralho cazzo "
    "chingada chuj chupapol circlejerk clitoris cocksuck cojones connard connasse cornhole "
    "couille creampie cumshot cunnilingus Cunt deepthroat dickface dickhead dickwad dildo "
    "doggystyle douchebag drecksau dreckskerl dumbass ejaculat enculer enfoire faggot "
    "fellatio ficken ficker filhodaput fingerbang footjob fotze fuck fudgepack gangbang "
    "gangrape gaylord gilipoll handjob hijodeput hitler hurenkind hurensohn jackass jackoff "
    "jerkoff jigaboo jizz kanake kankerhoer klootzak knobend knobhead kurwa kutwijf maricon "
    "masturbat mierda minchia missgeburt miststueck molester mongoloid muffdive muschi "
    "nazischwein neonazi neuken nigga nigger nignog nutsack nuttensohn nympho orgasm orospu "
    "paedophil pedophil pendejo penis petasse phonesex pidoras pierdol pimmel pisshead "
    "pissoff pizda poontang porno pouffiasse prostitut pubichair pussy putain puttana queef "
    "raghead retard rimjob salope scheisse schlampe schlong schwuchtel scrotum shemale "
    "siegheil siktir skurwysyn slut smegma sodomize spastic splooge stronz swastika "
    "testicle titten titties tosser towelhead tranny trouducul twatface upskirt vaffancul "
    "vagina vulva wanker wetback whitepower whore wichser wifebeater wixer yarrak zigeuner "
    "zoophil zorra";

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
      return std::string(1, char(std::tolower(uint8_t(letter)))) + "+";
  }
}

std::string Pattern() {
  std::string pattern;
  for (const char letter : kWords) pattern += letter == ' ' ? "|" : LookAlikes(letter);
  // This one also ends many names, as Harshit, Akshit and Dikshit, or stands in Yamashita.
  pattern += "|(?:^|[^rk]|(?:^|[^ai])[rk])";
  for (const char letter : std::string_view("shit")) pattern += LookAlikes(letter);
  return pattern + "(?:[^a@4]|$)";
}
}  // namespace

bool HasOffensiveWord(std::string_view text) {
  static const RE2 pattern(Pattern());
  static const RE2 blank(R"([\s\p{Z}]+)");
  std::string rest = Alphabet::ToLower(text);
  RE2::GlobalReplace(&rest, blank, " ");
  // Letters may be set apart, but Thomas Lutz has done nothing of the kind: what is put together
  // begins with a word.
  for (size_t end; !rest.empty(); rest.erase(0, end == rest.npos ? end : end + 1)) {
    end = rest.find(' ');
    const std::string spelled = String_Extensions::RemoveWhitespace(rest);
    if (RE2::PartialMatch(rest.substr(0, end), pattern) ||
        pattern.Match(spelled, 0, spelled.size(), RE2::ANCHOR_START, nullptr, 0)) {
      return true;
    }
  }
  return false;
}
