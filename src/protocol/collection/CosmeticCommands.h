#pragma once

#include <optional>
#include <string>
#include <vector>

#include "protocol/Command.h"
#include "protocol/collection/CardCosmeticDatabase.h"

// What client and server say about skins.

struct GetAllCardCosmeticsRequest : ICommand {
  bool IncludeInactive = false;
};
struct GetAllCardCosmeticsResponse : IImmediateCommand {
  std::optional<CardCosmeticDatabase> Cosmetics;
};

/// The card wears it wherever no deck says otherwise. 0: its default look.
struct EquipGlobalCosmeticRequest : ICommand {
  int32_t CardId = 0;
  int32_t CosmeticId = 0;
};
struct EquipGlobalCosmeticResponse : IImmediateCommand {
  std::string Error;
  std::vector<int32_t> EquippedCosmetics;  ///< of all cards
};

struct PurchaseCosmeticRequest : ICommand {
  int32_t CosmeticId = 0;
};
struct PurchaseCosmeticResponse : IImmediateCommand {
  int32_t CosmeticId = 0;
  bool Success = false;
};
