#pragma once

#include <functional>
#include <optional>
#include <set>
#include <span>

#include "data/DatabaseService.h"
#include "net/Ask.h"
#include "protocol/collection/CosmeticCommands.h"

/// A skin has become the player's.
struct CosmeticPurchased {
  CosmeticPlayerInfo Cosmetic;
};

/// The skins that the player hasn't looked at have changed.
struct UnseenCosmeticsUpdated {
  std::vector<int32_t> UnseenCosmetics;
};

/// The skins of all cards: which of them the player owns, how far the others are, what each card
/// wears. Through it the player buys skins and puts them on.
class CosmeticDatabaseService : public DatabaseService {
 public:
  // The pictures on which a skin's pieces lie, by its rarity.
  static constexpr std::string_view StyleByteBaseCommon = "StyleBytes/BaseCommon";
  static constexpr std::string_view StyleByteBaseUncommon = "StyleBytes/BaseUncommon";
  static constexpr std::string_view StyleByteBaseRare = "StyleBytes/BaseRare";
  static constexpr std::string_view StyleByteBaseLegendary = "StyleBytes/BaseLegendary";
  static std::string_view GetStyleByteBase(int32_t rarityId);
  /// The place of a rarity among all.
  static int RarityToSortValue(int32_t rarityId);

  void Initialize() override;
  std::vector<AnyCommand> GetStartupCommands() override;
  bool IsLoaded() const override { return _cosmetics.has_value(); }
  void Unload() override;

  /// On the production server nobody sees inactive skins.
  bool IncludeInactive() const;
  void SetIncludeInactive(bool include) { _includeInactive = include; }

  /// Empty until the server has sent them.
  const CardCosmeticDatabase& Cosmetics() const;
  std::vector<CosmeticPlayerInfo> GetCosmeticsForCard(int32_t cardId) const;
  std::vector<CosmeticPlayerInfo> GetAllCosmetics() const { return Cosmetics().GetAllCosmetics(); }
  std::vector<CosmeticPlayerInfo> GetSetCosmetics(int32_t setId) const;
  /// The default record when there is none.
  CosmeticPlayerInfo GetCosmeticById(int32_t cosmeticId) const;
  /// How much the player has of these skins or, without ids, of all: it grows whenever he gets any.
  int64_t CountPieces(std::span<const int32_t> ids = {}) const;
  /// The golden skin of a friend, which comes with one of its levels. The default record when there
  /// is none.
  CosmeticPlayerInfo GetGoldenSkin(int32_t cardId) const;
  bool HasCosmeticWithId(int32_t cosmeticId) const { return Find(cosmeticId) != nullptr; }
  std::vector<int32_t> FilterToKnownCardCosmeticIds(std::span<const int32_t> ids) const;
  const std::vector<int32_t>& GetAllGlobalCosmetics() const {
    return Cosmetics().GlobalCardCosmetics;
  }
  /// What the card wears where no deck says otherwise: maybe its default look, with id 0.
  CosmeticPlayerInfo GetGloballyEquippedCosmeticForCard(int32_t cardId) const;

  /// The card wears it at once, until the server refuses.
  Asked<EquipGlobalCosmeticResponse> EquipGlobalCosmetic(int32_t cardId, int32_t cosmeticId);
  /// They came with the answer to a purchase.
  void Receive(std::span<const CosmeticPlayerInfo> skins);
  /// The server has given it to the player, and will send the skins anew only later.
  void Own(int32_t cosmeticId);
  /// Then comes `CosmeticPurchased`, or `failureCallback` is called. A second tap does nothing
  /// until then.
  Asked<PurchaseCosmeticResponse> PurchaseCosmetic(int32_t cosmeticId,
                                                   std::function<void()> failureCallback);

  // Skins that the player hasn't looked at yet; kept on this device.
  std::vector<int32_t> LoadUnseenCosmetics() const;
  /// The player was given these: they are unseen.
  void AddNewCosmetics(const std::vector<int32_t>& cosmeticIds);
  void DismissUnseenCosmetics(const std::vector<int32_t>& cosmeticIds);

 private:
  void OnCosmetics(const GetAllCardCosmeticsResponse& response);
  void OnEquipped(const EquipGlobalCosmeticResponse& response);
  void OnPurchased(int32_t cosmeticId);
  /// What the player has got since, however it came to him, is new to him.
  void Update(const CardCosmeticDatabase& now);
  /// Gives those that this device knew of before. They are kept on it, for a game that ends between
  /// a payment and its answer. At the player's first start here, nothing is new.
  std::set<int32_t> RememberOwned(const CardCosmeticDatabase& now) const;
  const CosmeticPlayerInfo* Find(int32_t cosmeticId) const;
  void ShowWishes() override;
  void PutOn(int32_t cardId, int32_t cosmeticId);

  std::optional<CardCosmeticDatabase> _cosmetics;
  std::vector<int32_t> _toldWorn;  // by the server; without the player's wishes
  bool _includeInactive = false;
};
