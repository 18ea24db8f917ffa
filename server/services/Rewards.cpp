/*
 * Finds reward entries by id in the player's stored JSON and gives what they promise. A claim
 * searches the answers in kWithEntries, marks the entry there as claimed, reads the reward that it
 * names and hands it to Give. GiveUnclaimed takes the same path for other services, then sends the
 * balances that have changed.
 */
#include "server/Rewards.h"

#include <boost/json/serialize.hpp>
#include <boost/json/value.hpp>

#include "engine/reflect/EnumName.h"
#include "protocol/progression/RewardCommands.h"
#include "protocol/shop/Balances.h"
#include "server/Service.h"

namespace json = boost::json;

namespace server {
namespace {
/// Entries that the player may claim stand in what belongs to them: challenges, pros, tournaments.
constexpr const char* kWithEntries[] = {"GetJourneyDataResponse", "GetProfessionalDatabaseResponse",
                                        "DailyChallengesDetailsRes",
                                        "GetActivePvpChallengesResponse"};

/// The first object below that has this id and such a member, or null.
json::object* Find(json::value& in, uint32_t id, const char* member) {
  // Goes depth first: an object is tested itself before its members are searched. The member tells
  // records with equal ids apart, "RewardId" for an entry and "Metadata" for a reward.
  if (json::array* list = in.if_array()) {
    for (json::value& each : *list) {
      if (json::object* found = Find(each, id, member)) return found;
    }
  } else if (json::object* object = in.if_object()) {
    const json::value* own = object->if_contains("Id");
    if (own && own->is_number() && own->to_number<int64_t>() == id && object->contains(member)) {
      return object;
    }
    for (auto& each : *object) {
      if (json::object* found = Find(each.value(), id, member)) return found;
    }
  }
  return nullptr;
}

RewardEntry EntryOf(const json::object& found) {
  return {.Id = found.at("Id").to_number<uint32_t>(),
          .RewardId = found.at("RewardId").to_number<uint32_t>(),
          .Claimed = found.at("Claimed").as_bool()};
}

GetRewardEntryResponse GetEntry(Player& player, const GetRewardEntryRequest& request) {
  for (const char* answer : kWithEntries) {
    const json::value* known = player.Find(answer);
    // Find needs a value that it may hand out for changes, and the stored one is const. An answer
    // that isn't there becomes a JSON null, in which nothing is found.
    json::value copy = known ? *known : json::value();
    if (const json::object* found = Find(copy, request.RewardEntryId, "RewardId")) {
      return {.RewardEntry = EntryOf(*found)};
    }
  }
  return {};
}

/// Once: nothing comes of an entry that isn't his, or was claimed.
void Claim(Player& player, uint32_t entryId, const ClaimInfo& info,
           std::vector<RewardClaim>& claims) {
  for (const char* answer : kWithEntries) {
    const json::value* known = player.Find(answer);
    json::value copy = known ? *known : json::value();
    json::object* found = Find(copy, entryId, "RewardId");
    if (!found) continue;
    const RewardEntry entry = EntryOf(*found);
    // The search ends at the first entry with this id, even if it can't be claimed.
    if (entry.Claimed || !entry.Granted()) return;
    (*found)["Claimed"] = true;
    json::value rewards = *player.Find("GetRewardsResponse");
    const json::object* reward = Find(rewards, entry.RewardId, "Metadata");
    // Those of pros' levels stand with them.
    if (!reward) reward = Find(copy, entry.RewardId, "Metadata");
    // Nothing has been stored yet, so an entry whose reward is unknown stays unclaimed.
    if (!reward) return;
    Reward offered;
    FromJson(json::serialize(*reward), offered);
    // Stored before Give, which may change the player's data: this copy is older and would
    // overwrite such changes. The mark also stands before anything is given.
    player.Set(answer, copy);
    claims.push_back(Give(player, offered, info));
    claims.back().RewardEntryId = entryId;
    return;
  }
}

/// Gives what waits in the player's own entries, once.
ClaimRewardsResponse ClaimRewards(Player& player, const ClaimRewardsRequest& request) {
  ClaimRewardsResponse response{.ClaimInfos = request.ClaimInfos};
  for (size_t i = 0; i < request.RewardEntries.size(); ++i) {
    // Infos belong to entries by position; an entry beyond their end gets an empty one.
    Claim(player, request.RewardEntries[i].Id,
          i < request.ClaimInfos.size() ? request.ClaimInfos[i] : ClaimInfo(),
          response.RewardClaims);
  }
  // Entries that fail beside others that succeed are passed over without an error.
  if (response.RewardClaims.empty()) response.Error = "There is nothing to claim.";
  return response;
}

const Service rewards{GetEntry, ClaimRewards};
}  // namespace

void GiveUnclaimed(Player& player, std::vector<RewardEntry> entries) {
  SendBalances(player, ClaimRewards(player, {.RewardEntries = std::move(entries)}).RewardClaims);
}

void SendBalances(Player& player, const std::vector<RewardClaim>& claims) {
  for (const RewardClaim& claim : claims) {
    const Currency currency = RewardType::ToCurrency(claim.RewardResult.Type);
    // Rewards that aren't a currency with a balance, such as cards, send nothing.
    if (HasBalance(currency)) player.Send(player.Get<PlayerBalanceResponse>(EnumName(currency)));
  }
}

}  // namespace server
