/*
 * Sells skins: a base screen draws an offer and takes the tap on buy, while two subclasses supply
 * the current form of the offer and the way to buy it. Each drawing first asks the subclass for
 * the latest offer, and closes the screen when there is none. Buying checks the balance and then
 * runs the subclass's purchase. Its reply is handled twice: once for the screen, which closes, and
 * once on a database service, which leads on to the celebration or the opening of the pack.
 */
#include "shop/skins/CosmeticOfferPayloads.h"

#include <set>

#include "cards/skins/SkinScreens.h"
#include "core/ListenToAny.h"
#include "core/ShowPopup.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
#include "core/audio/AudioManagerService.h"
#include "core/scenes/ScreenManager.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/currency/CurrencyService.h"
#include "data/rewards/Celebrate.h"
#include "data/shop/PurchaseService.h"
#include "data/shop/ShopDatabaseService.h"
#include "engine/Log.h"
#include "engine/device/Format.h"
#include "engine/device/Texts.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "shop/currency/Prices.h"
#include "shop/currency/SingleCurrencyCounters.h"
#include "shop/skins/CosmeticPackOpeningScreen.h"
#include "shop/skins/CosmeticShopItemView.h"
#include "shop/skins/OfferColors.h"
#include "ui/screens/OverlayScreen.h"
#include "ui/text/TextAutoStyler.h"
#include "ui/widgets/BusyGroup.h"

REGISTER_COMPONENT(CosmeticOfferPayload);
REGISTER_COMPONENT(CosmeticPackPayload);
REGISTER_COMPONENT(TapToBuyCosmeticPayload);

namespace {
// These stand in when an offer's colour text can't be parsed: white for the main elements, black
// for the highlights.
constexpr Color kPlainMain{1, 1, 1, 1};
constexpr Color kPlainHighlight{0, 0, 0, 1};

// The ids as they are at the time of the call. Purchase keeps them so that PullsSince can tell
// later what has been added.
std::set<int32_t> OwnedSkins(const CosmeticDatabaseService& skins) {
  std::set<int32_t> ids;
  for (const auto& skin : skins.Cosmetics().GetOwnedCosmetics()) ids.insert(skin.Record.CosmeticId);
  return ids;
}

/// What was in a pack, where the answer got lost or doesn't say.
std::vector<ShopPurchaseResultCardCosmetics> PullsSince(const CosmeticDatabaseService& skins,
                                                        const std::set<int32_t>& ownedBefore) {
  // The difference between the skins owned now and those owned before: with {3, 5} before and {3,
  // 5, 9} now, the only pull is 9. A double leaves no trace here, and no credits are filled in for
  // one.
  std::vector<ShopPurchaseResultCardCosmetics> pulls;
  for (const auto& skin : skins.Cosmetics().GetOwnedCosmetics()) {
    if (!ownedBefore.contains(skin.Record.CosmeticId)) pulls.push_back({.Cosmetic = skin});
  }
  return pulls;
}

/// Opens a pack when the answer doesn't say what was inside: the player's wardrobe does.
void OpenByWardrobe(ShopDatabaseService& shop, const std::string& pack,
                    const std::set<int32_t>& ownedBefore) {
  auto* skins = shop.GetService<CosmeticDatabaseService>();
  // The comparison waits for the reply to this request. The handler runs after this function has
  // returned, so it holds copies of the pack's name and the ids, but a pointer to the shop, as a
  // plain [=] would copy the service itself.
  Ask<GetAllCardCosmeticsResponse>(shop, skins->GetStartupCommands().front())
      .Then(shop, [=, shop = &shop](const auto&) {
        const auto pulls = PullsSince(*skins, ownedBefore);
        if (!pulls.empty()) return CosmeticPackOpeningScreen::Show(*shop, pulls);
        // Reached when the wardrobe has gained nothing, for example when the pack held only
        // doubles.
        ShowFailure(*shop, pack, "Nothing this time.", "OK");
      });
}
}  // namespace

void CelebrateSkin(const Component& context, std::shared_ptr<const CardCosmeticProduct> offer) {
  const auto* skins = context.GetService<CosmeticDatabaseService>();
  Celebrate(*skins, [skins, offer = std::move(offer)] {
    // Looked up when the celebration starts and not when it is queued, so the inspector gets the
    // skin as it is by then. The captured pointer keeps the offer alive until that time.
    const CosmeticPlayerInfo skin = skins->GetCosmeticById(offer->GetCosmeticId().value_or(0));
    skins->GetService<ScreenManager>()->Get<ISkinInspector>([=](ISkinInspector& inspector) {
      inspector.Initialize(skin, offer, false, true, false);
      inspector.StartUnlockAnimation();
    });
  });
}

