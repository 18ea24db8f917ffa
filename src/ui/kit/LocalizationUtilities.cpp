/*
 * Builds the lookup keys for game texts from records and ids, and decides whether a view gets a
 * key or plain words. The keys must match the tables letter for letter, so a changed format here
 * loses the texts stored under the old one.
 */
#include "ui/kit/LocalizationUtilities.h"

#include "data/game/FeatureService.h"
#include "engine/device/Texts.h"
#include "engine/reflect/EnumName.h"
#include "protocol/collection/CardDbRecord.h"
#include "protocol/progression/Mission.h"
#include "protocol/tutorial/FtueRecord.h"

namespace {
std::string CardKey(std::string_view part, const CardDbRecord& card) {
  return fmt::format("card.{}.{}.{}", part, EnumName(card.card_class), card.canonical_name);
}
}  // namespace

void LocalizationUtilities::Localize(const std::string& key,
                                     std::function<void(const std::string&)> onLocalize) {
  // The key is copied and the callback moved in, because this may run after the caller has
  // returned. The text is looked up only then, not when the call is made.
  Texts::Ready().Then([key, onLocalize = std::move(onLocalize)](const Future<void>&) {
    onLocalize(Texts::Get(key));
  });
}

std::string LocalizationUtilities::GetCardNameLocKey(const CardDbRecord& cardRecord) {
  return CardKey("name", cardRecord);
}
std::string LocalizationUtilities::GetCardDescriptionLocKey(const CardDbRecord& cardRecord) {
  return CardKey("description", cardRecord);
}
std::string LocalizationUtilities::GetMissionDescriptionLocKey(const Mission& mission) {
  return fmt::format("mission.description.{}", mission.GameDataId);
}
std::string LocalizationUtilities::GetJourneyNodeDescriptionLocKey(int32_t nodeId) {
  return fmt::format("journey.description.{}", nodeId);
}
std::string LocalizationUtilities::GetFtueTextLocKey(const FtueRecord& record, int slideIndex) {
  if (slideIndex < 0) return "ftue.text." + record.ID;
  // The number follows the ID without a dot and counts from 1: for an ID "intro", slide 0 gives
  // "ftue.text.intro1" and -1 gives "ftue.text.intro".
  return fmt::format("ftue.text.{}{}", record.ID, slideIndex + 1);
}

std::string LocalizationUtilities::KeyOrOwnText(const Component& context, const std::string& key,
                                                const std::string& text) {
  const bool isLocalized =
      context.GetService<FeatureService>()->FeatureEnabled("LocalizationEnabled");
  // All three conditions must hold for the key to be returned. `Has` comes before `Get`, so a key
  // that the tables lack is never looked up.
  return isLocalized && Texts::Has(key) && Texts::Get(key) == Texts::Say(text) ? key : text;
}
