/*
 * Finds and fetches the files that a catalogue lists, from a local folder or from the web through
 * a cache on the device. `Open` or `Update` reads a catalogue first; after that a missing file
 * goes through `Start`, `Begin`, `Check` and `End`, and gets its final name in the cache only once
 * its checksum matches. `_transfers` has one download per checksum, shared by single requests and
 * the groups of `FetchAll`. After an update from the web `_begun` stands for the older version
 * while `_newest` is fetched.
 */
#include "engine/assets/ContentSource.h"

#include <deque>
#include <fstream>
#include <set>
#include <sstream>
#include <stdexcept>

#include "engine/Log.h"
#include "engine/assets/CatalogueFile.h"
#include "engine/device/Crypto.h"
#include "engine/device/Files.h"
#include "engine/device/Uptime.h"
#include "engine/net/DownloadPace.h"
#include "engine/net/Http.h"

namespace fs = std::filesystem;

namespace {
// Most files are small, and a phone waits longer for their answers than for their bytes.
constexpr size_t kAtOnce = 24;
// Its size isn't known before it has come.
constexpr int64_t kLongestCatalogue = 64'000'000;
// A cache that doesn't heed queries gives a former version for about this long.
constexpr Seconds kRestOfWrongFiles = 3600;

// Some addresses end in a query that takes the path.
std::string JoinAddress(std::string base, std::string_view path) {
  // A base that ends in "=" takes the path right behind it; any other gets a slash unless it has
  // one. Bytes outside the plain set are escaped one by one: "a b.png" becomes "a%20b.png", while
  // slashes stay.
  if (!base.ends_with('/') && !base.ends_with('=')) base += '/';
  for (char c : path) {
    bool plain = (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') ||
                 std::string_view("/-._~").find(c) != std::string_view::npos;
    base += plain ? std::string(1, c) : fmt::format("%{:02X}", uint8_t(c));
  }
  return base;
}

// A cache may keep for long what had the same path before. With its checksum each version has an
// address of its own.
std::string AddressOf(const std::string& base, std::string_view path, const Catalogue::File& file) {
  const bool hasQuery = base.find('?') != std::string::npos;
  return JoinAddress(base, path) + (hasQuery ? "" : "?" + file.sha256);
}

bool Has(const Catalogue::File& file, const std::vector<std::string>& labels) {
  return std::any_of(file.labels.begin(), file.labels.end(), [&](const std::string& label) {
    return std::find(labels.begin(), labels.end(), label) != labels.end();
  });
}

/// How often the game has begun with this version since it last led to a menu.
int ReadTrials(const fs::path& file, std::string_view version) {
  // The file holds a version and a number, such as "abc 2". A missing file, or one about another
  // version, counts as 0, so a new version starts afresh. `>>` stops at white space, so the
  // version may not contain any.
  std::istringstream kept(ReadWholeFile(file).value_or(""));
  std::string tried;
  int count = 0;
  kept >> tried >> count;
  return tried == version ? count : 0;
}

std::string ReadOrThrow(const fs::path& file) {
  if (auto text = ReadWholeFile(file)) return *std::move(text);
  throw std::runtime_error(fmt::format("can't read {}", file.string()));
}
}  // namespace

// One content on its way to the cache, whoever asked for it. `isUrgent` is kept beside the
// download because `Begin` may make a second download, which must hurry too.
struct ContentSource::Transfer {
  std::string file;
  Catalogue::File about;
  fs::path part;
  Http::Download download;
  bool isUrgent = false;
  bool goesOn = false;  ///< with what an earlier download has left
  Promise<void> promise;
};

// The progress of one `FetchAll`. `waiting` has paths, not pointers into the catalogue, because an
// update may replace that. `finished` counts the bytes of complete files, and `error` is the first
// failure.
struct ContentSource::Group {
  std::deque<std::string> waiting;
  std::vector<std::shared_ptr<Transfer>> running;
  int64_t finished = 0;
  size_t failed = 0;
  std::string error;
  Promise<void> promise;

