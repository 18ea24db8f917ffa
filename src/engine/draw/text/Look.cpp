/*
 * Reads a JSON file with comments into maps of colours, text styles, icons and markup styles, and
 * answers lookups by name from them. Lookups go through `LoadedSheet`, which reads the file on the
 * first call. Loading wraps each text style, icon and markup style in an `Entry`; a reader
 * function asks it field by field, then `Finish` reports the fields nobody asked for. Colours come
 * first and icons before markup, because the later parts look up names in the earlier ones. All
 * this shares one `Sheet` from which nothing is erased, so references handed out stay valid.
 */
#include "engine/draw/text/Look.h"

#include <boost/json.hpp>
#include <charconv>
#include <fstream>
#include <iterator>
#include <map>
#include <set>

#include "engine/JsonFault.h"
#include "engine/Log.h"

namespace {
namespace json = boost::json;

constexpr Color kWrong = Color::Hex(0xFF00FF);

/// Entries keep their address when the sheet is read again: texts on screen hold them.
struct Sheet {
  // `std::less<>` lets `find` take a `string_view` without building a string first.
  template <class T>
  using ByName = std::map<std::string, T, std::less<>>;
  ByName<Color> colors;
  ByName<TextStyle> texts;
  ByName<TextIcon> icons;
  ByName<MarkupStyle> markup;
  bool loaded = false;
};

Sheet& TheSheet() {
  static Sheet sheet;
  return sheet;
}

// `LoadLook` sets `loaded` before it opens the file, so a missing sheet is tried once from here
// and not again at every lookup.
const Sheet& LoadedSheet() {
  if (!TheSheet().loaded) LoadLook("content/Look.jsonc");
  return TheSheet();
}

/// One line for each wrong name. Names come from servers and players too, so there is a limit.
void ReportOnce(std::string_view kind, std::string_view name) {
  static std::set<std::string, std::less<>> reported;
  if (reported.size() >= 200 || reported.contains(name)) return;
  reported.emplace(name);
  LogError("the style sheet has no {} \"{}\"", kind, name.substr(0, 60));
}

// On false `color` keeps its value, and `Entry::Read` relies on that to keep a default.
bool ParseHex(std::string_view text, Color& color) {
  uint32_t value = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value, 16);
  // The digits must fill the whole text: an empty text, a stray sign or a value beyond 32 bits
  // ends here.
  if (error != std::errc() || end != text.data() + text.size()) return false;
  if (text.size() == 3 || text.size() == 4) {
    uint32_t wide = 0;
    // Writes each digit twice, leftmost first, as 17 times a hex digit is that digit doubled: F0A
    // gives FF, 00 and AA, so 0xFF00AA.
    for (int i = int(text.size()) - 1; i >= 0; --i)
      wide = wide << 8 | ((value >> (4 * i)) & 15) * 17;
    value = wide;
  }
  // The length of the text decides, since leading zeros don't show in the value. With 4 or 8
  // digits the last byte is alpha: 14F8 has become 0x1144FF88, which gives the colour 0x1144FF and
  // the alpha 136 / 255, about 0.53.
  if (text.size() == 3 || text.size() == 6)
    color = Color::Hex(value);
  else if (text.size() == 4 || text.size() == 8)
    color = Color::Hex(value >> 8, (value & 255) / 255.f);
  else
    return false;
  return true;
}

// Gets the sheet handed in, so that entries can name colours while the sheet is still being read.
// A `#` colour takes no percentage: the blank after its digits makes `ParseHex` fail.
bool ParseColorBy(const Sheet& sheet, std::string_view text, Color& color) {
  if (text.starts_with('#')) return ParseHex(text.substr(1), color);
  float alpha = 1;
  if (text.ends_with('%')) {
    // The last blank counts, so a name may hold blanks itself. "ink 28%" splits at 3, gives 28 and
    // then 0.28, and looks up "ink".
    const size_t blank = text.rfind(' ');
    if (blank == text.npos) return false;
    const auto [end, error] =
        std::from_chars(text.data() + blank + 1, text.data() + text.size(), alpha);
    // The range is tested in the negative so that NaN, which `from_chars` can return, fails as
    // well. `*end` lies within the text, because the number stops at the closing percent sign at
    // the latest.
    if (error != std::errc() || *end != '%' || !(alpha >= 0 && alpha <= 100)) return false;
    alpha /= 100;
    text = text.substr(0, blank);
  }
  const auto found = sheet.colors.find(text);
  if (found == sheet.colors.end()) return false;
  color = found->second;
  // Multiplied rather than set: a colour with alpha 0.5 asked for at 28% gets 0.14.
  color.a *= alpha;
  return true;
}

