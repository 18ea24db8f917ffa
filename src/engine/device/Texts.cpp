/*
 * Holds the game's texts in memory and answers look-ups in the selected language, with English
 * behind it. Opening and selecting both load a language's tables first, then pass through `Take`,
 * which switches the language, rebuilds the labels and tells the listeners. Newer texts come in
 * through `Add`, which only fills gaps. All of this shares one static state; look-ups load
 * nothing, so before its table has arrived a key comes back as it is.
 */
#include "engine/device/Texts.h"

#include <unicode/locid.h>

#include <boost/json.hpp>
#include <set>

#include "engine/JsonFault.h"
#include "engine/Log.h"
#include "engine/assets/Assets.h"
#include "engine/device/Device.h"

namespace {
constexpr std::string_view kPrefix = "Texts/";
constexpr std::string_view kFallback = "en";
constexpr std::string_view kDraft = "-draft";
constexpr const char* kChosen = "Language";

using Table = std::map<std::string, std::string, std::less<>>;

struct State {
  std::vector<Texts::Language> languages;
  Texts::Language selected{std::string(kFallback), "English"};
  std::map<std::string, Table, std::less<>> tables;  // by "GameText.de"
  Table labels;                                      // of the selected language
  std::map<std::string, std::function<std::string()>, std::less<>> variables;
  std::set<std::string, std::less<>> missed;
  Future<void> ready;
  // Stays 0 until the first language is taken, which tells `Take` that `selected` is still the
  // mere default.
  uint32_t revision = 0;
};

State& Current() {
  static State state;
  return state;
}

std::string NameOf(const std::string& code) {
  icu::Locale locale(code.c_str());
  icu::UnicodeString name;
  std::string utf8;
  // Many languages write their own name in lower case; in a list it is written like a title.
  return locale.getDisplayName(locale, name).toTitle(nullptr, locale).toUTF8String(utf8);
}

Table ReadTable(const std::string& key, const std::string& text) {
  Table table;
  boost::system::error_code broken;
  boost::json::value parsed = boost::json::parse(text, broken);
  if (!parsed.is_object()) {
    LogError("texts: {} is no table of texts: {}", key, broken ? JsonFault(text) : "no object");
    return table;
  }
  for (const auto& [name, value] : parsed.get_object()) {
    if (value.is_string()) table.emplace(name, value.get_string());
  }
  return table;
}

struct Loading {
  // The first count belongs to whoever starts the loads, and is given back after the loop. Without
  // it, a load that ends at once would complete the promise while others are still to begin.
  int awaited = 1;
  Promise<void> promise;
  void End() {
    if (--awaited == 0) promise.Complete();
  }
};

Future<void> LoadTables(const std::string& code) {
  auto loading = std::make_shared<Loading>();
  for (const std::string& key : Assets::Keys(kPrefix)) {
    std::string name = key.substr(kPrefix.size());
    // The dot keeps codes apart: for "fr", "GameText.fr" ends with ".fr", but "GameText.fr-draft"
    // doesn't. A table already here isn't loaded again; one whose load failed is.
    if (!name.ends_with("." + code) || Current().tables.contains(name)) continue;
    ++loading->awaited;
    Assets::Load<std::string>(key).Then([loading, name](const AssetHandle<std::string>& text) {
      if (text.Succeeded()) Current().tables[name] = ReadTable(text.Key(), *text.Result());
      loading->End();
    });
  }
  Future<void> result = loading->promise.GetFuture();
  loading->End();
  return result;
}

// "de-AT" and "de_AT" are German.
const Texts::Language* Spoken(std::string_view code) {
  // The whole code goes first, so "fr-draft" finds the draft before "fr" is tried. "de-AT", when
  // it isn't listed, is cut to "de".
  for (std::string_view wanted : {code, code.substr(0, code.find_first_of("-_"))}) {
    for (const Texts::Language& each : Current().languages) {
      if (each.code == wanted) return &each;
    }
  }
  return nullptr;
}

/// The English words of a text with a key are a label too: the server sends some as they stand.
/// A single word isn't one, because it means one thing here and another there.
Table LabelsOf(const std::string& code) {
  if (code == kFallback) return {};
  auto& tables = Current().tables;
  const auto table = [&tables](const std::string& name) {
    return tables.contains(name) ? tables.at(name) : Table();
  };
  Table labels = table("Labels." + code);
  const Table english = table(fmt::format("GameText.{}", kFallback));
  for (const auto& [key, text] : table("GameText." + code)) {
    const auto words = english.find(key);
    if (words == english.end() || words->second == text) continue;
    // `emplace` keeps what is there, so an entry from "Labels" wins over one found here, and of
    // two keys with the same English words the first in order counts.
    if (words->second.find(' ') != std::string::npos) labels.emplace(words->second, text);
  }
  return labels;
}

Future<void> Take(const Texts::Language& language) {
  auto promise = std::make_shared<Promise<void>>();
  LoadTables(language.code).Then([promise, language](const Future<void>&) {
    // Opening the texts once more, as a second game does, changes nothing for the first.
    if (Current().revision > 0 && Current().selected.code == language.code) {
      return promise->Complete();
    }
    Current().selected = language;
    Current().labels = LabelsOf(language.code);
    Format::SetLanguage(language.code);
    ++Current().revision;
    promise->Complete();
    Texts::Changed().Raise();
  });
  return promise->GetFuture();
}

void Add(const std::string& name, Table newer) {
  Table& table = Current().tables[name];
  const size_t before = table.size();
  // Moves only the keys that the table lacks: with a newer {a, b}, {a} becomes {a, b} and the text
  // of a stays. An equal size therefore means that nothing came.
  table.merge(newer);
  if (table.size() == before) return;
  Current().labels = LabelsOf(Current().selected.code);
  ++Current().revision;
  Texts::Changed().Raise();
}

const std::string* Find(std::string_view key, std::string_view table) {
  for (std::string_view code : {std::string_view(Current().selected.code), kFallback}) {
    auto found = Current().tables.find(fmt::format("{}.{}", table, code));
    if (found == Current().tables.end()) continue;
    if (auto text = found->second.find(key); text != found->second.end()) return &text->second;
  }
  return nullptr;
}

std::string FillIn(std::string text) {
  for (const auto& [name, value] : Current().variables) {
    std::string place = "{" + name + "}";
    for (size_t at = 0; (at = text.find(place, at)) != std::string::npos;) {
      std::string filling = value();
      text.replace(at, place.size(), filling);
      // Goes on behind the filling, or a player called "{PlayerName}" would keep the loop running
      // forever. In "Hi {PlayerName}!" with "Ada", `at` goes from 3 to 6.
      at += filling.size();
    }
  }
  return text;
}
}  // namespace

