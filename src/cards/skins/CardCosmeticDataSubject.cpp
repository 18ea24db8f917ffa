/*
 * Turns one skin and the player's state of it into tagged data elements for a tile. ParseData
 * keeps the record and, once the cards are loaded, Publish writes the elements; the getters and
 * FilterStage read those back instead of the cached record. The price part stands apart, so that a
 * change in the offers or the balance rewrites it alone through RefreshPrice. A purchase of this
 * skin goes back through ParseData, while news of unseen skins rewrites just "New".
 */
#include "cards/skins/CardCosmeticDataSubject.h"

#include "cards/character/SpineCharacter.h"
#include "core/StringExtensions.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/currency/CurrencyService.h"
#include "data/filters/Filter.h"
#include "data/shop/PurchaseService.h"
#include "data/shop/ShopDatabaseService.h"
#include "engine/device/Format.h"
#include "engine/reflect/Register.h"
#include "ui/binding/LookElements.h"
#include "ui/binding/ValueElements.h"
#include "ui/text/TextAutoStyler.h"

REGISTER_COMPONENT(CardCosmeticDataSubject);

namespace {
// The card's name is cut out of the skin's, so "Ice Fox" on the card "Fox" becomes "Ice", with the
// blank left behind trimmed. A skin named exactly like its card keeps the name, since cutting
// would leave an empty title.
std::string TitleOf(const CardCosmeticDbRecord& skin, const CardDbRecord& card) {
  using namespace String_Extensions;
  return skin.Name == card.name ? skin.Name : Trim(RemoveAll(skin.Name, card.name));
}

StringDataElement PriceText(uint32_t cost, Currency currency) {
  return StringDataElement(TextAutoStyler::FormatCost(cost, currency, "FREE"));
}

StringDataElement DiscountText(const ShopProduct& offer) {
  // An original cost of 0 counts as paid in full, which avoids a division by zero. At 750 of 1000,
  // paid is 0.75 and the text starts with "-25"; at 875 of 1000, the 12.5 becomes 12.
  const float paid = offer.OriginalCost > 0 ? float(offer.Cost) / float(offer.OriginalCost) : 1;
  const float percent = std::nearbyint((1 - paid) * 100);  // halves go to the even number
  return StringDataElement("-" + Format::Number(percent, "N0") + "<size=65%>%</size>");
}
}  // namespace

std::string StillKeyOf(const CardCosmeticDbRecord& skin, const CardDbRecord& card) {
  return skin.AssetName.empty() ? card.GetSpriteAssetPath() : skin.GetSpriteAssetPath();
}

void CardCosmeticDataSubject::Started() {
  Listen(&CardCosmeticDataSubject::OnSkinPurchased);
  Listen(&CardCosmeticDataSubject::OnUnseen);
  Follow<CurrencyService, ShopDatabaseService>(*this, &CardCosmeticDataSubject::RefreshPrice);
}

void CardCosmeticDataSubject::ParseData(const CosmeticPlayerInfo& cosmeticInfo) {
  // Stored first, because Publish reads it when the callback runs. If a second skin comes before
  // the cards are loaded, the later one is published.
  _cachedCosmeticInfo = cosmeticInfo;
  DatabaseSeviceMethods::WhenLoaded(*GetService<CardDatabaseService>(), *this,
                                    [this](CardDatabaseService&) { Publish(); });
}

void CardCosmeticDataSubject::SetEquipped(bool equipped) {
  // Kept as well as published, because Publish writes "Equipped" anew for each skin and prefers
  // this value to the globally equipped one.
  _equipped = equipped;
  Set(BoolDataElement(equipped), "Equipped");
}

void CardCosmeticDataSubject::Publish() {
  const CardCosmeticDbRecord& skin = _cachedCosmeticInfo.Record;
  const CardDbRecord& card = GetService<CardDatabaseService>()->GetRecord(skin.CardId);
  const auto& skins = *GetService<CosmeticDatabaseService>();
  const CosmeticPlayerInfo worn = skins.GetGloballyEquippedCosmeticForCard(card.card_template_id);
  const float scale =
      GetService<CardCharacterSkinRedirector>()->GetScaleFactor(card.canonical_name);

  Set(::CardDataElement({.card_db_record = card, .Cosmetic = skin}));
  Set(IntDataElement(card.card_template_id), "CardID");
  Set(IntDataElement(skin.CosmeticId), "CosmeticID");
  Set(TitleDataElement(TitleOf(skin, card)));
  Set(AssetKeyDataElement(StillKeyOf(skin, card)));
  Set(IntDataElement(skin.Rarity), "Rarity");
  Set(IntDataElement(skin.SetId), "Set");
  Set(BoolDataElement(!_cachedCosmeticInfo.IsUnlocked), "Locked");
  Set(BoolDataElement(_equipped.value_or(worn.Record.CosmeticId == skin.CosmeticId)), "Equipped");
  Set(Vector3DataElement({scale, scale, scale}), "Scale");
  PublishPrice();
  // Has to follow the "CosmeticID" above: OnUnseen looks for that published id, and run earlier it
  // would test the former skin's, or 0.
  OnUnseen({skins.LoadUnseenCosmetics()});
}

