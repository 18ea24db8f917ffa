#pragma once

#include <span>
#include <vector>

#include "core/ServiceLocator.h"

/// What can be new to the player.
enum class eNewContentType {
  Cosmetic,
  Professional,
  CardLevel,
  Card,
  JourneyLocation,
  JourneyNodeCompleted,
  LocationResearchPack
};

struct NewContentRecord {
  eNewContentType ContentType = eNewContentType::Cosmetic;
  /// Of the card, location, node, or research pack's location.
  int Id = 0;
  bool operator==(const NewContentRecord&) const = default;
};

/// The markers of this type have changed.
struct NewContentUpdatedEvent {
  eNewContentType ContentType = eNewContentType::Cosmetic;
};

/// Remembers what the player hasn't looked at yet, so that menus can show badges until he does.
/// Kept for each player of the device; every change is stored and announced at once.
class NewContentPlayerPreference : public Component, public IContainerService {
 public:
  void Initialize() override { LoadRecords(); }

  void LoadRecords();
  /// One record or more; those known already aren't added again.
  void AddRecords(std::span<const NewContentRecord> inRecords);
  void AddRecords(const NewContentRecord& record) { AddRecords({&record, 1}); }
  /// Announces the type even when there was no such record.
  void RemoveRecord(const NewContentRecord& inRecord);
  void RemoveAllRecordsOfType(eNewContentType inContentType);
  void RemoveAllRecordsOfTypeExcept(eNewContentType inContentType,
                                    std::span<const int> inExceptIds);

  bool HasAny();
  bool HasAny(eNewContentType inContentType) { return CountRecords(inContentType) > 0; }
  bool HasRecord(const NewContentRecord& inRecord);
  int CountRecords(eNewContentType inContentType);
  std::vector<NewContentRecord> GetRecordsOfType(eNewContentType inContentType);

 private:
  /// Those of the player who is signed in now.
  std::vector<NewContentRecord>& Records();
  void SaveRecords(eNewContentType updatedRecordType);

  std::vector<NewContentRecord> _records;
  std::string _loadedFrom;
};
