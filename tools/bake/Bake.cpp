/*
 * Brings the target's `content` folder in line with the project's content, doing again only what
 * changed. `Run` takes the steps in a fixed order: pictures first, since `BakePictures` replaces
 * the lists of files and keys outright, then copies and licences, which add to them, then the
 * catalogue written from both. What a run learns goes into the state, which reaches the disk last,
 * so a run that throws leaves the former state for the next one to compare with. Faults in single
 * files are gathered as lines for the caller; a broken rules file throws.
 */
#include "Bake.h"

#include <fmt/format.h>

#include <algorithm>
#include <chrono>
#include <stdexcept>

#include "Art.h"
#include "Collection.h"
#include "Files.h"
#include "Sheets.h"

namespace {

using boost::json::array;
using boost::json::object;
namespace fs = std::filesystem;

// Raw ticks of the file system's clock. They are only compared for equality, so a file that goes
// back to an older date counts as changed too.
int64_t Time(const fs::path& file) {
  return fs::last_write_time(file).time_since_epoch().count();
}

/// What lies in a folder of `content` is of its kind, and found by its path below that folder or,
/// where another kind could have the same name, below `content`.
struct FolderKind {
  const char* folder;
  const char* kind;
  // With true, "particles/Spark.json" has the key "Spark"; with false, "animations/Friend.json"
  // keeps its folder and becomes "Animations/Friend".
  bool plainKey;
};
constexpr FolderKind kFolderKinds[] = {
    {"templates", "Template", true}, {"particles", "Particles", true},
    {"materials", "Material", true}, {"animations", "Animations", false},
    {"texts", "Text", false},        {"sounds", "Sounds", false},
};

/// Where Debian keeps a package's licence. A `*` in its name stands for the version.
fs::path LicenceOf(std::string_view package) {
  const fs::path all = "/usr/share/doc";
  std::error_code none;
  // With an error code a folder that can't be opened gives no entries instead of an exception. The
  // path below then still holds the pattern, and `CopyLicences` reports it as not found.
  for (const auto& entry : fs::directory_iterator(all, none)) {
    if (Matches(package, entry.path().filename().native())) return entry.path() / "copyright";
  }
  return all / package / "copyright";
}

/// "animations/Friend" becomes "Animations/Friend".
std::string Capital(std::string text) {
  if (!text.empty()) text[0] = char(std::toupper(text[0]));
  return text;
}

/// The key of the template at this path below `templates`.
std::string TemplateKey(const fs::path& path) {
  // Expects a path without "templates/" and without extension. "Shop/parts/Button" gives
  // "Shop/Button", as "parts" begins with a small letter, and "Shop/VFX_Spark" gives "VFX_Spark".
  fs::path key;
  for (const fs::path& folder : path.parent_path()) {
    // A screen lies with its feature and is found by its name alone.
    if (folder == "Screens") key.clear();
    // A folder that begins with a small letter just sorts its files.
    if (!std::islower(folder.string()[0])) key /= folder;
  }
  // An effect whose name says that it is one needs no folder either.
  if (path.filename().string().starts_with("VFX_")) key.clear();
  return (key / path.filename()).generic_string();
}

/// What holds for all of a work, and every licence in it. Some packages also list the authors of
/// each file, in megabytes.
std::string General(const std::string& copyright) {
  constexpr size_t kLong = 100'000;
  if (copyright.size() < kLong) return copyright;
  std::string general;
  // Goes from one empty line to the next. In the last paragraph `end` is npos: `substr` then takes
  // the rest, and the condition ends the loop before the overflowed `from` is used. Debian's
  // format writes an empty line within a licence as " .", so a licence isn't cut in two here.
  for (size_t from = 0, end = 0; end != std::string::npos; from = end + 2) {
    end = copyright.find("\n\n", from);
    const std::string paragraph = copyright.substr(from, end - from);
    if (paragraph.starts_with("Files: *") || paragraph.starts_with("License:"))
      general += paragraph + "\n\n";
  }
  return general;
}

}  // namespace

// The members are initialised in the order in which the class declares them, and `_rules` needs
// `_content`, so the paths must stay declared before it. The state lies beside the target's
// `content`, not in it. Unlike a broken state, a broken `bake.jsonc` throws.
Bake::Bake(const fs::path& source, const fs::path& target)
    : _source(source),
      _content(source / "content"),
      _target(target / "content"),
      _stateFile(target / "bake/state.json"),
      _rules(ReadJson(_content / "bake.jsonc").as_object()) {
  try {
    _state = ReadJson(_stateFile).as_object();
  } catch (const std::exception&) {
    // The first time, or a state that was cut short: everything is made again.
  }
}

