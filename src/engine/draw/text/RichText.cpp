/*
 * Turns UTF-8 text with tags into UTF-16 signs, runs of equal look, link targets and, for each
 * sign, the byte it came from. `Parser` goes through the text once: `Tag` tries each `<`, and
 * whatever isn't a tag goes through `Sign` as letters. Tags change counters and stacks, `Update`
 * folds these into the present look, and the next `Append` starts a run if that look differs from
 * the last. `EscapeMarkup` prepares foreign text so that its `<` stays a letter here.
 */
#include "engine/draw/text/RichText.h"

#include <unicode/ubidi.h>
#include <unicode/uchar.h>
#include <unicode/unistr.h>
#include <unicode/ustring.h>
#include <unicode/utf16.h>
#include <unicode/utf8.h>

#include <algorithm>
#include <charconv>

#include "engine/Letters.h"
#include "engine/draw/text/Look.h"
#include "engine/draw/text/TextLayout.h"

namespace {
// Icons count as letters where lines are broken: a price stays with its coin.
constexpr char16_t kIconSign = 0xE000;
// Stands between `<` and the name in escaped text, so that the name matches no tag.
constexpr std::string_view kWordJoinerBytes = "\u2060";
// Texts of the game ask for sizes from 12 units, some of them for other canvases than ours.
constexpr float kSmallest = 25, kLargest = 400;

// Quotes come off only as an equal pair. The size check keeps a single quote from serving as both
// ends.
std::string_view Unquote(std::string_view value) {
  if (value.size() >= 2 && (value[0] == '"' || value[0] == '\'') && value.back() == value[0])
    return value.substr(1, value.size() - 2);
  return value;
}

/// The value of `name` among `a=b c="d e"`.
std::string_view Attribute(std::string_view list, std::string_view name) {
  // For ` name=coin color="ink 28%"` the first round compares `name` and moves on to the blank
  // after `coin`. The second finds the quote, so the value runs to its partner and may hold
  // blanks. An unclosed quote takes the rest of the list.
  for (size_t at = 0; at < list.size();) {
    if (list[at] == ' ') {
      ++at;
      continue;
    }
    const size_t equals = list.find('=', at);
    if (equals == list.npos) break;
    size_t end = equals + 1;
    if (end < list.size() && (list[end] == '"' || list[end] == '\'')) {
      end = list.find(list[end], end + 1);
      end = end == list.npos ? list.size() : end + 1;
    } else {
      end = std::min(list.find(' ', end), list.size());
    }
    if (SameLetters(list.substr(at, equals - at), name))
      return Unquote(list.substr(equals + 1, end - equals - 1));
    at = end;
  }
  return {};
}

// "150%" gives 150 and the unit "%", "40" an empty unit. Infinity and NaN are refused, since
// clamping can't mend a NaN.
bool ParseNumber(std::string_view text, float& number, std::string_view& unit) {
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (error != std::errc() || !std::isfinite(number)) return false;
  unit = text.substr(end - text.data());
  return true;
}

class Parser {
 public:
  // Looks into `text` without copying it, so the text must last until `Run` is done. `capitals` is
  // the locale for `u_strToUpper`, or null to leave letters as they are.
  Parser(std::string_view text, const char* capitals, RichText& out)
      : _text(text), _out(out), _capitals(capitals) {}

  void Run(bool plain) {
    while (_at < _text.size()) {
      if (_text[_at] == '<' && !plain && Tag()) continue;
      Sign();
    }
    // One entry more than there are signs, so that the end of the last sign has a place in the
    // source too.
    _out.source.push_back(uint32_t(_text.size()));
  }

 private:
  // Runs begin here and not at the tags, so an empty `<b></b>` leaves no run behind and doesn't
  // split the text around it.
  void Append(char16_t sign, size_t from) {
    if (_out.runs.empty() || _changed) {
      _run.start = uint32_t(_out.signs.size());
      if (_out.runs.empty() || !SameLook(_out.runs.back())) _out.runs.push_back(_run);
      _changed = false;
    }
    _out.signs.push_back(sign);
    _out.source.push_back(uint32_t(from));
  }