Future<void> Texts::Open() {
  State& state = Current();
  std::set<std::string> codes;
  for (const std::string& key : Assets::Keys(kPrefix)) codes.insert(key.substr(key.rfind('.') + 1));
  Device& device = Device::Current();
  const std::string wanted = device.preferences.GetString(kChosen, device.Language());
  state.languages.clear();
  for (const std::string& code : codes) {
    if (!code.ends_with(kDraft) || code == wanted) state.languages.push_back({code, NameOf(code)});
  }
  const Language* chosen = Spoken(wanted);
  if (!chosen) chosen = Spoken(kFallback);
  auto promise = std::make_shared<Promise<void>>();
  state.ready = promise->GetFuture();
  // English comes first, whatever is chosen: `Find` falls back on it, and `LabelsOf` needs its
  // words to pair them with the translations.
  LoadTables(std::string(kFallback))
      .Then([promise, language = chosen ? *chosen : state.selected](const Future<void>&) {
        Take(language).Then([promise](const Future<void>&) { promise->Complete(); });
      });
  return state.ready;
}

void Texts::Close() {
  // Variables and the revision go as well, while the listeners of `Changed` stay, since that event
  // lives outside the state.
  Current() = {};
  Format::SetLanguage(std::string(kFallback));
}

Future<void> Texts::Ready() {
  return Current().ready;
}
const std::vector<Texts::Language>& Texts::Languages() {
  return Current().languages;
}
const Texts::Language& Texts::Selected() {
  return Current().selected;
}

Future<void> Texts::Select(std::string_view code) {
  const Language* language = Spoken(code);
  if (!language) {
    LogWarning("texts: there is no language {}", code);
    return Current().ready;
  }
  // Stores the code that was found, not the one asked for: where only "de" is listed, "de-AT" is
  // remembered as "de".
  Device::Current().preferences.SetString(kChosen, language->code);
  const Future<void> taken = Take(Language(*language));
  // Waits for the tables, because `AddNewer` asks just for those in memory. The returned future
  // doesn't wait for it in turn.
  taken.Then([](const Future<void>&) { AddNewer(); });
  return taken;
}

Future<void> Texts::AddNewer() {
  auto loading = std::make_shared<Loading>();
  // Every name is already a key of `tables`, so `Add` inserts none there and the loop stays valid
  // even if a load ends at once.
  for (const auto& [name, table] : Current().tables) {
    ++loading->awaited;
    Assets::LoadNewerText(std::string(kPrefix) + name)
        .Then([loading, name](const AssetHandle<std::string>& text) {
          if (text.Succeeded()) Add(name, ReadTable(text.Key(), *text.Result()));
          loading->End();
        });
  }
  Future<void> result = loading->promise.GetFuture();
  loading->End();
  return result;
}

Event<>& Texts::Changed() {
  static Event<> changed;
  return changed;
}

uint32_t Texts::Revision() {
  return Current().revision;
}

bool Texts::Has(std::string_view key, std::string_view table) {
  return Find(key, table);
}

std::string Texts::Get(std::string_view key, const std::vector<FormatValue>& values,
                       std::string_view table) {
  const std::string* text = Find(key, table);
  if (!text) {
    if (Current().missed.emplace(key).second) LogWarning("texts: {} has no \"{}\"", table, key);
    return std::string(key);
  }
  // Without values `Format::Text` is passed over, and a "{0}" stays as it is. Variables are filled
  // in last.
  return FillIn(values.empty() ? *text : Format::Text(*text, values));
}

// The pointer holds until the labels are rebuilt, for another language or new texts, or dropped by
// `Close`.
const std::string* Texts::Translation(std::string_view label) {
  const auto found = Current().labels.find(label);
  return found == Current().labels.end() ? nullptr : &found->second;
}

std::string Texts::Say(std::string_view label, const std::vector<FormatValue>& values) {
  if (const std::string* translation = Translation(label)) label = *translation;
  return values.empty() ? std::string(label) : Format::Text(label, values);
}

void Texts::SetVariable(std::string name, std::function<std::string()> value) {
  // The function is kept, not its result: `FillIn` calls it anew for each place, so texts follow
  // the value.
  Current().variables[std::move(name)] = std::move(value);
}
