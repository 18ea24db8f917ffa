/*
 * Fills the view of one challenge from its node and the player's progress. Texts and colours go
 * into the data subject by name, and the rewards become tiles. The same view can be filled again,
 * as its callers do on each refresh.
 */
#include "progression/journey/JourneyNodeDetails.h"

#include <ranges>

#include "cards/rewards/RewardWidget.h"
#include "core/ServiceLocator.h"
#include "data/cards/ColorPalette.h"
#include "data/progression/JourneyService.h"
#include "engine/reflect/Register.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/LookElements.h"
#include "ui/binding/ValueElements.h"
#include "ui/kit/LocalizationUtilities.h"

REGISTER_COMPONENT(JourneyNodeDetails);

void JourneyNodeDetails::UpdateData(const JourneyNode& node) {
  using namespace LocalizationUtilities;
  _dataSubject->Set(StringDataElement(node.Data.Title), "Title");
  _dataSubject->Set(StringDataElement(KeyOrOwnText(*this, GetJourneyNodeDescriptionLocKey(node.Id),
                                                   node.Data.Description)),
                    "Objective");

  const auto* journey = GetService<JourneyService>();
  const CardClass district = journey->GetDistrictOfLocation(node.Location).Class;
  // Both colours come from the class, so a district without one sets neither.
  if (district != CardClass::CardClassNil) {
    _dataSubject->Set(ColorDataElement(ColorPalette::GetLegibleColorFromCardClass(district)),
                      "ClassColorA");
    _dataSubject->Set(ColorDataElement(ColorPalette::GetLegibleColorInverseFromCardClass(district)),
                      "ClassColorB");
  }

  const std::vector<RewardEntry>& entries = journey->GetPlayerNode(node.Id).RewardEntries;
  // Joins place and node, as in "0 of 12", so the first tiles of two nodes don't share an id.
  const auto idOf = [&](size_t place) { return fmt::format("{} of {}", place, node.Id); };
  const auto show = [&](RewardWidget& tile, size_t place) {
    // The player may have fewer entries than the node has rewards: with three rewards and two
    // entries, the third tile gets an empty entry instead of a read past the end.
    tile.Initialize(node.Rewards[place], place < entries.size() ? entries[place] : RewardEntry{});
  };
  SpawnEach(_rewardTemplate, _rewardParent, std::views::iota(size_t(0), node.Rewards.size()), idOf,
            show);
}