std::vector<std::string> Bake::Run() {
  BakePictures();
  CopyFiles();
  CopyLicences();
  WriteCatalogue();
  ReplaceText(_stateFile, boost::json::serialize(_state));
  std::vector<std::string> problems = _problems;
  // These come from the state, not from this run's work, so a picture's fault is told again on
  // each run until its sources change, even when nothing is baked.
  for (const auto& line : _state.at("pictures").at("problems").as_array()) {
    problems.emplace_back(line.as_string());
  }
  return problems;
}

// One line for each file, hashed together. The folder of this tool is among them, so a change to
// the code bakes anew as well. The paths are spelled as `source` gives them, so another spelling
// of the same folder also counts as a change.
std::string Bake::PictureSources() const {
  std::vector<std::string> lines;
  for (const fs::path& folder :
       {_content / "art", _source / "server/data", _source / "tools/bake"}) {
    for (const auto& file : fs::recursive_directory_iterator(folder)) {
      if (!file.is_regular_file()) continue;
      lines.push_back(fmt::format("{} {} {}", file.path().string(), file.file_size(), Time(file)));
    }
  }
  lines.push_back(fmt::format("{}", Time(_content / "bake.jsonc")));
  // A folder lists its files in no certain order; unsorted, the same files could give another
  // hash.
  std::sort(lines.begin(), lines.end());
  return Sha256(fmt::format("{}", fmt::join(lines, "\n")));
}

void Bake::BakePictures() {
  std::string sources = PictureSources();
  auto* known = _state.if_contains("sources");
  // The catalogue stands for the whole target: when somebody has emptied that folder, the state
  // alone would still claim that its pictures are there.
  bool current = known && known->as_string() == sources && fs::exists(_target / "catalogue.json");
  if (!current) {
    auto start = std::chrono::steady_clock::now();
    std::string version;
    // Four checksums in a row, 4 * 64 = 256 hex digits, which differ as soon as one of these
    // sources does.
    for (const char* file : {"Drawing.cpp", "Packer.cpp", "Picture.cpp", "Sheets.cpp"}) {
      version += Sha256(ReadText(_source / "tools/bake" / file));
    }
    object sheets;
    // Moved out, so the state has no usable sheets until `Known` puts them back below. An
    // exception in between does no harm on disk, because `Run` writes the state only at its end.
    if (auto* before = _state.if_contains("sheets")) sheets = std::move(before->as_object());

    Collection collection = CollectPictures(_content / "art", _source / "server/data",
                                            _rules.at("folders").as_object());
    Sheets baker(_target, std::move(sheets), version);
    Sheets::Result baked =
        baker.Bake(collection.orders, ReadSheetRules(_rules.at("sheets").as_array()));
    // Skeletons are text and go straight to the target. They must join the baked files and keys
    // before these are stored as "pictures", or a later run that bakes nothing would leave them
    // out of the catalogue.
    for (const auto& skeleton : collection.skeletons) {
      ReplaceText(_target / skeleton.path, skeleton.json);
      baked.files[skeleton.path] = object{{"size", skeleton.json.size()},
                                          {"sha256", Sha256(skeleton.json)},
                                          {"labels", array{"asap"}}};
      baked.keys[skeleton.key] = object{{"kind", "Skeleton"}, {"file", skeleton.path}};
    }
    array problems;
    for (const auto& line : collection.problems) problems.emplace_back(line);
    for (const auto& line : baked.problems) problems.emplace_back(line);
    _state["pictures"] =
        object{{"files", baked.files}, {"keys", baked.keys}, {"problems", problems}};
    _state["sheets"] = baker.Known();
    _state["sources"] = sources;
    std::chrono::duration<double> took = std::chrono::steady_clock::now() - start;
    if (baked.drawn)
      _summary = fmt::format("{} pictures drawn in {:.1f} s", baked.drawn, took.count());
  }
  // Copies on purpose: the next steps add their own files and keys, which must not get into the
  // stored "pictures". Otherwise a file deleted from the content would come back from the state.
  _files = _state.at("pictures").at("files").as_object();
  _keys = _state.at("pictures").at("keys").as_object();
}

