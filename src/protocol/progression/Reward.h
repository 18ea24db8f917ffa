#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "protocol/shop/Currency.h"

/// The kinds of rewards. The server may bring others: the client shows what it can of them.
namespace RewardType {
// Currencies.
constexpr std::string_view Credits = "Credits";
constexpr std::string_view Tavos = "Tavos";
constexpr std::string_view CardBytes = "Bytes";  ///< of one card
constexpr std::string_view Activation = "Activation";
constexpr std::string_view Tokens = "Tokens";
constexpr std::string_view WildBytes = "WildBytes";

constexpr std::string_view Xp = "XP";  ///< research points
constexpr std::string_view Card = "Card";
constexpr std::string_view CardCosmetic = "CardCosmetic";
constexpr std::string_view Emote = "Emote";
constexpr std::string_view ProfileTheme = "ProfileTheme";
constexpr std::string_view Title = "Title";

// What a card's or a pro's next level brings.
constexpr std::string_view CardLevelProfileTheme = "CardLevelProfileTheme";
constexpr std::string_view CardLevelShader = "CardLevelShader";
constexpr std::string_view CardLevelMissions = "CardLevelMissions";
constexpr std::string_view CardLevelFlavorText = "CardLevelFlavorText";
constexpr std::string_view CardLevelTapEmote = "CardLevelTapEmote";
constexpr std::string_view CardLevelCardCosmetic = "CardLevelCardCosmetic";
constexpr std::string_view ProLevelFlavorText = "ProLevelFlavorText";
constexpr std::string_view ProLevelTapEmote = "ProLevelTapEmote";

constexpr std::string_view Unknown = "Unknown";

/// `Unknown` for rewards that aren't a currency.
Currency ToCurrency(std::string_view type);
/// Empty for `Unknown`.
std::string FromCurrency(Currency currency);
}  // namespace RewardType

// Rewards that are shown as such but aren't in the server's list.
constexpr uint32_t StaticRewardIdCentralCircuit = 2147483646;
constexpr uint32_t StaticRewardEntryIdCentralCircuit = 2147483646;
constexpr uint32_t StaticRewardEntryIdDailyDrip = 2147483645;

struct RewardData {
  /// For a card: its id first. For a skin: those from which one is drawn.
  std::vector<int32_t> Ids;
  int32_t FlavorTexts = 0;
  int32_t CardLevelShader = 0;

  /// 0: there is none.
  int32_t FirstId() const { return Ids.empty() ? 0 : Ids.front(); }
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

  bool IsValid() const { return Id != 0; }
  bool IsSkin() const {
    return Type == RewardType::CardCosmetic || Type == RewardType::CardLevelCardCosmetic;
  }
  /// Its own picture, else that of its kind; empty when it has neither.
  std::string GetIconAssetKey() const;
};

/// What a machine in the Byte Zone gives, added up: one reward for each type, and for bytes one for
/// each card, with its id. Types are in the order in which they first come.
std::vector<Reward> AddUp(const std::vector<Reward>& rewards);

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

/// What a claim is about; the server sends it back with the answer.
struct ClaimInfo {
  uint32_t CardId = 0;          ///< which card gets the bytes
  uint32_t ProfessionalId = 0;  ///< of a pro's level: whose
  uint32_t Level = 0;           ///< ... and which
};

/// A reward with its place in the player's list.
struct ClientReward {
  ::Reward Reward;
  RewardEntry Entry;
};

/// Something other than a claim has brought the player these; the reward service shows them.
struct RewardsGranted {
  std::vector<RewardClaim> RewardClaims;
};
