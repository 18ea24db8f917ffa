#pragma once

#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/Future.h"
#include "engine/assets/Catalogue.h"
#include "engine/assets/Workers.h"

class DownloadPace;

/// One place that content comes from: a folder, or a web address whose files are kept on the
/// device. A kept file is named by its checksum: no catalogue can place it anywhere else, and old
/// and new versions never mix. Belongs to the main thread.
class ContentSource : public std::enable_shared_from_this<ContentSource> {
 public:
  ContentSource(std::function<std::string()> base, std::filesystem::path cache,
                std::shared_ptr<Workers> workers);
  ~ContentSource();

  /// What the application has in the same version needn't come from the web.
  void SpareDownloadsOf(std::shared_ptr<const ContentSource> own) { _own = std::move(own); }

  /// Reads the catalogue: the folder's, or that of the last update that the device had complete.
  /// Without any, what the application has will do; if it has nothing, the first update is waited
  /// for.
  Future<void> Open();
  const Catalogue& Offers() const { return *_newest.catalogue; }

  /// Takes the newest catalogue over. Whoever asks while that is under way joins it. Fails as long
  /// as nobody knows the web's address.
  Future<void> Update();

  /// See `Assets::BeginTrial`.
  void BeginTrial() { CountTrial(1); }
  void EndTrial() { CountTrial(-1); }
  void EndTrials();

  /// Where a file can be read now, and its checksum where it must be tested. No path: `Fetch`
  /// first.
  struct Place {
    std::filesystem::path path;
    std::string sha256;
  };
  Place Locate(const std::string& file) const;
  /// Before all that `FetchAll` downloads.
  Future<void> Fetch(const std::string& file);
  /// Nobody has to wait for the web.
  bool IsAtHand(const std::string& file) const;
  /// How long the web may be silent before a download is given up: the player is waiting.
  static inline Seconds Patience = 15;
  /// The version that the game has begun with. After an update it isn't `*this`.
  ContentSource& Begun() { return _begun ? *_begun : *this; }

  /// What downloads leave free: on a full phone not even the settings could be kept.
  static inline int64_t RoomForTheRest = 20'000'000;
  bool HasRoomFor(const std::string& file) const;
  /// The file's bytes, for a device without room for them. Their checksum is yet to be tested.
  Future<std::string> FetchUnkept(const std::string& file);

  int64_t MissingBytes(const std::vector<std::string>& labels) const;
  /// Downloads what is missing, a few files at a time. One that isn't what the catalogue says then
  /// rests for an hour. `done` will say how many bytes have come.
  Future<void> FetchAll(const std::vector<std::string>& labels, std::function<int64_t()>& done);
  /// Removes what is kept, of one file or of all with a label.
  void ForgetFile(const std::string& file);
  void ForgetLabel(std::string_view label);

 private:
  struct Transfer;
  struct Group;
  struct Version {
    std::string sha256;  // of its catalogue; empty: the application's own
    std::shared_ptr<const Catalogue> catalogue;
  };
  using FileEntry = std::pair<const std::string, Catalogue::File>;

  bool IsRemote() const;
  std::filesystem::path Kept(const Catalogue::File& file) const;
  /// Names the version that the next start of this same program begins with.
  std::filesystem::path KeptVersion() const { return _cache / "version"; }
  /// The checksum of the catalogue that the application brings.
  std::string Program() const;
  /// Names the version that was last on trial, and how many trials haven't ended.
  std::filesystem::path Trials() const { return _cache / "trial"; }
  void CountTrial(int more);
  bool IsHere(const Catalogue::File& file) const;
  /// Empty when the application has none, or another version.
  std::filesystem::path OwnCopy(const FileEntry& file) const;
  std::vector<const FileEntry*> Missing(const std::vector<std::string>& labels) const;
  static Version Parse(const std::string& text);
  static Version ReadKept(const std::filesystem::path& catalogue);
  /// The newest, which may be the one that is here.
  Future<Version> AskForCatalogue();
  void FetchCatalogue(const std::string& sha256, const std::shared_ptr<Promise<Version>>& fetched);
  void TakeNewer(Version newer);
  /// Once it is whole, the next start begins with this version. Removes what nobody needs any more.
  Future<void> Keep();
  int64_t MissingOfAll() const;
  std::shared_ptr<Transfer> Start(const std::string& file, const Catalogue::File& about);
  void Begin(const std::shared_ptr<Transfer>& transfer);
  void Check(const std::shared_ptr<Transfer>& transfer);
  void End(const std::shared_ptr<Transfer>& transfer, const std::string& error);
  /// The web has just given something else in its place, and would do so again.
  bool WasWrong(const std::string& sha256) const;
  void FetchNext(const std::shared_ptr<Group>& group);
  bool HasRoomFor(int64_t bytes) const;

  std::function<std::string()> _base;
  std::filesystem::path _cache;
  std::shared_ptr<Workers> _workers;
  std::shared_ptr<DownloadPace> _pace;
  std::shared_ptr<const ContentSource> _own;
  /// The newest version that the web was known to have.
  Version _newest{"", std::make_shared<Catalogue>()};
  /// The last update that the device has had complete: the next start begins with it.
  Version _whole = _newest;
  std::shared_ptr<ContentSource> _begun;  // null: with the newest
  Future<void> _update;
  bool _isAway = false;                                         // the last download has failed
  std::map<std::string, std::shared_ptr<Transfer>> _transfers;  // by checksum
  std::map<std::string, Seconds> _wrong;  // by checksum, when something else has come
};
