/*
 * Looks for names in templates and sources that lead nowhere: styles, data tags, labels, sounds,
 * icons and animated nodes. It first gathers the known names from the sources and content files,
 * then puts each template switched off into the world of the phone in hand and walks the fields of
 * its components by their type information, with the field's name deciding which list a text is
 * held against. The template's raw text is read before that, as its example data adds to the tags
 * that count as published. Last come the labels written in the sources. Paths are relative, so it
 * has to run in the project's root.
 */
#include "tests/harness/TemplateCheck.h"

#include <re2/re2.h>

#include <set>

#include "engine/Background.h"
#include "engine/assets/Assets.h"
#include "engine/device/Files.h"
#include "engine/device/Texts.h"
#include "engine/draw/text/Look.h"
#include "engine/motion/Animator.h"
#include "engine/motion/TrackTarget.h"
#include "engine/reflect/JsonValue.h"
#include "engine/scene/Template.h"
#include "engine/ui/Image.h"
#include "engine/ui/LocalizedText.h"
#include "tests/harness/Game.h"
#include "tests/harness/Sight.h"

namespace fs = std::filesystem;

namespace harness {
namespace {
using Names = std::set<std::string, std::less<>>;

// The pattern needs exactly one group. Each find moves the start of the rest behind it, so finds
// don't overlap; they come in the order of the text, repeats included.
std::vector<std::string> Captures(const std::string& text, const RE2& pattern) {
  std::vector<std::string> found;
  re2::StringPiece rest(text);
  for (std::string one; RE2::FindAndConsume(&rest, pattern, &one);) found.push_back(one);
  return found;
}

/// A data tag is a plain text on both sides, so one that no source file spells can't be published.
Names TextsInSources() {
  static const RE2 kLiteral(R"re("([\w{} .]+)")re");
  Names texts;
  for (const auto& file : fs::recursive_directory_iterator("src")) {
    if (!file.is_regular_file()) continue;
    for (std::string& text : Captures(ReadWholeFile(file).value_or(""), kLiteral)) {
      texts.insert(std::move(text));
    }
  }
  return texts;
}

/// The names of one table in a content file.
Names NamesIn(const char* file, const char* table) {
  const std::string text = ReadWholeFile(file).value_or("");
  const JsonDocument document(text, handWrittenJson);
  Names names;
  // A missing file or table gives an empty set, and then every name looked up in it is reported.
  const JsonValue* members = document ? document.Root().Find(table) : nullptr;
  for (int i = 0; members && i < members->Count(); ++i) names.emplace((*members)[i].Name());
  return names;
}

/// The file of each key.
std::map<std::string, fs::path> TemplateFiles() {
  const fs::path folder = "build/content";
  // Unlike the other files this one is a must: without the built catalogue the call throws.
  const std::string text = ReadWholeFile(folder / "catalogue.json").value();
  const JsonDocument catalogue(text);
  const JsonValue& keys = *catalogue.Root().Find("keys");
  std::map<std::string, fs::path> files;
  for (int i = 0; i < keys.Count(); ++i) {
    if (keys[i].Find("kind")->AsText() != "Template") continue;
    files.emplace(keys[i].Name(), folder / keys[i].Find("file")->AsText());
  }
  return files;
}

class Checker {
 public:
  // The shelf is off before anything is put on it, so what is made below it never becomes active.
  explicit Checker(Game& game) : _game(game) { _shelf.SetActive(false); }
  ~Checker() { _shelf.Discard(); }

  void CheckKey(const std::string& key) {
    _key = key;
    _examples.clear();
    // The handle is held as long as the checker, and the loading is finished before the template
    // is looked up again below.
    if (!FindTemplate(key)) _loaded.push_back(Assets::Load<TemplateFile>(key));
    Background::Finish();
    if (const auto file = _files.find(key); file != _files.end()) {
      CheckText(ReadWholeFile(file->second).value_or(""));
    }
    if (const Template<> source(key); source) CheckTemplate(source);
    // Whatever the game complained about while this template was loaded and made is put down to
    // its key.
    for (const std::string& line : _game.TakeComplaints()) Fault(line);
  }

