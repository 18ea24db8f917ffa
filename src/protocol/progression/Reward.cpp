/*
 * Describes and registers rewards, their entries and claims, and holds the logic on rewards. One
 * table ties reward types to currencies and is read in both directions, by `ToCurrency` and
 * `FromCurrency`. Icons are found through it too, unless a reward brings its own art. `AddUp`
 * works apart from it and merges a list of rewards into sums.
 */
#include "protocol/progression/Reward.h"

#include "engine/reflect/Register.h"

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

namespace {
struct RewardCurrency {
  std::string_view type;
  Currency currency;
};
// Both searches take the first match, so a type or currency should stand here once. A currency
// without a row can't be turned into a reward type.
constexpr RewardCurrency kCurrencies[] = {
    {RewardType::Tavos, Currency::Tavo},         {RewardType::Credits, Currency::Premium},
    {RewardType::CardBytes, Currency::CardByte}, {RewardType::Activation, Currency::Activation},
    {RewardType::Tokens, Currency::Token},       {RewardType::WildBytes, Currency::WildByte},
};
}  // namespace

Currency RewardType::ToCurrency(std::string_view type) {
  // The projection compares just the `type` of a row; a miss ends at the array's end, which
  // mustn't be read.
  const auto* found = std::ranges::find(kCurrencies, type, &RewardCurrency::type);
  return found == std::end(kCurrencies) ? Currency::Unknown : found->currency;
}

std::string RewardType::FromCurrency(Currency currency) {
  for (const auto& each : kCurrencies) {
    if (each.currency == currency) return std::string(each.type);
  }
  return "";
}

std::string Reward::GetIconAssetKey() const {
  if (!Metadata.AssetKeyArt.empty()) return Metadata.AssetKeyArt;
  // Experience has no row in the table, so it needs its own answer before the type is looked up as
  // a currency.
  if (Type == RewardType::Xp) return "RewardXP";
  return IconOf(RewardType::ToCurrency(Type));
}

// Adds up amounts by type, but card bytes by card as well. Card bytes 5 for card 7, credits 10,
// then card bytes 3 for card 9 and 2 for card 7 become 7 for card 7, 3 for card 9 and credits 10.
// A sum keeps the other fields of the first reward that went into it.
std::vector<Reward> AddUp(const std::vector<Reward>& rewards) {
  std::vector<Reward> sums;
  for (const Reward& reward : rewards) {
    const auto same = std::ranges::find_if(sums, [&](const Reward& sum) {
      return sum.Type == reward.Type && (sum.Type != RewardType::CardBytes || sum.Id == reward.Id);
    });
    if (same != sums.end()) {
      same->Amount += reward.Amount;
      continue;
    }
    // Only card bytes of a further card can find their type here, since other types were merged
    // above. `base()` of the reverse iterator points just behind the find, so the new sum joins
    // its kind instead of going to the end.
    const auto last = std::ranges::find(sums.rbegin(), sums.rend(), reward.Type, &Reward::Type);
    sums.insert(last == sums.rend() ? sums.end() : last.base(), reward);
  }
  return sums;
}
