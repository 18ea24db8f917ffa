#pragma once

#include <stdexcept>

#include "protocol/board/CardData.h"
#include "protocol/shop/Currency.h"
#include "protocol/shop/PurchaseParams.h"
#include "ui/binding/CardElements.h"
#include "ui/binding/DataSubject.h"

class CardMatchController;
class CardPackView;
class FilterValue;
enum class FilterType : int32_t;
struct CardPurchasedError;
struct MissionsReceived;

/// What a match puts beside the subject of a card.
class IMatchCard {
 public:
  virtual ~IMatchCard() = default;
  virtual CardMatchController& Controller() = 0;
  virtual void SetMatchStateValues(const CardData& data) = 0;
};

/// The data of one card view, wherever it is shown: `ParseCardData` publishes all of it. Outside
/// matches the view then follows what the player has of the card.
///
/// Getters that need the card fail before there is one; `CardTemplateId` and `GetHealth` are 0.
class CardDataSubject : public DataSubject {
 public:
  void Created() override;

  void ParseCardData(const CardData& data);
  /// Null when the card isn't in a match.
  CardMatchController* MatchController() const;

  /// Null before there is a card.
  std::shared_ptr<::CardDataElement> CardDataElement() const { return Get<::CardDataElement>(); }
  int32_t CardTemplateId() const;
  /// Of this one in the match.
  int32_t GetCardId() const;
  const CardDbRecord& GetCardDbRecord() const;
  /// The internal one.
  const std::string& GetCardName() const { return GetCardDbRecord().canonical_name; }
  CardType GetCardType() const { return GetCardDbRecord().card_type; }
  PlayerId GetOwner() const;
  void SetOwner(PlayerId newOwner);
  CardSlotData GetCardSlotData() const;
  CardLocationType GetCardSlotLocationType() const { return GetCardSlotData().location_type; }
  void SetCardSlotData(const CardSlotData& cardSlotData);
  int32_t GetHealth() const;
  void SetHealth(int32_t health);
  /// It had more health, and has one left.
  bool IsWounded() const;
  int32_t GetCoinCost() const;
  /// The number changes at once, its text a little later.
  void AnimateReduceCost(int32_t coinCost);

  PurchaseState SetPurchasedState(const CardDbRecord& record, int32_t originalPrice,
                                  int32_t discountPrice, Currency currency, bool purchasable);
  void UpdatePurchasedState(PurchaseState state);
  void SetActivationState(bool activated);
  void SetTimeRemainingState(int32_t timeRemainingSeconds);
  void ClearDescription();
  /// `globalDefault`: the card wears it wherever no deck says otherwise.
  void SetCosmeticId(int32_t cosmeticId, bool globalDefault);
  bool globalSkinEquipped = false;

  /// For the view that owns the subject: where that shows the research pack of this card.
  Ref<CardPackView> cardPackView;

  /// The collection is found through the subject itself.
  virtual FilterValue FilterStage(FilterType stageType) const;

 protected:
  template <class T>
  const T& Need(std::string_view tag = {}) const {
    const std::shared_ptr<T> element = Get<T>(tag);
    if (!element) throw std::logic_error("there is no card in this view yet");
    return *element;
  }

 private:
  /// What the player has of the card, as the services have it now.
  void ShowProgress();
  void OnPurchaseError(const CardPurchasedError& event);
  void OnMissions(const MissionsReceived& event);
  Task ReduceCost(int32_t coinCost);

  /// Off for a card that shows a moment, not the player's own.
  bool respondToServerUpdates = true;

  BOOST_DESCRIBE_CLASS(CardDataSubject, (DataSubject), (), (), (respondToServerUpdates))
};