  /// The labels that code shows. Those that it takes from a table of its own aren't found.
  void CheckSources() {
    // Joins a literal that is broken over lines, "Play " and "again" to "Play again", so that it
    // is looked up as the one label it is.
    static const RE2 kBreak("\"\\s*\\n\\s*\"");
    // Takes the first literal of a call that shows a text, also behind one simple argument, or the
    // one given to a title or text field. One with a backslash in it isn't matched.
    static const RE2 kLabel(
        R"re((?:\b(?:Say|SetText|Show(?:Popup|Notice|Failure|Success))\((?:\*?\w+,\s*)?|(?:Title|Texts?) = \{?)"([^"\\]+)")re");
    for (const auto& file : fs::recursive_directory_iterator("src")) {
      _key = file.path().string();
      if (!_key.ends_with(".cpp") || _key.starts_with("src/engine/")) continue;
      std::string text = ReadWholeFile(file).value_or("");
      RE2::GlobalReplace(&text, kBreak, "");
      for (const std::string& label : Captures(text, kLabel)) CheckLabel(label);
    }
  }

  std::vector<std::string> faults;

 private:
  void Fault(const std::string& what) {
    // What is wrong in a nested template would be reported for each of its users.
    if (_told.insert(what).second) faults.push_back(fmt::format("{}: {}", _key, what));
  }

  /// The arguments of calls, and what a template publishes itself.
  void CheckText(const std::string& text) {
    static const RE2 kSound(R"re(\["\w*(?:Sound|Sfx|Audio)\w*\.Play\w*",\s*"([^"]+)")re");
    static const RE2 kName(R"re("(\w+)"\s*:)re");
    for (const std::string& sound : Captures(text, kSound)) CheckSound(sound, "a call");
    // Only a template with example data counts as publishing tags. Then each member name in its
    // file is taken, not just those inside the example data.
    if (text.find("\"ExampleData\"") == text.npos) return;
    for (const std::string& name : Captures(text, kName)) _examples.insert(name);
  }

  /// Switched off, so that no screen begins its work without being filled.
  void CheckTemplate(const Template<>& source) {
    // One file is checked once, however many templates use it. The set shares ownership, so no
    // other file can take over a remembered address.
    if (!_checked.insert(source.file).second) return;
    Instantiate(source, _shelf).Walk(Search::All, [this](const Object& object) {
      for (const auto& component : object.Components()) {
        const ComponentType& type = component->GetType();
        if (!type.info) continue;
        // The checks further down need the node for their messages, and to look at its other
        // components.
        _node = &component->GetObject();
        if (const auto* pattern = component->As<RawImage>()) CheckPattern(*pattern);
        // The cast gives the address of the complete object, whatever base the pointer has, to go
        // with the type information of the component's real class.
        CheckValue(type.info(), dynamic_cast<void*>(component.get()), type.name, "");
      }
      return false;
    });
  }

  /// What lies beside a picture in its atlas would be repeated with it.
  void CheckPattern(const RawImage& pattern) {
    const Sprite& picture = pattern.GetTexture();
    const Box part = pattern.TextureRect();
    // A part that leaves the range from 0 to 1 shows the picture more than once: a width of 3 from
    // 0 ends at 3. That is fine where the picture covers its whole texture.
    const bool repeats = part.x < 0 || part.y < 0 || part.Right() > 1 || part.Top() > 1;
    if (!picture || !repeats || picture.uv == Box{0, 0, 1, 1}) return;
    Fault(
        fmt::format("\"{}\" repeats {}, which is no file of its own", _node->Name(), picture.key));
  }

  void CheckValue(const TypeInfo& type, void* value, std::string_view owner,
                  std::string_view field) {
    using enum TypeInfo::Kind;
    // Asked before the kinds, as the tracks need a check of their own against the node.
    if (*type.cppType == typeid(Rest<AnimatorState>)) {
      CheckClips(*static_cast<Rest<AnimatorState>*>(value));
    } else if (type.kind == Text) {
      CheckName(*static_cast<std::string*>(value), owner, field);
    } else if (type.kind == Record) {
      for (const FieldInfo& each : type.fields) {
        // A record's fields are judged under its own type name. The items of a list below keep the
        // list's owner and field, so each text in a list is treated like a single one in that
        // place.
        CheckValue(each.Type(), each.In(value), type.name, each.name);
      }
    } else if (type.kind == List) {
      for (size_t i = 0; i < type.list->size(value); ++i) {
        CheckValue(type.list->item(), type.list->at(value, i), owner, field);
      }
    } else if (type.kind == Template) {
      // Files have their own turn; this may be a node written in place.
      const auto& file = static_cast<detail::AnyTemplate*>(value)->file;
      Object* node = _node;
      if (file && !_files.contains(file->Key())) CheckTemplate(::Template<>(file));
      // Checking the nested template moves _node to its nodes; the fields that are still to come
      // belong to this one.
      _node = node;
    }
  }

  /// Its field's name says what a text stands for.
  void CheckName(const std::string& name, std::string_view owner, std::string_view field) {
    if (name.empty()) return;
    const std::string where = fmt::format("{}.{} of \"{}\"", owner, field, _node->Name());
    // The first branch that fits decides, so a text gets one kind of check. Names that fit none
    // are passed over.
    const bool isTextStyle = (owner == "Text" && (field == "style" || field == "fontMaterial")) ||
                             owner == "ControlStyle";
    if (isTextStyle) {
      if (!_styles.contains(name)) Fault(fmt::format("{}: no text style \"{}\"", where, name));
    } else if (field == "dataTag") {
      CheckTag(name, where);
    } else if (owner == "Text" && field == "text") {
      CheckMarkup(name, where);
      // With a LocalizedText beside it the label comes from that component's key, which is checked
      // in its own turn.
      if (!_node->Get<LocalizedText>()) CheckLabel(name);
    } else if (field == "format" || field == "formatString" ||
               (owner.ends_with("Option") && field == "text")) {
      CheckLabel(name);
    } else if (owner == "LocalizedText" && field == "key") {
      if (!Texts::Has(name)) Fault(fmt::format("{}: no text \"{}\"", where, name));
    } else if (name.starts_with("event:/") || Matches(field, "*sound") ||
               Matches(field, "*soundName") || Matches(field, "*soundEvent") ||
               Matches(field, "*audioEvent*") ||
               (field == "eventName" && (Matches(owner, "*Audio*") || Matches(owner, "*Music*")))) {
      CheckSound(name, where);
    }
  }

  void CheckTag(const std::string& tag, const std::string& where) {
    // "Slot3" may be put together from "Slot" or "Slot{}".
    const std::string stem = tag.substr(0, tag.find_last_not_of("0123456789") + 1);
    const bool isPublished =
        _examples.contains(tag) || _spelled.contains(tag) ||
        (stem != tag && (_spelled.contains(stem) || _spelled.contains(stem + "{}")));
    if (!isPublished) Fault(fmt::format("{}: no code publishes \"{}\"", where, tag));
  }

  void CheckMarkup(const std::string& text, const std::string& where) {
    // A label's values may name them.
    static const RE2 kStyle(R"re(<style="?([^">{]+)[">])re");
    static const RE2 kIcon(R"re(<sprite name="?([^"> {]+)["> ])re");
    for (const std::string& name : Captures(text, kStyle)) {
      if (!FindMarkupStyle(name)) Fault(fmt::format("{}: no markup style \"{}\"", where, name));
    }
    for (const std::string& name : Captures(text, kIcon)) {
      if (!FindTextIcon(name)) Fault(fmt::format("{}: no icon \"{}\"", where, name));
    }
  }

  /// In a run in another language than English. What only developers see isn't translated.
  void CheckLabel(const std::string& label) {
    static const RE2 kMarkup("<[^>]*>|{[^}]*}"), kWord("[A-Za-z]{2}");
    static const RE2 kForDevelopers("(Gallery|Examples|Devtools|Diagnostics|src/devtools)/.*");
    std::string words = label;
    RE2::GlobalReplace(&words, kMarkup, "");
    // Without two Latin letters in a row, once markup and placeholders are gone, there is nothing
    // to translate: "{0} / {1}" leaves " / ", while "Level {0}" leaves a word.
    if (Texts::Selected().code == "en" || !RE2::PartialMatch(words, kWord) ||
        RE2::FullMatch(_key, kForDevelopers)) {
      return;
    }
    if (const std::string* translation = Texts::Translation(label)) {
      // A translation carries its own tags, so they are checked as well.
      return CheckMarkup(*translation, fmt::format("\"{}\"", *translation));
    }
    Fault(fmt::format("no {} for \"{}\"", Texts::Selected().name, label));
  }

  /// Most who play one put its folder in front.
  void CheckSound(const std::string& name, const std::string& where) {
    const bool exists = std::ranges::any_of(_sounds, [&](const std::string& event) {
      // "Click" fits "event:/ui/Click". The slash in front keeps it from fitting
      // "event:/ui/DoubleClick".
      return event == name || event.ends_with("/" + name);
    });
    if (!exists) Fault(fmt::format("{}: no sound \"{}\"", where, name));
  }

  void CheckClips(const Rest<AnimatorState>& states) {
    for (const auto& [name, state] : states) {
      for (const auto& [path, keys] : state.tracks) {
        std::string error;
        // Paths start from the node that holds the animator.
        if (FindTrackTarget(*_node, path, error)) continue;
        Fault(fmt::format("the state {} of \"{}\" can't animate {}: {}", name, _node->Name(), path,
                          error));
      }
    }
  }

  // Members are set up in this order, and the shelf needs the game, so the game stays first.
  Game& _game;
  const std::map<std::string, fs::path> _files = TemplateFiles();
  const Names _spelled = TextsInSources();
  const Names _sounds = NamesIn("content/sounds/events.json", "Events");
  const Names _styles = NamesIn("content/Look.jsonc", "texts");
  Object& _shelf = Object::Create("Checked", _game.InHand().GetWorld());
  std::vector<AnyAssetHandle> _loaded;
  std::set<std::shared_ptr<const TemplateFile>> _checked;
  Names _told;

  // Of what is being checked.
  std::string _key;
  Names _examples;
  Object* _node = nullptr;
};
}  // namespace

std::vector<std::string> CheckTemplates(Game& game, const std::vector<std::string>& keys) {
  // Older complaints are thrown away, or the first template would be blamed for them.
  game.TakeComplaints();
  // One checker serves all keys, so that repeated faults and shared files are recognised across
  // them.
  Checker checker(game);
  for (const std::string& key : keys) checker.CheckKey(key);
  checker.CheckSources();
  return checker.faults;
}

std::vector<std::string> AllTemplateKeys() {
  std::vector<std::string> keys;
  // The keys come sorted, as the map keeps them.
  for (const auto& [key, file] : TemplateFiles()) keys.push_back(key);
  return keys;
}

}  // namespace harness
