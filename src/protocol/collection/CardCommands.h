#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/device/DateTime.h"
#include "protocol/Command.h"
#include "protocol/CommandConverter.h"
#include "protocol/collection/CardDbRecord.h"
#include "protocol/collection/CardLevelData.h"
#include "protocol/collection/PlayerCardData.h"
#include "protocol/progression/MilestoneQuotas.h"

// What client and server say about cards. The keys of maps are card ids.

/// Abilities that players know under one name.
struct CardKeywordFilter {
  std::string Name;
  std::vector<CardAbilities> Keywords;
};
struct CardTriggerFilter {
  std::string Name;
  std::vector<AbilityTrigger> Triggers;
};

/// The catalogue, and what the player has of it.
struct GetClientCardsRequest : ICommand {
  bool IncludeInactiveCards = false;
  bool IncludeNonDiscoveredCards = false;
};
struct GetClientCardsResponse : IImmediateCommand {
  std::optional<std::vector<CardDbRecord>> Cards;
  std::vector<CardLevelData> CardLevels;
  std::map<CardClass, uint32_t> CardClassLevels;
  std::map<uint32_t, PlayerCardData> PlayerCards;
  std::map<uint32_t, MilestoneQuotas> Quotas;
  std::vector<CardKeywordFilter> Keywords;
  std::vector<CardTriggerFilter> Triggers;
  std::string Error;
};

/// Since when the player has had them.
struct PlayerCardListRequest : ICommand {};
struct PlayerCardListResponse : IImmediateCommand {
  std::vector<uint32_t> Discovered;
  std::vector<uint32_t> Purchased;
  std::map<uint32_t, DateTime> PurchasedDateTimes;
};

struct ActivateCardRequest : ICommand {
  uint32_t CardTemplateId = 0;
  std::string CurrencyType;  ///< of a `Currency` value
};
struct ActivateCardResponse : IImmediateCommand {
  ::PlayerCardData PlayerCardData;  ///< as it is now
  std::string Error;
};

struct IncrementCardLevelRequest : ICommand {
  uint32_t CardTemplateId = 0;
};
struct IncrementCardLevelResponse : IImmediateCommand {
  OperationResult Result;
  ::PlayerCardData PlayerCardData;  ///< as it is now
  std::vector<RewardClaim> RewardClaims;
};

/// The client never asks for it, and nobody listens.
struct IncrementCardLevelWithCreditsResponse : IImmediateCommand {
  OperationResult Result;
};
