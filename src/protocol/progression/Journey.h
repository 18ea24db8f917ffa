#pragma once

#include <optional>
#include <string>
#include <vector>

#include "protocol/Command.h"
#include "protocol/collection/CardKinds.h"
#include "protocol/progression/Reward.h"

/// A part of the journey's map: one for each class, the headquarters, and one for events.
struct JourneyDistrict {
  int32_t Id = 0;  ///< 0: none
  CardClass Class = CardClassNil;
  std::string BackgroundAssetKey;
};

/// A place in a district.
struct JourneyLocation {
  int32_t Id = 0;  ///< 0: none
  int32_t DistrictId = 0;
  int32_t Order = 0;
  std::string Name;
  std::string BackgroundAssetKey;
  std::string ResearchRoadBackgroundAssetKey;  ///< where the account's road passes it
};

/// How a challenge presents itself.
struct JourneyNodeData {
  std::string CharacterAssetKey;   ///< who sets it; empty: nobody
  std::string BackgroundAssetKey;  ///< empty: its location's
  std::string Title;
  std::string Description;
  std::string Hint;
  std::string Type;
};

/// A challenge at a place: a match, a cutscene, or both.
struct JourneyNode {
  int32_t Id = 0;  ///< 0: none
  int32_t Location = 0;
  int32_t Order = 0;
  int32_t ScenarioId = 0;
  JourneyNodeData Data;
  uint32_t CutsceneId = 0;
  std::vector<Reward> Rewards;

  bool HasCutscene() const { return CutsceneId != 0; }
  bool HasScenario() const { return ScenarioId > 0; }
};

/// How far the player has got with a challenge. There is one for each that is open to him.
struct PlayerJourneyNode {
  int32_t Id = 0;
  bool Complete = false;
  std::vector<RewardEntry> RewardEntries;  ///< in the order of the node's rewards
};

struct GetJourneyDataRequest : ICommand {};
/// What isn't there hasn't changed.
struct GetJourneyDataResponse : IImmediateCommand {
  std::optional<std::vector<JourneyDistrict>> Districts;
  std::optional<std::vector<JourneyLocation>> Locations;
  std::optional<std::vector<JourneyNode>> Nodes;
  std::optional<std::vector<PlayerJourneyNode>> PlayerNodes;
};

/// A challenge without a match was completed.
struct RecordNodeCompletedRequest : ICommand {
  uint32_t NodeId = 0;
};
struct RecordNodeCompletedResponse : IImmediateCommand {};
