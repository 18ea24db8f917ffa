#pragma once

#include <cstdint>
#include <string>
#include <vector>

struct RewardData {
  /// Of a card: its id first. Of a skin: those from which one is drawn.
  std::vector<int32_t> Ids;
  int32_t FlavorTexts = 0;
  int32_t CardLevelShader = 0;
};

/// How a reward is shown.
struct RewardMetadata {
  std::string Description;
  std::string SubDescription;
  std::string AssetKeyArt;
  std::string AlternativeText;
  bool IsGrandPrize = false;
};

/// Something that the player can be given, or was.
struct Reward {
  uint32_t Id = 0;   ///< 0: none
  std::string Type;  ///< "Card", "Tavos", "Bytes"...
  int32_t Amount = 0;
  RewardData Data;
  RewardMetadata Metadata;
};

/// A reward that waits for the player to claim it.
struct RewardEntry {
  uint32_t Id = 0;
  uint32_t RewardId = 0;
  bool Claimed = false;

  bool Granted() const { return Id != 0 && RewardId != 0; }
};

/// What came of a claim.
struct RewardClaim {
  uint32_t RewardEntryId = 0;
  ::Reward Reward;        ///< as it was offered
  ::Reward RewardResult;  ///< as it was granted
  int32_t ItemId = 0;     ///< the skin that was drawn
};
