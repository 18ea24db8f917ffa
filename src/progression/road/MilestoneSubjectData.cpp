/*
 * Turns a milestone into named values on a DataSubject, which the road's widgets read.
 * ParseMilestone asks the milestone, pro and journey services for what the record holds only as
 * ids. The helpers above it find the district class that decides the colours. Values that every
 * stop has are set first, and those of a place only if the milestone opens one.
 */
#include "progression/road/MilestoneSubjectData.h"

#include "cards/card/CardSubjectData.h"
#include "data/cards/CardUtilities.h"
#include "data/cards/ColorPalette.h"
#include "data/progression/JourneyService.h"
#include "data/progression/MilestoneService.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/LookElements.h"
#include "ui/binding/ValueElements.h"

namespace {
void SetLegibleColors(DataSubject& subject, CardClass cardClass, std::string_view tag,
                      std::string_view inverseTag) {
  subject.Set(ColorDataElement(ColorPalette::GetLegibleColorFromCardClass(cardClass)), tag);
  subject.Set(ColorDataElement(ColorPalette::GetLegibleColorInverseFromCardClass(cardClass)),
              inverseTag);
}

// Reads the first location without a check, so the milestone must have one; callers ask
// HasJourneyLocationRewards first.
const JourneyLocation& LocationOf(const PlayerMilestone& milestone, const JourneyService& journey) {
  return journey.GetDistrictLocation(int32_t(milestone.Rewards.JourneyLocations.front()));
}

CardClass ClassOfLocation(const PlayerMilestone& milestone, const JourneyService& journey) {
  return journey.GetJourneyDistrict(LocationOf(milestone, journey).DistrictId).Class;
}

/// Of the last place that was opened up to this level.
CardClass ClassReachedAt(int level, const MilestoneService& road, const JourneyService& journey) {
  // Walks back from the level's own milestone: level 3 looks at indexes 2, 1 and 0 and stops at
  // the first that opens a place. The level must not exceed the number of milestones. Level 0
  // looks at none and gives CardClassNil.
  for (size_t i = size_t(level); i-- > 0;) {
    const PlayerMilestone& milestone = road.OrderedMilestones()[i];
    if (milestone.HasJourneyLocationRewards()) return ClassOfLocation(milestone, journey);
  }
  return CardClassNil;
}
}  // namespace

void DataSubjectExtensions::ParseMilestone(DataSubject& subject, const PlayerMilestone& record,
                                           const Component& context) {
  const auto& road = *context.GetService<MilestoneService>();
  const int level = road.GetMilestoneLevel(record);
  subject.Set(IntDataElement(level), "Level");
  subject.Set(IntDataElement(record.Quotas.ResearchPoints), "Quota");
  subject.Set(BoolDataElement(record.Achieved), "Achieved");
  subject.Set(BoolDataElement(record.HasProRewards()), "HasPro");

  const auto& pros = *context.GetService<ProfessionalDatabaseService>();
  // Only the first pro that FilterActive lets through is published. If there is none, "ColorA" and
  // "ColorB" are not set here, although "HasPro" may still be true, since it goes by the record
  // alone.
  if (const auto known = pros.FilterActive(record.Rewards.GrantPros); !known.empty()) {
    const ProfessionalDbRecord& pro = pros.GetRecord(known.front());
    ParseProDataToSubject(subject, pro, context);
    SetLegibleColors(subject, pro.CardClass, "ColorA", "ColorB");
  }

  const auto& journey = *context.GetService<JourneyService>();
  // Set before the early return, because stops that open no place need these colours as well:
  // DiscoveryRoadRewardGroup::ShowCutscene dereferences "LocationColor" without a check.
  SetLegibleColors(subject, ClassReachedAt(level, road, journey), "LocationColor",
                   "LocationAltColor");
  if (!record.HasJourneyLocationRewards()) return;
  const JourneyLocation& location = LocationOf(record, journey);
  const CardClass district = ClassOfLocation(record, journey);
  subject.Set(StringDataElement(location.Name), "LocationName");
  subject.Set(AssetKeyDataElement(location.BackgroundAssetKey), "LocationAsset");
  // The icon is named after the class, so a district without one gets no icon here;
  // DiscoveryRoadRewardGroupLocation::Init sets "LocationIcon" for it afterwards.
  subject.Set(AssetKeyDataElement(district == CardClassNil
                                      ? ""
                                      : fmt::format("Journey/DistrictIcons[Journey_Icons_{}]",
                                                    CardUtilities::GetNameFromCardClass(district))),
              "LocationIcon");
}