  // Compares all but the start. An icon never joins the run before it: two equal coins in a row
  // stay two runs.
  bool SameLook(const RichText::Run& last) const {
    RichText::Run run = _run;
    run.start = last.start;
    return run == last && !run.icon;
  }

  void AppendCodePoint(UChar32 sign, size_t from) {
    // Other lower-case ASCII letters take the short way below. With the locale "tr", i becomes
    // U+0130 here.
    if (_capitals && (sign >= 0x80 || sign == 'i')) {
      // Some letters become two, like the German sharp s, and the Turkish i keeps its dot.
      UChar one[2], upper[8];
      int32_t length = 0;
      U16_APPEND_UNSAFE(one, length, sign);
      UErrorCode error = U_ZERO_ERROR;
      const int32_t count = u_strToUpper(upper, 8, one, length, _capitals, &error);
      if (U_SUCCESS(error)) {
        // All signs made from one letter point to the same byte: a sharp s gives S and S, both
        // with its `from`. Should ICU fail, the letter goes on below.
        for (int32_t i = 0; i < count; ++i) Append(upper[i], from);
        return;
      }
    }
    if (_capitals && sign >= 'a' && sign <= 'z') sign -= 32;
    if (sign > 0xFFFF) {
      Append(U16_LEAD(sign), from);
      Append(U16_TRAIL(sign), from);
    } else {
      Append(char16_t(sign), from);
    }
  }

  // Takes one code point and always moves `_at` on, which is what lets `Run` come to an end.
  void Sign() {
    const size_t from = _at;
    UChar32 sign;
    // One broken byte after another gives one replacement sign each, as in browsers.
    U8_NEXT_OR_FFFD(reinterpret_cast<const uint8_t*>(_text.data()), _at, _text.size(), sign);
    // Of "\r\n" the first is dropped and the second makes the line break; a lone "\r" becomes one
    // itself.
    if (sign == '\r') {
      if (_at < _text.size() && _text[_at] == '\n') return;
      sign = '\n';
    }
    if (sign == 0x85 || sign == 0x2028 || sign == 0x2029) sign = '\n';
    if (sign == '\t') sign = ' ';
    if (sign != '\n' && (sign < 0x20 || (sign >= 0x7F && sign < 0xA0))) return;
    AppendCodePoint(sign, from);
    // `EscapeMarkup` puts one there.
    while (sign == '<' && _text.substr(_at).starts_with(kWordJoinerBytes))
      _at += kWordJoinerBytes.size();
  }

  /// Reads the tag at the present place. False, and nothing happened, when it isn't one.
  bool Tag() {
    // Another `<` or a line break before the `>` means this is no tag: in "a < b <i>c</i>" the
    // first `<` stays a letter.
    const size_t end = _text.find_first_of("<>\n", _at + 1);
    if (end == _text.npos || _text[end] != '>') return false;
    std::string_view body = _text.substr(_at + 1, end - _at - 1);
    const bool closes = body.starts_with('/');
    if (closes) body.remove_prefix(1);
    const std::string_view name = body.substr(0, body.find_first_of("= "));
    std::string_view rest = body.substr(name.size());
    const std::string_view value = rest.starts_with('=') ? Unquote(rest.substr(1)) : "";
    const size_t from = _at, after = end + 1;
    // Set before the call because `OpenStyle` looks at what follows the tag. If the tag is
    // refused, it goes back and `Sign` shows the `<`.
    _at = after;
    if (closes ? Close(name) : Open(name, value, rest, from)) return true;
    _at = from;
    return false;
  }

