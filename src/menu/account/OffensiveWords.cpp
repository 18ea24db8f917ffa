#include "menu/account/OffensiveWords.h"

#include <re2/re2.h>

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
    "raghead retard rimjob salope scheisse schlampe schlong schwuchtel scrotum shemale shit "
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

/// Any of the words. `between` may stand before each of their letters.
std::string Words(std::string_view between = "") {
  std::string pattern;
  for (const char letter : kWords) {
    pattern += letter == ' ' ? "|" : fmt::format("(?:{}{})+", between, LookAlikes(letter));
  }
  return "(?:" + pattern + ")";
}
}  // namespace

bool HasOffensiveWord(std::string_view text) {
  // As in SushiTime, which reads as two words. In ShItHead and fUcKeR capitals only disguise one.
  static const RE2 secondWord(R"((\p{Ll}{2})(\p{Lu}))");
  static const RE2 blank(R"([\s\p{Z}]+)");
  // Harshit, Akshit and Dikshit, Rishit and Kshitij, Yamashita, Shiitake and Zhitao, Yoshito and
  // Toshiteru, Yoshitsune and Ishitsuka, Lifshitz and Lipshitz.
  static const RE2 harmless(
      "[ai][rk]sh[i1]t|rishit|kshitij|[sz]h[i1]+t[a@4]|[ty]oshit[eo]|[io]shitsu|li[fp]shitz|"
      "shi ting|scunthorpe");
  // Letters may be set apart, but Thomas Lutz and Jack Cassidy have done nothing of the kind: what
  // is put together begins with one word and ends with another.
  static const RE2 offensive(Words() + "|(?:^|\\PL)" + Words(" ?") +
                             "(?:e?r|ing|ed|y|head|face|off|you)?s?(?:\\PL|$)");
  std::string name(text);
  RE2::GlobalReplace(&name, secondWord, "\\1 \\2");
  name = Alphabet::ToLower(name);
  RE2::GlobalReplace(&name, blank, " ");
  RE2::GlobalReplace(&name, harmless, "-");
  return RE2::PartialMatch(name, offensive);
}