void CardCosmeticDataSubject::PublishPrice() {
  const CosmeticPlayerInfo& info = _cachedCosmeticInfo;
  const auto& shop = *GetService<ShopDatabaseService>();
  const int32_t id = info.Record.CosmeticId;
  const bool onSale = std::ranges::count(shop.GetCalculatedIdsFromCardCosmeticShop(), id) > 0;
  // With this, the two show flags are never true together, and both are false for a skin that is
  // unlocked or can't be bought directly. "OnSale" doesn't depend on it and can be true for an
  // unlocked skin.
  const bool canBeBought = info.Record.CanBePurchasedDirectly && !info.IsUnlocked;
  const auto cost = uint32_t(info.PremiumCurrencyCost);

  Set(BoolDataElement(onSale), "OnSale");
  Set(BoolDataElement(canBeBought && !onSale), "ShowPrice");
  Set(BoolDataElement(canBeBought && onSale), "ShowDiscountPrice");
  // What a whole set costs isn't the price of this skin.
  if (const auto offer = shop.FindOffer(id); offer && offer->GetCosmeticId() == id) {
    Set(PriceText(offer->OriginalCost, offer->Currency), "OriginalPrice");
    Set(PriceText(offer->Cost, offer->Currency), "Price");
    Set(DiscountText(*offer), "DiscountPercent");
  } else {
    // A tile that is used again must not keep the discount of the skin before.
    for (const char* tag : {"OriginalPrice", "DiscountPercent"}) {
      if (Get<StringDataElement>(tag)) Set(StringDataElement(""), tag);
    }
    Set(PriceText(cost, Currency::Premium), "Price");
  }
  Set(BoolDataElement(GetService<PurchaseService>()->CanAffordPurchase(Currency::Premium, cost)),
      "CanAfford");
}

void CardCosmeticDataSubject::OnSkinPurchased(const CosmeticPurchased& event) {
  // The event's record replaces the cached one whole, so the lock, the equipped state and the
  // price flags are all worked out again.
  if (event.Cosmetic.Record.CosmeticId == CosmeticID()) ParseData(event.Cosmetic);
}

void CardCosmeticDataSubject::OnUnseen(const UnseenCosmeticsUpdated& event) {
  Set(BoolDataElement(std::ranges::count(event.UnseenCosmetics, CosmeticID()) > 0), "New");
}

void CardCosmeticDataSubject::RefreshPrice() {
  // The services can report a change before a skin was given, when there is no id to look up.
  if (_cachedCosmeticInfo.Record.CosmeticId > 0) PublishPrice();
}

int32_t CardCosmeticDataSubject::CardID() const {
  const auto id = Get<IntDataElement>("CardID");
  return id ? id->Value() : 0;
}
int32_t CardCosmeticDataSubject::CosmeticID() const {
  const auto id = Get<IntDataElement>("CosmeticID");
  return id ? id->Value() : 0;
}
int32_t CardCosmeticDataSubject::Rarity() const {
  return Need<IntDataElement>("Rarity").Value();
}
int32_t CardCosmeticDataSubject::SetID() const {
  return Need<IntDataElement>("Set").Value();
}
std::string CardCosmeticDataSubject::Name() const {
  return Need<TitleDataElement>().Title();
}
bool CardCosmeticDataSubject::Equipped() const {
  return Need<BoolDataElement>("Equipped").Value();
}

// Works on the published elements, so filtering by rarity, set or equipped state needs a Publish
// before it: those getters fail without one.
FilterValue CardCosmeticDataSubject::FilterStage(FilterType stageType) const {
  const auto& cards = *GetService<CardDatabaseService>();
  switch (stageType) {
    case FilterType::Class:
      return cards.GetRecord(CardID()).card_class;
    case FilterType::Rarity:
      return Rarity();
    case FilterType::CardOwnership:
      return cards.IsCardPurchased(uint32_t(CardID()));
    case FilterType::Set:
      // Ids of 0 and below are folded into the one value -1.
      return SetID() > 0 ? SetID() : -1;
    case FilterType::CosmeticEquipped:
      return Equipped();
    default:
      return {};
  }
}
