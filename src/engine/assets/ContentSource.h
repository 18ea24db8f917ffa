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

/// One place that content comes from: a folder, or a web address whose files are kept on the
/// device. A kept file is named by its checksum: no catalogue can place it anywhere else, and old
/// and new versions never mix. Belongs to the main thread.
class ContentSource : public std::enable_shared_from_this<ContentSource> {
 public:
  ContentSource(std::function<std::string()> base, std::filesystem::path cache,
                std::shared_ptr<Workers> workers);
  ~ContentSource();

  /// What the application has just the same needn't come from the web.
  void SpareDownloadsOf(std::shared_ptr<const ContentSource> own) { _own = std::move(own); }

  /// Reads the catalogue: the folder's, or the one kept from last time. Without any, what the
  /// application has will do until the first update; if it has nothing, that is waited for.
  Future<void> Open();
  const Catalogue& Offers() const { return *_catalogue; }

  /// Takes the newest catalogue over. Who asks while that is under way joins.
  Future<void> Update();

  /// Where a file can be read now, and its checksum where it must be tested. No path: `Fetch`
  /// first.
  struct Place {
    std::filesystem::path path;
    std::string sha256;
  };
  Place Locate(const std::string& file) const;
  Future<void> Fetch(const std::string& file);
  /// Nobody has to wait for the web.
  bool IsAtHand(const std::string& file) const;
  /// How long that may say nothing before a download is given up. The player waits.
  static inline Seconds Patience = 15;
  /// While an update is under way: the version before it, with what the device has of that.
  ContentSource* Former() const { return _former.get(); }

  /// What downloads leave free: on a full phone not even the settings could be kept.
  static inline int64_t RoomForTheRest = 20'000'000;
  bool HasRoomFor(const std::string& file) const;
  /// The file's bytes, for a device without room for them. Their checksum is yet to be tested.
  Future<std::string> FetchUnkept(const std::string& file);

  int64_t MissingBytes(const std::vector<std::string>& labels) const;
  /// Downloads what is missing, a few files at a time. `done` will tell the bytes that have come.
  Future<void> FetchAll(const std::vector<std::string>& labels, std::function<int64_t()>& done);
  /// Removes what is kept, of one file or of all with a label.
  void ForgetFile(const std::string& file);
  void ForgetLabel(std::string_view label);

 private:
  struct Transfer;
  struct Group;
  struct CatalogueText {
    std::string text;
    std::shared_ptr<const Catalogue> catalogue;
  };
  using FileEntry = std::pair<const std::string, Catalogue::File>;

  bool IsRemote() const;
  std::filesystem::path Kept(const Catalogue::File& file) const;
  bool IsHere(const Catalogue::File& file) const;
  /// Empty when the application has none, or another version.
  std::filesystem::path OwnCopy(const FileEntry& file) const;
  std::vector<const FileEntry*> Missing(const std::vector<std::string>& labels) const;
  static CatalogueText Parse(std::string text);
  /// The newest, which may be the one that is here.
  Future<CatalogueText> AskForCatalogue();
  void FetchCatalogue(const std::string& version,
                      const std::shared_ptr<Promise<CatalogueText>>& fetched);
  void Adopt(CatalogueText read);
  /// From now on the device has this catalogue, and no files of others.
  Future<void> Keep();
  int64_t MissingOfAll() const;
  void TakeNewer(CatalogueText newer, const std::shared_ptr<Promise<void>>& taken);
  std::shared_ptr<Transfer> Start(const std::string& file, const Catalogue::File& about);
  void Begin(const std::shared_ptr<Transfer>& transfer);
  void Check(const std::shared_ptr<Transfer>& transfer);
  void End(const std::shared_ptr<Transfer>& transfer, const std::string& error);
  void FetchNext(const std::shared_ptr<Group>& group);
  bool HasRoomFor(int64_t bytes) const;

  std::function<std::string()> _base;
  std::filesystem::path _cache;
  std::shared_ptr<Workers> _workers;
  std::shared_ptr<const ContentSource> _own;
  std::shared_ptr<const Catalogue> _catalogue = std::make_shared<Catalogue>();
  std::string _text;
  Future<void> _update;
  std::shared_ptr<ContentSource> _former;
  bool _isAway = false;                                         // the last download has failed
  std::map<std::string, std::shared_ptr<Transfer>> _transfers;  // by checksum
};