  // Must return false before it changes anything, since the tag is then shown as text. `from` is
  // the byte of its `<`, to which icons and names put in here point.
  bool Open(std::string_view name, std::string_view value, std::string_view rest, size_t from) {
    if (SameLetters(name, "b")) return Switch(_bold, 1);
    if (SameLetters(name, "i")) return Switch(_italic, 1);
    if (SameLetters(name, "s")) return Switch(_struck, 1);
    if (SameLetters(name, "style")) return OpenStyle(value, from);
    if (SameLetters(name, "sprite")) {
      // With `<sprite="x" name="coin">` the list begins with the equals sign; that part counts as
      // an attribute without a name and is passed over.
      std::string_view picture = Attribute(rest, "name");
      if (picture.empty()) return false;
      Color color;
      const bool hasColor = ParseColor(Attribute(rest, "color"), color);
      AppendIcon(FindTextIcon(picture), from, hasColor ? &color : nullptr,
                 Attribute(rest, "tint") == "1");
      return true;
    }
    if (SameLetters(name, "color")) {
      Color color;
      if (!ParseColor(value, color)) return false;
      _colors.push_back(color);
      return Update();
    }
    if (SameLetters(name, "link")) {
      if (value.empty()) return false;
      // Each opening gets its own index, even for a target seen before, so neighbouring links
      // don't merge into one run.
      _run.link = int(_out.links.size());
      _out.links.emplace_back(value);
      return _changed = true;
    }
    float number;
    std::string_view unit;
    if (SameLetters(name, "size") && ParseNumber(value, number, unit)) {
      // "150%" and "1.5em" both give a share of 1.5 and no units. A bare "12" gives the share 1
      // and, clamped, 25 units.
      if (unit == "%") number /= 100;
      if (unit == "%" || unit == "em")
        _sizes.push_back({std::clamp(number, 0.1f, 10.f), 0});
      else if (unit.empty())
        _sizes.push_back({1, std::clamp(number, kSmallest, kLargest)});
      else
        return false;
      return Update();
    }
    if (SameLetters(name, "font-weight") && ParseNumber(value, number, unit) && unit.empty()) {
      _weights.push_back(int(std::clamp(number, 1.f, 1000.f)));
      return Update();
    }
    return false;
  }

  // A closing tag of a known name is swallowed even when nothing is open.
  bool Close(std::string_view name) {
    if (SameLetters(name, "b")) return Switch(_bold, -1);
    if (SameLetters(name, "i")) return Switch(_italic, -1);
    if (SameLetters(name, "s")) return Switch(_struck, -1);
    if (SameLetters(name, "color")) return Pop(_colors);
    if (SameLetters(name, "size")) return Pop(_sizes);
    if (SameLetters(name, "font-weight")) return Pop(_weights);
    if (SameLetters(name, "link")) {
      _run.link = -1;
      return _changed = true;
    }
    if (!SameLetters(name, "style")) return false;
    if (_styles.empty()) return true;
    const auto [bold, colors] = _styles.back();
    _styles.pop_back();
    _bold -= bold;
    // Also drops colours opened inside the style and left open. With one colour before the style,
    // one from it and one inside, three go back to one. `min` keeps the stack from growing when
    // colours inside were closed too often.
    _colors.resize(std::min(_colors.size(), colors));
    return Update();
  }

  bool OpenStyle(std::string_view name, size_t from) {
    // `find` would look through all that follows.
    constexpr std::string_view kClose = "</style>";
    // An empty pair is told by the closing tag following at once. That tag isn't consumed here:
    // `Run` reads it next, and `Close` takes the style off again.
    const bool empty = SameLetters(_text.substr(_at, kClose.size()), kClose);
    static const MarkupStyle none;
    const MarkupStyle* found = FindMarkupStyle(name);
    const MarkupStyle& style = found ? *found : none;
    // Pushed for unknown names as well, so that their closing tag doesn't end an outer style.
    _styles.push_back({style.bold, _colors.size()});
    _bold += style.bold;
    if (style.hasColor) _colors.push_back(style.color);
    Update();
    if (style.icon)
      AppendIcon(style.icon, from, style.iconColor != Color() ? &style.iconColor : nullptr, false);
    if (empty) {
      // The name goes in as letters: tags in it aren't read, but capitals apply.
      const std::string_view text = style.name;
      for (size_t at = 0; at < text.size();) {
        UChar32 sign;
        U8_NEXT_OR_FFFD(reinterpret_cast<const uint8_t*>(text.data()), at, text.size(), sign);
        AppendCodePoint(sign, from);
      }
    }
    return true;
  }

