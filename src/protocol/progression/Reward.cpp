#include "protocol/progression/Reward.h"

#include "data/currency/CurrencyService.h"
#include "engine/reflect/Register.h"
#include "progression/rewards/RewardService.h"

BOOST_DESCRIBE_STRUCT(RewardData, (), (Ids, FlavorTexts, CardLevelShader))
BOOST_DESCRIBE_STRUCT(RewardMetadata, (),
                      (Description, SubDescription, AssetKeyArt, AlternativeText, IsGrandPrize))
BOOST_DESCRIBE_STRUCT(Reward, (), (Id, Type, Amount, Data, Metadata))
BOOST_DESCRIBE_STRUCT(RewardEntry, (), (Id, RewardId, Claimed))
BOOST_DESCRIBE_STRUCT(RewardClaim, (), (RewardEntryId, Reward, RewardResult, ItemId))
REGISTER_RECORD(RewardData);
REGISTER_RECORD(RewardMetadata);
REGISTER_RECORD(Reward);
REGISTER_RECORD(RewardEntry);
REGISTER_RECORD(RewardClaim);
BOOST_DESCRIBE_STRUCT(ClaimInfo, (), (CardId, ProfessionalId, Level))
BOOST_DESCRIBE_STRUCT(ClientReward, (), (Reward, Entry))
REGISTER_RECORD(ClaimInfo);
REGISTER_RECORD(ClientReward);

std::string Reward::GetIconAssetKey() const {
  if (!Metadata.AssetKeyArt.empty()) return Metadata.AssetKeyArt;
  if (Type == RewardType::Xp) return "RewardXP";
  return CurrencyService::GetIconFromCurrency(RewardService::RewardTypeToCurrency(Type));
}
