/*
 * Keeps a list of markers for unseen content in memory and mirrors it as JSON in the signed-in
 * player's state. Queries and changes first reach Records, directly or through HasRecord, and it
 * reloads the list when the storage key has changed since loading. A change of player is thus
 * noticed at the next use. SaveRecords stores the whole list before it dispatches the event, so
 * listeners that read the state find the new one.
 */
#include "core/state/NewContent.h"

#include "core/GameEventDispatcher.h"
#include "core/state/AppState.h"
#include "engine/reflect/Json.h"
#include "engine/reflect/Register.h"

REGISTER_ENUM(eNewContentType, Cosmetic, Professional, CardLevel, Card, JourneyLocation,
              JourneyNodeCompleted, LocationResearchPack);
BOOST_DESCRIBE_STRUCT(NewContentRecord, (), (ContentType, Id))
REGISTER_RECORD(NewContentRecord);

namespace {
constexpr std::string_view kAppStateKeyNewContent = "NewContentPlayerPreference";
}

void NewContentPlayerPreference::LoadRecords() {
  _loadedFrom = AppState::GetKeyForInstance(kAppStateKeyNewContent);
  // A player with nothing stored skips the parsing below and would otherwise keep the last one's
  // markers.
  _records.clear();
  const std::string stored = GetService<AppState>()->GetStateVariable(kAppStateKeyNewContent, "");
  if (!stored.empty()) FromJson(stored, _records);
}

std::vector<NewContentRecord>& NewContentPlayerPreference::Records() {
  // Another player must neither see nor inherit the last one's markers.
  if (_loadedFrom != AppState::GetKeyForInstance(kAppStateKeyNewContent)) LoadRecords();
  return _records;
}

void NewContentPlayerPreference::SaveRecords(eNewContentType updatedRecordType) {
  GetService<AppState>()->SetStateVariable(kAppStateKeyNewContent, ToJson(_records));
  DispatchEvent(NewContentUpdatedEvent{updatedRecordType});
}

void NewContentPlayerPreference::AddRecords(std::span<const NewContentRecord> inRecords) {
  if (inRecords.empty()) return;
  for (const NewContentRecord& record : inRecords) {
    // HasRecord also brings in the current player's list before the first push_back. Since each
    // record is added before the next is checked, duplicates within inRecords are caught too.
    if (!HasRecord(record)) _records.push_back(record);
  }
  SaveRecords(inRecords.front().ContentType);
}

void NewContentPlayerPreference::RemoveRecord(const NewContentRecord& inRecord) {
  std::erase(Records(), inRecord);
  SaveRecords(inRecord.ContentType);
}

void NewContentPlayerPreference::RemoveAllRecordsOfType(eNewContentType inContentType) {
  RemoveAllRecordsOfTypeExcept(inContentType, {});
}

void NewContentPlayerPreference::RemoveAllRecordsOfTypeExcept(eNewContentType inContentType,
                                                              std::span<const int> inExceptIds) {
  // An empty exception list spares nothing of the type. From Card 1, Card 2 and Cosmetic 1, with
  // the type Card and the exception 2, just Card 1 goes.
  const size_t removed = std::erase_if(Records(), [&](const NewContentRecord& record) {
    return record.ContentType == inContentType &&
           std::find(inExceptIds.begin(), inExceptIds.end(), record.Id) == inExceptIds.end();
  });
  if (removed > 0) SaveRecords(inContentType);
}

bool NewContentPlayerPreference::HasAny() {
  return !Records().empty();
}

bool NewContentPlayerPreference::HasRecord(const NewContentRecord& inRecord) {
  const auto& records = Records();
  return std::find(records.begin(), records.end(), inRecord) != records.end();
}

int NewContentPlayerPreference::CountRecords(eNewContentType inContentType) {
  return int(GetRecordsOfType(inContentType).size());
}

std::vector<NewContentRecord> NewContentPlayerPreference::GetRecordsOfType(
    eNewContentType inContentType) {
  // A copy, so that filtering leaves the kept markers alone.
  std::vector<NewContentRecord> found = Records();
  std::erase_if(found, [&](const auto& record) { return record.ContentType != inContentType; });
  return found;
}
