/*
 * Turns a text on the screen back into English with the tables of the selected language. Texts
 * without values are looked up directly; those with places become patterns that are tried in turn.
 * Each result is remembered, so a text is searched for only once.
 */
#include "tests/harness/English.h"

#include <re2/re2.h>

#include <boost/json.hpp>
#include <fstream>
#include <list>
#include <map>

#include "engine/device/Texts.h"

namespace harness {
namespace {
boost::json::object ReadTable(const std::string& name) {
  std::ifstream file("content/texts/" + name + ".json");
  return file ? boost::json::parse(file).as_object() : boost::json::object();
}

class Dictionary {
 public:
  explicit Dictionary(const std::string& code) {
    const boost::json::object english = ReadTable("GameText.en");
    for (const auto& [key, text] : ReadTable("GameText." + code)) {
      if (english.contains(key)) Add(text.as_string().c_str(), english.at(key).as_string().c_str());
    }
    for (const auto& [label, text] : ReadTable("Labels." + code)) {
      Add(text.as_string().c_str(), label);
    }
  }

  const std::string& Find(const std::string& text) {
    // The text is entered as its own answer, so one that fits no pattern comes back unchanged.
    const auto [entry, isNew] = _known.try_emplace(text, text);
    if (!isNew) return entry->second;
    for (const auto& [pattern, english] : _sentences) {
      if (RE2::Replace(&entry->second, pattern, english)) break;
    }
    return entry->second;
  }

 private:
  /// A translation keeps its values in their order.
  void Add(const std::string& text, std::string english) {
    static const RE2 kPlace(R"(\{\w+\})"), kQuotedPlace(R"(\\\{\w+\\\})");
    std::string pattern = RE2::QuoteMeta(text);
    const int places = RE2::GlobalReplace(&pattern, kQuotedPlace, "(.*)");
    if (places == 0) return void(_known.try_emplace(text, english));
    // Places are numbered from the left: "{a} von {b}" becomes "(.*) von (.*)", and "{a} of {b}"
    // becomes "\1 of \2".
    for (int i = 1; i <= places; ++i) RE2::Replace(&english, kPlace, "\\\\" + std::to_string(i));
    _sentences.emplace_back("(?s)^" + pattern + "$", english);
  }

  std::map<std::string, std::string> _known;
  // A list, because an RE2 can be neither copied nor moved.
  std::list<std::pair<RE2, std::string>> _sentences;
};
}  // namespace

const std::string& InEnglish(const std::string& text) {
  static std::map<std::string, Dictionary> dictionaries;
  const std::string& code = Texts::Selected().code;
  return code == "en" ? text : dictionaries.try_emplace(code, code).first->second.Find(text);
}
}  // namespace harness