  void AppendIcon(const TextIcon* icon, size_t from, const Color* color, bool tint) {
    // An unknown icon leaves a visible replacement sign.
    if (!icon) return AppendCodePoint(0xFFFD, from);
    // The icon's look holds for one sign. `_changed` is set before and after it, so that neither
    // the icon nor the text behind it slips into the run before.
    const RichText::Run around = _run;
    _run.icon = icon;
    // Icons have their own colours unless somebody says otherwise.
    if (color) {
      _run.hasColor = true;
      _run.color = *color;
    } else if (!icon->tint && !tint) {
      _run.hasColor = true;
      _run.color = {};
    }
    _changed = true;
    Append(kIconSign, from);
    _run = around;
    _changed = true;
  }

  // Counts rather than flags, so that after `<b><b></b>` the text is still bold.
  bool Switch(int& count, int by) {
    count = std::max(0, count + by);
    return Update();
  }

  template <class T>
  bool Pop(std::vector<T>& open) {
    if (!open.empty()) open.pop_back();
    return Update();
  }

  // Builds the look from what is open now; the innermost colour, size or weight wins, and sizes
  // don't multiply. Leaves `link` alone, which has no stack. Returns true so that `Open` and
  // `Close` can pass it on as "this was a tag".
  bool Update() {
    _run.bold = _bold > 0;
    _run.italic = _italic > 0;
    _run.struck = _struck > 0;
    _run.hasColor = !_colors.empty();
    _run.color = _colors.empty() ? Color() : _colors.back();
    _run.size = _sizes.empty() ? 1 : _sizes.back().share;
    _run.units = _sizes.empty() ? 0 : _sizes.back().units;
    _run.weight = _weights.empty() ? 0 : _weights.back();
    return _changed = true;
  }

  struct Size {
    float share, units;
  };
  // What closing a style has to undo: whether it added to `_bold`, and how many colours were open
  // before it.
  struct OpenedStyle {
    bool bold;
    size_t colors;
  };

  std::string_view _text;
  RichText& _out;
  const char* const _capitals;
  size_t _at = 0;
  RichText::Run _run;
  bool _changed = true;
  int _bold = 0, _italic = 0, _struck = 0;
  std::vector<Color> _colors;
  std::vector<Size> _sizes;
  std::vector<int> _weights;
  std::vector<OpenedStyle> _styles;
};
}  // namespace

// Clears first, so `result` can be used again. An empty text gives no runs and a single `source`
// entry, 0. With `plain`, tags stay as letters, while line breaks, control signs and capitals are
// treated as ever.
void ParseRichText(std::string_view text, bool plain, const char* capitals, RichText& result) {
  result.signs.clear();
  result.source.clear();
  result.runs.clear();
  result.links.clear();
  Parser(text, capitals, result).Run(plain);
}

std::string EscapeMarkup(std::string_view text) {
  std::string escaped;
  escaped.reserve(text.size());
  for (const char sign : text) {
    escaped += sign;
    // "<b>" is then read as a tag with an unknown name and shown as it stands; `Sign` drops the
    // joiner again, so it never reaches the layout.
    if (sign == '<') escaped += kWordJoinerBytes;
  }
  // An Arabic name at its beginning would turn the sentence round.
  const auto signs = icu::UnicodeString::fromUTF8({text.data(), int32_t(text.size())});
  if (ubidi_getBaseDirection(signs.getBuffer(), signs.length()) != UBIDI_RTL) return escaped;
  // Encloses the text in a first strong isolate and its end sign, so that it keeps its own
  // direction without setting that of the sentence.
  return "\u2068" + escaped + "\u2069";
}