  bool HasRoom() const { return running.size() < kAtOnce; }
};

ContentSource::ContentSource(std::function<std::string()> base, fs::path cache,
                             std::shared_ptr<Workers> workers)
    : _base(std::move(base)),
      _cache(std::move(cache)),
      _workers(std::move(workers)),
      _pace(std::make_shared<DownloadPace>()) {}

ContentSource::~ContentSource() {
  for (auto& [sha256, transfer] : std::exchange(_transfers, {})) {
    transfer->download.Cancel();
    transfer->promise.Cancel();
  }
}

bool ContentSource::IsRemote() const {
  std::string base = _base();
  return base.empty() || base.starts_with("https://") || base.starts_with("http://");
}

fs::path ContentSource::Kept(const Catalogue::File& file) const {
  return _cache / "files" / file.sha256;
}

std::string ContentSource::Program() const {
  return _own ? ReadWholeFile(fs::path(_own->_base()) / "catalogue.version").value_or("") : "";
}

bool ContentSource::IsHere(const Catalogue::File& file) const {
  std::error_code missing;
  // Only the size is compared, because a file gets this name after `Check` has compared its
  // checksum. On an error `file_size` gives the largest number, which no size in a catalogue
  // equals, and sets `missing`.
  return !_cache.empty() && fs::file_size(Kept(file), missing) == uintmax_t(file.size) && !missing;
}

fs::path ContentSource::OwnCopy(const FileEntry& file) const {
  if (!_own) return {};
  const auto& files = _own->Offers().files;
  const auto same = files.find(file.first);
  if (same == files.end() || same->second.sha256 != file.second.sha256) return {};
  fs::path copy = fs::path(_own->_base()) / file.first;
  std::error_code missing;
  return fs::file_size(copy, missing) == uintmax_t(file.second.size) && !missing ? copy : "";
}

ContentSource::Version ContentSource::Parse(const std::string& text) {
  std::string error;
  auto catalogue = ReadCatalogue(text, error);
  if (!catalogue) throw std::runtime_error("the catalogue can't be read: " + error);
  return {Sha256(text), std::make_shared<Catalogue>(*std::move(catalogue))};
}

ContentSource::Version ContentSource::ReadKept(const fs::path& catalogue) {
  const std::string text = ReadOrThrow(catalogue);
  if (Sha256(text) == catalogue.filename()) return Parse(text);
  // Otherwise `FetchCatalogue` would find the damaged file by its name each time and not download
  // it again.
  fs::remove(catalogue);
  throw std::runtime_error("the catalogue has been damaged on the device");
}

Future<ContentSource::Version> ContentSource::AskForCatalogue() {
  if (!IsRemote()) {
    return _workers->Run(
        [path = fs::path(_base()) / "catalogue.json"] { return Parse(ReadOrThrow(path)); });
  }
  auto promise = std::make_shared<Promise<Version>>();
  Http::Get(JoinAddress(_base(), "catalogue.version"))
      .Then([self = weak_from_this(), promise](const Future<std::string>& version) {
        auto here = self.lock();
        if (!here) return;
        if (!version.Succeeded()) return promise->Fail(version.Error());
        // A new application mostly brings what the web has.
        for (const auto& known : {std::shared_ptr<const ContentSource>(here), here->_own}) {
          if (known && known->_newest.sha256 == version.Value()) {
            return promise->Complete(known->_newest);
          }
        }
        here->FetchCatalogue(version.Value(), promise);
      });
  return promise->GetFuture();
}

// A slow line takes half a minute for it. So it is downloaded like the files that it names, and
// what has come stays for the next time.
void ContentSource::FetchCatalogue(const std::string& sha256,
                                   const std::shared_ptr<Promise<Version>>& fetched) {
  if (!IsChecksum(sha256)) return fetched->Fail("the web's catalogue has no proper version");
  if (WasWrong(sha256))
    return fetched->Fail("the web's catalogue isn't yet the one of its version");
  // This size is a limit, not the real one. That is why `fs::exists` is asked below and not
  // `IsHere`, which would compare sizes.
  const Catalogue::File about{.size = kLongestCatalogue, .sha256 = sha256};
  const auto read = [fetched, workers = _workers, file = Kept(about)] {
    workers->Run([file] { return ReadKept(file); }).Then([fetched](const Future<Version>& read) {
      read.Succeeded() ? fetched->Complete(read.Value()) : fetched->Fail(read.Error());
    });
  };
  std::error_code none;
  if (fs::exists(Kept(about), none)) return read();
  Start("catalogue.json", about)
      ->promise.GetFuture()
      .Then([fetched, read](const Future<void>& ended) {
        ended.Succeeded() ? read() : fetched->Fail(ended.Error());
      });
}

Future<void> ContentSource::Open() {
  auto promise = std::make_shared<Promise<void>>();
  const bool isRemote = IsRemote();
  const auto readFolder = [folder = fs::path(_base())] {
    return Parse(ReadOrThrow(folder / "catalogue.json"));
  };
  // Everything is captured by value, since this runs on a worker. The kept text is the program's
  // version followed by the catalogue's checksum: for program "P" and catalogue "C" it is "PC",
  // and `substr` cuts off the "P" again to get the file's name.
  const auto readKept = [files = _cache / "files", version = KeptVersion(), program = Program(),
                         trials = Trials()] {
    const std::string kept = ReadOrThrow(version);
    // Pages name what only their program has.
    if (!kept.starts_with(program)) throw std::runtime_error("another program has kept it");
    // If it was only once, the player may have closed the game himself.
    if (ReadTrials(trials, kept) > 1) throw std::runtime_error("twice no menu has come of it");
    return ReadKept(files / kept.substr(program.size()));
  };
  (isRemote ? _workers->Run(readKept) : _workers->Run(readFolder))
      .Then([self = weak_from_this(), promise, isRemote](const Future<Version>& read) {
        auto here = self.lock();
        if (!here) return;
        // What follows a failed read depends on what else there is. A folder has nothing else, so
        // opening fails; without `_own` the web must give a catalogue now; with `_own` opening
        // succeeds and `_newest` stays empty.
        if (read.Succeeded()) {
          here->_newest = read.Value();
        } else if (!isRemote) {
          return promise->Fail(read.Error());
        } else if (!here->_own) {
          return here->Update().Then([promise](const Future<void>& updated) {
            updated.Succeeded() ? promise->Complete() : promise->Fail(updated.Error());
          });
        }
        promise->Complete();
      });
  return promise->GetFuture();
}

// Only the first update makes `_begun`: beginning with A and updating to B and then C leaves A in
// `_begun` and C in `_newest`. With neither `_own` nor a former catalogue there is nothing older
// to go on with, so none is made.
void ContentSource::TakeNewer(Version newer) {
  // At the first update the older version is what the application brings.
  if (!_begun && IsRemote() && (_own || !_newest.sha256.empty())) {
    _begun = std::make_shared<ContentSource>(_base, _cache, _workers);
    _begun->SpareDownloadsOf(_own);
    _begun->_pace = _pace;
    _begun->_newest = _newest;
  }
  _newest = std::move(newer);
}

// Counts for the version that the game has begun with, not for one that an update has brought
// since. A negative `more` takes a trial back, but not below 0. A count kept for another version
// is overwritten.
void ContentSource::CountTrial(int more) {
  const std::string& begun = Begun()._newest.sha256;
  if (!IsRemote() || begun.empty()) return;
  const std::string version = Program() + begun;
  const int count = std::max(ReadTrials(Trials(), version) + more, 0);
  std::ofstream(Trials()) << version << ' ' << count;
}

void ContentSource::EndTrials() {
  std::error_code none;
  if (IsRemote() && !Begun()._newest.sha256.empty()) fs::remove(Trials(), none);
}

// Whoever breaks off a download finds the older version complete, if the device has room for both;
// if not, its pictures make way for newer ones. The game goes on with the pages that it has begun
// with, so their files stay until the next start.
Future<void> ContentSource::Keep() {
  auto promise = std::make_shared<Promise<void>>();
  // Without `_begun` there is no older version to protect, so the present one is kept even if
  // files are missing. With it, nothing happens as long as the missing files have room;
  // `FetchNext` calls again at the end of a group.
  const int64_t missing = _begun ? MissingOfAll() : 0;
  const bool isUnderWay = missing > 0 && HasRoomFor(missing);
  if (!IsRemote() || _newest.sha256.empty() || isUnderWay) {
    promise->Complete();
    return promise->GetFuture();
  }
  const bool isWhole = missing == 0;
  if (_begun && isWhole) _whole = _newest;
  _workers
      ->Run([files = _cache / "files", next = KeptVersion(), kept = Program() + _newest.sha256,
             newest = _newest, whole = _whole, begun = Begun()._newest, isWhole] {
        std::string error;
        // The next start opens the version named here, so after an update an incomplete one must
        // not get in. Text that is the same already isn't written again.
        if (isWhole && ReadWholeFile(next) != kept && !ReplaceFile(next, kept, error)) {
          LogWarning("content: the newest version isn't kept: {}", error);
        }
        std::set<std::string> wanted{newest.sha256, whole.sha256, begun.sha256};
        for (const Version* each : {&newest, &whole}) {
          for (const auto& [path, file] : each->catalogue->files) wanted.insert(file.sha256);
        }
        for (const auto& [path, file] : begun.catalogue->files) {
          // When room is short, the begun version loses only pictures for which the newest has the
          // same path; its other files stay.
          const bool isReplaced = path.ends_with(".png") && newest.catalogue->files.contains(path);
          if (isWhole || !isReplaced) wanted.insert(file.sha256);
        }
        std::error_code none;
        std::vector<fs::path> old;
        for (const auto& each : fs::directory_iterator(files, none)) {
          // `stem` cuts off ".part", so a half-downloaded file stays as long as its content is
          // wanted. Catalogues lie in this folder too, which is why their checksums are in
          // `wanted`.
          if (!wanted.contains(each.path().stem().string())) old.push_back(each.path());
        }
        return old;
      })
      .Then([self = weak_from_this(), promise,
             version = _newest.sha256](const Future<std::vector<fs::path>>& old) {
        auto here = self.lock();
        // After a further update they may be on their way again.
        if (here && here->_newest.sha256 == version && old.Succeeded()) {
          std::error_code none;
          for (const fs::path& each : old.Value()) {
            // The worker has no view of `_transfers`, so it only lists the files. They are deleted
            // here, where a download that has begun since can be spared.
            if (!here->_transfers.contains(each.stem().string())) fs::remove(each, none);
          }
        }
        promise->Complete();
      });
  return promise->GetFuture();
}

int64_t ContentSource::MissingOfAll() const {
  // Asks by way of the labels, so a file without any label isn't counted and doesn't hold up a
  // version.
  std::set<std::string> labels;
  for (const auto& [path, file] : Offers().files) {
    labels.insert(file.labels.begin(), file.labels.end());
  }
  return MissingBytes({labels.begin(), labels.end()});
}

Future<void> ContentSource::Update() {
  if (!_update.Ended()) return _update;
  auto promise = std::make_shared<Promise<void>>();
  _update = promise->GetFuture();
  if (_base().empty()) {
    promise->Fail("nobody knows where the web has it");
    return promise->GetFuture();
  }
  AskForCatalogue().Then([self = weak_from_this(), promise](const Future<Version>& read) {
    auto here = self.lock();
    if (!here) return;
    if (!read.Succeeded()) return promise->Fail(read.Error());
    if (read.Value().sha256 != here->_newest.sha256) here->TakeNewer(read.Value());
    here->Keep().Then([promise](const Future<void>&) { promise->Complete(); });
  });
  return promise->GetFuture();
}

// A copy in the cache comes first, then the application's identical one; for a folder it is the
// file itself, without a look whether it exists. An empty path means that the file must be fetched
// or isn't in the catalogue. Only cached copies come with their checksum.
ContentSource::Place ContentSource::Locate(const std::string& file) const {
  auto found = Offers().files.find(file);
  if (found == Offers().files.end()) return {};
  if (IsHere(found->second)) return {Kept(found->second), found->second.sha256};
  if (IsRemote()) return {OwnCopy(*found), ""};
  return {fs::path(_base()) / file, ""};
}

bool ContentSource::IsAtHand(const std::string& file) const {
  return !IsRemote() || !Locate(file).path.empty();
}

Future<void> ContentSource::Fetch(const std::string& file) {
  const auto about = Offers().files.find(file);
  if (about != Offers().files.end()) {
    const auto transfer = Start(file, about->second);
    transfer->isUrgent = true;
    transfer->download.Hurry();
    return transfer->promise.GetFuture();
  }
  Promise<void> promise;
  promise.Fail(fmt::format("the catalogue has no file {}", file));
  return promise.GetFuture();
}

bool ContentSource::HasRoomFor(const std::string& file) const {
  const auto about = Offers().files.find(file);
  return about == Offers().files.end() || HasRoomFor(about->second.size);
}

// The file must be in the catalogue, or `at` throws. The time limit is 20 seconds and one more for
// each 50,000 bytes: 5,000,000 bytes give 120 seconds.
Future<std::string> ContentSource::FetchUnkept(const std::string& file) {
  // On a slow line a big picture takes its time.
  const Catalogue::File& about = Offers().files.at(file);
  return Http::Get(AddressOf(_base(), file, about), 20 + Seconds(about.size) / 50'000);
}

std::shared_ptr<ContentSource::Transfer> ContentSource::Start(const std::string& file,
                                                              const Catalogue::File& about) {
  std::shared_ptr<Transfer>& transfer = _transfers[about.sha256];
  if (transfer) return transfer;
  transfer = std::make_shared<Transfer>();
  transfer->file = file;
  transfer->about = about;
  transfer->part = Kept(about);
  transfer->part += ".part";
  std::error_code shown;  // when the download can't write
  fs::create_directories(_cache / "files", shown);
  // A copy, because `transfer` refers into `_transfers`. Should `End` erase the entry before
  // `Begin` returns, the reference would be left dangling.
  auto started = transfer;
  Begin(started);
  return started;
}

void ContentSource::Begin(const std::shared_ptr<Transfer>& transfer) {
  std::error_code missing;
  uintmax_t have = fs::file_size(transfer->part, missing);
  transfer->goesOn = !missing;
  // A part that is long enough needs no further download, only the check. Anything shorter is
  // resumed, and `goesOn` tells `Check` that older bytes are in it.
  if (!missing && have >= uintmax_t(transfer->about.size)) return Check(transfer);
  transfer->download = Http::Download({.url = AddressOf(_base(), transfer->file, transfer->about),
                                       .file = transfer->part,
                                       .resume = true,
                                       .longest = transfer->about.size,
                                       .silence = Patience,
                                       .pace = _pace});
  if (transfer->isUrgent) transfer->download.Hurry();
  transfer->download.Result().Then(
      [self = weak_from_this(), weak = std::weak_ptr(transfer)](const Future<void>& result) {
        auto here = self.lock();
        auto transfer = weak.lock();
        if (!here || !transfer) return;
        result.Succeeded() ? here->Check(transfer) : here->End(transfer, result.Error());
      });
}

void ContentSource::Check(const std::shared_ptr<Transfer>& transfer) {
  _workers
      ->Run([part = transfer->part, kept = Kept(transfer->about), sha256 = transfer->about.sha256] {
        // The part lies in the same folder as its final name, so renaming copies no data, and the
        // file can't be found there before it is checked.
        if (Sha256OfFile(part) == sha256) {
          fs::rename(part, kept);
          return true;
        }
        fs::remove(part);
        return false;
      })
      .Then([self = weak_from_this(), weak = std::weak_ptr(transfer)](const Future<bool>& whole) {
        auto here = self.lock();
        auto transfer = weak.lock();
        if (!here || !transfer) return;
        if (!whole.Succeeded()) return here->End(transfer, whole.Error());
        if (whole.Value()) return here->End(transfer, "");
        // What was left may have been damaged; a whole new copy must be right.
        if (transfer->goesOn) return here->Begin(transfer);
        here->_wrong[transfer->about.sha256] = Uptime();
        here->End(transfer, "what was downloaded isn't what the catalogue says");
      });
}

void ContentSource::End(const std::shared_ptr<Transfer>& transfer, const std::string& error) {
  // Erased before the promise ends, because callbacks may ask for the same content again and must
  // then get a new transfer. `_isAway` must be up to date by then too, as `FetchNext` reads it.
  _transfers.erase(transfer->about.sha256);
  _isAway = !error.empty();
  error.empty() ? transfer->promise.Complete()
                : transfer->promise.Fail(fmt::format("{}: {}", transfer->file, error));
}

bool ContentSource::WasWrong(const std::string& sha256) const {
  const auto wrong = _wrong.find(sha256);
  return wrong != _wrong.end() && Uptime() - wrong->second < kRestOfWrongFiles;
}

std::vector<const ContentSource::FileEntry*> ContentSource::Missing(
    const std::vector<std::string>& labels) const {
  std::vector<const FileEntry*> missing;
  if (!IsRemote()) return missing;
  std::set<std::string_view> seen;  // two paths may have the same content
  for (const FileEntry& each : Offers().files) {
    // The checksum goes into `seen` last. Of two paths with the same content perhaps only the
    // second has the label; if the first were noted without being taken, the second would be lost.
    if (Has(each.second, labels) && !IsHere(each.second) && OwnCopy(each).empty() &&
        seen.insert(each.second.sha256).second) {
      missing.push_back(&each);
    }
  }
  return missing;
}

int64_t ContentSource::MissingBytes(const std::vector<std::string>& labels) const {
  int64_t bytes = 0;
  for (const FileEntry* each : Missing(labels)) bytes += each->second.size;
  return bytes;
}

bool ContentSource::HasRoomFor(int64_t bytes) const {
  std::error_code unknown;
  fs::create_directories(_cache, unknown);
  const fs::space_info space = fs::space(_cache, unknown);
  // `space` needs a folder that exists, hence its creation above. If the space can't be found out
  // the answer is yes, so a device that doesn't tell can still download. `RoomForTheRest` must
  // stay free on top.
  return unknown || space.available >= uintmax_t(bytes + RoomForTheRest);
}

Future<void> ContentSource::FetchAll(const std::vector<std::string>& labels,
                                     std::function<int64_t()>& done) {
  auto group = std::make_shared<Group>();
  std::vector<const FileEntry*> missing = Missing(labels);
  std::erase_if(missing, [this](const FileEntry* each) { return WasWrong(each->second.sha256); });
  // Pictures first: they are shown as soon as they are here, pages only after the next start.
  // Otherwise by chance, as it were: with all the small ones at the end, a full bar would stand
  // still.
  std::ranges::sort(missing, {}, [](const FileEntry* each) {
    return std::pair(!each->first.ends_with(".png"), std::string_view(each->second.sha256));
  });
  int64_t size = 0;
  for (const FileEntry* each : missing) {
    group->waiting.push_back(each->first);
    size += each->second.size;
  }
  // Holds the group, so it can still be asked after the download has ended.
  done = [group] {
    int64_t bytes = group->finished;
    for (const auto& each : group->running) bytes += each->download.Done();
    return bytes;
  };
  Future<void> result = group->promise.GetFuture();
  if (!missing.empty() && !HasRoomFor(size)) {
    group->promise.Fail("there is no room for them on the device");
    return result;
  }
  FetchNext(group);
  return result;
}

// If the line breaks with 24 files running and 100 waiting, nothing new starts while the failures
// come in, and after the last one the error speaks of 124 files. A transfer that succeeds in
// between clears `_isAway`, and the group goes on.
void ContentSource::FetchNext(const std::shared_ptr<Group>& group) {
  // After a failure nothing new begins until something comes again: a place that is gone is given
  // up when all that was under way has failed.
  while ((!_isAway || group->failed == 0) && group->HasRoom() && !group->waiting.empty()) {
    std::string file = std::move(group->waiting.front());
    group->waiting.pop_front();
    const auto about = Offers().files.find(file);
    if (about == Offers().files.end()) continue;  // updated meanwhile
    auto transfer = Start(file, about->second);
    group->running.push_back(transfer);
    transfer->promise.GetFuture().Then(
        [self = weak_from_this(), group,
         weak = std::weak_ptr(transfer)](const Future<void>& result) {
          if (auto transfer = weak.lock()) {
            // It leaves `running` as its full size joins `finished`, so `done` doesn't count it
            // twice.
            std::erase(group->running, transfer);
            if (result.Succeeded()) group->finished += transfer->about.size;
          }
          if (!result.Succeeded() && group->failed++ == 0) group->error = result.Error();
          if (auto here = self.lock()) here->FetchNext(group);
        });
  }
  if (!group->running.empty()) return;
  // With nothing of this group under way, `Keep` can make the newest version the one for the next
  // start, if it is whole, before the result is reported.
  Keep().Then([group](const Future<void>&) {
    group->failed == 0
        ? group->promise.Complete()
        : group->promise.Fail(fmt::format("{} files failed; the first: {}",
                                          group->failed + group->waiting.size(), group->error));
  });
}

// Removes only the cached copy. That is named by its content, so other paths with the same content
// lose it too, while the application's own copy stays.
void ContentSource::ForgetFile(const std::string& file) {
  auto found = Offers().files.find(file);
  std::error_code none;
  if (!_cache.empty() && found != Offers().files.end()) fs::remove(Kept(found->second), none);
}

// A file goes even if it has other labels as well, and must then be fetched again for those.
void ContentSource::ForgetLabel(std::string_view label) {
  for (const auto& [path, file] : Offers().files) {
    if (Has(file, {std::string(label)})) ForgetFile(path);
  }
}