void Bake::CopyFiles() {
  object before;
  if (auto* known = _state.if_contains("copies")) before = std::move(known->as_object());
  // Built anew from what is there now, so that files which are gone also leave the state.
  object copies;
  int copied = 0;
  for (const auto& entry : fs::recursive_directory_iterator(_content)) {
    if (!entry.is_regular_file()) continue;
    fs::path relative = entry.path().lexically_relative(_content);
    std::string name = relative.generic_string();
    std::string folder = relative.begin()->string();
    // Notes for developers, and what editors leave behind.
    bool aside = relative.filename().string()[0] == '.' || name.back() == '~' ||
                 relative.extension() == ".md";
    // Drawings are left out because they reach the game as pictures, and the rules because only
    // this tool reads them.
    if (folder == "art" || folder == "fonts" || name == "bake.jsonc" || aside) continue;

    uint64_t size = entry.file_size();
    int64_t time = Time(entry);
    object copy;
    const auto* known = before.if_contains(name);
    // When size and time are the same and the copy exists, the file isn't even read: its checksum
    // comes from the state.
    if (known && known->at("size").to_number<uint64_t>() == size && known->at("time") == time &&
        fs::exists(_target / name)) {
      copy = known->as_object();
    } else {
      std::string text = ReadText(entry);
      ReplaceText(_target / name, text);
      copy = {{"size", text.size()}, {"time", time}, {"sha256", Sha256(text)}};
      ++copied;
    }
    copies[name] = copy;

    // Decided on each run, also for files that weren't copied, so a changed pattern takes effect
    // without touching them. One matching pattern is enough.
    std::string label = "asap";
    for (const auto& pattern : _rules.at("secondary").as_array()) {
      if (Matches(pattern.as_string(), name)) label = "secondary";
    }
    _files[name] =
        object{{"size", copy.at("size")}, {"sha256", copy.at("sha256")}, {"labels", array{label}}};

    object key{{"kind", "Other"}, {"file", name}};
    // `replace_extension` changes `relative` itself; `name` was taken before and keeps its
    // extension. Two files that differ only in their extension get the same path here.
    std::string path = Capital(relative.replace_extension().generic_string());
    // A file that lies directly in `content` has its own name as `folder`, matches none of the
    // kinds and stays "Other".
    for (const FolderKind& kind : kFolderKinds) {
      if (folder != kind.folder) continue;
      key["kind"] = kind.kind;
      if (kind.plainKey) path = path.substr(folder.size() + 1);
    }
    if (folder == "templates") path = TemplateKey(path);
    // A clash is reported but doesn't end the run; the file that comes later takes the key.
    if (const auto* other = _keys.if_contains(path); other && other->at("kind") == key["kind"]) {
      _problems.push_back(fmt::format("{} and {} have the same key {}", name,
                                      std::string(other->at("file").as_string()), path));
    }
    _keys[path] = key;
  }
  if (copied) _summary += fmt::format("{}{} files copied", _summary.empty() ? "" : ", ", copied);
  _state["copies"] = copies;
}

void Bake::CopyLicences() {
  const auto* works = _rules.if_contains("licences");
  // Without "licences" in the rules the loop runs over an empty object. Both branches yield a
  // temporary, which the loop keeps alive.
  for (const auto& [work, package] : works ? works->as_object() : object()) {
    const fs::path file = LicenceOf(package.as_string());
    if (!fs::exists(file)) {
      _problems.push_back(
          fmt::format("no licence for {}: there is no {}", std::string(work), file.string()));
      continue;
    }
    const std::string name = fmt::format("licences/{}.txt", std::string(work));
    const std::string text = General(ReadText(file));
    // Licences have no entry in the state: they are read on each run, and `ReplaceText` spares
    // those that are unchanged.
    ReplaceText(_target / name, text);
    _files[name] =
        object{{"size", text.size()}, {"sha256", Sha256(text)}, {"labels", array{"secondary"}}};
    _keys["Licences/" + std::string(work)] = object{{"kind", "Text"}, {"file", name}};
  }
}

void Bake::WriteCatalogue() {
  object before;
  try {
    // Must happen before the new catalogue replaces this one, as the old list is the only record
    // of what may be deleted.
    before = ReadJson(_target / "catalogue.json").as_object();
  } catch (const std::exception&) {
    // There was none.
  }
  const std::string catalogue = boost::json::serialize(object{{"files", _files}, {"keys", _keys}});
  ReplaceText(_target / "catalogue.json", catalogue);
  // A phone asks for this first: it says whether there is another catalogue, and whether all of it
  // has come.
  ReplaceText(_target / "catalogue.version", Sha256(catalogue));
  // Only now: until then a running game may still read them.
  if (before.empty()) return;
  // Only what the former catalogue listed is removed; other files in the target are left alone. A
  // file that can't be deleted is passed over.
  for (const auto& [name, file] : before.at("files").as_object()) {
    std::error_code none;
    if (!_files.contains(name)) fs::remove(_target / std::string(name), none);
  }
}