/// Reads one entry's fields, and says which of them it can't.
class Entry {
 public:
  // Keeps references to the sheet and to the value, so it must not outlive the parsed file.
  Entry(const Sheet& sheet, std::string where, const json::value& value)
      : _sheet(sheet), _where(std::move(where)), _value(value) {}

  std::string Text(std::string_view field, std::string fallback = {}) {
    const json::value* found = Find(field);
    if (!found) return fallback;
    if (found->is_string()) return std::string(found->get_string());
    return Complain(field), fallback;
  }
  // The type of `into` decides what the JSON must hold. A missing field leaves `into` alone, which
  // is how defaults and values from "like" survive; a flag, number, pair or colour of the wrong
  // kind does so too, after a log line.
  template <class T>
  void Read(std::string_view field, T& into) {
    const json::value* found = Find(field);
    if (!found) return;
    if constexpr (std::is_same_v<T, bool>) {
      if (found->is_bool())
        into = found->get_bool();
      else
        Complain(field);
    } else if constexpr (std::is_same_v<T, std::string>) {
      into = Text(field);
    } else if constexpr (std::is_same_v<T, Color>) {
      if (!found->is_string() || !ParseColorBy(_sheet, found->get_string(), into)) Complain(field);
    } else if constexpr (std::is_same_v<T, Vec2>) {
      const json::array* pair = found->if_array();
      if (pair && pair->size() == 2 && (*pair)[0].is_number() && (*pair)[1].is_number())
        into = {(*pair)[0].to_number<float>(), (*pair)[1].to_number<float>()};
      else
        Complain(field);
    } else {
      if (found->is_number())
        into = T(found->to_number<double>());
      else
        Complain(field);
    }
  }
  // Asking counts as knowing: `Finish` won't report the field afterwards.
  bool Has(std::string_view field) { return Find(field) != nullptr; }
  /// After all were read: a misspelt field would otherwise go unnoticed.
  void Finish() {
    if (const json::object* all = _value.if_object())
      for (const auto& field : *all)
        if (!_known.contains(std::string_view(field.key()))) Complain(field.key());
  }
  void Complain(std::string_view field) { LogError("{}: \"{}\" is wrong", _where, field); }

 private:
  // Fields have to be fetched through here, because it notes the name for `Finish`, whether the
  // field is present or not.
  const json::value* Find(std::string_view field) {
    _known.emplace(field);
    const json::object* all = _value.if_object();
    return all ? all->if_contains(field) : nullptr;
  }

  const Sheet& _sheet;
  std::string _where;
  const json::value& _value;
  std::set<std::string, std::less<>> _known;
};

// A new field needs a line here, or `Finish` calls it wrong in the sheet.
void ReadText(Entry& entry, TextStyle& style) {
  entry.Read("font", style.font);
  entry.Read("weight", style.weight);
  entry.Read("size", style.size);
  entry.Read("color", style.color);
  entry.Read("outline", style.outline);
  entry.Read("outlineColor", style.outlineColor);
  entry.Read("shadow", style.shadow);
  entry.Read("shadowColor", style.shadowColor);
  entry.Read("lineHeight", style.lineHeight);
  entry.Read("spacing", style.spacing);
  entry.Read("capitals", style.capitals);
  entry.Read("language", style.language);
  entry.Read("strongFont", style.strongFont);
  entry.Read("strongColor", style.strongColor);
}

void ReadIcon(Entry& entry, TextIcon& icon) {
  entry.Read("picture", icon.picture);
  entry.Read("size", icon.size);
  entry.Read("aspect", icon.aspect);
  entry.Read("tint", icon.tint);
}