void CosmeticOfferPayload::Enabled() {
  // A new balance touches only the price. Changes in the shop or the skins can alter or end the
  // offer itself, so they redraw everything.
  ListenToAny<PlayerBalanceUpdated>(*this, &CosmeticOfferPayload::ShowPrice);
  Follow<ShopDatabaseService, CosmeticDatabaseService>(*this, &CosmeticOfferPayload::ShowOffer);
}

void CosmeticOfferPayload::Open(Offer offer) {
  // Stored before the object is activated, so that a drawing set off by Enabled already finds the
  // offer.
  _shopProduct = std::move(offer);
  // A second tap may have asked for it again.
  if (!GetObject().IsActive()) {
    GetObject().SetActive(true);
    _screen->Open();
  }
  ShowOffer();
}

void CosmeticOfferPayload::ShowOffer() {
  // The screen can be enabled before it has been given an offer, and Latest reads the stored one.
  if (!_shopProduct) return;
  Offer latest = Latest();
  // The stored offer is left as it was, so the members that read it still find one while the
  // screen waits to have opened and then closes.
  if (!latest) return _screen->OnceOpen([this] { Finish(); });
  _shopProduct = std::move(latest);
  _topBanner->UpdateUI(_shopProduct);
  const DisplayData& display = _shopProduct->DisplayData;
  _titleText->SetText(display.Name);
  const Color main = OfferColors::Parse(display.MainColorHex).value_or(kPlainMain);
  for (const Ref<Graphic>& element : _mainColorElements) element->SetColor(main);
  const Color highlight = OfferColors::Parse(display.HighlightColorHex).value_or(kPlainHighlight);
  for (const Ref<Graphic>& element : _highlightColorElements) element->SetColor(highlight);
  ShowBannerArt();
  ShowRarities();
  ShowPrice();
  // Has to come after ShowBannerArt: for a skin without a description, the pack screen puts the
  // wearer's picture into the same banner image.
  Describe();
}

void CosmeticOfferPayload::ShowBannerArt() {
  if (!_bannerImg) return;
  const std::string& name = _shopProduct->DisplayData.AssetKey;
  AssetLoaderExtensionMethods::ShowWhenLoaded(
      *_bannerImg, name.empty() ? "" : AssetLoaderExtensionMethods::GetShopProductAssetKey(name));
}

void CosmeticOfferPayload::ShowPrice() {
  // The balance can change before there is an offer, hence the check.
  if (_shopProduct) _textBuy->SetCost(_shopProduct->Cost, _shopProduct->Currency);
}

void CosmeticOfferPayload::ShowRarities() {
  const CardCosmeticDatabase& cosmetics = GetService<CosmeticDatabaseService>()->Cosmetics();
  // The index is the rarity itself, and the three lists run in parallel: the roots and names need
  // at least as many entries as the texts. A rarity that the offer doesn't contain has its root
  // hidden.
  for (size_t rarity = 0; rarity < _rarityTexts.size(); ++rarity) {
    const int count = CountOf(int(rarity));
    _rarityCounterRoots[rarity]->SetActive(count > 0);
    _rarityNames[rarity]->SetText(cosmetics.GetRarityName(int32_t(rarity)));
    _rarityTexts[rarity]->SetText("x" + Format::Number(count, "N0"));
  }
}

// A single skin counts as 1 for its own rarity and 0 for the others. For a pack the draws of that
// rarity are added up: draws of 3 and 1 at rarity 1, and 2 at rarity 2, give 4 for rarity 1. Any
// other product gives 0.
int CosmeticOfferPayload::CountOf(int rarity) const {
  if (_shopProduct->ProductType == ShopProductType::CardCosmeticSkin) {
    const int32_t id = _shopProduct->GetCosmeticId().value_or(0);
    return GetService<CosmeticDatabaseService>()->GetCosmeticById(id).Record.Rarity == rarity;
  }
  const auto* pack = dynamic_cast<const CardCosmeticPack*>(_shopProduct.get());
  if (!pack || pack->ProductType != ShopProductType::CardCosmeticPack) return 0;
  int count = 0;
  for (const CardCosmeticPackDraw& draw : pack->PackDraws) {
    if (draw.Rarity == rarity) count += draw.Count;
  }
  return count;
}