void ReadMarkup(Entry& entry, const Sheet& sheet, MarkupStyle& style) {
  if (entry.Has("icon")) {
    // The style points into the sheet's own map. Its nodes stay in place when icons are read
    // again, so the pointer then shows the new values.
    const auto icon = sheet.icons.find(entry.Text("icon"));
    if (icon == sheet.icons.end())
      entry.Complain("icon");
    else
      style.icon = &icon->second;
  }
  entry.Read("name", style.name);
  entry.Read("bold", style.bold);
  // Keeps the flag that came through "like" when this entry names no colour.
  style.hasColor |= entry.Has("color");
  entry.Read("color", style.color);
  entry.Read("iconColor", style.iconColor);
}
}  // namespace

bool LoadLook(const std::string& path) {
  Sheet& sheet = TheSheet();
  sheet.loaded = true;
  std::ifstream file(path, std::ios::binary);
  // These iterators read past the stream object and set none of its flags, so `!file` below speaks
  // of the opening alone.
  const std::string text{std::istreambuf_iterator<char>(file), {}};
  json::parse_options options;
  options.allow_comments = options.allow_trailing_commas = true;
  json::error_code error;
  const json::value content = json::parse(text, error, {}, options);
  if (!file || error || !content.is_object()) {
    LogError("no style sheet: {}: {}", path,
             !file   ? "can't be read"
             : error ? JsonFault(text, options)
                     : "isn't an object");
    return false;
  }

  // An entry that is like another one takes over what it doesn't say itself.
  const auto readAll = [&](std::string_view part, auto& into, const auto& read) {
    const json::value* entries = content.get_object().if_contains(part);
    if (!entries || !entries->is_object()) return LogError("{} has no \"{}\"", path, part);
    for (const auto& [key, value] : entries->get_object()) {
      const std::string name(key);
      Entry entry(sheet, fmt::format("{}: {} \"{}\"", path, part, name), value);
      // Starts from the defaults, not from what an earlier load left under this name: a field
      // deleted from the file falls back.
      std::decay_t<decltype(into[name])> result;
      // Has to happen before `read`, which then overwrites just the fields the entry has. Entries
      // come in the order of the file, so on a first load the one named here must stand above.
      if (const std::string like = entry.Text("like"); !like.empty()) {
        const auto found = into.find(like);
        if (found == into.end())
          entry.Complain("like");
        else
          result = found->second;
      }
      read(entry, result);
      entry.Finish();
      // Assigns into the node that is there, so whoever holds a reference sees the new values.
      // Names that have left the file keep their entry.
      into[name] = result;
    }
  };
  if (const json::value* colors = content.get_object().if_contains("colors");
      colors && colors->is_object()) {
    for (const auto& [name, value] : colors->get_object()) {
      Color color;
      if (!value.is_string() || !ParseHex(value.get_string(), color))
        LogError("{}: colors: \"{}\" is wrong", path, std::string_view(name));
      sheet.colors[std::string(name)] = color;
    }
  }
  readAll("texts", sheet.texts, ReadText);
  readAll("icons", sheet.icons, ReadIcon);
  readAll("markup", sheet.markup,
          [&](Entry& entry, MarkupStyle& style) { ReadMarkup(entry, sheet, style); });
  // True even when single entries were wrong: those were logged, and the rest is in use.
  return true;
}

bool ParseColor(std::string_view text, Color& color) {
  return ParseColorBy(LoadedSheet(), text, color);
}

Color ParseColor(std::string_view text) {
  Color color;
  if (ParseColor(text, color)) return color;
  ReportOnce("colour", text);
  return kWrong;
}

const TextStyle& FindTextStyle(std::string_view name) {
  const auto& texts = LoadedSheet().texts;
  if (const auto found = texts.find(name); found != texts.end()) return found->second;
  ReportOnce("text style", name);
  // Static, so that the reference returned lasts as long as one into the sheet.
  static const TextStyle wrong = [] {
    TextStyle style;
    style.color = kWrong;
    return style;
  }();
  return wrong;
}

const MarkupStyle* FindMarkupStyle(std::string_view name) {
  const auto& markup = LoadedSheet().markup;
  if (const auto found = markup.find(name); found != markup.end()) return &found->second;
  ReportOnce("markup style", name);
  return nullptr;
}

const TextIcon* FindTextIcon(std::string_view name) {
  const auto& icons = LoadedSheet().icons;
  if (const auto found = icons.find(name); found != icons.end()) return &found->second;
  ReportOnce("icon", name);
  return nullptr;
}