void CosmeticOfferPayload::OnClickBuy() {
  // A tap while the screen is closing must not start another purchase.
  if (_screen->IsClosing()) return;
  GetService<AudioManagerService>()->PlaySfxUI("Shop/Purchase Cosmetic Pack");
  auto* purchases = GetService<PurchaseService>();
  if (purchases->CanAffordPurchase(_shopProduct->Currency, _shopProduct->Cost)) return Purchase();
  purchases->ShowDefaultNotEnoughPopUp(_shopProduct->Currency, int32_t(_shopProduct->Cost));
}

void CosmeticOfferPayload::Finish() {
  _screen->Close([this] { GetObject().Destroy(); });
}

void CosmeticOfferPayload::OnClickClose() {
  // A player who left now would never see what he has bought.
  if (!_buttons->IsBusy()) Finish();
}

void CosmeticPackPayload::Initialize(Offer dataIn) {
  // An id of 0 marks an empty record, and the screen then stays unopened. The pointer itself must
  // not be null, as it is read right here.
  if (dataIn->Id == 0) return LogWarning("Product record is null.");
  Open(std::move(dataIn));
}

auto CosmeticPackPayload::Latest() const -> Offer {
  return GetService<ShopDatabaseService>()->Latest(*_shopProduct);
}

void CosmeticPackPayload::Describe() {
  const CardCosmeticProduct& offer = *_shopProduct;
  const DisplayData& display = offer.DisplayData;
  _descriptionText->SetText(display.Description);
  // Hides the text's parent when the offer has neither words nor art. This must come before
  // ShowWearer, which writes its own line and shows the parent again.
  _descriptionText->GetObject().Parent()->SetActive(!display.Description.empty() ||
                                                    !display.AssetKey.empty());
  // A skin's own description wins over the line about its wearer. For a pack, the names of missing
  // friends are added after the description instead.
  if (const auto skin = offer.GetCosmeticId()) {
    if (display.Description.empty()) ShowWearer(*skin);
  } else {
    ShowWhoIsMissing(display.ContentIds);
  }
  // The original price is only shown when it differs from the present one.
  _originalCostText->GetObject().Parent()->SetActive(offer.Cost != offer.OriginalCost);
  _originalCostText->SetText(
      TextAutoStyler::FormatCost(offer.OriginalCost, offer.Currency, "FREE"));
}

void CosmeticPackPayload::ShowWearer(int32_t cosmeticId) {
  const auto* cards = GetService<CardDatabaseService>();
  const int32_t id =
      GetService<CosmeticDatabaseService>()->GetCosmeticById(cosmeticId).Record.CardId;
  const CardDbRecord* card = cards->TryGetRecord(uint32_t(id));
  // Without a card the banner and the description stay as the earlier steps left them.
  if (!card) return;
  AssetLoaderExtensionMethods::ShowWhenLoaded(*_bannerImg, card->GetSpriteAssetPath());
  _descriptionText->Say(cards->IsCardPurchased(uint32_t(id))
                            ? "A new look for {0}."
                            : "A new look for {0}, whom you don't have yet.",
                        {card->name});
  _descriptionText->GetObject().Parent()->SetActive(true);
}

void CosmeticPackPayload::ShowWhoIsMissing(const std::vector<int32_t>& cosmeticIds) {
  const auto* cards = GetService<CardDatabaseService>();
  std::string names;
  for (int32_t id : cosmeticIds) {
    const int32_t card = GetService<CosmeticDatabaseService>()->GetCosmeticById(id).Record.CardId;
    // Only cards that the player lacks are named, joined by commas: with A and C missing out of A,
    // B and C, the names read "A, C". When none is missing, the plain description stays.
    if (cards->IsCardPurchased(uint32_t(card))) continue;
    names += (names.empty() ? "" : ", ") + cards->GetRecord(card).name;
  }
  if (names.empty()) return;
  _descriptionText->Say("{0} You don't have {1} yet.",
                        {Texts::Say(_shopProduct->DisplayData.Description), names});
}

void CosmeticPackPayload::Purchase() {
  auto* shop = GetService<ShopDatabaseService>();
  const auto* skins = GetService<CosmeticDatabaseService>();
  // The first handler closes the screen and is bound to it. The second captures no part of the
  // screen and is bound to the shop, since the screen may be gone when the skins are to be shown.
  // After a failed purchase the screen stays open for another try.
  _buttons->While(shop->PurchaseCardCosmetic(*_shopProduct))
      .Then(*this,
            [this](const auto& reply) {
              if (reply.IsDone()) Finish();
            })
      .ThenOnce(*shop, [=, offer = _shopProduct, owned = OwnedSkins(*skins)](const auto& reply) {
        if (!reply.IsDone()) return;
        const bool isSkin = offer->ProductType == ShopProductType::CardCosmeticSkin;
        const int32_t skin = offer->GetCosmeticId().value_or(0);
        // A skin is reported by its cosmetic id, anything else by the offer's id: a skin 7 sold as
        // offer 40 is reported as 7, a pack sold as offer 40 as 40.
        ReportShopPurchase(*shop, *offer, isSkin ? skin : int32_t(offer->Id));
        if (skin != 0 && offer->DisplayData.DisplayType == ShopDisplayType::Featured)
          return CelebrateSkin(*shop, offer);
        // The purchase is done but there is no answer to read, so the contents come from the
        // wardrobe as it is now. If that shows nothing new, Show gets an empty list and opens
        // nothing.
        if (!reply) return CosmeticPackOpeningScreen::Show(*shop, PullsSince(*skins, owned));
        const auto& pulls = reply.Answer.PackPurchaseResults;
        if (!pulls.empty()) return CosmeticPackOpeningScreen::Show(*shop, pulls);
        // There is an answer, but it lists no contents, so the collection is requested again
        // before comparing.
        OpenByWardrobe(*shop, offer->DisplayData.Name, owned);
      });
}

void TapToBuyCosmeticPayload::Initialize(const CosmeticPlayerInfo& cosmeticInfo) {
  Open(OfferOf(cosmeticInfo));
}

auto TapToBuyCosmeticPayload::OfferOf(const CosmeticPlayerInfo& cosmeticInfo) -> Offer {
  const CardCosmeticDbRecord& skin = cosmeticInfo.Record;
  // Only for the banner and the price: the shop knows nothing of it.
  const auto offer = std::make_shared<CardCosmeticSkin>();
  offer->Id = 1;
  offer->ProductType = ShopProductType::CardCosmeticSkin;
  offer->CosmeticId = skin.CosmeticId;
  offer->Currency = Currency::Premium;
  // A negative cost is raised to 0 before the conversion; -1 would otherwise turn into 4294967295.
  offer->Cost = offer->OriginalCost = uint32_t(std::max(cosmeticInfo.PremiumCurrencyCost, 0));
  offer->IsAvailableForPurchase = true;
  offer->DisplayData.Name = skin.Name;
  offer->DisplayData.AssetKey = skin.AssetName;
  offer->DisplayData.DisplayType = ShopDisplayType::Skin;
  return offer;
}

auto TapToBuyCosmeticPayload::Latest() const -> Offer {
  // Read without a check, which holds because the offers of this screen come from OfferOf, and
  // that sets the cosmetic id.
  const int32_t id = *_shopProduct->GetCosmeticId();
  const CosmeticPlayerInfo skin = GetService<CosmeticDatabaseService>()->GetCosmeticById(id);
  // Rebuilding the offer picks up a changed price. An unlocked skin gives null, on which ShowOffer
  // closes the screen.
  return skin.IsUnlocked ? nullptr : OfferOf(skin);
}

void TapToBuyCosmeticPayload::Purchase() {
  auto* skins = GetService<CosmeticDatabaseService>();
  const int32_t id = *_shopProduct->GetCosmeticId();
  // Unlike the pack screen, this one closes on a failed reply too. Only a finished purchase goes
  // on to the reveal, which reads the skin anew and so gets it as it is after the purchase.
  _buttons->While(skins->PurchaseCosmetic(id, {}))
      .Then(*this, [this](const auto&) { Finish(); })
      .ThenOnce(*skins, [=](const auto& reply) {
        if (!reply.IsDone()) return;
        CosmeticPackOpeningScreen::Show(*skins, {{.Cosmetic = skins->GetCosmeticById(id)}},
                                        "Back to Cards");
      });
}
